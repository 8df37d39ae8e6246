#include "device/DppLayouts.h"

using enum EDppParameter;

// The spelling of keys and sections is that of the files which users have, mistakes included.
constexpr const char* FAST_ADC_SECTION = "FastADC";
constexpr const char* SECOND_SECTION = "Plse processor settings";

constexpr TDppField FAST_ADC[] = {
    {Tau, "tauCoef", 0, 32, FAST_ADC_SECTION},
    {StartLevel, "startLevel", 4, 32, FAST_ADC_SECTION},
    {ResetLevel, "resetLevel", 8, 32, FAST_ADC_SECTION},
    {SlowK1, "resultCoefs1", 12, 32, FAST_ADC_SECTION},
    {SlowK2, "resultCoefs2", 16, 32, FAST_ADC_SECTION},
    {DeadTime, "deadTime", 20, 32, FAST_ADC_SECTION},
    {SampleTime, "sampleTime", 24, 32, FAST_ADC_SECTION},
    {BaseLineTime, "baseLineTime", 28, 32, FAST_ADC_SECTION},
    {FastMinimum, "minFastTime", 32, 32, FAST_ADC_SECTION},
    {FastMaximum, "maxFastTime", 36, 32, FAST_ADC_SECTION},
};

constexpr TDppField VERSION_1[] = {
    {ResetLevel, "Reset level", 1, 16},
    {ResetTime, "Reset count", 3, 16},
    {Tau, "Tau coeficient", 5, 24},
    {FixedBaseLine, "Base line", 8, 16},
    {StartLevel, "Fast filter start level", 10, 16},
    {FastMinimum, "Fast filter minimum count", 12, 16},
    {FastMaximum, "Fast filter maximum count", 14, 16},
    {DeadTime, "Death time count", 16, 16},
    {SampleTime, "Sample time count", 18, 16},
    {BaseLineTime, "Base time count", 20, 16},
    {SlowK1, "Slow filter c1", 22, 16},
    {SlowK2, "Slow filter c2", 24, 16},
    {SlowTime, "Slow filter count", 26, 16},
    {BaseLineMode, "Base line mode", 28, 8},
    {RawDelay, "Delay fifo count", 29, 8},
    {FastLength, "Fast filter type", 30, 8},
    {Channels, "Spectrum channels", 31, 8},
    {AdcFrequency, "ADC clock", 32, 8},
    {Gain, "Gain", 33, 8, SECOND_SECTION},
    {BaseLineK1, "Base line c1", 34, 16, SECOND_SECTION},
    {BaseLineK2, "Base line c2", 36, 16, SECOND_SECTION},
    {AmpResetTime, "Amp reset count", 38, 16, SECOND_SECTION},
    {AmpResetDelay, "Amp reset delay", 40, 16, SECOND_SECTION},
};

// Versions 2 and 4 differ in two fields in the middle.
constexpr TDppField VERSIONS_2_AND_4_FIRST[] = {
    {Tau, "Tau coeficient", 5, 24},
    {RawDelay, "Raw signal delay", 29, 8},
    {ResetLevel, "Reset level", 1, 16},
    {ResetTime, "Reset time", 3, 16},
    {AmpResetTime, "Amp reset time", 38, 16},
    {AmpResetDelay, "Amp reset delay", 40, 16},
    {StartLevel, "Fast filter start level", 10, 16},
    {FastPoints, "Fast filter number of points", 12, 8},
    {FastMaximum, "Fast filter maximum time", 13, 8},
    {FastLength, "Fast filter length", 30, 8},
    {FastIntegral, "Fast filter integral", 42, 16},
    {SlowEdge, "Slow filter edge parameter", 26, 16},
    {SlowK1, "Slow filter K1", 22, 16},
    {SlowK2, "Slow filter K2", 24, 16},
    {SlowTime, "Slow filter timeout", 48, 16},
};

constexpr TDppField VERSION_2_ONLY[] = {
    {FixedBaseLine, "Fixed base line", 8, 16},
    {BaseLineMode, "Base line mode", 28, 8},
};

constexpr TDppField VERSION_4_ONLY[] = {
    {EnergyScale, "Energy scale", 8, 16},
    {BaseLineOffset, "Base line offset", 50, 16},
};

constexpr TDppField VERSIONS_2_AND_4_LAST[] = {
    {BaseLineK1, "Base line K1", 34, 16},
    {BaseLineK2, "Base line K2", 36, 16},
    {BaseLineTime, "Base line time", 20, 16},
    {DeadTime, "Dead time", 16, 16},
    {SampleTime, "Sample time", 18, 16},
    {NextPulseTime, "Next pulse fault time", 15, 8},
    {BottomDiscriminator, "Bottom discriminator", 46, 16},
    {TopDiscriminator, "Top discriminator", 44, 16},
    {AdcFrequency, "ADC frequency", 14, 8},
    {Gain, "Gain", 33, 8},
    {Channels, "Channels", 31, 8},
};

constexpr TDppField VERSION_3[] = {
    {Tau, "Tau", 5, 24},
    {RawDelay, "Raw signal delay", 23, 8},
    {ResetTime, "Reset time", 1, 16},
    {AmpResetTime, "Amp. reset time", 3, 16},
    {StartLevel, "Fast filter start level", 8, 16},
    {FastPoints, "Fast filter nuber of points", 11, 8},
    {FastIntegral, "Fast filter integral", 12, 16},
    {FastLength, "Fast filter length", 10, 8},
    {FastRejectTime, "Fast filter reject time", 14, 8},
    {EdgeParameter, "Slow filter edge parameter", 39, 16},
    {SlowTime, "Slow filter time", 30, 16},
    {SlowK1, "Slow filter k1", 32, 16},
    {SlowK1End, "Slow filter k1 end", 36, 16},
    {SlowK2, "Slow filter k2", 34, 16},
    {SlowStep, "Slow filter step", 38, 8},
    {DeadTime, "Dead time", 24, 16},
    {SampleTime, "Sample time", 26, 16},
    {NextPulseTime, "Next pulse fault time", 28, 16},
    {FixedBaseLine, "Base line fixed value", 15, 16},
    {BaseLineTime, "Base line time", 21, 16},
    {BaseLineK1, "Base line k1", 17, 16},
    {BaseLineK2, "Base line k2", 19, 16},
    {FeedbackCoefficient, "Feedback stabilization coef", 43, 16},
    {FeedbackStartTime, "Feedback stabilization start time", 41, 16},
    {TopDiscriminator, "Top discriminator", 47, 16},
    {BottomDiscriminator, "Bottom discriminator", 49, 16},
    {AdcFrequency, "ADC frequency", 46, 8},
    {WorkMode, "Work mode register", 45, 8},
};

constexpr TDppField Switch(EDppParameter parameter, int shift, int bits = 1) {
    return {.parameter = parameter, .key = nullptr, .offset = 45, .bits = bits, .shift = shift};
}

constexpr TDppField VERSION_3_SWITCHES[] = {
    Switch(BaseLineMode, 0), Switch(Feedback, 1),    Switch(K1Stepping, 2),
    Switch(EdgeMode, 3),     Switch(Channels, 4, 3), Switch(Gain, 7),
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
