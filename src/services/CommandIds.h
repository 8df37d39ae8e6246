#pragma once

// The commands of the main window's menus, bars and keys, by the module that carries them out. Those that every
// program has are in platform/Commands.h. Each has one row, in resources/Menus.cpp.

// The compiler counts a new command of any module: its name here is enough.
enum ENewCommand {
    BEFORE_NEW_COMMANDS = 123'999,
};

enum EAppCommand {
    ID_FILE_CLOSE_ALL = 50763,
    ID_FILE_DISCARD_ALL = 50768, // closes all spectra without a question
    ID_FILE_DATA_FOLDER = 41031,
    ID_PRODUCT_BOX = 50811,       // the list of products
    ID_PRODUCT_BOX_PLACE = 50740, // its place in the bar
    ID_RECOMPUTE_XRAY_DATABASE = 41047,
    ID_ALLOY_DATABASE_FIRST = 40830, // one for each alloys database: opens it in the editor
    ID_ALLOY_DATABASE_LAST = 40849,
    ID_INSTRUMENT_PROFILE = 41020,
    ID_EDIT_PASSWORDS = 41070,
    ID_EXTERNAL_COMMAND = 41009,
    ID_VIEW_MAIN_BAR = 50769,
    ID_VIEW_ANALYSIS_BAR = 50775,
    ID_VIEW_PRODUCT_BAR = 50777,
    ID_VIEW_DISPLAY_BAR = 50770,
    ID_VIEW_MOUSE_BAR = 50750,
    ID_VIEW_OPERATOR_PANEL = 50901,
    ID_RESET_BAR_LAYOUT = 41044,
    ID_DOUBLE_SIZE_BUTTONS = 41045,
    ID_HELP_FIRST_STEPS = 50756,
    ID_HELP_KEYS = 40698,
};

enum EDocumentCommand {
    ID_SAVE_SPECTRUM = 50712,
    ID_SPECTRUM_PROPERTIES = 50736, // comment, sample and conditions
    ID_EXPORT_SNAPSHOT = 41018,
    ID_CLEAR_ELEMENTS = 50764,
    ID_COMPARE_DISPLAY = 40699, // shows and hides the comparison spectra
    ID_COMPARE_LEGEND = 40696,
};

enum EDeviceCommand {
    ID_TEST_VALUES = 41002, // the two monitor windows
    ID_TUBE_STATISTICS = 41003,
    ID_PULSE_PROCESSOR = 41035,
};

enum EAcquisitionCommand {
    ID_VIEW_ACQUISITION_BAR = 50767,
    ID_RESTART_DEVICE = 41036,
};

enum ECameraCommand {
    ID_CAMERA_WINDOW = 41007,
    ID_CAMERA_REOPEN = 41008, // in no menu: follows a restart of the instrument
    ID_CALIBRATE_CAMERA_SCALE = 41057,
    ID_CALIBRATE_CAMERA_PERSPECTIVE = 41067,
    ID_CALIBRATE_XRAY_SPOTS = 41058,
    ID_CALIBRATE_COLLIMATOR_DRIVE = 41059,
};

enum EAnalysisCommand {               // of the module `evaluation`
    ID_ANALYSE_AUTOMATICALLY = 50734, // each of these three shows or hides its kind of result
    ID_ANALYSE_MARKED_ELEMENTS = 50737,
    ID_ANALYSE_BY_CALIBRATION = 50765,
    ID_PERIODIC_TABLE = 50717,
    ID_ELEMENTS_FROM_PRODUCT = 41037, // whether a new spectrum takes its marked elements from the product
    ID_ADJUST_COEFFICIENTS = 41027,   // by the spectrum of the product's reference sample
    ID_CALIBRATE_ENERGY_AUTOMATICALLY = 50739,
    ID_ADJUST_ESCAPE_AND_SUM = 41049,
    ID_LINE_INTENSITY_SHARES = 41048,
    ID_SYNTHETIC_SPECTRUM = 41050,
};

enum EViewCommand {
    ID_FILE_PRINT_SETUP = 57606,
    ID_FILE_PRINT = 57607,
    ID_FILE_PRINT_DIRECT = 57608, // in no menu
    ID_FILE_PRINT_PREVIEW = 57609,
    ID_EXPORT_TEXT = 50735,
    ID_ZOOM_IN_Y = 50705,
    ID_ZOOM_OUT_Y = 50706,
    ID_ZOOM_IN_X = 50708,
    ID_ZOOM_OUT_X = 50707,
    ID_SCALE_TO_VISIBLE = 50715,
    ID_CURSOR_LEFT_10 = 50718,
    ID_CURSOR_RIGHT_10 = 50719,
    ID_SHOW_LABELS = 50745,
    ID_SHOW_SCALE = 50747,
    ID_SHOW_GRID = 50748,
    ID_SUBTRACT_BACKGROUND = 50749,
    ID_LOG_SCALE = 45704,
    ID_STYLE_POINTS = 50709,
    ID_STYLE_LINE = 50710,
    ID_STYLE_BARS = 50711,
    ID_IDENTIFY_OFF = 50760, // which lines the cursor looks for
    ID_IDENTIFY_K_LINES = 50761,
    ID_IDENTIFY_L_LINES = 50762,
    ID_TOOL_POINTER = 50772,
    ID_TOOL_PAN = 50773,
    ID_TOOL_ZOOM_BAND = 50774,
    ID_TOGGLE_ELEMENT_AT_CURSOR = 50746,
    ID_SHOW_BACKGROUND = 41033, // as a comparison spectrum
    ID_CALIBRATE_ENERGY_BY_PEAKS = 50729,
    ID_PEAK_PROPERTIES = 50731,
    ID_COPY_ENERGY_SCALE = 41025,
    ID_PASTE_ENERGY_SCALE = 41026,
    ID_VIEW_IGNORED = 41013, // in no menu: a view accepts it and does nothing
};

enum EReportCommand {
    ID_USER_FIELDS = 41014,
    ID_REPORT_OUTPUT_SETTINGS = 41015,
    ID_REPORT_TEMPLATE = 41016,
    ID_SPECIFICATION_STANDARDS = 41019,
    ID_LOG_OPTIONS = 41024,
};

enum EMeasurementCommand {
    ID_MEASURE_START = 50720,
    ID_MEASURE_CONTINUE = 50713,
    ID_MEASURE_STOP = 50721,
    ID_MEASURE_FINISH = 41012, // ends the measurement now, as if its stop rule were reached
    ID_CLEAR_DEVICE_SPECTRUM = 50726,
    ID_READ_DEVICE_SPECTRUM = 50727,
    ID_SAMPLE_CHANGER_MODE = 41010,
    ID_SPINNER_MODE = 41011,
    ID_SAMPLE_SERIES = 41132,
    ID_HALLMARKING_SERIES = 41133,
    ID_AVERAGE_NONE = 41052,
    ID_AVERAGE_3 = 41053,
    ID_AVERAGE_5 = 41054,
    ID_AVERAGE_OTHER = 41055,
    ID_AVERAGE_RESTART = 41056,
    ID_REPORT = 50759,
};

enum EOptionsCommand {
    ID_PROGRAM_OPTIONS = 50714,
    ID_PRODUCT_OPTIONS = 41017,
    ID_PRODUCT_OPTIONS_ACQUISITION = 41021, // the same dialog, opened at one of its pages
    ID_PRODUCT_OPTIONS_XRAY = 41022,
};

enum ERegressionCommand {
    ID_REGRESSION_CALIBRATION = 50877,
};

// The buttons of the operator panel. Each runs another command of this file and shows its state, so no other module
// needs to know them.
enum EOperatorButton {
    ID_OPERATOR_AUTOMATIC = 15036,
    ID_OPERATOR_MARKED_ELEMENTS = 15037,
    ID_OPERATOR_PERIODIC_TABLE = 15038,
    ID_OPERATOR_BY_CALIBRATION = 15039,
    ID_OPERATOR_SAVE = 15040,
    ID_OPERATOR_ADJUST = 15042,
};
