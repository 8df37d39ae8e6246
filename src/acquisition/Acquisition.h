#pragma once

#include "acquisition/CountRate.h"
#include "acquisition/Sequences.h"
#include "document/Acquirer.h"
#include "platform/Questions.h"
#include "products/StopRule.h"

#include <QObject>

#include <chrono>
#include <set>

class CModalWait;
class COpenSpectra;

// How a measurement has ended. The tube is off by then, or the user has been told that it may not be.
struct TAcquisitionEnd {
    int documentNumber = 0;
    bool isFinished = false; // by Finish: the document holds a whole measurement
    bool isMainPass = false; // the light elements of its sample are still to be measured
    bool hasFailed = false;  // the instrument has, perhaps only while it was stopped
};

// Measures into one document at a time: starts and stops the instrument step by step, and gives the document what it
// counts. What is measured, and what follows a measurement, is the caller's business.
//
// Once a stop has begun no step of the start runs any more. After an error all requests that make the instrument safe
// go out before the user is told, once. However a measurement ends, its document keeps the last counts.
//
// A measurement follows CChanges::Acquisition: it takes the new stop rule, and begins again when its X-ray conditions
// are new.
class CAcquisition final : public QObject, public CAcquirer, private CDeviceListener {
    Q_OBJECT

  public:
    enum class EPhase {
        Idle,
        Connecting,
        Starting,
        Measuring,
        Renewing, // the instrument counts on while its counts are dropped or its conditions change
        Stopping,
    };

    CAcquisition(TServices& services, COpenSpectra& spectra, CDeviceManager& devices, CModalWait& wait);
    ~CAcquisition() override;

    // Null when there is none.
    void SetCamera(CSampleCamera* camera) { m_camera = camera; }

    EPhase Phase() const {
        return m_exposure ? m_exposure->stage.phase : m_isConnecting ? EPhase::Connecting : EPhase::Idle;
    }
    // Nothing starts, runs or stops, and no start waits for the instrument.
    bool IsIdle() const override { return Phase() == EPhase::Idle && !m_waiting; }
    bool IsAcquiring(const CWyvDoc& document) const override { return &document == Document(); }
    bool HoldsCountsOf(const CWyvDoc& document) const override;
    // Null unless a measurement starts, runs or stops.
    CWyvDoc* Document() const { return m_exposure ? &m_exposure->document : nullptr; }
    // The number of the document that the instrument's counts belong to; 0: not known.
    int CountsDocument() const { return m_countsDocument; }
    bool IsMainPass() const { return m_exposure && m_exposure->IsMainPass(); }
    // Too little time has passed since the last measurement was stopped for anybody to have changed its sample. False
    // when a fault has ended it: that may have been an open lid.
    bool IsSampleUntouched() const;
    // Counts per second just now.
    int32_t CountRate() const { return m_exposure ? m_exposure->data.rate.Rate() : 0; }

    // While idle: looks for the instrument and connects to it anew. The user waits meanwhile.
    void Reconnect();
    // Asks the instrument itself, whatever it said a moment ago, and connects to it anew when it does not answer. False
    // when it is not there or, for a measurement, not ready, as with an open lid; the user knows why.
    enum class EPurpose { SetUp, Measure };
    bool Connect(EPurpose purpose = EPurpose::Measure);

    // Each returns when the first step has been requested, after stopping a measurement that runs. Start takes the
    // active product's conditions and drops the document's counts; Continue keeps both as the document has them.
    void Start(CWyvDoc& document, const TAcquisitionPlan& plan);
    void Continue(CWyvDoc& document, const TAcquisitionPlan& plan);

    // These return when the instrument has stopped; the user waits meanwhile. Finish ends a measurement that is past
    // its start as a whole one, and leaves changer and spinner ready for what the plan has next.
    void Stop() override;
    void Finish();
    // The program ends and cannot wait. Nothing starts afterwards.
    void ShutDown();

    // Sets the instrument's counters to 0, and with them the spectrum that is being measured.
    bool CanClearDeviceSpectrum() const;
    void ClearDeviceSpectrum();
    // Puts the counts that the instrument holds into the document that they belong to. When that is not the active one,
    // as after a crash, into an empty document. While nothing is measured, the user waits for the instrument.
    bool CanReadDeviceSpectrum() const;
    void ReadDeviceSpectrum();

  Q_SIGNALS:
    // Also at every step; `activity` is its text.
    void StateChanged(int activity);
    // The device has switched the tube off already. Finish is due.
    void StopRuleReached(EStopCondition condition);
    // The document has all counts that there are, as its measurement has stopped or they were read from the instrument.
    // The user has not yet been told what went wrong.
    void CountsTaken(int documentNumber);
    // After the stop's wait has returned and the user has read what went wrong.
    void Ended(const TAcquisitionEnd& end);

  private:
    struct TWaitingStart {
        int documentNumber;
        TAcquisitionPlan plan;
        bool isContinued;
    };
    struct TStage {
        EPhase phase = EPhase::Starting;
        TSequence steps = {}; // still to be done; the first one's answer is awaited
    };
    // What is known of the counts since the instrument began to count anew.
    struct TIncomingData {
        bool isAccepted = false; // it belongs to the document
        bool hasUnread = false;
        bool isFirst = true;
        TDeviceStatus times = {}; // of the counts that the document has
        CCountRate rate = {};
        std::chrono::steady_clock::time_point nextRedraw = {};
    };
    // All that ends with the exposure, however it ends.
    struct TRunningExposure : TExposure {
        TStage stage = {};
        TIncomingData data = {};
    };

    // What keeps the instrument from measuring; None when it is ready.
    EDeviceError AskInstrument();
    // The user waits until the instrument has given this answer or an error. None: it has gone, or the program ends.
    std::optional<TDeviceNotification> Await(EDeviceMessage answer);

    // The sequences: Acquisition.cpp.
    void SwitchAcquisitionTo(const TWaitingStart& start);
    void BeginAcquisition();
    void RunSequence(EPhase phase, TSequence steps);
    void AdvanceSequence();
    void BeginMeasuring();
    void FollowSettings();
    void ReapplyConditions();
    void Renew(TSequence steps);
    void StopAcquisition(bool isFinished);
    void AbortSequence(std::optional<TMessageText> reason);
    void FinishSequence();
    void AnnounceEnd();
    void SetConnecting(bool isConnecting, int activity = 0);
    void ShowActivity(int activity);

    void OnDeviceMessage(const TDeviceNotification& notification) override;
    void OnAnswer(const TDeviceNotification& notification);
    void OnStopRuleReached(EStopCondition condition);
    void OnDeviceError(EDeviceError error);
    void OnErrorAfterAbort(EDeviceError error);
    void OnReceipt(const TDeviceNotification& notification);
    void RefreshStopRule();

    // The counts: AcquisitionData.cpp.
    void OnNewSpectrum();
    bool HasInstrumentLostCounts() const;
    void FetchData();
    void FetchLastData();
    void DropCounts();
    bool AskForCounts(int channelCount);
    CWyvDoc* FindOwnerOfCounts() const;
    CWyvDoc* DocumentForReading();

    TServices& m_services;
    COpenSpectra& m_spectra;
    CDeviceManager& m_devices;
    CModalWait& m_wait;
    CSampleCamera* m_camera = nullptr;

    std::optional<TRunningExposure> m_exposure;
    bool m_isConnecting = false;
    std::optional<TWaitingStart> m_waiting; // for the end of a stop; a failure drops it
    bool m_isShutDown = false;
    std::optional<EDeviceMessage> m_awaited;     // only while connecting
    std::optional<TDeviceNotification> m_answer; // to what was awaited

    TAcquisitionEnd m_end;                 // of the exposure, also when it is over
    std::optional<TMessageText> m_failure; // of the same; still to be told
    // When the last measurement was stopped; none unless it has ended in order.
    std::optional<std::chrono::steady_clock::time_point> m_stopped;
    bool m_isInStopWait = false;
    int m_lastReceipt = 0;
    int m_abortReceipt = 0;               // until it comes, answers belong to an aborted measurement; else 0
    std::set<EDeviceError> m_abortErrors; // of that measurement

    bool m_hasDeviceCounts = true; // false from a clear until new counts come
    int m_countsDocument = 0;
};
