#include "racedata/timing/captured_bibs.h"

#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/tables/former_files.h"
#include "racedata/entries/team_table.h"
#include "racedata/timing/arrival_file.h"

#include <algorithm>
#include <map>
#include <set>

namespace racedata {

using common::RaceTime;

namespace {

/// An imported list has rows of its own: their ids then mean other riders.
int bibOf(const Starter& rider, const Starters& riders)
{
    const auto isHe = [&](const Starter& each) {
        return (each.DNI == rider.DNI && !rider.DNI.isEmpty())
            || (each.cognom1 == rider.cognom1 && each.cognom2 == rider.cognom2 && each.nom == rider.nom);
    };
    auto found = std::ranges::find(riders, rider.id, &Starter::id);
    if (found == riders.end() || !isHe(*found))
        found = std::ranges::find_if(riders, isHe);
    return found == riders.end() ? 0 : found->dorsal;
}

}

CapturedBibs::CapturedBibs(platform::Transaction& riders)
    : riders_(riders)
    , folder_(platform::folderOf(riders.database().path()))
{
    // In a trial of teams they are the numbers of teams.
    if (!platform::fileNames(folder_, "entradaCRI*.dat").isEmpty()
        && !platform::exists(platform::joined(folder_, files::timedTeams)))
        before_ = readStarters(riders, tables::riders);
}

void CapturedBibs::follow()
{
    if (before_.empty())
        return;
    const Starters now = readStarters(riders_, tables::riders);
    std::vector<int> bibs;
    std::set<int> given;
    for (const Starter& rider : before_) {
        bibs.push_back(bibOf(rider, now));
        if (rider.dorsal > 0 && bibs.back() != rider.dorsal)
            given.insert(bibs.back());
    }
    // The times of somebody who has left a list that is numbered anew are not those of the next with his bib.
    const auto isNobodys = [&](int bib) { return given.size() > 1 && given.contains(bib); };

    for (const TimingPoint at : pointsWithArrivals()) {
        // By bib and arrival: riders may share a bib, or have been without one for a while. By bib alone the other
        // times of a rider, which go on with whoever keeps it.
        std::map<std::pair<int, std::optional<RaceTime>>, int> moves;
        for (size_t i = 0; i < bibs.size(); ++i) {
            const int former = before_[i].dorsal;
            if (const auto arrival = before_[i].arrival(at))
                moves.try_emplace({former, arrival}, bibs[i]);
            if (former > 0)
                if (int& move = moves.try_emplace({former, {}}, bibs[i]).first->second; bibs[i] == former)
                    move = former;
        }
        const auto bibNow = [&](int former, const QString& time) {
            const auto arrival = RaceTime::parse(time);
            for (const auto& carrier :
                {std::pair(former, arrival), std::pair(0, arrival), std::pair(former, std::optional<RaceTime>())})
                if (const auto move = moves.find(carrier); move != moves.end() && move->second > 0)
                    return move->second;
            return isNobodys(former) ? 0 : former;
        };

        const auto file = arrivalFile(folder_, at);
        const std::vector<RegistreArribada> records = file.read();
        std::vector<RegistreArribada> followed = records;
        for (RegistreArribada& record : followed)
            record.dorsalEntrada = bibNow(record.dorsalEntrada, record.tempsEntrada);
        if (followed == records)
            continue;
        platform::changeTogether(riders_, {platform::nameOf(file.path())});
        file.rewrite(followed);
    }
}

}
