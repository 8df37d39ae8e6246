#include "document/TimeTexts.h"

#include "common/Numbers.h"
#include "platform/Text.h"

#include <QDateTime>
#include <QLocale>
#include <QRegularExpression>

static QDateTime AsWritten(TLocalTime time) {
    return QDateTime::fromMSecsSinceEpoch(time.time_since_epoch().count(), Qt::UTC);
}

std::string FormatSpectrumDate(TLocalTime time) {
    static const QRegularExpression year(QStringLiteral("y+"));
    const QLocale locale;
    const QString format = locale.dateFormat(QLocale::ShortFormat).replace(year, QStringLiteral("yyyy"));
    return locale.toString(AsWritten(time).date(), format).toStdString();
}

std::string FormatSpectrumTime(TLocalTime time) {
    static const QRegularExpression seconds(QStringLiteral("[:.]ss?"));
    const QLocale locale;
    const QString format = locale.timeFormat(QLocale::ShortFormat).remove(seconds);
    return locale.toString(AsWritten(time).time(), format).toStdString();
}

std::string FormatSpectrumTimeStamp(TLocalTime time) {
    return AsWritten(time).toString(QStringLiteral("yyyy-MM-dd HH:mm")).toStdString();
}

std::string FormatDuration(double seconds) {
    const int32_t whole = BoundedIndex(seconds, INT32_MAX);
    return SafeFormat("%02d:%02d:%02d", whole / 3600, whole / 60 % 60, whole % 60);
}
