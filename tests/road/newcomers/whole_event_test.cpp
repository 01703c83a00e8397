#include "platform/failure.h"
#include "road/arrivals/start_offsets.h"
#include "road/finish_fixture.h"
#include "road/texts.h"

#include <gtest/gtest.h>

namespace road {

class NewcomersOfAnEvent : public FinishFixture { };

TEST_F(NewcomersOfAnEvent, InAWholeEventTheTimeOfTheLastToComeInIsProposedWhicheverRaceHeRidesIn)
{
    openEvent(9);
    keys("2 00:59:00 1");
    EXPECT_EQ(entry_->boxes().temps, "00:59:00") << "he wins the other race, in one group with 2";
    entry_->cancel();
    clock_.pass(std::chrono::seconds(30));
    keys("1");
    EXPECT_EQ(entry_->boxes().temps, "") << "he came in alone";
    keys("01:00:00 8");
    EXPECT_EQ(entry_->boxes().temps, "01:00:00") << "he may have come in the same group";
    start(0); // the window is opened again
    keys("8");
    EXPECT_EQ(entry_->boxes().temps, "") << "the race of 1 may have started hours earlier";
}

TEST_F(NewcomersOfAnEvent, InAWholeEventWhoeverWasForgottenGivesHisTimeToNobodyWhereAllHaveOneClock)
{
    const struct {
        const char* what;
        const char* typed;
        const char* proposed;
    } cases[] = {
        {"one clock", "2 02:51:56 1 02:51:56 5 02:52:10 4 02:52:10 8 02:52:29 7 02:51:56", "02:52:29"},
        {"started an hour apart", "1 02:51:56 2 01:52:10 4 02:52:29 5 01:52:35", "01:52:35"},
        {"one race after the other", "1 01:00:00 4 01:04:00 2 00:59:00 5 01:01:00", "01:01:00"},
        {"the same, and one of the first race was forgotten",
            "1 01:00:00 4 01:04:00 2 00:59:00 5 01:01:00 7 01:02:00 8 01:02:30", "01:02:30"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        openEvent(15);
        keys(c.typed);
        keys("11");
        EXPECT_EQ(entry_->boxes().temps, c.proposed);
    }
}

TEST_F(NewcomersOfAnEvent, WhenTheEntryOfAWholeEventIsOpenedAgainTheLastOfAllRacesTellsAndIsNamed)
{
    openEvent(9);
    keys("1 02:51:30 2 02:51:40 4 02:56:12"); // in a whole event they come in among each other
    const QString whose = text::timeOfOneNeighbour.with(5, 4, "02:56:12", 2, "02:51:40");
    start(0);
    EXPECT_EQ(list(), "1 2 4") << "one clock tells who crossed first";
    keys("5");
    EXPECT_EQ(entry_->boxes().temps, "02:56:12");
    keys(entry_->boxes().temps);
    EXPECT_EQ(entry_->remark(), whose);
    keys("8");
    keys(entry_->boxes().temps);
    EXPECT_EQ(rider(8)->temps, "02:56:12");
    EXPECT_EQ(entry_->remark(), "") << "once is enough";

    for (const int dorsal : {5, 8})
        doOnce(dorsal, EntryMode::remove);
    start(0);
    entry_->setEntersTimes(false);
    keys("5");
    EXPECT_EQ(rider(5)->temps, "02:56:12");
    EXPECT_EQ(entry_->remark(), whose);
}

TEST_F(NewcomersOfAnEvent, WhereTheLastArrivalMayHaveAnotherClockNobodyIsGivenItsTime)
{
    openEvent(15);
    keys("1 03:00:00 4 03:20:00 2 01:30:00"); // in the morning, and in the afternoon
    start(0);
    keys("5");
    EXPECT_EQ(entry_->boxes().temps, "");
    entry_->cancel();
    pickTwice(5);
    EXPECT_FALSE(rider(5)->hasArrived());
    entry_->cancel();
    entry_->setEntersTimes(false);
    keys("5");
    EXPECT_EQ(entry_->boxes().focus, FinishBox::temps) << "the others need only their bibs";
    EXPECT_FALSE(entry_->remark().isEmpty());
    keys("01:31:00 8 11");
    EXPECT_EQ(rider(11)->temps, "01:31:00");
    EXPECT_EQ(entry_->problem(), "");
}

TEST_F(NewcomersOfAnEvent, WhoeverIsInsertedBehindARiderWithAnotherClockIsGivenNobodysTime)
{
    openEvent(15);
    keys("1 02:51:56 2 01:52:10 4 02:52:29 5 01:52:35"); // they started an hour apart
    press(4, EntryMode::insert);
    pickTwice(7);
    EXPECT_EQ(entry_->boxes().temps, "");
    EXPECT_FALSE(rider(7)->hasArrived());
    keys("02:52:10");
    EXPECT_EQ(list(), "1 2 7 4 5");
    press(5, EntryMode::insert);
    keys("10");
    EXPECT_EQ(entry_->boxes().temps, "02:52:29") << "4 rides in his race";

    start(0);
    EXPECT_EQ(list(), "1 2 7 4 5");

    openEvent(15, 1);
    keys("1 02:51:56 4 02:52:29");
    start(2);
    keys("2 01:52:10 5 01:52:35");
    start(0);
    EXPECT_EQ(list(), "1 4 2 5") << "nothing tells who of two races crossed first";
    press(2, EntryMode::insert);
    EXPECT_THROW(keys("13 02:52:15"), platform::Failure);
    EXPECT_EQ(entry_->refusals().dorsals(), std::vector{13});
}

TEST_F(NewcomersOfAnEvent, RacesThatHaveStartedApartOnOneClockHaveTheirLastArrivalByThatClock)
{
    openEvent(9);
    sql("UPDATE master SET difTemps='0:10:00' WHERE categoria='SUB23'");
    start(0);
    keys("2 01:30:00 1 01:30:30 5 01:35:00");
    restaDifTemps(entry_->book());
    start(0);
    keys("4");
    EXPECT_EQ(entry_->boxes().temps, "01:35:00") << "the list shows 01:25:00 for 5";
    keys("01:36:00 8");
    EXPECT_EQ(entry_->boxes().temps, "01:26:00");
}

TEST_F(NewcomersOfAnEvent, WhoeverComesInBehindADeletionIsProposedTheTimeOfTheLastOfAllRaces)
{
    openEvent(9);
    keys("2 01:20:00 5 01:20:10 1 01:20:20");
    doOnce(5, EntryMode::remove);
    entry_->goToDorsal();
    pickTwice(8);
    EXPECT_EQ(rider(8)->temps, "01:20:20");
}

TEST_F(NewcomersOfAnEvent, BehindTheWinnerOfTheOtherRaceWhoHasNoTimeTheNextRiderIsEntered)
{
    openEvent(9);
    keys("1 01:30:00");
    clock_.pass(std::chrono::seconds(30));
    keys("2 - 4 01:30:00 5 - 7 01:30:00");
    EXPECT_EQ(list(), "1 4 7");
    EXPECT_EQ(entry_->refusals().dorsals(), (std::vector{2, 5}));
}

TEST_F(NewcomersOfAnEvent, WithoutTimesEverybodyHasThatOfTheLastToComeInWhicheverRaceHeRidesIn)
{
    openEvent(15);
    keys("2 00:59:00 1 01:00:00 5 01:00:00");
    doOnce(5, EntryMode::remove); // a wrong bib
    entry_->setEntersTimes(false);
    keys("8 4 7");
    entry_->setEntersTimes(true);
    keys("10 01:01:00");
    entry_->setEntersTies(true);
    keys("5 11 13");
    start(0);
    pickTwice(14);
    EXPECT_EQ(list(), "2 1 8 4 7 10 5* 11* 13* 14");
    QStringList results;
    for (const int dorsal : {8, 4, 7, 5, 11, 13, 14})
        results << QString("%1 %2").arg(rider(dorsal)->arribada).arg(rider(dorsal)->temps);
    EXPECT_EQ(results,
        (QStringList{
            "2 01:00:00", "2 01:00:00", "3 01:00:00", "3 01:01:00", "3 01:01:00", "5 01:01:00", "5 01:01:00"}));
}

TEST_F(NewcomersOfAnEvent, WhoeverWasDeletedAndComesInLaterStandsBehindRidersWhoWereEnteredRaceByRace)
{
    openEvent(18);
    QObject::connect(race_.get(), &common::Race::changed, race_.get(), [this] { entry_->refresh(); }); // as the window
    const auto change = [this](int number) {
        const auto earlier = std::move(entry_);
        start(number);
        entry_->goOnBehind(*earlier);
    };
    keys("1 01:00:00 2 01:00:05 4 01:00:10");
    change(2);
    keys("5 01:00:15 8 01:00:25 11 01:00:35");
    change(0);
    press(4, EntryMode::remove);
    entry_->press(EntryMode::remove);
    entry_->goToDorsal();
    keys("7 01:00:40 4 01:00:50");
    EXPECT_EQ(list(), "1 2 5 8 11 7 4");
}

TEST_F(NewcomersOfAnEvent, ABibOfTwoRacesIsRefusedInTheListOfBothBeforeAnythingIsAsked)
{
    openEvent(9, 1);
    sql("UPDATE master SET dorsal=1 WHERE dorsal=2");
    start(1);
    keys("1 01:00:00");
    start(0);
    entry_->press(EntryMode::withdrawn);
    keys("1");
    EXPECT_EQ(asked_, QStringList());
    EXPECT_EQ(entry_->refusals().dorsals(), std::vector{1});
}

}
