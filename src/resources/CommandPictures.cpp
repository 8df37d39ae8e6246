#include "resources/WyvRes.h"

#include "document/Ids.h"
#include "platform/Commands.h"
#include "services/CommandIds.h"

// The icons of the main window's commands, on a grid of 24 by 24. Their colours can be seen on a light and on a dark
// window. What concerns the plot stands on a small screen; a sign in a corner says what is done.

#define ICON(CONTENT)                                                                                                  \
    "<svg xmlns='http://www.w3.org/2000/svg' width='24' height='24' viewBox='0 0 24 24'>"                              \
    "<g stroke-linejoin='round' stroke-linecap='round'>" CONTENT "</g></svg>"

#define SLATE "#6585a6"
#define BLUE "#4a7fb5"
#define PALE "#e3f0fb"
#define NAVY "#1d3b53"
#define GOLD "#f0b429"
#define YELLOW "#ffd86b"
#define GREEN "#2f9e44"
#define MINT "#69db7c"
#define RED "#e03131"
#define PINK "#f783ac"
#define WHITE "#fff"

#define FILL(PATH, COLOR) "<path d='" PATH "' fill='" COLOR "'/>"
#define LINE(PATH, COLOR, WIDTH) "<path d='" PATH "' fill='none' stroke='" COLOR "' stroke-width='" #WIDTH "'/>"
#define SHAPE(PATH, COLOR) "<path d='" PATH "' fill='" COLOR "' stroke='" SLATE "' stroke-width='1.4'/>"
#define DISC(X, Y, R, COLOR) "<circle cx='" #X "' cy='" #Y "' r='" #R "' fill='" COLOR "'/>"
#define RING(X, Y, R, COLOR, WIDTH)                                                                                    \
    "<circle cx='" #X "' cy='" #Y "' r='" #R "' fill='none' stroke='" COLOR "' stroke-width='" #WIDTH "'/>"
#define MOVED(X, Y, SCALE, CONTENT) "<g transform='translate(" #X " " #Y ") scale(" #SCALE ")'>" CONTENT "</g>"

// Things
#define SCREEN "<rect x='1.5' y='2.5' width='21' height='19' rx='2.5' fill='" NAVY "' stroke='" SLATE "'/>"
#define PEAKS "M4 19 6 18 8.5 6 11 18 13 17.5 15.5 11 18 18 20 19"
#define PLOT SCREEN FILL(PEAKS, GOLD)
#define PAGE SHAPE("M5 2.5h9l5 5v14H5z", WHITE)
#define PAGE_PEAKS PAGE FILL("M7 19 8.5 18 10.5 9 12.5 18 14.5 14 16 18 17 19", GOLD)
#define PAGE_TEXT PAGE LINE("M8 10h8M8 13.5h8M8 17h5", BLUE, 1.4)
#define FOLDER                                                                                                         \
    FILL("M2.5 19V5h6l2 2h8v3", GOLD) "<path d='M2.5 19 6 10h16l-3.5 9z' fill='" YELLOW "' stroke='#c98a12'/>"
#define DISK                                                                                                           \
    FILL("M4 4h13l3 3v13H4z", BLUE) FILL("M8 4h8v5H8z", PALE) FILL("M7 12h10v8H7z", WHITE) FILL("M13 5h2v3h-2z", BLUE)
#define PRINTER SHAPE("M7 3.5h10V9H7z", WHITE) FILL("M2.5 9h19v9h-19z", SLATE) SHAPE("M7 14h10v7H7z", WHITE)
#define LENS DISC(10, 10, 7, PALE) RING(10, 10, 7, SLATE, 1.8) LINE("m15.5 15.5 5.5 5.5", SLATE, 3)
#define SMALL_LENS DISC(9, 9, 6.5, PALE) RING(9, 9, 6.5, SLATE, 1.8)
#define GEAR                                                                                                           \
    RING(12, 12, 5.2, SLATE, 4)                                                                                        \
    LINE("M12 3.5v2M12 18.5v2M3.5 12h2M18.5 12h2M6 6l1.4 1.4M16.6 16.6 18 18M6 18l1.4-1.4M16.6 7.4 18 6", SLATE, 3.4)
#define INGOT FILL("M5 8h12l1.5 4h-15z", "#cfdae6") FILL("M3.5 12h15l2.5 8H1z", "#8ea3b8")
#define DATABASE                                                                                                       \
    FILL("M4 5v14c0 4 16 4 16 0V5z", BLUE)                                                                             \
    LINE("M4 10c0 4 16 4 16 0M4 14.5c0 4 16 4 16 0", PALE, 1) "<ellipse cx='12' cy='5' rx='8' ry='3' fill='#a9cbe8'/>"
#define INSTRUMENT FILL("M2 21v-9h20v9z", SLATE) SHAPE("M5 12V9q0-5 5-5h4q5 0 5 5v3z", PALE) DISC(18, 16.5, 1.6, YELLOW)
#define CAMERA FILL("M2 7h5l2-3h6l2 3h5v13H2z", SLATE) DISC(12, 13, 5, WHITE) DISC(12, 13, 3.3, NAVY)
#define CELLS(PATH, COLOR)                                                                                             \
    "<path d='" PATH "' stroke='" COLOR "' stroke-width='3' stroke-dasharray='3 1' stroke-linecap='butt'/>"
#define TABLE                                                                                                          \
    CELLS("M2.5 17V2M6.5 17V6", "#f08c5a")                                                                             \
    CELLS("M10.5 17v-7M14.5 17v-7", GOLD) CELLS("M18.5 17V6M22.5 17V2", BLUE) CELLS("M5 20.5h15", GREEN)
#define RULER FILL("M1.5 16h21v6h-21z", PALE) LINE("M1.5 16h21v6h-21zM6 16v3M10 16v2M14 16v3M18 16v2", SLATE, 1.2)
#define ON_RULER FILL("M2 15 4.5 14 7 2.5 9.5 14H14l2.5-8 2.5 8 3 1z", GOLD) RULER
#define FIT_LINE                                                                                                       \
    LINE("M3 3v18h18", SLATE, 1.6)                                                                                     \
    LINE("M6 18 20 5", BLUE, 1.8) DISC(8, 13.5, 2, GOLD) DISC(14, 13, 2, GOLD) DISC(16.5, 5.5, 2, GOLD)
#define CLOCK DISC(12, 12, 9, WHITE) RING(12, 12, 9, SLATE, 2) LINE("M12 7v5l4 2", BLUE, 2)
#define CURSOR SCREEN LINE("M6 5v14", MINT, 1.5)
#define CLIPBOARD FILL("M4 4h16v18H4z", "#b08455") FILL("M6 6.5h12V20H6z", WHITE) FILL("M8.5 2h7v4h-7z", SLATE)
#define RADIATION                                                                                                      \
    DISC(12, 12, 10, YELLOW)                                                                                           \
    DISC(12, 12, 1.6, NAVY) FILL("M10.5 14.6 8 19h8l-2.5-4.4zM9 12H4l4-7 2.5 4.4zM15 12h5l-4-7-2.5 4.4z", NAVY)

// Signs in the lower right corner
#define SIGN(COLOR, PATH) DISC(18, 18, 5.7, COLOR) LINE(PATH, WHITE, 1.7)
#define ADD SIGN(GREEN, "M18 15v6M15 18h6")
#define REMOVE SIGN(RED, "m15.8 15.8 4.4 4.4m0-4.4-4.4 4.4")
#define CHECK SIGN(GREEN, "m15 18.2 2.2 2.2 3.8-4.4")
#define OUT SIGN(BLUE, "M15 18h6m-2.5-2.5L21 18l-2.5 2.5")
#define DOWN SIGN(BLUE, "M18 15v6m-2.5-2.5L18 21l2.5-2.5")
#define INFO SIGN(BLUE, "M18 17.7V21M18 15v.1")
#define AGAIN SIGN(GREEN, "M20.7 19.3a3 3 0 1 1-.5-3.4M21 14.5v2h-2")
#define SETTINGS SIGN(BLUE, "M15 16.3h6M15 19.7h6M17 15.3v2M19.3 18.7v2")
#define PERCENT SIGN(GREEN, "m20 15.3-4 5.4M15.7 16v.1M20.3 20v.1")
#define SPARK FILL("M18 1l1.4 3.6L23 6l-3.6 1.4L18 11l-1.4-3.6L13 6l3.6-1.4z", "#4dabf7")

#define ACROSS LINE("M9 20.5h13M11.5 18 9 20.5l2.5 2.5M19.5 18l2.5 2.5-2.5 2.5", GOLD, 1.8)
#define UP_AND_DOWN LINE("M20.5 9v13M18 11.5 20.5 9l2.5 2.5M18 19.5l2.5 2.5 2.5-2.5", GOLD, 1.8)
#define PLUS LINE("M9 6v6M6 9h6", NAVY, 1.8)
#define MINUS LINE("M6 9h6", NAVY, 1.8)
#define WINDOW(X, Y, W, H)                                                                                             \
    SHAPE("M" #X " " #Y "h" #W "v" #H "h-" #W "z", WHITE) FILL("M" #X " " #Y "h" #W "v3h-" #W "z", BLUE)

// Those that the operator panel has too.
static constexpr std::string_view SAVE = ICON(DISK);
static constexpr std::string_view AUTOMATIC = ICON(PLOT SPARK PERCENT);
static constexpr std::string_view MARKED_ELEMENTS = ICON(MOVED(0, -2, 1, TABLE) PERCENT);
static constexpr std::string_view BY_CALIBRATION = ICON(FIT_LINE PERCENT);
static constexpr std::string_view PERIODIC_TABLE = ICON(TABLE);
static constexpr std::string_view ADJUST =
    ICON(RING(12, 12, 7.5, SLATE, 2) LINE("M12 2v5M12 17v5M2 12h5M17 12h5", SLATE, 2) DISC(12, 12, 3, GOLD));

static constexpr TPictureResource PICTURES[] = {
    // File
    {ID_FILE_NEW, ICON(PAGE_PEAKS ADD)},
    {ID_FILE_OPEN, ICON(FOLDER)},
    {ID_SAVE_SPECTRUM, SAVE},
    {ID_FILE_SAVE_AS, ICON(DISK OUT)},
    {ID_EXPORT_TEXT, ICON(PAGE_TEXT OUT)},
    {ID_EXPORT_SNAPSHOT, ICON(CAMERA OUT)},
    {ID_SPECTRUM_PROPERTIES, ICON(PAGE_PEAKS INFO)},
    {ID_FILE_PRINT, ICON(PRINTER)},
    {ID_FILE_PRINT_PREVIEW, ICON(PAGE MOVED(7, 7, .7, LENS))},
    {ID_FILE_PRINT_SETUP, ICON(PRINTER SETTINGS)},
    {ID_FILE_CLOSE, ICON(PAGE_PEAKS REMOVE)},
    {ID_FILE_CLOSE_ALL, ICON(MOVED(-2, -1, .9, PAGE) MOVED(2, 2, .9, PAGE_PEAKS) REMOVE)},
    {ID_FILE_DISCARD_ALL, ICON(DISK REMOVE)},
    {ID_FILE_DATA_FOLDER, ICON(FOLDER MOVED(10, 10, .6, DATABASE))},
    {ID_APP_EXIT, ICON(LINE("M13 4H4v16h9", SLATE, 2) LINE("M10 12h11m-4-4 4 4-4 4", RED, 2))},

    // Measure
    {ID_MEASURE_START, ICON(DISC(12, 12, 10.5, GREEN) FILL("M9 6.5 18 12l-9 5.5z", WHITE))},
    {ID_MEASURE_CONTINUE, ICON(DISC(12, 12, 10.5, BLUE) FILL("M6.5 7H9v10H6.5zM11 7l8 5-8 5z", WHITE))},
    {ID_MEASURE_STOP, ICON(DISC(12, 12, 10.5, RED) FILL("M7.5 7.5h9v9h-9z", WHITE))},
    {ID_MEASURE_FINISH, ICON(CLOCK CHECK)},
    {ID_READ_DEVICE_SPECTRUM, ICON(PLOT DOWN)},
    {ID_CLEAR_DEVICE_SPECTRUM, ICON(PLOT REMOVE)},
    {ID_SAMPLE_CHANGER_MODE, ICON(DISC(12, 12, 10.5, SLATE) DISC(12, 6, 2.7, YELLOW) DISC(6, 12, 2.7, WHITE)
                                      DISC(18, 12, 2.7, WHITE) DISC(12, 18, 2.7, WHITE))},
    {ID_SPINNER_MODE, ICON(DISC(12, 12, 4.5, GOLD) LINE("M20.5 14a8.7 8.7 0 1 1-1.5-7.2M20 3v4.5h-4.5", SLATE, 2))},
    {ID_AVERAGE_RESTART, ICON(LINE("M4 4h11M4.5 9l10 11m0-11-10 11", SLATE, 2.4) AGAIN)},
    {ID_SAMPLE_SERIES, ICON(DISC(4.5, 5, 2.5, GOLD) DISC(4.5, 12, 2.5, GOLD) DISC(4.5, 19, 2.5, GOLD)
                                LINE("M10 5h11M10 12h11M10 19h11", SLATE, 2.2))},
    {ID_HALLMARKING_SERIES, ICON(RING(11, 14.5, 6.5, GOLD, 3) FILL("M7 4l2-2.5h4L15 4l-4 4z", "#4dabf7") CHECK)},

    // Analysis
    {ID_ANALYSE_AUTOMATICALLY, AUTOMATIC},
    {ID_ANALYSE_MARKED_ELEMENTS, MARKED_ELEMENTS},
    {ID_ANALYSE_BY_CALIBRATION, BY_CALIBRATION},
    {ID_REPORT,
     ICON(CLIPBOARD LINE("M8.5 10h2M8.5 13.5h2M8.5 17h2", GOLD, 1.8) LINE("M13 10h3M13 13.5h3M13 17h3", BLUE, 1.4))},
    {ID_PERIODIC_TABLE, PERIODIC_TABLE},
    {ID_TOGGLE_ELEMENT_AT_CURSOR, ICON(PLOT LINE("M8.5 4.5v15", MINT, 1.5) CHECK)},
    {ID_CLEAR_ELEMENTS, ICON(MOVED(0, -2, 1, TABLE) REMOVE)},
    {ID_SHOW_BACKGROUND, ICON(PLOT FILL("M3.5 19.5q8-9 17-3v3z", PINK))},
    {ID_EXTERNAL_COMMAND, ICON(MOVED(1, -2, 1, INGOT))},
    {ID_LINE_INTENSITY_SHARES, ICON(SCREEN LINE("M7 18V6M12 18v-7M17 18v-3", GOLD, 2.4))},
    {ID_SYNTHETIC_SPECTRUM, ICON(SCREEN LINE(PEAKS, PINK, 1.4) ADD)},

    // Product
    {ID_PRODUCT_OPTIONS, ICON(MOVED(0, -3, 1, INGOT) SETTINGS)},
    {ID_PRODUCT_OPTIONS_ACQUISITION, ICON(CLOCK SETTINGS)},
    {ID_PRODUCT_OPTIONS_XRAY, ICON(RADIATION)},
    {ID_REGRESSION_CALIBRATION, ICON(FIT_LINE)},
    {ID_ADJUST_COEFFICIENTS, ADJUST},
    {ID_USER_FIELDS,
     ICON(SHAPE("M2 12 8 5h14v14H8z", YELLOW) DISC(7.5, 12, 1.4, SLATE) LINE("M12 10h7M12 14h5", NAVY, 1.4))},
    {ID_REPORT_OUTPUT_SETTINGS, ICON(CLIPBOARD SETTINGS)},
    {ID_REPORT_TEMPLATE, ICON(PAGE FILL("M7.5 6h5v4h-5z", GOLD) FILL("M7.5 12h9v7h-9z", "#a9cbe8"))},
    {ID_SPECIFICATION_STANDARDS, ICON(PAGE_TEXT CHECK)},
    {ID_LOG_OPTIONS,
     ICON(FILL("M4 2.5h16v19H4z", BLUE) FILL("M4 2.5h3v19H4z", SLATE) LINE("M10 8h7M10 12h7", WHITE, 1.5))},
    {ID_RECOMPUTE_XRAY_DATABASE, ICON(DATABASE AGAIN)},

    // Calibration
    {ID_CALIBRATE_BY_PEAKS, ICON(ON_RULER DISC(7, 3.5, 2.2, RED) DISC(16.5, 6.5, 2.2, RED))},
    {ID_CALIBRATE_AUTOMATICALLY, ICON(FILL("M2 15l3.5-1L8 2.5 10.5 14l3.5 1z", GOLD) RULER MOVED(0, 1, 1, SPARK))},
    {ID_PEAK_PROPERTIES, ICON(SCREEN FILL("M3.5 19C8 19 7.5 5 10 5s2 14 6.5 14z", GOLD) INFO)},
    {ID_COPY_CALIBRATION, ICON(MOVED(-1, -1, .7, PAGE) MOVED(5, 0, .7, PAGE) RULER)},
    {ID_PASTE_CALIBRATION, ICON(MOVED(2.5, -1, .8, CLIPBOARD) RULER)},
    {ID_ADJUST_ESCAPE_AND_SUM, ICON(SCREEN FILL("M9 19l3-14 3 14z", GOLD) FILL("M4 19l2-6 2 6zM16 19l2-6 2 6z", PINK))},

    // Instrument
    {ID_INSTRUMENT_PROFILE, ICON(INSTRUMENT)},
    {ID_TEST_VALUES, ICON(SHAPE("M3 19a10 10 0 1 1 18 0z", WHITE) LINE("M12 15l4.5-6", RED, 2) DISC(12, 15, 2, SLATE))},
    {ID_TUBE_STATISTICS, ICON(MOVED(0, 0, .8, RADIATION) MOVED(10, 10, .58, CLOCK))},
    {ID_CAMERA_WINDOW, ICON(CAMERA)},
    {ID_RESTART_DEVICE, ICON(MOVED(-1, -2, 1, INSTRUMENT) AGAIN)},
    {ID_PULSE_PROCESSOR, ICON(SCREEN LINE("M4 17h3l3-10h4l3 10h3", MINT, 1.6))},
    {ID_CALIBRATE_CAMERA_SCALE, ICON(MOVED(3, -1, .75, CAMERA) RULER)},
    {ID_CALIBRATE_CAMERA_PERSPECTIVE, ICON(SHAPE("M7 5h10l5 14H2z", PALE) LINE("M12 5v14M5 11h14", SLATE, 1.2))},
    {ID_CALIBRATE_XRAY_SPOTS, ICON(RING(12, 12, 6, RED, 1.8) LINE("M12 2v20M2 12h20", SLATE, 1.4))},
    {ID_CALIBRATE_COLLIMATOR_DRIVE,
     ICON(FILL("M2 4h20v11H2z", SLATE) DISC(7, 9.5, 1.5, WHITE) DISC(15, 9.5, 3, WHITE) MOVED(-3.5, -1, 1, ACROSS))},

    // View
    {ID_ZOOM_IN_X, ICON(SMALL_LENS PLUS ACROSS)},
    {ID_ZOOM_OUT_X, ICON(SMALL_LENS MINUS ACROSS)},
    {ID_ZOOM_IN_Y, ICON(SMALL_LENS PLUS UP_AND_DOWN)},
    {ID_ZOOM_OUT_Y, ICON(SMALL_LENS MINUS UP_AND_DOWN)},
    {ID_SCALE_TO_VISIBLE, ICON(SCREEN FILL("M3.5 19 6 18 8.5 5l2.5 13 2.5 1z", GOLD)
                                   LINE("M17.5 6v12M15.5 8l2-2 2 2M15.5 16l2 2 2-2", WHITE, 1.4))},
    {ID_LOG_SCALE, ICON(SCREEN LINE("M5.5 7v8M14.5 10v6.5q0 2-2.5 2", YELLOW, 1.7) RING(12, 12.5, 2.4, YELLOW, 1.7)
                            LINE("M18.5 6h2M18.5 8h2M18.5 11.5h2M18.5 18h2", WHITE, 1))},
    {ID_STYLE_POINTS, ICON(SCREEN DISC(5, 17, 1.3, GOLD) DISC(8.5, 12, 1.3, GOLD) DISC(12, 6.5, 1.3, GOLD)
                               DISC(15.5, 12, 1.3, GOLD) DISC(19, 17, 1.3, GOLD))},
    {ID_STYLE_LINE, ICON(SCREEN LINE(PEAKS, GOLD, 1.5))},
    {ID_STYLE_BARS, ICON(SCREEN LINE("M5 19v-2M8.5 19v-7M12 19V6M15.5 19v-7M19 19v-2", GOLD, 1.8))},
    {ID_SHOW_LABELS,
     ICON(SCREEN FILL("M3.5 19 5.5 18 8 8l2.5 10 2.5 1z", GOLD) LINE("M13 13l3-7.5 3 7.5M14.2 10.7h3.6", WHITE, 1.5))},
    {ID_SHOW_SCALE, ICON(SCREEN LINE("M6.5 5v12.5H20M4.5 8h2M4.5 13h2M11 17.5v2M16 17.5v2", WHITE, 1.3))},
    {ID_SHOW_GRID, ICON(SCREEN LINE("M8.5 4.5v15M15.5 4.5v15M3.5 9h17M3.5 15h17", PALE, 1))},
    {ID_SUBTRACT_BACKGROUND, ICON(PLOT LINE("M14.5 7h5", PINK, 2) LINE("M3.5 18q8-6 17-1.5", PINK, 1.6))},
    {ID_TOOL_POINTER, ICON(SHAPE("M6.5 2.5v16l4-3.5 2.5 6 3-1.2-2.5-5.8H19z", WHITE))},
    {ID_TOOL_PAN, ICON(LINE("M12 3v18M3 12h18M9 6l3-3 3 3M9 18l3 3 3-3M6 9l-3 3 3 3M18 9l3 3-3 3", SLATE, 2))},
    {ID_TOOL_ZOOM_BAND, ICON("<path d='M2.5 3.5h16v13h-16z' fill='none' stroke='" GOLD
                             "' stroke-width='1.6' stroke-dasharray='2 3'/>" MOVED(6, 6, .78, LENS))},
    {ID_IDENTIFY_OFF, ICON(CURSOR LINE("M11.5 12h7", WHITE, 2))},
    {ID_IDENTIFY_K_LINES, ICON(CURSOR LINE("M12 7v10M18 7l-6 5.5M14 11l4.5 6", WHITE, 2))},
    {ID_IDENTIFY_L_LINES, ICON(CURSOR LINE("M12.5 7v10h6", WHITE, 2))},
    {ID_CURSOR_LEFT_10, ICON(CURSOR LINE("M10 12h9m-6-3-3 3 3 3", WHITE, 1.6))},
    {ID_CURSOR_RIGHT_10, ICON(SCREEN LINE("M18 5v14", MINT, 1.5) LINE("M5 12h9m-3-3 3 3-3 3", WHITE, 1.6))},
    {ID_COMPARE_DISPLAY,
     ICON(SCREEN LINE("M4 18.5h2L9 6l3 12.5h8", GOLD, 1.5) LINE("M4 16h7l4-8 3 8h2", "#66d9e8", 1.5))},
    {IDB_COMPARE_ADD, ICON(PAGE_PEAKS ADD)},
    {IDB_COMPARE_REMOVE, ICON(PAGE_PEAKS REMOVE)},
    {IDB_COMPARE_COMBINE, ICON(SCREEN LINE("M16 6.5H8l5 5.5-5 5.5h8", GOLD, 2))},
    {IDB_COMPARE_PROPERTIES, ICON(GEAR)},
    {ID_COMPARE_LEGEND, ICON(SHAPE("M2.5 3.5h19v17h-19z", WHITE) LINE("M6 8h2", GOLD, 2.4) LINE("M6 12h2", BLUE, 2.4)
                                 LINE("M6 16h2", RED, 2.4) LINE("M12 8h6M12 12h6M12 16h6", SLATE, 1.4))},

    // Settings, Window, Help
    {ID_PROGRAM_OPTIONS, ICON(GEAR)},
    {ID_EDIT_PASSWORDS, ICON(LINE("M7.5 11V7.5a4.5 4.5 0 0 1 9 0V11", SLATE, 2.2) FILL("M4.5 10.5h15V21h-15z", GOLD)
                                 LINE("M12 14v3.5", "#7a5200", 2.2))},
    {ID_WINDOW_TILE_VERTICALLY, ICON(WINDOW(2.5, 4, 8.5, 16) WINDOW(13, 4, 8.5, 16))},
    {ID_WINDOW_TILE_HORIZONTALLY, ICON(WINDOW(3, 3, 18, 8) WINDOW(3, 13, 18, 8))},
    {ID_WINDOW_CASCADE, ICON(WINDOW(2.5, 3, 14, 12) WINDOW(7.5, 9, 14, 12))},
    {ID_HELP_CONTENTS,
     ICON(DISC(12, 12, 10, BLUE) LINE("M8.7 9.5c0-4.3 6.6-4.3 6.6 0 0 2.2-3.3 2.2-3.3 4.5M12 17.5v.1", WHITE, 2.2))},
    {ID_HELP_WHAT_IS_THIS, ICON(SHAPE("M4 3v14l3.5-3 2 5 2.5-1-2-5h4.5z", WHITE)
                                    LINE("M15 6.5c0-4 6.5-4 6.5 0 0 2.5-3.2 2.5-3.2 5M18.3 15v.1", "#339af0", 2.2))},

    // The operator panel
    {ID_OPERATOR_AUTOMATIC, AUTOMATIC},
    {ID_OPERATOR_MARKED_ELEMENTS, MARKED_ELEMENTS},
    {ID_OPERATOR_BY_CALIBRATION, BY_CALIBRATION},
    {ID_OPERATOR_PERIODIC_TABLE, PERIODIC_TABLE},
    {ID_OPERATOR_ADJUST, ADJUST},
    {ID_OPERATOR_SAVE, SAVE},
};

const std::span<const TPictureResource> CommandPictures = PICTURES;
