#include "common/FindBy.h"
#include "products/MethodDatabases.h"
#include "products/MethodSettings.h"
#include "products/ProductRecords.h"

#include <algorithm>

static constexpr const char* REGISTRY = "[METHOD-REGISTRY]";
static constexpr size_t MATRIX_SIZE = TERM_INPUTS * TERM_INPUTS;

namespace {

// The fields that the file stores in another form than CProductMethod has. A fit is stored as one row for each analyte,
// and all rows are as long as the longest.
struct TStored {
    // Older versions had one value for all elements. The method's settings now have one for each element.
    bool useWeightRegression = false;
    uint8_t norm = 0;
    bool useCustomWindow = false;

    bool isCalibrated = false;
    int32_t termCount = 0; // of a row
    int32_t analyteCount = 0;
    TElementNumbers matrixCounts{}; // terms that each element's matrix allows
    std::vector<int32_t> elements;  // of the matrices, ascending
    std::string matrices;
    std::vector<int32_t> ids;
    std::vector<double> coefficients;
    std::vector<double> errors;

    void SetSizes(int32_t terms, int32_t analytes) {
        termCount = terms;
        analyteCount = analytes;
        const size_t cells = static_cast<size_t>(terms) * analytes;
        elements.resize(analytes);
        matrices.resize(analytes * MATRIX_SIZE);
        ids.resize(cells);
        coefficients.resize(cells);
        errors.resize(cells > 0 ? analytes : 0);
    }
};

} // namespace

static void ExchangeSizes(CByteReader& stream, TStored& stored) {
    const int32_t terms = stream.ReadCount(MATRIX_SIZE);
    stored.SetSizes(terms, stream.ReadCount(ELEMENT_COUNT));
}

static void ExchangeSizes(CByteWriter& stream, TStored& stored) {
    stream.Value(stored.termCount);
    stream.Value(stored.analyteCount);
}

template<class TStream>
static void ExchangeFlags(TStream& stream, TElementFlags& flags) {
    for (bool& flag : flags)
        stream.Value(flag);
}

// "No element" is stored as -1. Any other number that is no element index is read as none too.
template<class TStream>
static void ExchangeElement(TStream& stream, std::optional<TElementIndex>& element) {
    int32_t place = element ? element->Place() : -1;
    stream.Value(place);
    element = TElementIndex::FromPlace(place);
}

template<class TStream>
static void ExchangeMethod(TStream& stream, CProductMethod& method, TStored& stored, int32_t version) {
    const auto exchange = [&](auto&... values) { (stream.Value(values), ...); };
    const auto exchangeArrays = [&](auto&... arrays) { (stream.Values(arrays), ...); };

    int32_t number = method.GetNumber();
    exchange(number);
    stream.Text(method.Name);
    if (version >= 12)
        exchange(method.FpaBasisMode, method.BaseModelOnFpaResults, stored.useWeightRegression);
    if (version >= 14)
        exchange(method.NormalizeToTotal);
    if (version >= 20) {
        ExchangeFlags(stream, method.AutoTerms);
    } else {
        bool autoTerms = true;
        exchange(autoTerms);
        method.AutoTerms.fill(autoTerms);
    }
    if (version < 16)
        stream.Skip(4);
    exchange(method.Kept.LegacyNetWindow, stored.norm, stored.useCustomWindow);
    exchangeArrays(method.NormWindowMin, method.NormWindowMax, method.IntensityWindowMin, method.IntensityWindowMax);
    stream.Skip(416);
    ExchangeElement(stream, method.SelectedAnalyte);
    exchange(stored.isCalibrated);
    ExchangeSizes(stream, stored);
    exchangeArrays(stored.matrixCounts, stored.elements, stored.matrices, stored.ids, stored.coefficients,
                   stored.errors, method.Kept.NormWindowWidths, method.MaxTerms, method.FittedTermCounts,
                   method.FitStatistics.ResidualRms, method.FitStatistics.TotalError);
    exchange(method.FitStatistics.MeanFitError, method.FitStatistics.MaxFitError);
    ExchangeElement(stream, method.FitStatistics.MaxFitErrorElement);
    exchange(method.Kept.LegacyFlag);
    if (version >= 12)
        exchange(method.NormalizeTotal);
}

// False when the counts of the file do not fit its matrices.
static bool TakeMatrices(CProductMethod& method, const TStored& stored, std::span<const TElementIndex> analytes) {
    std::map<TElementIndex, CTermMatrix> matrices;
    for (int32_t i = 0; i < stored.analyteCount; i++) {
        const char* cells = stored.matrices.data() + i * MATRIX_SIZE;
        CTermMatrix matrix;
        for (int a = 0; a < TERM_INPUTS; a++)
            for (int b = 0; b <= a; b++)
                matrix.Allow(a, b, cells[TermId(a, b)] != 0);
        const std::optional<TElementIndex> element = TElementIndex::FromPlace(stored.elements[i]);
        if (!element || matrix.Count() != stored.matrixCounts[*element])
            return false;
        matrices[*element] = matrix;
    }
    for (const TElementIndex element : analytes)
        method.TermMatrices[element] = matrices[element];
    return true;
}

// Gives none when a used term has an invalid id. The unused rest of an analyte's row may hold anything.
static std::optional<std::vector<TAnalyteFit>> TakeFit(const CProductMethod& method, const TStored& stored,
                                                       std::span<const TElementIndex> analytes) {
    std::vector<TAnalyteFit> fit;
    for (size_t i = 0; i < analytes.size(); i++) {
        TAnalyteFit analyte{analytes[i], {}, stored.termCount > 0 ? stored.errors[i] : 0};
        const int32_t count = std::clamp(method.FittedTermCounts[analytes[i]], 0, stored.termCount);
        for (size_t term = i * stored.termCount; term < i * stored.termCount + count; term++) {
            if (!IsTermId(stored.ids[term]))
                return std::nullopt;
            const auto [a, b] = TermInputs(stored.ids[term]);
            analyte.terms.push_back({a, b, stored.coefficients[term]});
        }
        fit.push_back(std::move(analyte));
    }
    return fit;
}

CProductMethod ReadMethod(CByteReader& stream, int32_t version, std::span<const TElementIndex> analytes,
                          const std::filesystem::path& productsFolder) {
    CProductMethod method;
    TStored stored;
    ExchangeMethod(stream, method, stored, version);
    if (stored.analyteCount != std::ssize(analytes))
        stream.Fail();
    if (version >= 19)
        ReadDatabaseList(stream, method, productsFolder);
    if (version >= 18) {
        stream.Skip(1);
        if (stream.Read<int32_t>() != 0)
            ReadSample(stream, version, {}, {});
    }
    CPropertyStore settings;
    if (version >= 276)
        ExchangePropertyBlock(stream, REGISTRY, settings);
    if (!stream.IsGood())
        return method;

    if (!(method.NormalizeTotal > 0))
        method.NormalizeTotal = 100;
    if (stored.useWeightRegression)
        method.UseWeightRegression.fill(true);
    method.Norm.fill(static_cast<EMethodNorm>(stored.norm));
    if (stored.useCustomWindow)
        method.Kept.UseCustomWindow.fill(true);
    LoadMethodSettings(method, settings);

    if (!TakeMatrices(method, stored, analytes)) {
        for (const TElementIndex element : analytes)
            method.TermMatrices[element];
        method.AutoTerms.fill(false);
    } else if (stored.isCalibrated && version >= 19) {
        method.Fit = TakeFit(method, stored, analytes);
    }
    return method;
}

static TStored StoreTerms(CProductMethod& method, std::span<const TElementIndex> analytes) {
    TStored stored;
    stored.isCalibrated = method.Fit.has_value();
    size_t longest = 0;
    for (const TAnalyteFit& analyte : method.Fit.value_or(std::vector<TAnalyteFit>()))
        longest = std::max(longest, analyte.terms.size());
    stored.SetSizes(static_cast<int32_t>(longest), static_cast<int32_t>(analytes.size()));

    size_t place = 0;
    for (const auto& [element, matrix] : method.TermMatrices) {
        stored.matrixCounts[element] = matrix.Count();
        stored.elements[place] = element.Place();
        for (int a = 0; a < TERM_INPUTS; a++)
            for (int b = 0; b < TERM_INPUTS; b++)
                stored.matrices[place * MATRIX_SIZE + TermId(a, b)] = static_cast<char>(matrix.Allows(a, b));
        place++;
    }
    for (size_t i = 0; i < analytes.size() && longest > 0; i++) {
        const TAnalyteFit* analyte = FindBy(*method.Fit, &TAnalyteFit::element, analytes[i]);
        method.FittedTermCounts[analytes[i]] = analyte ? static_cast<int32_t>(analyte->terms.size()) : 0;
        if (!analyte)
            continue;
        stored.errors[i] = analyte->error;
        for (size_t term = 0; term < analyte->terms.size(); term++) {
            stored.ids[i * longest + term] = TermId(analyte->terms[term].InputA, analyte->terms[term].InputB);
            stored.coefficients[i * longest + term] = analyte->terms[term].Coeff;
        }
    }
    return stored;
}

void WriteMethod(CByteWriter& stream, const CProductMethod& method, std::span<const TElementIndex> analytes,
                 const std::filesystem::path& productsFolder) {
    CProductMethod written = method;
    TStored stored = StoreTerms(written, analytes);
    ExchangeMethod(stream, written, stored, PRODUCT_FILE_VERSION);
    WriteDatabaseList(stream, method, productsFolder);
    stream.Skip(5);
    ExchangePropertyBlock(stream, REGISTRY, SaveMethodSettings(method));
}
