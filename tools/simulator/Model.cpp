#include "Model.h"

#include <cstdint>
#include <variant>

namespace simulator {

constexpr TModel MODELS[] = {
    {"desktop", "desktop analyser with sample changer", "SIMULATOR ADC 2", 4, false, false, true},
    {"handheld", "handheld analyser with battery", "SIMULATOR ADC 2 TX 3", 2, false, true, false, false, "Fieldvex 2"},
    {"old", "desktop analyser of the first generation", "SIMULATOR ADC 1", 0, true, false, false},
    {"camera", "desktop analyser with sample camera and a filter in each collimator", "SIMULATOR ADC 2", 4, false,
     false, true, true},
};

std::span<const TModel> Models() {
    return MODELS;
}

constexpr int NO = 1;
constexpr int YES = 2;

struct TProfileItem {
    const char* name;
    std::variant<int, double, bool, const char*> value;
};

// clang-format off
// Ready times are short: nothing here has to warm up. Those of changer, spinner and shutter are limits.
constexpr TProfileItem COMMON[] = {
    {"\\revision", 327}, {"\\fltChoose", true}, {"\\tskChoose", YES},
    {"geo\\t2s", 3.0}, {"geo\\s2d", 2.0}, {"geo\\in", 45.0}, {"geo\\out", 45.0}, {"geo\\fltIn", 90.0},
    {"dsp\\baud", 115200}, {"dsp\\crReadyTime", 100},
    {"tub\\man", "Simulated"}, {"tub\\anodAt", 74}, {"tub\\maxW", 4.4955}, {"tub\\minI", 0.1}, {"tub\\maxI", 99.9},
    {"tub\\minU", 3.0}, {"tub\\maxU", 45.0}, {"tub\\caseTemp", 55.0},
    {"tub\\coldReadyTime", 200}, {"tub\\hotReadyTime", 50},
    {"det\\man", "Simulated"}, {"det\\type", "Si-PIN"}, {"det\\detAt", 14}, {"det\\detTh", 500.0},
    {"det\\wndAt", 4}, {"det\\wndTh", 25.0}, {"det\\crystTemp", -30.0}, {"det\\caseTemp", 50.0},
    {"f0\\descr", ""}, {"f0\\maAt", 13}, {"f0\\maTh", 800.0},
    {"f1\\descr", ""},
    {"t0\\title", "Main"}, {"t0\\atmo", "Air"}, {"t0\\optCR", 14500}, {"t0\\lowCR", 150},
    {"t1\\title", "Light elements"}, {"t1\\atmo", "Air"}, {"t1\\optCR", 14500}, {"t1\\lowCR", 150},
    {"t1\\readyTime", 100},
};

constexpr TProfileItem WITH_CHANGER[] = {
    {"\\changer", true}, {"chn\\pos", 8}, {"chn\\readyTime", 5000},
    {"\\spinner", true}, {"spn\\spd", 50}, {"spn\\readyTime", 3000},
    {"\\shutter", true}, {"shut\\readyTime", 2000},
    {"\\clmSys", 2},
    {"c0\\holeDiam", 1.0}, {"c0\\spotDiam", 1.0},
    {"c1\\holeDiam", 2.0}, {"c1\\spotDiam", 2.0},
    {"c2\\holeDiam", 3.0}, {"c2\\spotDiam", 3.0},
    {"c3\\holeDiam", 4.0}, {"c3\\spotDiam", 4.0},
};

constexpr TProfileItem WITH_CAMERA[] = {
    {"\\camera", true}, {"cam\\pcAccess", YES}, {"cam\\viewDiam", 30.0},
    {"\\clmSys", 3},
    {"f2\\descr", ""}, {"f2\\maAt", 13}, {"f2\\maTh", 800.0},
    {"f3\\descr", ""}, {"f3\\maAt", 13}, {"f3\\maTh", 800.0},
};
// clang-format on

constexpr TProfileItem WITHOUT_CHANGER[] = {{"\\clmSys", 1}, {"c0\\holeDiam", 4.0}, {"c0\\spotDiam", 4.0}};

CProfile MakeProfile(const TModel& model) {
    CProfile profile;
    const auto add = [&](std::span<const TProfileItem> items) {
        for (const TProfileItem& item : items)
            std::visit([&](const auto& value) { profile.Set(item.name, value); }, item.value);
    };
    add(COMMON);
    add(model.hasChanger ? std::span<const TProfileItem>(WITH_CHANGER) : WITHOUT_CHANGER);
    if (model.hasCamera)
        add(WITH_CAMERA);
    profile.Set("\\model", model.product ? model.product : (std::string("Simulated ") + model.name).c_str());
    profile.Set("\\serial", (std::string("SIM-") + model.name).c_str());
    profile.Set("\\lid", model.hasLidBit ? NO : YES);
    profile.Set("dsp\\maxSlots", model.isFirstGeneration || model.firmware == 1 ? 1 : 4);
    profile.Set("dsp\\ver", model.isFirstGeneration ? 1 : 4);
    profile.Set("adc\\testVolt", model.isFirstGeneration ? 2 : 3);
    return profile;
}

struct TSetting {
    int offset;
    int width;
    int value;
};

constexpr TSetting VERSION_1_SETTINGS[] = {
    {1, 2, 60000}, {3, 2, 40},   {5, 3, 6402},   {8, 2, 4096},   {10, 2, 120}, {12, 2, 6},   {14, 2, 30}, {16, 2, 200},
    {18, 2, 60},   {20, 2, 400}, {22, 2, 16384}, {24, 2, 16384}, {26, 2, 500}, {28, 1, 1},   {29, 1, 12}, {30, 1, 2},
    {31, 1, 4},    {32, 1, 40},  {33, 1, 1},     {34, 2, 32000}, {36, 2, 768}, {38, 2, 100}, {40, 2, 50},
};

// Byte 45 holds the switches: automatic base line, 4,096 channels, full gain.
constexpr TSetting VERSION_3_SETTINGS[] = {
    {1, 2, 40},  {3, 2, 100},   {5, 3, 6402},   {8, 2, 120},    {10, 1, 10},    {11, 1, 6},    {12, 2, 300},
    {14, 1, 30}, {15, 2, 4096}, {17, 2, 32000}, {19, 2, 768},   {21, 2, 400},   {23, 1, 12},   {24, 2, 200},
    {26, 2, 60}, {28, 2, 20},   {30, 2, 500},   {32, 2, 16384}, {34, 2, 16384}, {36, 2, 8192}, {38, 1, 4},
    {39, 2, 8},  {41, 2, 1000}, {43, 2, 250},   {45, 1, 0xC1},  {46, 1, 40},    {47, 2, 4095}, {49, 2, 20},
};

// Of the other versions.
constexpr TSetting SETTINGS[] = {
    {1, 2, 60000},  {3, 2, 40},     {5, 3, 50 * 128}, {8, 2, 4096},   {10, 2, 120}, {12, 1, 6},
    {13, 1, 30},    {14, 1, 40},    {15, 1, 20},      {16, 2, 200},   {18, 2, 60},  {20, 2, 400},
    {22, 2, 16384}, {24, 2, 16384}, {26, 2, 8},       {28, 1, 0},     {29, 1, 12},  {30, 1, 10},
    {31, 1, 4},     {32, 1, 40},    {33, 1, 1},       {34, 2, 32000}, {36, 2, 768}, {38, 2, 100},
    {40, 2, 50},    {42, 2, 300},   {44, 2, 4095},    {46, 2, 20},    {48, 2, 500}, {50, 2, 4000},
};

constexpr int32_t FIRST_SETTINGS[] = {50 * 256, 120, 60000, 16384, 16384, 200, 60, 400, 6, 30};

std::string MakeSettings(const TModel& model) {
    if (model.isFirstGeneration)
        return {reinterpret_cast<const char*>(FIRST_SETTINGS), sizeof(FIRST_SETTINGS)};
    std::string bytes(101, '\0');
    using TTable = std::span<const TSetting>;
    const TTable table = model.firmware == 1   ? VERSION_1_SETTINGS
                         : model.firmware == 3 ? VERSION_3_SETTINGS
                                               : TTable(SETTINGS);
    for (const TSetting& setting : table) {
        for (int i = 0; i < setting.width; ++i)
            bytes[setting.offset + i] = static_cast<char>(setting.value >> 8 * i);
    }
    return bytes;
}

bool IsHalfRange(const TModel& model, std::string_view settings) {
    constexpr int HALF_RANGE = 2;
    return !model.isFirstGeneration && (model.firmware == 3 ? settings[45] >> 4 & 7 : settings[31]) == HALF_RANGE;
}

} // namespace simulator
