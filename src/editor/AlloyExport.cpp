#include "editor/AlloyExport.h"

#include "common/Csv.h"
#include "common/TextFiles.h"
#include "platform/Resources.h"

namespace Kez {

static constexpr struct {
    int title;
    EAlloyColumn column;
} Columns[] = {
    {221, COLUMN_NAME},        {224, COLUMN_STANDARDS},   {225, COLUMN_COUNTRIES},
    {223, COLUMN_COMPOSITION}, {222, COLUMN_DESCRIPTION},
};

TStatus ExportAlloys(const CAlloyListData& alloys, const std::filesystem::path& file) {
    const TCsvFormat format = CsvFormatInit();
    TCsvRow row;
    for (const auto& column : Columns)
        row.push_back({LoadText(column.title)});
    std::string text = CsvFormatLine(row, format).text;
    for (int item = 0; item < alloys.GetItemCount(); item++) {
        row.clear();
        for (const auto& column : Columns)
            row.push_back({alloys.GetItemText(item, column.column), true});
        text += CsvFormatLine(row, format).text;
    }
    return WriteAnsiFile(file, text);
}

} // namespace Kez
