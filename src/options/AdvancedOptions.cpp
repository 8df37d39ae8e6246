#include "options/AdvancedOptions.h"

#include "common/FindBy.h"
#include "common/Numbers.h"
#include "options/AcidEtchTable.h"
#include "options/Ids.h"
#include "platform/Resources.h"

static constexpr double AUTOMATIC_FRACTION = -1;

namespace {

enum class ERow { Heading, Flag, InverseFlag, Real, Percent, Elements, Spurious, Fraction, Pressure, AcidEtch };

struct TRow {
    int id;
    ERow kind = ERow::Heading;
    ESetting setting = ESetting::Count;
    bool isMakers = false;
    int emptyText = IDS_PROPERTY_NO; // stands for a list without entries
    ECondition condition = ECondition::Main;
};

} // namespace

static constexpr bool FOR_ALL = false;
static constexpr bool FOR_MAKER = true;

static constexpr TRow ROWS[] = {
    {IDS_ROW_PEAK_SEARCH},
    {IDS_ROW_MIN_PEAK_INTENSITY, ERow::Real, ESetting::MinimalPeakIntensity},
    {IDS_ROW_PEAK_VS_BACKGROUND, ERow::Real, ESetting::PeakVsBackground},
    {IDS_ROW_MAX_PEAK_UNFIT, ERow::Percent, ESetting::MaximalPeakUnfit},
    {IDS_ROW_PEAK_BETA_REMOVE, ERow::Percent, ESetting::PeakBetaRemove},
    {IDS_ROW_FULL_ARTEFACTS, ERow::Flag, ESetting::FullArtefacts, FOR_MAKER},
    {IDS_ROW_PRECISE_COMPUTING, ERow::Flag, ESetting::PreciseComputing, FOR_MAKER},
    {IDS_ROW_SPURIOUS_INTENSITIES, ERow::Spurious},
    {IDS_ROW_MIN_LINK_INTENSITY, ERow::Percent, ESetting::MinLinkIntensity},

    {IDS_ROW_AUTOMATIC_ANALYSIS},
    {IDS_ROW_AUTOMATIC_ELEMENTS, ERow::Elements, ESetting::AutoFpaSelection, FOR_ALL, IDS_PROPERTY_DEFAULT_LIST},

    {IDS_ROW_ENERGY_SCALE},
    {IDS_ROW_ADJUST_CALIBRATION, ERow::Flag, ESetting::AdjustCalibration},
    {IDS_ROW_ADJUSTING_ELEMENTS, ERow::Elements, ESetting::CalAdjSel, FOR_ALL, IDS_PROPERTY_AUTOMATIC},
    {IDS_ROW_LIGHT_ADJUSTING_ELEMENTS, ERow::Elements, ESetting::CalAdjSel, FOR_ALL, IDS_PROPERTY_AUTOMATIC,
     ECondition::Light},

    {IDS_ROW_ESCAPE_ZONE},
    {IDS_ROW_ESCAPE_ZONE_ON, ERow::Flag, ESetting::DirectEscapeZone},
    {IDS_ROW_ESCAPE_ZONE_START, ERow::Real, ESetting::DirectEscapeZoneStart},
    {IDS_ROW_ESCAPE_ZONE_END, ERow::Real, ESetting::DirectEscapeZoneEnd},

    {IDS_ROW_LIGHT_ELEMENTS},
    {IDS_ROW_LE_MIN_FRACTION, ERow::Fraction, ESetting::LeMinFraction},

    {IDS_ROW_ASSOCIATIONS},
    {IDS_ROW_ASSOC_INVOLVE, ERow::Flag, ESetting::AssocInvolve},
    {IDS_ROW_ASSOC_ADD_TO_MASTER, ERow::Flag, ESetting::AssocAddToMaster},
    {IDS_ROW_ASSOC_EXCEPTIONS, ERow::Elements, ESetting::AssocAddToMasterExceptions},

    {IDS_ROW_PRECIOUS_METALS},
    {IDS_ROW_PLATING_DETECT, ERow::Flag, ESetting::PlatingDetect},
    {IDS_ROW_PLATING_MIN_INTENSITY, ERow::Real, ESetting::PlatingMinInt},
    {IDS_ROW_PLATING_VERY_POSSIBLE, ERow::Real, ESetting::PlatingVeryPossible},
    {IDS_ROW_PLATING_POSSIBLE, ERow::Real, ESetting::PlatingPossible},
    {IDS_ROW_ACID_ETCH, ERow::AcidEtch},

    {.id = IDS_ROW_BAROMETRIC, .isMakers = true},
    {IDS_ROW_BARO_APPLY, ERow::Flag, ESetting::BaroApply, FOR_MAKER},
    {IDS_ROW_BARO_PRESSURE, ERow::Pressure, ESetting::BaroPressure, FOR_MAKER},
    {IDS_ROW_BARO_UPLOAD, ERow::InverseFlag, ESetting::BaroDontUploadPressure, FOR_MAKER},
};

using TContent = TPropertyValue::TContent;
using TOptionalReal = std::optional<double>;

static TPropertyValue YesOrNo(bool flag) {
    return TPropertyValue(flag, {{0, LoadText(IDS_PROPERTY_NO)}, {1, LoadText(IDS_PROPERTY_YES)}});
}

// Shows the number of its entries.
template<class TList>
static TPropertyValue ListValue(TList list, int emptyText) {
    const auto format = [emptyText](const TContent& content) {
        const size_t count = std::get<TList>(content).size();
        return count > 0 ? SafeFormat(LoadText(IDS_PROPERTY_ENTRIES), count) : LoadText(emptyText);
    };
    return {std::move(list), format, nullptr};
}

// Without a number it is automatic.
static TPropertyValue FractionValue(double stored) {
    const auto recordOf = [](double fraction) { return fraction >= 0 ? TOptionalReal(fraction) : std::nullopt; };
    const auto format = [](const TContent& content) {
        return LeMinFractionToText(std::get<TOptionalReal>(content).value_or(AUTOMATIC_FRACTION),
                                   LoadText(IDS_PROPERTY_AUTOMATIC));
    };
    const auto parse = [recordOf](std::string_view text) -> std::optional<TContent> {
        if (const TOptionalReal fraction = LeMinFractionFromText(text, LoadText(IDS_PROPERTY_AUTOMATIC)))
            return TContent(recordOf(*fraction));
        return std::nullopt;
    };
    return {recordOf(stored), format, parse};
}

static TPropertyValue PressureValue(TOptionalReal stored) {
    const auto format = [](const TContent& content) {
        const TOptionalReal pressure = std::get<TOptionalReal>(content);
        return pressure ? FormatDoubleTrimmed(*pressure) : std::string();
    };
    const auto parse = [](std::string_view text) -> std::optional<TContent> {
        if (const TOptionalReal pressure = ParseDouble(text); pressure || text.empty())
            return TContent(pressure);
        return std::nullopt;
    };
    return {stored, format, parse};
}

static TPropertyValue ReadRow(const CProductSettings& settings, const TRow& row) {
    switch (row.kind) {
    case ERow::Heading:
        break;
    case ERow::Flag:
        return YesOrNo(settings.GetFlag(row.setting));
    case ERow::InverseFlag:
        return YesOrNo(!settings.GetFlag(row.setting));
    case ERow::Real:
        return TPropertyValue(settings.GetReal(row.setting));
    case ERow::Percent:
        return TPropertyValue(settings.GetReal(row.setting) * 100);
    case ERow::Elements:
        return ListValue(settings.GetElements(row.setting, row.condition), row.emptyText);
    case ERow::Spurious:
        return ListValue(ReadSpuriousIntensities(settings), row.emptyText);
    case ERow::Fraction:
        return FractionValue(settings.GetReal(row.setting));
    case ERow::Pressure:
        return PressureValue(ReadSettings<TBaroCorrection>(settings).Pressure);
    case ERow::AcidEtch:
        return ListValue(DefinedCorrections(ReadSettings<TAcidEtchCorrections>(settings)), row.emptyText);
    }
    return {};
}

static void WriteRow(CProductSettings& settings, const TRow& row, const TPropertyValue& value) {
    switch (row.kind) {
    case ERow::Heading:
        return;
    case ERow::Flag:
        return settings.Update(row.setting, *value.As<bool>());
    case ERow::InverseFlag:
        return settings.Update(row.setting, !*value.As<bool>());
    case ERow::Real:
        return settings.Update(row.setting, *value.As<double>());
    case ERow::Percent:
        return settings.Update(row.setting, *value.As<double>() / 100);
    case ERow::Elements:
        return settings.Update(row.setting, *value.As<TElementList>(), row.condition);
    case ERow::Spurious:
        return WriteSpuriousIntensities(settings, *value.As<std::vector<TElementValue>>());
    case ERow::Fraction:
        return settings.Update(row.setting, value.As<TOptionalReal>()->value_or(AUTOMATIC_FRACTION));
    case ERow::Pressure: {
        auto correction = ReadSettings<TBaroCorrection>(settings);
        correction.Pressure = *value.As<TOptionalReal>();
        return WriteSettings(settings, correction);
    }
    case ERow::AcidEtch:
        return WriteSettings(settings, *value.As<TAcidEtchCorrections>());
    }
}

TPropertyItems BuildAdvPeakSearchItems(const CProductSettings& settings) {
    const bool isMakersMode = settings.Workplace().GetLaunchMode() == ELaunchMode::Home;
    TPropertyItems items;
    for (const TRow& row : ROWS)
        if (isMakersMode || !row.isMakers)
            items.push_back({row.id, LoadText(row.id), ReadRow(settings, row)});
    return items;
}

void ApplyAdvPeakSearchItems(CProductSettings& settings, const TPropertyItems& items) {
    for (const TRow& row : ROWS)
        if (const TPropertyItem* item = FindBy(items, &TPropertyItem::id, row.id);
            item && !item->value.Equals(ReadRow(settings, row)))
            WriteRow(settings, row, item->value);
}

std::span<const int> GetDefaultRefreshSettingIds() {
    static constexpr int IDS[] = {IDS_ROW_FULL_ARTEFACTS, IDS_ROW_PRECISE_COMPUTING};
    return IDS;
}
