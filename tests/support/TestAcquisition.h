#pragma once

#include "support/TestInstrument.h"
#include "support/TestSpectra.h"

#include "acquisition/Acquisition.h"
#include "cmdlib/Commands.h"
#include "device/DeviceManager.h"

// The acquisition without windows, connected to the simulated instrument with a steel on it. Links.cmake: set(LINKS
// spectra_fixture instrument_fixture).
class CTestAcquisition {
  public:
    explicit CTestAcquisition(std::initializer_list<const char*> options = {}) : instrument(options) {
        devices.StartDevice();
        QObject::connect(&acquisition, &CAcquisition::Ended,
                         [this](const TAcquisitionEnd& end) { ends.push_back(end); });
    }

    CProductSettings& Product() { return app.ActiveProduct().Settings(); }
    CScriptedQuestions& Questions() { return app.Questions(); }

    [[nodiscard]] bool RunUntilIdle() {
        return instrument.RunUntil([this] { return acquisition.IsIdle(); }) && Settle();
    }
    // False too when the measurement ends before.
    [[nodiscard]] bool RunUntilLiveTime(double seconds) {
        const auto isThere = [&] {
            return acquisition.Phase() == CAcquisition::EPhase::Measuring &&
                   acquisition.Document()->GetSpectrum().liveTime >= seconds;
        };
        return instrument.RunUntil([&] { return acquisition.IsIdle() || isThere(); }) && isThere();
    }
    // Until the device has served all that was asked of it, and its answers have been handled.
    [[nodiscard]] bool Settle() {
        struct TListener : CDeviceListener {
            bool isAnswered = false;
            void OnDeviceMessage(const TDeviceNotification&) override { isAnswered = true; }
        } listener;
        devices.GetDevice()->RequestReceipt(listener.Address(), 0);
        return instrument.RunUntil([&] { return listener.isAnswered; });
    }

    int CountDiskRaisings() const {
        return static_cast<int>(std::ranges::count_if(instrument.Commands(), [](const auto& seen) {
            return seen.code == CMD_POSITION.code && seen.payload.starts_with('\xFD');
        }));
    }

    CTestServices app;
    CTestSpectra spectra{app};
    CTestInstrument instrument;
    CTestWait wait;
    CDeviceManager devices{app, instrument, wait};
    CAcquisition acquisition{app, spectra, devices, wait};
    std::vector<TAcquisitionEnd> ends;
};
