#pragma once

#include "common/ui/ListRows.h"
#include "platform/ui/Dialog.h"
#include "series/SampleRun.h"

class CHotEdit;
struct TServices;

// What the windows that set up a run share: a list of samples with their ticks, what becomes of each measurement, and
// the start.
class CRunSetupDialog : public CDialog {
  public:
    // None when the user cancels.
    std::optional<TSampleRun> Ask();
    const std::optional<TSampleRun>& Run() const { return m_run; }

  protected:
    // The texts of the columns behind the check box. The last two are name and comment.
    CRunSetupDialog(int id, QWidget* parent, const TServices& services, std::initializer_list<int> columns);

    // Shows what was set up last, or what a new installation has.
    virtual void ShowSetup(bool restoresDefaults) = 0;
    // The ticked samples. None after the user was shown what is wrong.
    virtual std::optional<TSampleRun> ReadSamples() = 0;
    virtual TStatus StoreSetup(const TSampleRun& run) = 0;
    virtual bool IsEditable(const QTreeWidgetItem&) const { return true; }
    virtual void OnPaste() {}

    bool OnInitDialog() override;
    void OnOK() override;
    void changeEvent(QEvent* event) override;

    void ShowOptions(const TRunOptions& options, bool processesAlways = false);
    void UpdateCheckedCount();
    static void SetSample(QTreeWidgetItem& row, std::string_view name, std::string_view comment);
    static std::string NameIn(const QTreeWidgetItem& row);
    static std::string CommentIn(const QTreeWidgetItem& row);

    static constexpr int COLUMN_CHECK = 0;
    const TServices& m_services;
    QTreeWidget& m_list;
    CHotEdit* m_editor; // the list's

  private:
    std::optional<TRunOptions> ReadOptions();
    bool StoreProcessAfterAcq();
    void UpdateOptions();
    void UpdatePasteButton();
    void TickAll(bool ticked);

    std::string m_countFormat;
    bool m_processes = false; // as it was shown
    std::optional<TSampleRun> m_run;
};
