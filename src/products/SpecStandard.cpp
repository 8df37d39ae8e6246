#include "products/SpecStandard.h"

#include "common/ByteStream.h"
#include "common/FindBy.h"
#include "common/LimitText.h"
#include "common/Numbers.h"
#include "common/TextLists.h"
#include "platform/Files.h"
#include "platform/Resources.h"
#include "platform/Text.h"
#include "products/Ids.h"
#include "results/OutputSettings.h"

#include <algorithm>
#include <cmath>
#include <limits>

static constexpr const char* PROPERTIES = "Properties";
static constexpr const char* ELEMENTS = "Elements";
static constexpr const char* SIGNATURE = "Tornhale Standard Format\r\n";

static constexpr struct {
    const char* key;
    int text;
    int label;
} MARKINGS[TSpecStandard::MARKING_COUNT] = {
    {"elementPassedMarking", IDS_MARKING_ELEMENT_PASSED, IDS_LABEL_ELEMENT_PASSED},
    {"elementFailedMarking", IDS_MARKING_ELEMENT_FAILED, IDS_LABEL_ELEMENT_FAILED},
    {"elementInconclusiveMarking", IDS_MARKING_ELEMENT_INCONCLUSIVE, IDS_LABEL_ELEMENT_INCONCLUSIVE},
    {"samplePassedMarking", IDS_MARKING_SAMPLE_PASSED, IDS_LABEL_SAMPLE_PASSED},
    {"sampleFailedMarking", IDS_MARKING_SAMPLE_FAILED, IDS_LABEL_SAMPLE_FAILED},
    {"sampleInconclusiveMarking", IDS_MARKING_SAMPLE_INCONCLUSIVE, IDS_LABEL_SAMPLE_INCONCLUSIVE},
};

// A file may hold any precision; beyond 15 decimals there is nothing to show or to compare.
static int UsablePrecision(int precision) {
    return std::clamp(precision, 0, 15);
}

static double Rounded(double value, int precision) {
    return RoundToStep(value, DecimalStep(UsablePrecision(precision)));
}

// Values are shown with the same rounding with which they are compared, so that a report never contradicts its verdict.
static std::string FormatRounded(double value, int precision) {
    return FormatDoubleRounded(value, UsablePrecision(precision));
}

bool TLimitInterval::Contains(double value, int precision) const {
    const double rounded = Rounded(value, precision);
    return Rounded(low, precision) <= rounded && rounded <= Rounded(high, precision);
}

static bool IntervalsOverlap(std::vector<TLimitInterval> intervals) {
    std::ranges::sort(intervals,
                      [](const auto& a, const auto& b) { return a.low != b.low ? a.low < b.low : a.high < b.high; });
    return std::ranges::adjacent_find(intervals, [](const auto& a, const auto& b) { return a.high > b.low; }) !=
           intervals.end();
}

bool TElementLimits::IsValid() const {
    std::vector<TLimitInterval> all = passed;
    all.insert(all.end(), failed.begin(), failed.end());
    return std::ranges::all_of(all, [](const auto& interval) { return interval.low <= interval.high; }) &&
           !IntervalsOverlap(all);
}

TSpecStandard::TSpecStandard() {
    for (size_t i = 0; i < MARKING_COUNT; i++)
        markings[i] = LoadText(MARKINGS[i].text);
}

std::string TSpecStandard::MarkingLabel(size_t marking) {
    return LoadText(MARKINGS[marking].label);
}

std::string TSpecStandard::FormatLimits(const std::vector<TLimitInterval>& intervals) const {
    const double fullScale = GetUnitTable().FullScaleOf(measurementUnit);
    const auto same = [&](double a, double b) { return Rounded(a, precision) == Rounded(b, precision); };
    std::string text;
    for (const TLimitInterval& interval : intervals) {
        const std::string low = FormatRounded(interval.low, precision);
        const std::string high = FormatRounded(interval.high, precision);
        text += text.empty() ? "" : "; ";
        if (same(interval.low, interval.high))
            text += low;
        else if (same(interval.low, 0))
            text += "< " + high;
        else if (fullScale != 0 && same(interval.high, fullScale))
            text += "> " + low;
        else
            text += low + " - " + high;
    }
    return text;
}

static std::optional<TLimitInterval> ParseInterval(std::string_view text, double fullScale) {
    const auto parse = [&](std::string_view number) {
        const std::optional<double> value = ParseDouble(number);
        return value && *value >= 0 && (fullScale == 0 || *value <= fullScale) ? value : std::nullopt;
    };
    const size_t dash = text.find('-');
    std::optional<double> low = 0;
    std::optional<double> high = fullScale;
    if (text.starts_with('<')) {
        high = parse(text.substr(1));
    } else if (text.starts_with('>')) {
        low = fullScale != 0 ? parse(text.substr(1)) : std::nullopt;
    } else if (dash == text.npos) {
        low = high = parse(text);
    } else {
        low = parse(text.substr(0, dash));
        high = parse(text.substr(dash + 1));
    }
    if (!low || !high || *low > *high)
        return std::nullopt;
    return TLimitInterval{*low, *high};
}

std::optional<std::vector<TLimitInterval>> TSpecStandard::ParseLimits(std::string_view text) const {
    const double fullScale = GetUnitTable().FullScaleOf(measurementUnit);
    std::vector<TLimitInterval> intervals;
    for (const std::string& piece : SplitStringList(CompactLimit(text), ";")) {
        if (piece.empty())
            continue;
        const auto interval = ParseInterval(piece, fullScale);
        if (!interval)
            return std::nullopt;
        intervals.push_back(*interval);
    }
    return IntervalsOverlap(intervals) ? std::nullopt : std::optional(std::move(intervals));
}

// Whether all values from `low` to `high` that the precision can tell apart lie in the intervals, some of which may
// touch.
static bool Cover(const std::vector<TLimitInterval>& intervals, double low, double high, int precision) {
    double covered = -std::numeric_limits<double>::infinity();
    for (double next = Rounded(low, precision);; next = covered + DecimalStep(UsablePrecision(precision))) {
        const double before = covered;
        for (const TLimitInterval& interval : intervals)
            if (interval.Contains(next, precision))
                covered = std::max(covered, Rounded(interval.high, precision));
        if (!(covered > before))
            return false;
        if (covered >= Rounded(high, precision))
            return true;
    }
}

static bool Touch(const std::vector<TLimitInterval>& intervals, double low, double high, int precision) {
    return std::ranges::any_of(intervals, [&](const TLimitInterval& interval) {
        return Rounded(interval.low, precision) <= Rounded(high, precision) &&
               Rounded(low, precision) <= Rounded(interval.high, precision);
    });
}

TSampleCompliance TSpecStandard::EvaluateSample(const std::vector<TMeasuredConcentration>& measured) const {
    TSampleCompliance result;
    for (const TElementLimits& limits : elementLimits) {
        const TMeasuredConcentration* found = FindBy(measured, &TMeasuredConcentration::number, limits.number);
        TMeasuredConcentration value =
            found ? *found : TMeasuredConcentration{.number = limits.number, .isMeasured = false};
        // What is too small for the decimals counts as not found.
        if (const double smallest = DecimalStep(UsablePrecision(precision)); value.concentration < smallest) {
            value.uncertainty = std::max(value.uncertainty, smallest);
            value.hasUncertainty = true;
        }
        const double low = value.Lowest();
        const double high = value.Highest();
        ELimitVerdict verdict = ELimitVerdict::Inconclusive;
        if (value.isMeasured && Cover(limits.passed, low, high, precision))
            verdict = ELimitVerdict::Passed;
        else if (value.isMeasured && !Touch(limits.passed, low, high, precision) &&
                 Cover(limits.failed, low, high, precision))
            verdict = ELimitVerdict::Failed;
        result.elements.push_back({limits, value, verdict});
    }
    for (const ELimitVerdict worst : {ELimitVerdict::Inconclusive, ELimitVerdict::Failed})
        if (FindBy(result.elements, &TElementCompliance::verdict, worst))
            result.verdict = worst;
    return result;
}

TComplianceTable TSpecStandard::BuildComplianceTable(const TSampleCompliance& compliance,
                                                     const std::function<std::string(int32_t)>& elementLabel) const {
    const TUnit* known = GetUnitTable().FindUnit(measurementUnit);
    const std::string unit = known ? known->Separator() + known->title : " " + measurementUnit;
    TComplianceTable table;
    table.sampleMarking = GetSampleMarking(compliance.verdict);
    for (const auto& [limits, measured, verdict] : compliance.elements) {
        TComplianceRow row;
        row.number = std::to_string(measured.number);
        row.element = elementLabel(measured.number);
        if (!measured.isMeasured) {
            row.value = LoadText(IDS_NOT_MEASURED);
        } else if (!measured.IsSure()) {
            row.concentration = "< " + FormatRounded(measured.uncertainty, precision);
            row.value = row.concentration + unit;
        } else {
            row.concentration = FormatRounded(measured.concentration, precision);
            if (measured.hasUncertainty)
                row.uncertainty = FormatRounded(measured.uncertainty, precision);
            row.value =
                row.concentration + (measured.hasUncertainty ? LoadText(IDS_PLUS_MINUS) + row.uncertainty : "") + unit;
        }
        row.passedLimits = FormatLimits(limits.passed);
        row.marking = GetElementMarking(verdict);
        table.rows.push_back(row);
    }
    return table;
}

static std::string Numbered(const char* key, size_t index) {
    return key + std::to_string(index);
}

void TSpecStandard::WriteToStore(CPropertyStore& store) const {
    store.SetString(PROPERTIES, "title", title);
    store.SetString(PROPERTIES, "measurementUnit", measurementUnit);
    store.SetInt(PROPERTIES, "precision", precision);
    for (size_t i = 0; i < MARKING_COUNT; i++)
        store.SetString(PROPERTIES, MARKINGS[i].key, markings[i]);
    for (size_t i = 0; i < elementLimits.size(); i++) {
        store.SetInt(ELEMENTS, Numbered("atomic", i), elementLimits[i].number);
        store.SetString(ELEMENTS, Numbered("passedIntervals", i), FormatLimits(elementLimits[i].passed));
        store.SetString(ELEMENTS, Numbered("failedIntervals", i), FormatLimits(elementLimits[i].failed));
    }
}

std::optional<TSpecStandard> TSpecStandard::ReadFromStore(const CPropertyStore& store) {
    TSpecStandard standard;
    standard.title = store.GetString(PROPERTIES, "title");
    if (standard.title.empty())
        return std::nullopt;
    standard.measurementUnit = store.GetString(PROPERTIES, "measurementUnit", standard.measurementUnit);
    standard.precision = store.GetInt(PROPERTIES, "precision", standard.precision);
    for (size_t i = 0; i < MARKING_COUNT; i++)
        standard.markings[i] = store.GetString(PROPERTIES, MARKINGS[i].key, standard.markings[i]);

    for (size_t i = 0;; i++) {
        const int32_t number = store.GetInt(ELEMENTS, Numbered("atomic", i), 0);
        if (number < 1)
            return standard;
        const auto passed = standard.ParseLimits(store.GetString(ELEMENTS, Numbered("passedIntervals", i)));
        const auto failed = standard.ParseLimits(store.GetString(ELEMENTS, Numbered("failedIntervals", i)));
        if (!passed || !failed || number > ELEMENT_COUNT)
            continue;
        if (const TElementLimits limits{number, *passed, *failed}; limits.IsValid())
            standard.elementLimits.push_back(limits);
    }
}

TStatus WriteStandardFile(const std::filesystem::path& path, const TSpecStandard& standard) {
    CPropertyStore store;
    standard.WriteToStore(store);
    CByteWriter file;
    ExchangePropertyBlock(file, SIGNATURE, store);
    return ReplaceWholeFile(path, file.Written());
}

TResult<TSpecStandard> ReadStandardFile(const std::filesystem::path& path) {
    const TResult<std::string> content = ReadWholeFile(path);
    if (!content)
        return content.Error();
    CByteReader file(*content);
    CPropertyStore store;
    ExchangePropertyBlock(file, SIGNATURE, store);
    if (file.IsGood())
        if (std::optional<TSpecStandard> standard = TSpecStandard::ReadFromStore(store))
            return *std::move(standard);
    return TError{ERROR_DAMAGED, LoadText(IDS_SPEC_STANDARD_DAMAGED)};
}
