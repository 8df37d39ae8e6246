#include "program/SavedFiles.h"

#include "program/Workstation.h"

#include "common/Csv.h"
#include "document/SpectrumNames.h"
#include "platform/Database.h"
#include "spectrum/SpectrumFile.h"

namespace fs = std::filesystem;

static void ExpectSoundDatabase(const fs::path& file) {
    TResult<CDatabase> database = CDatabase::Open(file, EOpenDatabase::ReadOnly);
    ASSERT_TRUE(database) << file;
    TResult<CStatement> check = database->Prepare("PRAGMA quick_check");
    ASSERT_TRUE(check && check->Step()) << file;
    EXPECT_EQ(check->GetText(0), "ok") << file;
}

// Whole lines, none of which has more cells than the header. Empty cells at the end of a line do not count.
static void ExpectSoundLog(const fs::path& file) {
    const TResult<std::string> text = ReadWholeFile(file);
    ASSERT_TRUE(text) << file;
    const TCsvFormat format = CsvFormatInit();
    std::optional<size_t> columns;
    for (std::string_view rest = *text; !rest.empty();) {
        const size_t end = rest.find(format.lineEnd);
        ASSERT_NE(end, rest.npos) << file << " ends within a line: " << rest;
        const size_t cells = CsvParseLine(rest.substr(0, end), format).size();
        columns = columns.value_or(cells);
        EXPECT_LE(cells, *columns) << file << ": " << rest.substr(0, end);
        rest.remove_prefix(end + format.lineEnd.size());
    }
}

static void ExpectProductsAndStandardsReadable(TServices& services) {
    CScriptedQuestions questions;
    CProductRegistry products(services.workplace);
    products.Add(*services.products.Registry().FindProduct(DEFAULT_PRODUCT));
    CProductFolder(services.products.Folder().Paths(), questions).LoadProducts(products, services.workplace);
    CSpecStandardStore(StandardsFolder()).LoadStandardsFolder(questions);
    for (const CScriptedQuestions::TSeen& message : questions.told)
        ADD_FAILURE() << message.shown;
}

// The record of tubes is none of the user's, and a thread of its own writes it at any time.
std::vector<fs::path> UserFiles() {
    std::vector<fs::path> files;
    for (const fs::path& folder : {fs::current_path(), DataRoot()}) {
        const auto own = std::ssize(files);
        for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder))
            if (entry.is_regular_file() && entry.path().string().find("Tubes in Doubt") == std::string::npos)
                files.push_back(entry.path());
        std::sort(files.begin() + own, files.end());
    }
    return files;
}

bool IsSpectrumFile(const fs::path& file) {
    return HasSpectrumExtension(file, false) || HasSpectrumExtension(file, true);
}

void ExpectSavedFilesReadable(CWorkstation& station) {
    for (const fs::path& file : UserFiles()) {
        if (IsSpectrumFile(file)) {
            EXPECT_TRUE(LoadSpectrumFile(file)) << file;
        } else if (file.extension() == ".db") {
            ExpectSoundDatabase(file);
        } else if (file.extension() == ".csv") {
            ExpectSoundLog(file);
        }
    }
    ExpectSoundDatabase(station.SettingsFile());
    ExpectProductsAndStandardsReadable(station.Services());
}
