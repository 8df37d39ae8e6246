#include "series/SampleChanger.h"

#include "common/TextSearch.h"
#include "common/UserSettings.h"
#include "platform/Resources.h"
#include "platform/Text.h"
#include "profile/ProfileAccess.h"
#include "series/Ids.h"

#include <QDate>
#include <QRegularExpression>

#include <algorithm>

int GetChangerPositionCount(const THardwareProfile& profile) {
    static constexpr int FEWEST = 2;
    static constexpr int MOST = 32;
    return std::clamp(profile.chn.pos, FEWEST, MOST);
}

void TSampleChangerSetup::Reset(const THardwareProfile& profile, const CSettings& settings) {
    *this = {};
    for (int index = 0; index < GetChangerPositionCount(profile); ++index)
        positions.push_back({index, IsChangerPositionUnavailable(profile.chn, index + 1)});
    Template = LoadText(IDS_CHANGER_DEFAULT_TEMPLATE);
    ExpandSampleNameTemplate(*this, settings);
}

TSampleRun TSampleChangerSetup::MakeRun() const {
    TSampleRun run{.samples = {}, .options = Run, .usesChanger = true, .job = {}};
    for (const TSampleChangerPosition& position : positions)
        if (position.occupied)
            run.samples.push_back({position.name, position.comment, position.index + 1});
    return run;
}

static std::string KeyOf(const char* value, const TSampleChangerPosition& position) {
    return value + std::to_string(position.index);
}

TSampleChangerSetup LoadSampleChangerSettings(const THardwareProfile& profile, const CSettings& settings) {
    TSampleChangerSetup setup;
    setup.Reset(profile, settings);
    for (TSampleChangerPosition& position : setup.positions) {
        // The values may be those of another instrument.
        position.occupied = !position.unavailable && settings.GetInt(CHANGER_SECTION, KeyOf("Occupied", position)) != 0;
        position.name = settings.GetText(CHANGER_SECTION, KeyOf("Name", position), position.name);
        position.comment = settings.GetText(CHANGER_SECTION, KeyOf("Comment", position));
    }
    setup.Template = settings.GetText(CHANGER_SECTION, "Template", setup.Template);
    setup.AutoFill = Get(settings, NAME_CHANGER_SAMPLES);
    setup.Run = LoadRunOptions(settings.Section(CHANGER_SECTION));
    return setup;
}

TStatus SaveSampleChangerSettings(CSettings& settings, const TSampleChangerSetup& setup) {
    CSettings::CGroup group(settings);
    for (const TSampleChangerPosition& position : setup.positions) {
        (void)settings.SetInt(CHANGER_SECTION, KeyOf("Occupied", position), position.occupied);
        (void)settings.SetText(CHANGER_SECTION, KeyOf("Name", position), position.name);
        (void)settings.SetText(CHANGER_SECTION, KeyOf("Comment", position), position.comment);
    }
    (void)settings.SetText(CHANGER_SECTION, "Template", setup.Template);
    (void)Set(settings, NAME_CHANGER_SAMPLES, setup.AutoFill);
    SaveRunOptions(settings.Section(CHANGER_SECTION), setup.Run);
    return group.End();
}

TStatus RenameChangerSamples(const THardwareProfile& profile, CSettings& settings) {
    TSampleChangerSetup setup = LoadSampleChangerSettings(profile, settings);
    if (!setup.AutoFill)
        return {};
    ExpandSampleNameTemplate(setup, settings);
    for (TSampleChangerPosition& position : setup.positions)
        position.comment.clear();
    return SaveSampleChangerSettings(settings, setup);
}

std::string TodayDateKey() {
    const QDate today = QDate::currentDate();
    return SafeFormat("%04d%02d%02d", today.year(), today.month(), today.day());
}

int NextSeriesIndex(const CSettings& settings) {
    const bool isOfToday = Get(settings, SERIES_DATE) == TodayDateKey();
    return isOfToday ? std::clamp(Get(settings, SERIES_INDEX), 1, INT32_MAX - 1) : 1;
}

TStatus TSampleChangerSetup::SaveNextSeriesIndex(CSettings& settings) {
    CSettings::CGroup group(settings);
    (void)Set(settings, SERIES_INDEX, NextSeriesIndex(settings) + 1);
    (void)Set(settings, SERIES_DATE, TodayDateKey());
    return group.End();
}

bool IsNameFromTemplate(std::string_view name, std::string_view nameTemplate, int index) {
    QString pattern = QRegularExpression::escape(QString::fromUtf8(nameTemplate));
    for (const auto& [mark, digits] : {std::pair("y", "\\d{4}"), {"m", "\\d\\d"}, {"d", "\\d\\d"}, {"s", "\\d{3,}"}})
        pattern.replace(QStringLiteral("\\%") + QLatin1String(mark), QLatin1String(digits), Qt::CaseInsensitive);
    pattern.replace(QStringLiteral("\\%p"), QStringLiteral("%1").arg(index + 1, 2, 10, QLatin1Char('0')),
                    Qt::CaseInsensitive);
    return QRegularExpression(QRegularExpression::anchoredPattern(pattern)).match(QString::fromUtf8(name)).hasMatch();
}

void ExpandSampleNameTemplate(TSampleChangerSetup& setup, const CSettings& settings) {
    const QDate today = QDate::currentDate();
    std::string text = ReplaceAllNoCase(setup.Template, "%y", SafeFormat("%04d", today.year()));
    text = ReplaceAllNoCase(text, "%m", SafeFormat("%02d", today.month()));
    text = ReplaceAllNoCase(text, "%d", SafeFormat("%02d", today.day()));
    text = ReplaceAllNoCase(text, "%s", SafeFormat("%03d", NextSeriesIndex(settings)));
    for (TSampleChangerPosition& position : setup.positions)
        position.name = ReplaceAllNoCase(text, "%p", SafeFormat("%02d", position.index + 1));
}
