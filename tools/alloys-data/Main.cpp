#include "ImportAlloys.h"

#include "alloys/AlloyEdits.h"
#include "platform/Files.h"

#include <cstdio>

using namespace AlloysDBSpace;

// The system's database from the table; the user's own databases, with the elements alone.
static TStatus MakeDatabases(const std::filesystem::path& table, const std::filesystem::path& folder) {
    const TResult<std::string> grades = ReadWholeFile(table);
    if (!grades)
        return grades.Error();
    for (const char* name : {"SystemAlloys.db", "CustomAlloys.db", "ProductSamples.db"}) {
        const bool system = name == std::string_view("SystemAlloys.db");
        AlloysDB db;
        TStatus made = db.Recreate(folder / name);
        if (made)
            made = InitNewDatabase(db, system ? EDbType::System : EDbType::Custom);
        if (made && system)
            made = ImportAlloys(db, *grades);
        if (!made)
            return made;
    }
    return {};
}

int main(int argc, char** argv) {
    if (argc != 3) {
        std::fprintf(stderr, "make_alloys_data TABLE FOLDER\n");
        return 2;
    }
    const TStatus status = MakeDatabases(argv[1], argv[2]);
    if (!status)
        std::fprintf(stderr, "%s\n", status.Error().text.c_str());
    return status ? 0 : 1;
}
