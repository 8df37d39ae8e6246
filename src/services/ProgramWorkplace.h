#pragma once

#include "products/Workplace.h"
#include "services/AccessRights.h"

#include <functional>

// The running program's launch mode and the profile of its instrument.
class CProgramWorkplace : public CWorkplace {
  public:
    using TDatabaseChoice = std::function<std::optional<std::filesystem::path>(const std::string& product,
                                                                               const std::filesystem::path& unusable)>;

    // Begins with the default profile of the data folder.
    CProgramWorkplace(ELaunchMode mode, CAccessRights& rights, TDatabaseChoice chooseDatabase)
        : m_mode(mode), m_profile(LoadDefaultProfile()), m_rights(rights), m_chooseDatabase(std::move(chooseDatabase)) {
    }

    ELaunchMode GetLaunchMode() const override { return m_mode; }

    // The profile keeps its address. Whoever replaces it emits CChanges::Profile.
    const THardwareProfile& GetCurrentProfile() const override { return m_profile; }
    void SetCurrentProfile(THardwareProfile profile) { m_profile = std::move(profile); }

    std::optional<std::filesystem::path> ChooseDatabase(const std::string& product,
                                                        const std::filesystem::path& unusable) override {
        return m_chooseDatabase ? m_chooseDatabase(product, unusable) : std::nullopt;
    }
    bool MayChangeReferenceData() override { return m_rights.CheckXrayDbRight(); }

  private:
    ELaunchMode m_mode;
    THardwareProfile m_profile;
    CAccessRights& m_rights;
    TDatabaseChoice m_chooseDatabase;
};
