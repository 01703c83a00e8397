#include "road/finish_fixture.h"
#include "road/texts.h"
#include "setup/texts.h"

#include <gtest/gtest.h>

namespace road {

class Newcomers : public FinishFixture { };

TEST_F(Newcomers, WhoeverComesInHasTheLatestTimeThoughTheLastRowHasAnEarlierOne)
{
    const struct {
        const char* what;
        std::function<void()> enters;
        int latest;
        int last;
    } cases[] = {
        {"5 was forgotten, and is entered late", [this] { keys("4 1 03:10:00 6 2 03:10:20 5 1 03:10:00"); }, 6, 5},
        {"and the entry is opened again",
            [this] {
                keys("4 1 03:10:00 6 2 03:10:20 5 1 03:10:00");
                start();
            },
            6, 5},
        {"two bibs were confused, and have their times",
            [this] {
                keys("4 1 03:10:00 5 2 03:10:00 6 1 03:10:20");
                press(5, EntryMode::time);
                keys("03:10:20 03:10:00");
            },
            5, 6},
    };
    for (const auto& c : cases)
        for (const bool withTimes : {true, false}) {
            SCOPED_TRACE(c.what);
            openCircuit(9);
            c.enters();
            entry_->setEntersTimes(withTimes);
            const auto comesIn = [&](int dorsal) {
                pickTwice(dorsal);
                return QString("%1 -%2 ").arg(rider(dorsal)->temps).arg(rider(dorsal)->voltes) + entry_->remark();
            };
            const QString laps = text::lapsLostAtSameTime.with(c.latest, 2);
            EXPECT_EQ(comesIn(7),
                "03:10:20 -0 " + text::timeOfOneNeighbour.with(7, c.latest, "03:10:20", c.last, "03:10:00") + u' '
                    + laps);
            EXPECT_EQ(comesIn(8), "03:10:20 -0 " + laps);
        }
}

TEST_F(Newcomers, WhereTheArrivalRanksWhoeverComesInHasTheTimeOfTheOneBeforeHimThoughItIsEarlier)
{
    for (const bool withTimes : {true, false}) {
        SCOPED_TRACE(withTimes);
        open(9, [](common::RegistreCursa& record) {
            record.ordreGeneral = "arribada,tempstotal,centesimesTotals,dorsal;";
        });
        keys("1 020000 2 020000 3 020100 4 020000"); // 4 fell in the last kilometres
        entry_->setEntersTimes(withTimes);
        const auto comesIn = [&](int dorsal) {
            pickTwice(dorsal);
            return rider(dorsal)->temps + u' ' + entry_->remark();
        };
        EXPECT_EQ(comesIn(5), "02:00:00 ");
        EXPECT_TRUE(
            entry_->problem().startsWith(text::timeOfOneNeighbour.with(5, 4, "02:00:00", 3, "02:01:00").chopped(1)));
        EXPECT_EQ(comesIn(6), "02:00:00 ") << "once for each group";
        EXPECT_EQ(list(), "1 2 3 4 5 6");
    }
}

TEST_F(Newcomers, ATimeThatWasTypedTooLateIsProposedToNobodyOnceOthersHaveComeInOneAfterTheOther)
{
    const struct {
        const char* what;
        const char* typed;
        const char* proposed;
    } cases[] = {
        {"32 typed for 22", "6 023231 9 022317 8 022739", "02:27:39"},
        {"and one of them was forgotten", "6 023231 9 022317 8 022739 5 022501", "02:27:39"},
        {"two who were forgotten, from one group", "6 023231 9 022317 8 022317", "02:32:31"},
        {"from two groups, the later one first", "6 023231 9 022739 8 022317", "02:32:31"},
        {"from two groups, who crossed before others", "1 022200 2 022210 3 022300 4 022205 5 022215", "02:23:00"},
        {"others had it from him by Enter alone", "6 023231 9 022317 7 02:32:31 8 022739", "02:27:39"},
        {"two who were forgotten, and his time typed again", "6 023231 9 022317 8 022739 7 023231", "02:32:31"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        open(12);
        keys(c.typed);
        keys("10");
        EXPECT_EQ(entry_->boxes().temps, c.proposed);
    }
}

TEST_F(Newcomers, WhoeverArrivesOnceMoreIsNotComparedWithHisFormerArrival)
{
    openCircuit(9);
    keys("4 0 02:01:20 8 1 02:01:31");
    entry_->setEntersTimes(false);
    keys("8");
    EXPECT_EQ(rider(8)->voltes, 0);
    EXPECT_EQ(entry_->remark(), "");
}

TEST_F(Newcomers, WhoeverArrivesOnceMoreIsProposedTheTimeOfTheLastThoughHisRowIsTheCurrentOne)
{
    open(9);
    keys("4 010010 2 010020");
    entry_->select(0);
    entry_->enter(FinishBox::dorsal, "4"); // begun before the row was clicked
    EXPECT_EQ(entry_->boxes().temps, "01:00:20");
}

TEST_F(Newcomers, WhoeverIsTypedForAMisreadBibHasItsTimeThoughItsOwnRiderWasRefusedMeanwhile)
{
    open(9);
    keys("5 01:00:00 7 01:00:10");
    agrees_ = false;
    keys("7 010050");
    agrees_ = true;
    doOnce(7, EntryMode::remove);
    entry_->goToDorsal();
    keys("3");
    EXPECT_EQ(entry_->boxes().temps, "01:00:10");
}

TEST_F(Newcomers, WhoeverCameInWithARefusedRiderIsProposedHisTime)
{
    open(9);
    keys("1 01:30:00 99 013400 98 2");
    EXPECT_EQ(entry_->boxes().temps, "01:34:00");
    keys("01:34:00 3 01:34:60 4");
    EXPECT_TRUE(entry_->refusals().reasons().last().endsWith(text::lookAtThoseWithHim)) << "nobody can read that of 3";
    keys("01:35:00 5");
    EXPECT_EQ(entry_->boxes().temps, "01:35:00");
}

TEST_F(Newcomers, WhoeverTakesThePlaceOfADeletedRiderIsProposedHisTime)
{
    open(9);
    keys("4 01:00:10 2 01:00:20 6 01:00:30");
    doOnce(2, EntryMode::remove);
    entry_->press(EntryMode::insert);
    keys("8");
    keys(entry_->boxes().temps);
    EXPECT_EQ(list(), "4 8 6");
    EXPECT_EQ(rider(8)->temps, "01:00:20");
    press(6, EntryMode::insert);
    keys("2");
    EXPECT_EQ(entry_->boxes().temps, "01:00:20") << "as everywhere, that of the rider in front";
    keys("01:00:25");

    doOnce(6, EntryMode::remove);
    entry_->goToDorsal();
    keys("7");
    EXPECT_EQ(entry_->boxes().temps, "01:00:30") << "who came in last was misread, or came in with him";
    keys("01:00:31");
    doOnce(4, EntryMode::remove);
    press(7, EntryMode::insert);
    keys("3");
    EXPECT_EQ(entry_->boxes().temps, "01:00:25") << "he is put in elsewhere";
    keys("01:00:26");

    doOnce(7, EntryMode::remove);
    entry_->setEntersTies(true);
    keys("9");
    EXPECT_EQ(rider(9)->temps, "01:00:26") << "he is tied with the last one";
}

TEST_F(Newcomers, WhoeverHasTheTimeOfALappedRiderHasLapsOfHisOwnAndHisAreNamed)
{
    const std::pair<const char*, std::function<void(int)>> ways[] = {
        {"without times",
            [this](int dorsal) {
                entry_->setEntersTimes(false);
                keys(QString::number(dorsal));
            }},
        {"tied",
            [this](int dorsal) {
                entry_->setEntersTies(true);
                keys(QString::number(dorsal));
            }},
        {"picked", [this](int dorsal) { pickTwice(dorsal); }},
        {"with an Enter that accepts the time",
            [this](int dorsal) {
                keys(QString::number(dorsal));
                keys(entry_->boxes().voltes);
                keys(entry_->boxes().temps);
            }},
    };
    for (const auto& [way, comesIn] : ways) {
        SCOPED_TRACE(way);
        openCircuit(9);
        keys("4 0 01:02:15 8 1 01:02:23");
        for (const int dorsal : {7, 5}) {
            comesIn(dorsal);
            EXPECT_EQ(rider(dorsal)->voltes, 0);
            EXPECT_EQ(entry_->remark(), text::lapsLostAtSameTime.with(8, 1));
        }
        entry_->setEntersTimes(true);
        keys("6 0 01:02:40");
        comesIn(9);
        EXPECT_EQ(entry_->remark(), "");
    }
}

TEST_F(Newcomers, TheQuestionAboutALateRiderSaysThatHeWillStandBehindHisGroup)
{
    open(9);
    keys("4 01:00:10 2 01:00:10 6 01:00:20");
    agrees_ = false;
    keys("8 01:00:15");
    keys("9 01:00:10");
    ASSERT_EQ(asked_.size(), 2);
    EXPECT_EQ(asked_[0], text::aquestTempsEsInferiorAAnterior);
    EXPECT_TRUE(asked_[1].endsWith(text::standsBehindHisGroup.with(9))) << asked_[1].toStdString();
    EXPECT_TRUE(asked_[1].startsWith(text::aquestTempsEsInferiorAAnterior.trimmed()));

    race().changeRecord(
        [](common::RegistreCursa& record) { record.ordreGeneral = "arribada,tempstotal,centesimesTotals,dorsal;"; });
    keys("9 01:00:10");
    EXPECT_TRUE(asked_[2].endsWith(text::standsBehindEverybody.with(9))) << "as in a stage race";
}

TEST_F(Newcomers, TheQuestionAboutAFasterChildSaysThatHisRaceHasNoType)
{
    open(4, [this](common::RegistreCursa& record) {
        record.categoriaCursa = installation().word(common::RaceCategory::escoles);
    });
    keys("1 00:01:10 2 00:01:05");
    ASSERT_EQ(asked_.size(), 1);
    EXPECT_TRUE(asked_[0].contains(text::raceHasNoType.with(1, text::dadesCursaEscoles.trimmed())));
}

}
