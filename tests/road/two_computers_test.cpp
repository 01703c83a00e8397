#include "platform/failure.h"
#include "road/finish_fixture.h"
#include "support/other_computer.h"

#include <gtest/gtest.h>

namespace road {

class TwoFinishEntries : public FinishFixture {
protected:
    void SetUp() override
    {
        FinishFixture::SetUp();
        open(9);
    }
    void elsewhere(const QString& statement) { test::runThere(race().folder(), statement); }
    void renumber(int from, int to)
    {
        elsewhere(QString("UPDATE master SET dorsal=%1 WHERE dorsal=%2").arg(to).arg(from));
    }
};

TEST_F(TwoFinishEntries, TwoComputersEnterFinishesSideBySide)
{
    keys("4 01:00:10");
    elsewhere("UPDATE master SET retirat='',arribada=2,temps='01:00:11' WHERE dorsal=6");
    keys("2 01:00:12");
    EXPECT_EQ(list(), "4 6 2");

    elsewhere("UPDATE master SET retirat='R' WHERE dorsal=8");
    keys("8");
    EXPECT_THROW(keys("01:00:13"), platform::Failure);
    EXPECT_EQ(entry_->boxes().dorsal, "8") << "what was typed stays";
    EXPECT_EQ(list(), "4 6 2");

    entry_->cancel();
    press(6, EntryMode::insert);
    elsewhere("UPDATE master SET retirat='A',arribada=0 WHERE dorsal=6");
    entry_->refresh();
    keys("7");
    EXPECT_THROW(keys("01:00:13"), platform::Failure) << "the rider he was to go in front of is gone";
}

TEST_F(TwoFinishEntries, WhoeverHasJustGotAnotherBibIsNotEnteredInVain)
{
    keys("5");
    renumber(5, 55);
    renumber(6, 5);
    EXPECT_THROW(keys("01:00:10"), platform::Failure);
    EXPECT_EQ(list(), "") << "nor does anybody else arrive";
    EXPECT_TRUE(entry_->refusals().reasons().join(u' ').contains("01:00:10"));

    renumber(9, 99);
    keys("99");
    EXPECT_EQ(entry_->boxes().dorsal, "99") << "who has just been registered is there";
    entry_->cancel();

    keys("7");
    renumber(7, 77);
    entry_->refresh();
    keys("01:00:20");
    EXPECT_EQ(entry_->boxes(), FinishBoxes());
    EXPECT_TRUE(entry_->refusals().reasons().join(u' ').contains("01:00:20"));

    entry_->press(EntryMode::withdrawn);
    renumber(8, 88);
    EXPECT_THROW(keys("8"), platform::Failure);
    EXPECT_EQ(entry_->refusals().dorsals(), std::vector({5, 7, 8}));
}

TEST_F(TwoFinishEntries, WhatAnotherComputerStoredMeanwhileIsNotWrittenOverUnasked)
{
    keys("6");
    elsewhere("UPDATE master SET retirat='',arribada=1,temps='01:00:11' WHERE dorsal=6");
    entry_->refresh();
    agrees_ = false;
    keys("01:00:13");
    EXPECT_EQ(asked_.size(), 1);
    EXPECT_EQ(rider(6)->temps, "01:00:11");

    entry_->doOnce(EntryMode::time);
    elsewhere("UPDATE master SET temps='01:00:12' WHERE dorsal=6");
    entry_->refresh();
    EXPECT_THROW(keys("01:00:14"), platform::Failure);
    keys("01:00:14");
    EXPECT_EQ(rider(6)->temps, "01:00:14") << "once he has been told";
}

TEST_F(TwoFinishEntries, AWholeEventIsListedInTheOrderAtTheLineWhicheverComputerEntersIt)
{
    openEvent(9);
    auto race = std::make_shared<common::Race>(installation(), this->race().folder());
    auto entry = std::move(entry_);
    const auto change = [&] {
        std::swap(race_, race);
        std::swap(entry_, entry);
        entry_->refresh();
    };
    std::swap(race_, race);
    start();
    change();
    keys("2 01:00:00");
    change();
    keys("5 01:00:01 1 01:00:02 8 01:00:03");
    change();
    EXPECT_EQ(list(), "2 5 1 8") << "not one race after the other";
    keys("4 01:00:04");
    move(8, 5);
    change();
    EXPECT_EQ(list(), "2 8 5 1 4");
}

TEST_F(TwoFinishEntries, InAWholeEventRidersOfARaceThatAnotherComputerEntersStandWhereTheyHaveCrossedTheLine)
{
    openEvent(15);
    FinishEntry there(std::make_shared<common::Race>(installation(), race().folder()), 1, {}, clock_);
    const auto enterThere = [&](int dorsal, const QString& time) {
        there.entraArribada(dorsal, {common::RaceTime::parse(time)});
        entry_->refresh();
    };
    keys("2 01:00:05 5 01:00:10");
    enterThere(1, "01:00:00");
    enterThere(4, "01:00:15");
    enterThere(7, "01:00:20");
    EXPECT_EQ(list(), "1 2 5 4 7");
    press(4, EntryMode::insert);
    keys("8 01:00:12");
    EXPECT_EQ(rider(8)->arribada, 3) << "behind 2 and 5, who ride in his race";
    keys("11 01:00:20");
    enterThere(10, "01:00:20");
    enterThere(13, "01:00:30");
    EXPECT_EQ(list(), "1 2 5 8 4 7 11 10 13") << "who was there before with the same time stays there";
}

TEST_F(TwoFinishEntries, WhoeverIsInsertedAmongRidersOfAnotherComputerStandsThereAtOnce)
{
    openEvent(9);
    FinishEntry there(std::make_shared<common::Race>(installation(), race().folder()), 2, {}, clock_);
    keys("1 01:00:00 2 01:00:10");
    there.entraArribada(5, {common::RaceTime::parse(u"01:00:20")});
    there.entraArribada(8, {common::RaceTime::parse(u"01:00:30")});
    entry_->refresh();
    EXPECT_EQ(list(), "1 2 5 8");
    press(8, EntryMode::insert);
    keys("4 01:00:25");
    EXPECT_EQ(list(), "1 2 5 4 8");
}

TEST_F(TwoFinishEntries, WhoeverIsPutAmongRidersOfAnotherRaceStandsInFrontOfThoseWhomAnotherComputerHasJustEntered)
{
    openEvent(15);
    FinishEntry there(std::make_shared<common::Race>(installation(), race().folder()), 0, {}, clock_);
    const auto enterThere
        = [&](int dorsal, const QString& time) { there.entraArribada(dorsal, {common::RaceTime::parse(time)}); };
    keys("2 01:00:00 1 01:00:10 4 01:00:10");
    press(1, EntryMode::insert);
    enterThere(8, "01:00:20");
    keys("5 01:00:05");
    EXPECT_EQ(list(), "2 5 1 4 8");
    EXPECT_EQ(rider(8)->arribada, 3);

    Official official;
    official.agrees = [&](const EntryDoubt&) { // while he is asked
        enterThere(11, "01:00:30");
        return true;
    };
    entry_ = std::make_unique<FinishEntry>(race_, 0, official, clock_);
    keys("7 01:00:20");
    move(8, 7);
    EXPECT_EQ(list(), "2 5 1 4 8 7 11");
    EXPECT_EQ(rider(11)->arribada, 4);
}

TEST_F(TwoFinishEntries, RidersOfARaceThatAnotherComputerEntersStandByTheClockOnceSomebodyCameInBehindThem)
{
    openEvent(15);
    FinishEntry there(std::make_shared<common::Race>(installation(), race().folder()), 2, {}, clock_);
    keys("1 01:00:00 4 01:00:05");
    for (const int dorsal : {2, 5})
        there.entraArribada(dorsal, {common::RaceTime::parse(u"01:00:30")});
    entry_->refresh();
    keys("7 01:00:40");
    EXPECT_EQ(list(), "1 4 2 5 7");
}

TEST_F(TwoFinishEntries, OneRaceThatMeetsTwoOthersTellsThatAllGoByOneClock)
{
    open(15, [](common::RegistreCursa& record) {
        test::splitInTwo(record, "'ELITE')", "'SUB23')");
        record.numGrups = 3;
        record.grup(3).categories = "'SUB21')";
    });
    FinishEntry there(std::make_shared<common::Race>(installation(), race().folder()), 2, {}, clock_);
    keys("1 01:00:00 4 01:00:20 3 01:00:30");
    there.entraArribada(2, {common::RaceTime::parse(u"01:00:10")});
    there.entraArribada(5, {common::RaceTime::parse(u"01:00:40")});
    entry_->refresh();
    EXPECT_EQ(list(), "1 2 4 3 5");
}

}
