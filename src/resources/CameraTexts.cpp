#include "resources/WyvRes.h"

#include "camera/Ids.h"

// The sample camera and the calibrations of the instrument's geometry.
static constexpr TTextResource TEXTS[] = {
    {IDS_CAMERA_TIP_ZOOM_IN, "Zoom in (+)"},
    {IDS_CAMERA_TIP_ZOOM_OUT, "Zoom out (-)"},
    {IDS_CAMERA_TIP_FIT, "Fit the window to the picture"},
    {IDS_CAMERA_TIP_SNAPSHOT, "Save a picture"},
    {IDS_CAMERA_TIP_PROPERTIES, "Brightness, contrast and other settings"},
    {IDS_CAMERA_TIP_MODE, "Size of the picture"},
    {IDS_CAMERA_TIP_FLIP_HORIZONTALLY, "Mirror left and right"},
    {IDS_CAMERA_TIP_FLIP_VERTICALLY, "Mirror top and bottom"},
    {IDS_CAMERA_TIP_ROTATE, "Turn by a quarter"},
    {IDS_CAMERA_TIP_AIM, "Show where the beam falls"},
    {IDS_CAMERA_TIP_NEXT, "Next camera"},
    {IDS_CAMERA_MODE, "%d × %d pixels, %.0f frames a second"},
    {IDS_CAMERA_NOT_FOUND, "No camera was found. Check that the instrument is switched on and connected."},
    {IDS_CAMERA_NOT_OPENED, "The camera cannot be opened. Another program may be using it, or you may lack access to "
                            "cameras, usually given by the group \"video\"."},
    {IDS_CAMERA_NO_STREAM, "The camera does not start to send pictures. Connect it anew and try again."},
    {IDS_CAMERA_FORMAT_UNKNOWN, "The camera sends its pictures in a format that the program cannot show."},
    {IDS_CAMERA_NO_PICTURE, "No picture from the camera"},
    {IDS_CAMERA_NO_CONTROLS, "This camera has nothing that can be set."},
    {IDS_CAMERA_CONTROL_REFUSED, "The camera has not taken this setting."},
    {IDS_SNAPSHOT_NAME, "Sample %d"},
    {IDS_SNAPSHOT_FAILED, "The camera has given no picture."},

    {IDS_PROFILE_WITHOUT_CAMERA, "The profile of this instrument has no camera."},
    {IDS_CAMERA_SCALE_MISSING, "The scale of the camera is not known. Calibrate it first."},
    {IDS_NUMBER_BETWEEN_EXPECTED, "Enter a number from %s to %s."},
    {IDS_POSITIVE_NUMBER_EXPECTED, "Enter a number above 0, like 2 or 0.5."},
    {IDS_NONZERO_INTEGER_EXPECTED, "Enter a whole number other than 0."},
    {IDS_ARCHIVE_CHOOSE_FOLDER, "Choose the folder of the archive"},
    {IDS_ARCHIVE_CREATE_FOLDER, "The folder \"%s\" does not exist. Create it?"},
    {IDS_ASK_DISCARD_GEOMETRY, "This calibration is neither in the instrument nor in the archive. Discard it?"},
    {IDS_ARCHIVE_NOT_SHOWN, "The folder of the archive is \"%s\". No program is set up to show it."},

    {IDS_PICTURE_NOT_ANALYSED, "The picture cannot be used.\n%s"},
    {IDS_SPOT_NOT_FOUND, "Nothing stands out from the background."},
    {IDS_SPOT_NOT_FILLED, "What was found is not one filled circle. Look for reflections and stray light."},
    {IDS_SPOT_TOO_LARGE, "What was found is too large, or reaches the edge of the picture."},
    {IDS_SPOT_TOO_SMALL, "The spot is too small to be measured."},
    {IDS_CIRCLE_NOT_ROUND, "What was found is not round."},
    {IDS_CORNERS_UNUSABLE, "These corners make no quadrilateral. Drag them onto the corners of the square."},

    {IDS_SPOT_COLUMNS, "Collimator|Width, mm|Height, mm|Right, mm|Up, mm|Rotation, °|"},
    {IDS_NO_COLLIMATORS, "The profile of this instrument has no collimator."},
    {IDS_NO_COLLIMATOR_TICKED, "Tick at least one collimator."},
    {IDS_XRAYS_NOT_ON, "The X-rays are not on, or too few of them reach the detector. Check that the lid is closed and "
                       "that a sample lies in the beam."},
    {IDS_GEOMETRY_EXPOSES, "X-rays on, calibrating"},

    {IDS_DRIVE_COLUMNS, "Collimator|Start position|Result|"},
    {IDS_NO_COLLIMATOR_CHANGER, "This instrument has no collimator changer."},
    {IDS_DRIVE_POSITIONS_UNREAD,
     "The positions have not been read from the instrument. Check the connection and press \"Read positions\"."},
    {IDS_DRIVE_POSITION_REFUSED, "Failed to set position %d"},
    {IDS_DRIVE_SEARCHING, "%d (iter=%d, step=%d)"},
    {IDS_DRIVE_COMPLETED, ", completed"},
    {IDS_DRIVE_SET_MANUALLY, "%d (set manually)"},
    {IDS_DRIVE_FILE_EXTENSION, "ini"},
    {IDS_DRIVE_FILE_FILTER, "Start positions (*.ini)|*.ini|All files|*.*||"},
    {IDS_DRIVE_FILE_INCOMPLETE, "It has no whole number for \"%s\"."},
};

const std::span<const TTextResource> CameraTexts = TEXTS;
