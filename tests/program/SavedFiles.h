#pragma once

#include <filesystem>
#include <vector>

class CWorkstation;

// All below the working folder, which is the user's home, and then all among the data, each sorted.
std::vector<std::filesystem::path> UserFiles();
bool IsSpectrumFile(const std::filesystem::path& file);

// Reads every spectrum, product, specification standard, database and log that is there, and the settings. One that
// cannot be read fails the test. The program must be running.
void ExpectSavedFilesReadable(CWorkstation& station);
