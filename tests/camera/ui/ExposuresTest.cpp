#include "CameraRig.h"
#include "support/TestDesktop.h"

#include "camera/ui/CalibrateCollimatorDriveDialog.h"
#include "camera/ui/CalibrateXraySpotsDialog.h"
#include "camera/ui/CollimatorEditors.h"
#include "cmdlib/Commands.h"
#include "common/UserSettings.h"
#include "document/WyvDoc.h"

#include <QTreeWidget>

#include <cstring>

static constexpr TSpotSettings USUAL_SPOTS{SPOT_EDGE.otherwise, IGNORE_EDGE_FLARE.otherwise};

static QTreeWidget& ListOf(const CDialog& dialog) {
    return *dialog.Control<QTreeWidget>(IDC_GEOMETRY_RESULT);
}

static void TickOnly(const CDialog& dialog, int row) {
    for (int other = 0; other < ListOf(dialog).topLevelItemCount(); ++other)
        ListOf(dialog).topLevelItem(other)->setCheckState(0, other == row ? Qt::Checked : Qt::Unchecked);
}

static void ExpectSafe(CCameraProgram& program) {
    EXPECT_FALSE(program.Instrument().IsTubeOn());
    EXPECT_FALSE(program.Instrument().IsShutterOpen());
}

static std::vector<std::string> TakeMessages(CCameraProgram& program) {
    std::vector<std::string> texts;
    for (const auto& message : std::exchange(program.Questions().told, {}))
        texts.push_back(message.shown);
    return texts;
}

static QRect PlaceOf(CDialog& dialog, int id) {
    for (int depth = 0; depth < 8; ++depth)
        QCoreApplication::sendPostedEvents(nullptr, QEvent::LayoutRequest);
    return {dialog.Control(id)->mapTo(&dialog, QPoint()), dialog.Control(id)->size()};
}

// In the window's thread, when the program sends this command once `after` of them have passed.
static void AtCommand(CCameraProgram& program, const TCommand& command, int after, std::function<void()> work) {
    program.Instrument().AtCommand(
        command.code, [work](auto) { QMetaObject::invokeMethod(qApp, work, Qt::QueuedConnection); }, after);
}

TEST(XraySpots, TheAimCoversEachSpotInEveryOrientation) {
    CCameraProgram program;
    auto& node = program.AddScreenCamera();
    const auto screen = node.picture;
    for (int orientation = 0; orientation < 8; ++orientation) {
        SCOPED_TRACE(orientation);
        program.ChangeProfile([&](THardwareProfile& profile) {
            profile.cam.imgRotate = orientation % 4;
            profile.cam.imgFlipH = orientation >= 4;
            profile.cam.viewYDiamK = 0.1;
        });
        // What the user does to the window, before or after, must not move the aim.
        program.Camera().SetOwnOrientation({.isFlippedVertically = orientation % 3 == 0, .rotation = orientation / 3});
        node.picture = screen;
        CDialogScript script;
        script.Expect(IDD_XRAY_SPOTS, [&](CDialog& dialog) {
            Click(dialog, IDC_GEOMETRY_RUN);
            ExpectSafe(program);
            SavePicture(dialog, "xray-spots");
            Click(dialog, IDC_GEOMETRY_WRITE);
            const THardwareProfile before = program.Profile();
            EXPECT_TRUE(program.RunUntil([&] { return program.Profile() != before; }));
            Click(dialog, IDCANCEL);
        });
        ASSERT_TRUE(program.Send(ID_CALIBRATE_XRAY_SPOTS));
        ASSERT_EQ(TakeMessages(program), std::vector<std::string>());

        program.Camera().SetOwnOrientation({.rotation = orientation / 5});
        for (int collimator = 0; collimator < 4; ++collimator) {
            program.Services().products.Registry().ActiveProduct()->Settings().SetInt(ESetting::Filter, collimator);
            Q_EMIT program.Services().changes.Acquisition();
            node.picture = [=](QSize size) { return CCameraProgram::Screen(size, collimator); };
            ASSERT_FALSE(program.Camera().GrabRaw().isNull());
            ExpectAimCoversGlow(program.Camera().Scene(), 2);
        }
    }
}

TEST(XraySpots, AreMeasuredWithoutDrivePositionsAndWithoutAChanger) {
    for (const bool hasChanger : {true, false}) {
        SCOPED_TRACE(hasChanger);
        CCameraProgram program;
        auto& node = program.AddScreenCamera();
        if (!hasChanger) {
            program.ChangeProfile([](THardwareProfile& profile) { profile.clmSys = COLLIMATOR_NOT_SET; });
            node.picture = [](QSize size) { return CCameraProgram::Screen(size, 0); };
        }
        program.Instrument().Control("spoil refused all BD");
        program.Instrument().ForgetCommands();
        TGeometryRig rig = program.Rig();
        TSpotCalibrationSet set(program.Profile());
        for (TSpotCalibration& entry : set.entries)
            entry.isSelected = entry.collimator == 1;
        ASSERT_FALSE(RunSpotCalibration(rig, USUAL_SPOTS, set, {}));
        ExpectSafe(program);
        EXPECT_NEAR(set.entries[0].measured.offset.x(), -50, 0.5);
        EXPECT_NEAR(set.entries[0].measured.offset.y(), -30, 0.5);
        EXPECT_EQ(set.profile.collimators[1], program.Profile().collimators[1]);
        for (const auto& command : program.Instrument().Commands())
            EXPECT_NE(command.code, CMD_SET_COLLIMATOR_DATA.code);
    }
}

TEST(XraySpots, AreSetByHandWithTheBeamOn) {
    const CTestDesktop desktop;
    CCameraProgram program;
    program.AddScreenCamera();
    TGeometryRig rig = program.Rig();
    CCalibrateXraySpotsDialog dialog(&program.Frame(), rig);
    dialog.show();
    const auto isBeamOn = [&] { return program.Instrument().IsTubeOn(); };
    CDialogScript script;
    script.Expect(IDD_COLLIMATOR_EDITOR, [&](CDialog& editor) {
        const QRect on = PlaceOf(editor, IDC_COLLIMATOR_XRAYS_ON);
        Click(editor, IDC_COLLIMATOR_XRAYS_ON);
        EXPECT_TRUE(program.RunUntil(isBeamOn));
        EXPECT_FALSE(PlaceOf(editor, IDC_COLLIMATOR_XRAYS_OFF).intersects(on)) << "A second click would switch on.";
        EXPECT_EQ(program.Instrument().State().collimator, 2);
        program.Instrument().Control("lid open");
        EXPECT_TRUE(program.RunUntil([&] { return !program.Questions().told.empty(); }));
        ExpectSafe(program);
        program.Instrument().Control("lid closed");
        Click(editor, IDC_COLLIMATOR_XRAYS_ON);
        EXPECT_TRUE(program.RunUntil(isBeamOn));
        SavePicture(editor, "collimator-editor");

        Type(editor, IDC_COLLIMATOR_OFFSET_X, "41");
        Click(editor, IDOK);
        Type(editor, IDC_COLLIMATOR_OFFSET_X, "3");
        EXPECT_DOUBLE_EQ(program.Camera().Scene().aim->spot.offset.x(), 0.1);
        Click(editor, IDOK);
    });
    Q_EMIT ListOf(dialog).itemDoubleClicked(ListOf(dialog).topLevelItem(2), 1);
    ExpectSafe(program);
    EXPECT_EQ(TakeMessages(program), std::vector{GetDeviceErrorText(EDeviceError::LidOpen)});
    EXPECT_EQ(ListOf(dialog).topLevelItem(2)->text(4).toStdString(), "3.00");
    EXPECT_EQ(program.Camera().Scene().aim->spot.offset.x(), 0);

    program.Questions().answers = {{IDS_ASK_DISCARD_GEOMETRY, {EAnswer::No}},
                                   {IDS_ARCHIVE_CREATE_FOLDER, {EAnswer::Yes}}};
    dialog.close();
    EXPECT_TRUE(dialog.isVisible());
    Click(dialog, IDC_GEOMETRY_SAVE);
    dialog.close();
    EXPECT_FALSE(dialog.isVisible()) << "the archive has it";
}

// The positions that the drive was sent to, without repetitions.
static std::vector<int> SentPositions(CCameraProgram& program) {
    std::vector<int> positions;
    for (const auto& command : program.Instrument().Commands()) {
        int32_t position = 0;
        if (command.code == CMD_SET_COLLIMATOR_DATA.code)
            std::memcpy(&position, command.payload.data() + 1, sizeof(position));
        if (position != 0 && (positions.empty() || positions.back() != position))
            positions.push_back(position);
    }
    return positions;
}

TEST(CollimatorDrive, FindsTheBestPositions) {
    CCameraProgram program("desktop");
    CDialogScript script;
    script.Expect(IDD_COLLIMATOR_DRIVE, [&](CDialog& dialog) {
        QCoreApplication::processEvents();
        program.Instrument().Control("noise off");
        TickOnly(dialog, 0);
        Click(dialog, IDC_GEOMETRY_RUN);
        EXPECT_EQ(SentPositions(program), (std::vector{507, 512, 502, 497, 498, 499, 500, 501, 500}));
        EXPECT_EQ(ListOf(dialog).topLevelItem(0)->text(3).toStdString(), "500 (iter=9, step=0), completed");

        program.Instrument().Control("noise on");
        TickOnly(dialog, 2);
        ListOf(dialog).topLevelItem(3)->setCheckState(0, Qt::Checked);
        Click(dialog, IDC_GEOMETRY_RUN);
        SavePicture(dialog, "collimator-drive");
        Click(dialog, IDCANCEL);
    });
    ASSERT_TRUE(program.Send(ID_CALIBRATE_COLLIMATOR_DRIVE));
    ExpectSafe(program);
    const std::vector<int32_t> drives = program.Instrument().State().drives;
    EXPECT_EQ(std::pair(drives[0], drives[1]), std::pair(500, 1007));
    EXPECT_NEAR(drives[2], 1500, 5);
    EXPECT_NEAR(drives[3], 2000, 5);
    EXPECT_TRUE(program.Questions().told.empty());
}

TEST(CollimatorDrive, AMoveByHandIsKeptOnlyByOk) {
    CCameraProgram program("desktop");
    TGeometryRig rig = program.Rig();
    for (const auto& [button, kept] : {std::pair(IDCANCEL, 507), {IDOK, 499}}) {
        CCollimatorPositionEditor editor(&program.Frame(), rig, program.Profile(), {}, 507);
        SavePicture(editor, "drive-position");
        Type(editor, IDC_COLLIMATOR_POSITION, "499");
        ASSERT_TRUE(program.RunUntil([&] { return editor.Control(IDOK)->isEnabled(); }));
        EXPECT_EQ(program.Instrument().State().drives[0], 499);
        Click(editor, button);
        EXPECT_EQ(program.Instrument().State().drives[0], kept);
    }
}

TEST(CollimatorDrive, AMoveByHandOutlastsAPulledCable) {
    CCameraProgram program("desktop");
    TGeometryRig rig = program.Rig();
    CCollimatorPositionEditor editor(&program.Frame(), rig, program.Profile(), {}, 507);
    Type(editor, IDC_COLLIMATOR_POSITION, "499");
    ASSERT_TRUE(program.RunUntil([&] { return editor.Control(IDOK)->isEnabled(); }));
    int changes = 0;
    QObject::connect(&rig.services.changes, &CChanges::Profile, &editor, [&] { ++changes; });
    program.Instrument().Control("unplug");
    ASSERT_TRUE(program.RunUntil([&] { return changes == 1; }));
    program.Instrument().Control("plug");
    ASSERT_TRUE(program.RunUntil([&] { return changes == 2; }));
    EXPECT_EQ(program.Instrument().State().drives[0], 507); // the device has taken it back
    Click(editor, IDOK);
    EXPECT_EQ(program.Instrument().State().drives[0], 499);
}

TEST(CollimatorDrive, StartPositionsComeBackFromTheirFile) {
    CCameraProgram program("desktop");
    TGeometryRig rig = program.Rig();
    CCalibrateCollimatorDriveDialog dialog(&program.Frame(), rig);
    dialog.show();
    QCoreApplication::processEvents();
    const auto start = [&] { return ListOf(dialog).topLevelItem(1)->text(2).toStdString(); };
    ListOf(dialog).topLevelItem(1)->setText(2, QStringLiteral("990"));
    Type(dialog, IDC_DRIVE_STEP, "-7");
    CDialogScript script;
    script.Expect<QFileDialog>(NameFile(DataRoot() / "drive"));
    Click(dialog, IDC_DRIVE_SAVE_FILE);
    Click(dialog, IDC_DRIVE_READ);
    Type(dialog, IDC_DRIVE_STEP, "5");
    EXPECT_EQ(start(), "1007");

    script.Expect<QFileDialog>(NameFile(DataRoot() / "drive.ini"));
    Click(dialog, IDC_DRIVE_LOAD_FILE);
    EXPECT_EQ(start(), "990");
    EXPECT_EQ(dialog.GetText(IDC_DRIVE_STEP), "-7");
    EXPECT_EQ(TakeMessages(program), std::vector<std::string>());
}

TEST(CollimatorDrive, ItsCountsAreNeverAddedToAMeasurement) {
    CCameraProgram program("desktop");
    CAcquisition& acquisition = program.Modules().acquisition;
    ASSERT_TRUE(program.Send(ID_MEASURE_START));
    ASSERT_TRUE(
        program.RunUntil([&] { return acquisition.Document() && acquisition.Document()->GetSpectrum().liveTime > 1; }));
    const CWyvDoc& document = *acquisition.Document();
    acquisition.Stop();
    ASSERT_TRUE(acquisition.HoldsCountsOf(document));
    CDialogScript script;
    script.Expect(IDD_COLLIMATOR_DRIVE, [&](CDialog& dialog) {
        QCoreApplication::processEvents();
        AtCommand(program, CMD_SET_COLLIMATOR_DATA, 0, [&] { dialog.close(); });
        Click(dialog, IDC_GEOMETRY_RUN);
    });
    ASSERT_TRUE(program.Send(ID_CALIBRATE_COLLIMATOR_DRIVE));
    EXPECT_TRUE(program.RunUntil([&] { return !acquisition.HoldsCountsOf(document); }));
}

// Both runs, left in the middle in every way there is.
template<class TDialog>
static void LeaveInEveryWay() {
    using enum EDeviceError;
    using TWay = std::function<void(CCameraProgram&, CDialog&)>;
    const auto control = [](const char* line) -> TWay {
        return [=](CCameraProgram& program, CDialog&) { program.Instrument().Control(line); };
    };
    const struct {
        const char* name;
        TWay way;
        EDeviceError told = None;
        bool staysOpen = true;
    } cases[] = {
        {"Stop", [](auto&, CDialog& dialog) { Click(dialog, IDC_GEOMETRY_STOP); }},
        {"Escape", [](auto&, CDialog& dialog) { QTest::keyClick(&dialog, Qt::Key_Escape); }},
        {"closing", [](auto&, CDialog& dialog) { dialog.close(); }, None, false},
        {"lid", control("lid open"), LidOpen},
        {"temperatures", control("temperatures unready"), TemperaturesNotReady},
        {"end of the program", [](CCameraProgram& program, auto&) { program.Modules().devices.SwitchOff(); }},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.name);
        CCameraProgram program;
        program.AddScreenCamera();
        const THardwareProfile profile = program.Profile();
        const std::vector<int32_t> drives = program.Instrument().State().drives;
        TGeometryRig rig = program.Rig();
        TDialog dialog(&program.Frame(), rig);
        dialog.show();
        QCoreApplication::processEvents();
        const QRect run = PlaceOf(dialog, IDC_GEOMETRY_RUN);
        // The drive search has a trial position in the instrument by then, the spot calibration one spot.
        AtCommand(program, CMD_SET_COLLIMATOR_DATA, 3, [&] {
            EXPECT_TRUE(program.Instrument().IsTubeOn() && program.Instrument().IsShutterOpen());
            EXPECT_FALSE(PlaceOf(dialog, IDC_GEOMETRY_STOP).intersects(run)) << "A second click would start anew.";
            SavePicture(dialog, "running-" + std::to_string(dialog.Id()));
            row.way(program, dialog);
        });
        Click(dialog, IDC_GEOMETRY_RUN);
        ExpectSafe(program);
        EXPECT_EQ(TakeMessages(program),
                  row.told != None ? std::vector{GetDeviceErrorText(row.told)} : std::vector<std::string>());
        EXPECT_EQ(dialog.isVisible(), row.staysOpen);
        EXPECT_FALSE(dialog.Control(IDC_GEOMETRY_SAVE)->isEnabled());
        EXPECT_EQ(program.Instrument().State().drives, drives);
        EXPECT_EQ(program.Profile(), profile);
    }
}

TEST(Exposure, OfTheSpotsEndsSafelyOnEveryWayOut) {
    LeaveInEveryWay<CCalibrateXraySpotsDialog>();
}

TEST(Exposure, OfTheDriveEndsSafelyOnEveryWayOut) {
    LeaveInEveryWay<CCalibrateCollimatorDriveDialog>();
}

TEST(Exposure, IsToldByItsCountsWhereTheInstrumentHasNoStatus) {
    CCameraProgram program("old");
    TGeometryRig rig = program.Rig();
    CCalibrationWorker worker(rig, MakeDriveRegime(program.Profile()));
    EXPECT_TRUE(worker.IsXrayOn()) << worker.Failure();
    EXPECT_TRUE(program.Instrument().IsTubeOn());
    worker.Stop();
    EXPECT_FALSE(program.Instrument().IsTubeOn());
    EXPECT_EQ(TakeMessages(program), std::vector<std::string>());
}

TEST(Exposure, DoesNotBeginAfterAFailedStep) {
    using enum EDeviceError;
    const std::pair<const char*, EDeviceError> cases[] = {{"lid open", LidOpen},
                                                          {"stuck filter", FilterLate},
                                                          {"spoil refused all 60", CollimatorRefused},
                                                          {"spoil refused all B5", SetTubeVoltage},
                                                          {"spoil refused 8 09", SetTask}};
    for (const auto& [fault, error] : cases) {
        CCameraProgram program("desktop");
        program.Instrument().Control(fault);
        program.Instrument().ForgetCommands();
        TGeometryRig rig = program.Rig();
        CCalibrationWorker worker(rig, MakeDriveRegime(program.Profile()));
        EXPECT_FALSE(worker.IsXrayOn()) << fault;
        EXPECT_EQ(worker.Failure(), GetDeviceErrorText(error)) << fault;
        EXPECT_EQ(
            std::ranges::count(program.Instrument().Commands(), CMD_START.code, &CTestInstrument::TCommandSeen::code),
            0);
        ExpectSafe(program);
    }
}

TEST(Exposure, TellsTheUserWhatItCannotSwitchOff) {
    for (const auto& [model, isTube] : {std::pair("desktop", true), {"old", true}, {"desktop", false}}) {
        SCOPED_TRACE(testing::Message() << model << " " << isTube);
        CCameraProgram program(model);
        TGeometryRig rig = program.Rig();
        {
            CCalibrationWorker worker(rig, MakeDriveRegime(program.Profile()));
            ASSERT_TRUE(worker.IsXrayOn());
            program.Instrument().Control(isTube ? "spoil ignored all 04" : "stuck shutter");
        }
        EXPECT_EQ(TakeMessages(program), std::vector{isTube ? GetDeviceErrorText(EDeviceError::TubeMayBeOn)
                                                            : LoadText(IDS_DEVICE_SHUTTER_MAY_BE_OPEN)});
        EXPECT_EQ(program.Instrument().IsTubeOn(), isTube);
        EXPECT_TRUE(isTube || program.Instrument().IsShutterOpen());
    }
}

TEST(Exposure, FailsWithoutCountsOrPicturesAndChangesNothing) {
    CCameraProgram program;
    auto& node = program.AddScreenCamera();
    TGeometryRig rig = program.Rig();

    TDriveCalibrationSet drives(program.Profile());
    drives.ReadDrivePositions(program.Modules().devices);
    drives.entries[0].start = 0; // far from the beam
    EXPECT_EQ(RunDriveSearch(rig, MakeDriveRegime(program.Profile()), 5, drives, [] {}, {}).value().text,
              LoadText(IDS_XRAYS_NOT_ON));
    EXPECT_EQ(program.Instrument().State().drives[0], 507);
    ExpectSafe(program);

    TSpotCalibrationSet spots(program.Profile());
    node.picture = {};
    EXPECT_TRUE(RunSpotCalibration(rig, USUAL_SPOTS, spots, {}).value().text.ends_with(LoadText(IDS_SPOT_NOT_FOUND)));
    node.isSilent = true;
    EXPECT_EQ(RunSpotCalibration(rig, USUAL_SPOTS, spots, {}).value().text, LoadText(IDS_SNAPSHOT_FAILED));
    EXPECT_FALSE(spots.HasResults());
    ExpectSafe(program);
}
