#include "common/race/linked_race.h"
#include "mtb/link/lap_copies.h"
#include "mtb/link/links.h"
#include "mtb/link/two_computers.h"
#include "mtb/passes/corrections.h"
#include "mtb/race/rider_changes.h"
#include "platform/failure.h"
#include "racedata/ranking/passes.h"

namespace mtb {

class Exchange : public TwoComputers { };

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

TEST_F(Exchange, MissingBibsComeInWhereAndWhenTheOtherComputerHasThem)
{
    const struct {
        const char* name;
        const char* here;
        const char* there;
        const char* result;
    } cases[] = {
        {"without times there", "1@10:00 2@10:10 3@10:20", "4 1 2 5 3 6",
            "4 10:00, 1 10:00, 2 10:10, 5 10:10, 3 10:20, 6 10:20"},
        {"each has missed some", "1@10:00 2@10:05 3@10:30", "1@10:00 4@10:10 5@10:20",
            "1 10:00, 2 10:05, 4 10:10, 5 10:20, 3 10:30"},
        {"nobody was seen by both", "1@10:00 2@10:05", "3@59:03 4@59:20", "1 10:00, 2 10:05, 3 10:05, 4 10:05"},
        {"two stand the other way round there", "1@10:00 2@10:05 4@10:08 3@10:09 6@10:20",
            "1@10:00 2@10:05 3@10:07 4@10:08 5@10:08 6@10:20", "1 10:00, 2 10:05, 4 10:08, 3 10:09, 5 10:09, 6 10:20"},
        {"nobody was seen here", "", "1@59:03 2@59:20", "1, 2"},
        {"typed late there", "1@10:00 2@10:05 4@10:07 5@10:20", "1@10:00 2@10:05 3@10:10 4@10:11 5@10:20",
            "1 10:00, 2 10:05, 3 10:07, 4 10:07, 5 10:20"},
        {"typed late here", "1@10:00 2@10:09 4@10:10 5@10:20", "1@10:00 2@10:05 3@10:05 4@10:06 5@10:20",
            "1 10:00, 2 10:09, 3 10:09, 4 10:10, 5 10:20"},
        {"all typed late, by a clock 44 seconds ahead", "1@10:00 2@10:05 3@10:15 4@10:30",
            "1@10:47 2@10:49 3@11:08 5@11:09 4@11:18", "1 10:00, 2 10:05, 3 10:15, 5 10:22, 4 10:30"},
        {"a pack with one time", "6@09:00 1@10:00 2@10:00 4@10:00", "6@09:00 1@10:00 2@10:01 3@10:03 4@10:04",
            "6 09:00, 1 10:00, 2 10:00, 3 10:00, 4 10:00"},
        {"somebody was read twice there", "1@10:00 2@10:10", "1@10:00 2@10:10 1@10:12! 4@10:15 4@10:16!",
            "1 10:00, 2 10:10, 4 10:15"},
        {"the clock there is 44 seconds behind", "1@10:00 2@10:10 3@10:30", "1@09:16 2@09:26 4@09:36 3@09:46 5@10:00",
            "1 10:00, 2 10:10, 4 10:20, 3 10:30, 5 10:44"},
    };
    start(6, oneGroup(3));
    linkCopy();
    clock_.pass(std::chrono::minutes(15));
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        race_->changePasses([&](LapBook& book) { book.rewrite({{1, passes(c.here)}}); });
        insertMissing(*race_, 1, {{passes(c.there)}});
        EXPECT_EQ(passesOnDisk(1).join(", "), c.result);
    }
    putStartRight(*race_, common::RaceTime::ofSeconds(10 * 3600 - 60));
    EXPECT_EQ(passesOnDisk(1).last(), "5 11:44") << "it follows the start here";
}

TEST_F(Exchange, MissingBibsComeInByTheClocksWhereTheListsHaveNobodyInCommon)
{
    const QString six = "1@10:00 2@10:05 3@10:10 4@10:20 5@10:25 6@10:30";
    const QString sixLater = "1@10:44 2@10:49 3@10:54 4@11:04 5@11:09 6@11:14";
    const QString firstThree = "1@20:00 2@20:05 3@20:10", all = "1 20:00, 2 20:05, 3 20:10, 4 20:20, 5 20:25, 6 20:30";
    const struct {
        const char* name;
        QString firstLap; ///< there
        QString here;
        QString there;
        bool isClockTold;
        QString result;
        int guessed = 0;
        int secondsBetweenStarts = 0; ///< by the computers' hours
    } cases[] = {
        {"one start", "", firstThree, "4@20:20 5@20:25 6@20:30", true, all},
        {"the first come again there", six, firstThree, "4@20:20 5@20:25 6@20:30 1@30:00 2@30:05 3@30:10", true, all},
        {"other riders were ahead", "", "4@20:20 5@20:25 6@20:30", firstThree, true, all},
        {"all have told it a lap ago", sixLater, firstThree, "4@21:04 5@21:09 6@21:14", false, all},
        {"they know better than the computers' hours", sixLater, firstThree, "4@21:04 5@21:09 6@21:14", true, all},
        {"somebody was typed late", "", "1@20:00 2@20:20", "1@20:00 2@20:05 3@20:30 4@21:30", true,
            "1 20:00, 2 20:20, 3 20:30, 4 21:30"},
        {"somebody was forgotten and typed at the end", "", "2@20:05 4@20:20 1@22:00",
            "1@20:00 2@20:05 3@20:10 4@20:20", true, "2 20:05, 3 20:10, 4 20:20, 1 22:00"},
        {"a few know better than the computers' hours", "", "1@20:00 2@20:05 4@20:20",
            "1@23:00 2@23:05 3@23:10 4@23:20", true, "1 20:00, 2 20:05, 3 20:10, 4 20:20"},
        {"somebody was forgotten and typed soon", "", "1@20:00 2@20:05 4@20:08 5@20:14 3@20:24",
            "1@20:00 2@20:05 3@20:06 4@20:08 6@20:12 5@20:14", true,
            "1 20:00, 2 20:05, 4 20:08, 6 20:12, 5 20:14, 3 20:24"},
        {"only the leader was seen by both, a lap later there", "", "1@20:00 2@20:05",
            "3@20:10 4@20:20 5@20:25 6@20:30 1@30:00", true, all},
        {"only the leader was read here, and the computers' hours differ", "", "1@20:00", "1@22:00 2@22:05 3@22:10",
            true, "1 20:00, 2 20:05, 3 20:10"},
        {"only the leader was seen by both, and typed late here", "", "4@20:20 5@20:25 1@21:30",
            "1@20:00 2@20:05 3@20:10", true, "2 20:05, 3 20:10, 4 20:20, 5 20:25, 1 21:30"},
        {"somebody was typed late there", "", "1@20:00 2@20:10 3@20:12 5@21:00",
            "1@20:00 3@20:12 4@20:40 2@20:45 5@21:00", true, "1 20:00, 2 20:10, 3 20:12, 4 20:40, 5 21:00"},
        {"the only one whom both have seen was missed a lap ago there", "2@20:05", "1@20:00 2@20:05 3@20:10",
            "4@20:20 5@20:25 6@20:30 2@30:05", true, all},
        {"many were missed there, each in another lap", "", "1@20:00 2@20:05 3@20:10 4@20:20 5@20:25",
            "1@23:00 2@23:05 6@23:30 3@33:10 4@34:20 5@35:25", true, all},
        {"only the hours of two starts tell it", "", firstThree, "4@19:20 5@19:25 6@19:30", true, all, 3, 60},
        {"both were started at the signal", "", firstThree, "4@20:19 5@20:24 6@20:29", true, all, 0, 1},
        {"a rider confirms the hours of the starts", "3@09:10", firstThree, "4@19:20 5@19:25 6@19:30", true, all, 0,
            60},
        {"a rider contradicts them", "3@10:10", firstThree, "4@19:20 5@19:25 6@19:30", true, all, 3, 60},
        {"nothing tells it", "", firstThree, "4@20:20 5@20:25", false, "1 20:00, 2 20:05, 3 20:10, 4 20:10, 5 20:10",
            2},
    };
    start(6, oneGroup(3));
    linkCopy();
    clock_.pass(std::chrono::minutes(35));
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        race_->changePasses([&](LapBook& book) { book.rewrite({{1, passes(six)}, {2, passes(c.here)}}); });
        auto clock = c.isClockTold ? other().clockStart() : std::nullopt;
        if (clock)
            clock->instant += common::RaceTime::ofSeconds(c.secondsBetweenStarts);
        EXPECT_EQ(insertMissing(*race_, 2, {{passes(c.firstLap), passes(c.there)}, clock}).size(), size_t(c.guessed));
        EXPECT_EQ(passesOnDisk(2).join(", "), c.result);
    }
}

TEST_F(Exchange, AMissingBibHasTheTimeOfTheClockThatWasStartedAnewHere)
{
    start(4, oneGroup(3));
    linkCopy();
    ConsoleThere second(*this);
    const auto pass = [&](int lap, int dorsal) {
        clock_.pass(std::chrono::seconds(20));
        registration_->enterInto(lap, {.dorsal = dorsal});
        second.registration.enterInto(lap, {.dorsal = dorsal});
    };
    for (const int dorsal : {1, 2, 3, 4})
        pass(1, dorsal);
    race_->desactivarRavod();
    startAnew(*race_);
    for (const int dorsal : {1, 2, 3})
        pass(2, dorsal);
    esborraEntrada(*race_, {2, 2});
    insertMissing(*race_, 2, {{other().lap(1), other().lap(2)}, other().clockStart()});
    EXPECT_EQ(passesOnDisk(2), QStringList({"1 00:20", "2 00:40", "3 01:00"}));
}

TEST_F(Exchange, ALapThatIsTakenOverAddsTheWithdrawalsThere)
{
    start(6, twoGroups(2));
    run("UPDATE master SET retirat='', arribada=1 WHERE dorsal=1");
    race_->carregaCursa(2); // bibs 3 and 6
    ride("3@10:00");
    linkCopy();
    retiraCorredor(*race_, 3);
    sqlThere("UPDATE master SET retirat='R', etapaRet=2 WHERE dorsal=6");
    rideThere(passes("6@10:01 3@10:02"));
    const WithdrawalsTaken taken = takeOverLap(*race_, 1, other().wholeLap(1), other().withdrawn());
    EXPECT_EQ(std::pair(taken.withdrawn, taken.onlyHere), std::pair(std::vector{6}, std::vector{3}));
    EXPECT_EQ(passesOnDisk(1, 2), (QStringList{"6 10:01", "3 10:02"}));
    EXPECT_EQ(passesOnDisk(1, 1), QStringList()) << "the other race of the event has files of its own";
    EXPECT_EQ(stored(3).retirat, racedata::Status::withdrawn) << "only this computer knows it";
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
    ConsoleThere second(*this);
    const common::RaceTime rightStart = common::RaceTime::ofSeconds(10 * 3600 - 60);
    startAt(second.race, rightStart);
    clock_.pass(std::chrono::seconds(10));
    registration_->enterInto(1, {.dorsal = 1});
    second.registration.enterInto(1, {.dorsal = 1});
    clock_.pass(std::chrono::seconds(10));
    second.registration.enterInto(1, {.dorsal = 2});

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

TEST_F(Exchange, WhenBothClocksCountFromOneStartAllPassesFollowIt)
{
    start(3, oneGroup(3));
    linkCopy();
    ConsoleThere second(*this);
    const common::RaceTime hour = common::RaceTime::ofSeconds(10 * 3600);
    putStartRight(*race_, hour);
    startAt(second.race, hour);
    for (const int dorsal : {1, 2}) {
        clock_.pass(std::chrono::seconds(10));
        second.registration.enterInto(1, {.dorsal = dorsal});
    }
    takeOverLap(*race_, 1, other().wholeLap(1), {}, other().clockStart());
    clock_.pass(std::chrono::seconds(10));
    second.registration.enterInto(1, {.dorsal = 3});
    appendPasses(*race_, 1, other().wholeLap(1), other().clockStart());
    EXPECT_EQ(putStartRight(*race_, hour - common::RaceTime::ofSeconds(60)), std::vector<int>());
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 01:10", "2 01:20", "3 01:30"}));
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
