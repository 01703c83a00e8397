#include "common/race/start_file.h"

#include "common/texts.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/record.h"
#include "platform/text/numbers.h"

namespace common {

namespace {

using Starter = RegistreSortidaCRI;
constexpr int recordLength = 99;

const std::vector<platform::Field<Starter>> fields = {
    {"dorsal", 0, 2, &Starter::dorsal},
    {"nom", 2, 12, &Starter::nom},
    {"cognom1", 14, 11, &Starter::cognom1},
    {"cognom2", 25, 11, &Starter::cognom2},
    {"categoria", 36, 5, &Starter::categoria},
    {"club", 41, 25, &Starter::club},
    {"publicitat", 66, 25, &Starter::publicitat},
    {"tempsSortida", 91, 8, &Starter::tempsSortida},
};

}

void writeStartOrder(const QString& path, const std::vector<RegistreSortidaCRI>& riders)
{
    const QByteArray empty = platform::emptyRecord(recordLength, fields);
    QByteArray bytes;
    for (const Starter& rider : riders)
        bytes += platform::writeRecord(rider, empty, fields);
    platform::writeBytes(path, bytes);
}

std::optional<std::vector<RegistreSortidaCRI>> readStartOrder(const QString& path)
{
    const auto bytes = platform::readBytes(path);
    if (!bytes)
        return {};
    std::vector<Starter> riders;
    for (qsizetype at = 0; at + recordLength <= bytes->size(); at += recordLength)
        riders.push_back(platform::readRecord(bytes->mid(at, recordLength), fields));
    return riders;
}

void writeStartHour(const QString& path, const StartHour& start)
{
    platform::writeLines(path,
        {start.hour.text(), start.interval.text(), platform::numberLine(start.lastRiders), start.lastInterval.text()});
}

std::optional<StartHour> readStartHour(const QString& path)
{
    const auto lines = platform::readItems(path);
    if (!lines)
        return {};
    const platform::Items items(*lines);
    const auto hour = RaceTime::parse(items.text(0));
    if (!hour)
        throw platform::Failure(text::noStartHourIn.with(path));
    const auto interval = [&](int line) { return RaceTime::parse(items.text(line)).value_or(RaceTime()); };
    return StartHour{*hour, interval(1), items.number(2), interval(3)};
}

}
