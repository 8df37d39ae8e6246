#include "options/SettingsUpdate.h"

#include <cmath>

bool NearlyEqual(double a, double b, double tolerance) {
    return !(std::abs(a - b) > tolerance);
}

void CSettingsUpdate::Flag(ESetting setting, bool value) {
    if (value != m_settings.GetFlag(setting, m_condition))
        Int(setting, value);
}

void CSettingsUpdate::Int(ESetting setting, int32_t value) {
    if (value == m_settings.GetInt(setting, m_condition))
        return;
    m_settings.SetInt(setting, value, m_condition);
    m_hasChanged = true;
}

void CSettingsUpdate::Real(ESetting setting, double value, double tolerance) {
    const double former = m_settings.GetReal(setting, m_condition);
    if (NearlyEqual(value, former, tolerance))
        return;
    m_settings.SetReal(setting, value, m_condition);
    m_hasChanged |= m_settings.GetReal(setting, m_condition) != former;
}

void CSettingsUpdate::Text(ESetting setting, std::string_view value) {
    if (value == m_settings.GetText(setting, m_condition))
        return;
    m_settings.SetText(setting, value, m_condition);
    m_hasChanged = true;
}
