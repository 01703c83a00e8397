#include "racedata/timing/start_order_file.h"

#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/text/codepage.h"
#include "platform/text/listed.h"
#include "platform/text/numbers.h"
#include "racedata/conditions.h"
#include "racedata/texts.h"

#include <QRegularExpression>

#include <set>

namespace racedata {

namespace {

int placeOfKey(OrderFile kind)
{
    switch (kind) {
    case OrderFile::riders:
        return 5;
    case OrderFile::teams:
        return 3;
    case OrderFile::classification:
        break;
    }
    return 2;
}

QString bare(const QString& value)
{
    const QString text = value.trimmed();
    return text.size() >= 2 && text.startsWith(u'"') && text.endsWith(u'"') ? text.mid(1, text.size() - 2).trimmed()
                                                                            : text;
}

}

OrderLines OrderLines::read(const QString& path, OrderFile kind)
{
    const auto bytes = platform::readBytes(path);
    if (!bytes)
        throw platform::Failure(text::orderFileIsMissing.with(path));
    return of(platform::fromForeignCode(*bytes).split(u'\n'), kind);
}

OrderLines OrderLines::of(const QStringList& lines, OrderFile kind)
{
    static const QRegularExpression separators("[,;\t]");
    OrderLines file;
    const int place = placeOfKey(kind);
    for (int number = 1; const QString& line : lines) {
        // The order is a whole number: what ends it parts the other values too. Names may hold commas.
        const qsizetype end = line.indexOf(separators);
        const QChar separator = end < 0 ? u',' : line[end];
        const auto value = [&](int from, int to) { return bare(line.section(separator, from, to)); };
        const auto order = platform::parseWhole(value(0, 0));
        const QString key = value(place, kind == OrderFile::teams ? -1 : place);
        if (order > 0 && !key.isEmpty())
            file.lines.push_back({number, *order, key, kind == OrderFile::riders ? value(6, -1) : QString()});
        else if (!line.trimmed().isEmpty())
            file.leftOut.push_back(number);
        ++number;
    }
    return file;
}

QString OrderImport::outcome() const
{
    const QString lines = leftOut.empty() ? text::orderLinesTaken.with(taken)
                                          : text::orderLinesLeftOut.with(taken, int(leftOut.size()),
                                              platform::listed(std::set(leftOut.begin(), leftOut.end())));
    return (lines + u'\n' + remark).trimmed();
}

void demandRiders(const OrderImport& import)
{
    if (import.taken == 0)
        throw platform::Failure(text::orderFileNamesNobody);
}

}
