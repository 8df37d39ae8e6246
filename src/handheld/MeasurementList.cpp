#include "handheld/MeasurementList.h"

#include "platform/Text.h"

static constexpr THandheldTime MILLISECOND = 10000;
static constexpr THandheldTime SECOND = 1000 * MILLISECOND;
static constexpr THandheldTime DAY = 24 * 60 * 60 * SECOND;
static constexpr int32_t KIND_A = 1; // every other kind has the letter "m"

static QDate FirstDay() {
    return {1601, 1, 1};
}

THandheldTime StartOfDay(QDate day) {
    return FirstDay().daysTo(day) * DAY;
}

THandheldTime EndOfDay(QDate day) {
    return StartOfDay(day) + DAY - MILLISECOND;
}

QDate DayOf(THandheldTime time) {
    return FirstDay().addDays(static_cast<qint64>(time / DAY));
}

std::string FormatHandheldTime(THandheldTime time) {
    const QDate day = DayOf(time);
    const std::chrono::hh_mm_ss clock(std::chrono::seconds(time % DAY / SECOND));
    return SafeFormat("%04d-%02d-%02d %02d:%02d:%02d", day.year(), day.month(), day.day(), clock.hours().count(),
                      clock.minutes().count(), clock.seconds().count());
}

void CMeasDownloadLVData::SetMeasurements(std::vector<TMeasEntry> measurements) {
    m_measurements = std::move(measurements);
    m_lowerNames.clear();
    for (const TMeasEntry& measurement : m_measurements)
        m_lowerNames.push_back(ToLower(measurement.name));
    ApplyFilter();
}

void CMeasDownloadLVData::SetFilter(std::string_view filter) {
    m_lowerFilter = ToLower(filter);
    ApplyFilter();
}

void CMeasDownloadLVData::ApplyFilter() {
    m_items.clear();
    for (int place = 0; place < CountMeasurements(); place++)
        if (m_lowerNames[place].find(m_lowerFilter) != std::string::npos)
            m_items.push_back(place);
}

std::vector<int> CMeasDownloadLVData::PlacesOf(const std::vector<int>& items) const {
    std::vector<int> places;
    for (const int item : items)
        if (0 <= item && item < GetItemCount())
            places.push_back(m_items[item]);
    return places;
}

std::vector<int> CMeasDownloadLVData::ItemsAt(const std::vector<int>& places) const {
    std::vector<bool> isWanted(m_measurements.size());
    for (const int place : places)
        isWanted[place] = true;
    std::vector<int> items;
    for (int item = 0; item < GetItemCount(); item++)
        if (isWanted[m_items[item]])
            items.push_back(item);
    return items;
}

std::string CMeasDownloadLVData::GetItemText(int item, int column) const {
    if (item < 0 || item >= GetItemCount())
        return {};
    const TMeasEntry& entry = Measurement(item);
    switch (column) {
    case COLUMN_NUMBER:
        return (entry.kind == KIND_A ? "a-" : "m-") + std::to_string(entry.number);
    case COLUMN_TIME:
        return FormatHandheldTime(entry.time);
    case COLUMN_NAME:
        return entry.name;
    default:
        return {};
    }
}

std::vector<int> CMeasDownloadLVData::Sort(int column, int order) {
    return SortRows(m_items, order, [&](int a, int b) {
        const TMeasEntry& first = m_measurements[a];
        const TMeasEntry& second = m_measurements[b];
        if (column == COLUMN_NUMBER)
            return std::tie(first.kind, first.number) <=> std::tie(second.kind, second.number);
        return column == COLUMN_TIME ? second.time <=> first.time : m_lowerNames[a] <=> m_lowerNames[b];
    });
}
