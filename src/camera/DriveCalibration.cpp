#include "camera/DriveCalibration.h"

#include "camera/CalibrationWorker.h"
#include "camera/Ids.h"
#include "common/IniFile.h"
#include "common/UserSettings.h"
#include "device/DeviceManager.h"
#include "platform/Files.h"
#include "platform/Resources.h"
#include "profile/ProfileAccess.h"

using namespace std::chrono_literals;

constexpr const char* FILE_SECTION = "Settings";

constexpr auto MOVING_TIME = 2700ms;

TDriveSettings LoadDriveSettings(const CSettings& settings) {
    const int step = Get(settings, DRIVE_START_STEP);
    return {step != 0 ? step : DRIVE_START_STEP.otherwise, Get(settings, DRIVE_BY_PRODUCT), Get(settings, DRIVE_FILE)};
}

// The settings only remember: a calibration goes on when they cannot be written.
void SaveDriveSettings(CSettings& settings, const TDriveSettings& drive) {
    (void)Set(settings, DRIVE_START_STEP, drive.startStep);
    (void)Set(settings, DRIVE_BY_PRODUCT, drive.usesProductRegime);
    (void)Set(settings, DRIVE_FILE, drive.file);
}

void CDriveSearch::TakeCountRate(int rate) {
    constexpr int FIRST_TO_SHORTEN = 2;
    m_step = std::clamp(m_step, -HIGHEST_DRIVE_POSITION, HIGHEST_DRIVE_POSITION);
    if (m_iteration == 0 || rate > m_rate) {
        m_rate = rate;
    } else if (m_iteration < FIRST_TO_SHORTEN) {
        m_step = -m_step;
        m_position = m_former;
    } else {
        const int length = std::abs(m_step);
        m_step = length < 2 ? 0 : m_step / -std::min(length, 3);
        m_rate = rate;
    }
    ++m_iteration;
    if (IsFinished())
        m_position = m_former;
    else
        m_former = std::exchange(m_position, std::clamp(m_position + m_step, 0, HIGHEST_DRIVE_POSITION));
}

TDriveCalibrationSet::TDriveCalibrationSet(THardwareProfile itsProfile) : profile(std::move(itsProfile)) {
    for (const int collimator : ListCollimators(profile))
        entries.push_back({collimator});
}

void TDriveCalibrationSet::ReadDrivePositions(CDeviceManager& devices) {
    arePositionsRead = devices.IsDeviceConnected() && std::ranges::all_of(entries, [&](TDrivePosition& entry) {
                           const std::optional<int> position =
                               devices.GetDevice()->Instrument().ReadDrivePosition(entry.collimator - 1);
                           if (position)
                               entry.start = entry.sent = *position;
                           return position.has_value();
                       });
}

int TDriveCalibrationSet::CheckDrivePreconditions() const {
    if (entries.empty())
        return IDS_NO_COLLIMATORS;
    if (!HasCollimatorChanger(profile))
        return IDS_NO_COLLIMATOR_CHANGER;
    return arePositionsRead ? 0 : IDS_DRIVE_POSITIONS_UNREAD;
}

// Each collimator is searched at the count rate that suits the detector best.
static void BringCollimator(CCalibrationWorker& worker, const THardwareProfile& profile,
                            const TCalibrationRegime& regime, int collimator) {
    const TProfileTask* task = GetProfileTask(profile, 1);
    const double target = task ? task->optCR : 0;
    worker.Wait(100ms);
    worker.SetCurrent(regime.current);
    worker.SetCollimator(collimator);
    worker.Wait(std::max(MOVING_TIME, std::chrono::milliseconds(profile.tub.hotReadyTime)));
    worker.Stabilize({.minimumRate = 150,
                      .lowerBound = 0.9 * target,
                      .upperBound = 1.1 * target,
                      .target = target,
                      .lowestCurrent = profile.tub.minI,
                      .highestCurrent = LimitCurrentToTubePower(profile.tub, regime.voltage, profile.tub.maxI),
                      .timeLimit = 7500ms});
}

// The mean of three arrivals at the position, to which the drive has just been sent. None: the exposure has ended.
static std::optional<int> MeasureCountRate(CCalibrationWorker& worker, int collimator, int position) {
    constexpr int MEASUREMENTS = 3;
    constexpr auto COUNTING_TIME = 2664ms;
    int64_t sum = 0;
    for (int count = 0; count < MEASUREMENTS; ++count) {
        if (count > 0) {
            worker.SetCollimatorPosition(collimator, position);
            worker.Wait(MOVING_TIME);
        }
        if (!worker.IsXrayOn() || !worker.Wait(COUNTING_TIME))
            return std::nullopt;
        sum += worker.AverageCountRate();
    }
    return sum / MEASUREMENTS;
}

static bool SearchPosition(CCalibrationWorker& worker, const THardwareProfile& profile,
                           const TCalibrationRegime& regime, int startStep, TDrivePosition& entry,
                           const std::function<void()>& onChange) {
    CDriveSearch search(entry.start, startStep);
    for (;;) {
        entry.resultText =
            SafeFormat(LoadText(IDS_DRIVE_SEARCHING), search.Position(), search.Iteration() + 1, search.Step());
        onChange();
        worker.SetCollimatorPosition(entry.collimator, search.Position());
        if (search.IsFinished())
            break;
        if (search.Iteration() == 0)
            BringCollimator(worker, profile, regime, entry.collimator);
        else
            worker.Wait(MOVING_TIME);
        const std::optional<int> rate = MeasureCountRate(worker, entry.collimator, search.Position());
        if (!rate)
            return false;
        search.TakeCountRate(*rate);
    }
    if (!worker.KeepPosition())
        return false;
    entry.sent = search.Position();
    return true;
}

std::optional<TGeometryFailure> RunDriveSearch(TGeometryRig& rig, const TCalibrationRegime& regime, int startStep,
                                               TDriveCalibrationSet& set, const std::function<void()>& onChange,
                                               const std::stop_token& stop) {
    if (const int obstacle = set.CheckDrivePreconditions())
        return TGeometryFailure{LoadText(obstacle)};
    std::vector<TDrivePosition*> selected;
    for (TDrivePosition& entry : set.entries) {
        if (entry.isSelected) {
            selected.push_back(&entry);
            entry.hasResult = false;
            entry.resultText.clear();
        }
    }
    if (selected.empty())
        return TGeometryFailure{LoadText(IDS_NO_COLLIMATOR_TICKED)};

    CCalibrationWorker worker(rig, RegimeForCollimator(set.profile, regime, selected.front()->collimator), stop);
    for (TDrivePosition* entry : selected) {
        entry->hasResult = SearchPosition(worker, set.profile, regime, startStep, *entry, onChange);
        entry->resultText = entry->hasResult ? entry->resultText + LoadText(IDS_DRIVE_COMPLETED) : std::string();
        onChange();
        if (!entry->hasResult)
            break;
    }
    worker.Stop();
    return selected.back()->hasResult ? std::nullopt : std::optional(TGeometryFailure{worker.Failure()});
}

static std::string KeyOf(const TDrivePosition& entry) {
    return SafeFormat("Collimator%d", entry.collimator);
}

TStatus LoadDriveFile(const std::filesystem::path& path, int& startStep, TDriveCalibrationSet& set) {
    const TResult<CIniFile> file = CIniFile::Load(path);
    if (!file)
        return file.Error();
    const auto read = [&](const std::string& key, int& value) -> TStatus {
        const std::optional<int> found = ParseInt(file->Find(FILE_SECTION, key).value_or(""));
        if (!found)
            return MakeError(IDS_DRIVE_FILE_INCOMPLETE, key);
        value = *found;
        return {};
    };
    int step = 0;
    std::vector<TDrivePosition> entries = set.entries;
    TStatus status = read(DRIVE_START_STEP.name, step);
    for (auto entry = entries.begin(); status && entry != entries.end(); ++entry)
        status = read(KeyOf(*entry), entry->start);
    if (status) {
        startStep = step;
        set.entries = std::move(entries);
    }
    return status;
}

TStatus SaveDriveFile(const std::filesystem::path& path, int startStep, const TDriveCalibrationSet& set) {
    TResult<CIniFile> file = CIniFile::LoadOrBegin(path);
    if (!file)
        return file.Error();
    file->Set(FILE_SECTION, DRIVE_START_STEP.name, std::to_string(startStep));
    for (const TDrivePosition& entry : set.entries)
        file->Set(FILE_SECTION, KeyOf(entry), std::to_string(entry.start));
    return file->Save(path);
}

TArchiveFiles MakeArchiveFiles(const TDriveCalibrationSet& set) {
    std::string text = "[CollimatorDrive]\n";
    for (const TDrivePosition& entry : set.entries)
        text += SafeFormat("Collimator #%d: position=%d\n", entry.collimator, entry.sent);
    return {TextArchiveFile(set.profile, "CollimatorDrive", text)};
}
