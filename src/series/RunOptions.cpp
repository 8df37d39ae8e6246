#include "series/RunOptions.h"

#include "common/Paths.h"
#include "common/UserSettings.h"
#include "document/SpectrumNames.h"
#include "platform/Resources.h"
#include "platform/Text.h"
#include "services/Ids.h"

TRunOptions LoadRunOptions(const CSettings& section) {
    return {Get(section, RUN_FOLDER), Get(section, RUN_SAVES), Get(section, RUN_CLOSES), Get(section, RUN_LOGS)};
}

void SaveRunOptions(CSettings section, const TRunOptions& options) {
    (void)Set(section, RUN_FOLDER, options.SaveFolder);
    (void)Set(section, RUN_SAVES, options.Save);
    (void)Set(section, RUN_CLOSES, options.Close);
    (void)Set(section, RUN_LOGS, options.LogAsap);
}

void TSamplesToMeasureOptions::Load(const CSettings& settings, std::string_view section) {
    LastFileName = Get(settings.Section(section), RUN_LIST_FILE);
    Run = LoadRunOptions(settings.Section(section));
}

TStatus TSamplesToMeasureOptions::Save(const CSettings& settings, std::string_view section) const {
    CSettings own = settings.Section(section);
    CSettings::CGroup group(own);
    (void)Set(own, RUN_LIST_FILE, LastFileName);
    SaveRunOptions(own, Run);
    return group.End();
}

std::string MakeResultName(std::string_view sampleName) {
    return FileNameOfSample(sampleName.empty() ? LoadText(IDS_UNNAMED_SAMPLE) : std::string(sampleName));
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
