#include "editor/AlloyExport.h"

#include "common/Csv.h"
#include "editor-resources/Ids.h"
#include "platform/Files.h"
#include "platform/Resources.h"
#include "platform/Text.h"

namespace Kez {

static constexpr struct {
    int title;
    EAlloyColumn column;
} COLUMNS[] = {
    {IDS_ALLOY_COLUMN_NAME, COLUMN_NAME},
    {IDS_ALLOY_COLUMN_STANDARDS, COLUMN_STANDARDS},
    {IDS_ALLOY_COLUMN_COUNTRIES, COLUMN_COUNTRIES},
    {IDS_ALLOY_COLUMN_COMPOSITION, COLUMN_COMPOSITION},
    {IDS_ALLOY_COLUMN_DESCRIPTION, COLUMN_DESCRIPTION},
};

TStatus ExportAlloys(const CAlloyListData& alloys, const std::filesystem::path& file) {
    const TCsvFormat format = CsvFormatInit();
    TCsvRow row;
    for (const auto& column : COLUMNS)
        row.push_back({LoadText(column.title)});
    std::string text = std::string(UTF8_MARK) + CsvFormatLine(row, format);
    for (int item = 0; item < alloys.GetItemCount(); item++) {
        row.clear();
        for (const auto& column : COLUMNS)
            row.push_back(CsvTextCell(alloys.GetItemText(item, column.column), format));
        text += CsvFormatLine(row, format);
    }
    return ReplaceWholeFile(file, text);
}

} // namespace Kez
