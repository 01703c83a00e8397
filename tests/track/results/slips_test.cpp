#include "riders/texts.h"
#include "timetrial/texts.h"
#include "track/results/results_fixture.h"
#include "track/texts.h"

#include <numeric>

namespace track {

class SlipsAtTheResults : public ResultsFixture { };

TEST_F(SlipsAtTheResults, ASlipCostsNobodyElseHisResult)
{
    const QString noTimeOf1 = text::bibGotNoTime.with(1);
    const auto aboutTime = [](int dorsal, const platform::Text& reason, const char* time) {
        return text::aboutBib.with(dorsal, reason.with(time).replace("%2", "00:00:10:698"));
    };
    const struct {
        const char* slip;
        const char* event;
        const char* keys;
        const char* results;
        QStringList refusals;
    } cases[] = {
        {"time left out", "Kilometre_1", "1 2 000106230 4 000107000", "1  0, 2 00:01:06:230 0, 4 00:01:07:000 0",
            {noTimeOf1}},
        {"and typed later", "Kilometre_1", "1 2 000106230 1 000105000", "1 00:01:05:000 0, 2 00:01:06:230 0", {}},
        {"refused time, typed again with the bib", "Kilometre_1", "1 007105120 1 000105120 2 000106230",
            "1 00:01:05:120 0, 2 00:01:06:230 0", {}},
        {"no hours", "Kilometre_1", "1 105123 2 000106230", "1  0, 2 00:01:06:230 0",
            {aboutTime(1, text::trackTimeLacksFigures, "10:51:23")}},
        {"refused bib, whole seconds", "Kilometre_1", "1 000106 99 000005 3 000107", "1 00:01:06 0, 3 00:01:07 0",
            {notEntered(99), aboutTime(99, text::timeOfNobody, "000005")}},
        {"Enter struck twice", "Kilometre_1", "1 000106 2 - 000107 3 000108",
            "1 00:01:06 0, 2 00:01:06 0, 3 00:01:08 0", {aboutTime(2, text::timeOfNobody, "000107")}},
        {"refused time", "Scratch_1", "1 0010 - 2 001001 - 3 001002 1", "1  0, 2 00:10:01 0, 3 00:10:02 1",
            {aboutTime(1, text::trackTimeLacksFigures, "00:10")}},
        {"refused time of a lapped rider", "Scratch_1", "1 001060 1 2 001001 -", "1  1, 2 00:10:01 0",
            {aboutTime(1, text::notATrackTime, "00:10:60")}},
        {"laps left out", "Scratch_1", "1 001000 2 001001 - 3 001002 -", "1 00:10:00 2, 3 00:10:02 0",
            {aboutTime(1, text::timeOfNobody, "001001")}},
        {"bib left out", "Scratch_1", "1 001000 - 001001 4 3 001002 -", "1 00:10:00 0, 3 00:10:02 0",
            {aboutTime(1, text::timeOfNobody, "001001")}},
        {"Enter struck twice", "Scratch_1", "1 001000 - 2 - 001001 - 3 001002 -",
            "1 00:10:00 0, 2 00:10:00 0, 3 00:10:02 0", {aboutTime(2, text::timeOfNobody, "001001")}},
        {"and he was lapped", "Scratch_1", "1 001000 - 2 - 001001 1 3 - -", "1 00:10:00 0, 2 00:10:00 1, 3 00:10:00 0",
            {aboutTime(2, text::timeOfNobody, "001001")}},
        {"and typed again", "Kilometre_1", "1 000106 2 - 000105 2 000105", "1 00:01:06 0, 2 00:01:05 0", {}},
        {"misread bib, typed again with its time", "Kilometre_1", "1 000106 2 000107 1 000108 1 000108",
            "1 00:01:06 0, 2 00:01:07 0",
            {text::aboutBib.with(1, text::riderHasHisResult), aboutTime(1, text::timeOfNobody, "000108")}},
        {"bib struck twice", "Kilometre_1", "1 1 000106", "1 00:01:06 0", {}},
        {"Enter left out", "Scratch_1", "1 001000 4 - - 2 - -", "1 00:10:00 4, 2 00:10:00 0",
            {aboutTime(1, text::bibAmongNumbers, "4")}},
        {"none, he has lost two laps", "Scratch_1", "1 001000 2 2 - -", "1 00:10:00 2, 2 00:10:00 0", {}},
        {"refused time, and a 0 too many", "Kilometre_1", "1 00001123 04 000012450", "1  0, 4 00:00:12:450 0",
            {aboutTime(1, text::trackTimeLacksFigures, "00:00:11:23")}},
        {"Enter within a time", "Kilometre_1", "1 0004 05120 2 000106000", "1  0, 2 00:01:06:000 0",
            {aboutTime(1, text::trackTimeLacksFigures, "05:12:0")}},
        {"bib of somebody who rides in another event", "Scratch_1", "9 1 001000 -", "1 00:10:00 0",
            {text::aboutBib.with(9, text::entersAnotherEvent.with(text::trackEntries))}},
        {"first figure left out", "Kilometre_1", "1 000106 0 2 000107", "1 00:01:06 0, 2 00:01:07 0", {notEntered(0)}},
    };
    open({"Kilometre_1", "Scratch_1"});
    enter("Scratch_1", {1, 2, 3, 4, 5});
    for (const auto& each : cases) {
        SCOPED_TRACE(QString("%1: %2").arg(each.event, each.keys).toStdString());
        book_->chooseEvent(QString(each.event) == "Scratch_1");
        beginAnew();
        strike(each.keys);
        EXPECT_EQ(finishers("dorsal,temps,voltes"), each.results) << each.slip;
        EXPECT_EQ(entry_->refusals(), each.refusals) << each.slip;
    }
}

TEST_F(SlipsAtTheResults, WhatFollowsARefusedBibReachesNobody)
{
    open({"Puntuacion_1"});
    run("UPDATE Puntuacion_1 SET retirat='R' WHERE dorsal=4");
    book_->read();
    type("1,0,9,77,2,5,1,3,5,4,2,3,2,0,1");
    EXPECT_EQ(finishers("dorsal,voltes,puntos"), "1 0 9, 2 0 1");
    EXPECT_EQ(entry_->refusals().size(), 3);
}

TEST_F(SlipsAtTheResults, TheRightBibBehindARefusedOneIsTheNextFinisher)
{
    open({"Scratch_1"});
    type("1,00:10:00,0,77,4,00:10:01,0,88,00:10:02,0,5,00:10:03,0");
    EXPECT_EQ(finishers("dorsal,temps"), "1 00:10:00, 4 00:10:01, 5 00:10:03");
    insertAt(2);
    type("77,3,00:10:00,0");
    EXPECT_EQ(finishers("dorsal"), "1, 3, 4, 5");
}

TEST_F(SlipsAtTheResults, BibsInARowAreNotTakenForLaps)
{
    const auto amongLaps = [](int dorsal, const char* bib) {
        return QString(text::aboutBib.with(dorsal, text::bibAmongNumbers.with(bib)));
    };
    const struct {
        const char* keys;
        const char* results;
        QStringList refusals;
    } cases[] = {
        {"3 5 21 4", "3 0, 5 0, 21 0, 4 0", {}},
        {"3 5 1 21 4", "3 0, 5 1, 21 0, 4 0", {amongLaps(5, "1")}}, // he may have lost it
        {"5 1 3 21 4", "5 1, 3 0, 21 0, 4 0", {amongLaps(5, "1")}},
        {"3 - 5 1 21 - 4 3", "3 0, 5 1, 21 0, 4 3", {}},
        {"21 - 3 21", "21 0, 3 0", {text::aboutBib.with(21, text::riderHasHisResult)}},
        {"3 77 5", "3 0, 5 0", {notEntered(77)}},
        {"88 4 - 21", "4 0, 21 0", {notEntered(88)}},
    };
    open({"Scratch_1"});
    run("UPDATE Scratch_1 SET dorsal=21 WHERE dorsal=2");
    book_->read();
    for (const auto& each : cases) {
        SCOPED_TRACE(each.keys);
        beginAnew();
        entry_->ask(ResultPart::time, false);
        strike(each.keys);
        EXPECT_EQ(finishers("dorsal,voltes"), each.results);
        EXPECT_EQ(entry_->refusals(), each.refusals);
    }
}

TEST_F(SlipsAtTheResults, BibsWithoutTimesAreToldTogetherBehindTheOnesThatWereRefused)
{
    open({"Scratch_1"});
    strike("5 3 17 2 88 1");
    EXPECT_EQ(entry_->refusals(), (QStringList{notEntered(17), notEntered(88)})) << "nobody is timed";
    strike("- - 3 001000");
    EXPECT_EQ(entry_->refusals(), (QStringList{notEntered(17), notEntered(88), text::bibGotNoTime.with("5, 2")}));
}

TEST_F(SlipsAtTheResults, ABibInPlaceOfACorrectedTimeIsTheNextFinisher)
{
    open({"Kilometre_1"});
    strike("1 000105000");
    entry_->correct(1, ResultPart::time);
    strike("4 000108000");
    EXPECT_EQ(finishers("dorsal,temps"), "1 00:01:05:000, 4 00:01:08:000");
    EXPECT_EQ(entry_->refusals(), QStringList(text::riderStaysAsHeWas.with(1, 4)));
}

TEST_F(SlipsAtTheResults, ARefusedTimeIsNotMadeGoodByTheNextRidersTime)
{
    open({"Kilometre_1"});
    type("1,00:01:75:000,00:01:15:000");
    EXPECT_TRUE(entry_->refusals().isEmpty());
    type("2,00:61:00,3,00:01:09:000");
    EXPECT_EQ(finishers("dorsal,temps"), "1 00:01:15:000, 2, 3 00:01:09:000");
    EXPECT_FALSE(entry_->refusals().isEmpty());
}

TEST_F(SlipsAtTheResults, AnEmptyEnterAfterARefusedTimeLeadsOnAndKeepsTheRefusal)
{
    open({"Kilometre_1"});
    type("1,00:01:15:000,2,00:61:00,");
    EXPECT_EQ(entry_->refusals(), QStringList(text::aboutBib.with(2, text::notATrackTime.with("00:61:00"))));
    type("3,00:01:09:000");
    EXPECT_EQ(finishers("dorsal,temps"), "1 00:01:15:000, 2, 3 00:01:09:000");
}

TEST_F(SlipsAtTheResults, AnEnterAloneBehindACorrectionThatWasNotTakenKeepsItsWarning)
{
    open({"Kilometre_1"});
    strike("1 000105000 2 000106000");
    entry_->correct(1, ResultPart::time);
    entry_->choose(2, "00:00:58:000");
    entry_->choose(1, {});
    strike("-");
    EXPECT_EQ(
        entry_->refusals(), QStringList(text::aboutBib.with(1, text::lackedEnterAtOtherRow.with("00:00:58:000"))));
    entry_->correct(1, ResultPart::time);
    strike("000058000");
    EXPECT_EQ(entry_->refusals(), QStringList());
}

TEST_F(SlipsAtTheResults, ARefusedTimeIsToldFromOneThatLacksFigures)
{
    const struct {
        const char* typed;
        qsizetype fraction; ///< figures that the event's times have behind the seconds
        QString reason;
    } cases[] = {{"10:25:0", 0, text::trackTimeLacksFigures.with("10:25:0", "00:12:30")},
        {"00:00:10:2", 2, text::trackTimeLacksFigures.with("00:00:10:2", "00:00:10:69")},
        {"00:01:02:31", 3, text::trackTimeLacksFigures.with("00:01:02:31", "00:00:10:698")},
        {"00:61:00", 3, text::notATrackTime.with("00:61:00")}};
    open({"Kilometre_1"});
    for (const auto& each : cases) {
        entry_->cancel();
        entry_->enterAtOnce(1);
        entry_->correct(1, ResultPart::time);
        entry_->enter(each.typed, each.fraction);
        EXPECT_EQ(entry_->refusals(), QStringList(text::aboutBib.with(1, each.reason)));
    }
}

TEST_F(SlipsAtTheResults, WhatFollowsRefusedLapsOrPointsIsNotTakenForThem)
{
    open({"Puntuacion_1"});
    strike("1 0 5 2 - 3 3 1 -15 4 0 2");
    entry_->enter("5");
    entry_->enter("-");
    entry_->enter("4");
    EXPECT_EQ(finishers("dorsal,voltes,puntos"), "1 0 5, 2 0 3, 3 1 -20, 4 0 2, 5 0 4");
    EXPECT_EQ(entry_->refusals(),
        (QStringList{text::aboutBib.with(3, text::lapsAreTakenOff.with(-15)),
            text::aboutBib.with(5, text::notLapsOrPoints.with("-"))}));
    entry_->correct(3, ResultPart::points);
    strike("-15 5");
    EXPECT_EQ(finishers("puntos").section(", ", 2, 2), "-15") << "a correction waits for the right number";
}

TEST_F(SlipsAtTheResults, ANumberTooManyOrTooFewInAPointsRaceIsToldAndCostsNobodyElseHisResult)
{
    const struct {
        const char* slip;
        const char* results;
        std::vector<int> near;
    } cases[] = {
        {"2 0 0 0 3 0 5 4 0 0", "2 0 0, 3 0 5, 4 0 0", {2}},
        {"2 0 0 3 3 0 5 4 0 0", "2 0 0, 3 3 -60, 5 4 -80", {5}},
        {"2 0 3 0 5 4 0 0", "2 0 3, 5 4 -80", {2, 5}},
    };
    open({"Puntuacion_1"});
    enter("Puntuacion_1", {6, 7, 8});
    for (const auto& c : cases) {
        SCOPED_TRACE(c.slip);
        beginAnew();
        strike(QString("1 0 5 %1 6 0 2 7 0 0 8 1 1").arg(c.slip));
        EXPECT_EQ(finishers("dorsal,voltes,puntos"), QString("1 0 5, %1, 6 0 2, 7 0 0, 8 1 -19").arg(c.results));
        QStringList told;
        for (const int dorsal : c.near)
            told << text::numberTooManyOrTooFew.with(dorsal);
        EXPECT_EQ(entry_->refusals(), told);
    }
}

TEST_F(SlipsAtTheResults, BibsInARowAreTheNextFinishersOfAPointsRaceWithoutSprintsToo)
{
    const struct {
        const char* typed;
        const char* finishers;
        QStringList told;
    } cases[] = {
        {"14,15,18,16,19,20", "14 0 0, 15 0 0, 18 0 0, 16 0 0, 19 0 0, 20 0 0", {}},
        {"14,15,8,18,3,99,16", "14 0 0, 15 0 0, 8 0 0, 18 0 0, 3 0 0, 16 0 0", {notEntered(99)}},
        {"4,7,12,11,3,15", "4 7 -140, 12 0 0, 11 0 0, 3 0 0, 15 0 0",
            {text::aboutBib.with(4, text::bibAmongNumbers.with(7))}},
        {"14,15,2,18,16", "14 0 0, 15 2 -40, 18 0 0, 16 0 0", {text::aboutBib.with(15, text::bibAmongNumbers.with(2))}},
        {"13,1,2,15,18", "13 1 -18, 15 0 0, 18 0 0",
            {text::aboutBib.with(13, text::bibAmongNumbers.with(1)),
                text::aboutBib.with(13, text::bibAmongNumbers.with(2))}},
        {"14,1,12,15,0,18,16,,3", "14 1 -8, 15 0 18, 16 0 3", {}},
    };
    hold({"Puntuacion_1"}, 20);
    std::vector<int> all(20);
    std::iota(all.begin(), all.end(), 1);
    enter("Puntuacion_1", all);
    book_.emplace(meeting_.emplace(race_)).chooseEvent(0);
    entry_.emplace(*book_);
    for (const auto& c : cases) {
        SCOPED_TRACE(c.typed);
        beginAnew();
        type(c.typed);
        EXPECT_EQ(finishers("dorsal,voltes,puntos"), c.finishers);
        EXPECT_EQ(entry_->refusals(), c.told);
    }
}

}
