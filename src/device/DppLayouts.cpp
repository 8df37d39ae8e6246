#include "device/DppLayouts.h"

#include "device/Ids.h"

// The spelling of keys and sections is that of the files which users have, mistakes included.
constexpr const char* FAST_ADC_SECTION = "FastADC";
constexpr const char* SECOND_SECTION = "Plse processor settings";

constexpr TDppField FAST_ADC[] = {
    {IDC_DPP_TAU, "tauCoef", 0, 32, FAST_ADC_SECTION},
    {IDC_DPP_START_LEVEL, "startLevel", 4, 32, FAST_ADC_SECTION},
    {IDC_DPP_RESET_LEVEL, "resetLevel", 8, 32, FAST_ADC_SECTION},
    {IDC_DPP_SLOW_K1, "resultCoefs1", 12, 32, FAST_ADC_SECTION},
    {IDC_DPP_SLOW_K2, "resultCoefs2", 16, 32, FAST_ADC_SECTION},
    {IDC_DPP_DEAD_TIME, "deadTime", 20, 32, FAST_ADC_SECTION},
    {IDC_DPP_SAMPLE_TIME, "sampleTime", 24, 32, FAST_ADC_SECTION},
    {IDC_DPP_BASE_LINE_TIME, "baseLineTime", 28, 32, FAST_ADC_SECTION},
    {IDC_DPP_FAST_MINIMUM, "minFastTime", 32, 32, FAST_ADC_SECTION},
    {IDC_DPP_FAST_MAXIMUM, "maxFastTime", 36, 32, FAST_ADC_SECTION},
};

constexpr TDppField VERSION_1[] = {
    {IDC_DPP_RESET_LEVEL, "Reset level", 1, 16},
    {IDC_DPP_RESET_TIME, "Reset count", 3, 16},
    {IDC_DPP_TAU, "Tau coeficient", 5, 24},
    {IDC_DPP_FIXED_BASE_LINE, "Base line", 8, 16},
    {IDC_DPP_START_LEVEL, "Fast filter start level", 10, 16},
    {IDC_DPP_FAST_MINIMUM, "Fast filter minimum count", 12, 16},
    {IDC_DPP_FAST_MAXIMUM, "Fast filter maximum count", 14, 16},
    {IDC_DPP_DEAD_TIME, "Death time count", 16, 16},
    {IDC_DPP_SAMPLE_TIME, "Sample time count", 18, 16},
    {IDC_DPP_BASE_LINE_TIME, "Base time count", 20, 16},
    {IDC_DPP_SLOW_K1, "Slow filter c1", 22, 16},
    {IDC_DPP_SLOW_K2, "Slow filter c2", 24, 16},
    {IDC_DPP_SLOW_TIME, "Slow filter count", 26, 16},
    {IDC_DPP_BASE_LINE_MODE, "Base line mode", 28, 8},
    {IDC_DPP_RAW_DELAY, "Delay fifo count", 29, 8},
    {IDC_DPP_FAST_LENGTH, "Fast filter type", 30, 8},
    {IDC_DPP_CHANNELS, "Spectrum channels", 31, 8},
    {IDC_DPP_ADC_FREQUENCY, "ADC clock", 32, 8},
    {IDC_DPP_GAIN, "Gain", 33, 8, SECOND_SECTION},
    {IDC_DPP_BASE_LINE_K1, "Base line c1", 34, 16, SECOND_SECTION},
    {IDC_DPP_BASE_LINE_K2, "Base line c2", 36, 16, SECOND_SECTION},
    {IDC_DPP_AMP_RESET_TIME, "Amp reset count", 38, 16, SECOND_SECTION},
    {IDC_DPP_AMP_RESET_DELAY, "Amp reset delay", 40, 16, SECOND_SECTION},
};

// Versions 2 and 4 differ in two fields in the middle.
constexpr TDppField VERSIONS_2_AND_4_FIRST[] = {
    {IDC_DPP_TAU, "Tau coeficient", 5, 24},
    {IDC_DPP_RAW_DELAY, "Raw signal delay", 29, 8},
    {IDC_DPP_RESET_LEVEL, "Reset level", 1, 16},
    {IDC_DPP_RESET_TIME, "Reset time", 3, 16},
    {IDC_DPP_AMP_RESET_TIME, "Amp reset time", 38, 16},
    {IDC_DPP_AMP_RESET_DELAY, "Amp reset delay", 40, 16},
    {IDC_DPP_START_LEVEL, "Fast filter start level", 10, 16},
    {IDC_DPP_FAST_POINTS, "Fast filter number of points", 12, 8},
    {IDC_DPP_FAST_MAXIMUM, "Fast filter maximum time", 13, 8},
    {IDC_DPP_FAST_LENGTH, "Fast filter length", 30, 8},
    {IDC_DPP_FAST_INTEGRAL, "Fast filter integral", 42, 16},
    {IDC_DPP_SLOW_EDGE, "Slow filter edge parameter", 26, 16},
    {IDC_DPP_SLOW_K1, "Slow filter K1", 22, 16},
    {IDC_DPP_SLOW_K2, "Slow filter K2", 24, 16},
    {IDC_DPP_SLOW_TIME, "Slow filter timeout", 48, 16},
};

constexpr TDppField VERSION_2_ONLY[] = {
    {IDC_DPP_FIXED_BASE_LINE, "Fixed base line", 8, 16},
    {IDC_DPP_BASE_LINE_MODE, "Base line mode", 28, 8},
};

constexpr TDppField VERSION_4_ONLY[] = {
    {IDC_DPP_ENERGY_SCALE, "Energy scale", 8, 16},
    {IDC_DPP_BASE_LINE_OFFSET, "Base line offset", 50, 16},
};

constexpr TDppField VERSIONS_2_AND_4_LAST[] = {
    {IDC_DPP_BASE_LINE_K1, "Base line K1", 34, 16},
    {IDC_DPP_BASE_LINE_K2, "Base line K2", 36, 16},
    {IDC_DPP_BASE_LINE_TIME, "Base line time", 20, 16},
    {IDC_DPP_DEAD_TIME, "Dead time", 16, 16},
    {IDC_DPP_SAMPLE_TIME, "Sample time", 18, 16},
    {IDC_DPP_NEXT_PULSE_TIME, "Next pulse fault time", 15, 8},
    {IDC_DPP_BOTTOM_DISCRIMINATOR, "Bottom discriminator", 46, 16},
    {IDC_DPP_TOP_DISCRIMINATOR, "Top discriminator", 44, 16},
    {IDC_DPP_ADC_FREQUENCY, "ADC frequency", 14, 8},
    {IDC_DPP_GAIN, "Gain", 33, 8},
    {IDC_DPP_CHANNELS, "Channels", 31, 8},
};

constexpr TDppField VERSION_3[] = {
    {IDC_DPP_TAU, "Tau", 5, 24},
    {IDC_DPP_RAW_DELAY, "Raw signal delay", 23, 8},
    {IDC_DPP_RESET_TIME, "Reset time", 1, 16},
    {IDC_DPP_AMP_RESET_TIME, "Amp. reset time", 3, 16},
    {IDC_DPP_START_LEVEL, "Fast filter start level", 8, 16},
    {IDC_DPP_FAST_POINTS, "Fast filter nuber of points", 11, 8},
    {IDC_DPP_FAST_INTEGRAL, "Fast filter integral", 12, 16},
    {IDC_DPP_FAST_LENGTH, "Fast filter length", 10, 8},
    {IDC_DPP_FAST_REJECT_TIME, "Fast filter reject time", 14, 8},
    {IDC_DPP_EDGE_PARAMETER, "Slow filter edge parameter", 39, 16},
    {IDC_DPP_SLOW_TIME, "Slow filter time", 30, 16},
    {IDC_DPP_SLOW_K1, "Slow filter k1", 32, 16},
    {IDC_DPP_SLOW_K1_END, "Slow filter k1 end", 36, 16},
    {IDC_DPP_SLOW_K2, "Slow filter k2", 34, 16},
    {IDC_DPP_SLOW_STEP, "Slow filter step", 38, 8},
    {IDC_DPP_DEAD_TIME, "Dead time", 24, 16},
    {IDC_DPP_SAMPLE_TIME, "Sample time", 26, 16},
    {IDC_DPP_NEXT_PULSE_TIME, "Next pulse fault time", 28, 16},
    {IDC_DPP_FIXED_BASE_LINE, "Base line fixed value", 15, 16},
    {IDC_DPP_BASE_LINE_TIME, "Base line time", 21, 16},
    {IDC_DPP_BASE_LINE_K1, "Base line k1", 17, 16},
    {IDC_DPP_BASE_LINE_K2, "Base line k2", 19, 16},
    {IDC_DPP_FEEDBACK_COEFFICIENT, "Feedback stabilization coef", 43, 16},
    {IDC_DPP_FEEDBACK_START_TIME, "Feedback stabilization start time", 41, 16},
    {IDC_DPP_TOP_DISCRIMINATOR, "Top discriminator", 47, 16},
    {IDC_DPP_BOTTOM_DISCRIMINATOR, "Bottom discriminator", 49, 16},
    {IDC_DPP_ADC_FREQUENCY, "ADC frequency", 46, 8},
    {WORK_MODE, "Work mode register", 45, 8},
};

constexpr TDppField Switch(int parameter, int shift, int bits = 1) {
    return {.parameter = parameter, .key = nullptr, .offset = 45, .bits = bits, .shift = shift};
}

constexpr TDppField VERSION_3_SWITCHES[] = {
    Switch(IDC_DPP_BASE_LINE_MODE, 0), Switch(IDC_DPP_FEEDBACK, 1),    Switch(IDC_DPP_K1_STEPPING, 2),
    Switch(IDC_DPP_EDGE_MODE, 3),      Switch(IDC_DPP_CHANNELS, 4, 3), Switch(IDC_DPP_GAIN, 7),
};

static std::vector<TDppField> Join(std::initializer_list<std::span<const TDppField>> tables) {
    std::vector<TDppField> fields;
    for (const std::span<const TDppField> table : tables)
        fields.insert(fields.end(), table.begin(), table.end());
    return fields;
}

std::vector<TDppField> DppFields(EDppKind kind) {
    switch (kind) {
    case EDppKind::FastAdc:
        return Join({FAST_ADC});
    case EDppKind::Adc2:
        return Join({VERSION_1});
    case EDppKind::Adc2_2:
        return Join({VERSIONS_2_AND_4_FIRST, VERSION_2_ONLY, VERSIONS_2_AND_4_LAST});
    case EDppKind::Adc2_3:
        return Join({VERSION_3, VERSION_3_SWITCHES});
    case EDppKind::Adc2_4:
        return Join({VERSIONS_2_AND_4_FIRST, VERSION_4_ONLY, VERSIONS_2_AND_4_LAST});
    }
    return {};
}
