#include "editor/HandheldDbs.h"

#include "editor-resources/Ids.h"
#include "editor/BusyStatus.h"

namespace Kez {

static constexpr std::string_view MARK = "\u00AE:";

static std::string NameOf(const std::string& devicePath) {
    return devicePath.substr(devicePath.rfind('\\') + 1);
}

std::filesystem::path MakeHandheldPath(std::string_view devicePath) {
    return std::string(MARK) + std::string(devicePath);
}

std::optional<std::string> ParseHandheldPath(const std::filesystem::path& path) {
    const std::string text = path.string(); // a path that was made absolute has a folder before the mark
    const size_t mark = text.find(MARK);
    return mark == std::string::npos ? std::nullopt : std::optional(text.substr(mark + MARK.size()));
}

std::optional<CRapiConnection> ConnectHandheld(CQuestions& questions) {
    TResult<CRapiConnection> device = CRapiConnection::Connect(std::chrono::milliseconds(1500));
    if (device)
        return *device;
    questions.Tell({IDS_HANDHELD_NOT_CONNECTED});
    return std::nullopt;
}

// None when the link has failed.
static std::optional<std::vector<THandheldDb>> FindDbs(const CRapiConnection& device) {
    const std::string data = device.GetSpecialFolderPath(CRapiConnection::APPLICATION_DATA, "\\Application Data");
    const TResult<std::vector<std::string>> folders = device.FindFolders(data + "\\Tornhale\\SpraxCe");
    if (!folders)
        return std::nullopt;
    std::vector<THandheldDb> found;
    for (const std::string& folder : *folders) {
        const TResult<std::vector<std::string>> files = device.FindFiles(folder + "\\Alloys", "*.db");
        if (!files)
            return std::nullopt;
        for (const std::string& path : *files)
            if (!EqualNoCase(NameOf(path), "WyvStandardSamples.db")) // the instrument's own
                found.push_back({NameOf(folder), path});
    }
    return found;
}

std::vector<THandheldDb> FindHandheldDbs(CQuestions& questions) {
    const CBusyStatus busy(questions, IDS_BUSY_READING_HANDHELD);
    const std::optional<CRapiConnection> device = ConnectHandheld(questions);
    if (!device)
        return {};
    const std::optional<std::vector<THandheldDb>> found = FindDbs(*device);
    if (!found || found->empty())
        questions.Tell({found ? IDS_HANDHELD_HAS_NO_DB : IDS_HANDHELD_NOT_CONNECTED});
    return found.value_or(std::vector<THandheldDb>());
}

} // namespace Kez
