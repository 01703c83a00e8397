#include "road/entry_prompts.h"
#include "road/finish_fixture.h"
#include "road/notices/bib_check.h"
#include "road/texts.h"

#include <gtest/gtest.h>

namespace road {

class Insertions : public FinishFixture { };

TEST_F(Insertions, AnInsertionEndsAfterOneRider)
{
    for (const bool withTimes : {true, false}) {
        SCOPED_TRACE(withTimes);
        open(9);
        keys("4 01:00:10 2 01:00:20 6 01:20:00");
        press(2, EntryMode::insert);
        EXPECT_TRUE(prompt(*entry_).endsWith("2"));
        entry_->setEntersTimes(withTimes);
        keys(withTimes ? "8 01:00:15" : "8");
        EXPECT_EQ(list(), "4 8 2 6F");
        EXPECT_FALSE(entry_->isPressed(EntryMode::insert));
        EXPECT_EQ(entry_->currentRow(), 1);
        entry_->setEntersTimes(true);
        keys("9 01:21:00");
        EXPECT_EQ(list(), "4 8 2 6F 9F");
    }
}

TEST_F(Insertions, AnInsertionAsksForNoTimeWhereNobodyHasOne)
{
    open(9, Type::eliminacio);
    keys("4 2 7");
    doOnce(2, EntryMode::insert);
    keys("5 8");
    EXPECT_EQ(list(), "4 5 2 7 8");
}

TEST_F(Insertions, BehindAnInsertionRidersAreEnteredAsTheyWereBefore)
{
    for (const bool ties : {false, true}) {
        SCOPED_TRACE(ties);
        open(9);
        keys("4 01:00:10");
        ties ? entry_->setEntersTies(true) : entry_->setEntersTimes(false);
        keys("2");
        press(4, EntryMode::insert);
        keys("8");
        EXPECT_EQ(entry_->remark(), QString(text::insertedNeedsTime.with(8)));
        keys("01:00:09 6 9");
        EXPECT_EQ(list(), ties ? "8 4 2* 6* 9*" : "8 4 2 6 9");
    }
}

TEST_F(Insertions, WhoeverIsPutInAtATimeThatDoesNotFitHisPlaceIsAskedAbout)
{
    open(9);
    keys("4 01:00:10 2 01:00:20 6 01:00:20");
    press(2, EntryMode::insert);
    agrees_ = false;
    keys("8 010009 010021");
    EXPECT_EQ(asked_, QStringList({text::aquestTempsEsInferiorAAnterior, text::aquestTempsEsSuperiorAlPosterior}));
    EXPECT_EQ(list(), "4 2 6");
    keys("010015");
    EXPECT_EQ(list(), "4 8 2 6");
    EXPECT_EQ(entry_->remark(), "");
}

TEST_F(Insertions, WhoeverHasArrivedAlreadyIsMovedOnceTheOfficialHasReadWhereTo)
{
    open(9);
    keys("4 01:00:10 2 01:00:20 6 01:00:30");
    press(2, EntryMode::insert);
    keys("6 01:00:15");
    EXPECT_EQ(asked_, QStringList(aboutBib(6, text::jaHaArribat) + "\n\n" + text::movesAheadOf.with(2)));
    EXPECT_EQ(list(), "4 6 2");
}

TEST_F(Insertions, WhoeverIsPutInBetweenTwoGroupsHasTheTimeOfOneAndTheOtherIsNamed)
{
    open(9);
    keys("4 01:00:10 2 01:00:20 6 01:00:20");
    const auto remarkOn = [this](int dorsal, int behind) {
        press(behind, EntryMode::insert);
        keys(QString::number(dorsal));
        keys(entry_->boxes().temps);
        return entry_->remark();
    };
    EXPECT_EQ(remarkOn(8, 2), QString(text::timeOfOneNeighbour.with(8, 4, "01:00:10", 2, "01:00:20")));
    EXPECT_EQ(remarkOn(9, 6), "") << "in the middle of a group";
    EXPECT_EQ(remarkOn(7, 4), "") << "the first of all";
}

TEST_F(Insertions, WhoeverIsPickedTwiceForAGapHasTheTimeOfOneRiderWhoseLapsAreNamed)
{
    openCircuit(9);
    keys("4 0 01:00:10 2 1 01:00:20 6 2 01:00:30");
    const auto insertInFrontOf6 = [this](int dorsal) {
        press(6, EntryMode::insert);
        pickTwice(dorsal);
        EXPECT_TRUE(entry_->remark().endsWith(text::lapsLostAtSameTime.with(2, 1)));
        return QString("%1 -%2").arg(rider(dorsal)->temps).arg(rider(dorsal)->voltes);
    };
    EXPECT_EQ(insertInFrontOf6(8), "01:00:20 -0") << "that of the one in front";
    doOnce(8, EntryMode::remove);
    doOnce(2, EntryMode::remove);
    EXPECT_EQ(insertInFrontOf6(5), "01:00:20 -0") << "that of the deleted one";
}

TEST_F(Insertions, WhoWasRefusedWithATimeIsPutInWithItWhereItFits)
{
    open(20);
    keys("9 01:03:45");
    agrees_ = false;
    keys("16 01:03:10"); // earlier than the one before
    agrees_ = true;
    keys("- 17 01:03:50");
    correctTime(9, "01:02:45");
    doOnce(17, EntryMode::insert);
    keys("16");
    EXPECT_EQ(entry_->boxes().temps, "01:03:10");
    entry_->cancel();

    keys("77 010320"); // registered only now
    sql("UPDATE master SET dorsal=77 WHERE dorsal=15");
    entry_->refresh();
    doOnce(17, EntryMode::insert);
    keys("77");
    EXPECT_EQ(entry_->boxes().temps, "01:03:20");
}

}
