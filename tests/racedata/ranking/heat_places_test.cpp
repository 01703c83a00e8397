#include "racedata/ranking/classification.h"

#include <gtest/gtest.h>

namespace racedata {
namespace {

TEST(HeatPlaces, DecideAmongRidersWhoseTimesTheHeatsHaveCleared)
{
    std::vector<Rider> riders;
    for (const auto& [arribada, total] : {std::pair{2, "00:00:00"}, {1, "00:00:00"}, {2, "00:00:00"}, {4, "00:00:00"},
             {5, "00:01:10"}, {6, "00:01:10"}, {7, "00:01:12"}}) {
        Rider& rider = riders.emplace_back();
        rider.dorsal = int(riders.size());
        rider.arribada = arribada;
        rider.tempsTotal = total;
    }
    RankingRules rules;
    rules.kind.type = common::RaceType::contrarrellotgeGrups;
    rules.order = common::Ordering::parse("voltes,tempstotal,centesimesTotals,arribada,dorsal");
    rules.tied = columnsNamed<Rider>({"tempsTotal", "centesimesTotals"});
    classifica(riders, rules);

    QStringList places;
    for (const Rider& rider : riders)
        places << QString("%1%2:%3 %4%5")
                      .arg(rider.clasificacio)
                      .arg(rider.exequo)
                      .arg(rider.dorsal)
                      .arg(rider.diferencia, rider.Unitats.trimmed())
                      .trimmed();
    EXPECT_EQ(places.join(", "), "1:2, 2*:1, 2*:3, 4:4, 5*:5, 5*:6 mt., 7:7 2seg.");
}

}
}
