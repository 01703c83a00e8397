#include "common/race/linked_race.h"
#include "mtb/link/lap_copies.h"
#include "mtb/link/links.h"
#include "mtb/link/point_transfer.h"
#include "mtb/link/two_computers.h"
#include "mtb/passes/corrections.h"
#include "mtb/passes/typed_start.h"
#include "mtb/race/rider_changes.h"
#include "platform/failure.h"
#include "racedata/ranking/passes.h"
#include "support/killed.h"

namespace mtb {

class Exchange : public TwoComputers {
protected:
    /// The bibs of a point at two looks, and what stands here then.
    struct TwoLooks {
        const char* name;
        const char* before;
        const char* there;
        const char* here;
        const char* startThere = "10:00:00"; ///< at the second look
    };

    /// Returns whose passes keep their times.
    static std::vector<int> putStartRight(LapRace& race, common::RaceTime hour)
    {
        race.desactivarRavod();
        return startAt(race, hour);
    }

    static common::ClockStart clockFrom(const char* hour) { return {*common::RaceTime::parse(QString(hour)), {}, {}}; }

    void expectWithTwoTransfers(std::initializer_list<TwoLooks> cases)
    {
        for (const TwoLooks& c : cases) {
            SCOPED_TRACE(c.name);
            race_->changePasses([](LapBook& book) { book.rewrite({{1, {}}}); });
            PointTransfer(1).take(*race_, *registration_, passes(c.before), clockFrom("10:00:00"));
            const auto taken = PointTransfer(1).take(*race_, *registration_, passes(c.there), clockFrom(c.startThere));
            EXPECT_TRUE(taken.onlyHere.empty() && taken.disputed.empty());
            EXPECT_EQ(bibs(race_->book().lap(1)), c.here);
        }
    }
};

TEST_F(Exchange, PassesOfTheOtherComputerFollowTheLastRealOneHere)
{
    const struct {
        const char* name;
        const char* here;
        const char* there;
        const char* result;
    } cases[] = {
        {"empty places at the end are filled", "5 9 0", "5 9 14 22", "5 9 14 22"},
        {"nothing here yet", "", "5 9 14", "5 9 14"},
        {"nothing but empty places", "0 0", "5 9", "5 9"},
        {"the last bib is missing there", "5 9 7", "5 9 14", "5 9 7"},
        {"a repeated read is not the last pass", "5 9 5!", "5 9 14", "5 9 14"},
        {"several laps in one list", "5 9 5 9", "5 9 5 9 14 9", "5 9 5 9 14 9"},
        {"no more passes there", "5 9", "5 9", "5 9"},
    };
    start(3, oneGroup(3));
    linkCopy();
    set(&LapOptions::singleEntry, true);
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        race_->changePasses([&](LapBook& book) { book.rewrite({{1, passes(c.here)}}); });
        rideThere(passes(c.there));
        appendPasses(*race_, 1, other().lap(1));
        EXPECT_EQ(bibs(race_->timed().files.read(1)), QString(c.result));
    }
}

TEST_F(Exchange, ComparisonNamesPlacesAndBibsThatDiffer)
{
    const PassComparison compared = comparaPassos(passes("12 7 30 1234!"), passes("12 30 41 0"));
    EXPECT_EQ(compared.errors, 3);
    ASSERT_EQ(compared.onlyThere.size(), 1U);
    EXPECT_EQ(std::pair(compared.onlyThere[0].number, compared.onlyThere[0].dorsal), std::pair(3, 41));
    ASSERT_EQ(compared.onlyHere.size(), 2U);
    EXPECT_EQ(std::pair(compared.onlyHere[1].dorsal, compared.onlyHere[1].mark), std::pair(1234, QString("Entrado")));
    EXPECT_EQ(comparaPassos(passes("1 2 3"), passes("1 2")).errors, 0) << "what is only here does not count";
}

TEST(ClockDifference, IsThatOfTheHoursFromWhichTheClocksCount)
{
    const auto clock = [](const QString& instant, const QString& reading) {
        return common::ClockStart{*common::RaceTime::parse(instant), *common::RaceTime::parse(reading), {}};
    };
    using common::RaceTime;
    EXPECT_EQ(clockDifference(clock("02:55:30", "00:00:00"), clock("02:54:46", "00:00:00")), RaceTime::ofSeconds(44));
    EXPECT_EQ(clockDifference(clock("10:05:00", "00:05:00"), clock("10:00:00", "00:00:00")), std::nullopt)
        << "minutes were added";
    EXPECT_EQ(clockDifference(clock("00:00:10", "00:00:00"), clock("23:59:50", "00:00:00")), RaceTime::ofSeconds(20));
    EXPECT_EQ(clockDifference(clock("10:00:00", "00:00:00"), {}), std::nullopt) << "the clock there is stopped";
}

TEST_F(Exchange, MissingBibsGetTheirPlacesInOneStep)
{
    start(6, oneGroup(3));
    ride("1@10:00 2@10:10 3@10:20");
    linkCopy();
    rideThere(passes("4 1 2 5 3 6"));
    insertMissing(*race_, 1, comparaPassos(race_->book().lap(1), other().lap(1)));
    EXPECT_EQ(passesOnDisk(1), (QStringList{"4 10:00", "1 10:00", "2 10:10", "5 10:10", "3 10:20", "6 10:20"}));

    race_->changePasses([](LapBook& book) { book.rewrite({{1, passes("1@10:00 4@10:05 2@10:10")}}); });
    rideThere(passes("1 2 3"));
    insertMissing(*race_, 1, comparaPassos(race_->book().lap(1), other().lap(1)));
    EXPECT_EQ(passesOnDisk(1), (QStringList{"1 10:00", "4 10:05", "2 10:10", "3 10:10"}))
        << "a rider whom only this computer has seen";

    race_->changePasses([](LapBook& book) { book.rewrite({{1, passes("1@10:00 2@10:10 3@10:20")}}); });
    rideThere(passes("1 2 3 1! 4"));
    insertMissing(*race_, 1, comparaPassos(race_->book().lap(1), other().lap(1)));
    EXPECT_EQ(passesOnDisk(1).last(), "4 10:20") << "somebody was read twice there";

    race_->changePasses([](LapBook& book) { book.rewrite({{1, passes("1@10:00 2@10:05 3@10:30")}}); });
    rideThere(passes("1@10:00 4@10:10 5@10:20"));
    insertMissing(*race_, 1, comparaPassos(race_->book().lap(1), other().lap(1)));
    EXPECT_EQ(bibs(race_->book().lap(1)), "1 2 4 5 3") << "each has seen riders whom the other has missed";
}

TEST_F(Exchange, ALapThatIsTakenOverBringsTheWithdrawals)
{
    start(6, twoGroups(2));
    run("UPDATE master SET retirat='', arribada=1 WHERE dorsal=1");
    race_->carregaCursa(2); // bibs 3 and 6
    ride("3@10:00");
    linkCopy();
    retiraCorredor(*race_, 3);
    sqlThere("UPDATE master SET retirat='R', etapaRet=2 WHERE dorsal=6");
    rideThere(passes("6@10:01 3@10:02"));
    takeOverLap(*race_, 1, other().wholeLap(1), other().withdrawn());
    EXPECT_EQ(passesOnDisk(1, 2), (QStringList{"6 10:01", "3 10:02"}));
    EXPECT_EQ(passesOnDisk(1, 1), QStringList()) << "the other race of the event has files of its own";
    EXPECT_EQ(stored(3).retirat, racedata::Status::notArrived);
    EXPECT_EQ(stored(1).retirat, racedata::Status::arrived) << "the race before has its result";
    EXPECT_EQ(std::pair(stored(6).retirat, stored(6).etapaRet), std::pair(racedata::Status::withdrawn, 2));
    EXPECT_TRUE(platform::exists(event_->file("001volta2.BAK")));
}

TEST_F(Exchange, ATeamThatRidesWithoutOneOfItsMembersIsNotWithdrawnByALapThatIsTakenOver)
{
    start(2, oneGroup(2), common::RaceType::resistencia);
    run("UPDATE master SET dorsal=1");
    run("UPDATE master SET retirat='R',IRM='DNS' WHERE id=1");
    linkCopy();
    rideThere(passes("1@10:00"));
    takeOverLap(*race_, 1, other().wholeLap(1), other().withdrawn());
    const auto team = ridersOf(*event_, "ORDER BY id");
    EXPECT_EQ(std::pair(team[0].retirat, team[1].retirat),
        std::pair(racedata::Status::withdrawn, racedata::Status::notArrived));
}

TEST_F(Exchange, AStartThatIsPutRightHereMovesNoTimesOfAnotherClock)
{
    start(3, oneGroup(3)); // a minute late
    linkCopy();
    common::Race event(installation(), there_);
    LapRace second(event, 0, clock_);
    const common::RaceTime rightStart = common::RaceTime::ofSeconds(10 * 3600 - 60);
    startAt(second, rightStart);
    PassRegistration keysThere(second);
    clock_.pass(std::chrono::seconds(10));
    registration_->enterInto(1, {.dorsal = 1});
    keysThere.enterInto(1, {.dorsal = 1});
    clock_.pass(std::chrono::seconds(10));
    keysThere.enterInto(1, {.dorsal = 2});

    appendPasses(*race_, 1, other().lap(1));
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 00:10", "2 01:20"}));
    EXPECT_EQ(putStartRight(*race_, rightStart), std::vector{2});
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 01:10", "2 01:20"}));

    clock_.pass(std::chrono::seconds(10));
    registration_->enterInto(1, {.dorsal = 3});
    rideThere(race_->book().lap(1)); // as it was sent
    takeOverLap(*race_, 1, other().wholeLap(1), {});
    EXPECT_EQ(putStartRight(*race_, rightStart + common::RaceTime::ofSeconds(30)), std::vector{2});
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 00:40", "2 01:20", "3 01:00"}))
        << "what this clock has timed follows it";
}

TEST_F(Exchange, WhatCannotBeReadWholeIsNotTaken)
{
    start(3, oneGroup(3));
    linkCopy();
    EXPECT_THROW(other().wholeLap(1), platform::Failure) << "no file";
    EXPECT_EQ(other().lap(1).size(), 0U);
    EXPECT_FALSE(platform::exists(filesThere().calculaFitxerVolta(1))) << "looking makes none";
    platform::writeBytes(filesThere().calculaFitxerVolta(1), QByteArray(90, ' '));
    EXPECT_THROW(other().wholeLap(1), platform::Failure) << "half a pass";
    platform::removeFolder("R:\\Tascor");
    EXPECT_THROW(other().lap(1), platform::Failure);
    EXPECT_THROW(other().withdrawn(), platform::Failure);
    EXPECT_THROW(other().updateLap(1, passes("1"), {}), platform::Failure);
}

TEST_F(Exchange, RegistrationsAreMergedAndWithdrawnRidersStayOut)
{
    start(3, oneGroup(3));
    ride("1@10:00");
    const QString pass = event_->file("MU1 -  Coll.pas");
    racedata::PassOrder{"Coll", {{"2", 9}}}.write(pass);
    linkCopy();
    retiraCorredor(*race_, 2);
    sqlThere("UPDATE master SET dorsal=20, nom='Nou', tempsSortida='00:01:00:000', difTemps='0:01:00' WHERE dorsal=2");
    sqlThere("UPDATE master SET DNI='99', llicencia='99', dorsal=30 WHERE dorsal=3");
    EXPECT_EQ(
        importRegistrations(*race_, common::TemporaryCopy::ofDatabase(there_)->path()).abandoned, std::vector<int>());
    EXPECT_EQ(stored(20).retirat, racedata::Status::withdrawn);
    EXPECT_EQ(stored(20).tempsSortida, "00:01:00:000");
    EXPECT_EQ(racedata::PassOrder::read(pass)->places.front().dorsal, "20") << "his place at a pass goes with him";
    EXPECT_EQ(stored(30).retirat, racedata::Status::notArrived);
    EXPECT_EQ(stored(3).dorsal, 3) << "who is only here stays";
    EXPECT_EQ(passesOnDisk(1), QStringList{"1 10:00"});
    sqlThere("UPDATE master SET dorsal=10 WHERE dorsal=1");
    EXPECT_EQ(importRegistrations(*race_, common::TemporaryCopy::ofDatabase(there_)->path()).abandoned, std::vector{1});
}

TEST_F(Exchange, PassesOfAPointComeInOnceAndInOrder)
{
    start(9, oneGroup(3));
    race_->changePasses([](LapBook& book) { book.rewrite({{1, passes("1@10:00 2@10:01")}}); });
    PointTransfer transfer(1);
    const auto look = [&](const QString& there) {
        const int taken = transfer.take(*race_, *registration_, passes(there)).passes;
        return QString("%1: %2").arg(taken).arg(bibs(race_->book().lap(1)));
    };
    EXPECT_EQ(look("1@10:00 2@10:01 3@10:02 4@10:03 5@10:04 6@10:05 7@10:06"), "4: 1 2 3 4 5 6");
    EXPECT_TRUE(transfer.hasMore());
    EXPECT_EQ(look("1@10:00 2@10:01 3@10:02 4@10:03 5@10:04 6@10:05 7@10:06"), "1: 1 2 3 4 5 6 7");
    EXPECT_EQ(look("1@10:00 2@10:01 3@10:02 4@10:03 5@10:04 6@10:05 7@10:06 7@10:09"), "1: 1 2 3 4 5 6 7 7!")
        << "the newest bib there is the one before";
    EXPECT_EQ(look("1@10:00 2@10:01 3@10:02 4@10:03 5@10:04 6@10:05 7@10:06 7@10:09 8@10:10"), "1: 1 2 3 4 5 6 7 7! 8");

    EXPECT_EQ(look("1@10:00 9@10:00 2@10:01 3@10:02 4@10:03 5@10:04 6@10:05 7@10:06 7@10:09 8@10:10"),
        "1: 1 9 2 3 4 5 6 7 7! 8")
        << "somebody was put in there, between others";
    esborraEntrada(*race_, {1, 2});

    transfer = PointTransfer(1); // the program was started again
    registration_->enterInto(1, {.dorsal = 9, .given = at("10:11")}); // typed here, and not seen there
    EXPECT_EQ(
        look("1@10:00 2@10:01 3@10:02 4@10:03 5@10:04 6@10:05 7@10:06 7@10:09 8@10:10"), "0: 1 2 3 4 5 6 7 7! 8 9");

    race_->openNextLap();
    EXPECT_EQ(look("1@10:00 2@10:01 3@10:02 4@10:03 5@10:04 6@10:05 7@10:06 7@10:09 8@10:10 5@11:00 4@11:01"),
        "2: 1 2 3 4 5 6 7 7! 8 9 5 4");
}

TEST_F(Exchange, WhatIsPutRightAtThePointWhileNobodyLooksComesWithTheNextTransfer)
{
    start(9, oneGroup(3));
    expectWithTwoTransfers({
        {"a bib is typed for a pass without one", "5@10:00 0@10:01 3@10:05", "5@10:00 9@10:01 3@10:05 7@10:10",
            "5 9 3 7"},
        {"a bib is put right", "5@10:00 8@10:01 3@10:05", "5@10:00 9@10:01 3@10:05", "5 9 3"},
        {"all bibs are typed", "0@10:00 0@10:01", "5@10:00 9@10:01", "5 9"},
        {"somebody is put in", "5@10:00 3@10:05", "5@10:00 9@10:01 3@10:05", "5 9 3"},
        {"somebody is deleted", "5@10:00 8@10:01 3@10:05", "5@10:00 3@10:05", "5 3"},
        {"two bibs are exchanged", "5@10:00 3@10:03", "3@10:00 5@10:03 7@10:10", "3 5 7"},
    });
    race_->changePasses([](LapBook& book) { book.rewrite({{1, passes("5@10:00")}}); });
    PointTransfer(1).take(*race_, *registration_, passes("5@10:00 3@10:05"));
    EXPECT_EQ(bibs(race_->book().lap(1)), "5 3") << "an older copy of the list was brought back here";
    PointTransfer(1).take(*race_, *registration_, {}); // the point was linked to another race by mistake
    PointTransfer(1).take(*race_, *registration_, passes("5@10:00 9@10:01 4@10:05"));
    EXPECT_EQ(bibs(race_->book().lap(1)), "5 9 4");
}

TEST_F(Exchange, WhenAnotherComputerTakesOverAtThePointNobodyIsLostOrDoubled)
{
    start(9, oneGroup(3));
    expectWithTwoTransfers({
        {"the last has no bib", "5@10:00 0@10:10", "5@10:01 0@10:12 7@11:00", "5 0 7"},
        {"nobody has one", "0@10:00 0@10:07", "0@10:02 0@10:08 7@11:00", "0 0 7"},
        {"its clock is a minute ahead", "5@10:00 0@10:10 3@10:20 0@10:30", "5@11:01 0@11:10 3@11:21 0@11:32", "5 0 3 0",
            "09:59:00"},
        {"it knows the bib", "5@10:00 0@10:10 3@10:20", "5@10:01 9@10:12 3@10:21", "5 9 3"},
        {"it has seen one more", "5@10:00 3@10:20", "5@10:01 9@10:10 3@10:22", "5 9 3"},
        {"its bibs are not all typed yet", "1@10:00 2@10:02 3@10:04 4@10:06 5@10:08",
            "0@10:01 2@10:03 0@10:04 4@10:06 0@10:09 0@10:12", "1 2 3 4 5 0"},
    });
}

TEST_F(Exchange, WhenTheClockOfThePointIsPutRightItsPassesGetTheirNewTimes)
{
    const char* before = "5@10:00 0@10:10 3@10:20";
    const struct {
        const char* name;
        bool isOneTransfer;
        const char* startThere; ///< at first it is 10:00:00
        const char* there;
        QStringList here;
    } cases[] = {
        {"meanwhile", true, "09:59:30", "5@10:30 0@10:40 3@10:50 7@11:00",
            {"5 10:30", "0 10:40", "3 10:50", "7 11:00"}},
        {"and a bib is typed there", true, "09:59:30", "5@10:30 9@10:40 3@10:50", {"5 10:30", "9 10:40", "3 10:50"}},
        {"and somebody is put in", true, "09:59:30", "5@10:30 9@10:30 0@10:40 3@10:50",
            {"5 10:30", "9 10:30", "0 10:40", "3 10:50"}},
        {"by a span with a fraction", true, "09:58:59:600", "5@11:00 0@11:11 3@11:20",
            {"5 11:00", "0 11:11", "3 11:20"}},
        {"and somebody is deleted", true, "09:58:59:600", "5@11:01 0@11:10", {"5 11:01", "0 11:10"}},
        {"between two transfers", false, "09:59:29:600", "5@10:30 0@10:41 3@10:50 7@11:00",
            {"5 10:30", "0 10:41", "3 10:50", "7 11:00"}},
        {"which they are about to follow", true, "09:59:30", before, {"5 10:00", "0 10:10", "3 10:20"}},
        {"another computer takes over there", false, "10:00:00", "5@10:01 0@10:12 3@10:21 7@11:00",
            {"5 10:01", "0 10:12", "3 10:21", "7 11:00"}},
        {"whose clock is ahead, and which has missed somebody", false, "09:59:00", "5@11:01 3@11:21 7@12:00",
            {"5 11:01", "0 11:10", "3 11:21", "7 12:00"}},
    };
    start(9, oneGroup(3));
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        race_->changePasses([](LapBook& book) { book.rewrite({{1, {}}}); });
        PointTransfer first(1), second(1);
        first.take(*race_, *registration_, passes(before), clockFrom("10:00:00"));
        const auto taken
            = (c.isOneTransfer ? first : second).take(*race_, *registration_, passes(c.there), clockFrom(c.startThere));
        EXPECT_EQ(taken.onlyHere, std::vector<int>());
        EXPECT_EQ(passesOnDisk(1), c.here);
    }
}

TEST_F(Exchange, PassesFollowAStartThatIsTypedAtThePointWhileNobodyLooks)
{
    start(9, oneGroup(3));
    linkCopy();
    common::Race event(installation(), there_);
    LapRace point(event, 0, clock_);
    PassRegistration keys(point);
    const auto look = [&] {
        PointTransfer(1).take(*race_, *registration_, other().lap(1), other().clockStart());
        return passesOnDisk(1);
    };
    clock_.pass(std::chrono::milliseconds(1700));
    point.startClock();
    for (int pass = 1; pass <= 4; ++pass) {
        clock_.pass(std::chrono::milliseconds(2400));
        keys.enterInto(1, {});
    }
    EXPECT_EQ(look(), QStringList({"0 00:02", "0 00:04", "0 00:07", "0 00:09"}));

    setBib(*race_, {1, 3}, 7);
    setBibs(point, 1, {{1, 5}, {2, 9}, {4, 3}});
    const common::RaceTime zero = point.clock().started()->zeroHour();
    point.desactivarRavod();
    startAt(point, zero.cutTo(1000) - common::RaceTime::ofSeconds(182));
    const QStringList now = {"5 03:05", "9 03:07", "7 03:09", "3 03:12"};
    EXPECT_EQ(look(), now);

    race_->startClock();
    const common::RaceTime zeroHere = race_->clock().started()->zeroHour();
    race_->desactivarRavod();
    startAt(*race_, zeroHere - common::RaceTime::ofSeconds(10));
    EXPECT_EQ(passesOnDisk(1), now) << "the clock here has not timed them";
}

TEST_F(Exchange, WhoIsDeletedAtThePointWhileItsStartIsPutRightGoesHereToo)
{
    start(9, oneGroup(3));
    linkCopy();
    common::Race event(installation(), there_);
    LapRace point(event, 0, clock_);
    PassRegistration keys(point);
    const auto look = [&] {
        PointTransfer(1).take(*race_, *registration_, other().lap(1), other().clockStart());
        return passesOnDisk(1);
    };
    clock_.pass(std::chrono::milliseconds(1737));
    point.startClock();
    for (const int dorsal : {1, 2, 3}) {
        clock_.pass(std::chrono::milliseconds(2418));
        keys.enterInto(1, {.dorsal = dorsal});
    }
    EXPECT_EQ(look(), QStringList({"1 00:02", "2 00:04", "3 00:07"}));

    esborraEntrada(point, {1, 2});
    putStartRight(point, common::RaceTime::ofSeconds(10 * 3600 - 60));
    EXPECT_EQ(look(), QStringList({"1 01:04", "3 01:08"}));
    esborraEntrada(point, {1, 1});
    setTime(point, {1, 1}, at("01:10"));
    EXPECT_EQ(look(), QStringList({"3 01:10"})) << "a time is put right there";
}

TEST_F(Exchange, ThousandthsAreThoseOfThePointToo)
{
    start(9, oneGroup(3));
    set(&LapOptions::thousandths, true);
    linkCopy();
    common::Race event(installation(), there_);
    LapRace point(event, 0, clock_);
    PassRegistration keys(point);
    const auto look = [&] {
        PointTransfer(1).take(*race_, *registration_, other().lap(1), other().clockStart());
        std::vector<qint64> times;
        for (const DadesPas& pass : race_->book().lap(1))
            times.push_back(pass.time()->thousandths());
        return times;
    };
    clock_.pass(std::chrono::milliseconds(1737));
    point.startClock();
    for (const int dorsal : {1, 2}) {
        clock_.pass(std::chrono::milliseconds(2418));
        keys.enterInto(1, {.dorsal = dorsal});
    }
    EXPECT_EQ(look(), (std::vector<qint64>{2418, 4836}));
    putStartRight(point, common::RaceTime::ofSeconds(10 * 3600 + 2));
    EXPECT_EQ(look(), (std::vector<qint64>{2155, 4573}));
    putStartRight(point, common::RaceTime::ofSeconds(10 * 3600 - 60));
    EXPECT_EQ(look(), (std::vector<qint64>{64155, 66573}));

    set(&LapOptions::thousandths, false);
    EXPECT_EQ(look(), (std::vector<qint64>{64000, 66000}));
    race_->changePasses([](LapBook& book) { book.rewrite({{1, {}}}); });
    EXPECT_EQ(look(), (std::vector<qint64>{64000, 66000})) << "into an empty list";
}

TEST_F(Exchange, AReserveComputerBringsNobodyBackAndTakesNobodyAway)
{
    start(9, oneGroup(3));
    PointTransfer(1).take(*race_, *registration_, passes("1@10:00 2@10:05 3@10:10 4@10:15"));
    esborraEntrada(*race_, {1, 2});
    PointTransfer reserve(1);
    const auto look = [&](const QString& there) {
        const auto taken = reserve.take(*race_, *registration_, passes(there));
        EXPECT_TRUE(taken.onlyHere.empty() && taken.disputed.empty());
        return passesOnDisk(1);
    };
    EXPECT_EQ(look("1@10:01 0@10:06 4@10:14"), QStringList({"1 10:01", "3 10:10", "4 10:14"})) << "it has missed 3";
    EXPECT_EQ(look("1@10:01 2@10:06 4@10:14"), QStringList({"1 10:01", "3 10:10", "4 10:14"})) << "2 was deleted here";

    reserve = PointTransfer(1); // one that begins only now
    look("");
    look("0@10:17");
    EXPECT_EQ(look("5@10:17"), QStringList({"1 10:01", "3 10:10", "4 10:14", "5 10:17"}));
}

TEST_F(Exchange, WhoPassesAPointAheadOfARiderThatWasToldByRadioComesToo)
{
    start(9, oneGroup(3));
    race_->changePasses([](LapBook& book) { book.rewrite({{1, passes("9@10:10")}}); });
    PointTransfer transfer(1);
    transfer.take(*race_, *registration_, {});
    transfer.take(*race_, *registration_, passes("5@10:00 9@10:10"));
    EXPECT_EQ(bibs(race_->book().lap(1)), "5 9");
}

TEST_F(Exchange, ABibThatStandsTwiceHereHidesNoPassOfThePoint)
{
    start(9, oneGroup(3));
    race_->changePasses([](LapBook& book) { book.rewrite({{1, passes("1@10:00 2@10:01 1@10:30")}}); });
    PointTransfer(1).take(*race_, *registration_, passes("1@10:00 2@10:01 3@10:02"));
    EXPECT_EQ(bibs(race_->book().lap(1)), "1 2 3 1");
}

TEST_F(Exchange, ABibThatIsPutRightAtThePointIsPutRightHere)
{
    start(9, oneGroup(3));
    PointTransfer transfer(1);
    const auto look = [&](const QString& there) {
        transfer.take(*race_, *registration_, passes(there));
        return passesOnDisk(1);
    };
    look("1@10:00 2@10:01 3@10:01 4@10:02");
    EXPECT_EQ(look("1@10:00 5@10:01 3@10:01 4@10:02"), QStringList({"1 10:00", "5 10:01", "3 10:01", "4 10:02"}));
    EXPECT_EQ(look("5@10:00 1@10:01 3@10:01 4@10:02 6@10:03"),
        QStringList({"5 10:00", "1 10:01", "3 10:01", "4 10:02", "6 10:03"}))
        << "two that were mixed up";
    EXPECT_EQ(look("5@10:00 1@10:05 3@10:01 4@10:02 6@10:03"),
        QStringList({"5 10:00", "1 10:05", "3 10:01", "4 10:02", "6 10:03"}))
        << "a time";
    EXPECT_EQ(look("5@10:00 1@10:01 3@10:01 4@10:02 6@10:03"),
        QStringList({"5 10:00", "1 10:01", "3 10:01", "4 10:02", "6 10:03"}))
        << "and back";
    setBib(*race_, {1, 4}, 7);
    EXPECT_EQ(look("5@10:00 1@10:01 3@10:01 4@10:02 6@10:03 8@10:04").at(3), "7 10:02") << "corrected here";
    EXPECT_EQ(
        look("5@10:00 1@10:01 3@10:01 4@10:02 6@10:03 9@10:03 2@10:04").mid(5), QStringList({"9 10:03", "2 10:04"}))
        << "and somebody is put in ahead of him";
}

TEST_F(Exchange, PassesOfAPointThatAreAlikeAreToldApart)
{
    const TwoLooks cases[] = {
        {"both bibs are typed between two looks", "1@10:00 0@10:05 0@10:05 4@10:06", "1@10:00 5@10:05 6@10:05 4@10:06",
            "1 5 6 4"},
        {"the second bib is typed first", "0@10:05 0@10:05 4@10:06", "0@10:05 6@10:05 4@10:06", "0 6 4"},
        {"the second one is new", "1@10:00 0@10:05", "1@10:00 0@10:05 0@10:05", "1 0 0"},
        {"with a bib between them", "0@10:05 8@10:05", "0@10:05 8@10:05 0@10:05", "0 8 0"},
    };
    start(9, oneGroup(3));
    const auto begin = [&](const QString& there) {
        race_->changePasses([](LapBook& book) { book.rewrite({{1, {}}}); });
        PointTransfer transfer(1);
        transfer.take(*race_, *registration_, passes(there));
        return transfer;
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        begin(c.before).take(*race_, *registration_, passes(c.there));
        EXPECT_EQ(bibs(race_->book().lap(1)), c.here);
    }

    PointTransfer transfer = begin("0@10:05 0@10:05 4@10:06");
    setBib(*race_, {1, 1}, 5);
    transfer.take(*race_, *registration_, passes("5@10:05 0@10:05 4@10:06"));
    EXPECT_EQ(bibs(race_->book().lap(1)), "5 0 4") << "the same bib was typed here";

    race_->openNextLap();
    begin("1 2 3").take(*race_, *registration_, passes("1 2 3 1 2"));
    EXPECT_EQ(bibs(race_->book().lap(1)), "1 2 3 1 2") << "laps without times";
}

TEST_F(Exchange, OnlyASinglePassIsDeletedAfterThePoint)
{
    const struct {
        const char* name;
        const char* before;
        const char* there;
        const char* here;
        std::vector<int> onlyHere;
    } cases[] = {
        {"a mistake", "1@10:00 2@10:01 3@10:02", "1@10:00 3@10:02", "1 3", {}},
        {"of two", "1@10:00 2@10:01", "2@10:01", "2", {}},
        {"several at once", "1@10:00 2@10:01 3@10:02 4@10:03", "1@10:00 4@10:03", "1 2 3 4", {2, 3}},
        {"the lap is deleted", "1@10:00 2@10:01", "", "1 2", {1, 2}},
        {"with a single pass", "1@10:00", "", "1", {1}},
        {"another lap begins", "1@10:00", "4@20:00", "1 4", {1}},
        {"with the same rider", "1@10:00 2@10:01", "1@20:00", "1 2 1!", {1, 2}},
        {"another computer times there", "1@10:00 2@10:01 3@10:02", "4@20:00 5@20:01", "1 2 3 4 5", {1, 2, 3}},
    };
    start(9, oneGroup(3));
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        race_->changePasses([](LapBook& book) { book.rewrite({{1, {}}}); });
        PointTransfer transfer(1);
        transfer.take(*race_, *registration_, passes(c.before));
        EXPECT_EQ(transfer.take(*race_, *registration_, passes(c.there)).onlyHere, c.onlyHere);
        EXPECT_EQ(transfer.take(*race_, *registration_, passes(c.there)).onlyHere, std::vector<int>()) << "once";
        EXPECT_EQ(bibs(race_->book().lap(1)), c.here);
    }
}

TEST_F(Exchange, APassThatBothComputersPutRightInTheirOwnWayIsNamed)
{
    start(9, oneGroup(3));
    PointTransfer transfer(1);
    transfer.take(*race_, *registration_, passes("1@10:00 2@10:01"));
    setBib(*race_, {1, 2}, 3);
    EXPECT_EQ(transfer.take(*race_, *registration_, passes("1@10:00 4@10:01")).disputed, (std::vector{3, 4}));
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "3 10:01", "4 10:01"}));
    EXPECT_EQ(transfer.take(*race_, *registration_, passes("1@10:00 3@10:01")).disputed, std::vector<int>());
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "3 10:01"})) << "they agree";
}

TEST_F(Exchange, WhoIsDeletedAtThePointAndPassesLaterHasTheLaterTimeHere)
{
    start(9, oneGroup(3));
    PointTransfer transfer(1);
    const auto look = [&](const QString& there) {
        transfer.take(*race_, *registration_, passes(there));
        return passesOnDisk(1);
    };
    look("1@10:00 3@10:01 2@10:02");
    {
        const test::FullDisk full(0);
        EXPECT_THROW(look("1@10:00 2@10:02"), platform::Failure);
    }
    EXPECT_EQ(look("1@10:00 2@10:02"), QStringList({"1 10:00", "2 10:02"})) << "once there is room again";
    EXPECT_EQ(look("1@10:00 2@10:02 3@15:00"), QStringList({"1 10:00", "2 10:02", "3 15:00"}));
}

TEST_F(Exchange, ALapThatIsSentLosesNoPassThatOnlyTheOtherComputerHas)
{
    start(9, oneGroup(3));
    linkCopy();
    other().updateLap(1, passes("1@10:00 3@10:01"), {});
    other().updateLap(1, passes("1@10:00 2@10:01"), passes("1@10:00 3@10:01")); // 3 was put right here
    EXPECT_EQ(bibs(filesThere().read(1)), "1 2");
    rideThere(passes("1@10:00 2@10:01 4@10:02"));
    EXPECT_THROW(other().updateLap(1, passes("1@10:00 2@10:01 5@10:03"), {}), platform::Failure);
    EXPECT_EQ(bibs(filesThere().read(1)), "1 2 4");
}

TEST_F(Exchange, WhatIsStoredOnTheOtherComputerAtThatMomentStays)
{
    start(9, oneGroup(3));
    linkCopy();
    const LapPasses sent = passes("1@10:00 2@10:01");
    rideThere(passes("1@10:00 2@10:07"));
    QFile storing(platform::realPath(filesThere().calculaFitxerVolta(1)));
    ASSERT_TRUE(storing.open(QIODevice::Append));
    other().updateLap(1, passes("1@10:00 2@10:01 3@10:10"), sent);
    storing.write(filesThere().lap(1).encoded(passes("4@10:11")));
    storing.close();
    EXPECT_EQ(bibs(filesThere().read(1)), "1 2 3 4");
    EXPECT_EQ(filesThere().read(1)[1].Temps, "00:10:07") << "put right there";

    int asked = 0;
    other().changeLap(1, [&](LapPasses there) {
        if (++asked == 1)
            filesThere().lap(1).append(passes("5@10:12").front());
        there.erase(there.begin());
        return there;
    });
    EXPECT_EQ(bibs(filesThere().read(1)), "2 3 4 5");

    set(&LapOptions::singleEntry, true);
    rideThere(passes("1@10:00 2@10:01 1@20:00"));
    EXPECT_THROW(other().updateLap(1, passes("1@10:00 2@10:02"), sent), platform::Failure);
    EXPECT_EQ(bibs(filesThere().read(1)), "1 2 1");
}

TEST_F(Exchange, WhatIsDeletedHereDoesNotComeBackFromThePoint)
{
    start(9, oneGroup(3));
    PointTransfer transfer(1);
    transfer.take(*race_, *registration_, passes("1@10:00"));
    esborraEntrada(*race_, {1, 1});
    transfer.take(*race_, *registration_, passes("1@10:00 2@10:01"));
    EXPECT_EQ(bibs(race_->book().lap(1)), "2");

    transfer.take(*race_, *registration_, passes("1@10:00 2@10:01 0@10:05"));
    esborraEntrada(*race_, {1, 2});
    PointTransfer(1).take(*race_, *registration_, passes("1@10:00 2@10:01 0@10:05"));
    EXPECT_EQ(bibs(race_->book().lap(1)), "2") << "one without a bib, and the transfer was started again";

    PointTransfer(1).take(*race_, *registration_, passes("2@10:01 3@10:05"));
    esborraEntrada(*race_, {1, 2});
    PointTransfer(1).take(*race_, *registration_, passes("2@10:01 3@35:00"));
    EXPECT_EQ(bibs(race_->book().lap(1)), "2 3") << "a false pass was deleted there too, and now he has come";
}

TEST_F(Exchange, AWholeRaceReplacesThisOneAndLeavesItsLinks)
{
    start(3, oneGroup(3));
    ride("1@10:00");
    linkCopy();
    Links links = Links::carregaConnexions(*event_);
    links.set(*event_, Links::secondComputer, "R:\\Tascor\\cursa\\Open, 2");
    EXPECT_EQ(Links::carregaConnexions(*event_).carpetaRemota, "R:\\Tascor\\cursa\\Open, 2") << "the whole line";
    platform::writeLines(platform::joined(there_, "zuzaziv.dat"), {"C:\\elsewhere"});
    platform::writeLines(event_->file("nomes aqui.txt"), {"1"});
    sqlThere("UPDATE master SET nom='Nou' WHERE dorsal=2");
    rideThere(passes("2@10:01"));
    ride("| 1@20:00"); // there the first lap is still in work

    auto copy = common::RaceCopy::readWhole(there_, event_->folder(), Links::files(), filesOfTiming(*race_));
    EXPECT_EQ(bibsOnlyHere(*race_, *copy), std::vector{1});
    copy->putInPlace(*event_);
    copy.reset();
    race_->reopen();
    EXPECT_EQ(race_->voltaActual(), 1);
    EXPECT_EQ(passesOnDisk(2), QStringList());
    EXPECT_EQ(stored(2).nom, "Nou");
    EXPECT_EQ(passesOnDisk(1), QStringList{"2 10:01"});
    EXPECT_TRUE(platform::exists(event_->file("nomes aqui.txt")));
    EXPECT_EQ(common::linkedFolder(*event_, "zuzaziv.dat"), "R:\\Tascor\\cursa\\Open, 2");
    EXPECT_THROW(common::demandOtherFolder(*event_, event_->folder()), platform::Failure);

    platform::writeBytes(platform::joined(there_, "cursa.mdb"), "half a database");
    EXPECT_THROW(common::RaceCopy::readWhole(there_, event_->folder(), {}, {}), platform::Failure);
    EXPECT_EQ(stored(2).nom, "Nou");
    const QStringList left = QDir(platform::realPath(platform::folderOf(event_->folder())))
                                 .entryList({".*"}, QDir::Dirs | QDir::Hidden | QDir::NoDotAndDotDot);
    EXPECT_EQ(left, QStringList());
}

TEST_F(Exchange, AnExportedRaceIsSeenByWhoeverHasItOpenThere)
{
    start(3, oneGroup(3));
    linkCopy();
    ride("1@10:00 2@10:01");
    common::Race open(installation(), there_);
    run("UPDATE master SET nom='Nou' WHERE dorsal=2");
    other().takeRace(1, race_->book().lap(1), event_->database().path());
    EXPECT_EQ(ridersOf(open, "WHERE dorsal=2").at(0).nom, "Nou");
    EXPECT_EQ(bibs(filesThere().read(1)), "1 2");
}

TEST_F(Exchange, TheOldProgramGetsTheLapAtItsLength)
{
    start(1, oneGroup(1));
    platform::makeFolder("C:\\Gorven33");
    writeForMsdos("C:\\Gorven33", 105, passes("1@10:00 2@10:01"));
    writeForMsdos("C:\\Gorven33", 105, passes("1@10:00"));
    const QByteArray bytes = platform::readBytes("C:\\Gorven33\\ARRCRO05.ARC").value();
    EXPECT_EQ(bytes.size(), 41);
    EXPECT_EQ(bytes.mid(16, 3) + bytes.mid(32, 8), "X,Y00:10:00");
}

}
