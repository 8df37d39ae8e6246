#include "document/FileFailures.h"

#include "common/Paths.h"
#include "common/TextLists.h"
#include "document/Ids.h"

TFileFailure UnreadableFile(const std::filesystem::path& file) {
    return {file, {FileExists(file) ? IDS_COMPARE_FILE_NOT_READ : IDS_COMPARE_FILE_MISSING, {file.string()}}};
}

void TellFailures(CQuestions& questions, std::span<const TFileFailure> failures) {
    static constexpr size_t LONGEST_LIST = 1000; // has room on any screen
    if (failures.size() == 1)
        questions.Tell(failures.front().reason);
    if (failures.size() <= 1)
        return;
    TStringList names;
    for (const TFileFailure& failure : failures)
        names.push_back(failure.file.filename());
    questions.Tell({IDS_FILES_NOT_READ, {failures.size(), JoinNames(names, ", ", "...", LONGEST_LIST)}});
}
