#include "racedata/bibs/captured_bibs.h"

#include "common/race/race_clock.h"
#include "platform/files/paths.h"
#include "platform/tables/former_files.h"
#include "platform/text/listed.h"
#include "racedata/clubs/team_table.h"
#include "racedata/texts.h"
#include "racedata/timing/arrival_file.h"
#include "racedata/timing/start_times.h"

#include <algorithm>
#include <set>

namespace racedata {

using common::RaceTime;

namespace {

/// He was seen to, has arrived, or the race clock has passed his start.
bool hasLeft(const Starter& rider, int serie, std::optional<RaceTime> reading)
{
    const auto start = rider.start(serie);
    return start && (rider.hasStarted(serie) || rider.arrival({serie}) || start <= reading);
}

}

void moveCapturedTimes(platform::Transaction& riders, const BibMoves& moves, const Starters& list, MovedPlaces& places)
{
    const QString folder = platform::folderOf(riders.database().path());
    if (platform::exists(platform::joined(folder, files::timedTeams)))
        return; // the bibs are those of teams
    std::set<int> former;
    for (const BibMoves::Move& rider : moves.riders())
        former.insert(rider.before.id);
    for (const TimingPoint at : pointsWithArrivals()) {
        const auto file = arrivalFile(folder, at);
        const std::vector<RegistreArribada> records = file.read();
        if (records.empty())
            continue;
        // Riders may share a bib, or have been without one for a while.
        std::map<std::pair<int, RaceTime>, std::optional<int>> byArrival;
        for (const BibMoves::Move& rider : moves.riders())
            if (const auto arrival = rider.before.arrival(at))
                byArrival.emplace(std::pair(rider.before.dorsal, *arrival), rider.bibNow);
        for (const Starter& rider : list)
            if (const auto arrival = rider.arrival(at); arrival && !former.contains(rider.id))
                byArrival.emplace(std::pair(0, *arrival), rider.dorsal);
        std::vector<RegistreArribada> followed = records;
        for (RegistreArribada& record : followed) {
            const auto rider = byArrival.find({record.dorsalEntrada, RaceTime::storedOrZero(record.tempsEntrada)});
            const int before = record.dorsalEntrada;
            const int now = (rider == byArrival.end() ? moves.bibNow(before) : rider->second).value_or(0);
            record.dorsalEntrada = now;
            if (before > 0 && now > 0 && now != before)
                places.addFollowed(text::capturedTimes, before, now);
        }
        const auto changed = std::ranges::mismatch(followed, records).in1;
        if (changed == followed.end())
            continue;
        platform::changeRecordsTogether(riders, platform::nameOf(file.path()));
        file.correct(size_t(changed - followed.begin()), std::span(changed, followed.end()));
    }
}

QString startsWithNewBibs(const QString& folder, const BibMoves& moves)
{
    std::vector<BibMoves::Move> changed;
    std::ranges::copy_if(moves.riders(), std::back_inserter(changed), [](const BibMoves::Move& rider) {
        return rider.isListed && rider.bibNow > 0 && rider.bibNow != rider.before.dorsal;
    });
    if (changed.empty())
        return {};
    std::set<int> bibs;
    for (const int serie : {1, 2}) {
        const auto reading = common::RaceClock(clockFile(folder, serie)).reading();
        const auto left = [&](const BibMoves::Move& rider) { return hasLeft(rider.before, serie, reading); };
        if (std::ranges::none_of(moves.riders(), left))
            continue;
        for (const BibMoves::Move& rider : changed)
            if (rider.before.start(serie))
                bibs.insert(*rider.bibNow);
    }
    return bibs.empty() ? QString() : text::startsKeptWithNewBibs.with(platform::listed(bibs));
}

}
