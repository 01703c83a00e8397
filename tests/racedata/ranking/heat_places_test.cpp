#include "racedata/ranking/classification.h"

#include <gtest/gtest.h>

namespace racedata {
namespace {

/// "2*:3 7seg.": place, tie, bib and gap of riders who have these arrivals and times.
QString placesOf(std::initializer_list<std::pair<int, const char*>> results)
{
    std::vector<Rider> riders;
    for (const auto& [arribada, total] : results) {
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
    return places.join(", ");
}

TEST(HeatPlaces, DecideAmongRidersWhoseTimesTheHeatsHaveCleared)
{
    const char* const ofHeat = "00:00:00";
    EXPECT_EQ(placesOf({{2, ofHeat}, {1, ofHeat}, {2, ofHeat}, {4, ofHeat}, {5, "00:01:10"}, {6, "00:01:10"},
                  {7, "00:01:12"}}),
        "1:2, 2*:1, 2*:3, 4:4, 5*:5, 5*:6 mt., 7:7 2seg.");
    EXPECT_EQ(placesOf({{1, "00:01:05"}, {2, "00:01:06"}, {4, ofHeat}, {3, ofHeat}, {5, "00:01:12"}}),
        "1:1, 2:2 1seg., 3:4, 4:3, 5:5 7seg.")
        << "the first heat is still to come";
}

}
}
