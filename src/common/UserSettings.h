#pragma once

#include "common/Numbers.h"
#include "platform/Files.h"
#include "platform/SettingNames.h"
#include "platform/Settings.h"
#include "platform/Text.h"

#include <concepts>

// The settings of the main program's user: the table below has a row for each, which Get and Set take. Headers do not
// include this one, so that a new row rebuilds few files.

// The type is that of the value. Flags, whole numbers and enumerations are stored as integers, all others as texts. The
// separators of a path may be "\" too; where they must stay, the row is one of std::string.
template<class T>
struct TUserSetting {
    static constexpr bool IS_TEXT = std::constructible_from<T, std::string>;
    using TConstant = std::conditional_t<IS_TEXT, std::string_view, T>;
    struct TLimits {
        TConstant lowest;
        TConstant highest;
    };

    const char* section;
    const char* name;
    TConstant otherwise = {}; // for a missing value, and for one outside its limits
    std::optional<TLimits> limits = {};
    bool asText = false; // a number is stored as digits, a flag as "true" or "false"
};

template<class T>
T Get(const CSettings& settings, const TUserSetting<T>& row) {
    const auto& [section, name, otherwise, limits, asText] = row;
    if constexpr (std::same_as<T, std::filesystem::path>) {
        return PathFromStored(settings.GetText(section, name, otherwise));
    } else if constexpr (TUserSetting<T>::IS_TEXT) {
        return settings.GetText(section, name, otherwise);
    } else {
        T value = otherwise;
        if constexpr (std::floating_point<T>)
            value = ParseDouble(settings.GetText(section, name)).value_or(otherwise);
        else if (std::same_as<T, bool> && asText)
            value = static_cast<T>(ParseBoolText(settings.GetText(section, name)).value_or(bool(otherwise)));
        else
            value = static_cast<T>(settings.GetInt(section, name, static_cast<int32_t>(otherwise)));
        return limits && (value < limits->lowest || limits->highest < value) ? otherwise : value;
    }
}

template<class T>
TStatus Set(CSettings& settings, const TUserSetting<T>& row, const std::type_identity_t<T>& value) {
    if constexpr (TUserSetting<T>::IS_TEXT)
        return settings.SetText(row.section, row.name, std::string(value));
    else if constexpr (std::floating_point<T>)
        return settings.SetText(row.section, row.name, FormatDoubleTrimmed(value));
    else if (row.asText)
        return settings.SetText(row.section, row.name,
                                std::same_as<T, bool> ? BoolToText(bool(value)) : std::to_string(int32_t(value)));
    else
        return settings.SetInt(row.section, row.name, static_cast<int32_t>(value));
}

// Defined by the modules that use them.
enum class EAveragingMode : int32_t;
enum class EDated;
enum class EDrawMode : int32_t;
enum class EElementRepresentation : int32_t;
enum class ELogConcFormat : int32_t;
enum class ERelativeScale : int32_t;
enum class ERowStyle;
enum class ETermOrder : int32_t;

using TFlagSetting = TUserSetting<bool>;
using TIntSetting = TUserSetting<int32_t>;
using TRealSetting = TUserSetting<double>;
using TTextSetting = TUserSetting<std::string>;
using TPathSetting = TUserSetting<std::filesystem::path>;

constexpr TRealSetting::TLimits ABOVE_ZERO{std::numeric_limits<double>::min(), std::numeric_limits<double>::max()};

// How spectra are shown at first. With KEEP_VIEW_SWITCHES, what is switched in a window holds for new ones too.
constexpr TFlagSetting LOG_SCALE{PROPERTIES_SECTION, "Default Scale", false};
constexpr TFlagSetting SHOW_LABELS{PROPERTIES_SECTION, "Show Labels", true};
constexpr TFlagSetting SHOW_LABEL_BOXES{PROPERTIES_SECTION, "Show Labels Rect", false};
constexpr TFlagSetting SHOW_SCALE{PROPERTIES_SECTION, "Show Scale", true};
constexpr TFlagSetting SHOW_GRID{PROPERTIES_SECTION, "Show Grid", true};
constexpr TUserSetting<EElementRepresentation> ELEMENT_REPRESENTATION{PROPERTIES_SECTION, "Element Representation",
                                                                      EElementRepresentation{1}};
constexpr TUserSetting<EDrawMode> DRAW_MODE{
    PROPERTIES_SECTION, "Default View", EDrawMode{1}, {{EDrawMode{0}, EDrawMode{2}}}};
constexpr TFlagSetting SUBTRACT_BACKGROUND{PROPERTIES_SECTION, "Subtract Background", false};
constexpr TFlagSetting OWN_SPECTRUM_ONLY{PROPERTIES_SECTION, "Spectrum View Mode", true};
constexpr TFlagSetting KEEP_VIEW_SWITCHES{PROPERTIES_SECTION, "AutoSave", true};
constexpr TIntSetting VERTICAL_TILING{PROPERTIES_SECTION, "Vertical Tiling", -1, {{0, 1}}}; // -1: not chosen yet
constexpr TTextSetting SPLITTER_POSITION{PROPERTIES_SECTION, "Splitter position"};

// What the user switches in a window is for new ones too, unless they do not want that.
template<class T>
TStatus KeepSwitch(CSettings& settings, const TUserSetting<T>& row, std::type_identity_t<T> value) {
    return Get(settings, KEEP_VIEW_SWITCHES) ? Set(settings, row, value) : TStatus();
}

// How curves are compared. The energies are in keV.
constexpr const char* SCALE_SECTION = "Scale Properties";
constexpr TFlagSetting SCALE_ON{SCALE_SECTION, "Scale Mode", false};
constexpr TUserSetting<ERelativeScale> SCALE_BY{SCALE_SECTION, "Relative Scale", ERelativeScale{2}};
constexpr TTextSetting SCALE_FROM{SCALE_SECTION, "Range From", "0"};
constexpr TTextSetting SCALE_TO{SCALE_SECTION, "Range To", "50"};
constexpr TTextSetting SCALE_BACKGROUND_FROM{SCALE_SECTION, "Background Range From", "0"};
constexpr TTextSetting SCALE_BACKGROUND_TO{SCALE_SECTION, "Background Range To", "50"};

// Messages that the user can turn off. Who does so turns ALL_MESSAGES off as well.
constexpr TFlagSetting ALL_MESSAGES{PROPERTIES_SECTION, SHOW_ALL_MESSAGES, true};
constexpr TFlagSetting WARN_OF_MISSING_ERRORS{PROPERTIES_SECTION, "Not enough errors warning", true};
constexpr TFlagSetting SHOW_CALIBRATION_STEPS{"Calibrations", "Show dialogs", true};

// Every start of the program resets these three.
constexpr TIntSetting CHANNEL_COUNT{PROPERTIES_SECTION, "Default ChNumber", 2048, {{0, INT32_MAX}}};
constexpr TIntSetting LOW_CUT_CHANNEL{PROPERTIES_SECTION, "LLD", 0};
constexpr TIntSetting HIGH_CUT_CHANNEL{PROPERTIES_SECTION, "ULD", 2047};

// Measuring
constexpr TFlagSetting CHANGER_MODE{PROPERTIES_SECTION, "Sample changer mode", false};
constexpr TFlagSetting SPINNER_MODE{PROPERTIES_SECTION, "Sample spinner mode", false};
constexpr TUserSetting<EAveragingMode> AVERAGING_MODE{"Averaging", "Mode", EAveragingMode{2}};
constexpr TIntSetting LONGEST_TIME{PROPERTIES_SECTION, "MaxTimer", 9999999}; // s
constexpr TIntSetting LAST_DPP_SLOT{PROPERTIES_SECTION, "DppSettings.LastSlot", -1};

// How the instrument is driven. The discharge is in 0.01 kV, 0.01 µA and ms.
constexpr const char* DEVICE_SECTION = "ADC";
constexpr TFlagSetting USE_STATE_COMMAND{DEVICE_SECTION, "UseGetState", true};
constexpr TFlagSetting IGNORE_IR_BLOCKING{DEVICE_SECTION, "IgnoreIRBlocking", false};
constexpr TIntSetting LIGHT_TASK_DELAY{DEVICE_SECTION, "SecondSetTaskDelay", 0}; // ms
constexpr TIntSetting DISCHARGE_FROM_VOLTAGE{DEVICE_SECTION, "LowerUBeforeStop.MinHighU", 0};
constexpr TIntSetting DISCHARGE_VOLTAGE{DEVICE_SECTION, "LowerUBeforeStop.DischargeU", 0};
constexpr TIntSetting DISCHARGE_CURRENT{DEVICE_SECTION, "LowerUBeforeStop.DischargeI", 0};
constexpr TIntSetting DISCHARGE_TIME{DEVICE_SECTION, "LowerUBeforeStop.DischargeMs", 0};

// Products and elements
constexpr const char* REGRESSION_SECTION = "Regression";
constexpr TPathSetting DEFAULT_DATABASE{PROPERTIES_SECTION, "DataBase Path"}; // empty: the one in the data folder
constexpr TTextSetting ACTIVE_PRODUCT{REGRESSION_SECTION, "Active Product Name"};
constexpr TTextSetting USER_MARKS{PROPERTIES_SECTION, "Selection"};
constexpr TFlagSetting ELEMENTS_FROM_PRODUCT{PROPERTIES_SECTION, "PtFromProduct", true};
constexpr TFlagSetting SORT_COEFFICIENTS{REGRESSION_SECTION, "Coefficients Sort Button State", false};
constexpr TFlagSetting SHOW_COEFFICIENTS{REGRESSION_SECTION, "Show Coefficients", false};
constexpr TTextSetting SYNTHETIC_COMPOSITION{"GenerateSpectrum", "lastComposition"};
constexpr TTextSetting SYNTHETIC_FACTOR{"GenerateSpectrum", "lastFactor"};

// Runs of samples. Each kind of run has the first four in a section of its own.
constexpr TTextSetting RUN_FOLDER{"", "SaveFolder"};
constexpr TFlagSetting RUN_SAVES{"", "Save", false};
constexpr TFlagSetting RUN_CLOSES{"", "Close", false};
constexpr TFlagSetting RUN_LOGS{"", "LogAsap", false};
constexpr TTextSetting RUN_LIST_FILE{"", "LastFileName"};
constexpr TTextSetting JOB_USER{"", "UserName"};
constexpr TTextSetting JOB_REQUEST{"", "RequestNo"};
constexpr TTextSetting JOB_NUMBER{"", "JobNo"};
constexpr TFlagSetting OFFER_RUN_LOGGING{"Log", "ShowLogAsap", false};

// Reports
constexpr const char* REPORT_SECTION = "Report";
constexpr TIntSetting PASS_COLOUR{REPORT_SECTION, "PfxColorPass", -1}; // -1: that of other texts
constexpr TIntSetting FAIL_COLOUR{REPORT_SECTION, "PfxColorFail", -1};
constexpr TIntSetting INCONCLUSIVE_COLOUR{REPORT_SECTION, "PfxColorInconc", -1};
constexpr TIntSetting VERDICT_SIZE{REPORT_SECTION, "PfxFontSize", -1}; // points; -1: the usual one
constexpr TFlagSetting CENTRE_VERDICT{REPORT_SECTION, "PfxAlignCenter", false};
constexpr TUserSetting<ERowStyle> PRINTED_ROWS{PROPERTIES_SECTION, "Report Print Style", ERowStyle{2}};
constexpr TIntSetting CONCENTRATION_ORDER{REPORT_SECTION, "Conc SortMode", 0x10000}; // see TSortMode
constexpr TIntSetting COMPLIANCE_ORDER{REPORT_SECTION, "Comp SortMode", 0x10000};
constexpr TTextSetting LAST_REPORT_PAGE{REPORT_SECTION, "LastPage"};
constexpr TIntSetting REPORT_EXTRA_HEIGHT{REPORT_SECTION, "PageAreaDH", 0};
constexpr TIntSetting RESIZE_TIP_COUNT{REPORT_SECTION, "TipCount_Resize", 0};
constexpr TIntSetting MENU_TIP_COUNT{REPORT_SECTION, "TipCount_Menu", 0};

// The measurement log
constexpr const char* LOG_SECTION = "Log";
constexpr TPathSetting LOG_FILE{LOG_SECTION, "Log"}; // missing: in the folder for documents
constexpr TFlagSetting LOG_ALL_REPORTS{LOG_SECTION, "Auto", false};
constexpr TTextSetting LOG_ELEMENTS{LOG_SECTION, "Elements"};
constexpr TUserSetting<ELogConcFormat> LOG_FORMAT{LOG_SECTION, "ConcFormat"};
constexpr TTextSetting LOG_COLUMNS{LOG_SECTION, "Columns"};
constexpr TTextSetting LOG_USER_FIELDS{LOG_SECTION, "UserFields"};
constexpr TIntSetting LOG_REPLACEABLE_BLOCK{LOG_SECTION, "EraseId", 0};
constexpr TIntSetting LOG_REPLACEABLE_OFFSET{LOG_SECTION, "EraseOfs", 0};

// Copies of spectra and reports for other programs, and fields of the sample from them
constexpr const char* COPIES_SECTION = "Temp Files";
constexpr TPathSetting COPIES_FOLDER{COPIES_SECTION, "Directory"}; // empty: the data folder
constexpr TTextSetting COPIES_NAME{COPIES_SECTION, "Name", "temp"};
constexpr TFlagSetting COPY_SPECTRA{COPIES_SECTION, "SaveSpectrum", false};
constexpr TFlagSetting COPY_REPORTS{COPIES_SECTION, "SaveReport", false};
constexpr TFlagSetting COPY_REPORTED_SPECTRA{COPIES_SECTION, "SaveReportSpectrum", false};
constexpr TFlagSetting STAMP_SPECTRA{COPIES_SECTION, "AddTimestampToSpectrum", false};
constexpr TFlagSetting STAMP_REPORTS{COPIES_SECTION, "AddTimestampToReport", false};
constexpr TFlagSetting IS_MEASURING{COPIES_SECTION, "Measuring", false};
constexpr TPathSetting FIELDS_FILE{"AutoFields", "File"};
constexpr TIntSetting FIELDS_COUNT{"AutoFields", "FieldNumber", 0};

// The sample changer
constexpr const char* CHANGER_SECTION = "SampleChanger";
constexpr TFlagSetting NAME_CHANGER_SAMPLES{CHANGER_SECTION, "AutoFill", true};
constexpr TTextSetting SERIES_DATE{CHANGER_SECTION, "SeriesDate"};
constexpr TIntSetting SERIES_INDEX{CHANGER_SECTION, "SeriesIndex", 1};

// The camera and its calibrations. Lengths are in mm.
constexpr const char* CAMERA_SECTION = "Camera";
constexpr TFlagSetting SHOW_CAMERA{CAMERA_SECTION, "Visible", false};
constexpr TIntSetting CAMERA_MODE{CAMERA_SECTION, "Mode", -1}; // -1: the one that suits best
constexpr TFlagSetting FLIP_CAMERA_HORIZONTALLY{CAMERA_SECTION, "FlipH", false};
constexpr TFlagSetting FLIP_CAMERA_VERTICALLY{CAMERA_SECTION, "FlipV", false};
constexpr TIntSetting ROTATE_CAMERA{CAMERA_SECTION, "Rotate", 0}; // quarters of a turn
constexpr TFlagSetting SHOW_AIM{CAMERA_SECTION, "DrawLines", true};
constexpr TPathSetting SNAPSHOT_FOLDER{CAMERA_SECTION, "Snapshots dir"};
constexpr const char* GEOMETRY_SECTION = "CameraCalibr";
constexpr TPathSetting ARCHIVE_FOLDER{GEOMETRY_SECTION, "ArchivePath"};
constexpr TFlagSetting NAME_ARCHIVE_BY_SERIAL{GEOMETRY_SECTION, "ArchiveAutoGenerate", true};
constexpr TPathSetting ARCHIVE_ROOT{GEOMETRY_SECTION, "ArchiveAutoRoot"}; // empty: in the data folder
constexpr TRealSetting CIRCLE_DIAMETER{GEOMETRY_SECTION, "CircleD", 10, ABOVE_ZERO};
constexpr TRealSetting SQUARE_SIDE{GEOMETRY_SECTION, "SquareRealD", 5, ABOVE_ZERO};
constexpr TRealSetting SQUARE_ZOOM{GEOMETRY_SECTION, "SquareZoom", 1.5, ABOVE_ZERO};
constexpr TFlagSetting LOCATE_CORNERS{GEOMETRY_SECTION, "LocateCorners", true, {}, true};
constexpr TIntSetting CORNER_FILTER_RADIUS{GEOMETRY_SECTION, "C0MedianN", 3}; // pixels
constexpr TRealSetting SPOT_EDGE{GEOMETRY_SECTION, "SpotEdgeT", 0.368, ABOVE_ZERO};
constexpr TFlagSetting IGNORE_EDGE_FLARE{GEOMETRY_SECTION, "SpotIgnoreEdgeFlare", true, {}, true};
constexpr TIntSetting DRIVE_START_STEP{"DriveCalibr", "StartStep", 5, {}, true};
constexpr TFlagSetting DRIVE_BY_PRODUCT{"DriveCalibr", "XRayRegime", false};
constexpr TPathSetting DRIVE_FILE{"DriveCalibr", "SettingsFile"};

// Measurements of a handheld analyser
constexpr const char* DOWNLOAD_SECTION = "SpraxCe\\MeasDownload";
constexpr TFlagSetting DOWNLOAD_NAMED_ONLY{DOWNLOAD_SECTION, "NamedOnly", true};
constexpr TUserSetting<EDated> DOWNLOAD_DATED{DOWNLOAD_SECTION, "Dated", {}, {{EDated{0}, EDated{2}}}};
constexpr TTextSetting DOWNLOAD_FROM{DOWNLOAD_SECTION, "DatedFrom"};
constexpr TTextSetting DOWNLOAD_TO{DOWNLOAD_SECTION, "DatedTo"};
constexpr TFlagSetting NAME_DOWNLOAD_FOLDER{DOWNLOAD_SECTION, "FolderAuto", true};
constexpr TTextSetting DOWNLOAD_FOLDER{DOWNLOAD_SECTION, "Folder"};

// Passwords
constexpr TTextSetting FIRST_MASTER_PASSWORD{PROPERTIES_SECTION, "DefaultMasterPassword", "quindo7"};
constexpr TFlagSetting SHOW_PASSWORDS{PROPERTIES_SECTION, "ShowPasswords", false};

// How windows were left
constexpr TFlagSetting MAXIMIZE_MAIN_WINDOW{PROPERTIES_SECTION, "Main window Maximized", true};
constexpr TFlagSetting DOUBLE_SIZE_BUTTONS{PROPERTIES_SECTION, "DoubleSizeButtons", false};
constexpr TIntSetting PROGRAM_OPTIONS_PAGE{PROPERTIES_SECTION, "Start page for ApplicationPages", 0};
constexpr TIntSetting PRODUCT_OPTIONS_PAGE{PROPERTIES_SECTION, "Start page for ProductPages", 0};
constexpr TIntSetting TOP_ADVANCED_OPTION{PROPERTIES_SECTION, "AdvPeakSearchTop", 0};
constexpr const char* COMPARE_SECTION = "Compare";
constexpr TFlagSetting SHOW_LEGEND{COMPARE_SECTION, "Legend Visible", false};
constexpr TUserSetting<ETermOrder> COMPARED_ORDER{COMPARE_SECTION, "Properties Sort Mode"};
constexpr TIntSetting COMPARED_FACTOR_WIDTH{COMPARE_SECTION, "Properties Column0", 0};
constexpr TIntSetting COMPARED_NAME_WIDTH{COMPARE_SECTION, "Properties Column1", 0};
constexpr TIntSetting COMPARED_WINDOW_WIDTH{COMPARE_SECTION, "Properties Window width", 0};
constexpr TIntSetting COMPARED_WINDOW_HEIGHT{COMPARE_SECTION, "Properties Window height", 0};
constexpr const char* PERIODIC_SECTION = "Periodic Table";
constexpr TIntSetting PERIODIC_ELEMENT{PERIODIC_SECTION, "Element", 0};
constexpr TIntSetting PERIODIC_PANEL{PERIODIC_SECTION, "Inform", 0};
constexpr TIntSetting PERIODIC_TOP_LINE{PERIODIC_SECTION, "XRayTop", 0};
constexpr TIntSetting PERIODIC_TOP_PROPERTY{PERIODIC_SECTION, "ChemTop", 0};
constexpr TIntSetting LAST_ETCHED_METAL{"AcidEtch", "LastMetal", 0};

// The files and folders that were chosen last
constexpr TPathSetting LAST_OPEN_FOLDER{"Dialogs", "File Open Path"};
constexpr TTextSetting LAST_SAVE_FOLDER{"Dialogs", "File Save As Path"};
constexpr TPathSetting LAST_COMPARED_FILE{COMPARE_SECTION, "Last directory"};
constexpr TPathSetting LAST_REPORT{REPORT_SECTION, "LastReport"};
constexpr TPathSetting LAST_FIELDS_FILE{"UserFields", "LastFile"};
constexpr TPathSetting LAST_SAMPLE_FILE{REGRESSION_SECTION, "Import sample path"};
constexpr TTextSetting LAST_BACKGROUND_FILE{REGRESSION_SECTION, "LastCustomBgFile"};
constexpr TTextSetting LAST_PICTURE_FILE{REGRESSION_SECTION, "SetImagePath"};
constexpr TPathSetting LAST_COMPOSITION_FILE{"GenerateSpectrum", "lastFile"};
constexpr TTextSetting LAST_ETCHING_FILE{"AcidEtch", "LastFile"};
