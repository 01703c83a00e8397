#include "racedata/entries/tidied.h"

#include "platform/text/codepage.h"
#include "racedata/categories/category_of_rider.h"

#include <QRegularExpression>

namespace racedata {

QString withoutGroups(const QString& text)
{
    static const QRegularExpression inGroups(R"(^(\+?[0-9]+|\(\+[0-9]+\))( [0-9]+)+$|^([0-9]{3}[.-]){3}[0-9]{2}$)");
    const QString plain = text.simplified(); // some blanks are such as keep a number in one line
    const QString number = inGroups.match(plain).hasMatch() ? QString(plain).remove(QRegularExpression("[ .-]")) : text;
    return number.size() > longestBib ? number : text; // else they are bibs
}

QString tidied(const QString& text)
{
    QString result = platform::withoutApostrophes(text);
    while (result.endsWith(u' '))
        result.chop(1);
    return result;
}

QString withoutNull(const QString& line)
{
    return line == "Null" || line == "Nulo" ? QString() : line;
}

void fillIn(QString& text, const QString& otherwise)
{
    if (text.trimmed().isEmpty())
        text = otherwise;
}

void tidy(Rider& rider, const Columns<Rider>& columns)
{
    for (const auto* column : columns) {
        const auto* member = std::get_if<QString Rider::*>(&column->member);
        if (!member)
            continue;
        QString& text = rider.*(*member);
        if (text.size() > column->width)
            text = withoutGroups(text);
        text = tidied(text.left(column->width)); // cut first: the last character that fits may be a blank
    }
    takeSexFromCategory(rider);
}

Rider tidied(Rider rider)
{
    tidy(rider, entryColumns());
    return rider;
}

}
