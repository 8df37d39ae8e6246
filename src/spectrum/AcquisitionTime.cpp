#include "spectrum/AcquisitionTime.h"

#include <ctime>

#include <fcntl.h>
#include <sys/stat.h>

static constexpr const char* SECTION = "Properties";
static constexpr const char* KEY = "AcqStartTime";

namespace {

// The stored form.
struct TStoredTime {
    uint16_t year;
    uint16_t month;
    uint16_t dayOfWeek;
    uint16_t day;
    uint16_t hour;
    uint16_t minute;
    uint16_t second;
    uint16_t millisecond;
};

} // namespace

std::optional<TLocalTime> GetAcquisitionStart(const CPropertyStore& properties) {
    using namespace std::chrono;
    const std::optional<TStoredTime> stored = properties.GetRecord<TStoredTime>(SECTION, KEY);
    if (!stored)
        return std::nullopt;
    const year_month_day date(year(stored->year), month(stored->month), day(stored->day));
    if (!date.ok() || stored->hour > 23 || stored->minute > 59 || stored->second > 59 || stored->millisecond > 999)
        return std::nullopt;
    return local_days(date) + hours(stored->hour) + minutes(stored->minute) + seconds(stored->second) +
           milliseconds(stored->millisecond);
}

void SetAcquisitionStart(CPropertyStore& properties, std::optional<TLocalTime> time) {
    using namespace std::chrono;
    if (!time)
        return properties.SetRecord(SECTION, KEY, TStoredTime{});
    const auto day = floor<days>(*time);
    const year_month_day date(day);
    const hh_mm_ss clock(*time - day);
    const auto word = [](auto value) { return static_cast<uint16_t>(value); };
    properties.SetRecord(SECTION, KEY,
                         TStoredTime{word(int(date.year())), word(unsigned(date.month())),
                                     word(weekday(day).c_encoding()), word(unsigned(date.day())),
                                     word(clock.hours().count()), word(clock.minutes().count()),
                                     word(clock.seconds().count()), word(clock.subseconds().count())});
}

static TLocalTime LocalTimeOf(const timespec& moment) {
    using namespace std::chrono;
    std::tm local{};
    localtime_r(&moment.tv_sec, &local);
    return TLocalTime(seconds(moment.tv_sec + local.tm_gmtoff) + floor<milliseconds>(nanoseconds(moment.tv_nsec)));
}

TLocalTime CurrentLocalTime() {
    timespec now{};
    timespec_get(&now, TIME_UTC);
    return LocalTimeOf(now);
}

std::optional<TLocalTime> GetFileTime(const std::filesystem::path& path) {
    struct stat status {};
    return stat(path.c_str(), &status) == 0 ? std::optional(LocalTimeOf(status.st_mtim)) : std::nullopt;
}

void SetFileTime(const std::filesystem::path& path, TLocalTime time) {
    const auto seconds = std::chrono::floor<std::chrono::seconds>(time);
    const std::time_t asIfUniversal = seconds.time_since_epoch().count();
    std::tm local{};
    gmtime_r(&asIfUniversal, &local);
    local.tm_isdst = -1;
    const timespec moment{std::mktime(&local), (time - seconds) / std::chrono::nanoseconds(1)};
    const timespec accessAndWrite[] = {moment, moment};
    utimensat(AT_FDCWD, path.c_str(), accessAndWrite, 0);
}
