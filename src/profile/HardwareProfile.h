#pragma once

#include "platform/Result.h"
#include "platform/Settings.h"

#include <array>
#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

// The description of one instrument: what it is fitted with, its geometry, tube, detector, filters, tasks and
// collimators. A number of 0 or an empty text means not set, or not fitted. Lengths are in cm in the geometry, in mm
// at the sample and in µm in layers; temperatures in °C, angles in degrees, voltages in kV, tube currents in µA, times
// in ms. Elements are atomic numbers.

enum class ETriState : int32_t { NotSet, No, Yes };

struct TProfileGeometry {
    double t2s = 0; // tube to sample
    double s2d = 0; // sample to detector
    double in = 0;  // incidence
    double out = 0; // take-off
    double fltIn = 0;
    bool operator==(const TProfileGeometry&) const = default;
};

// The kinds of pulse-processor board and of test voltages. A profile may hold other numbers, from newer instruments.
enum EDspBoard : int32_t { DSP_BOARD_NOT_SET, DSP_BOARD_B, DSP_BOARD_C1, DSP_BOARD_C2, DSP_BOARD_C3 };
enum ETestVoltages : int32_t {
    TEST_VOLTAGES_NOT_SET,
    TEST_VOLTAGES_MINI,
    TEST_VOLTAGES_DESKTOP,
    TEST_VOLTAGES_BACKDOOR,
    TEST_VOLTAGES_BACKDOOR_CROPPED,
    TEST_VOLTAGES_SELF_DESCRIBING,
};

// The pulse processor.
struct TProfileDsp {
    int32_t maxSlots = 0; // of its settings
    int32_t ver = 0;      // EDspBoard; GetProfileDspVersion derives a missing one
    int32_t baud = 0;
    double E1tK = 0; // temperature coefficient of the gain
    int32_t crReadyTime = 0;
    int32_t fwstabStableTime = 0;
    double fwstabStableSpread = 0;
    ETriState fwstabFinalClear = ETriState::NotSet;
    bool operator==(const TProfileDsp&) const = default;
};

struct TProfileTube {
    std::string man;
    std::string serial;
    int32_t anodAt = 0;
    double anodTh = 0;
    int32_t wndAt = 0;
    double wndTh = 0;
    double maxW = 0; // W; 0: no limit
    double minI = 0;
    double maxI = 0;
    double minU = 0;
    double maxU = 0;
    double caseTemp = 0;
    int32_t coldReadyTime = 0;
    int32_t hotReadyTime = 0;
    bool operator==(const TProfileTube&) const = default;
};

struct TProfileDetector {
    std::string man;
    std::string serial;
    std::string type;
    double area = 0;
    int32_t detAt = 0; // crystal
    double detTh = 0;
    double dlrTh = 0;  // dead layer
    int32_t conAt = 0; // contact
    double conTh = 0;
    int32_t wndAt = 0;
    double wndTh = 0;
    double crystTemp = 0;
    double caseTemp = 0;
    bool operator==(const TProfileDetector&) const = default;
};

struct TWarpPoint {
    int32_t X = 0;
    int32_t Y = 0;
    bool operator==(const TWarpPoint&) const = default;
};

// Four corners in a picture of dstW x dstH pixels, and the upright rectangle that they shall become.
struct TCameraWarp {
    int32_t dstW = 0;
    int32_t dstH = 0;
    TWarpPoint src1; // to the left top, then clockwise
    TWarpPoint src2;
    TWarpPoint src3;
    TWarpPoint src4;
    TWarpPoint dst1; // left top
    TWarpPoint dst2; // right bottom
    bool operator==(const TCameraWarp&) const = default;
};

struct TProfileCamera {
    ETriState pcAccess = ETriState::NotSet; // reachable from the computer
    double viewDiam = 0;
    double viewYDiamK = 0; // vertical shrink
    bool imgFlipH = false;
    bool imgFlipV = false;
    int32_t imgRotate = 0; // quarter turns
    TCameraWarp warp;
    bool operator==(const TProfileCamera&) const = default;
};

// The auxiliary power supply; without a model there is none.
struct TProfileAux {
    std::string model;
    std::string serial;
    double filaLimI = 0; // A
    double filaPreI = 0; // A
    bool operator==(const TProfileAux&) const = default;
};

// The sample changer.
struct TProfileChanger {
    int32_t pos = 0; // how many positions
    int32_t readyTime = 0;
    int32_t u2h = 0;     // from the user's position number to the changer's own
    int32_t unavail = 0; // bit n - 1: position n cannot be used
    bool operator==(const TProfileChanger&) const = default;
};

// A filter without a main layer is the position without filter.
struct TProfileFilter {
    std::string descr; // empty: described by its layers
    int32_t maAt = 0;
    double maTh = 0;
    int32_t seAt = 0;
    double seTh = 0;
    bool operator==(const TProfileFilter&) const = default;
};

struct TProfileTask {
    std::string title;
    std::string atmo;
    int32_t readyTime = 0;
    int32_t optCR = 0; // counts/s
    int32_t lowCR = 0;
    bool operator==(const TProfileTask&) const = default;
};

struct TProfileCollimator {
    std::string descr;
    double holeDiam = 0;
    double spotDiam = 0;
    double spotYDiamK = 0; // the spot is spotDiam x (1 + spotYDiamK) high
    double spotXOfs = 0;
    double spotYOfs = 0;
    double spotRot = 0;
    bool operator==(const TProfileCollimator&) const = default;
};

enum EPeriphery {
    PERIPHERY_BAROMETER,
    PERIPHERY_ACCELEROMETER,
    PERIPHERY_PRINTER,
    PERIPHERY_SCALES,
    PERIPHERY_DISPLAY,
    PERIPHERY_ETHERNET,
    PERIPHERY_WIFI,
    PERIPHERY_BLUETOOTH,
    PERIPHERY_GPS,
    PERIPHERY_GPS_TRACK,
    PERIPHERY_COUNT,
};

enum ECollimatorSystem : int32_t {
    COLLIMATOR_NOT_SET,
    COLLIMATOR_SINGLE,
    COLLIMATOR_CHANGER,
    COLLIMATOR_FILTERING_CHANGER, // filters and collimators share one changer
    COLLIMATOR_SWITCH,
};

constexpr int PROFILE_SLOTS = 8; // of filters and of collimators
constexpr int PROFILE_TASKS = 2; // main and light elements

struct THardwareProfile {
    int32_t revision = 0;
    std::string model; // none: no profile was loaded
    std::string serial;
    bool changer = false;
    bool spinner = false;
    bool shutter = false;
    bool camera = false;
    ETriState lid = ETriState::NotSet;
    bool outerCamera = false;
    bool outerLight = false; // a light without outer camera
    TProfileGeometry geo;
    TProfileDsp dsp;
    int32_t testVolt = 0; // ETestVoltages; GetTestVoltageKind derives a missing one
    bool ignoreTempOK = false;
    TProfileTube tub;
    TProfileDetector det;
    std::string film;
    TProfileCamera cam;
    TProfileCamera outcam;
    TProfileAux aux;
    TProfileChanger chn;
    int32_t spd = 0; // spinner, percent
    int32_t spnReadyTime = 0;
    int32_t shutReadyTime = 0;
    std::array<ETriState, PERIPHERY_COUNT> peri = {};
    bool fltChoose = false; // the filter can be chosen for each measurement
    std::array<std::optional<TProfileFilter>, PROFILE_SLOTS> filters;
    ETriState tskChoose = ETriState::NotSet;
    std::array<std::optional<TProfileTask>, PROFILE_TASKS> tasks;
    int32_t clmSys = COLLIMATOR_NOT_SET;
    std::array<std::optional<TProfileCollimator>, PROFILE_SLOTS> collimators;
    bool operator==(const THardwareProfile&) const = default;
};

bool IsProfileLoaded(const THardwareProfile& profile);

// What the program works with when no instrument has told its own profile.
THardwareProfile MakeBuiltInDefaultProfile();

// The packed form: in the instrument's memory, in the settings, in products and as a whole "*.spraxprofile" file.
// Texts longer than their place in it are cut. Unpacking gives none for a foreign or damaged form; what an older or
// newer writer left out stays not set.
constexpr size_t PACKED_PROFILE_LIMIT = 65280; // the space in the instrument's memory
std::string PackHardwareProfile(const THardwareProfile& profile);
std::optional<THardwareProfile> UnpackHardwareProfile(std::string_view packed);

// The settings root with one section for each known instrument, named by its serial number. "Registry" means the file
// of the user's settings.
constexpr const char* DEVICES_REGISTRY_PATH = "Software\\Tornhale\\Devices";

// In the instrument's own section.
TStatus SaveProfileToRegistry(CSettings& instrument, const THardwareProfile& profile);
std::optional<THardwareProfile> LoadProfileFromRegistry(const CSettings& instrument);

TStatus SaveHardwareProfileFile(const std::filesystem::path& path, const THardwareProfile& profile);
TResult<THardwareProfile> LoadHardwareProfileFile(const std::filesystem::path& path);
