#include "device/MonitorTexts.h"

#include "device/Ids.h"
#include "platform/Resources.h"
#include "platform/Text.h"

#include <algorithm>

// A line break in the instrument's name or unit would put the values beside the wrong labels.
static std::string InOneLine(std::string text) {
    std::ranges::replace_if(
        text, [](unsigned char c) { return c < ' '; }, ' ');
    return text;
}

std::optional<TMonitorText> FormatTestValues(const TTestValues& reading) {
    if (reading.values.empty())
        return std::nullopt;
    TMonitorText text;
    for (size_t i = 0; i < reading.values.size(); ++i) {
        const TTestValueInfo& info = (*reading.descriptions)[i];
        const std::string breaks(i == 0 ? 0 : info.beginsBlock ? 2 : 1, '\n');
        text.labels += breaks + InOneLine(info.name) + ":";
        text.values += breaks + InOneLine(SafeFormat(info.format, reading.values[i]));
    }
    return text;
}

TMonitorText FormatTubeStatistics(const TTubeStatistics& statistics) {
    const auto [lower, upper] = statistics.limits;
    const auto hours = [](uint64_t seconds) {
        constexpr double SECONDS_PER_HOUR = 3600;
        return SafeFormat("%.1f %s", seconds / SECONDS_PER_HOUR, LoadText(IDS_TUBE_TIME_UNIT));
    };
    TMonitorText text{SafeFormat(LoadText(IDS_TUBE_WORKING_TIMES), lower, lower, upper, upper),
                      hours(statistics.TotalSeconds())};
    for (const uint32_t seconds : statistics.seconds)
        text.values += "\n" + hours(seconds);
    return text;
}
