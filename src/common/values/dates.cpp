#include "common/values/dates.h"

#include "platform/text/numbers.h"

#include <QLocale>
#include <QStringList>

namespace common {

std::optional<QDate> parseDate(const QString& text)
{
    const QStringList parts = QString(text.trimmed()).replace(u'-', u'/').replace(u'.', u'/').split(u'/');
    if (parts.size() != 3)
        return {};
    const auto day = platform::parseWhole(parts[0]);
    const auto month = platform::parseWhole(parts[1]);
    const auto year = platform::parseWhole(parts[2]);
    if (!day || !month || !year)
        return {};
    const QDate date(*year < 100 ? 2000 + *year : *year, *month, *day);
    return date.isValid() && date.year() / 100 == 20 ? std::optional(date) : std::nullopt;
}

std::optional<QDate> parseForeignDate(QString text, int latestYear)
{
    text.replace(u'-', u'/').replace(u'.', u'/');
    for (const char* form : {"d/M/yyyy", "yyyy/M/d"})
        if (const QDate date = QDate::fromString(text, form); date.isValid())
            return date;
    const auto date = parseDate(text); // of two figures for the year
    return date && date->year() > latestYear ? date->addYears(-100) : date;
}

QString storedDate(QDate date)
{
    return date.toString("dd/MM/yy");
}

QString dayText(QDate day)
{
    const QLocale locale;
    QString name = locale.dayName(day.dayOfWeek());
    name[0] = name[0].toUpper();
    return QString("%1 - %2 - %3 - %4")
        .arg(name, day.toString("dd"), locale.standaloneMonthName(day.month()), day.toString("yyyy"));
}

}
