#include "reports/LogSettings.h"

#include "platform/Files.h"
#include "platform/Resources.h"
#include "reports/Ids.h"
#include "results/UserFields.h"

#include <QDir>
#include <QStandardPaths>

static constexpr const char* SECTION = "Log";

static std::string HiddenKey(const TLogColumn& column) {
    return std::string("-") + column.key;
}

bool ApplyColumnsSetting(const TStringList& setting, CLogColumnSet& columns) {
    if (setting.empty())
        return false;
    for (TLogColumn& column : columns)
        column.hidden = FindStringNoCase(HiddenKey(column), setting) || !FindStringNoCase(column.key, setting);
    std::ranges::stable_sort(columns, {}, [&](const TLogColumn& column) {
        return FindStringNoCase(column.hidden ? HiddenKey(column) : column.key, setting).value_or(setting.size());
    });
    return true;
}

TStringList MakeColumnsSetting(const CLogColumnSet& columns) {
    TStringList setting;
    for (const TLogColumn& column : columns)
        setting.push_back(column.hidden ? HiddenKey(column) : column.key);
    return setting;
}

CLogColumnSet TMeasurementLogSettings::ColumnSet() const {
    CLogColumnSet columns = MeasurementLogColumns();
    ApplyColumnsSetting(Columns, columns);
    return columns;
}

static std::filesystem::path LoadPath(const CSettings& settings) {
    if (const std::optional<std::string> stored = settings.FindText(SECTION, "Log"))
        return PathFromStored(*stored);
    // Not every desktop makes the folder for documents.
    const QDir documents(QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation));
    const QString folder = documents.exists() ? documents.path() : QDir::homePath();
    return std::filesystem::path(folder.toStdString()) / (LoadText(IDS_MEASUREMENT_LOG) + ".csv");
}

TMeasurementLogSettings LoadMeasurementLogSettings(const CSettings& settings) {
    return {.Path = LoadPath(settings),
            .Auto = settings.GetInt(SECTION, "Auto") != 0,
            .Elements = ParseElementList(settings.GetText(SECTION, "Elements")).value_or(TElementList()),
            .ConcFormat = static_cast<ELogConcFormat>(settings.GetInt(SECTION, "ConcFormat")),
            .Columns = SplitStringList(settings.GetText(SECTION, "Columns"), ";"),
            .UserFields = SplitUserFieldList(settings.GetText(SECTION, "UserFields"))};
}

TStatus SaveMeasurementLogSettings(CSettings& settings, const TMeasurementLogSettings& log) {
    CSettings::CGroup group(settings);
    const bool isSameFile = SamePath(LoadPath(settings), log.Path);
    for (const TStatus& stored : {
             isSameFile ? TStatus() : SaveReplaceableLine(settings, {}),
             settings.SetText(SECTION, "Log", log.Path.string()),
             settings.SetInt(SECTION, "Auto", log.Auto),
             settings.SetText(SECTION, "Elements", FormatElementList(log.Elements)),
             settings.SetInt(SECTION, "ConcFormat", static_cast<int32_t>(log.ConcFormat)),
             settings.SetText(SECTION, "Columns", JoinStringList(log.Columns, ';')),
             settings.SetText(SECTION, "UserFields", JoinStringList(log.UserFields, '|')),
         })
        if (!stored)
            return stored;
    return group.End();
}

TReplaceableLine LoadReplaceableLine(const CSettings& settings) {
    return {settings.GetInt(SECTION, "EraseId"), settings.GetInt(SECTION, "EraseOfs")};
}

TStatus SaveReplaceableLine(CSettings& settings, const TReplaceableLine& line) {
    CSettings::CGroup group(settings);
    for (const TStatus& stored :
         {settings.SetInt(SECTION, "EraseId", line.blockId), settings.SetInt(SECTION, "EraseOfs", line.offset)})
        if (!stored)
            return stored;
    return group.End();
}
