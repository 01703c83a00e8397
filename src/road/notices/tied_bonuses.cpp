#include "road/notices/tied_bonuses.h"

#include "common/stored_names.h"
#include "common/values/times.h"
#include "racedata/event_race.h"
#include "racedata/rider.h"
#include "racedata/rows.h"
#include "results/texts.h"
#include "road/texts.h"

#include <map>

namespace road {

using common::RaceTime;
using racedata::Rider;

QString remarkOnTiedBonuses(const common::Race& event)
{
    static const auto columns = racedata::columnsNamed<Rider>({"dorsal", "retirat", "arribada", "exequoArr", "temps",
        "centesimes", "bonifManual", "bonifMeta", "categoria", "numCursa"});
    const auto riders = racedata::readRows<Rider>(event.database(), tables::riders, columns);
    QStringList named;
    for (const racedata::EventRace& race : racedata::racesToClassify(event)) {
        struct DeadHeat {
            bool hasBonus = false;
            std::map<RaceTime, QStringList, std::greater<>> bibs; ///< by the seconds that they have
        };
        // Two groups that were tied one behind the other may share a number.
        std::map<std::tuple<int, QString, int>, DeadHeat> deadHeats;
        for (const Rider& rider : riders) {
            if (rider.exequoArr != u'*' || !racedata::hasCrossedTheLine(rider.retirat) || !race.has(rider))
                continue;
            DeadHeat& tied = deadHeats[{rider.arribada, rider.temps, rider.centesimes}];
            const RaceTime atFinish = RaceTime::storedOrZero(rider.bonifMeta);
            tied.hasBonus = tied.hasBonus || atFinish > RaceTime();
            tied.bibs[atFinish + RaceTime::storedOrZero(rider.bonifManual)].append(QString::number(rider.dorsal));
        }
        for (const auto& [place, tied] : deadHeats)
            if (tied.hasBonus && tied.bibs.size() > 1)
                for (const auto& [bonus, bibs] : tied.bibs)
                    named.append(QString("%1 (%2 s)").arg(bibs.join(", ")).arg(bonus.seconds()));
    }
    return named.isEmpty() ? QString() : text::tiedWithOtherBonuses.with(named.join("; "), text::bonificacio.trimmed());
}

}
