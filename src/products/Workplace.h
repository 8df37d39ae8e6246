#pragma once

#include "profile/DefaultInstrument.h"

#include <filesystem>
#include <optional>
#include <string>

enum class ELaunchMode { Home, Normal, Operator }; // Home is the manufacturer's service mode

// What products need of the program around them. The application implements it, and tests.
class CWorkplace {
  public:
    virtual ~CWorkplace() = default;

    // The connected instrument's, else the default one.
    virtual const THardwareProfile& GetCurrentProfile() const = 0;
    virtual ELaunchMode GetLaunchMode() const = 0;
    // Lets the user choose another reference database for a product whose own cannot be used. The result is a usable
    // database: the chosen one, or the old one after it was mended. Gives none when the user gives up, or may not
    // change products.
    virtual std::optional<std::filesystem::path> ChooseDatabase(const std::string& product,
                                                                const std::filesystem::path& unusable) = 0;
    // May ask for a password.
    virtual bool MayChangeReferenceData() = 0;
};

// For programs without windows: the default instrument, and nobody to ask.
class CPlainWorkplace : public CWorkplace {
  public:
    THardwareProfile profile = MakeDefaultInstrument();
    bool mayChangeReferenceData = true;

    const THardwareProfile& GetCurrentProfile() const override { return profile; }
    ELaunchMode GetLaunchMode() const override { return ELaunchMode::Normal; }
    std::optional<std::filesystem::path> ChooseDatabase(const std::string&, const std::filesystem::path&) override {
        return std::nullopt;
    }
    bool MayChangeReferenceData() override { return mayChangeReferenceData; }
};
