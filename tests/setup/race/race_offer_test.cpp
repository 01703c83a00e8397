#include "setup/race/race_offer.h"

#include <gtest/gtest.h>

namespace setup {

using common::Competition;
using common::RaceCategory;
using common::RaceType;
using common::Sport;

namespace {

Offer offerTo(RaceType type, RaceCategory category, bool circuit, Competition competition = Competition::oneDay,
    bool track = false)
{
    return Offer::to({Sport::cycling, competition, track, settled({type, category, circuit}, Sport::cycling)});
}

}

TEST(RaceOfferTest, TheWayIsToldAsTheRaceGoes)
{
    const struct {
        const char* race;
        RaceType type;
        RaceCategory category;
        bool circuit;
        Distances distances;
        bool passes;
    } cases[] = {
        {"road", RaceType::linea, RaceCategory::juniors, false, Distances::total, true},
        {"circuit", RaceType::linea, RaceCategory::juniors, true, Distances::laps, false},
        {"points race always on a circuit", RaceType::sprintsPerPunts, RaceCategory::juniors, false, Distances::laps,
            false},
        {"elimination", RaceType::eliminacio, RaceCategory::juniors, false, Distances::none, false},
        {"mountain bike", RaceType::linea, RaceCategory::mountainBike, true, Distances::lapGroups, false},
        {"mountain bike marathon", RaceType::linea, RaceCategory::mountainBike, false, Distances::total, true},
        {"mountain bike, starting in groups", RaceType::contrarrellotgeGrups, RaceCategory::mountainBike, true,
            Distances::laps, false},
        {"cyclo-cross time trial", RaceType::contrarrellotgeIndividual, RaceCategory::cicloCross, true,
            Distances::lapGroups, false},
        {"mountain run against the clock", RaceType::contrarrellotgeIndividual, RaceCategory::atletisme, true,
            Distances::laps, false},
        {"mountain run", RaceType::linea, RaceCategory::atletisme, true, Distances::lapGroups, false},
        {"schools", RaceType::linea, RaceCategory::escoles, false, Distances::severalRaces, false},
        {"downhill", RaceType::linea, RaceCategory::descens, false, Distances::total, false},
        {"duathlon", RaceType::linea, RaceCategory::duatlo, false, Distances::twoLegs, false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.race);
        const Offer offer = offerTo(c.type, c.category, c.circuit);
        EXPECT_EQ(offer.distancies, c.distances);
        EXPECT_EQ(offer.passosIntermedis, c.passes);
    }
}

TEST(RaceOfferTest, AStageHasItsOwnOptionsAndNoOthers)
{
    const Offer stage
        = offerTo(RaceType::contrarrellotgeIndividual, RaceCategory::juniors, false, Competition::stageRace);
    EXPECT_TRUE(stage.proleg && stage.opcionsEtapa);
    EXPECT_FALSE(stage.master || stage.llicencies || stage.llistarRetirats || stage.passosIntermedis);
    EXPECT_EQ(stage.categoria, Choice::fixed);
    EXPECT_FALSE(offerTo(RaceType::linea, RaceCategory::juniors, false, Competition::stageRace).proleg);
    EXPECT_FALSE(offerTo(RaceType::contrarrellotgeIndividual, RaceCategory::juniors, false).proleg);
}

TEST(RaceOfferTest, ATrackMeetingHasEventsInsteadOfADistance)
{
    const Offer meeting = offerTo(RaceType::linea, RaceCategory::pista, false, Competition::challenge, true);
    EXPECT_TRUE(meeting.llargadaPista);
    EXPECT_EQ(meeting.distancies, Distances::none);
    EXPECT_FALSE(meeting.premis || meeting.foraControl || meeting.prioritatPuntuacio || meeting.master);
}

TEST(RaceOfferTest, ACategoryCanDecideTheType)
{
    EXPECT_EQ(
        settled({RaceType::linea, RaceCategory::descens}, Sport::cycling).type, RaceType::contrarrellotgeIndividual);
    EXPECT_EQ(settled({}, Sport::triathlon).category, RaceCategory::triatlo);
    EXPECT_TRUE(settled({}, Sport::triathlon).circuit);
    EXPECT_FALSE(settled({}, Sport::mountain).circuit);
}

}
