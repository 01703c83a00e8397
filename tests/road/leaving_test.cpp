#include "road/leaving.h"

#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/entries/rider_counts.h"
#include "road/arrivals_fixture.h"
#include "support/killed.h"

namespace road {

class FinishHandedOver : public ArrivalsFixture { };

TEST_F(FinishHandedOver, TheCountsOfOneRaceReachTheHeaderAndNeverTheRecordOfTheEvent)
{
    makeRace(5);
    race_->changeRecord(
        [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23','SUB21')"); });
    racedata::countRiders(*race_);
    const QString header = race_->file("dadesCursa.txt");
    platform::makeFolder(header);
    EXPECT_THROW(handOverFinish(ArrivalBook(race_, 1)), platform::Failure);
    EXPECT_EQ(race_->record().inscrits, 5);

    platform::removeFolder(header);
    handOverFinish(ArrivalBook(race_, 1));
    EXPECT_EQ(race_->record().inscrits, 5);
    const QString lines = platform::readLines(header)->join(u'\n');
    EXPECT_TRUE(lines.contains(" 2")) << lines.toStdString();
}

TEST_F(FinishHandedOver, AfterAPowerCutTheRecordHasTheCountsAndTheWinnerOfTheStoredFinish)
{
    makeRace(3);
    handOverFinish(ArrivalBook(race_, 0));
    const auto arrives = [&](int dorsal, int seconds) {
        ArrivalBook(race_, 0).store(
            {}, [&](racedata::Arrivals& list) { list.posaArribada(dorsal, {common::RaceTime::ofSeconds(seconds)}); });
    };
    arrives(2, 3600);
    handOverFinish(ArrivalBook(race_, 0));
    test::killedWithOpen(*race_, common::Job::finishEntry);
    sql("UPDATE master SET temps='01:00:10' WHERE dorsal=2");
    arrives(1, 3620);
    leaveInterruptedFinish(race_);
    EXPECT_EQ(race_->record().classificats, 2);
    EXPECT_EQ(race_->record().grup(1).tempsGuanyador, "01:00:10");
}

}
