#include "common/Csv.h"
#include "common/Paths.h"
#include "common/TextLists.h"
#include "platform/Text.h"
#include "products/SpecStandard.h"
#include "resources/WyvRes.h"

#include <cstdio>

namespace {

enum EColumn { TITLE, UNIT, PRECISION, ELEMENT, PASSED, FAILED, SOURCE, COLUMN_COUNT };

// Rows of one title, one after the other, make one standard.
TResult<std::vector<TSpecStandard>> ReadTable(const std::filesystem::path& path) {
    const TResult<std::string> table = ReadWholeFile(path);
    if (!table)
        return table.Error();
    std::vector<TSpecStandard> standards;
    const TStringList lines = SplitStringList(*table, "\r\n");
    for (size_t i = 1; i < lines.size(); i++) { // the first holds the captions
        TCsvRow row = CsvParseLine(lines[i], TCsvFormat());
        row.resize(COLUMN_COUNT);
        if (standards.empty() || standards.back().title != row[TITLE].text) {
            standards.emplace_back();
            standards.back().title = row[TITLE].text;
            standards.back().measurementUnit = row[UNIT].text;
            standards.back().precision = ParseInt(row[PRECISION].text).value_or(standards.back().precision);
        }
        TSpecStandard& standard = standards.back();
        const TElementInfo* element = FindElementInfo(row[ELEMENT].text);
        const auto passed = standard.ParseLimits(row[PASSED].text);
        const auto failed = standard.ParseLimits(row[FAILED].text);
        if (element && passed && failed)
            standard.elementLimits.push_back({element->number, *passed, *failed});
        if (!element || !passed || !failed || !standard.elementLimits.back().IsValid())
            return TError{ERROR_DAMAGED, SafeFormat("Line %d: %s", i + 1, lines[i])};
    }
    return standards;
}

TStatus MakeStandards(const std::filesystem::path& table, const std::filesystem::path& folder) {
    const auto standards = ReadTable(table);
    if (!standards)
        return standards.Error();
    for (const TSpecStandard& standard : *standards) {
        const std::string name = ReplaceInvalidFileNameChars(standard.title) + ".std";
        if (TStatus written = WriteStandardFile(folder / name, standard); !written)
            return written;
    }
    return {};
}

} // namespace

int main(int argc, char** argv) {
    if (argc != 3) {
        std::fprintf(stderr, "make_standards_data TABLE FOLDER\n");
        return 2;
    }
    SetCurrentResources(WyvRes());
    const TStatus status = MakeStandards(argv[1], argv[2]);
    if (!status)
        std::fprintf(stderr, "%s\n", status.Error().text.c_str());
    return status ? 0 : 1;
}
