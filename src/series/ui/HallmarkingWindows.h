#pragma once

#include "reports/ui/LogButtonHandler.h"
#include "series/HallmarkingJob.h"
#include "series/ui/SampleListDialog.h"

class CBisService;

// Fetches a job from the hallmarking service and asks which of its samples to measure. A row stands for the fetched
// sample in its place, so rows can be neither edited nor pasted.
class CBisSamplesToMeasureDialog final : public CSampleListDialogBase {
  public:
    CBisSamplesToMeasureDialog(QWidget* parent, const TServices& services, CBisService& service);

  private:
    void ShowSetup(bool restoresDefaults) override;
    std::optional<TSampleRun> ReadSamples() override;
    TStatus StoreSetup(const TSampleRun& run) override;
    bool IsEditable(const QTreeWidgetItem&) const override { return false; }

    void JobFieldsToControls(const TBisJobIdentity& job);
    std::optional<TBisJobIdentity> ControlsToJobFields(); // none after the user was shown an empty one
    void OnFetchJob();
    void ShowJob(TBisJob job);

    CBisService& m_service;
    TBisJob m_fetched;
};

// The report's button that posts the readings of a job.
class CReportDialogPostBisSamplesToServer final : public CReportDialogCustomLogButtonHandler {
  public:
    CReportDialogPostBisSamplesToServer(CQuestions& questions, TBisJobRun& job, CBisService& service)
        : m_questions(questions), m_job(job), m_service(service) {}

    std::string GetCaption() const override;
    bool IsEnabled(std::span<const TExarResult> results) const override { return !m_job.ArePosted(results); }
    void OnClick(QWidget& dialog, QWidget& button, std::span<const TExarResult> results) override;

  private:
    CQuestions& m_questions;
    TBisJobRun& m_job;
    CBisService& m_service;
};
