#include "racedata/timing/chip_reads.h"

#include "platform/files/files.h"
#include "platform/tables/former_files.h"

#include <algorithm>

namespace racedata {

using common::RaceTime;

namespace {

/// "147,0,0,00:31:00:000,1,00:11:00:000,00:31:00:000": whose, in which run and where, his arrival, how many reads are
/// decided, and all of them.
QStringList linesOf(const Starters& starters)
{
    QStringList lines;
    for (const Starter& starter : starters)
        for (const auto& [at, reads] : starter.chipReads) {
            const auto arrival = starter.arrival(at);
            QStringList items = {QString::number(starter.id), QString::number(at.serie), QString::number(at.point),
                arrival ? arrival->textWithThousandths() : QString(), QString::number(reads.decided)};
            for (const RaceTime time : reads.times)
                items.append(time.textWithThousandths());
            lines.append(items.join(u','));
        }
    return lines;
}

}

void readChipReads(const common::Race& race, Starters& starters)
{
    for (const QString& line : platform::readLines(race.file(chipReadsFile)).value_or(QStringList())) {
        const QStringList items = line.split(u',');
        const auto starter = std::ranges::find(starters, items.value(0).toInt(), &Starter::id);
        if (starter == starters.end())
            continue;
        const TimingPoint at{items.value(1).toInt(), items.value(2).toInt()};
        ChipReads& reads = starter->chipReads[at];
        for (const QString& item : items.mid(5))
            reads.times.push_back(RaceTime::storedOrZero(item));
        const bool isSame = RaceTime::parse(items.value(3)) == starter->arrival(at);
        reads.decided = isSame ? std::min(items.value(4).toULong(), reads.times.size()) : reads.times.size();
    }
}

void storeChipReads(
    platform::Transaction& transaction, const common::Race& race, const Starters& before, const Starters& after)
{
    const QStringList lines = linesOf(after);
    if (lines == linesOf(before))
        return;
    platform::changeTogether(transaction, {chipReadsFile});
    platform::writeLines(race.file(chipReadsFile), lines);
}

}
