#include "mtb/lap_fixture.h"
#include "mtb/passes/corrections.h"
#include "mtb/passes/pass_list.h"
#include "platform/failure.h"
#include "support/killed.h"

namespace mtb {

class Corrections : public TimedLapEvent { };

TEST_F(Corrections, EachLeavesTheLapsAsTheOperatorMeansThem)
{
    const QString first = "1 10:00,2 10:10,99 10:20 NO INSCRITO";
    const QString second = "3 19:00,1 20:00,2 20:10,3 21:00 ENTRADO lugar 1";
    const struct {
        const char* name;
        std::function<void(LapRace&)> correct;
        QString lap1;
        QString lap2;
        QString lap3 = {};
    } cases[] = {
        {"a missed pass",
            [](LapRace& race) {
                setBib(race, *va6Insertar(race, {1, 2}), 4);
            },
            "1 10:00,4 10:00,2 10:10,99 10:20 NO INSCRITO", second},
        {"a place behind the last",
            [](LapRace& race) {
                setBib(race, *va6Insertar(race, {1, 3}), 4);
            },
            first + ",4 10:20", second},
        {"a pack in an earlier lap",
            [](LapRace& race) {
                insertPack(race, {1, 3}, {4, 5, 1});
            },
            first + ",4 10:20,5 10:20,1 10:20 ENTRADO lugar 1", second},
        {"no place selected",
            [](LapRace& race) {
                EXPECT_FALSE(va6Insertar(race, {1, 0}));
            },
            first, second},
        {"a wrong bib",
            [](LapRace& race) {
                setBib(race, {1, 3}, 5);
            },
            "1 10:00,2 10:10,5 10:20", second},
        {"a repeated bib confirmed once the first is gone",
            [](LapRace& race) {
                esborraEntrada(race, {2, 1});
                setBib(race, {2, 3}, 3);
            },
            first, "1 20:00,2 20:10,3 21:00"},
        {"a bib on a place without time",
            [](LapRace& race) {
                setTime(race, {1, 2}, {});
                setBib(race, {1, 2}, 4);
            },
            "1 10:00,4 21:00,99 10:20 NO INSCRITO", second},
        {"up, and not beyond the ends",
            [](LapRace& race) {
                pujaLloc(race, {1, 2});
                pujaLloc(race, {1, 1});
                baixaLloc(race, {1, 3});
            },
            "2 10:10,1 10:00,99 10:20 NO INSCRITO", second},
        {"the unregistered", [](LapRace& race) { deleteUnregistered(race, 1); }, "1 10:00,2 10:10", second},
        {"one to the lap before",
            [](LapRace& race) {
                moveToPreviousLap(race, {2, 1});
            },
            first + ",3 19:00", "0 19:00,1 20:00,2 20:10,3 21:00"},
        {"typed late, with his next pass soon behind it",
            [](LapRace& race) {
                setBib(race, {2, 3}, 4);
                setBib(race, {2, 4}, 4);
                moveToPreviousLap(race, {2, 3});
            },
            first + ",4 20:10", "3 19:00,1 20:00,0 20:10,4 21:00"},
        {"read twice, with a lap between",
            [](LapRace& race) {
                setTime(race, {2, 1}, at("14:00"));
                setTime(race, {2, 4}, at("29:00"));
                moveToPreviousLap(race, {2, 4});
            },
            first + ",3 14:00", "0 14:00,1 20:00,2 20:10,3 29:00"},
        {"typed a whole lap behind his next pass",
            [](LapRace& race) {
                setTime(race, {2, 4}, at("29:00"));
                moveToPreviousLap(race, {2, 4});
            },
            first + ",3 29:00", "3 19:00,1 20:00,2 20:10,0 29:00"},
        {"typed two laps late",
            [this](LapRace& race) {
                ride("1@29:00");
                moveToPreviousLap(race, {2, 5});
            },
            first + ",1 29:00 ENTRADO lugar 1", second + ",0 29:00"},
        {"typed soon behind his next pass",
            [](LapRace& race) {
                moveToPreviousLap(race, {2, 4});
            },
            first + ",3 21:00", "3 19:00,1 20:00,2 20:10,0 21:00"},
        {"typed behind his next pass, and given his time",
            [](LapRace& race) {
                setTime(race, {2, 4}, at("10:30"));
                moveToPreviousLap(race, {2, 4});
            },
            first + ",3 10:30", "3 19:00,1 20:00,2 20:10,0 10:30"},
        {"repeated, with its first read elsewhere",
            [](LapRace& race) {
                esborraEntrada(race, {2, 1});
                moveToPreviousLap(race, {2, 3});
            },
            first + ",3 21:00", "1 20:00,2 20:10,0 21:00"},
        {"all ahead to the lap before",
            [](LapRace& race) {
                moveEarlierToPreviousLap(race, {2, 2});
            },
            first + ",3 19:00", "0,1 20:00,2 20:10,3 21:00"},
        {"nothing before the first lap",
            [](LapRace& race) {
                moveToPreviousLap(race, {1, 1});
            },
            first, second},
        {"to the next lap",
            [](LapRace& race) {
                moveToNextLap(race, {2, 3});
            },
            first, "3 19:00,1 20:00,0,0", "2 20:10,3 21:00"},
        {"to the next lap, read twice in a moment",
            [](LapRace& race) {
                setTime(race, {2, 1}, at("20:59"));
                moveToNextLap(race, {2, 3});
            },
            first, "3 20:59,1 20:00,0,0", "2 20:10,3 21:00 ENTRADO lugar 1"},
        {"a lap that was begun too late, and is short",
            [this](LapRace& race) {
                ride("2@21:10 1@21:20");
                moveToNextLap(race, {2, 4});
            },
            first, "3 19:00,1 20:00,2 20:10,0,0,0", "3 21:00,2 21:10,1 21:20"},
        {"everybody",
            [](LapRace& race) {
                enterAll(race, {4, 5});
            },
            first, second + ",4 21:00,5 21:00"},
        {"the lap in work", [](LapRace& race) { race.deleteLapInWork(); }, first, {}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        SetUp();
        start(6, oneGroup(3));
        ride("1@10:00 2@10:10 99@10:20 | 3@19:00 1@20:00 2@20:10 3@21:00");
        c.correct(*race_);
        EXPECT_EQ(passesOnDisk(1).join(u','), c.lap1);
        EXPECT_EQ(passesOnDisk(2).join(u','), c.lap2);
        EXPECT_EQ(passesOnDisk(3).join(u','), c.lap3);
    }
}

TEST_F(Corrections, EachHitsThePassThatWasChosenWhereverAnotherComputerHasLeftIt)
{
    const Place third{1, 4};
    const struct {
        const char* name;
        std::function<void(LapRace&)> correct;
        QString lap1;
    } cases[] = {
        {"deleted", [&](LapRace& race) { esborraEntrada(race, third); }, "1 10:00,2 10:10,4 10:30"},
        {"another bib", [&](LapRace& race) { setBib(race, third, 5); }, "1 10:00,2 10:10,5 10:20,4 10:30"},
        {"another time", [&](LapRace& race) { setTime(race, third, at("10:25")); }, "1 10:00,2 10:10,3 10:25,4 10:30"},
        {"up", [&](LapRace& race) { pujaLloc(race, third); }, "1 10:00,3 10:20,2 10:10,4 10:30"},
        {"down", [&](LapRace& race) { baixaLloc(race, third); }, "1 10:00,2 10:10,4 10:30,3 10:20"},
        {"a pack ahead", [&](LapRace& race) { insertPack(race, third, {5}); },
            "1 10:00,2 10:10,5 10:10,3 10:20,4 10:30"},
        {"to the next lap", [&](LapRace& race) { moveToNextLap(race, third); }, "1 10:00,2 10:10,0,0"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        start(6, oneGroup(3));
        ride("1@10:00 99@10:05 2@10:10 3@10:20 4@10:30");
        common::Race same(installation(), event_->folder());
        LapRace other(same, 0, clock_);
        esborraEntrada(other, {1, 2});
        c.correct(*race_);
        EXPECT_EQ(passesOnDisk(1).join(u','), c.lap1);

        start(6, oneGroup(3));
        ride("1@10:00 99@10:05 2@10:10 3@10:20 4@10:30");
        common::Race sameAgain(installation(), event_->folder());
        LapRace quicker(sameAgain, 0, clock_);
        setBib(quicker, third, 6);
        EXPECT_THROW(c.correct(*race_), platform::Failure) << "it is put right already";
        EXPECT_EQ(passesOnDisk(1).join(u','), "1 10:00,99 10:05 NO INSCRITO,2 10:10,6 10:20,4 10:30");
    }
}

/// Bibs typed in a trial, so fast that no lap is as long as it should be.
TEST_F(Corrections, EachLeavesTheMarksThatThePassesWouldHaveGotInTheirPlaces)
{
    const struct {
        const char* name;
        std::function<void(LapRace&)> correct;
        QString lap1;
        QString lap2;
        QString behind; ///< laps that bibs 1 to 4 are behind
    } cases[] = {
        {"nothing", [](LapRace&) {}, "1,2,3,1 ENTRADO lugar 1,2 ENTRADO lugar 2", "4,1,4 ENTRADO lugar 1", "0 1 1 1"},
        {"read again, to the next lap",
            [](LapRace& race) {
                moveToNextLap(race, {1, 4});
            },
            "1,2,3,0,0", "1,2,4,1 ENTRADO lugar 1,4 ENTRADO lugar 3", "0 0 1 1"},
        {"and back",
            [](LapRace& race) {
                moveToNextLap(race, {1, 4});
                moveEarlierToPreviousLap(race, {2, 3});
            },
            "1,2,3,0,0,1 ENTRADO lugar 1,2 ENTRADO lugar 2", "0,0,4,1,4 ENTRADO lugar 3", "0 1 1 1"},
        {"the first read goes",
            [](LapRace& race) {
                esborraEntrada(race, {1, 1});
            },
            "2,3,1,2 ENTRADO lugar 1", "4,1,4 ENTRADO lugar 1", "0 1 1 1"},
        {"another rider goes ahead",
            [](LapRace& race) {
                baixaLloc(race, {1, 2});
            },
            "1,3,2,1 ENTRADO lugar 1,2 ENTRADO lugar 3", "4,1,4 ENTRADO lugar 1", "0 1 1 1"},
        {"a missed pass of somebody behind",
            [](LapRace& race) {
                insertPack(race, {2, 1}, {1, 2});
            },
            "1,2,3,1 ENTRADO lugar 1,2 ENTRADO lugar 2", "1,2,4,1 ENTRADO lugar 1,4 ENTRADO lugar 3", "0 0 1 1"},
        {"a wrong bib and the right one again",
            [](LapRace& race) {
                setBib(race, {1, 1}, 3);
                setBib(race, {1, 1}, 1);
            },
            "1,2,3,1 ENTRADO lugar 1,2 ENTRADO lugar 2", "4,1,4 ENTRADO lugar 1", "0 1 1 1"},
        {"to a lap in which he has passed",
            [](LapRace& race) {
                moveToPreviousLap(race, {2, 2});
            },
            "1,2,3,1 ENTRADO lugar 1,2 ENTRADO lugar 2,1 ENTRADO lugar 1", "4,0,4 ENTRADO lugar 1", "1 1 1 1"},
    };
    const auto marks = [this](int lap) {
        QStringList lines;
        for (const QString& pass : passesOnDisk(lap))
            lines << QString(pass).remove(QRegularExpression(" \\d\\d:\\d\\d"));
        return lines.join(u',');
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        SetUp();
        start(4, oneGroup(3));
        ride("1@00:10 2@00:11 3@00:12 1@00:20 2@00:21 | 4@00:30 1@00:31 4@00:32");
        c.correct(*race_);
        EXPECT_EQ(marks(1), c.lap1);
        EXPECT_EQ(marks(2), c.lap2);
        QStringList behind;
        classification_->faClasificacio();
        for (int dorsal : {1, 2, 3, 4})
            behind << QString::number(stored(dorsal).voltes);
        EXPECT_EQ(behind.join(u' '), c.behind);
        for (int lap : {1, 2})
            for (const DadesPas& pass : race_->book().lap(lap))
                EXPECT_EQ(pass.Categoria.isEmpty(), !pass.counts()) << pass.Dorsal;
    }
}

TEST_F(Corrections, WhatWasTooSoonIsALapOnceTheShortestLapIsShorterButNoBibThatWasTypedTwice)
{
    start(3, oneGroup(4));
    set(&LapOptions::singleEntry, true);
    ride("1@00:30 2@00:32 1@01:00 2@01:02 2@01:05 3@01:06");
    setShortestLap(*race_, common::RaceTime());
    baixaLloc(*race_, {1, 1});
    EXPECT_EQ(passesOnDisk(1), QStringList({"2 00:32", "1 00:30", "1 01:00", "2 01:02", "2 01:05 ENTRADO", "3 01:06"}));

    start(3, oneGroup(3)); // the last leg of a children's duathlon
    ride("1@02:00 2@03:00 | 1@04:30 2@08:00 | 2@08:50 2@08:53");
    EXPECT_EQ(passesOnDisk(3), QStringList({"2 08:50 ENTRADO", "2 08:53 ENTRADO"}));
    setShortestLap(*race_, common::RaceTime());
    EXPECT_EQ(passesOnDisk(3), QStringList({"2 08:50", "2 08:53 ENTRADO"}));
}

TEST_F(Corrections, InOneListForAllLapsABibThatWasTypedTwiceHasOneLapAgainWhenAWrongCorrectionIsTakenBack)
{
    const struct {
        const char* name;
        std::function<void(LapRace&)> correct;
    } cases[] = {
        {"another bib",
            [](LapRace& race) {
                setBib(race, {1, 3}, 3);
                setBib(race, {1, 3}, 2);
            }},
        {"another place",
            [](LapRace& race) {
                pujaLloc(race, {1, 4});
                baixaLloc(race, {1, 3});
            }},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        start(3, oneGroup(2));
        set(&LapOptions::singleEntry, true);
        ride("1@10:00 2@10:10 2@20:10 2@20:12 1@20:20");
        c.correct(*race_);
        EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "2 10:10", "2 20:10", "2 20:12 ENTRADO", "1 20:20"}));
    }
}

TEST_F(Corrections, InOneListForAllLapsABibThatIsPutRightBesideALapOfItsRiderIsNoOther)
{
    const auto load = [&](const QString& pass) { // from another timekeeper
        registration_->enterInto(1, {pass.section(u'@', 0, 0).toInt(), {}, at(pass.section(u'@', 1))});
    };
    for (const bool isLoaded : {false, true}) {
        SCOPED_TRACE(isLoaded);
        start(6, oneGroup(3));
        set(&LapOptions::singleEntry, true);
        ride("1@10:00");
        load("2@10:05");
        ride("1@20:00 2@20:04");
        isLoaded ? load("6@20:05") : ride("6@20:05");
        load("3@20:05"); // in the same second
        setBib(*race_, {1, 5}, 2);
        EXPECT_EQ(
            passesOnDisk(1), QStringList({"1 10:00", "2 10:05", "1 20:00", "2 20:04", "2 20:05 ENTRADO", "3 20:05"}));
        ride("1@30:00 2@30:05");
        EXPECT_EQ(listed(), "1:1 2:2");
    }
}

TEST_F(Corrections, InOneListForAllLapsThoseTypedFromPaperStayThoughTheShortestLapIsSetAgain)
{
    start(6, oneGroup(2));
    set(&LapOptions::singleEntry, true);
    setShortestLap(*race_, common::RaceTime());
    ride("1@50:01 2@50:02 3@50:03 4@50:04 1@50:05 6@50:06 3@50:07 4@50:08");
    setShortestLap(*race_, LapOptions().tempsMinimVolta);
    setBib(*race_, {1, 6}, 2);
    EXPECT_EQ(listed(), "1:1 2:2 3:3 4:4");
}

TEST_F(Corrections, InOneListForAllLapsWhoeverIsInsertedHasRiddenALapThoughHisTimeIsThatOfANeighbour)
{
    const std::function<void(LapRace&)> corrections[] = {
        [](LapRace& race) { enterAll(race, {3}); },
        [](LapRace& race) {
            insertPack(race, {1, 4}, {3});
        },
        [](LapRace& race) {
            setBib(race, va6Insertar(race, {1, 4}).value(), 3);
        },
    };
    for (const auto& correct : corrections) {
        SCOPED_TRACE(&correct - corrections);
        start(3, oneGroup(3));
        set(&LapOptions::singleEntry, true);
        ride("1@10:00 2@10:05 3@19:00 1@20:00");
        correct(*race_);
        EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "2 10:05", "3 19:00", "1 20:00", "3 20:00"}));
    }
}

TEST_F(Corrections, InOneListForAllLapsInsertedLapsStayWhateverBibIsPutRightAheadAndProveNoOther)
{
    start(3, oneGroup(3));
    set(&LapOptions::singleEntry, true);
    ride("6@10:00 3@11:00 3@21:00 2@21:30");
    insertPack(*race_, {1, 3}, {1});
    setBib(*race_, {1, 1}, 1);
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "3 11:00", "1 11:00", "3 21:00", "2 21:30"}));

    start(2, oneGroup(3));
    set(&LapOptions::singleEntry, true);
    ride("6@10:00 2@10:20 1@10:30 1@30:00 2@30:10");
    insertPack(*race_, {1, 4}, {1, 2});
    setBib(*race_, {1, 1}, 2);
    EXPECT_EQ(passesOnDisk(1),
        QStringList({"2 10:00", "2 10:20 ENTRADO", "1 10:30", "1 10:30", "2 10:30", "1 30:00", "2 30:10"}));
}

TEST_F(Corrections, WhoseBibIsTakenOutOfALapHasPassedInTheNextListForTheFirstTime)
{
    for (const char* const since : {"", "4@10:28"}) {
        SCOPED_TRACE(since);
        start(4, oneGroup(2));
        ride("1@05:00 4@05:17 3@05:18 | 4@05:28"); // 2 was typed as 4
        ASSERT_EQ(race_->book().at({2, 1})->kind(), DadesPas::Kind::repeated);
        ride(since);
        setBib(*race_, {1, 2}, 2);
        EXPECT_TRUE(race_->book().at({2, 1})->counts());
    }
}

TEST_F(Corrections, AWrongBibThatHasOpenedAListClosesItOnceItIsRightUnlessLapsChangeByHand)
{
    for (const bool automatic : {true, false}) {
        SCOPED_TRACE(automatic);
        start(4, oneGroup(4));
        set(&LapOptions::canviVoltaAutomatic, true);
        ride("1@10:00 2@10:10 1@14:00 4@14:10 1@20:00 2@20:10");
        ASSERT_EQ(race_->voltaActual(), 3);
        set(&LapOptions::canviVoltaAutomatic, automatic);
        setBib(*race_, {2, 1}, 3);
        EXPECT_EQ(race_->voltaActual(), automatic ? 2 : 3);
        EXPECT_EQ(passesOnDisk(1).mid(2), automatic ? QStringList({"3 14:00", "4 14:10"}) : QStringList());
        EXPECT_EQ(passesOnDisk(automatic ? 2 : 3), QStringList({"1 20:00", "2 20:10"}));
        EXPECT_EQ(passesOnDisk(4), QStringList());
    }
}

TEST_F(Corrections, AListThatWasOpenedByHandStaysWhenItsFirstBibIsPutRight)
{
    start(5, oneGroup(4));
    set(&LapOptions::canviVoltaAutomatic, true);
    ride("1@10:00 2@10:10 | 3@14:00 4@14:10");
    setBib(*race_, {2, 1}, 5);
    EXPECT_EQ(passesOnDisk(2), QStringList({"5 14:00", "4 14:10"}));
}

TEST_F(Corrections, AWinnerWhomThePointOnTheCourseHasMissedStaysAtTheFinishWhenHisBibIsPutRight)
{
    startWithPoints(4, 1);
    set(&LapOptions::canviVoltaAutomatic, true);
    ride("1@10:00 2@10:10 3@10:20 1@20:00 2@20:10");
    setBib(*race_, {2, 1}, 4);
    EXPECT_EQ(passesOnDisk(2), QStringList({"4 20:00", "2 20:10"}));
}

TEST_F(Corrections, AMoveBetweenLapsThatTheDiskTakesOnlyHalfIsTakenBack)
{
    start(6, oneGroup(3));
    ride("1@10:00 | 2@19:00 1@20:00 3@20:10 4@20:20");
    const QStringList before = passesOnDisk(1) + passesOnDisk(2);
    {
        const test::FullDisk full(180);
        EXPECT_THROW(moveToPreviousLap(*race_, {2, 1}), platform::Failure);
    }
    EXPECT_EQ(passesOnDisk(1) + passesOnDisk(2), before);
    EXPECT_EQ(race_->book().lap(1).size(), 1u);
}

TEST_F(Corrections, AMoveBetweenLapsThatIsInterruptedLeavesThePassInOneOfThem)
{
    start(6, oneGroup(3));
    ride("1@10:00 | 2@19:00 1@20:00 3@20:10 4@20:20");
    const LapPasses first = race_->book().lap(1);
    const LapPasses second = race_->book().lap(2);
    LapPasses longer = first;
    longer.push_back(second.front());
    const LapPasses shorter(second.begin() + 1, second.end());
    LapBook book(race_->timed().files);
    const auto moveThereAndBack = [&] {
        book.rewrite({{1, longer}, {2, shorter}});
        book.rewrite({{1, first}, {2, second}});
    };
    const auto expectOnce = [&] {
        const QStringList all = passesOnDisk(1) + passesOnDisk(2);
        EXPECT_EQ(all.filter("2 19:00").size(), 1) << all.join(" | ").toStdString();
    };
    for (int milliseconds = 1; milliseconds < 40; milliseconds += 3) {
        SCOPED_TRACE(milliseconds);
        test::killedDuring(moveThereAndBack, milliseconds);
        open();
        expectOnce();
        test::filledUpDuring(moveThereAndBack, milliseconds);
        book.readAgain();
        expectOnce();
    }
}

TEST_F(Corrections, ALapThatWasDeletedBeforeAPowerCutDoesNotComeBack)
{
    start(6, oneGroup(3));
    ride("1@10:00");
    const DadesPas pass = race_->book().lap(1).front();
    for (int milliseconds = 0; milliseconds < 30; ++milliseconds) {
        LapBook book(race_->timed().files);
        test::killedDuring(
            [&] {
                book.setLapInWork(2);
                book.append(2, pass);
                book.deleteLapInWork();
            },
            milliseconds);
        const LapBook left(race_->timed().files);
        EXPECT_TRUE(left.voltaActual() == 2 || left.lap(2).empty()) << milliseconds;
    }
}

TEST_F(Corrections, ABibOnAPlaceWithoutTimeHasThatOfTheLastPassToTheThousandth)
{
    start(3, oneGroup(1));
    set(&LapOptions::thousandths, true);
    ride("1@10:00:124 2@10:02:900");
    setTime(*race_, {1, 1}, {});
    setBib(*race_, {1, 1}, 3);
    EXPECT_EQ(race_->book().at({1, 1})->time(), at("10:02:900"));
}

TEST_F(Corrections, TheListMarksTimesOutOfOrderAndCountsGapsWithinItsLap)
{
    start(6, oneGroup(3));
    ride("1@10:00 2@10:30 3@10:20 4@10:40 | 1@20:00");
    registration_->enterInto(1, {.dorsal = 5, .read = common::RaceTime::parse(u"01:12:03")});
    QStringList rows;
    for (const PassRow& row : omplirPassosVolta(*race_, 1))
        rows << row.gap + (row.outOfOrder ? "!" : "");
    EXPECT_EQ(rows, QStringList({"00:00", "00:30!", "00:20!", "00:40", "62:03"}));
}

}
