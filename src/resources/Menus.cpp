#include "resources/WyvRes.h"

#include "app/Ids.h"
#include "platform/Commands.h"
#include "services/CommandIds.h"

#include <algorithm>

// The menus, keys and bars of the main window. A pop-up named "@home" is there only in the maker's launch mode; a menu
// has at most one.

static constexpr TMenuItem EXPORT_MENU[] = {
    {ID_EXPORT_TEXT, "Spectrum as &Text..."},
    {ID_EXPORT_SNAPSHOT, "&Picture of the Sample..."},
};

static constexpr TMenuItem RECENT_MENU[] = {
    {ID_FILE_RECENT_FIRST, "No recent spectra"},
};

static constexpr TMenuItem FILE_MENU[] = {
    {ID_FILE_NEW, "&New\tCtrl+N"},
    {ID_FILE_OPEN, "&Open...\tCtrl+O"},
    {"Open &Recent", RECENT_MENU},
    {},
    {ID_SAVE_SPECTRUM, "&Save\tCtrl+S"},
    {ID_FILE_SAVE_AS, "Save &As...\tCtrl+Shift+S"},
    {"&Export", EXPORT_MENU},
    {ID_SPECTRUM_PROPERTIES, "Comment and Proper&ties...\tAlt+Enter"},
    {},
    {ID_FILE_PRINT, "&Print...\tCtrl+P"},
    {ID_FILE_PRINT_PREVIEW, "Print Pre&view..."},
    {ID_FILE_PRINT_SETUP, "Print Set&up..."},
    {},
    {ID_FILE_CLOSE, "&Close\tCtrl+W"},
    {ID_FILE_CLOSE_ALL, "Close A&ll\tCtrl+Shift+W"},
    {ID_FILE_DISCARD_ALL, "Close All &Without Saving"},
    {},
    {ID_FILE_DATA_FOLDER, "Open &Data Folder"},
    {ID_APP_EXIT, "E&xit\tCtrl+Q"},
};

static constexpr TMenuItem AVERAGING_MENU[] = {
    {ID_AVERAGE_NONE, "&Off"},
    {ID_AVERAGE_3, "&3 Measurements"},
    {ID_AVERAGE_5, "&5 Measurements"},
    {ID_AVERAGE_OTHER, "Another &Number..."},
    {},
    {ID_AVERAGE_RESTART, "&Start a New Average"},
};

static constexpr TMenuItem MEASURE_MENU[] = {
    {ID_MEASURE_START, "&Start\tF5"},
    {ID_MEASURE_CONTINUE, "&Continue\tShift+F5"},
    {ID_MEASURE_STOP, "S&top\tF6"},
    {ID_MEASURE_FINISH, "&Finish Now\tShift+F6"},
    {},
    {ID_READ_DEVICE_SPECTRUM, "&Read Spectrum from Instrument"},
    {ID_CLEAR_DEVICE_SPECTRUM, "C&lear Spectrum in Instrument"},
    {},
    {ID_SAMPLE_CHANGER_MODE, "Use Sample C&hanger"},
    {ID_SPINNER_MODE, "Use Sample S&pinner"},
    {"&Averaging", AVERAGING_MENU},
    {},
    {ID_SAMPLE_SERIES, "S&eries of Samples..."},
    {ID_HALLMARKING_SERIES, "Hall&marking Job..."},
};

static constexpr TMenuItem ALLOYS_MENU[] = {
    {ID_ALLOY_DATABASE_FIRST, "No alloys databases"},
};

static constexpr TMenuItem ANALYSIS_HOME_MENU[] = {
    {ID_LINE_INTENSITY_SHARES, "&Shares of Line Intensities..."},
    {ID_SYNTHETIC_SPECTRUM, "S&ynthetic Spectrum..."},
    {ID_EXTERNAL_COMMAND, "Alloys E&ditor"}, // without a database, which only the maker's editor can open by itself
};

static constexpr TMenuItem ANALYSIS_MENU[] = {
    {ID_ANALYSE_AUTOMATICALLY, "Analyse &Automatically\tF7"},
    {ID_ANALYSE_MARKED_ELEMENTS, "Analyse &Marked Elements\tF8"},
    {ID_ANALYSE_BY_CALIBRATION, "Analyse by &Calibration\tF9"},
    {ID_REPORT, "&Report...\tCtrl+R"},
    {},
    {ID_PERIODIC_TABLE, "&Periodic Table...\tF4"},
    {ID_TOGGLE_ELEMENT_AT_CURSOR, "Mark &Element at Cursor\tIns"},
    {ID_CLEAR_ELEMENTS, "&Unmark All Elements"},
    {ID_ELEMENTS_FROM_PRODUCT, "&New Spectra Take the Product's Elements"},
    {},
    {ID_SHOW_BACKGROUND, "Tube &Voltage from Background"},
    {},
    {"A&lloys Databases", ALLOYS_MENU},
    {},
    {"@home", ANALYSIS_HOME_MENU},
};

static constexpr TMenuItem PRODUCT_MENU[] = {
    {ID_PRODUCT_OPTIONS, "&Options...\tCtrl+E"},
    {ID_PRODUCT_OPTIONS_ACQUISITION, "&Acquisition Settings..."},
    {ID_PRODUCT_OPTIONS_XRAY, "&X-Ray Settings..."},
    {},
    {ID_REGRESSION_CALIBRATION, "&Products and Calibrations..."},
    {ID_ADJUST_COEFFICIENTS, "Ad&just by Reference Sample..."},
    {},
    {ID_USER_FIELDS, "Sample &Fields..."},
    {ID_REPORT_OUTPUT_SETTINGS, "&Report Contents..."},
    {ID_REPORT_TEMPLATE, "Report &Template..."},
    {ID_SPECIFICATION_STANDARDS, "Specification &Standards..."},
    {ID_LOG_OPTIONS, "Measurement &Log..."},
    {},
    {ID_RECOMPUTE_XRAY_DATABASE, "Recompute Reference &Database..."},
};

static constexpr TMenuItem CALIBRATION_MENU[] = {
    {ID_CALIBRATE_BY_PEAKS, "Calibrate Energy by &Two Peaks"},
    {ID_CALIBRATE_AUTOMATICALLY, "Calibrate Energy &Automatically..."},
    {ID_PEAK_PROPERTIES, "Peak P&roperties..."},
    {},
    {ID_COPY_CALIBRATION, "&Copy Calibration"},
    {ID_PASTE_CALIBRATION, "&Paste Calibration"},
    {},
    {ID_ADJUST_ESCAPE_AND_SUM, "Adjust &Escape and Sum Peaks..."},
};

static constexpr TMenuItem INSTRUMENT_HOME_MENU[] = {
    {ID_PULSE_PROCESSOR, "&Pulse Processor"},
    {},
    {ID_CALIBRATE_CAMERA_SCALE, "Calibrate Camera &Scale..."},
    {ID_CALIBRATE_CAMERA_PERSPECTIVE, "Calibrate Camera P&erspective..."},
    {ID_CALIBRATE_XRAY_SPOTS, "Calibrate &X-Ray Spots..."},
    {ID_CALIBRATE_COLLIMATOR_DRIVE, "Calibrate &Collimator Drive..."},
};

static constexpr TMenuItem INSTRUMENT_MENU[] = {
    {ID_INSTRUMENT_PROFILE, "&Description..."},
    {ID_TEST_VALUES, "Test &Values"},
    {ID_TUBE_STATISTICS, "&Tube Statistics"},
    {ID_CAMERA_WINDOW, "&Camera\tF3"},
    {},
    {ID_RESTART_DEVICE, "Connect &Again"},
    {},
    {"@home", INSTRUMENT_HOME_MENU},
};

static constexpr TMenuItem ZOOM_MENU[] = {
    {ID_ZOOM_IN_X, "Zoom In on &Energy\tCtrl+Right"},
    {ID_ZOOM_OUT_X, "Zoom Out on E&nergy\tCtrl+Left"},
    {ID_ZOOM_IN_Y, "Zoom In on &Counts\tCtrl+Up"},
    {ID_ZOOM_OUT_Y, "Zoom Out on C&ounts\tCtrl+Down"},
};

static constexpr TMenuItem STYLE_MENU[] = {
    {ID_STYLE_POINTS, "&Points"},
    {ID_STYLE_LINE, "&Line"},
    {ID_STYLE_BARS, "&Bars"},
};

static constexpr TMenuItem MOUSE_MENU[] = {
    {ID_TOOL_POINTER, "&Pointer"},
    {ID_TOOL_PAN, "P&an\tSpace"},
    {ID_TOOL_ZOOM_BAND, "&Zoom to a Region"},
};

static constexpr TMenuItem CURSOR_MENU[] = {
    {ID_IDENTIFY_OFF, "Identify &No Lines\tEsc"},          {ID_IDENTIFY_K_LINES, "Identify &K Lines\tK"},
    {ID_IDENTIFY_L_LINES, "Identify &L Lines\tL"},         {},
    {ID_CURSOR_LEFT_10, "Ten Channels L&eft\tShift+Left"}, {ID_CURSOR_RIGHT_10, "Ten Channels &Right\tShift+Right"},
};

static constexpr TMenuItem BARS_MENU[] = {
    {ID_VIEW_MAIN_BAR, "&Main"},
    {ID_VIEW_DISPLAY_BAR, "&Display"},
    {ID_VIEW_PRODUCT_BAR, "&Product"},
    {ID_VIEW_ANALYSIS_BAR, "&Analysis"},
    {ID_VIEW_MOUSE_BAR, "Mo&use and Cursor"},
    {ID_VIEW_ACQUISITION_BAR, "Ac&quisition"},
    {ID_VIEW_OPERATOR_PANEL, "&Operator Panel"},
    {},
    {ID_DOUBLE_SIZE_BUTTONS, "&Large Buttons"},
    {ID_RESET_BAR_LAYOUT, "&Reset Layout"},
};

static constexpr TMenuItem VIEW_MENU[] = {
    {"&Zoom", ZOOM_MENU},
    {ID_SCALE_TO_VISIBLE, "&Fit Counts to Visible Range"},
    {ID_LOG_SCALE, "&Logarithmic Counts\tCtrl+L"},
    {},
    {"Spectrum &Style", STYLE_MENU},
    {ID_SHOW_LABELS, "L&abels of Lines"},
    {ID_SHOW_SCALE, "A&xes"},
    {ID_SHOW_GRID, "&Grid\tCtrl+G"},
    {ID_SUBTRACT_BACKGROUND, "Subtract &Background\tCtrl+B"},
    {},
    {"&Mouse", MOUSE_MENU},
    {"&Cursor", CURSOR_MENU},
    {},
    {ID_COMPARE_DISPLAY, "Com&parison Spectra"},
    {ID_COMPARE_LEGEND, "L&egend"},
    {},
    {"&Toolbars", BARS_MENU},
};

static constexpr TMenuItem SETTINGS_MENU[] = {
    {ID_PROGRAM_OPTIONS, "&Options..."},
    {ID_EDIT_PASSWORDS, "&Passwords..."},
};

static constexpr TMenuItem WINDOW_MENU[] = {
    {ID_WINDOW_TILE_VERTICALLY, "&Side by Side"},
    {ID_WINDOW_TILE_HORIZONTALLY, "One &Above the Other"},
    {ID_WINDOW_CASCADE, "&Cascade"},
    {},
    {ID_WINDOW_FIRST, ""},
};

static constexpr TMenuItem HELP_MENU[] = {
    {ID_HELP_CONTENTS, "&Contents\tF1"},
    {ID_HELP_INDEX, "&Index"},
    {ID_HELP_WHAT_IS_THIS, "&What Is This?\tShift+F1"},
    {},
    {ID_HELP_FIRST_STEPS, "&First Steps"},
    {ID_HELP_KEYS, "&Keys"},
    {},
    {ID_APP_ABOUT, "&About..."},
};

static constexpr TMenuItem MAIN_MENU[] = {
    {"&File", FILE_MENU},       {"&Measure", MEASURE_MENU},         {"&Analysis", ANALYSIS_MENU},
    {"&Product", PRODUCT_MENU}, {"&Calibration", CALIBRATION_MENU}, {"&Instrument", INSTRUMENT_MENU},
    {"&View", VIEW_MENU},       {"&Settings", SETTINGS_MENU},       {"&Window", WINDOW_MENU},
    {"&Help", HELP_MENU},
};

static constexpr TMenuItem OPERATOR_FILE_MENU[] = {
    {ID_FILE_NEW, "&New\tCtrl+N"}, // no product can be chosen without a spectrum's window
    {ID_FILE_OPEN, "&Open...\tCtrl+O"},   {ID_SAVE_SPECTRUM, "&Save\tCtrl+S"},
    {ID_FILE_CLOSE, "&Close\tCtrl+W"},    {},
    {ID_FILE_PRINT, "&Print...\tCtrl+P"}, {},
    {ID_APP_EXIT, "E&xit\tCtrl+Q"},
};

static constexpr TMenuItem OPERATOR_MEASURE_MENU[] = {
    {ID_MEASURE_START, "&Start\tF5"},
    {ID_MEASURE_CONTINUE, "C&ontinue\tShift+F5"},
    {ID_MEASURE_STOP, "S&top\tF6"},
    {},
    {ID_SAMPLE_CHANGER_MODE, "Use Sample C&hanger"},
    {ID_SPINNER_MODE, "Use Sample S&pinner"},
    {ID_SAMPLE_SERIES, "S&eries of Samples..."},
    {},
    {ID_REPORT, "&Report...\tCtrl+R"},
    {ID_CAMERA_WINDOW, "&Camera\tF3"},
    {},
    {ID_RESTART_DEVICE, "Connect &Again"},
};

static constexpr TMenuItem OPERATOR_MENU[] = {
    {"&File", OPERATOR_FILE_MENU},
    {"&Measure", OPERATOR_MEASURE_MENU},
    {"&Help", HELP_MENU},
};

static constexpr TMenuResource MENUS[] = {
    {IDR_MAIN_FRAME, MAIN_MENU},
    {IDR_OPERATOR_FRAME, OPERATOR_MENU},
};

const std::span<const TMenuResource> Menus = MENUS;

// The plot takes the arrows, Space, Esc, Enter, K and L itself, and the frame F1. An operator has only the first keys.
static constexpr TAccelerator KEYS[] = {
    {"Ctrl+N", ID_FILE_NEW},
    {"Ctrl+O", ID_FILE_OPEN},
    {"Ctrl+S", ID_SAVE_SPECTRUM},
    {"Ctrl+W", ID_FILE_CLOSE},
    {"Ctrl+P", ID_FILE_PRINT},
    {"Ctrl+Q", ID_APP_EXIT},
    {"F5", ID_MEASURE_START},
    {"Shift+F5", ID_MEASURE_CONTINUE},
    {"F6", ID_MEASURE_STOP},
    {"Ctrl+R", ID_REPORT},
    {"F3", ID_CAMERA_WINDOW},
    {"Shift+F1", ID_HELP_WHAT_IS_THIS},

    {"Ctrl+Shift+S", ID_FILE_SAVE_AS},
    {"Alt+Return", ID_SPECTRUM_PROPERTIES},
    {"Ctrl+Shift+W", ID_FILE_CLOSE_ALL},
    {"Shift+F6", ID_MEASURE_FINISH},
    {"F7", ID_ANALYSE_AUTOMATICALLY},
    {"F8", ID_ANALYSE_MARKED_ELEMENTS},
    {"F9", ID_ANALYSE_BY_CALIBRATION},
    {"F4", ID_PERIODIC_TABLE},
    {"Ins", ID_TOGGLE_ELEMENT_AT_CURSOR},
    {"Ctrl+E", ID_PRODUCT_OPTIONS},
    {"Ctrl+Right", ID_ZOOM_IN_X},
    {"Ctrl+Left", ID_ZOOM_OUT_X},
    {"Ctrl+Up", ID_ZOOM_IN_Y},
    {"Ctrl+Down", ID_ZOOM_OUT_Y},
    {"Shift+Left", ID_CURSOR_LEFT_10},
    {"Shift+Right", ID_CURSOR_RIGHT_10},
    {"Ctrl+L", ID_LOG_SCALE},
    {"Ctrl+G", ID_SHOW_GRID},
    {"Ctrl+B", ID_SUBTRACT_BACKGROUND},
};
static constexpr auto END_OF_OPERATOR_KEYS = std::ranges::find(KEYS, ID_FILE_SAVE_AS, &TAccelerator::command);

static constexpr TAcceleratorResource KEY_TABLES[] = {
    {IDR_MAIN_FRAME, KEYS},
    {IDR_OPERATOR_FRAME, std::span(KEYS, END_OF_OPERATOR_KEYS)},
};

const std::span<const TAcceleratorResource> KeyTables = KEY_TABLES;

// clang-format off
static constexpr int MAIN_BAR[] = {
    ID_FILE_NEW, ID_FILE_OPEN, ID_SAVE_SPECTRUM, ID_FILE_PRINT, 0,
    ID_MEASURE_START, ID_MEASURE_CONTINUE, ID_MEASURE_STOP, 0,
    ID_REPORT, ID_CAMERA_WINDOW,
};
static constexpr int DISPLAY_BAR[] = {
    ID_ZOOM_IN_X, ID_ZOOM_OUT_X, ID_ZOOM_IN_Y, ID_ZOOM_OUT_Y, ID_SCALE_TO_VISIBLE, ID_LOG_SCALE, 0,
    ID_SHOW_LABELS, ID_SHOW_GRID, ID_SUBTRACT_BACKGROUND, 0,
    ID_COMPARE_DISPLAY, ID_COMPARE_LEGEND,
};
static constexpr int PRODUCT_BAR[] = {
    ID_PRODUCT_BOX_PLACE, ID_PRODUCT_OPTIONS, ID_REGRESSION_CALIBRATION, ID_ADJUST_COEFFICIENTS,
};
static constexpr int ANALYSIS_BAR[] = {
    ID_PERIODIC_TABLE, ID_ANALYSE_AUTOMATICALLY, ID_ANALYSE_MARKED_ELEMENTS, ID_ANALYSE_BY_CALIBRATION, 0,
    ID_CALIBRATE_BY_PEAKS, ID_CALIBRATE_AUTOMATICALLY, ID_PEAK_PROPERTIES,
};
static constexpr int MOUSE_BAR[] = {
    ID_TOOL_POINTER, ID_TOOL_PAN, ID_TOOL_ZOOM_BAND, 0,
    ID_IDENTIFY_OFF, ID_IDENTIFY_K_LINES, ID_IDENTIFY_L_LINES, ID_TOGGLE_ELEMENT_AT_CURSOR,
};
static constexpr int OPERATOR_PANEL[] = {
    ID_OPERATOR_AUTOMATIC, ID_OPERATOR_MARKED_ELEMENTS, ID_OPERATOR_BY_CALIBRATION, 0,
    ID_OPERATOR_PERIODIC_TABLE, ID_OPERATOR_ADJUST, ID_OPERATOR_SAVE,
};
// clang-format on

static constexpr TToolbarResource TOOLBARS[] = {
    {IDR_MAIN_BAR, MAIN_BAR},         {IDR_DISPLAY_BAR, DISPLAY_BAR}, {IDR_PRODUCT_BAR, PRODUCT_BAR},
    {IDR_ANALYSIS_BAR, ANALYSIS_BAR}, {IDR_MOUSE_BAR, MOUSE_BAR},     {IDR_OPERATOR_PANEL, OPERATOR_PANEL},
};

const std::span<const TToolbarResource> Toolbars = TOOLBARS;
