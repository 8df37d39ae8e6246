#include "regression/FormulasText.h"

#include "common/Numbers.h"
#include "platform/Resources.h"
#include "platform/Text.h"
#include "regression/Ids.h"
#include "xraydata/Symbols.h"

#include <algorithm>
#include <tuple>

const char* InputLetter(bool usesFpaOutput) {
    return usesFpaOutput ? "c" : "i";
}

std::string ExplainFormulaLetters(bool usesFpaOutput) {
    return SafeFormat(LoadText(usesFpaOutput ? IDS_LEGEND_OF_FPA_RESULTS : IDS_LEGEND_OF_INTENSITIES),
                      InputLetter(usesFpaOutput), RESULT_LETTER);
}

static bool CompareRegressionCells(const TEceCell& a, const TEceCell& b) {
    const auto order = [](const TEceCell& cell) {
        enum EKind { Square, CrossProduct, Linear, Constant };
        const auto [low, high] = std::minmax(cell.InputA, cell.InputB);
        return std::tuple(high == 0 ? Constant : low == 0 ? Linear : low == high ? Square : CrossProduct, low, high);
    };
    return order(a) < order(b);
}

std::string FormatRegressionFormula(int32_t analyte, std::vector<TEceCell> cells, bool usesFpaOutput,
                                    const std::function<std::string(int32_t)>& labelOf) {
    const auto factor = [&](int32_t input) {
        return input == 0 ? std::string() : SafeFormat("*%s(%s)", InputLetter(usesFpaOutput), labelOf(input));
    };
    std::ranges::stable_sort(cells, CompareRegressionCells);
    std::string formula = SafeFormat("%s(%s) =", RESULT_LETTER, labelOf(analyte));
    for (const TEceCell& cell : cells)
        formula += SafeFormat(" %+.8g%s%s", cell.Coeff, factor(cell.InputA), factor(cell.InputB));
    return formula;
}

static std::string DescribeWindow(double low, double high, const char* kind) {
    return SafeFormat("%s...%s keV %s Intensity", FormatDoubleTrimmed(low), FormatDoubleTrimmed(high), kind);
}

static std::string DescribeInput(const TEceAnalyte& analyte, double correction) {
    const char* symbol = ElementSymbol(analyte.AtomicNumber);
    const char* kind = EceIntensityKindText(analyte.IntensityFrom);
    const char* norm = EceNormalizationText(analyte.NormalizeBy);
    return SafeFormat("%s(%s) = %s{ %s } / { %s }\r\n", InputLetter(false), symbol,
                      correction != 0 && correction != 1 ? SafeFormat("%.4f * ", correction) : "",
                      IntensityKindUsesWindow(analyte.IntensityFrom)
                          ? DescribeWindow(analyte.IntensityMinEnergy, analyte.IntensityMaxEnergy, kind)
                          : SafeFormat("%s %s Intensity", symbol, kind),
                      EceNormUsesEnergyWindow(analyte.NormalizeBy)
                          ? DescribeWindow(analyte.NormalizeMinEnergy, analyte.NormalizeMaxEnergy, norm)
                          : norm);
}

std::string BuildRegressionFormulasText(const TEceRegression& regression, const TElementFlags& acUse,
                                        const TElementValues& acCoeffs) {
    std::string text;
    if (!regression.UsesFpaOutput()) {
        text = "[INPUT]\r\n\r\n";
        for (const TEceAnalyte& analyte : regression.Analytes) {
            const std::optional<TElementIndex> element = TElementIndex::FromAtomicNumber(analyte.AtomicNumber);
            text += DescribeInput(analyte, element && acUse[*element] ? acCoeffs[*element] : 0);
        }
        text += "\r\n";
    }
    text += SafeFormat("[OUTPUT]\r\n\r\nUnit: %s\r\n", regression.Unit);
    if (regression.NormalizeTo != 0)
        text += SafeFormat("Normalize To: %s\r\n", FormatDoubleTrimmed(regression.NormalizeTo));
    text += "\r\n";
    for (const TEceAnalyte& analyte : regression.Analytes)
        if (!analyte.Cells.empty())
            text += FormatRegressionFormula(analyte.AtomicNumber, analyte.Cells, regression.UsesFpaOutput(),
                                            ElementSymbol) +
                    "\r\n";
    return text;
}
