#include "racedata/timing/timed_results.h"
#include "support/office.h"

namespace racedata {

namespace {

std::optional<common::RaceTime> at(const char* text)
{
    return common::RaceTime::parse(QString(text));
}

QString totalOf(const Starter& starter)
{
    return starter.total() ? starter.total()->textWithThousandths() : QString();
}

}

class TimedResults : public test::Office { };

TEST_F(TimedResults, AreStoredAsTheyAreAndTakenBack)
{
    const auto race = this->race(3);
    const auto change = [&](auto work) {
        race->store(common::Change::finishes, [&](platform::Transaction& transaction) {
            const Starters before = readStarters(transaction, "master");
            Starters after = before;
            work(after[1]);
            storeStarters(transaction, "master", before, after);
            posaSeries(transaction);
        });
        return ridersOf(*race)[1];
    };

    Rider rider = change([](Starter& starter) {
        starter.setStart(0, at("10:00:00"));
        desaTempsCorredor(starter, {}, at("10:32:10:056"), TotalRule::betterRun);
    });
    EXPECT_EQ(rider.tempsArribada, "10:32:10:056");
    EXPECT_EQ(rider.tempsTotal, "00:32:10");
    EXPECT_EQ(rider.centesimesTotals, 56);
    EXPECT_EQ(rider.serie1, "32:10,056");
    EXPECT_EQ(rider.retirat, Status::arrived);

    rider = change([](Starter& starter) { desaTempsCorredor(starter, {}, {}, TotalRule::betterRun); });
    EXPECT_EQ(rider.retirat, Status::notArrived);
    EXPECT_EQ(rider.temps, "");
    EXPECT_EQ(rider.tempsSortida, "10:00:00:000");
}

TEST(TimedResult, IsNoneForAnArrivalThatMakesNoSense)
{
    for (const char* arrival : {"09:59:59:999", "110:00:00"}) {
        Starter starter;
        starter.setStart(0, at("10:00:00"));
        desaTempsCorredor(starter, {}, at(arrival), TotalRule::betterRun);
        EXPECT_EQ(starter.arrival({}), at(arrival));
        EXPECT_EQ(totalOf(starter), "");
        EXPECT_EQ(starter.retirat, Status::notArrived);
    }
}

TEST(TimedResult, OfTwoRunsFollowsTheRuleWhicheverRunIsWorkedOut)
{
    const struct {
        const char* first;
        const char* second;
        const char* better;
        const char* onlySecond;
    } cases[] = {
        {"00:03:07:040", "00:03:07:250", "00:03:07:040", "00:03:07:250"},
        {"00:03:08:040", "00:03:07:250", "00:03:07:250", "00:03:07:250"},
        {"00:03:08:040", "", "00:03:08:040", ""},
        {"", "00:03:07:250", "00:03:07:250", "00:03:07:250"},
    };
    for (const auto& c : cases)
        for (const int serie : {1, 2})
            for (const TotalRule rule : {TotalRule::betterRun, TotalRule::secondRun}) {
                Starter starter;
                desaTempsCorredor(starter, {1}, at(c.first), TotalRule::betterRun);
                desaTempsCorredor(starter, {2}, at(c.second), TotalRule::betterRun);
                calculaTempsCursa(starter, serie, rule);
                EXPECT_EQ(totalOf(starter), rule == TotalRule::betterRun ? c.better : c.onlySecond) << c.first;
            }
}

TEST(TimedResult, OfARunThatWasTypedWithoutAnArrivalOutlastsANewStart)
{
    Starter starter;
    starter.setTime({1}, at("00:03:05"));
    desaTempsCorredor(starter, {2}, at("00:03:50"), TotalRule::betterRun);
    starter.setStart(1, at("00:02:00"));
    calculaTempsCursa(starter, 1, TotalRule::betterRun);
    EXPECT_EQ(starter.time({1}), at("00:03:05"));
    EXPECT_EQ(starter.total(), at("00:03:05"));
}

TEST(TimedResult, PointsOnTheWayAreCounted)
{
    Starters starters(3);
    desaTempsCorredor(starters[0], {0, 2}, at("00:10:00"), TotalRule::betterRun);
    desaTempsCorredor(starters[2], {0, 2}, at("00:11:00"), TotalRule::betterRun);
    desaTempsCorredor(starters[2], {0, 2}, {}, TotalRule::betterRun);
    EXPECT_EQ(comptaPasosIntermedis(starters), (std::array{0, 1, 0, 0}));
    EXPECT_EQ(starters[0].retirat, Status::notArrived);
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
        Starters riders(3);
        riders[0].temps = "00:31:00";
        riders[2].temps = "00:30:00";
        riders[2].centesimes = riders[2].centesimesTotals = 250;
        common::RegistreCursa record;
        record.modeTempsEquipCRE = c.mode;
        record.senseCentesimesGeneral = c.withoutThousandths;
        renumeraArribades(riders, record);
        EXPECT_EQ(riders[0].arribada, 2);
        EXPECT_EQ(riders[1].arribada, 0);
        EXPECT_EQ(riders[2].arribada, 1);
        EXPECT_EQ(riders[2].temps, c.temps);
        EXPECT_EQ(riders[2].centesimes, c.thousandths);
    }
}

}
