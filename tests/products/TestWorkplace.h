#pragma once

#include "products/Workplace.h"

// A user who always chooses the same reference database.
class CTestWorkplace : public CPlainWorkplace {
  public:
    std::filesystem::path chosenDatabase;
    std::function<void()> beforeChoice = [] {};
    std::vector<std::string> askedFor; // products

    std::optional<std::filesystem::path> ChooseDatabase(const std::string& product,
                                                        const std::filesystem::path&) override {
        askedFor.push_back(product);
        beforeChoice();
        return chosenDatabase;
    }
};
