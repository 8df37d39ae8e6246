#include "reports/LogSettings.h"

#include "common/UserSettings.h"
#include "platform/Files.h"
#include "platform/Resources.h"
#include "reports/Ids.h"
#include "results/UserFields.h"

#include <QDir>
#include <QStandardPaths>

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
    if (const std::optional<std::string> stored = settings.FindText(LOG_SECTION, LOG_FILE.name))
        return PathFromStored(*stored);
    // Not every desktop makes the folder for documents.
    const QDir documents(QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation));
    const QString folder = documents.exists() ? documents.path() : QDir::homePath();
    return std::filesystem::path(folder.toStdString()) / (LoadText(IDS_MEASUREMENT_LOG) + ".csv");
}

TMeasurementLogSettings LoadMeasurementLogSettings(const CSettings& settings) {
    return {.Path = LoadPath(settings),
            .Auto = Get(settings, LOG_ALL_REPORTS),
            .Elements = ParseElementList(Get(settings, LOG_ELEMENTS)).value_or(TElementList()),
            .ConcFormat = Get(settings, LOG_FORMAT),
            .Columns = SplitStringList(Get(settings, LOG_COLUMNS), ";"),
            .UserFields = SplitUserFieldList(Get(settings, LOG_USER_FIELDS))};
}

TStatus SaveMeasurementLogSettings(CSettings& settings, const TMeasurementLogSettings& log) {
    CSettings::CGroup group(settings);
    if (!SamePath(LoadPath(settings), log.Path))
        (void)SaveReplaceableLine(settings, {});
    (void)Set(settings, LOG_FILE, log.Path);
    (void)Set(settings, LOG_ALL_REPORTS, log.Auto);
    (void)Set(settings, LOG_ELEMENTS, FormatElementList(log.Elements));
    (void)Set(settings, LOG_FORMAT, log.ConcFormat);
    (void)Set(settings, LOG_COLUMNS, JoinStringList(log.Columns, ';'));
    (void)Set(settings, LOG_USER_FIELDS, JoinStringList(log.UserFields, '|'));
    return group.End();
}

TReplaceableLine LoadReplaceableLine(const CSettings& settings) {
    return {Get(settings, LOG_REPLACEABLE_BLOCK), Get(settings, LOG_REPLACEABLE_OFFSET)};
}

TStatus SaveReplaceableLine(CSettings& settings, const TReplaceableLine& line) {
    CSettings::CGroup group(settings);
    (void)Set(settings, LOG_REPLACEABLE_BLOCK, line.blockId);
    (void)Set(settings, LOG_REPLACEABLE_OFFSET, line.offset);
    return group.End();
}
