#include "handheld/ModeList.h"

#include "common/TextSearch.h"
#include "handheld/DataSet.h"
#include "handheld/Ids.h"
#include "platform/Resources.h"

static constexpr int MOST_PASSES = 100; // a faulty device must not keep the program busy

// What a pass takes in place of a branch that it lacks.
static constexpr std::pair<const char*, const char*> RELATED_BRANCHES[] = {
    {"SteelLow", "Steel"},  {"GoldHigh", "Precious"}, {"SilverHigh", "Precious"},
    {"Magnesium", "Light"}, {"Aluminum", "Light"},
};

static bool IsListed(std::string_view name, bool exportedOnly) {
    const auto beginsWith = [&](std::string_view prefix) { return FindNoCase(name, prefix) == 0; };
    return exportedOnly ? beginsWith(PLAIN_EXPORT_PREFIX) || beginsWith(CALIBRATED_EXPORT_PREFIX)
                        : !beginsWith("Calibr") && !beginsWith("Folder");
}

static TStatus ReadTitleAndPasses(const CRapiKey& key, std::string_view language, THandheldMode& mode) {
    for (const std::string& name : {std::string(language) + ".Title", std::string("EN.Title")}) {
        const TResult<std::optional<std::string>> title = key.QueryString(name);
        if (!title)
            return title.Error();
        if (mode.title.empty())
            mode.title = title->value_or("");
    }
    for (int number = 1; number <= MOST_PASSES; number++) {
        const TResult<std::optional<CRapiKey>> pass = key.FindKey(SafeFormat("Pass%d", number));
        if (!pass)
            return pass.Error();
        if (!*pass)
            break;
        const TResult<TStringList> branches = (*pass)->KeyNames();
        if (!branches)
            return branches.Error();
        mode.passes.push_back(*branches);
    }
    return {};
}

TResult<std::vector<THandheldMode>> ReadHandheldModeList(const CRapiConnection& device, std::string_view language,
                                                         bool exportedOnly) {
    const TResult<CRapiKey> root = device.CurrentUser().OpenKey(GetHandheldKey(HANDHELD_MODES));
    if (!root)
        return IsMissingOnDevice(root.Error()) ? MakeError(IDS_HANDHELD_HAS_NO_DATA_SET) : LinkError(root.Error());
    const TResult<TStringList> names = root->KeyNames();
    if (!names)
        return LinkError(names.Error());
    std::vector<THandheldMode> modes;
    for (const std::string& name : *names) {
        if (!IsListed(name, exportedOnly))
            continue;
        const TResult<std::optional<CRapiKey>> key = root->FindKey(name);
        if (!key)
            return LinkError(key.Error());
        if (!*key)
            continue;
        modes.push_back({.name = name});
        if (const TStatus read = ReadTitleAndPasses(**key, language, modes.back()); !read)
            return LinkError(read.Error());
    }
    return modes;
}

TStringList CollectBranches(const THandheldMode& mode) {
    TStringList branches;
    for (const TStringList& pass : mode.passes)
        for (const std::string& branch : pass)
            if (!FindStringNoCase(branch, branches))
                branches.push_back(branch);
    return branches;
}

static std::string ChooseBranch(const TStringList& pass, std::string_view wanted) {
    std::optional<size_t> found = FindStringNoCase(wanted, pass);
    for (const auto& [branch, related] : RELATED_BRANCHES)
        if (!found && EqualNoCase(wanted, branch))
            found = FindStringNoCase(related, pass);
    return found ? pass[*found] : DEFAULT_BRANCH;
}

TModeImportSelection BuildImportSelection(const THandheldMode& mode, std::string_view branch) {
    TModeImportSelection selection{.mode = mode.name};
    for (size_t pass = 0; pass < std::min(mode.passes.size(), selection.branches.size()); pass++)
        selection.branches[pass] = ChooseBranch(mode.passes[pass], branch);
    return selection;
}

static TStatus RemoveHandheldMode(const CHandheldConnection& handheld, const std::string& name) {
    const CRapiConnection& device = handheld.Device();
    const TResult<THandheldDataSet> dataSet = GetHandheldDataSet(device);
    if (!dataSet)
        return dataSet.Error();
    if (const TStatus begun = handheld.SimpleCall(EHandheldCommand::BeginChanges); !begun)
        return begun;
    const std::string item = JoinDevicePath(HANDHELD_MODES, name);
    const std::string folder = dataSet->FolderOf(item);
    if (const TStatus emptied = DeleteHandheldFolderFiles(device, folder); !emptied)
        return emptied;
    if (const TStatus removed = device.RemoveDirectory(folder); !removed && !IsMissingOnDevice(removed.Error()))
        return MakeError(IDS_HANDHELD_FOLDER_NOT_REMOVED, folder, removed.Error().text);
    if (!device.CurrentUser().DeleteKey(GetHandheldKey(item)))
        return MakeError(IDS_HANDHELD_KEY_NOT_DELETED, GetHandheldKey(item));
    return {};
}

TStatus DeleteHandheldMode(const std::string& name) {
    const TResult<CHandheldConnection> handheld = CHandheldConnection::Open();
    if (!handheld)
        return handheld.Error();
    const TStatus removed = RemoveHandheldMode(*handheld, name);
    return removed ? removed : MakeError(IDS_MODE_NOT_DELETED, name, removed.Error().text);
}
