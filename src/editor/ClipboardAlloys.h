#pragma once

#include "editor/OpenAlloysDb.h"

#include <string>
#include <string_view>
#include <vector>

// Alloys as a text that takes them from one database to another, with the standards that list them.
namespace Kez {

std::string WriteClipboardAlloys(AlloysDB& db, const std::vector<Alloy*>& alloys);

struct TPastedAlloys {
    std::vector<Alloy*> added;
    std::vector<Alloy*> replaced;
};

// Asks once whether alloys that the database has already are to be replaced. What is wrong is left out, and the user
// is told. After a failed write nothing has been pasted.
TPastedAlloys ReadClipboardAlloys(COpenAlloysDb& db, std::string_view text);

} // namespace Kez
