#include "results/AnalysisResult.h"

#include "common/FindBy.h"
#include "common/Numbers.h"

static double SumOf(const TResultSpectra& part, double TSpectrum::*time) {
    double sum = 0;
    if (part.IsValid())
        for (const TResultSpectrum& item : part.spectra)
            sum += item.spectrum.*time;
    return sum;
}

double TResultSpectra::GetLiveTimeSum() const {
    return SumOf(*this, &TSpectrum::liveTime);
}

double TResultSpectra::GetRealTimeSum() const {
    return SumOf(*this, &TSpectrum::realTime);
}

void TResultConcentration::Scale(double factor) {
    concentration *= factor;
    secondValue *= factor;
    if (hidden)
        hidden = {hidden->concentration * factor, hidden->secondValue * factor};
}

double TResultConcentrations::GetConcentration(int32_t number) const {
    const TResultConcentration* row = FindBy(rows, &TResultConcentration::number, number);
    return row ? row->concentration : 0;
}

void TResultConcentrations::SetValueRenormalised(TResultConcentration& changed, double value, double whole) {
    const double rest = whole - changed.concentration;
    if (rest != 0)
        for (TResultConcentration& row : rows)
            if (&row != &changed)
                row.concentration *= (whole - value) / rest;
    changed.concentration = value;
}

void TFinenessResult::Compute(int32_t number, double fraction, const TFinenessSettings& settings) {
    // Contents count as they are reported: to the fourth decimal.
    static constexpr int ROUNDING_DIGITS = 4;
    const TFinenessEntry* entry = settings.Find(number);
    element = number;
    caratage = CaratsFromFraction(fraction, ROUNDING_DIGITS, entry ? entry->decimals : 1);
    standard =
        entry ? FirstStandardNotAbove(entry->standards, MillesimalFromFraction(fraction, ROUNDING_DIGITS, 0)) : 0;
}

std::string TFinenessResult::Format(const TFinenessSettings& settings) const {
    const TFinenessEntry* entry = settings.Find(element);
    if (entry && entry->showKarat)
        return FormatDoubleFixed(caratage, entry->decimals) + settings.karatUnit;
    return FormatDoubleFixed(standard, 0) + settings.milleUnit;
}
