#pragma once

#include "common/ui/ListRows.h"
#include "series/RunOptions.h"

#include <optional>

class CDialog;
class QTreeWidget;
class QTreeWidgetItem;
struct TServices;

// What the dialogs that set up a run share, be it a list of samples or the positions of the changer.

// Their lists have a check box in the first column. Rows that are not ticked are grey, and the last two columns, name
// and comment, share the room.
constexpr int COLUMN_CHECK = 0;
void ApplySampleListLook(QTreeWidget& list);

// Their controls for what becomes of each measurement. It handles their commands and enables what makes sense.
class CRunOptionControls {
  public:
    struct TIds {
        int process;
        int log;
        int save;
        int folder;
        int browse;
        int close;
    };

    CRunOptionControls(CDialog& dialog, const TServices& services, const TIds& ids);
    CRunOptionControls(const CRunOptionControls&) = delete;
    CRunOptionControls& operator=(const CRunOptionControls&) = delete;

    // Whether spectra are processed is a setting of the active product.
    void Show(const TRunOptions& options, bool processesAlways = false);
    // None after the user was shown what is wrong.
    std::optional<TRunOptions> Read() const;
    void StoreProcessAfterAcq() const;

  private:
    void UpdateControls();

    CDialog& m_dialog;
    const TServices& m_services;
    TIds m_ids;
};
