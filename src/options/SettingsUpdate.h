#pragma once

#include "products/ProductSettings.h"

// True unless the two differ by more than the tolerance.
bool NearlyEqual(double a, double b, double tolerance);

// Writes those values of one condition that differ from what the settings give. The others keep their stored form: all
// their digits, or the absence that stands for the instrument's default.
class CSettingsUpdate {
  public:
    explicit CSettingsUpdate(CProductSettings& settings, ECondition condition = ECondition::Main)
        : m_settings(settings), m_condition(condition) {}

    void Flag(ESetting setting, bool value);
    void Int(ESetting setting, int32_t value);
    void Real(ESetting setting, double value, double tolerance = 0);
    void Text(ESetting setting, std::string_view value);

    // Whether some setting reads differently now. A difference that its stored digits cannot hold is none.
    bool HasChanged() const { return m_hasChanged; }

  private:
    CProductSettings& m_settings;
    ECondition m_condition;
    bool m_hasChanged = false;
};
