#include "results/DamagedNames.h"

#include "common/Paths.h"
#include "platform/Resources.h"
#include "results/Ids.h"

// Whether a word consists of question marks, two or more.
static bool IsDamagedName(std::string_view name) {
    static constexpr std::string_view WORD_ENDS = " -_.,;/()#";
    while (!name.empty()) {
        const std::string_view word = name.substr(0, name.find_first_of(WORD_ENDS));
        if (word.size() > 1 && word.find_first_not_of('?') == word.npos)
            return true;
        name.remove_prefix(std::min(word.size() + 1, name.size()));
    }
    return false;
}

std::string MarkDamagedName(std::string_view name, const std::function<bool(const std::string&)>& isFree) {
    const bool isMarked = name.find(SafeFormat(LoadText(IDS_DAMAGED_NAME), "")) != name.npos; // and was stored so
    return IsDamagedName(name) && !isMarked ? FirstFreeName(SafeFormat(LoadText(IDS_DAMAGED_NAME), name), isFree)
                                            : std::string(name);
}

std::string MarkDamagedName(std::string_view name) {
    return MarkDamagedName(name, [](const std::string&) { return true; });
}
