#include "measurement/Measurement.h"

#include "common/BalloonTitle.h"
#include "document/OpenSpectra.h"
#include "document/TempFiles.h"
#include "document/WyvDoc.h"
#include "measurement/Ids.h"
#include "products/ProductSession.h"
#include "series/HallmarkingJob.h"
#include "series/SampleListIds.h"
#include "services/Changes.h"
#include "services/CommandIds.h"
#include "services/Notices.h"
#include "services/ProgramWorkplace.h"
#include "services/Services.h"

// How measurements and runs begin. What follows a measurement is the subject of MeasurementEnd.cpp.

static constexpr const char* SECTION = "Properties";
static constexpr const char* CHANGER_MODE = "Sample changer mode";
static constexpr const char* SPINNER_MODE = "Sample spinner mode";

CMeasurement::CMeasurement(TServices& services, COpenSpectra& spectra, CAcquisition& acquisition,
                           CMeasurementDialogs& dialogs)
    : m_services(services), m_spectra(spectra), m_acquisition(acquisition), m_dialogs(dialogs),
      m_isChangerMode(services.settings.GetInt(SECTION, CHANGER_MODE) != 0),
      m_isSpinnerMode(services.settings.GetInt(SECTION, SPINNER_MODE) != 0),
      m_averaging(LoadAveragingSettings(services.settings)) {
    connect(&acquisition, &CAcquisition::StopRuleReached, this, &CMeasurement::OnStopRuleReached);
    connect(&acquisition, &CAcquisition::Ended, this, [this](const TAcquisitionEnd& end) {
        if (end.isFinished)
            m_finished = end;
        Proceed();
    });
    connect(&spectra, &COpenSpectra::ReportRequested, this, &CMeasurement::OpenReportDialog);
    connect(&services.changes, &CChanges::Profile, this, [this] {
        const THardwareProfile& profile = m_services.workplace.GetCurrentProfile();
        m_isChangerMode &= profile.changer;
        m_isSpinnerMode &= profile.spinner;
    });
}

void CMeasurement::SaveModes() const {
    const CSettings::CGroup group(m_services.settings);
    (void)m_services.settings.SetInt(SECTION, CHANGER_MODE, m_isChangerMode);
    (void)m_services.settings.SetInt(SECTION, SPINNER_MODE, m_isSpinnerMode);
}

const CProductSettings& CMeasurement::Product() const {
    return m_services.products.Registry().ActiveSettings();
}

// Nothing that was measured is touched before the instrument is there, ready, and suits the product.
void CMeasurement::OnStartMeasurement() {
    if (!CheckInstrument(CAcquisition::EPurpose::SetUp))
        return;
    WarnOfOtherInstrument();
    if (m_isChangerMode ? !m_dialogs.SetUpChanger() || !CheckStopRule() : IsSeriesRunning() && !ChooseSample())
        return;
    if (!CheckInstrument(CAcquisition::EPurpose::Measure))
        return;
    if (m_isChangerMode) {
        BeginChangerRun();
    } else if (!IsSeriesRunning()) {
        EndRun();
        if (!IsAveraging())
            ClearResults();
    }
    StartInDocument();
}

bool CMeasurement::CheckInstrument(CAcquisition::EPurpose purpose) {
    const bool wasChangerMode = m_isChangerMode;
    if (!m_acquisition.Connect(purpose) || !CheckProduct())
        return false;
    if (wasChangerMode && !m_isChangerMode) {
        m_services.questions.Tell({IDS_CHANGER_IS_GONE});
        return false;
    }
    return true;
}

bool CMeasurement::CheckProduct() {
    const std::optional<TMessageText> obstacle = FindStartObstacle(Product());
    if (obstacle)
        m_services.questions.Tell(*obstacle);
    return !obstacle;
}

bool CMeasurement::CheckStopRule() {
    const bool stopsByItself = Product().GetFlag(ESetting::AutoStop);
    if (!stopsByItself)
        m_services.questions.Tell({IDS_CHANGER_NEEDS_STOP_RULE});
    return stopsByItself;
}

void CMeasurement::WarnOfOtherInstrument() {
    const CProductRegistry& products = m_services.products.Registry();
    const std::string& own = Product().GetProfile().serial;
    const std::string& connected = m_services.workplace.GetCurrentProfile().serial;
    if (own != connected)
        m_services.notices.ShowBalloon(
            ID_PRODUCT_OPTIONS,
            {IDS_PRODUCT_OF_OTHER_INSTRUMENT, {own, connected}, EIcon::Warning, BALLOON_TITLE_BY_ICON});
    else if (m_services.workplace.GetLaunchMode() == ELaunchMode::Home && products.ActiveProduct() &&
             !products.IsDefaultProductActive() && !Product().GetOwnProfile())
        m_services.notices.ShowBalloon(ID_PRODUCT_OPTIONS,
                                       {IDS_PRODUCT_WITHOUT_PROFILE, {}, EIcon::Information, BALLOON_TITLE_BY_ICON});
}

void CMeasurement::BeginChangerRun() {
    EndRun();
    ClearResults();
    m_changerRun = LoadSampleChangerSettings(m_services.workplace.GetCurrentProfile(), m_services.settings);
    MakeUniqueResultNames(*m_changerRun);
    Q_EMIT RunChanged(true);
    if (const TStatus stored = TSampleChangerSetup::SaveNextSeriesIndex(m_services.settings); !stored)
        m_services.questions.Tell({IDS_RUN_SETTING_NOT_SAVED, {stored.Error().text}});

    // Every position gets a new document, so an empty one would only be in the way.
    if (const CWyvDoc* active = m_spectra.Active()) {
        const std::vector<CWyvDoc*> pair = m_spectra.CollectDocumentByNumber(active->GetDocumentNumber());
        if (std::ranges::none_of(pair, &CWyvDoc::HasSpectrum))
            for (CWyvDoc* document : pair)
                document->DiscardAndClose();
    }
}

void CMeasurement::BeginSeries(std::unique_ptr<TSamplesToMeasure> list, const TRunOptions& options) {
    EndRun();
    ClearResults();
    m_series = std::move(list);
    m_seriesOptions = options;
    m_series->MakeUniqueFileNames(options);
    m_isChangerMode = false;
    Q_EMIT RunChanged(true);
}

// False when nothing is to be measured now. A series that the user ends here gets its report.
bool CMeasurement::ChooseSample() {
    const ENextSample choice = m_series->ChooseNextSample(
        m_services.questions, [this](size_t& index) { return m_dialogs.ChooseNextSample(*m_series, index); });
    if (choice == ENextSample::SeriesOver && Product().GetFlag(ESetting::ProcessAfterAcq) && !m_results.empty())
        OpenReportDialog();
    return choice == ENextSample::Chosen;
}

// Null unless the list is a hallmarking job that still waits for some of the results.
static const TBisJob* JobWaitingFor(const TSamplesToMeasure* list, std::span<const TExarResult> results) {
    const auto* samples = dynamic_cast<const TBisSamplesToMeasure*>(list);
    return samples && samples->IsAnyDue(results) ? &samples->job : nullptr;
}

void CMeasurement::EndSeriesEarly() {
    if (HasUnloggedResults() && !JobWaitingFor(m_series.get(), m_results)) // else ClearResults shows them
        OpenReportDialog();
    EndRun();
}

void CMeasurement::EndRun() {
    if (!m_changerRun && !m_series)
        return;
    ClearResults();
    m_changerRun.reset();
    m_series.reset();
    Q_EMIT RunChanged(false);
}

void CMeasurement::ClearResults() {
    const TBisJob* job = JobWaitingFor(m_series.get(), m_results);
    const bool areUnknown = m_hasUnseenResults && HasUnloggedResults();
    if (job)
        m_services.questions.Tell({IDS_JOB_RESULTS_UNPOSTED, {job->identity.jobNo}});
    else if (areUnknown)
        m_services.questions.Tell({IDS_RESULTS_OF_STOPPED_RUN, {}, EIcon::Information});
    if (job || areUnknown)
        OpenReportDialog();
    m_results = CExarResultContainer(); // clear() would keep the memory of a long list
    m_hasUnseenResults = false;
}

void CMeasurement::SetAveragingCount(int32_t count) {
    if (count == m_averaging.count)
        return;
    ClearResults();
    m_averaging.count = count;
    if (const TStatus stored = SaveAveragingSettings(m_services.settings, m_averaging); !stored)
        m_services.questions.Tell({IDS_RUN_SETTING_NOT_SAVED, {stored.Error().text}});
}

const TSampleChangerPosition* CMeasurement::GetCurrentChangerPosition() const {
    return m_isChangerMode && m_changerRun ? m_changerRun->FirstOccupied() : nullptr;
}

std::optional<CMeasurement::TRunSample> CMeasurement::GetCurrentSample() const {
    if (const TSampleChangerPosition* position = GetCurrentChangerPosition())
        return TRunSample{position->name, position->comment, position->resultName, m_changerRun->Run};
    if (const TSampleToMeasure* sample = m_series ? m_series->GetCurrentSample() : nullptr)
        return TRunSample{sample->name, sample->comment, sample->resultFileName, m_seriesOptions};
    return std::nullopt;
}

TAcquisitionPlan CMeasurement::MakePlan() const {
    const TSampleChangerPosition* position = GetCurrentChangerPosition();
    return {.usesChanger = m_isChangerMode,
            .changerPosition = position ? std::optional(position->index) : std::nullopt,
            .isLastPosition = !position || m_changerRun->CountOccupied() == 1,
            .usesSpinner = m_isSpinnerMode};
}

void CMeasurement::StartNextSample() {
    if (CheckInstrument(CAcquisition::EPurpose::Measure))
        StartInDocument();
}

void CMeasurement::StartInDocument() {
    if (CWyvDoc* document = ChooseDocument())
        Acquire(*document);
}

bool CMeasurement::HasTaskOfProduct(const CWyvDoc& document) const {
    const ETaskType task = document.GetTwin() ? TASK_BOTH : document.IsLight() ? TASK_LIGHT : TASK_MAIN;
    return task == Product().GetEnum<ETaskType>(ESetting::TaskType);
}

// A single measurement takes the place of the last one, of which a copy stays when it was not saved. Null when no copy
// can be written.
CWyvDoc* CMeasurement::ChooseDocument() {
    CWyvDoc* active = m_spectra.Active();
    if (active && active->IsLight() && active->GetTwin())
        active = active->GetTwin(); // the two keep their sides
    if (!active || GetCurrentSample())
        return m_spectra.New();
    const bool isEmpty = !active->HasSpectrum() && !(active->GetTwin() && active->GetTwin()->HasSpectrum());
    if (!isEmpty && !HasTaskOfProduct(*active))
        return m_spectra.New();
    if (const TStatus kept = KeepReplacedPair(m_services.settings, *active); !kept) {
        m_services.questions.Tell({IDS_LAST_SPECTRUM_NOT_KEPT, {active->GetTitle(), kept.Error().text}});
        return nullptr;
    }
    m_spectra.Activate(*active);
    active->ResetForAcquisition();
    return active;
}

void CMeasurement::Acquire(CWyvDoc& document, bool followsMainPass) {
    if (const std::optional<TRunSample> sample = GetCurrentSample()) {
        document.SetSampleIdentity(sample->name, sample->comment, sample->resultName);
        if (!document.HasSpectrum())
            document.SetModifiedFlag(false); // if no counts come, there is nothing that is worth saving
    }
    m_sampleDocument = document.GetDocumentNumber();
    TAcquisitionPlan plan = MakePlan();
    plan.followsMainPass = followsMainPass;
    m_acquisition.Start(document, plan);
}

void CMeasurement::ContinueDualRun(CWyvDoc& main, bool followsAtOnce) {
    Q_EMIT SecondPassBegins();
    if (CWyvDoc* light = main.GetTwin() ? main.GetTwin() : m_spectra.New(&main)) {
        m_spectra.Activate(*light);
        Acquire(*light, followsAtOnce);
    }
}

// While a run's sample is current, the counts of an earlier sample must not pass for its own.
bool CMeasurement::CanContinue() const {
    const CWyvDoc* document = m_spectra.Active();
    if (!document || !IsIdle())
        return false;
    const bool isOfSample = std::ranges::count(m_spectra.CollectDocumentByNumber(m_sampleDocument), document) > 0;
    if (document->IsMeasurementPending())
        return isOfSample || !GetCurrentSample();
    // A changer run that was stopped on its way to a position has no other way to go on: Start sets up a new one.
    return GetCurrentChangerPosition() && isOfSample && !document->HasSpectrum() && document->GetPathName().empty();
}

void CMeasurement::OnContinueMeasurement() {
    CWyvDoc* document = m_spectra.Active();
    if (!document)
        return;
    const CStillOpen stillOpen(*document);
    if (!m_acquisition.Connect(CAcquisition::EPurpose::Measure) || !stillOpen)
        return;
    if (document->IsProgressComplete())
        ContinueDualRun(*document, false);
    else if (document->GetSpectrum().realTime > 0)
        m_acquisition.Continue(*document, MakePlan());
    else
        Acquire(*document); // a position or a light-element pass that has not begun
}

void CMeasurement::OnStopMeasurement() {
    const CWyvDoc* measured = m_acquisition.Document();
    const int number = measured ? measured->GetDocumentNumber() : 0;
    m_acquisition.Stop();
    if (CWyvDoc* document = m_spectra.Find(number))
        m_spectra.Activate(*document);
}
