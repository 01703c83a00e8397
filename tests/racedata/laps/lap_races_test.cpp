#include "racedata/laps/lap_races.h"
#include "support/office.h"

namespace racedata {

class LapRacesTest : public test::Office { };

TEST_F(LapRacesTest, ARaceTakesTheCategoriesOfItsGroups)
{
    common::RegistreCursa record;
    record.grup(1) = {{}, "'ELITE','SUB23',)", 0, 4, 0, {}, 0};
    record.grup(2) = {{}, "'JUNIO',)", 0, 3, 0, {}, 0};
    record.grup(3) = {{}, "'CADET',)", 0, 2, 0, {}, 0};
    const struct {
        int race;
        QStringList codes;
        double laps;
    } cases[] = {{1, {"ELITE", "SUB23", "CADET"}, 4}, {2, {"JUNIO"}, 3}, {3, {}, 0}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.race);
        const RaceOfGroups race = categoriesCursa(record, "121000000", c.race);
        EXPECT_EQ(race.categories.codes(), c.codes);
        EXPECT_EQ(race.voltes, c.laps);
    }
}

TEST_F(LapRacesTest, RidersGetLapsAndStartOfTheirCategory)
{
    const auto race = this->race(6);
    const struct {
        std::optional<double> minutes;
        QString offset;
    } cases[] = {{5, "0:05:00"}, {12.5, "0:12:30"}, {100, "1:40:00"}, {{}, "1:40:00"}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.offset.toStdString());
        race->store(common::Change::riders, [&](platform::Transaction& t) {
            posaVoltesCategoria(t, "master", "SUB23", {5, c.minutes, {}});
        });
        for (const Rider& rider : ridersOf(*race)) {
            const bool meant = rider.categoria == "SUB23";
            EXPECT_EQ(rider.nVoltes, meant ? 5 : 0);
            EXPECT_EQ(rider.difTemps, meant ? c.offset : QString());
        }
    }
}

TEST_F(LapRacesTest, TwoComputersCompareTheirArrivals)
{
    const ArrivalsCompared longer = comparaDorsalsBTT({7, 4, 9}, {7, 4});
    EXPECT_FALSE(longer.equal);
    EXPECT_EQ(longer.missingThere, std::vector{9});
    const ArrivalsCompared shuffled = comparaDorsalsBTT({7, 4}, {4, 7});
    EXPECT_FALSE(shuffled.equal);
    EXPECT_TRUE(shuffled.missingHere.empty() && shuffled.missingThere.empty());
}

}
