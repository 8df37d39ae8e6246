#pragma once

#include "platform/Settings.h"

#include <filesystem>
#include <map>
#include <set>
#include <string>

// What becomes of each measurement of a run, be it a list of samples or the positions of the sample changer.
struct TRunOptions {
    std::filesystem::path SaveFolder;
    bool Save = false;    // the spectra, into SaveFolder
    bool Close = false;   // their documents
    bool LogAsap = false; // each result is logged at once
    bool operator==(const TRunOptions&) const = default;
};

// The section of one kind of run. Saved within a CSettings::CGroup, whose end tells whether they are stored.
TRunOptions LoadRunOptions(const CSettings& section);
void SaveRunOptions(CSettings section, const TRunOptions& options);

// What the window of a list remembers.
struct TSamplesToMeasureOptions {
    static constexpr std::string_view SECTION = "SamplesToMeasure";

    void Load(const CSettings& settings, std::string_view section = SECTION);
    TStatus Save(const CSettings& settings, std::string_view section = SECTION) const;

    std::filesystem::path LastFileName; // of a list that was read
    TRunOptions Run;
};

// A sample's name as a file name without extension.
std::string MakeResultName(std::string_view sampleName);

// Gives out result names, each once. When the options save, the names of the spectrum files in their folder are taken
// from the beginning. A folder that cannot be read counts as empty: saving will report it.
class CResultNames {
  public:
    explicit CResultNames(const TRunOptions& options);

    // The name itself, or the first free one of "name (2)", "name (3)"... Letter case does not count.
    std::string Take(const std::string& name);

  private:
    std::set<std::string> m_taken;            // in lower case
    std::map<std::string, int> m_lastNumbers; // by name: a list of equal names does not try all numbers for each
};
