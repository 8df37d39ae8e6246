#pragma once

#include "common/TextLists.h"
#include "handheld/HandheldConnection.h"

#include <array>

// The names of the modes that the desktop has sent begin with one of these.
constexpr const char* PLAIN_EXPORT_PREFIX = "AlloyExport";
constexpr const char* CALIBRATED_EXPORT_PREFIX = "RegreExport";
constexpr const char* DEFAULT_BRANCH = "Default";

// A measurement mode of the handheld. Each pass has branches, one for each group of materials.
struct THandheldMode {
    std::string name;
    std::string title;
    std::vector<TStringList> passes;
};

struct TModeImportSelection {
    std::string mode;
    std::array<std::string, 2> branches; // by pass; empty for a pass that the mode lacks

    // Passes after the second have its branch.
    const std::string& SelectionBranch(size_t pass) const { return branches[std::min(pass, branches.size() - 1)]; }
};

// Titles are in the given language, like "EN", or else in English.
TResult<std::vector<THandheldMode>> ReadHandheldModeList(const CRapiConnection& device, std::string_view language,
                                                         bool exportedOnly);

// Of all passes, each once.
TStringList CollectBranches(const THandheldMode& mode);
// A pass that lacks the branch takes the related one, or the default one.
TModeImportSelection BuildImportSelection(const THandheldMode& mode, std::string_view branch);

// Removes its files and its key, in a connection of its own. NotifyHandheldModesChanged must follow the last removal.
TStatus DeleteHandheldMode(const std::string& name);
