#include "measurement/Measurement.h"

#include "acquisition/Ids.h"
#include "analysis/Processing.h"
#include "common/BalloonTitle.h"
#include "document/OpenSpectra.h"
#include "document/TempFiles.h"
#include "document/WyvDoc.h"
#include "measurement/Ids.h"
#include "platform/Resources.h"
#include "products/ProductSession.h"
#include "reports/Ids.h"
#include "series/Ids.h"
#include "services/CommandIds.h"
#include "services/Notices.h"
#include "services/Services.h"

#include <algorithm>

// What follows a finished measurement: its result, its files, the next sample, the report.

static std::string DescribeStopKind(EStopKind kind) {
    static constexpr std::pair<EStopKind, int> TEXTS[] = {{EStopKind::LiveTime, IDS_LIVE_TIME_REACHED},
                                                          {EStopKind::RealTime, IDS_REAL_TIME_REACHED},
                                                          {EStopKind::ChannelCount, IDS_CHANNEL_COUNT_REACHED},
                                                          {EStopKind::WindowSum, IDS_WINDOW_SUM_REACHED}};
    const auto row = std::ranges::find(TEXTS, kind, &std::pair<EStopKind, int>::first);
    return row != std::end(TEXTS) ? LoadText(row->second) : std::string();
}

static void ShowEndBalloon(CNotices& notices, int title, const std::string& detail) {
    notices.ShowBalloon(
        IDC_BAR_PROGRESS,
        {0, {SafeFormat("%s\n%s", LoadText(title), detail)}, EIcon::Information, BALLOON_TITLE_FIRST_LINE});
}

static void SetRunNumber(CWyvDoc& document, size_t number) {
    for (CWyvDoc* each : document.Spectra().CollectDocumentByNumber(document.GetDocumentNumber()))
        each->SetMeasurementNumber(static_cast<int32_t>(number));
}

static void SaveTemporaryCopies(const CWyvDoc& document) {
    SaveSpectrumCopiesAfterMeasurement(LoadTempFilesSettings(document.Services().settings), document);
}

// The name was free when the run began, but others may have written into the folder since. A failure is told.
static bool SaveIntoFolder(CWyvDoc& document, const std::string& resultName, const TRunOptions& options) {
    const std::filesystem::path& own = document.GetPathName();
    const bool isThereAlready = !own.empty() && SamePath(own.parent_path(), options.SaveFolder);
    const std::string name = isThereAlready ? own.stem().string() : FreeSpectrumName(options.SaveFolder, resultName);
    return document.SaveToFile(options.SaveFolder / (name + SpectrumExtension(document.IsLight())));
}

// The current does not count: the stabilisation chooses it.
static bool HasConditionsOf(const CProductSettings& product, const CWyvDoc& document) {
    const TXrayConditions wanted = ReadXrayConditions(product, document.GetCondition());
    return document.GetSpectrum().voltage == wanted.voltage && document.GetFilterIndex() == wanted.filter &&
           document.GetCollimatorIndex() == wanted.collimator;
}

static void TellNoResult(CQuestions& questions, const std::string& title, const TError& error) {
    questions.Tell({IDS_NO_RESULT_FOR, {title, error.text}});
}

void CMeasurement::OnStopRuleReached(EStopKind kind) {
    // Where something else follows, that shows the end.
    if (!m_acquisition.IsMainPass() && !GetCurrentSample() && !IsAveraging() &&
        !Product().GetFlag(ESetting::ProcessAfterAcq))
        ShowEndBalloon(m_services.notices, IDS_MEASUREMENT_FINISHED, DescribeStopKind(kind));
    OnMeasurementFinished();
}

void CMeasurement::ShutDown() {
    m_acquisition.ShutDown();
    m_finished.reset();
}

void CMeasurement::Proceed() {
    if (!m_finished || m_dialogs.IsDialogOpen())
        return;
    const TAcquisitionEnd end = *std::exchange(m_finished, std::nullopt);
    CWyvDoc* document = m_spectra.Find(end.documentNumber);
    if (!document)
        return; // the user has closed it meanwhile
    m_spectra.Activate(*document);
    const bool goesOn = !end.hasFailed;
    if (end.isMainPass)
        EndMainPass(*document, goesOn);
    else if (GetCurrentChangerPosition())
        EndChangerPosition(*document, goesOn);
    else if (GetCurrentSample())
        EndSeriesSample(*document, goesOn);
    else if (IsAveraging() && !m_series && !m_changerRun)
        EndAveragedMeasurement(*document);
    else
        EndSingleMeasurement(*document);
}

// After a failure the light-element pass is left to Continue.
void CMeasurement::EndMainPass(CWyvDoc& document, bool goesOn) {
    if (goesOn)
        ContinueDualRun(document, true);
    else if (const std::optional<TRunSample> sample = GetCurrentSample(); sample && sample->options.Save)
        SaveIntoFolder(document, sample->resultName, sample->options);
}

void CMeasurement::EndChangerPosition(CWyvDoc& document, bool goesOn) {
    const TRunSample sample = *GetCurrentSample();
    const int index = GetCurrentChangerPosition()->index;
    m_changerRun->positions[index].occupied = false;
    SetRunNumber(document, index + 1);
    KeepRunSample(document, sample);
    if (!GetCurrentChangerPosition())
        AnnounceEndOfRun(IDS_CHANGER_RUN_FINISHED);
    else if (goesOn)
        StartNextSample();
}

void CMeasurement::EndSeriesSample(CWyvDoc& document, bool goesOn) {
    const TRunSample sample = *GetCurrentSample();
    m_series->MarkCurrentDone();
    for (const CWyvDoc* each : m_spectra.CollectDocumentByNumber(document.GetDocumentNumber()))
        m_series->measuredDocuments.insert(each->GetDocumentNumber());
    KeepRunSample(document, sample);
    if (!m_series->HasRemaining())
        return AnnounceEndOfRun(IDS_SERIES_FINISHED);
    if (goesOn && ChooseSample())
        StartNextSample();
}

void CMeasurement::KeepRunSample(CWyvDoc& document, const TRunSample& sample) {
    const CStillOpen stillOpen(document);
    const int number = document.GetDocumentNumber();
    const std::string title = document.GetTitle();
    const bool isToProcess = Product().GetFlag(ESetting::ProcessAfterAcq);
    const TStatus processed = isToProcess ? Process(document) : TStatus();
    const bool hasResult = isToProcess && processed;
    if (hasResult) {
        m_results.push_back(*document.GetResult());
        m_hasUnseenResults = true;
    }
    SaveTemporaryCopies(document);
    const bool isKept = sample.options.Save ? SaveIntoFolder(document, sample.resultName, sample.options) : hasResult;

    // Only now what may have to speak to the user: the spectrum is safe.
    if (hasResult && sample.options.LogAsap) {
        m_dialogs.LogResults(MakeReportRun(m_results));
        if (stillOpen && document.GetResult())
            document.ApplyResult(m_results.back()); // so that its own report does not log it again
    }
    if (!processed)
        TellNoResult(m_services.questions, title, processed.Error());
    if (!isKept || !sample.options.Close)
        return;
    // The result was made before the spectrum had a file, and the report can no longer ask its window for the name.
    if (hasResult && stillOpen && m_results.back().documentInfo.path.empty())
        m_results.back().documentInfo.path = m_results.back().documentInfo.displayName = document.GetTitle();
    for (CWyvDoc* each : m_spectra.CollectDocumentByNumber(number))
        each->DiscardAndClose();
}

void CMeasurement::AnnounceEndOfRun(int text) {
    if (Product().GetFlag(ESetting::ProcessAfterAcq))
        OpenReportDialog();
    else
        ShowEndBalloon(m_services.notices, text, " ");
}

void CMeasurement::EndAveragedMeasurement(CWyvDoc& document) {
    if (std::ssize(m_results) >= m_averaging.count)
        m_results.clear();
    SetRunNumber(document, m_results.size() + 1);
    const TStatus processed = Process(document);
    SaveTemporaryCopies(document);
    if (!processed)
        return TellNoResult(m_services.questions, document.GetTitle(), processed.Error());
    m_results.push_back(*document.GetResult());
    OpenReportDialog();
}

void CMeasurement::EndSingleMeasurement(CWyvDoc& document) {
    const bool isToProcess = Product().GetFlag(ESetting::ProcessAfterAcq);
    const TStatus processed = isToProcess ? Process(document) : TStatus();
    SaveTemporaryCopies(document);
    if (!processed)
        TellNoResult(m_services.questions, document.GetTitle(), processed.Error());
    else if (isToProcess)
        OpenReportDialog(&document);
}

TStatus CMeasurement::Process(CWyvDoc& document) {
    CShownResult& shown = document.ShownResult();
    const EResultKind kind = shown.FirstAvailableKind();
    if (kind == EResultKind::Empty)
        return MakeError(IDS_NOTHING_TO_ANALYSE);
    // The user may have chosen another product, or edited this one, since the measurement began.
    const CWyvDoc* twin = document.GetTwin();
    if (!HasTaskOfProduct(document) || !HasConditionsOf(Product(), document) ||
        (twin && !HasConditionsOf(Product(), *twin)))
        return MakeError(IDS_MEASURED_WITH_OTHER_CONDITIONS);
    CProductSession& products = m_services.products;
    return ProcessDocuments(shown, kind, {products.Registry(), products.Database(), m_services.questions});
}

bool CMeasurement::HasUnloggedResults() const {
    return std::ranges::any_of(m_results, [](const TExarResult& result) { return !result.documentInfo.logged; });
}

bool CMeasurement::CanOpenReport() const {
    return !m_results.empty() || (m_spectra.Active() && m_spectra.Active()->GetResult());
}

TReportRun CMeasurement::MakeReportRun(std::span<TExarResult> results) const {
    const TRunOptions* options = m_changerRun ? &m_changerRun->Run : m_series ? &m_seriesOptions : nullptr;
    return {.results = results, .separateSamples = options != nullptr, .logOnClose = options && options->LogAsap};
}

void CMeasurement::OpenReportDialog(CWyvDoc* document) {
    if (document || m_results.empty()) {
        document = document ? document : m_spectra.Active();
        if (document && document->GetResult()) {
            TExarResult result = *document->GetResult(); // the report gives it back to the document
            // A piece of an earlier job may have the same tag as one of this job, and must not be posted to it.
            const bool isOfSeries = m_series && m_series->measuredDocuments.contains(document->GetDocumentNumber());
            m_dialogs.ShowReport(MakeReportRun({&result, 1}), isOfSeries ? m_series.get() : nullptr);
        }
        return;
    }

    TReportRun run = MakeReportRun(m_results);
    TExarResult average;
    if (IsAveraging() && !m_series) {
        average = AverageResults(m_averaging, m_results);
        if (average.concentrations.status == EPartStatus::Failed) {
            m_services.notices.ShowBalloon(
                ID_REGRESSION_CALIBRATION,
                {IDS_AVERAGE_NOT_POSSIBLE, {average.concentrations.message}, EIcon::Warning, BALLOON_TITLE_FIRST_LINE});
        } else {
            run.average = &average;
            run.missingMeasurements = m_changerRun ? 0 : m_averaging.count - static_cast<int>(m_results.size());
        }
    }
    m_hasUnseenResults = false;
    m_dialogs.ShowReport(run, m_series.get());
}
