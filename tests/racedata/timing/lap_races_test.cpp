#include "racedata/timing/lap_races.h"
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
    } cases[] = {{5, "0:05:00"}, {12.7, "0:12:00"}, {100, "1:40:00"}, {{}, "1:40:00"}};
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

TEST_F(LapRacesTest, TheTimingTakesTheRidersOfARace)
{
    const auto race = this->race(6);
    race->store(common::Change::riders, [&](platform::Transaction& t) {
        t.run("UPDATE master SET retirat='R' WHERE dorsal=1");
        t.run("UPDATE master SET retirat='', voltesG=3, temps='01:02:03' WHERE dorsal=4");
        const common::CategorySet elite({"ELITE"});
        const auto riders = carregaInscritsBTT(t, "master", elite, common::Ordering::parse("dorsal DESC;"));
        ASSERT_EQ(riders.size(), 2u);
        EXPECT_EQ(riders[0].dorsal, 4);
        EXPECT_EQ(llegeixVoltesPrimer(t, "master", elite)->temps, "01:02:03");
        EXPECT_TRUE(carregaInscritsBTT(t, "master", {}, {}).empty());
    });
    const auto riders = ridersOf(*race);
    EXPECT_EQ(riders[0].retirat, racedata::Status::withdrawn);
    EXPECT_EQ(riders[3].retirat, racedata::Status::notArrived);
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
