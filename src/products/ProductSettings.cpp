#include "products/ProductSettings.h"

#include "common/Numbers.h"
#include "platform/Text.h"
#include "profile/ProfileAccess.h"

#include <algorithm>
#include <cassert>
#include <cmath>

static constexpr const char* PROFILE = "Profile";

static std::string KeyOf(const TSetting& row, ECondition condition) {
    const std::string key = row.key;
    if (condition == ECondition::Main)
        return key;
    switch (row.lightKey) {
    case ELightKey::Same:
        return key;
    case ELightKey::Suffix:
        return key + " Light";
    case ELightKey::Prefix:
        return "Light" + key;
    case ELightKey::Letter:
        return key + "L";
    }
    return key;
}

static std::string RealText(double value, const TRealFormat& format) {
    if (format.form == TRealFormat::Trimmed)
        return FormatDoubleTrimmed(value, format.decimals);
    return SafeFormat(format.form == TRealFormat::Fixed ? "%.*f" : "%.*E", format.decimals, value);
}

double CProductSettings::GetDefault(const TSetting& row, ECondition condition) const {
    if (!row.otherwise.ofInstrument)
        return row.otherwise.number;
    return GetProfileLimit(GetProfile(), (*row.otherwise.ofInstrument)[static_cast<size_t>(condition)]);
}

bool CProductSettings::GetFlag(ESetting setting, ECondition condition) const {
    return GetInt(setting, condition) != 0;
}

int32_t CProductSettings::GetInt(ESetting setting, ECondition condition) const {
    // Where one changer holds both, the collimator is the one in the filter's place, whatever is stored.
    if (setting == ESetting::Collimator && IsFilteringCollimatorChanger(GetProfile()))
        return GetInt(ESetting::Filter, condition);
    const TSetting& row = GetSettingRow(setting);
    assert(row.kind <= ESettingKind::Integer);
    const std::optional<int32_t> value = ParseInt(m_store.GetString(row.section, KeyOf(row, condition)));
    if (value && row.limits.lowest <= *value && *value <= row.limits.highest)
        return *value;
    return RoundToNearestInt(GetDefault(row, condition));
}

double CProductSettings::GetReal(ESetting setting, ECondition condition) const {
    const TSetting& row = GetSettingRow(setting);
    assert(ESettingKind::Real <= row.kind && row.kind <= ESettingKind::ClampedReal);
    const std::string key = KeyOf(row, condition);
    if (!m_store.HasValue(row.section, key))
        return GetDefault(row, condition);
    const std::string text = m_store.GetString(row.section, key);
    if (row.kind == ESettingKind::Real)
        return ParseDouble(text).value_or(row.otherwise.number);
    const double value = LeadingNumber(text);
    if (row.kind == ESettingKind::ClampedReal)
        return std::clamp(value, row.limits.lowest, row.limits.highest);
    return row.limits.lowest <= value && value <= row.limits.highest ? value : GetDefault(row, condition);
}

std::string CProductSettings::GetText(ESetting setting, ECondition condition) const {
    const TSetting& row = GetSettingRow(setting);
    return m_store.GetString(row.section, KeyOf(row, condition), row.otherwise.text);
}

TElementList CProductSettings::GetElements(ESetting setting, ECondition condition) const {
    return ParseElementList(GetText(setting, condition)).value_or(TElementList());
}

std::optional<std::string> CProductSettings::GetBinary(ESetting setting, ECondition condition) const {
    const TSetting& row = GetSettingRow(setting);
    return m_store.GetBinary(row.section, KeyOf(row, condition));
}

void CProductSettings::SetFlag(ESetting setting, bool value, ECondition condition) {
    SetInt(setting, value, condition);
}

void CProductSettings::SetInt(ESetting setting, int32_t value, ECondition condition) {
    SetText(setting, std::to_string(value), condition);
}

void CProductSettings::SetReal(ESetting setting, double value, ECondition condition) {
    SetText(setting, RealText(value, GetSettingRow(setting).format), condition);
}

void CProductSettings::SetText(ESetting setting, std::string_view value, ECondition condition) {
    const TSetting& row = GetSettingRow(setting);
    m_store.SetString(row.section, KeyOf(row, condition), value);
}

void CProductSettings::SetElements(ESetting setting, const TElementList& value, ECondition condition) {
    SetText(setting, FormatElementList(value), condition);
}

void CProductSettings::SetBinary(ESetting setting, std::string_view value, ECondition condition) {
    const TSetting& row = GetSettingRow(setting);
    m_store.SetBinary(row.section, KeyOf(row, condition), value);
}

void CProductSettings::Delete(ESetting setting, ECondition condition) {
    const TSetting& row = GetSettingRow(setting);
    m_store.DeleteValue(row.section, KeyOf(row, condition));
}

void CProductSettings::Update(ESetting setting, bool value, ECondition condition) {
    if (value != GetFlag(setting, condition))
        SetFlag(setting, value, condition);
}

void CProductSettings::Update(ESetting setting, int32_t value, ECondition condition) {
    if (value != GetInt(setting, condition))
        SetInt(setting, value, condition);
}

void CProductSettings::Update(ESetting setting, double value, ECondition condition) {
    static constexpr double SAME = 1e-12; // what converting between units may change
    const double former = GetReal(setting, condition);
    const double stored = LeadingNumber(RealText(value, GetSettingRow(setting).format));
    if (std::abs(value - former) > SAME * std::abs(former) && stored != former)
        SetReal(setting, value, condition);
}

void CProductSettings::Update(ESetting setting, const std::string& value, ECondition condition) {
    if (value != GetText(setting, condition))
        SetText(setting, value, condition);
}

void CProductSettings::Update(ESetting setting, const TElementList& value, ECondition condition) {
    if (value != GetElements(setting, condition))
        SetElements(setting, value, condition);
}

const THardwareProfile& CProductSettings::GetProfile() const {
    return m_ownProfile ? *m_ownProfile : m_workplace->GetCurrentProfile();
}

void CProductSettings::SetOwnProfile(const THardwareProfile* profile) {
    if (profile)
        m_store.SetBinary(PROFILE, PROFILE, PackHardwareProfile(*profile));
    else
        m_store.DeleteValue(PROFILE, PROFILE);
    TakeStoredProfile();
}

void CProductSettings::EnableFullArtefactsAndPreciseComputing() {
    SetFlag(ESetting::FullArtefacts, true);
    SetFlag(ESetting::PreciseComputing, true);
}

void CProductSettings::Merge(const CPropertyStore& other) {
    m_store.Merge(other);
    TakeStoredProfile();
}

void CProductSettings::TakeStoredProfile() {
    const std::optional<std::string> packed = m_store.GetBinary(PROFILE, PROFILE);
    const std::optional<THardwareProfile> profile = packed ? UnpackHardwareProfile(*packed) : std::nullopt;
    m_ownProfile = profile ? std::make_shared<const THardwareProfile>(*profile) : nullptr;
}
