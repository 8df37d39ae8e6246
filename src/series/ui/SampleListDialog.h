#pragma once

#include "platform/ui/Dialog.h"
#include "series/SampleListIds.h"
#include "series/SamplesToMeasure.h"
#include "series/ui/RunControls.h"

class CHotEdit;

// What the dialogs of a plain list and of a hallmarking job share: the samples with their ticks, the options, the
// start.
class CSampleListDialogBase : public CDialog {
  protected:
    CSampleListDialogBase(int id, QWidget* parent, const TServices& services);

    // Shows the options. `restoresDefaults`: empty ones, and no sample.
    virtual void OptionsToControls(bool restoresDefaults) = 0;
    // Both are false after the user was shown what is wrong.
    virtual bool ControlsToOptions() = 0;
    virtual bool ListToSamples() = 0;

    bool OnInitDialog() override;
    void OnOK() override;

    // A ticked row for each entry, in their order.
    void FillList(const TSamplesToMeasure& samples);
    // None after the user was shown that there is none. Rows that are not `current` count as missing.
    std::vector<int> NeedTickedRows(bool areCurrent = true);

    enum EColumn { COLUMN_NAME = COLUMN_CHECK + 1, COLUMN_COMMENT };

    const TServices& m_services;
    QTreeWidget& m_list;
    CRunOptionControls m_runOptions;

  private:
    std::vector<int> TickedRows() const;
    void TickAll(bool ticked);
    void UpdateCheckedCount();

    std::string m_countFormat;
};

// Asks for the samples of a series, which are read from a file or pasted and may be edited. After IDOK the list holds
// the ticked ones, and the options are the user's.
class CSamplesToMeasureDialog final : public CSampleListDialogBase {
  public:
    CSamplesToMeasureDialog(QWidget* parent, const TServices& services, TSamplesToMeasureOptions& options,
                            TSamplesToMeasure& samples);

  private:
    void OptionsToControls(bool restoresDefaults) override;
    bool ControlsToOptions() override;
    bool ListToSamples() override;
    void changeEvent(QEvent* event) override;

    TStatus LoadListFile(const std::filesystem::path& path);
    void OnBrowse();
    void OnPaste();
    void UpdatePasteButton();

    TSamplesToMeasureOptions& m_options;
    TSamplesToMeasure& m_samples;
    CHotEdit* m_editor; // the list's
};
