#include "analysis/ResultDoubts.h"

#include "xraydata/Symbols.h"

#include <algorithm>

static bool IsSameCurrent(double a, double b) {
    constexpr double tolerance = 0.02;
    return std::abs(a - b) <= tolerance * std::max(a, b);
}

// None when the standard samples do not share one, as with a stabilised count rate.
static std::optional<double> CurrentOfStandards(const CProduct& product, ECondition condition) {
    std::optional<double> common;
    for (const CStandardSample& sample : product.Samples()) {
        const CSampleSpectrum* measured = sample.GetSpectrum(condition);
        if (!measured || measured->Current() <= 0)
            continue;
        if (common && !IsSameCurrent(*common, measured->Current()))
            return std::nullopt;
        common = measured->Current();
    }
    return common;
}

// Intensities that are not divided by other counts grow with the tube's current. The contents are then right only at
// that of the standard samples or, once the accuracy control has taken the growth away, at that of its measurement.
static bool HasOtherCurrent(const TProcessingRun& run, const CProduct& product) {
    const CProductMethod& method = *product.CurrentMethod();
    const auto isOff = [&](const TEceAnalyte& analyte, double current, double common, double controlled) {
        if (analyte.NormalizeBy != EEceNormalization::None && analyte.NormalizeBy != EEceNormalization::LiveTime)
            return false;
        const double factor = method.AccuracyFactor(analyte.AtomicNumber);
        if (factor != 1 && controlled > 0)
            return !IsSameCurrent(controlled, current);
        // Older products do not tell the current of their accuracy control, but its factors show it roughly.
        const double growth = current / common;
        return !IsSameCurrent(common, current) && std::abs(growth * factor - 1) > std::abs(growth - 1) / 2;
    };
    return !run.regression->UsesFpaOutput() && std::ranges::any_of(run.job.spectra, [&](const auto& measured) {
        const std::optional<double> common = CurrentOfStandards(product, measured->condition);
        const double controlled = method.ACCurrents[static_cast<size_t>(measured->condition)];
        const double current = measured->spectrum.current;
        return common && current > 0 && std::ranges::any_of(run.regression->Analytes, [&](const TEceAnalyte& analyte) {
                   return isOff(analyte, current, *common, controlled);
               });
    });
}

TDoubts FindDoubts(const TProcessingRun& run, const CProduct* product) {
    TDoubts doubts;
    if (run.recalibration == ERecalibrationClass::NoFit)
        AddDoubt(doubts, {EDoubt::NotExplained});
    if (run.recalibration == ERecalibrationClass::Large)
        AddDoubt(doubts, {EDoubt::ScaleChangedMuch});
    if (run.regression && HasOtherCurrent(run, *product))
        AddDoubt(doubts, {EDoubt::OtherCurrent});
    if (run.results.SpectrumDropped)
        AddDoubt(doubts, {EDoubt::SpectraNotLinked});
    for (const int32_t element : run.markedElements)
        AddDoubt(doubts, {EDoubt::OnlyMarked, ElementSymbol(element)});
    return doubts;
}
