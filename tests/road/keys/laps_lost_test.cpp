#include "racedata/laps/lap_field.h"
#include "road/finish_fixture.h"
#include "road/texts.h"
#include "sprints/points_race.h"

#include <gtest/gtest.h>

namespace road {

class LapsLost : public FinishFixture { };

TEST_F(LapsLost, LapsRiddenAreNotTakenForLapsLost)
{
    openCircuit(9, 3);
    keys("4 3");
    EXPECT_FALSE(entry_->problem().isEmpty());
    EXPECT_EQ(entry_->boxes().focus, FinishBox::voltes);
    keys("0 01:00:10 2 3 010012"); // the second refusal goes unseen
    EXPECT_EQ(list(), "4");
    keys("5 010011");
    EXPECT_EQ(rider(5)->temps, "01:00:11") << "who has lost no lap needs only a time";
    keys("2 2 01:00:12");
    EXPECT_EQ(rider(2)->voltes, 2);
    press(2, EntryMode::laps);
    keys("3");
    EXPECT_EQ(rider(2)->voltes, 2);
    keys("1");
    EXPECT_EQ(rider(2)->voltes, 1);
}

TEST_F(LapsLost, RiddenLapsThatWerePutRightAreNoMissingRiderButMayBeOne)
{
    openCircuit(30, 25);
    keys("1 0 030001 7 25 1 030010");
    EXPECT_EQ(rider(7)->voltes, 1);
    EXPECT_EQ(entry_->refusals().reasons(), QStringList(text::lapsMayBeBib.with(25)));
    keys("25 0 030020");
    EXPECT_EQ(entry_->refusals().reasons(), QStringList());
}

TEST_F(LapsLost, NobodyLosesALapOfTheOneThatHeRidesAlone)
{
    openCircuit(9, 1, Type::gynkama);
    keys("5 48"); // the seconds
    EXPECT_EQ(entry_->problem(), text::everyLapLost.with(48));
    keys(entry_->boxes().voltes);
    EXPECT_EQ(entry_->boxes().focus, FinishBox::voltes) << "an Enter more does not take the time of another rider";
    keys("0 00:00:48 -");
    EXPECT_EQ(rider(5)->temps, "00:00:48");
    press(5, EntryMode::laps);
    keys("1");
    EXPECT_EQ(rider(5)->voltes, 0);
}

TEST_F(LapsLost, UnlikelyLapsAreMeantTheNextTimeWhateverWasKeyedMeanwhile)
{
    for (const char* meanwhile : {"", "9 0 03:10:10"}) {
        SCOPED_TRACE(meanwhile);
        openCircuit(20, 10);
        keys("15 3");
        EXPECT_EQ(entry_->boxes().dorsal, "3");
        while (!entry_->refusals().reasons().isEmpty())
            entry_->cancel();
        keys(meanwhile);
        keys("15 3 03:10:10");
        EXPECT_GT(rider(15)->arribada, 0);
        EXPECT_EQ(rider(15)->voltes, 3);
    }
}

TEST_F(LapsLost, LapsThatAreTypedWhereNobodyAsksForThemStayNamedAsTheFinisherWhomTheyHaveMade)
{
    const QString named = text::lapsOrNextFinisher.with(1, 9);
    const struct {
        const char* what;
        bool isCircuit;
        const char* typed;
        bool isNamed;
    } cases[] = {
        {"laps lost", true, "16 9 1 12", true},
        {"as many as hardly anybody loses", true, "16 9 3 12", false},
        {"no laps are asked for here", false, "16 9 1 12", false},
        {"nobody is in front of him", true, "1 9 12", false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        open(20, [&](common::RegistreCursa& record) { record.tipusEscenari = c.isCircuit ? "Circuito" : "Carretera"; });
        entry_->setEntersTimes(false);
        keys(c.typed);
        EXPECT_EQ(list(), c.typed);
        EXPECT_EQ(entry_->refusals().reasons(), c.isNamed ? QStringList(named) : QStringList());
    }

    openCircuit(20);
    entry_->setEntersTimes(false);
    keys("9");
    entry_->pick(1);
    EXPECT_EQ(entry_->refusals().reasons(), QStringList()) << "he was chosen by his name";
    keys("2");
    doOnce(2, EntryMode::remove);
    doOnce(1, EntryMode::laps);
    EXPECT_EQ(entry_->refusals().reasons(), QStringList(text::lapsOrNextFinisher.with(2, 1)));
    keys("2");
    EXPECT_EQ(rider(1)->voltes, 2);
    EXPECT_EQ(entry_->refusals().reasons(), QStringList()) << "he has them now";

    openCircuit(20);
    entry_->setEntersTimes(false);
    agrees_ = false;
    keys("1 12 1");
    EXPECT_TRUE(entry_->problem().endsWith(text::lapsOfTheOneBefore.with(12))) << "1 has come in already";
    keys("010020");
    EXPECT_EQ(entry_->remark(), text::timesAreOff);

    keys("9 4 010030");
    EXPECT_TRUE(entry_->refusals().reasons().contains(text::lapsOrNextFinisher.with(4, 9))) << "4 is still on the road";
    keys("8 010040 11 010050");
    const QStringList reasons = entry_->refusals().reasons();
    EXPECT_FALSE(reasons.contains(text::lapsOrNextFinisher.with(11, 8))) << "nobody loses as many";
    EXPECT_FALSE(reasons.filter("«010040»").isEmpty()) << "the time of 8 is still wrong";
}

TEST_F(LapsLost, WhoeverComesInAfterAMisreadBibHadHisArrivalLosesNoneOfItsLapsAndTheQuestionNamesThem)
{
    for (const bool isInserted : {false, true}) {
        openCircuit(9);
        keys("4 0 01:02:15 8 1 01:02:31 5 0 01:03:10");
        if (isInserted)
            doOnce(5, EntryMode::insert);
        asked_.clear();
        keys("8");
        EXPECT_TRUE(asked_.join(u' ').contains(text::losesItsLaps.with(1)));
        keys(entry_->boxes().voltes);
        keys("01:03:10");
        EXPECT_EQ(rider(8)->voltes, 0);
    }
}

TEST_F(LapsLost, WhoIsTooLateOnlyWithTheLapsThatHeLostIsToldSoEvenWhenTheyAreEnteredLater)
{
    openCircuit(9, 6);
    entry_->book().setPercent(10);
    keys("4 0 01:00:00 2 1 01:01:00");
    const QString remark = text::lateWithLapsLost.with("01:13:12");
    EXPECT_TRUE(entry_->remark().endsWith(remark)) << entry_->remark().toStdString();
    keys("6 0 01:01:00");
    EXPECT_EQ(entry_->remark(), text::lapsLostAtSameTime.with(2, 1));
    doOnce(6, EntryMode::laps);
    keys("1");
    EXPECT_EQ(list(), "4 2F 6F");
    EXPECT_TRUE(entry_->remark().endsWith(remark));
}

TEST_F(LapsLost, ALapThatWasNotReadIsNoLapLost)
{
    openCircuit(5, 3);
    const struct {
        const char* what;
        int dorsal;
        int laps; ///< that were read
        const char* status;
        const char* proposed;
    } cases[] = {
        {"his last pass is missing", 1, 2, "A", "0"},
        {"so is that of somebody who was lapped", 2, 1, "A", "1"},
        {"his chip is dead", 3, 0, "A", "0"},
        {"he has come in lapped", 4, 2, "", "1"},
    };
    for (const auto& c : cases)
        sql("UPDATE master SET retirat=?,voltesG=?,voltes=3-? WHERE dorsal=?", {c.status, c.laps, c.laps, c.dorsal});
    start();
    entry_->pick(1);
    EXPECT_EQ(entry_->boxes().voltes, "1") << "laps that nobody has counted were entered";
    racedata::noteFieldOfLaps(race(), {});
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        entry_->pick(c.dorsal);
        EXPECT_EQ(entry_->boxes().voltes, c.proposed);
    }
    entry_->pick(3);
    keys("003010");
    EXPECT_EQ(rider(3)->voltes, 0);
}

TEST_F(LapsLost, LapsThatWereCountedAreNobodysBibHoweverMany)
{
    openCircuit(9, 12);
    sql("UPDATE master SET voltesG=5,voltes=7");
    start();
    racedata::noteFieldOfLaps(race(), {});
    keys("1");
    EXPECT_EQ(entry_->boxes().voltes, "6");
    keys("6 4 6 01:00:10");
    EXPECT_EQ(list(), "4");
    EXPECT_EQ(rider(4)->voltes, 6);
    EXPECT_EQ(entry_->refusals().dorsals(), std::vector({1}));
}

TEST_F(LapsLost, WhatTheSprintsOfAPointsRaceHaveGivenAndTakenOutlastsAnArrival)
{
    openCircuit(9, 1, Type::sprintsPerPunts);
    sql("UPDATE master SET puntos=10,Pllocs=2,voltes=1,voltesP=1 WHERE dorsal=4");
    start();
    keys("1 0 01:00:00");
    entry_->setEntersTimes(false);
    for (const char* moment : {"typed without laps and time", "and once more, after a mistake"}) {
        SCOPED_TRACE(moment);
        keys("4");
        EXPECT_EQ(rider(4)->arribada, 2);
        EXPECT_EQ((std::vector{rider(4)->puntos, rider(4)->Pllocs, rider(4)->voltes, rider(4)->voltesP}),
            (std::vector{10, 2, 1, 1}));
        doOnce(4, EntryMode::remove);
        EXPECT_EQ(list(), "1");
        entry_->goToDorsal();
    }
}

TEST_F(LapsLost, ALapThatTheSprintsHaveCountedOutlastsAnEnterThatOffersIt)
{
    openCircuit(9, 1, Type::sprintsPerPunts);
    sprints::PointsRace there(std::make_shared<common::Race>(installation(), race().folder()), racedata::EventRace{});
    const auto behind = [&](int dorsal) { return std::pair(rider(dorsal)->voltes, rider(dorsal)->voltesP); };
    const auto keyWithOfferedLaps = [&](const QString& dorsal) {
        keys(dorsal);
        entry_->enter(FinishBox::voltes, entry_->boxes().voltes);
    };
    there.gainLap({5, 6});
    there.changeLaps(4, &racedata::Rider::voltesP, 2);
    entry_->refresh();
    for (const char* dorsal : {"5", "4"}) {
        keyWithOfferedLaps(dorsal);
        keys("01:00:00");
    }
    EXPECT_EQ(behind(5), std::pair(0, 0));
    EXPECT_EQ(behind(4), std::pair(3, 3));
    keyWithOfferedLaps("7");
    there.loseLap({7});
    keys("01:00:20");
    EXPECT_EQ(behind(7), std::pair(2, 2)) << "it was given while he was typed";

    there.withdraw(5);
    there.withdraw(6);
    entry_->refresh();
    keyWithOfferedLaps("8");
    keys("01:00:30");
    there.loseLap({9});
    entry_->refresh();
    EXPECT_EQ(behind(8), std::pair(0, 1)) << "who had gained the lap has left";
    EXPECT_EQ(behind(3), std::pair(0, 1));
    EXPECT_EQ(behind(9), std::pair(1, 2));
}

}
