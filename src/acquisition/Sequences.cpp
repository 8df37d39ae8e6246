#include "acquisition/Sequences.h"

#include "acquisition/Ids.h"
#include "acquisition/SampleCamera.h"
#include "common/Numbers.h"
#include "common/UserSettings.h"
#include "device/DeviceManager.h"
#include "document/WyvDoc.h"
#include "products/ProductSession.h"
#include "profile/ProfileAccess.h"
#include "services/ProgramWorkplace.h"

using std::chrono::milliseconds;

bool TExposure::IsMainPass() const {
    return isDual && !document.IsLight();
}

static const CProductSettings& ProductOf(const TExposure& exposure) {
    return exposure.services.products.Registry().ActiveSettings();
}

static bool IsLightPass(const TExposure& exposure) {
    return exposure.isDual && exposure.document.IsLight();
}

static std::optional<TStabilizationRequest> StabilizationOf(const TExposure& exposure) {
    const CWyvDoc& document = exposure.document;
    return BuildStabilizationRequest(ProductOf(exposure), document.GetCondition(), document.GetSpectrum().voltage);
}

// The current that flows now, as far as the tube bears it at the voltage that is to be set.
static double CurrentForNewVoltage(const TExposure& exposure) {
    return LimitCurrentToTubePower(exposure.devices.GetProfile().tub, exposure.conditions.voltage,
                                   exposure.device->GetTubeCurrent());
}

// When a step is needed.

static bool Always(const TExposure&) {
    return true;
}

static bool ControlsTube(const TExposure& exposure) {
    return exposure.controlsTube;
}

static bool HasShutter(const TExposure& exposure) {
    return exposure.devices.GetProfile().shutter;
}

static bool BeginsAnew(const TExposure& exposure) {
    return !exposure.isContinued;
}

static bool SwitchesOnAnew(const TExposure& exposure) {
    return ControlsTube(exposure) && BeginsAnew(exposure);
}

static bool IsLight(const TExposure& exposure) {
    return exposure.document.IsLight();
}

static bool MovesChanger(const TExposure& exposure) {
    return exposure.plan.changerPosition && !exposure.plan.followsMainPass;
}

static bool StartsSpinner(const TExposure& exposure) {
    return exposure.plan.usesSpinner && !exposure.plan.followsMainPass;
}

static bool Stabilizes(const TExposure& exposure) {
    return exposure.controlsTube && !exposure.isContinued && StabilizationOf(exposure);
}

static bool WouldOverloadTube(const TExposure& exposure) {
    return CurrentForNewVoltage(exposure) < exposure.device->GetTubeCurrent();
}

static bool StopsSpinner(const TExposure& exposure) {
    return exposure.plan.usesSpinner && (exposure.isCutShort || !exposure.IsMainPass());
}

static bool RaisesDisk(const TExposure& exposure) {
    const TAcquisitionPlan& plan = exposure.plan;
    return plan.usesChanger && (exposure.isCutShort || (plan.isLastPosition && !exposure.IsMainPass()));
}

// What the steps do.

template<void (CThreadDevice::*request)()>
static void Request(TExposure& exposure) {
    (*exposure.device.*request)();
}

// Answers and errors of earlier requests must not pass for those of this measurement.
static void WaitForInstrument(TExposure& exposure) {
    exposure.device->RequestReceipt(exposure.listener, exposure.receipt);
}

static void CheckReady(TExposure& exposure) {
    exposure.device->SetNotifyWindow(exposure.listener);
    exposure.device->RequestCheckReady();
}

static void MoveChanger(TExposure& exposure) {
    exposure.device->RequestSetChanger(*exposure.plan.changerPosition, exposure.plan.usesSpinner);
}

static void PrepareDocument(TExposure& exposure) {
    CWyvDoc& document = exposure.document;
    document.EditProperties([&](TDocumentProperties& properties) {
        properties.acquisitionStart = CurrentLocalTime();
        const CWyvDoc* main = IsLightPass(exposure) ? document.GetTwin() : nullptr;
        properties.acquisitionId = main ? main->GetProperties().acquisitionId : exposure.devices.NextAcquisitionId();
        DescribeInstrument(exposure.devices.GetProfile(), properties);
        if (!IsLightPass(exposure)) // the file may speak of the next sample by now
            FillAutomaticFields(exposure.services.settings, properties.userFields);
    });
    if (exposure.camera && IsCameraPcAccessible(exposure.devices.GetProfile()))
        if (const CImageData snapshot = exposure.camera->TakeSnapshot(); snapshot.HasData())
            document.EditProperties([&](TDocumentProperties& properties) { properties.snapshot = snapshot; });
}

static void StartSpinner(TExposure& exposure) {
    exposure.device->RequestSpinnerOn(exposure.devices.GetProfile().spd);
}

static void SetFilterAndCollimator(TExposure& exposure) {
    CWyvDoc& document = exposure.document;
    if (!exposure.isContinued)
        document.Incoming().SetFilterAndCollimator(exposure.conditions.filter, exposure.conditions.collimator);
    if (exposure.device->SupportsSettingsSlots()) // a new connection has selected the first one
        exposure.device->RequestSetActiveDppSlot(document.GetSpectrum().dppSlot - 1);
    const TXrayConditions conditions = XrayConditionsOf(document.GetSpectrum());
    exposure.device->RequestSetFilterCollimator(conditions.filter, conditions.collimator);
}

static void LowerCurrent(TExposure& exposure) {
    exposure.device->RequestSetTubeCurrent(CurrentForNewVoltage(exposure));
}

static void SetVoltage(TExposure& exposure) {
    CWyvDoc& document = exposure.document;
    if (!exposure.isContinued)
        document.Incoming().SetVoltage(exposure.conditions.voltage);
    exposure.device->RequestSetTubeVoltage(document.GetSpectrum().voltage);
}

static void SetCurrent(TExposure& exposure) {
    CWyvDoc& document = exposure.document;
    const TSpectrum& spectrum = document.GetSpectrum();
    const double wanted = exposure.isContinued ? spectrum.current : exposure.conditions.current;
    document.Incoming().SetCurrent(LimitTubeCurrent(exposure.services.workplace, spectrum.voltage, wanted));
    exposure.device->RequestSetTubeCurrent(spectrum.current);
}

static void SetChannels(TExposure& exposure) {
    const auto count = static_cast<int>(exposure.document.GetSpectrum().ChannelCount());
    exposure.device->RequestSetChannels(GetChannelSettings(exposure.services.settings, count));
}

static void SetTask(TExposure& exposure) {
    const int delay = IsLightPass(exposure) ? Get(exposure.services.settings, LIGHT_TASK_DELAY) : 0;
    exposure.device->RequestSetTask(IsLight(exposure) ? EDeviceTask::LightElements : EDeviceTask::Main,
                                    milliseconds(delay));
}

static void SwitchOn(TExposure& exposure) {
    exposure.device->RequestStart(
        milliseconds(RoundToNearestInt(1000 * ProductOf(exposure).GetReal(ESetting::HeliumWait))));
}

static void StartCounting(TExposure& exposure) {
    const CWyvDoc& document = exposure.document;
    exposure.device->SetStopRule(BuildStopRule(ProductOf(exposure), document.GetCondition(), document.GetSpectrum()));
    if (exposure.isContinued)
        exposure.device->RequestResumePolling();
    else
        exposure.device->RequestStartPolling();
}

static void Stabilize(TExposure& exposure) {
    exposure.device->RequestStabilize(*StabilizationOf(exposure));
}

using TAnswer = EDeviceMessage;

constexpr TSequenceStep SET_FILTER{IDS_STEP_SET_FILTER, ControlsTube, SetFilterAndCollimator,
                                   TAnswer::FilterCollimatorMoved};
constexpr TSequenceStep SET_VOLTAGE{IDS_STEP_SET_VOLTAGE, ControlsTube, SetVoltage, TAnswer::TubeVoltageSet};
constexpr TSequenceStep SET_CURRENT{IDS_STEP_SET_CURRENT, ControlsTube, SetCurrent, TAnswer::TubeCurrentSet};
constexpr TSequenceStep CLEAR{IDS_STEP_CLEAR_COUNTS, BeginsAnew, Request<&CThreadDevice::RequestClearBuffer>,
                              TAnswer::BufferCleared};

// The tube counts on while the cable is pulled: nothing of another sample may be in the instrument when it goes on. The
// second clear drops what was counted before the voltage had settled.
constexpr TSequenceStep START[] = {
    {IDS_STEP_WAIT_FOR_INSTRUMENT, Always, WaitForInstrument, TAnswer::Receipt},
    {IDS_STEP_CHECK_READY, Always, CheckReady, TAnswer::Ready},
    {IDS_STEP_OPEN_SHUTTER, HasShutter, Request<&CThreadDevice::RequestOpenShutter>, TAnswer::ShutterOpened},
    {IDS_STEP_MOVE_CHANGER, MovesChanger, MoveChanger, TAnswer::ChangerMoved},
    {IDS_STEP_PREPARE_DOCUMENT, Always, PrepareDocument, std::nullopt},
    {IDS_STEP_START_SPINNER, StartsSpinner, StartSpinner, TAnswer::SpinnerOn},
    SET_FILTER,
    SET_VOLTAGE,
    SET_CURRENT,
    {IDS_STEP_SET_CHANNELS, Always, SetChannels, TAnswer::ChannelsSet},
    {IDS_STEP_SET_TASK, Always, SetTask, TAnswer::TaskSet},
    {IDS_STEP_CLEAR_COUNTS, SwitchesOnAnew, CLEAR.run, CLEAR.answer},
    {IDS_STEP_SWITCH_ON, ControlsTube, SwitchOn, TAnswer::Started},
    CLEAR,
    {IDS_STEP_START_COUNTING, Always, StartCounting, TAnswer::PollingStarted},
    {IDS_STEP_STABILIZE, Stabilizes, Stabilize, TAnswer::Stabilized},
};

constexpr TSequenceStep STOP[] = {
    {IDS_STEP_SWITCH_OFF, Always, Request<&CThreadDevice::RequestHighVoltageOff>, TAnswer::HighVoltageOff},
    {IDS_STEP_STOP_COUNTING, ControlsTube, Request<&CThreadDevice::RequestStop>, TAnswer::Stopped},
    {IDS_STEP_CLOSE_SHUTTER, HasShutter, Request<&CThreadDevice::RequestCloseShutter>, TAnswer::ShutterClosed},
    {IDS_STEP_STOP_SPINNER, StopsSpinner, Request<&CThreadDevice::RequestSpinnerOff>, TAnswer::SpinnerOff},
    {IDS_STEP_RESET_TASK, IsLight, Request<&CThreadDevice::RequestResetTask>, TAnswer::TaskReset},
    {IDS_STEP_RAISE_DISK, RaisesDisk, Request<&CThreadDevice::RequestRaiseChangerDisk>, TAnswer::ChangerDiskRaised},
};

// A voltage takes effect with the former current, and here the tube is on.
constexpr TSequenceStep LOWER_CURRENT{IDS_STEP_SET_CURRENT, WouldOverloadTube, LowerCurrent, TAnswer::TubeCurrentSet};

// The first clear keeps the old counts from reaching the stop rule, the second drops those of mixed conditions.
constexpr TSequenceStep REAPPLY[] = {CLEAR, SET_FILTER, LOWER_CURRENT, SET_VOLTAGE, SET_CURRENT, CLEAR};

TSequence StartSequence() {
    return START;
}

TSequence StopSequence() {
    return STOP;
}

TSequence ClearSequence() {
    return {&CLEAR, 1};
}

TSequence ReapplySequence() {
    return REAPPLY;
}
