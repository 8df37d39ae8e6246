#pragma once

#include "common/PropertyStore.h"
#include "platform/Result.h"
#include "results/Concentrations.h"

#include <array>
#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Specification standards: which concentrations let a sample pass, and which let it fail. Values are in the standard's
// unit, and compared as they are shown: rounded to its precision.

// Both ends belong to it.
struct TLimitInterval {
    double low = 0;
    double high = 0;
    bool operator==(const TLimitInterval&) const = default;

    bool Contains(double value, int precision) const;
};

struct TElementLimits {
    int32_t number = 0;
    std::vector<TLimitInterval> passed;
    std::vector<TLimitInterval> failed;
    bool operator==(const TElementLimits&) const = default;

    // All intervals are in order and none overlap; they may touch.
    bool IsValid() const;
};

// The verdict on an element or a sample.
enum class ELimitVerdict { Passed, Failed, Inconclusive };

struct TElementCompliance {
    TElementLimits limits;
    TMeasuredConcentration measured;
    ELimitVerdict verdict = ELimitVerdict::Inconclusive;
};

struct TSampleCompliance {
    std::vector<TElementCompliance> elements;
    ELimitVerdict verdict = ELimitVerdict::Passed;
};

// What a report shows of one element.
struct TComplianceRow {
    std::string number;
    std::string element;
    std::string concentration;
    std::string uncertainty;
    std::string value; // with uncertainty and unit
    std::string passedLimits;
    std::string marking;
};

struct TComplianceTable {
    std::vector<TComplianceRow> rows;
    std::string sampleMarking;
};

struct TSpecStandard {
    // The words for each verdict on an element, then for each on the sample.
    static constexpr size_t MARKING_COUNT = 6;

    // Empty, with the usual markings.
    TSpecStandard();
    bool operator==(const TSpecStandard&) const = default;

    std::string title;
    std::string measurementUnit = "%";
    int32_t precision = 3; // decimals
    std::array<std::string, MARKING_COUNT> markings;
    std::vector<TElementLimits> elementLimits;

    static std::string MarkingLabel(size_t marking);
    const std::string& GetElementMarking(ELimitVerdict verdict) const { return markings[static_cast<size_t>(verdict)]; }
    const std::string& GetSampleMarking(ELimitVerdict verdict) const {
        return markings[MARKING_COUNT / 2 + static_cast<size_t>(verdict)];
    }

    // Limits as users write them: "< 5.000; 7.000 - 8.000". ">" needs a unit in which the whole sample has a value.
    std::string FormatLimits(const std::vector<TLimitInterval>& intervals) const;
    std::optional<std::vector<TLimitInterval>> ParseLimits(std::string_view text) const;

    // Concentrations in the standard's unit. Where a content is not sure, the verdict must hold for all that it may be;
    // else, and for an element that is missing, it is inconclusive.
    TSampleCompliance EvaluateSample(const std::vector<TMeasuredConcentration>& measured) const;
    TComplianceTable BuildComplianceTable(const TSampleCompliance& compliance,
                                          const std::function<std::string(int32_t)>& elementLabel) const;

    void WriteToStore(CPropertyStore& store) const;
    // None without a title. Elements whose limits make no sense are left out.
    static std::optional<TSpecStandard> ReadFromStore(const CPropertyStore& store);
};

TStatus WriteStandardFile(const std::filesystem::path& path, const TSpecStandard& standard);
TResult<TSpecStandard> ReadStandardFile(const std::filesystem::path& path);
