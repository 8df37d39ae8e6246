#pragma once

#include "series/Ids.h"
#include "series/ui/RunSetupDialog.h"

// What the windows of a plain list and of a hallmarking job share.
class CSampleListDialogBase : public CRunSetupDialog {
  protected:
    CSampleListDialogBase(int id, QWidget* parent, const TServices& services);

    // A ticked row for each sample, in their order.
    void FillList(const TSampleRun& run);
    // None after the user was shown that there is none. Rows that are not `current` count as missing.
    std::vector<int> NeedTickedRows(bool areCurrent = true);
};

// Asks for the samples of a series, which are read from a file or pasted and may be edited.
class CSamplesToMeasureDialog final : public CSampleListDialogBase {
  public:
    CSamplesToMeasureDialog(QWidget* parent, const TServices& services);

  private:
    bool OnInitDialog() override;
    void ShowSetup(bool restoresDefaults) override;
    std::optional<TSampleRun> ReadSamples() override;
    TStatus StoreSetup(const TSampleRun& run) override;
    void OnPaste() override;
    void OnCancel() override;

    std::vector<TRunSample> ListedSamples();
    TStatus LoadListFile(const std::filesystem::path& path);
    void OnBrowse();

    std::vector<TRunSample> m_loaded; // as the file has them
};
