#pragma once

#include "handheld/Download.h"
#include "handheld/MeasurementList.h"
#include "handheld/ui/HandheldDialog.h"
#include "services/Services.h"

class CAutoListView;

// Lists the measurements that the handheld has stored for one of its modes, and saves the selected ones as spectrum
// files.
class CSpraxCeMeasDownloadDialog : public CHandheldDialog {
  public:
    CSpraxCeMeasDownloadDialog(QWidget* parent, const TServices& services);
    ~CSpraxCeMeasDownloadDialog() override;

  protected:
    void OnRefresh() override;
    void OnOK() override {} // Enter in a field does not close the window
    void OnCancel() override;

  private:
    std::string SelectedModeId() const; // empty without one
    TMeasDownloadOptions ReadOptions() const;
    void ShowOptions(const TMeasDownloadOptions& options);
    void ReadModes();
    void ShowMeasurements(std::vector<TMeasEntry> measurements);

    void OnModeChanged();
    void OnQuery();
    void OnFilterChanged();
    void OnFolderAuto();
    void OnBrowse();
    void OnDownload();
    void UpdateControls();

    TServices m_services;
    CMeasDownloadLVData m_data;
    CAutoListView& m_list;
    std::string m_statusFormat;
    std::string m_serial;
    std::vector<THandheldModeEntry> m_modes;
    std::string m_listedModeId;
    std::optional<std::string> m_firstModeId; // the product's, until the modes have been read once
};
