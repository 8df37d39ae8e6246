#pragma once

#include "profile/HardwareProfile.h"

#include <filesystem>

enum class ELaunchMode { Home, Normal, Operator }; // Home is the maker's own

// What products need to know of the program around them. The application implements it, and tests.
class CWorkplace {
  public:
    virtual ~CWorkplace() = default;

    // The connected instrument's, else the default one.
    virtual const THardwareProfile& GetCurrentProfile() const = 0;
    virtual ELaunchMode GetLaunchMode() const = 0;
    // The folder that holds "Products", "DB" and "DefaultProfile".
    virtual const std::filesystem::path& GetDataRoot() const = 0;
};
