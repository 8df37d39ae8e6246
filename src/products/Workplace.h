#pragma once

#include "profile/HardwareProfile.h"

#include <filesystem>
#include <string>

enum class ELaunchMode { Home, Normal, Operator }; // Home is the maker's own

// What products need of the program around them. The application implements it, and tests.
class CWorkplace {
  public:
    virtual ~CWorkplace() = default;

    // The connected instrument's, else the default one.
    virtual const THardwareProfile& GetCurrentProfile() const = 0;
    virtual ELaunchMode GetLaunchMode() const = 0;
    // Lets the user choose another reference database for a product whose own cannot be used. What is given back can
    // be: the choice, or the old one after it was mended.
    virtual std::filesystem::path ChooseDatabase(const std::string& product, const std::filesystem::path& unusable) = 0;
};
