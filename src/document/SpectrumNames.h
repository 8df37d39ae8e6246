#pragma once

#include <filesystem>

// The names of spectrum files say of which kind they are, in any letter case.

// ".wyv", or ".wyl" for a spectrum of light elements.
const char* SpectrumExtension(bool isLight);
bool HasSpectrumExtension(const std::filesystem::path& path, bool isLight);

// Only three letters behind a dot count as an extension: the sample "Ring 18.5" has none.
bool HasFileExtension(const std::filesystem::path& path);
// In place of the name's extension, or behind a name without one.
std::filesystem::path WithExtension(std::filesystem::path path, const std::string& extension);

// The name, or the first of "name (2)", "name (3)"... that no spectrum of either kind has in the folder, in any letter
// case.
std::string FreeSpectrumName(const std::filesystem::path& folder, const std::string& name);
