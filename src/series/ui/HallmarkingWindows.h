#pragma once

#include "reports/ui/LogButtonHandler.h"
#include "series/HallmarkingJob.h"
#include "series/ui/SampleListDialog.h"

class CBisService;

// Fetches a job from the hallmarking service. After IDOK the list holds the job with its ticked samples. A row stands
// for the fetched sample in its place, so rows can be neither edited nor pasted.
class CBisSamplesToMeasureDialog final : public CSampleListDialogBase {
  public:
    CBisSamplesToMeasureDialog(QWidget* parent, const TServices& services, TBisSamplesToMeasureOptions& options,
                               TBisSamplesToMeasure& samples, CBisService& service);

  private:
    void OptionsToControls(bool restoresDefaults) override;
    bool ControlsToOptions() override;
    bool ListToSamples() override;

    void JobFieldsToControls(const TBisJobIdentity& job);
    std::optional<TBisJobIdentity> ControlsToJobFields(); // none after the user was shown an empty one
    void OnFetchJob();
    void ShowJob(TBisJob job);

    TBisSamplesToMeasureOptions& m_options;
    TBisSamplesToMeasure& m_samples;
    CBisService& m_service;
    TBisSamplesToMeasure m_fetched;
};

// The report's button that posts the readings of a job.
class CReportDialogPostBisSamplesToServer final : public CReportDialogCustomLogButtonHandler {
  public:
    CReportDialogPostBisSamplesToServer(TBisSamplesToMeasure& samples, CBisService& service)
        : m_samples(samples), m_service(service) {}

    std::string GetCaption() const override;
    bool IsEnabled(std::span<const TExarResult> results) const override { return !m_samples.IsPosted(results); }
    void OnClick(QWidget& dialog, QWidget& button, std::span<const TExarResult> results) override;

  private:
    TResult<size_t> Post(std::span<const TExarResult> results); // how many were sent

    TBisSamplesToMeasure& m_samples;
    CBisService& m_service;
};

// Null unless the list is that of a job. Both outlive the handler.
std::unique_ptr<CReportDialogCustomLogButtonHandler> CreatePostBisSamplesHandler(TSamplesToMeasure* samples,
                                                                                 CBisService* service);
