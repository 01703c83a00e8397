#include "printing/classification/classified_race.h"

#include <gtest/gtest.h>

namespace printing {

using common::RaceCategory;
using common::Sport;

TEST(SportOfAReport, HasColumnsForLegsWhereTheRaceHasLegs)
{
    const struct {
        RaceCategory category;
        const char* legTimes;
        Sport chosen;
        Sport sport;
    } cases[] = {
        {RaceCategory::triatlo, "00:10:00-00:30:00-00:12:00-", Sport::cycling, Sport::triathlon},
        {RaceCategory::triatlo, "", Sport::triathlon, Sport::triathlon},
        {RaceCategory::none, "", Sport::triathlon, Sport::triathlon},
        {RaceCategory::escoles, "", Sport::triathlon, Sport::cycling},
        {RaceCategory::mountainBike, "", Sport::duathlon, Sport::cycling},
        {RaceCategory::mountainBike, "00:10:00-00:15:00-00:06:00-", Sport::triathlon, Sport::triathlon},
        {RaceCategory::atletisme, "", Sport::mountain, Sport::mountain},
    };
    for (const auto& [category, legTimes, chosen, sport] : cases) {
        SCOPED_TRACE(testing::Message() << int(category) << ' ' << legTimes);
        racedata::Rider rider;
        rider.tempsTotals = legTimes;
        EXPECT_EQ(sportOf({.category = category}, {rider}, chosen), sport);
    }
}

}
