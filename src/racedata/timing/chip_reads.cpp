#include "racedata/timing/chip_reads.h"

#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/tables/former_files.h"
#include "racedata/clubs/same_club.h"
#include "racedata/timing/second_series.h"
#include "racedata/timing/time_text.h"

#include <QHash>
#include <QSet>

#include <algorithm>
#include <set>

namespace racedata {

using common::RaceTime;

namespace {

/// The table of teams is filled anew at every opening.
QString keyOfTeam(const QString& club)
{
    return clubKey(club).remove(u',');
}

/// Riders of a team have its own.
template <class Person>
QString keyOf(const Person& rider, const common::Race& race)
{
    const bool isTeam = common::rules::isTeamTimeTrial.holdsFor(race.kind());
    return isTeam ? keyOfTeam(rider.club) : QString::number(rider.id);
}

/// Older files spell teams with dots and blanks.
QString keyOf(const QString& line)
{
    return line.section(u',', 0, 0).remove(u'.').remove(u' ');
}

const QString formerArrival = QStringLiteral("abans");

/// "147,0,0,00:31:00:000,1,00:11:00:000,00:31:00:000": whose, in which run and where, his arrival, how many reads are
/// decided, and all of them. "147,0,0,abans,00:30:10:000,1,R,": a former arrival, how many were decided then, and that
/// he had withdrawn; behind that the result that was entered for him without an arrival.
QStringList linesOf(const Starters& starters, const common::Race& race)
{
    QStringList lines;
    for (const Starter& starter : starters) {
        const auto add = [&](TimingPoint at, const QStringList& items) {
            const QStringList whose = {keyOf(starter, race), QString::number(at.serie), QString::number(at.point)};
            lines.append((whose + items).join(u','));
        };
        for (const auto& [at, reads] : starter.chipReads) {
            QStringList items = {textOfTime(starter.arrival(at)), QString::number(reads.decided)};
            for (const RaceTime time : reads.times)
                items.append(textOfTime(time));
            add(at, items);
        }
        for (const auto& [at, arrivals] : starter.formerArrivals)
            for (const auto& [arrival, decided, hasWithdrawn, entered] : arrivals)
                add(at,
                    {formerArrival, textOfTime(arrival), QString::number(decided), hasWithdrawn ? "R" : "",
                        textOfTime(entered)});
    }
    return lines;
}

TimingPoint pointOf(const QStringList& items)
{
    return {items.value(1).toInt(), items.value(2).toInt()};
}

void write(platform::Transaction& transaction, const common::Race& race, const QStringList& lines)
{
    platform::changeTogether(transaction, {chipReadsFile});
    platform::writeLines(race.file(chipReadsFile), lines);
}

}

void readChipReads(const common::Race& race, Starters& starters)
{
    const auto lines = platform::readLines(race.file(chipReadsFile));
    if (!lines)
        return;
    QHash<QString, Starter*> byKey;
    for (Starter& starter : starters)
        byKey.insert(keyOf(starter, race), &starter);
    for (const QString& line : *lines) {
        const QStringList items = line.split(u',');
        Starter* starter = byKey.value(keyOf(line));
        if (!starter)
            continue;
        const TimingPoint at = pointOf(items);
        if (items.value(3) == formerArrival) {
            starter->formerArrivals[at].push_back({RaceTime::parse(items.value(4)), items.value(5).toULong(),
                items.value(6) == u"R", RaceTime::parse(items.value(7))});
            continue;
        }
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
    const QStringList lines = linesOf(after, race);
    if (lines == linesOf(before, race))
        return;
    QSet<QString> listed;
    for (const Starter& starter : after)
        listed.insert(keyOf(starter, race));
    QStringList ofOthers = platform::linesIn(race.file(chipReadsFile));
    ofOthers.removeIf([&](const QString& line) { return listed.contains(keyOf(line)); });
    write(transaction, race, lines + ofOthers);
}

ReadsSinceStart readsSinceStartOf(const Rider& rider, const common::Race& race)
{
    const QStringList lines = platform::linesIn(race.file(chipReadsFile));
    if (lines.isEmpty())
        return {};
    const bool isOfTeams = common::rules::isTeamTimeTrial.holdsFor(race.kind());
    const Starters starters = readStarters(race.database(), isOfTeams ? tables::teams : tables::riders);
    const auto his
        = std::ranges::find(starters, keyOf(rider, race), [&](const Starter& starter) { return keyOf(starter, race); });
    if (his == starters.end())
        return {};
    std::set<int> runs;
    for (const QString& line : lines) {
        const QStringList items = line.split(u',');
        const int serie = pointOf(items).serie;
        const auto start = his->start(serie);
        const auto isSinceStart = [&](const QString& read) { return RaceTime::storedOrZero(read) >= *start; };
        if (start && items.value(3) != formerArrival && std::ranges::any_of(items.mid(5), isSinceStart))
            runs.insert(serie);
    }
    ReadsSinceStart since;
    for (const int serie : runs)
        (keepsItsReads(serie, starters) ? since.areKept : since.canBeTakenAgain) = true;
    return since;
}

void removeChipReads(
    platform::Transaction& transaction, const common::Race& race, const std::vector<TimingPoint>& points)
{
    // The first of two runs is the only one before the second is prepared.
    const auto areAt = [&](const QString& line) {
        const TimingPoint at = pointOf(line.split(u','));
        return std::ranges::any_of(
            points, [&](TimingPoint each) { return each.point == at.point && (each.serie == 2) == (at.serie == 2); });
    };
    if (auto lines = platform::readLines(race.file(chipReadsFile)); lines && lines->removeIf(areAt) > 0)
        write(transaction, race, *lines);
}

void renameTeamInChipReads(const QString& folder, const QString& from, const QString& to)
{
    const QString path = platform::joined(folder, chipReadsFile);
    QStringList lines = platform::linesIn(path);
    const QString former = keyOfTeam(from), now = keyOfTeam(to);
    if (lines.isEmpty() || former == now)
        return;
    lines.removeIf([&](const QString& line) { return keyOf(line) == now; }); // of a team that has left
    for (QString& line : lines)
        if (keyOf(line) == former)
            line.replace(0, line.indexOf(u','), now);
    platform::writeLines(path, lines);
}

}
