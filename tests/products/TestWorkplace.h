#pragma once

#include "products/Workplace.h"
#include "profile/DefaultInstrument.h"

// A workplace with the default instrument.
class CTestWorkplace : public CWorkplace {
  public:
    THardwareProfile profile = MakeDefaultInstrument();
    std::filesystem::path chosenDatabase; // by the user, whenever one is asked for
    std::vector<std::string> askedFor;    // products

    const THardwareProfile& GetCurrentProfile() const override { return profile; }
    ELaunchMode GetLaunchMode() const override { return ELaunchMode::Normal; }
    std::filesystem::path ChooseDatabase(const std::string& product, const std::filesystem::path&) override {
        askedFor.push_back(product);
        return chosenDatabase;
    }
};
