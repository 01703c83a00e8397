#include "road/arrivals/start_offsets.h"

#include "platform/failure.h"
#include "road/arrivals_fixture.h"

namespace road {

class StartOffsetsOfFinish : public ArrivalsFixture { };

TEST_F(StartOffsetsOfFinish, OffsetsAreTakenOffTogetherWithTheTimeLimitOrNotAtAll)
{
    makeRace(2);
    sql("UPDATE master SET retirat='',arribada=dorsal,difTemps='0:00:00',temps='01:00:00'");
    sql("UPDATE master SET retirat='F',difTemps='0:01:00',temps='01:06:30' WHERE dorsal=2");
    ArrivalBook book(race_, 0);
    book.setPercent(10);
    const QString times = "temps||retirat", before = "01:00:00 01:06:30F";
    ASSERT_EQ(stored(times), before);

    sql("CREATE TRIGGER refuse BEFORE UPDATE OF retirat ON master BEGIN SELECT raise(ABORT,'no'); END");
    EXPECT_THROW(restaDifTemps(book), platform::Failure);
    EXPECT_EQ(stored(times), before);
    sql("DROP TRIGGER refuse");
    EXPECT_EQ(restaDifTemps(book), 1);
    EXPECT_EQ(stored(times), "01:00:00 01:05:30");
    EXPECT_EQ(book.arrivals().last()->temps, "01:05:30");
}

TEST_F(StartOffsetsOfFinish, AnOffsetIsTakenOffOnceFromEachFinish)
{
    makeRace(4);
    sql("UPDATE master SET difTemps='0:05:00'");
    ArrivalBook book(race_, 0);
    const auto arrives = [&](int dorsal, int minutes) {
        book.store({},
            [&](racedata::Arrivals& list) { list.posaArribada(dorsal, {common::RaceTime::ofSeconds(minutes * 60)}); });
    };
    arrives(1, 65);
    arrives(2, 66);
    EXPECT_EQ(dorsalsWithOffset(book), QStringList({"1", "2"}));
    EXPECT_EQ(restaDifTemps(book), 2);
    EXPECT_EQ(dorsalsWithOffset(book), QStringList());
    EXPECT_EQ(restaDifTemps(book), 0);

    arrives(3, 72); // forgotten until now
    arrives(2, 67); // entered again
    book.store({}, [](racedata::Arrivals& list) { list.posaTemps(1, common::RaceTime::ofSeconds(3601)); });
    EXPECT_EQ(restaDifTemps(book), 2);
    EXPECT_EQ(stored("temps"), "01:00:01 01:02:00 01:07:00 ");
}

TEST_F(StartOffsetsOfFinish, AnOffsetThatMayBeMissingIsNamedAlsoWhereAllRacesAreEnteredTogether)
{
    makeRace(7);
    race_->changeRecord(
        [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB21','SUB23','FEMEN')"); });
    sql("UPDATE master SET categoria=CASE WHEN id<3 THEN 'ELITE' WHEN id<5 THEN 'SUB21' WHEN id<7 THEN 'SUB23' "
        "ELSE 'FEMEN' END");
    sql("UPDATE master SET difTemps=CASE categoria WHEN 'SUB21' THEN '0:05:00' WHEN 'SUB23' THEN '0:10:00' ELSE '' "
        "END");
    for (const int number : {0, 2})
        EXPECT_EQ(dorsalsWithOtherOffset(ArrivalBook(race_, number)), QStringList("7"));
    EXPECT_EQ(dorsalsWithOtherOffset(ArrivalBook(race_, 1)), QStringList());
}

TEST_F(StartOffsetsOfFinish, WhoIsEnteredAgainInATimeTrialByTheClockLosesHisOffsetAgain)
{
    makeRace(1);
    race_->changeRecord([&](common::RegistreCursa& record) {
        record.modalitat = installation().word(common::RaceType::contrarrellotgeIndividual);
    });
    sql("UPDATE master SET difTemps='0:02:00'");
    ArrivalBook book(race_, 0);
    for (const int seconds : {22 * 60 + 10, 22 * 60 + 11}) {
        book.store({}, [&](racedata::Arrivals& list) { list.posaArribada(1, {common::RaceTime::ofSeconds(seconds)}); });
        EXPECT_EQ(restaDifTemps(book), 1);
    }
    EXPECT_EQ(stored("temps"), "00:20:11");
}

}
