#include "mtb/chips/chip_passes.h"
#include "mtb/lap_fixture.h"
#include "mtb/passes/corrections.h"
#include "mtb/passes/lap_lists.h"
#include "mtb/passes/pass_copies.h"
#include "mtb/passes/pass_list.h"
#include "mtb/timekeepers/loaded_passes.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "support/killed.h"

#include <sys/mman.h>

namespace mtb {

using namespace std::chrono_literals;

class Passes : public TimedLapEvent { };

TEST_F(Passes, EveryPassIsKeptAndSaysWhatItIs)
{
    start(6, oneGroup(3));
    run("UPDATE master SET categoria='POP-1' WHERE dorsal=6");
    event_->changeRecord([](common::RegistreCursa& record) { record.categoriesProva = "'POP-1')"; });
    race_->catchUp();
    ride("6@09:50 1@10:00 214@10:03 1@10:04 0@10:05 2@11:07");
    clock_.pass(12min);
    registration_->enter({0, {}, {}, "E200A1"}, no);

    EXPECT_EQ(passesOnDisk(1),
        QStringList({"6 09:50", "1 10:00", "214 10:03 NO INSCRITO", "1 10:04 ENTRADO lugar 2", "0 10:05", "2 11:07",
            "0 12:00 E200A1"}));
    EXPECT_EQ(race_->book().lap(1)[1].Nom, "Vidal,Oriol");
    EXPECT_EQ(race_->book().lap(1)[5].DifPrimer, "01:07") << "a popular rider is not the reference";
    EXPECT_EQ(passosInscrits(race_->book().lap(1)), 4);
    EXPECT_THROW(registration_->enter({40'000}, no), platform::Failure);
}

TEST_F(Passes, TwoComputersGiveEveryPassAPlaceOfItsOwn)
{
    start(4, oneGroup(3));
    LapBook other(race_->timed().files);
    ride("1@10:00 2@10:05");
    DadesPas third;
    third.Dorsal = 3;
    third.Temps = "00:10:06";
    EXPECT_EQ(other.append(1, third).number, 1) << "it has not looked since";
    ride("4@10:06 3@10:07");
    EXPECT_EQ(race_->book().lap(1).back().Nom, "ENTRADO lugar 3");
    race_->openNextLap();
    EXPECT_EQ(listed(), "1:1 2:2 3:3 4:4");
}

TEST_F(Passes, ALapThatIsWrittenAnewKeepsWhatAnotherComputerHasAddedMeanwhile)
{
    start(3, oneGroup(3));
    ride("1@10:00 2@10:05");
    LapBook other(race_->timed().files);
    LapPasses passes = other.lap(1);
    passes.front().ClasCat = 7;
    ride("3@10:06");
    other.rewrite({{1, passes}});
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "2 10:05", "3 10:06"}));
}

TEST_F(Passes, WhoWasRegisteredElsewhereAMomentAgoIsNoStranger)
{
    start(3, oneGroup(3));
    common::Race elsewhere(installation(), event_->folder());
    const auto give = [&](int dorsal, int former) {
        elsewhere.store(common::Change::riders, [&](platform::Transaction& transaction) {
            transaction.run(
                "UPDATE master SET dorsal=?, nTransponder='AB' || ? WHERE dorsal=?", {dorsal, dorsal, former});
        });
    };
    give(21, 1);
    ride("21@10:00");
    EXPECT_EQ(passesOnDisk(1), QStringList("21 10:00"));
    give(22, 2);
    ChipPasses(*race_, *registration_)
        .take(std::array{capture::ChipRead{.transponder = "AB22", .time = at("10:10"), .isTimeOfDay = false}},
            capture::CourseLine::finish, no, [](int, Place) {});
    EXPECT_EQ(passesOnDisk(1), QStringList({"21 10:00", "22 10:10"}));
}

TEST_F(Passes, NamesThatCouldNotBeStoredFollowWithTheNextLook)
{
    start(2, oneGroup(3));
    ride("9@10:00 | 9@20:00");
    run("UPDATE master SET dorsal=9 WHERE dorsal=2");
    const QString obstacle = race_->timed().files.changeUnderWay();
    platform::makeFolder(obstacle);
    EXPECT_THROW(race_->catchUp(), platform::Failure);
    platform::removeFolder(obstacle);
    race_->catchUp();
    EXPECT_EQ(passesOnDisk(1) + passesOnDisk(2), QStringList({"9 10:00", "9 20:00"}));
}

TEST_F(Passes, ARiderWhoPassesAgainOpensTheNextLap)
{
    const struct {
        const char* name;
        const char* before;
        const char* time;
        bool automatic;
        bool answer;
        int lap;
        bool asked;
        int shortestLap = 120;
    } cases[] = {
        {"accepted", "2@10:00 1@10:30", "20:00", false, true, 2, true},
        {"refused", "2@10:00 1@10:30", "20:00", false, false, 1, true},
        {"the lap is too young", "| 2@20:00 1@20:30", "22:00", false, true, 2, false},
        {"automatic", "2@10:00 1@10:30", "20:00", true, false, 2, false},
        {"automatic, but read twice", "2@10:00 1@15:00", "15:02", true, true, 1, false},
        {"automatic, laps of any length, but read twice", "2@10:00 1@15:00", "15:04", true, true, 1, false, 0},
        {"automatic, laps of any length", "2@00:20 1@00:22", "00:41", true, true, 2, false, 0},
        {"the last lap", "| | 1@30:00", "40:00", true, true, 3, false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        SetUp();
        start(3, oneGroup(3));
        ride(c.before);
        set(&LapOptions::canviVoltaAutomatic, c.automatic);
        set(&LapOptions::tempsMinimVolta, common::RaceTime::ofSeconds(c.shortestLap));
        const int lapBefore = race_->voltaActual();
        bool asked = false;
        const auto place = registration_->enter({1, at(c.time)}, [&](int) {
            asked = true;
            EXPECT_FALSE(registration_->enter({3}, no)) << "a read waits for the answer";
            clock_.pass(30s);
            return c.answer;
        });
        EXPECT_EQ(asked, c.asked);
        open();
        ASSERT_EQ(race_->voltaActual(), c.lap);
        EXPECT_EQ(race_->book().at(*place)->time(), at(c.time));
        EXPECT_EQ(race_->book().at(*place)->counts(), c.lap > lapBefore);
    }
}

TEST_F(Passes, WhoeverHasRiddenOnBeforeTheNextLapIsOpenedByHandBeginsIt)
{
    const struct {
        const char* name;
        const char* story; ///< behind a lap of four riders
        QStringList ended;
        QStringList begun;
    } cases[] = {
        {"laps of a minute", "1@02:00 2@02:05 3@02:10 4@02:12 2@03:01 1@03:04",
            {"1 02:00", "2 02:05", "3 02:10", "4 02:12"}, {"2 03:01", "1 03:04"}},
        {"a lapped rider between them, a bib typed twice, and a rider whose bib nobody saw",
            "1@02:00 2@02:05 3@02:10 2@03:01 4@03:02 0@03:03 2@03:04 1@03:06",
            {"1 02:00", "2 02:05", "3 02:10", "4 03:02"}, {"2 03:01", "0 03:03", "2 03:04 ENTRADO lugar 1", "1 03:06"}},
        {"opened in time, but bibs were typed twice or for another", "1@02:00 2@02:05 2@02:08 3@02:10 1@02:25",
            {"1 02:00", "2 02:05", "2 02:08 ENTRADO lugar 2", "3 02:10", "1 02:25 ENTRADO lugar 1"}, {}},
        {"a straggler was typed as somebody who had passed, which the official was asked about",
            "1@02:00 2@02:05 3@02:10 2@04:30", {"1 02:00", "2 02:05", "3 02:10", "2 04:30 ENTRADO lugar 2"}, {}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        start(4, oneGroup(5));
        ride("1@01:00 2@01:05 3@01:10 4@01:12 |");
        ride(c.story);
        beginNextLap(*race_);
        EXPECT_EQ(race_->voltaActual(), 3);
        EXPECT_EQ(passesOnDisk(2), c.ended);
        EXPECT_EQ(passesOnDisk(3), c.begun);
    }
}

TEST_F(Passes, WhereAnOfficialHasPutPassesIntoTheNextLapTheyAloneBeginIt)
{
    start(3, oneGroup(3));
    ride("1@10:00 2@10:05 3@10:10 1@20:00 2@20:05 3@20:10");
    moveToNextLap(*race_, {1, 5});
    beginNextLap(*race_);
    EXPECT_EQ(passesOnDisk(2), QStringList({"2 20:05", "3 20:10"}));
}

TEST_F(Passes, APackHasTheTimeOfItsFirstRiderButAGivenTimeStays)
{
    start(9, oneGroup(3));
    set(&LapOptions::packs, true);
    ride("1@10:00 2@10:01 3@10:02:900 4@10:09 5@10:10 6@10:11");
    registration_->enter({7, {}, at("10:12")}, no);
    EXPECT_EQ(
        passesOnDisk(1), QStringList({"1 10:00", "2 10:00", "3 10:00", "4 10:09", "5 10:10", "6 10:10", "7 10:12"}));
}

TEST_F(Passes, WhoIsReadAgainBehindALongPackOpensNoLap)
{
    start(24, oneGroup(2));
    set(&LapOptions::packs, true);
    set(&LapOptions::canviVoltaAutomatic, true);
    set(&LapOptions::tempsMinimVolta, common::RaceTime());
    const auto read = [this](int dorsal, int second) {
        const auto time = at("10:00") + common::RaceTime::ofSeconds(second);
        registration_->enter({.dorsal = dorsal, .read = time, .isOfMat = true}, no);
    };
    for (int dorsal = 1; dorsal <= 24; ++dorsal)
        read(dorsal, dorsal);
    ASSERT_EQ(passesOnDisk(1).last(), "24 10:01");
    read(23, 27);
    EXPECT_EQ(race_->voltaActual(), 1);
    EXPECT_FALSE(race_->book().lap(1).back().counts());
}

TEST_F(Passes, APackGoesOnAfterTheProgramHasEnded)
{
    start(9, oneGroup(3));
    set(&LapOptions::packs, true);
    set(&LapOptions::thousandths, true);
    ride("1@10:00:124 2@10:01 3@09:30 4@10:02:900");
    open();
    ride("5@10:04");
    EXPECT_EQ(race_->book().at({1, 5})->time(), at("10:00:124"));
    EXPECT_EQ(race_->book().at({1, 3})->time(), at("09:30"));
    ride("6@10:07");
    open();
    ride("7@10:08 8@10:09");
    EXPECT_EQ(race_->book().at({1, 7})->time(), at("10:08"));
    EXPECT_EQ(race_->book().at({1, 8})->time(), at("10:08"));
}

TEST_F(Passes, APackGoesOnWhenItsFirstRiderIsDeletedAndAnotherTimePutRight)
{
    start(9, oneGroup(3));
    set(&LapOptions::packs, true);
    ride("1@08:00 2@10:00 3@10:01 4@10:02 5@10:03");
    setTime(*race_, {1, 5}, at("09:10"));
    esborraEntrada(*race_, {1, 3});
    ride("6@10:04");
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 08:00", "2 10:00", "4 10:01", "5 09:10", "6 10:01"}));
}

TEST_F(Passes, ALateReadAndAClockThatIsStartedAnewKeepTheirOwnTimesBesideAPack)
{
    start(9, oneGroup(3));
    set(&LapOptions::packs, true);
    ride("1@10:00 2@10:01 3@10:02 4@09:30 5@10:03");
    race_->desactivarRavod();
    clock_.pass(1s);
    race_->startClock();
    ride("6@00:30");
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "2 10:00", "3 10:00", "4 09:30", "5 10:00", "6 00:30"}));
}

TEST_F(Passes, AFileIsReadLineByLineAndOnlyWhatIsNewInIt)
{
    start(6, oneGroup(3));
    ride("1@10:00 | 1@20:00");
    clock_.pass(21min);
    race_->viewLap(1);
    const QString path = event_->file("passos.txt");
    platform::writeLines(path, {" 1,00:10:00", "  2", "tres", "4,", "5,00:00:00", " 6,00:10:30", "1,00:19:00"});

    const PassesTaken taken = loadBibsAndTimes(*race_, *registration_, path, yes);
    EXPECT_EQ(taken.leftOut, QStringList({"tres", "4,", "5,00:00:00"}));
    EXPECT_EQ(taken.disputed, QStringList("1 (00:19:00)")) << "a minute ahead of his second lap";
    const PassesTaken again = loadBibsAndTimes(*race_, *registration_, path, yes);
    EXPECT_EQ(std::pair(again.count, again.skipped), std::pair(0, 3));
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "6 10:30", "2 21:00"}));
    EXPECT_EQ(race_->voltaActual(), 2);

    setBib(*race_, {1, 2}, 3);
    platform::writeLines(path, {"4,00:18:00", " 1,00:10:00", "  2", " 6,00:10:30"});
    const PassesTaken grown = loadBibsAndTimes(*race_, *registration_, path, yes);
    EXPECT_EQ(std::pair(grown.count, grown.skipped), std::pair(1, 2));
    EXPECT_EQ(grown.disputed, QStringList("6 (00:10:30)"));

    platform::writeLines(path, {"5"});
    EXPECT_EQ(loadBibsAndTimes(*race_, *registration_, path, yes).count, 1) << "a bib alone is of no clock";
}

TEST_F(Passes, TheFilesOfOtherTimekeepersBringTheRidersWhoWereMissedHere)
{
    start(6, oneGroup(3));
    ride("1@10:00 2@10:05 3@10:09");
    clock_.pass(11min);
    const QString path = event_->file("passos.txt");
    const auto load = [&](const QStringList& lines) {
        platform::writeBytes(path, "\xEF\xBB\xBF" + lines.join("\r\n").toUtf8()); // an editor's mark
        const PassesTaken taken = loadBibsAndTimes(*race_, *registration_, path, yes);
        return std::tuple(taken.count, taken.skipped, taken.disputed.join(", "));
    };
    EXPECT_EQ(load({"1,00:10:00", "4,00:10:05", "3,00:10:10"}), std::tuple(1, 2, ""));
    EXPECT_EQ(load({"5,00:10:00", "2,00:09:05"}), std::tuple(0, 0, "")) << "his clock may be a minute behind";
    EXPECT_EQ(load({"5,00:10:00", "2,00:09:05", "3,00:10:09", "6,00:10:09"}), std::tuple(2, 1, "2 (00:09:05)"));
    EXPECT_EQ(load({"5,00:10:00", "6,00:10:09"}), std::tuple(0, 2, ""));
}

TEST_F(Passes, WhoWasMissedInASprintStandsWhereTheOtherTimekeeperSawHim)
{
    start(5, oneGroup(1));
    ride("1@20:00 3@20:05 4@20:05 5@20:05");
    clock_.pass(21min);
    const QString path = event_->file("passos.txt");
    platform::writeLines(path, {"1;00:19:56", "3;00:20:01", "2;00:20:01", "4;00:20:01", "5;00:20:01"});
    EXPECT_EQ(loadBibsAndTimes(*race_, *registration_, path, no).clockGap, common::RaceTime::ofSeconds(4));
    EXPECT_EQ(listed(), "1:1 2:3 3:2 4:4 5:5");
}

TEST_F(Passes, APassOfAnotherTimekeepersLapGoesIntoTheOneInWhichItWasMissedHere)
{
    start(3, oneGroup(4));
    ride("1@10:00 2@10:05 3@10:10 | 1@20:00 2@20:05 3@20:10 | 1@30:00 3@30:10");
    clock_.pass(31min);
    race_->viewLap(2);
    const QString path = event_->file("passos.txt");
    platform::writeLines(path, {"3,00:20:10", "1,00:30:00", "2,00:30:05"}); // his second lap began with 3
    EXPECT_EQ(loadBibsAndTimes(*race_, *registration_, path, no).ofOtherLaps, std::set{2});
    EXPECT_EQ(passesOnDisk(3), QStringList({"1 30:00", "2 30:05", "3 30:10"}));
    EXPECT_EQ(listed(), "1:1 2:2 3:3");
}

TEST_F(Passes, WhateverLapIsViewedAnotherTimekeepersFileBringsThoseInWhichRidersWereMissedHere)
{
    for (int viewed = 1; viewed <= 4; ++viewed) {
        SCOPED_TRACE(viewed);
        start(3, oneGroup(4));
        // The second laps of 1, whose next one so got into their list, and of 3, who was lapped; and the third of 2.
        ride("1@10:00 2@10:10 3@12:00 | 2@20:20 1@30:00 | 3@37:00 1@40:00 | 2@40:40 3@49:00");
        clock_.pass(50min);
        race_->viewLap(viewed);
        const QString path = event_->file("passos.txt");
        platform::writeLines(path, {"1,00:22:30", "2,00:22:50", "3,00:26:30", "1,00:32:30", "2,00:33:00"});
        EXPECT_EQ(loadBibsAndTimes(*race_, *registration_, path, no).count, 3);
        EXPECT_EQ(loadBibsAndTimes(*race_, *registration_, path, no).count, 0);
        EXPECT_EQ(listed(), "1:1 2:2 3:3");
        for (const auto& [dorsal, total] :
            {std::pair(1, "00:40:00"), std::pair(2, "00:40:40"), std::pair(3, "00:49:00")})
            EXPECT_EQ(std::pair(stored(dorsal).voltesG, stored(dorsal).tempsTotal), std::pair(4, QString(total)));
    }
}

TEST_F(Passes, ALapThatNobodyRecordedHereIsFilledFromAnotherTimekeepersFile)
{
    start(2, oneGroup(4));
    ride("1@10:00 2@10:05 | | ");
    clock_.pass(31min);
    const QString path = event_->file("passos.txt");
    platform::writeLines(path, {"1,00:30:00", "2,00:30:05"});
    EXPECT_EQ(loadBibsAndTimes(*race_, *registration_, path, no).count, 0) << "his clock may be behind";
    EXPECT_EQ(loadBibsAndTimes(*race_, *registration_, path, no, TheirClock::isEqual).count, 2);
    EXPECT_EQ(passesOnDisk(3), QStringList({"1 30:00", "2 30:05"}));
}

TEST_F(Passes, LapsInWhichNobodyWasRecordedComeFromTheOtherTimekeeperOnceHisClockIsKnownToBeEqual)
{
    start(6, twoGroups());
    ride("1@10:00 2@10:05 4@10:10 5@10:15 3@13:00 6@13:10 | 1@20:00 2@20:20 4@20:45 5@21:10 3@24:00 6@24:30 "
         "| 1@31:00 2@31:45 4@32:30 5@33:20");
    const QString whole = listed();
    start(6, twoGroups());
    ride("1@10:00 2@10:05 4@10:10 5@10:15 3@13:00 6@13:10 | 1@31:00 2@31:45 4@32:30 5@33:20");
    clock_.pass(34min);
    const QString path = event_->file("passos.txt");
    platform::writeLines(path, {"1,00:20:00", "2,00:20:20", "4,00:20:45", "5,00:21:10", "3,00:24:00", "6,00:24:30"});
    const PassesTaken refused = loadBibsAndTimes(*race_, *registration_, path, no);
    EXPECT_EQ(std::pair(refused.count, refused.clockGap.has_value()), std::pair(0, false));
    EXPECT_EQ(refused.unconfirmed.seenHere, std::vector({at("10:00"), at("31:00")}));
    EXPECT_EQ(loadBibsAndTimes(*race_, *registration_, path, no, TheirClock::isEqual).count, 6);
    EXPECT_EQ(loadBibsAndTimes(*race_, *registration_, path, no).count, 0);
    EXPECT_EQ(listed(), whole);
    EXPECT_EQ(std::pair(stored(5).voltesG, stored(6).voltesG), std::pair(3, 2));
}

TEST_F(Passes, AFinishCountsBehindALapThatIsLoadedLaterThoughNobodyHasOpenedTheNextOne)
{
    start(5, oneGroup(3));
    ride("1@10:00 2@10:05 3@10:10 4@10:15 5@10:20 | 1@30:00 2@30:10");
    clock_.pass(31min);
    const QString path = event_->file("passos.txt");
    platform::writeLines(path, {"1,00:20:00", "2,00:20:05", "3,00:20:10", "4,00:20:20", "5,00:20:30"});
    EXPECT_EQ(loadBibsAndTimes(*race_, *registration_, path, no, TheirClock::isEqual).count, 5);
    EXPECT_EQ(listed(), "1:1 2:2") << "the others are on their last lap";
    EXPECT_EQ(std::pair(stored(1).voltesG, stored(1).tempsTotal), std::pair(3, QString("00:30:00")));
}

TEST_F(Passes, AFileThatGoesOnIntoTheNextLapOpensNoOtherBehindIt)
{
    start(4, oneGroup(4));
    ride("3@20:24");
    clock_.pass(21min);
    const QString path = event_->file("passos.txt");
    platform::writeLines(path, {"1,00:10:00", "2,00:10:05", "3,00:10:10", "4,00:10:20", "1,00:20:08", "2,00:20:16"});
    EXPECT_EQ(loadBibsAndTimes(*race_, *registration_, path, yes, TheirClock::isEqual).count, 6);
    EXPECT_EQ(race_->voltaActual(), 2);
    EXPECT_EQ(passesOnDisk(2), QStringList({"1 20:08", "2 20:16", "3 20:24"}));
}

TEST_F(Passes, BehindALapThatIsLoadedLaterEachStandsInTheListOfHisLap)
{
    start(4, oneGroup(4));
    ride("1@10:00 2@10:10 3@10:20 4@15:30 | 1@30:00 3@30:09 4@31:00"); // 3 was typed for 2
    clock_.pass(32min);
    const QString path = event_->file("passos.txt");
    platform::writeLines(path, {"1,00:20:00", "2,00:20:05", "3,00:20:10"});
    const PassesTaken taken = loadBibsAndTimes(*race_, *registration_, path, no, TheirClock::isEqual);
    EXPECT_EQ(std::pair(taken.count, taken.lapBegun), std::pair(3, 3));
    EXPECT_EQ(passesOnDisk(2), QStringList({"1 20:00", "2 20:05", "3 20:10"}));

    setBib(*race_, {3, 2}, 2);
    ride("1@32:30"); // by mistake
    EXPECT_EQ(passesOnDisk(3), QStringList({"1 30:00", "2 30:09", "4 31:00", "1 32:30 ENTRADO lugar 1"}));
    EXPECT_EQ(listed(), "1:1 2:2 3:3 4:4");
    EXPECT_EQ(std::pair(stored(1).voltesG, stored(1).tempsTotal), std::pair(3, QString("00:30:00")));
}

TEST_F(Passes, BehindTwoLapsThatAreLoadedLaterTheRaceIsInTheLapOfItsRiders)
{
    start(3, oneGroup(8));
    const auto passed = [&](const QString& story) {
        for (const QString& word : story.split(u' '))
            registration_->enter({word.section(u'@', 0, 0).toInt(), at(word.section(u'@', 1))}, yes);
    };
    passed("1@10:00 2@10:10 3@10:20 2@20:10 3@20:20 1@50:00 2@50:10 3@50:20");
    clock_.pass(51min);
    const QString path = event_->file("passos.txt");
    platform::writeLines(path,
        {"1,00:10:00", "2,00:10:10", "3,00:10:20", "1,00:20:00", "2,00:20:10", "3,00:20:20", "1,00:30:00", "2,00:30:10",
            "3,00:30:20", "1,00:40:00", "2,00:40:10", "3,00:40:20", "1,00:50:00", "2,00:50:10", "3,00:50:20"});
    int questions = 0;
    const auto asks = [&](int) { return ++questions > 0; };
    EXPECT_EQ(loadBibsAndTimes(*race_, *registration_, path, asks).count, 7);
    EXPECT_EQ(std::pair(race_->voltaActual(), questions), std::pair(5, 0));
    EXPECT_EQ(passesOnDisk(5), QStringList({"1 50:00", "2 50:10", "3 50:20"}));
    EXPECT_EQ(listed(), "1:1 2:2 3:3");
}

TEST_F(Passes, ABibThatIsTypedByMistakeBehindALoadedLapBeginsNoOther)
{
    start(5, oneGroup(3));
    ride("1@10:00 2@10:05 3@10:10 4@10:15 5@10:20 |");
    clock_.pass(21min);
    const QString path = event_->file("passos.txt");
    platform::writeLines(path, {"1,00:20:00", "2,00:20:05", "3,00:20:10", "4,00:20:20", "5,00:20:30"});
    EXPECT_EQ(loadBibsAndTimes(*race_, *registration_, path, no, TheirClock::isEqual).count, 5);
    const QString loaded = listed();
    registration_->enter({3, at("29:40")}, no);
    EXPECT_EQ(listed(), loaded);
    EXPECT_EQ(stored(3).voltesG, 2);
}

TEST_F(Passes, ABibThatIsPutRightBehindALoadedPassOfItsRiderBeginsNoLap)
{
    const struct {
        const char* whose;
        const char* here;
        QStringList theirs;
    } cases[] = {
        {"typed here", "6@10:00 1@10:05 3@10:20 4@10:30", {}},
        {"of the other timekeeper, whose file is right by now", "1@10:05 3@10:20 4@10:30",
            {"6,00:10:00", "1,00:10:05", "3,00:10:20", "4,00:10:30"}},
    };
    for (const auto& [whose, here, theirs] : cases) {
        SCOPED_TRACE(whose);
        start(6, oneGroup(3));
        set(&LapOptions::canviVoltaAutomatic, true);
        const QString path = event_->file("passos.txt");
        const auto load = [&](const QStringList& lines) {
            platform::writeLines(path, lines);
            return loadBibsAndTimes(*race_, *registration_, path, no).count;
        };
        ride(here);
        clock_.pass(11min);
        load(theirs);
        QStringList lines = {"2,00:10:00", "1,00:10:05", "3,00:10:20", "4,00:10:30"};
        EXPECT_EQ(load(lines), 1);
        const LapPasses& passes = race_->book().lap(1);
        setBib(*race_, {1, int(std::ranges::find(passes, 6, &DadesPas::Dorsal) - passes.begin()) + 1}, 2);

        ride("2@20:00 1@20:05 3@20:20");
        clock_.pass(10min);
        lines += QStringList({"2,00:20:00", "1,00:20:05", "3,00:20:20", "4,00:20:30"});
        EXPECT_EQ(load(lines), 1);
        EXPECT_EQ(race_->voltaActual(), 2);
        EXPECT_EQ(passesOnDisk(2), QStringList({"2 20:00", "1 20:05", "3 20:20", "4 20:30"}));
        ride("2@30:00 1@30:05 3@30:20 4@30:30");
        EXPECT_EQ(listed(), "1:2 2:1 3:3 4:4");
    }
}

TEST_F(Passes, AWholeLapIsNoDifferenceBetweenTwoClocks)
{
    const struct {
        const char* what;
        const char* here;
        QStringList theirs;
    } cases[] = {
        {"the head rides together, and its first lap was missed", "1@20:00 2@20:01 3@20:02",
            {"1,00:10:00", "2,00:10:01", "3,00:10:02", "4,00:10:20", "5,00:10:30", "6,00:10:40"}},
        {"the last two ride together, and his clock has not reached this hour here",
            "1@10:00 2@10:10 3@10:20 4@10:30 5@10:50 6@10:51",
            {"1,00:21:00", "2,00:21:20", "3,00:21:40", "4,00:22:00", "5,00:22:40", "6,00:22:41"}},
    };
    for (const auto& [what, here, theirs] : cases) {
        start(6, oneGroup(4));
        ride(here);
        clock_.pass(22min);
        const QString path = event_->file("passos.txt");
        platform::writeLines(path, theirs);
        const PassesTaken taken = loadBibsAndTimes(*race_, *registration_, path, no);
        EXPECT_EQ(std::pair(taken.count, taken.clockGap.has_value()), std::pair(0, false)) << what;
    }
}

TEST_F(Passes, AWrongBibFromAnotherTimekeeperIsNamedOnceHisFileIsRight)
{
    start(5, oneGroup(3));
    ride("1@10:00 2@10:05");
    clock_.pass(12min);
    const QString path = event_->file("passos.txt");
    platform::writeLines(path, {"1,00:10:00", "3,00:10:05"});
    EXPECT_EQ(loadBibsAndTimes(*race_, *registration_, path, no).count, 1);
    ride("3@11:20");
    platform::writeLines(path, {"1,00:10:00", "2,00:10:05", "3,00:11:20"});
    EXPECT_EQ(loadBibsAndTimes(*race_, *registration_, path, no).disputed, QStringList("3 (00:11:20)"));
}

TEST_F(Passes, PlacesThatACorrectionHasEmptiedAreNobodysPassesAtTheOtherTimekeeper)
{
    start(3, oneGroup(3));
    ride("1@10:00 2@10:05 | 1@20:00 2@20:05");
    clock_.pass(21min);
    const QString path = event_->file("passos.txt");
    platform::writeLines(path, {" 0,00:20:00", " 2,00:20:05", " 0,        "});
    const PassesTaken taken = loadBibsAndTimes(*race_, *registration_, path, no);
    EXPECT_EQ(std::tuple(taken.count, taken.leftOut), std::tuple(0, QStringList()));
}

TEST_F(Passes, WhereOneListHoldsAllLapsAnotherTimekeepersFileBringsThoseThatWereMissedHere)
{
    start(3, oneGroup(4));
    set(&LapOptions::singleEntry, true);
    ride("1@10:00 2@10:05 1@20:00 2@20:05 1@30:00 2@40:05");
    clock_.pass(41min);
    const QString path = event_->file("passos.txt");
    platform::writeLines(path, {"1,00:10:01", "1,00:20:08", "2,00:30:05", "1,00:40:00", "2,00:40:05"});
    EXPECT_EQ(loadBibsAndTimes(*race_, *registration_, path, no).count, 2);
    EXPECT_EQ(loadBibsAndTimes(*race_, *registration_, path, no).count, 0);
    platform::writeLines(path, {"1,00:09:15", "1,00:19:15", "1,00:29:15", "2,00:29:20"}); // a clock started later
    EXPECT_EQ(loadBibsAndTimes(*race_, *registration_, path, no).count, 0);
    EXPECT_EQ(listed(), "1:1 2:2");
    EXPECT_EQ(stored(2).voltesG, 4);
}

TEST_F(Passes, AFileMayHaveHundredthsOrThousandths)
{
    start(4, oneGroup(3));
    clock_.pass(21min);
    const QString path = event_->file("passos.txt");
    platform::writeLines(path, {"1,00:10:03:456", "2,00:10:05:045", "3,00:10:07:12", "4,10:40:09", " 4 00:10:09"});
    const PassesTaken taken = loadBibsAndTimes(*race_, *registration_, path, yes);
    EXPECT_EQ(taken.count, 4);
    EXPECT_EQ(taken.tooLate, QStringList("4 (10:40:09)")) << "nobody passes later than now";
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:03", "2 10:05", "3 10:07", "4 10:09"}));

    race_->desactivarRavod();
    platform::writeLines(path, {"1,10:40:09", "1,00:20:09"});
    EXPECT_EQ(
        loadBibsAndTimes(*race_, *registration_, path, yes, TheirClock::isEqual).tooLate, QStringList("1 (10:40:09)"))
        << "nobody rides as long as the day was old at the start";
}

TEST_F(Passes, WhoeverWasMissedAtTheFinishGetsNoTimeOfAClockThatIsFarAhead)
{
    start(4, oneGroup(2));
    ride("1@10:00 2@10:05 3@10:10 4@10:20 | 1@20:00 2@20:05 4@20:40");
    clock_.pass(std::chrono::hours(2));
    const QString path = event_->file("passos.txt");
    for (const bool isStopped : {false, true}) {
        if (isStopped)
            race_->desactivarRavod();
        for (const char* const line : {"3,00:50:10", "3,01:20:10"}) {
            platform::writeLines(path, {line});
            const PassesTaken taken = loadBibsAndTimes(*race_, *registration_, path, no);
            EXPECT_EQ(std::pair(taken.count, taken.clockGap.has_value()), std::pair(0, false)) << line;
        }
    }
    platform::writeLines(path, {"1,01:20:00", "2,01:20:05", "3,01:20:10", "4,01:20:40"});
    EXPECT_EQ(loadBibsAndTimes(*race_, *registration_, path, no).count, 1);
    EXPECT_EQ(listed(), "1:1 2:2 3:3 4:4");
}

TEST_F(Passes, ACheckpointLoadsTheBibsOfARaceWithoutTimes)
{
    start(3, oneGroup(1));
    set(&LapOptions::withoutTimes, true);
    ride("1@10:00 2@10:01");
    const QString path = copyPassedBibs(*race_);
    esborraEntrada(*race_, {1, 2});
    esborraEntrada(*race_, {1, 1});
    EXPECT_EQ(loadBibsAndTimes(*race_, *registration_, path, yes).count, 2);
}

TEST_F(Passes, WhereNoTimesAreTakenWhoIsLoadedLaterStandsWhereTheFileHasHim)
{
    for (const bool isSingle : {false, true}) {
        start(3, oneGroup(3));
        set(&LapOptions::singleEntry, isSingle);
        set(&LapOptions::withoutTimes, true);
        ride("1@10:00 2@10:10");
        clock_.pass(11min);
        const QString path = event_->file("passos.txt");
        platform::writeLines(path, {"1,00:10:00", "3,00:10:05", "2,00:10:10"});
        EXPECT_EQ(loadBibsAndTimes(*race_, *registration_, path, no).count, 1);
        EXPECT_EQ(passesOnDisk(1), QStringList({"1", "3", "2"})) << isSingle;
    }
}

TEST_F(Passes, OnAFullDiskNothingChanges)
{
    start(3, oneGroup(3));
    ride("1@10:00");
    {
        const test::FullDisk full(50);
        EXPECT_THROW(ride("2@10:05"), platform::Failure);
        EXPECT_THROW(registration_->enter({1, at("20:00")}, yes), platform::Failure);
    }
    EXPECT_EQ(race_->book().lap(1).size(), 1u);
    open();
    EXPECT_EQ(race_->voltaActual(), 1);
    ride("2@10:05");
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "2 10:05"}));
}

TEST_F(Passes, KilledAtAnyMomentEveryPassThatWasShownIsThere)
{
    constexpr int riders = 7;
    start(riders, oneGroup(999));
    set(&LapOptions::canviVoltaAutomatic, true);
    set(&LapOptions::tempsMinimVolta, common::RaceTime());
    void* memory = ::mmap(nullptr, sizeof(int), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    volatile int& shown = *static_cast<int*>(memory);
    const auto kept = [&] {
        int count = 0;
        for (int lap = 1; lap <= race_->voltaActual(); ++lap)
            for (const DadesPas& pass : race_->book().lap(lap))
                EXPECT_EQ(pass.Dorsal, count++ % riders + 1);
        return count;
    };

    for (int kill = 1; kill <= 12; ++kill) {
        int count = kept();
        test::killedDuring(
            [&] {
                registration_->enter({count % riders + 1, common::RaceTime::ofSeconds(count + 1)}, no);
                shown = ++count;
            },
            3 + kill);
        open();
        EXPECT_GE(kept(), int(shown));
        EXPECT_LE(kept(), std::max(int(shown), count) + 1);
    }
    ::munmap(memory, sizeof(int));
}

}
