#pragma once

#include "common/PropertyStore.h"
#include "products/SettingsTable.h"
#include "products/StandardSample.h"
#include "products/Workplace.h"
#include "results/UserFields.h"
#include "xraydata/ElementSelection.h"

#include <memory>
#include <optional>
#include <string>
#include <string_view>

// All settings of a product, with its user fields and its own copy of an instrument's profile. Every setting has a
// value at any time: the stored one when it is usable, else the default of the table or of the instrument.
class CProductSettings {
  public:
    // Starts without stored values, so that every setting has its default.
    explicit CProductSettings(const CWorkplace& workplace) : m_workplace(&workplace) {}

    bool GetFlag(ESetting setting, ECondition condition = ECondition::Main) const;
    int32_t GetInt(ESetting setting, ECondition condition = ECondition::Main) const;
    double GetReal(ESetting setting, ECondition condition = ECondition::Main) const;
    std::string GetText(ESetting setting, ECondition condition = ECondition::Main) const;
    TElementList GetElements(ESetting setting, ECondition condition = ECondition::Main) const;
    std::optional<std::string> GetBinary(ESetting setting, ECondition condition = ECondition::Main) const;
    // For the integer settings whose comment names an enumeration.
    template<class TEnum>
    TEnum GetEnum(ESetting setting, ECondition condition = ECondition::Main) const {
        return static_cast<TEnum>(GetInt(setting, condition));
    }

    void SetFlag(ESetting setting, bool value, ECondition condition = ECondition::Main);
    void SetInt(ESetting setting, int32_t value, ECondition condition = ECondition::Main);
    void SetReal(ESetting setting, double value, ECondition condition = ECondition::Main);
    void SetText(ESetting setting, std::string_view value, ECondition condition = ECondition::Main);
    void SetElements(ESetting setting, const TElementList& value, ECondition condition = ECondition::Main);
    void SetBinary(ESetting setting, std::string_view value, ECondition condition = ECondition::Main);
    template<class TEnum>
    void SetEnum(ESetting setting, TEnum value, ECondition condition = ECondition::Main) {
        SetInt(setting, static_cast<int32_t>(value), condition);
    }
    void Delete(ESetting setting, ECondition condition = ECondition::Main);

    // Stores a value only where the setting reads differently until then. Else it keeps its stored form: all its
    // digits, or the absence that stands for the instrument's default.
    void Update(ESetting setting, bool value, ECondition condition = ECondition::Main);
    void Update(ESetting setting, int32_t value, ECondition condition = ECondition::Main);
    void Update(ESetting setting, double value, ECondition condition = ECondition::Main);
    void Update(ESetting setting, const std::string& value, ECondition condition = ECondition::Main);
    void Update(ESetting setting, const TElementList& value, ECondition condition = ECondition::Main);

    // What other modules keep under names of their own.
    const CPropertyStore& Store() const { return m_store; }
    CPropertyStore& Store() { return m_store; }

    TUserFields GetUserFields() const { return LoadUserFieldsFromProfile(m_store); }
    void SetUserFields(const TUserFields& fields) { SaveUserFieldsToProfile(fields, m_store); }

    // The instrument that the product measures with: its own copy, else the workplace's. The copy may be missing.
    const THardwareProfile& GetProfile() const;
    const THardwareProfile* GetOwnProfile() const { return m_ownProfile.get(); }
    void SetOwnProfile(const THardwareProfile* profile);
    void EnableFullArtefactsAndPreciseComputing();

    // Adds the stored values of another product's settings; those of the same name are replaced.
    void Merge(const CPropertyStore& other);

    const CWorkplace& Workplace() const { return *m_workplace; }

  private:
    double GetDefault(const TSetting& row, ECondition condition) const;
    void TakeStoredProfile();

    const CWorkplace* m_workplace;
    CPropertyStore m_store;
    std::shared_ptr<const THardwareProfile> m_ownProfile; // as it stands in the store
};
