#include "series/ui/HallmarkingWindows.h"

#include "common/ui/BalloonMsg.h"
#include "platform/ui/Application.h"
#include "results/Ids.h"
#include "series/HallmarkingService.h"

static void ShowSuccess(const QWidget& button, int text, size_t count) {
    ShowBalloonAtWindow(&button, {text, {count}, EIcon::Information});
}

static void ShowFailure(const QWidget& button, int text, const TError& error) {
    ShowBalloonAtWindow(&button, {text, {error.text}, EIcon::Warning, BALLOON_TITLE_FIRST_LINE});
}

constexpr std::pair<int, std::string TBisJobIdentity::*> JOB_FIELDS[] = {
    {IDC_JOB_USER_NAME, &TBisJobIdentity::userName},
    {IDC_JOB_REQUEST_NUMBER, &TBisJobIdentity::requestNo},
    {IDC_JOB_NUMBER, &TBisJobIdentity::jobNo},
};

CBisSamplesToMeasureDialog::CBisSamplesToMeasureDialog(QWidget* parent, const TServices& services,
                                                       TBisSamplesToMeasureOptions& options,
                                                       TBisSamplesToMeasure& samples, CBisService& service)
    : CSampleListDialogBase(IDD_HALLMARKING_JOB, parent, services), m_options(options), m_samples(samples),
      m_service(service) {
    OnCommand(IDC_SAMPLES_LOAD, [this] { OnFetchJob(); });
}

void CBisSamplesToMeasureDialog::OptionsToControls(bool restoresDefaults) {
    const TBisSamplesToMeasureOptions options = restoresDefaults ? TBisSamplesToMeasureOptions() : m_options;
    JobFieldsToControls(options.Job);
    m_runOptions.Show(options.Run, true); // only results can be posted
    ShowJob({});
}

bool CBisSamplesToMeasureDialog::ControlsToOptions() {
    const std::optional<TBisJobIdentity> job = ControlsToJobFields();
    const std::optional<TRunOptions> run = job ? m_runOptions.Read() : std::nullopt;
    if (!run)
        return false;
    m_options.Job = *job;
    m_options.Run = *run;
    return true;
}

bool CBisSamplesToMeasureDialog::ListToSamples() {
    const TBisJob& fetched = m_fetched.job;
    m_samples.job = {fetched.identity};
    for (const int row : NeedTickedRows(fetched.identity == m_options.Job))
        m_samples.job.samples.push_back(fetched.samples[row]);
    m_samples.FillFromJob();
    return !m_samples.entries.empty();
}

void CBisSamplesToMeasureDialog::JobFieldsToControls(const TBisJobIdentity& job) {
    for (const auto& [id, field] : JOB_FIELDS)
        SetText(id, job.*field);
}

std::optional<TBisJobIdentity> CBisSamplesToMeasureDialog::ControlsToJobFields() {
    TBisJobIdentity job;
    for (const auto& [id, field] : JOB_FIELDS) {
        job.*field = TrimText(GetText(id));
        if ((job.*field).empty()) {
            ShowFieldError(*Control(id), IDS_USER_FIELD_NEEDS_VALUE);
            return std::nullopt;
        }
    }
    return job;
}

void CBisSamplesToMeasureDialog::OnFetchJob() {
    const std::optional<TBisJobIdentity> identity = ControlsToJobFields();
    if (!identity)
        return;
    const auto wait = Application().Questions().ShowWait();
    const TResult<TBisJob> job = m_service.FetchJobSamples(*identity);
    ShowJob(job ? *job : TBisJob());
    if (job)
        ShowSuccess(*Control(IDC_SAMPLES_LOAD), IDS_JOB_FETCHED, job->samples.size());
    else
        ShowFailure(*Control(IDC_SAMPLES_LOAD), IDS_JOB_NOT_FETCHED, job.Error());
}

void CBisSamplesToMeasureDialog::ShowJob(TBisJob job) {
    m_fetched.job = std::move(job);
    m_fetched.FillFromJob();
    FillList(m_fetched);
}

std::string CReportDialogPostBisSamplesToServer::GetCaption() const {
    return LoadText(IDS_JOB_POST_BUTTON);
}

TResult<size_t> CReportDialogPostBisSamplesToServer::Post(std::span<const TExarResult> results) {
    const TResult<TBisPostBatch> batch = m_samples.BuildPostBatch(results);
    if (!batch)
        return batch.Error();
    const auto wait = Application().Questions().ShowWait();
    if (const TStatus posted = m_service.PostJobResults(m_samples.job.identity, *batch); !posted)
        return posted.Error();
    m_samples.MarkPosted(results);
    return batch->resultCount;
}

void CReportDialogPostBisSamplesToServer::OnClick(QWidget&, QWidget& button, std::span<const TExarResult> results) {
    if (const TResult<size_t> count = Post(results))
        ShowSuccess(button, IDS_JOB_POSTED, *count);
    else
        ShowFailure(button, IDS_JOB_NOT_POSTED, count.Error());
}

std::unique_ptr<CReportDialogCustomLogButtonHandler> CreatePostBisSamplesHandler(TSamplesToMeasure* samples,
                                                                                 CBisService* service) {
    auto* job = dynamic_cast<TBisSamplesToMeasure*>(samples);
    return job && service ? std::make_unique<CReportDialogPostBisSamplesToServer>(*job, *service) : nullptr;
}
