#include "series/RunOptions.h"

#include "common/Paths.h"
#include "document/SpectrumNames.h"
#include "platform/Resources.h"
#include "platform/Text.h"
#include "services/Ids.h"

TRunOptions LoadRunOptions(const CSettings& settings, std::string_view section) {
    return {.SaveFolder = settings.GetText(section, "SaveFolder"),
            .Save = settings.GetInt(section, "Save") != 0,
            .Close = settings.GetInt(section, "Close") != 0,
            .LogAsap = settings.GetInt(section, "LogAsap") != 0};
}

void SaveRunOptions(CSettings& settings, std::string_view section, const TRunOptions& options) {
    (void)settings.SetText(section, "SaveFolder", options.SaveFolder.string());
    (void)settings.SetInt(section, "Save", options.Save);
    (void)settings.SetInt(section, "Close", options.Close);
    (void)settings.SetInt(section, "LogAsap", options.LogAsap);
}

void TSamplesToMeasureOptions::Load(const CSettings& settings, std::string_view section) {
    LastFileName = settings.GetText(section, "LastFileName");
    Run = LoadRunOptions(settings, section);
}

TStatus TSamplesToMeasureOptions::Save(CSettings& settings, std::string_view section) const {
    CSettings::CGroup group(settings);
    (void)settings.SetText(section, "LastFileName", LastFileName.string());
    SaveRunOptions(settings, section, Run);
    return group.End();
}

bool IsLogAsapOffered(const CSettings& settings) {
    return settings.GetInt("Log", "ShowLogAsap") != 0;
}

std::string MakeResultName(std::string_view sampleName) {
    return ReplaceInvalidFileNameChars(sampleName.empty() ? LoadText(IDS_UNNAMED_SAMPLE) : std::string(sampleName));
}

// The folder's listing answers for all candidates at once, so the search ends whatever happens to the folder.
static std::vector<std::string> ListSpectrumNames(const std::filesystem::path& folder) {
    std::vector<std::string> names;
    std::error_code error;
    for (std::filesystem::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error))
        if (HasSpectrumExtension(entry->path(), false) || HasSpectrumExtension(entry->path(), true))
            names.push_back(entry->path().stem().string());
    return names;
}

CResultNames::CResultNames(const TRunOptions& options) {
    if (options.Save)
        for (const std::string& name : ListSpectrumNames(options.SaveFolder))
            m_taken.insert(ToLower(name));
}

std::string CResultNames::Take(const std::string& name) {
    std::string candidate = name;
    int& number = m_lastNumbers.try_emplace(ToLower(name), 1).first->second;
    while (!m_taken.insert(ToLower(candidate)).second)
        candidate = NumberedName(name, ++number);
    return candidate;
}
