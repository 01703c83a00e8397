#include "racedata/bibs/captured_bibs.h"

#include "platform/files/paths.h"
#include "platform/tables/former_files.h"
#include "racedata/clubs/team_table.h"
#include "racedata/texts.h"
#include "racedata/timing/arrival_file.h"

#include <algorithm>
#include <set>

namespace racedata {

using common::RaceTime;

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

}
