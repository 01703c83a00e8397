#include "racedata/timing/timed_results.h"
#include "support/office.h"

#include <gtest/gtest.h>

namespace racedata {

class TimedResults : public test::Office {
protected:
    template <class Work>
    std::vector<Rider> after(common::Race& race, Work work)
    {
        race.store(common::Change::finishes, work);
        return ridersOf(race);
    }
};

TEST_F(TimedResults, AreStoredAsTheyAreAndTakenBack)
{
    const auto race = this->race(3);
    const TimedFinish finish{
        "10:00:00:000", "10:32:10:456", "00:32:10", 456, "00:32:20", 456, racedata::Status::outsideLimit};
    auto riders = after(*race, [&](platform::Transaction& t) {
        t.run("UPDATE master SET arribada=5,clasificacio=5");
        desaTempsCorredor(t, 2, finish);
    });
    EXPECT_EQ(riders[1].tempsTotal, "00:32:20");
    EXPECT_EQ(riders[1].retirat, racedata::Status::outsideLimit);
    EXPECT_EQ(riders[1].clasificacio, 0);
    EXPECT_EQ(riders[0].arribada, 0) << "the order follows from the times now";
    EXPECT_EQ(riders[0].clasificacio, 5);

    TimedFinish none = finish;
    none.tempsArribada.clear();
    none.tempsSortida = "11:00:00:000";
    riders = after(*race, [&](platform::Transaction& t) { desaTempsImportat(t, 2, none); });
    EXPECT_EQ(riders[1].retirat, racedata::Status::notArrived);
    EXPECT_EQ(riders[1].temps, "");
    EXPECT_EQ(riders[1].tempsSortida, "10:00:00:000");
}

TEST_F(TimedResults, PointsOnTheWayAreCounted)
{
    const auto race = this->race(3);
    const auto riders = after(*race, [](platform::Transaction& t) {
        desaTempsIntermedi(t, 1, 2, "10:10:00:000", "00:10:00:000");
        desaTempsIntermedi(t, 3, 2, "10:11:00:000", "00:11:00:000");
        desaTempsIntermedi(t, 3, 2, "", "00:11:00:000");
    });
    EXPECT_EQ(comptaPasosIntermedis(riders), (std::array{0, 1, 0, 0}));
}

TEST(TeamTimes, DecideTheOrderAndGoToTheGeneralAsTheRaceSays)
{
    const struct {
        int mode;
        int withoutThousandths;
        const char* temps;
        int thousandths;
    } cases[] = {{0, 0, "00:30:00", 250}, {1, 1, "00:30:00", 0}, {2, 0, "00:00:00", 0}};
    for (const auto& c : cases) {
        std::vector<Team> teams(3);
        teams[0].temps = "00:31:00";
        teams[2].temps = "00:30:00";
        teams[2].centesimes = teams[2].centesimesTotals = 250;
        common::RegistreCursa record;
        record.modeTempsEquipCRE = c.mode;
        record.senseCentesimesGeneral = c.withoutThousandths;
        renumeraArribades(teams, record);
        EXPECT_EQ(teams[0].arribada, 2);
        EXPECT_EQ(teams[1].arribada, 0);
        EXPECT_EQ(teams[2].arribada, 1);
        EXPECT_EQ(teams[2].temps, c.temps);
        EXPECT_EQ(teams[2].centesimes, c.thousandths);
    }
}

}
