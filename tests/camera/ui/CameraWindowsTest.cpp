#include "CameraRig.h"
#include "support/TestDesktop.h"

#include "camera/ui/CalibrateCameraWarpDialog.h"
#include "camera/ui/PolygonEditCtrl.h"
#include "camera/ui/WebCam.h"
#include "document/WyvDoc.h"
#include "platform/ui/UpDown.h"

#include <QLabel>
#include <QListWidget>
#include <QSlider>

TEST(CameraWindow, ShowsOneCameraAfterTheOtherAndComesBackAtTheNextStart) {
    CCameraProgram program;
    program.Frame().activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&program.Frame()));
    program.Send(ID_CAMERA_WINDOW);
    EXPECT_NE(BalloonText().find(LoadText(IDS_CAMERA_NOT_FOUND)), std::string::npos);
    EXPECT_EQ(program.State(ID_CAMERA_WINDOW).checked, false);

    auto& first = program.Cameras().Add({[](QSize size) {
        return WithDisc(WithDisc(Plain(size, QColor(50, 55, 60)), {400, 250}, {260, 260}, QColor(220, 180, 70)),
                        {400, 250}, {190, 190}, QColor(50, 55, 60));
    }});
    program.Cameras().Add({.hasOnlyMetadata = true});
    const auto& second = program.Cameras().Add({.sizes = {{2592, 1944}}, .sends = EFrames::Jpeg});
    program.Send(ID_CAMERA_WINDOW);
    CWebCam& window = program.Modules().cameraCommands.Window();
    program.Cameras().Expose();
    ASSERT_TRUE(program.RunUntil([&] { return !program.Camera().Scene().picture.isNull(); }));
    SavePicture(window, "camera");
    Click(window, IDC_CAMERA_NEXT);
    EXPECT_TRUE(!first.isStreaming && second.isStreaming);
    Click(window, IDC_CAMERA_FIT);
    EXPECT_LT(window.height(), window.screen()->availableSize().height());
    SavePicture(window, "camera-large");
    Click(window, IDC_CAMERA_NEXT);
    EXPECT_TRUE(first.isStreaming && !second.isStreaming);

    CDialogScript script;
    script.Expect(IDD_CAMERA_PROPERTIES, [](CDialog& dialog) {
        dialog.findChild<QSlider*>()->setValue(200);
        SavePicture(dialog, "camera-properties");
        Click(dialog, IDCANCEL);
    });
    Click(window, IDC_CAMERA_PROPERTIES);
    EXPECT_EQ(first.brightness, 200);
    script.Expect(IDD_CAMERA_MODE, [](CDialog& dialog) {
        EXPECT_EQ(dialog.Control<QListWidget>(IDC_CAMERA_MODES)->currentItem()->text().toStdString(),
                  "640 × 480 pixels, 30 frames a second");
        dialog.SetIndex(IDC_CAMERA_MODES, 2);
        SavePicture(dialog, "camera-mode");
        Click(dialog, IDOK);
    });
    Click(window, IDC_CAMERA_MODE);
    Click(window, IDC_CAMERA_ROTATE);
    Click(window, IDC_CAMERA_ROTATE);
    EXPECT_TRUE(window.IsChecked(IDC_CAMERA_ROTATE));

    ASSERT_TRUE(program.Exit());
    EXPECT_FALSE(first.isStreaming);
    ASSERT_TRUE(program.Start());
    ASSERT_TRUE(program.RunUntil([&] { return first.isStreaming; }));
    EXPECT_EQ(first.size, QSize(800, 600));
    EXPECT_EQ(program.Camera().Scene().orientation.rotation, 2);
    program.Send(ID_CAMERA_WINDOW);
    EXPECT_FALSE(first.isStreaming);
}

TEST(CameraWindow, SavesNumberedPicturesAndFindsItsCameraAgain) {
    CCameraProgram program;
    auto& node = program.Cameras().Add({});
    const auto& other = program.Cameras().Add({});
    program.Send(ID_CAMERA_WINDOW);
    CWebCam& window = program.Modules().cameraCommands.Window();
    CDialogScript script;
    script.Expect<QFileDialog>(NameFile(DataRoot() / "ring"));
    Click(window, IDC_CAMERA_SNAPSHOT);
    script.Expect<QFileDialog>([](QFileDialog& dialog) { static_cast<QDialog&>(dialog).accept(); });
    Click(window, IDC_CAMERA_SNAPSHOT);
    for (const char* name : {"ring.jpg", "Sample 2.jpg"})
        EXPECT_EQ(QImage(QtText((DataRoot() / name).string())).size(), QSize(420, 420)) << name;

    node.isUnplugged = true;
    for (int attempt = 0; attempt < 2; ++attempt)
        Click(window, IDC_CAMERA_SNAPSHOT);
    ASSERT_EQ(program.Questions().told.size(), 2u);
    EXPECT_EQ(program.Questions().told[1].shown, LoadText(IDS_SNAPSHOT_FAILED));
    EXPECT_FALSE(program.Camera().IsRunning() || other.isStreaming) << "the other camera shows something else";
    node.isUnplugged = false;
    EXPECT_TRUE(program.RunUntil([&] { return node.isStreaming; }));

    program.Camera().Pause();
    program.Modules().devices.StartDevice();
    EXPECT_TRUE(program.RunUntil([&] { return node.isStreaming; })) << "it comes with the instrument";
}

TEST(CameraCalibrations, SayWhatTheProfileLacks) {
    CCameraProgram program;
    program.Cameras().Add({});
    program.ChangeProfile([](THardwareProfile& profile) {
        profile.camera = false;
        profile.cam.viewDiam = 0;
    });
    EXPECT_FALSE(program.State(ID_CALIBRATE_CAMERA_SCALE).enabled);
    ASSERT_TRUE(program.Exit() && program.Start({"--@home"}));
    const CDialogScript noDialogs;
    for (const auto& [command, text] : {std::pair(ID_CALIBRATE_CAMERA_SCALE, IDS_PROFILE_WITHOUT_CAMERA),
                                        {ID_CALIBRATE_CAMERA_PERSPECTIVE, IDS_PROFILE_WITHOUT_CAMERA},
                                        {ID_CALIBRATE_XRAY_SPOTS, IDS_CAMERA_SCALE_MISSING}}) {
        ASSERT_TRUE(program.Send(command));
        const auto told = std::exchange(program.Questions().told, {});
        ASSERT_EQ(told.size(), 1u);
        EXPECT_EQ(told[0].shown, LoadText(text));
    }
}

TEST(CameraWindow, AMeasurementKeepsAPictureOfItsSample) {
    CCameraProgram program;
    const auto& node = program.Cameras().Add({});
    ASSERT_TRUE(program.Send(ID_MEASURE_START));
    CAcquisition& acquisition = program.Modules().acquisition;
    ASSERT_TRUE(program.RunUntil([&] { return acquisition.Phase() == CAcquisition::EPhase::Measuring; }));
    EXPECT_EQ(acquisition.Document()->GetProperties().snapshot.width, 420);
    EXPECT_FALSE(node.isStreaming);
    for (const int command : {ID_CALIBRATE_CAMERA_SCALE, ID_CALIBRATE_XRAY_SPOTS, ID_CALIBRATE_COLLIMATOR_DRIVE})
        EXPECT_FALSE(program.State(command).enabled);
    acquisition.Stop();
}

TEST(CameraScale, GoesIntoTheInstrumentAndTheArchive) {
    CCameraProgram program;
    program.Cameras().Add({[](QSize size) {
        return WithDisc(Plain(size, Qt::black), {320, 240}, {200, 190}, Qt::white);
    }});
    program.Camera().SetOwnOrientation({.isFlippedHorizontally = true});
    const CTestDesktop desktop;
    CDialogScript script;
    script.Expect(IDD_CAMERA_SCALE, [&](CDialog& dialog) {
        Type(dialog, IDC_CIRCLE_DIAMETER, "0");
        Click(dialog, IDC_GEOMETRY_RUN);
        EXPECT_FALSE(dialog.Control(IDC_GEOMETRY_WRITE)->isEnabled());
        Type(dialog, IDC_CIRCLE_DIAMETER, "10");
        Click(dialog, IDC_GEOMETRY_RUN);
        SavePicture(dialog, "camera-scale");
        EXPECT_TRUE(dialog.GetText(IDC_GEOMETRY_RESULT).ends_with(" shrink 0.05 FH 640x480"));
        program.Questions().answers = {{IDS_ASK_DISCARD_GEOMETRY, {EAnswer::No}},
                                       {IDS_ARCHIVE_CREATE_FOLDER, {EAnswer::No, EAnswer::Yes}}};
        Click(dialog, IDCANCEL);
        EXPECT_TRUE(dialog.isVisible());
        Click(dialog, IDC_GEOMETRY_SAVE);
        EXPECT_FALSE(std::filesystem::exists(dialog.GetText(IDC_GEOMETRY_FOLDER)));
        Click(dialog, IDC_GEOMETRY_SAVE);
        Click(dialog, IDC_GEOMETRY_WRITE);
        EXPECT_TRUE(program.RunUntil([&] { return program.Profile().cam.imgFlipH; }));
        Click(dialog, IDCANCEL);
    });
    ASSERT_TRUE(program.Send(ID_CALIBRATE_CAMERA_SCALE));
    EXPECT_EQ(program.Camera().GetOwnOrientation(), TCameraOrientation());
    EXPECT_TRUE(program.Camera().Scene().orientation.isFlippedHorizontally);

    ASSERT_TRUE(program.Exit() && program.Start());
    EXPECT_NEAR(program.Profile().cam.viewDiam, 32, 0.051);
    EXPECT_EQ(desktop.LastOpened(), DataRoot() / "Calibration Archive/S/SIM-camera/Settings");
    EXPECT_EQ(*LoadHardwareProfileFile(desktop.LastOpened() / "SIM-camera.spraxprofile"), program.Profile());
    EXPECT_EQ(QImage(QtText((desktop.LastOpened() / "SIM-camera_CameraCircle.jpg").string())).size(), QSize(640, 480));
    EXPECT_TRUE(
        ReadWholeFile(desktop.LastOpened() / "SIM-camera_CameraInfo.txt")
            ->ends_with(
                "PixelShrink=0.052\r\n\r\nImageFlippedHorz=true\r\nImageFlippedVert=false\r\nImageRotated=0\r\n"));
}

TEST(CameraPerspective, FollowsADraggedCornerAndTheZoom) {
    CCameraProgram program;
    const QPolygon corners({{250, 190}, {420, 205}, {445, 370}, {225, 350}});
    program.Cameras().Add({[&](QSize size) { return WithMarks(Plain(size, QColor(90, 90, 90)), corners); }});
    TGeometryRig rig = program.Rig();
    CCalibrateCameraWarpDialog dialog(&program.Frame(), rig);
    dialog.show();
    Click(dialog, IDC_GEOMETRY_RUN);
    SavePicture(dialog, "camera-perspective");

    auto* view = dialog.Control<CPolygonEditCtrl>(IDC_SQUARE_OBLIQUE);
    QTest::mousePress(view, Qt::LeftButton, {}, view->PlaceOf(corners[2]) + QPoint(2, 2));
    QTest::mouseMove(view, view->PlaceOf({900, 400}));
    QTest::mouseRelease(view, Qt::LeftButton);
    Type(dialog, IDC_SQUARE_ZOOM, "100.5");
    dialog.Control<CUpDown>(IDC_SQUARE_ZOOM_ARROWS)->stepDown();
    EXPECT_EQ(dialog.GetText(IDC_SQUARE_ZOOM), "100");
    EXPECT_FALSE(dialog.Control(IDC_GEOMETRY_WRITE)->isEnabled());
    ASSERT_TRUE(program.RunUntil([&] { return dialog.Control(IDC_GEOMETRY_WRITE)->isEnabled(); }));
    dialog.FocusOn(IDC_SQUARE_SIDE);
    dialog.FocusOn(IDC_GEOMETRY_WRITE);
    Click(dialog, IDC_GEOMETRY_WRITE);
    ASSERT_TRUE(program.RunUntil([&] { return program.Profile().cam.warp.dstW == 640; }));

    const TCameraWarp& warp = program.Profile().cam.warp;
    EXPECT_EQ(warp.src3.X, 640);
    EXPECT_NEAR(warp.src3.Y, 400, 2);
    EXPECT_NEAR(warp.src1.X, 250, 1);
    EXPECT_NEAR(warp.dst2.X - warp.dst1.X, 418, 2);

    const CTestDesktop desktop;
    program.Questions().answers = {{IDS_ARCHIVE_CREATE_FOLDER, {EAnswer::Yes}}};
    Click(dialog, IDC_GEOMETRY_SAVE);
    EXPECT_EQ(*LoadHardwareProfileFile(desktop.LastOpened() / "SIM-camera.spraxprofile"), program.Profile());
    for (const std::string kind : {"Oblique", "ObliquePoints", "Rectified"})
        EXPECT_EQ(QImage(QtText((desktop.LastOpened() / ("SIM-camera_CameraSquare" + kind + ".jpg")).string())).width(),
                  640);
    EXPECT_TRUE(ReadWholeFile(desktop.LastOpened() / "SIM-camera_CameraInfo.txt")->ends_with(")}\r\nZoom=100.0%\r\n"));
}
