#include "xraydata/TableRows.h"

#include "common/TextLists.h"
#include "platform/Resources.h"
#include "xraydata/Ids.h"

std::string JoinColumns(const std::vector<TColumn>& columns, std::string_view pattern) {
    std::string result;
    for (const TColumn& column : columns)
        AppendToList(result, ", ", SafeFormat(pattern, column.name, column.type));
    return result;
}

TError TableError(std::string_view table) {
    return {ERROR_DAMAGED, SafeFormat(LoadText(IDS_XRAY_TABLE_DAMAGED), table)};
}
