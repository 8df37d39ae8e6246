#include "resources/WyvRes.h"

#include "camera/Ids.h"
#include "platform/DialogParts.h"

using namespace DialogParts;

static CPart Switch(int id, int picture) {
    return CheckBox{id, ""}.PushLike().Icon(picture);
}

static CPart Length(int id, int arrows) {
    return Edit{id}.Chars(8).Arrows(arrows).Unit("mm");
}

// clang-format off
static CPart RunAndStop() {
    return Row{Button{IDC_GEOMETRY_STOP, "&Stop"}.Hidden()
                   .Help("Ends the run, and switches the X-rays off if they are on."),
               Button{IDC_GEOMETRY_RUN, "&Run"}.Help("Begins the calibration.")};
}

static CPart Write() {
    return Button{IDC_GEOMETRY_WRITE, "&Write to instrument"}
        .Help("Stores the result in the instrument's profile and connects to it anew. Until then nothing has changed.");
}

static CPart Archive() {
    return Group{"Archive", Column{
        CheckBox{IDC_GEOMETRY_AUTOMATIC_FOLDER, "Name the folder after the instrument's serial &number"},
        Row{"&Folder:", Edit{IDC_GEOMETRY_FOLDER}, Button{IDC_GEOMETRY_BROWSE, "&Browse..."},
            Button{IDC_GEOMETRY_SAVE, "Sa&ve to archive"}
                .Help("Writes the results of this calibration into the folder.")}}};
}

static CPart XraySwitch() {
    return Row{Button{IDC_COLLIMATOR_XRAYS_ON, "Switch X-rays on"}.Icon(IDB_COLLIMATOR_XRAYS_ON)
                   .Help("The X-rays stay on until you switch them off or close this window."),
               Button{IDC_COLLIMATOR_XRAYS_OFF, "Switch &X-rays off"}.Icon(IDB_COLLIMATOR_XRAYS_OFF).Hidden(), Stretch{}};
}

static const TDialogResource DIALOGS[] = {
    {IDD_CAMERA, "Camera", Column{
        Row{Button{IDC_CAMERA_ZOOM_IN, ""}.Icon(IDB_CAMERA_ZOOM_IN),
            Button{IDC_CAMERA_ZOOM_OUT, ""}.Icon(IDB_CAMERA_ZOOM_OUT),
            Button{IDC_CAMERA_FIT, ""}.Icon(IDB_CAMERA_FIT),
            Button{IDC_CAMERA_SNAPSHOT, ""}.Icon(IDB_CAMERA_SNAPSHOT),
            Gap{},
            Switch(IDC_CAMERA_AIM, IDB_CAMERA_AIM),
            Switch(IDC_CAMERA_FLIP_HORIZONTALLY, IDB_CAMERA_FLIP_HORIZONTALLY),
            Switch(IDC_CAMERA_FLIP_VERTICALLY, IDB_CAMERA_FLIP_VERTICALLY),
            Switch(IDC_CAMERA_ROTATE, IDB_CAMERA_ROTATE),
            Gap{}, Stretch{},
            Button{IDC_CAMERA_PROPERTIES, ""}.Icon(IDB_CAMERA_PROPERTIES),
            Button{IDC_CAMERA_MODE, ""}.Icon(IDB_CAMERA_MODE),
            Button{IDC_CAMERA_NEXT, ""}.Icon(IDB_CAMERA_NEXT)},
        Place{IDC_CAMERA_VIDEO}.Chars(40).Lines(10).Help("The sample. The lines cross where the beam falls.")},
     {.help = "camera", .style = Resizable | Tool}},

    {IDD_CAMERA_MODE, "Size of the camera's picture", Column{
        ListBox{IDC_CAMERA_MODES}.Chars(42).Lines(9),
        Buttons{IDOK, IDCANCEL, IDHELP}},
     {.help = "camera"}},

    {IDD_CAMERA_PROPERTIES, "Sprax Camera", Column{
        Scroll{Place{IDC_CAMERA_DRIVER_CONTROLS}}.Lines(26),
        Buttons{Button{IDCANCEL, "Close"}, IDHELP}},
     {.help = "camera"}},

    {IDD_CAMERA_SCALE, "Camera scale", Column{
        Note{"Lay a printed circle in the middle of the picture, black on white or white on black, and press Run."}.Chars(84),
        Form{{"&Diameter of the circle:", Row{ComboBox{IDC_CIRCLE_DIAMETER, {"3", "6", "10"}}.Editable().Chars(6).Unit("mm")
                                                  .Help("The true diameter of the printed circle."),
                                              Stretch{}, RunAndStop()}},
             {"Result:", Row{Edit{IDC_GEOMETRY_RESULT}.ReadOnly().NoTab(), Write()}}},
        Archive(),
        Buttons{Button{IDCANCEL, "Close"}, IDHELP}},
     {.help = "camera-scale"}},

    {IDD_CAMERA_PERSPECTIVE, "Camera perspective", Column{
        Note{"Lay the square with its four coloured marks under the camera and press Run. Drag any corner that is not on its mark."},
        Row{"S&ide of the square:", ComboBox{IDC_SQUARE_SIDE, {"4", "5", "6", "8", "10"}}.Editable().Chars(6).Unit("mm")
                                        .Help("The true length of a side of the square."),
            Gap{},
            "&Zoom:", Edit{IDC_SQUARE_ZOOM}.Chars(6).Arrows(IDC_SQUARE_ZOOM_ARROWS).Unit("%")
                .Help("The size of the corrected square. At 100 % its sides are as long as the longest one that the camera sees."),
            Stretch{}, RunAndStop()},
        Row{Group{"As the camera sees it", Place{IDC_SQUARE_OBLIQUE}.Chars(54).Lines(20)
                                               .Help("Drag each corner onto its coloured mark.")},
            Group{"Corrected", Place{IDC_SQUARE_RECTIFIED}.Chars(54).Lines(20)}},
        Row{"Result:", Edit{IDC_GEOMETRY_RESULT}.ReadOnly().NoTab(), Write()},
        Archive(),
        Buttons{Button{IDCANCEL, "Close"}, IDHELP}},
     {.help = "camera-perspective", .style = Resizable}},

    {IDD_XRAY_SPOTS, "X-ray spots", Column{
        Note{"Lay the fluorescent screen in the beam and close the lid. Run switches the X-rays on and measures the spot of "
             "each ticked collimator. Double-click a row to set its spot by hand."},
        ListView{IDC_GEOMETRY_RESULT, {"", "", Label{""}.Right(), Label{""}.Right(), Label{""}.Right(), Label{""}.Right(),
                                       Label{""}.Right()}}.Chars(84).Lines(8),
        Row{"&Edge of the spot:", Edit{IDC_SPOTS_EDGE}.Chars(7).Unit("of its brightness")
                .Help("The spot ends where its brightness has fallen to this share. A smaller number gives a larger spot."),
            Stretch{}, RunAndStop()},
        Row{CheckBox{IDC_SPOTS_IGNORE_FLARE, "&Ignore light at the edges of the picture"}, Stretch{}, Write()},
        Archive(),
        Buttons{Button{IDCANCEL, "Close"}, IDHELP}},
     {.help = "xray-spots", .style = Resizable}},

    {IDD_COLLIMATOR_EDITOR, "Collimator %s", Column{
        Form{{"&Description:", Edit{IDC_COLLIMATOR_DESCRIPTION}.Chars(28)},
             {"H&ole:", Edit{IDC_COLLIMATOR_HOLE}.Chars(8).Unit("mm")}},
        Group{"Spot on the sample", Form{
            {"&Width:", Length(IDC_COLLIMATOR_SPOT_WIDTH, IDC_COLLIMATOR_SPOT_WIDTH_ARROWS)},
            {"H&eight:", Length(IDC_COLLIMATOR_SPOT_HEIGHT, IDC_COLLIMATOR_SPOT_HEIGHT_ARROWS)},
            {"&Right of the middle:", Length(IDC_COLLIMATOR_OFFSET_X, IDC_COLLIMATOR_OFFSET_X_ARROWS)},
            {"&Above the middle:", Length(IDC_COLLIMATOR_OFFSET_Y, IDC_COLLIMATOR_OFFSET_Y_ARROWS)},
            {"Ro&tation:", Edit{IDC_COLLIMATOR_ROTATION}.Chars(8).Unit("°").Help("Against the clock.")}}},
        XraySwitch(),
        Buttons{IDOK, IDCANCEL, IDHELP}},
     {.help = "xray-spots"}},

    {IDD_COLLIMATOR_DRIVE, "Collimator drive", Column{
        Note{"Lay a metal sample in the beam and close the lid. Run switches the X-rays on and searches, for each ticked "
             "collimator, the position with the highest count rate. Double-click a start position to change it, or a "
             "result to set it by hand."},
        Row{ListView{IDC_GEOMETRY_RESULT, {"", "", "", ""}}.Chars(68).Lines(8),
            Column{Button{IDC_DRIVE_READ, "Read &positions"}.Help("Takes the positions that the instrument holds as start positions."),
                   Button{IDC_DRIVE_LOAD_FILE, "&Load from file..."}
                       .Help("Reads the start positions and the first step from a file."),
                   Button{IDC_DRIVE_SAVE_FILE, "Save &to file..."}
                       .Help("Writes the start positions and the first step to a file."),
                   Stretch{}}},
        Group{"X-rays", Column{
            Radio{IDC_DRIVE_CALIBRATION_REGIME, "For c&alibration: %s, %g kV, %g µA"},
            Radio{IDC_DRIVE_PRODUCT_REGIME, "As in the pro&duct: %s, %g kV, %g µA"}}},
        Row{"First st&ep:", Edit{IDC_DRIVE_STEP}.Chars(6)
                .Help("How far the drive moves at first. The step shrinks whenever the search turns round."),
            Stretch{}, RunAndStop()},
        Archive(),
        Buttons{Button{IDCANCEL, "Close"}, IDHELP}},
     {.help = "collimator-drive", .style = Resizable}},

    {IDD_DRIVE_POSITION, "Drive of collimator %s", Column{
        Note{"The drive moves a second after the last change. Cancel brings it back."}.Chars(44),
        Form{{"&Position:", Edit{IDC_COLLIMATOR_POSITION}.Chars(8).Arrows(IDC_COLLIMATOR_POSITION_ARROWS)}},
        XraySwitch(),
        Buttons{IDOK, IDCANCEL, IDHELP}},
     {.help = "collimator-drive"}},
};
// clang-format on

const std::span<const TDialogResource> CameraDialogs = DIALOGS;
