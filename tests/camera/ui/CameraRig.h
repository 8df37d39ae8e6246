#pragma once

#include "../Pictures.h"
#include "support/Controls.h"
#include "support/TestProgram.h"
#include "support/Windows.h"

#include "camera/GeometryRig.h"
#include "camera/Ids.h"
#include "services/CommandIds.h"

// The whole program at an instrument with a camera, under which lies a fluorescent screen.
class CCameraProgram : public CTestProgram {
  public:
    explicit CCameraProgram(const char* model = "camera") : CTestProgram({"--model", model}) { EXPECT_TRUE(Start()); }

    CLiveCamera& Camera() { return Modules().camera; }
    const THardwareProfile& Profile() { return Modules().devices.GetProfile(); }
    TGeometryRig Rig() { return {Services(), Modules().devices, Camera()}; }

    void ChangeProfile(const std::function<void(THardwareProfile&)>& change) {
        THardwareProfile profile = Profile();
        change(profile);
        ASSERT_TRUE(Modules().devices.WriteProfileToDevice(profile, CDeviceManager::ERestart::No));
        Modules().devices.StartDevice();
    }

    // Each collimator's spot has its own place and size.
    static QImage Screen(QSize size, int collimator) {
        const QPointF centre(110 + 35 * collimator, 150 - 22 * collimator);
        return WithDisc(Plain(size, Qt::black), centre, QSizeF(16 + 8 * collimator, 12 + 7 * collimator), GLOW);
    }
    CTestCameras::TNode& AddScreenCamera() {
        const auto picture = [this](QSize size) {
            const TInstrumentState state = Instrument().State();
            return state.isTubeOn && state.isShutterOpen ? Screen(size, state.collimator) : Plain(size, Qt::black);
        };
        return Cameras().Add({.picture = picture, .sizes = {{320, 240}}});
    }
};
