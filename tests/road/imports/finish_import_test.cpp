#include "platform/failure.h"
#include "platform/files/files.h"
#include "road/arrivals/start_offsets.h"
#include "road/finish_entry.h"
#include "road/imports/dorsals80.h"
#include "road/texts.h"
#include "support/killed.h"
#include "support/office.h"

#include <gtest/gtest.h>

namespace road {

using common::RaceType;

namespace {

/// "23 01:02:03:456 -1, ..." and the numbers of the lines that were left out: bib, time, laps behind.
QString read(TakenFinishes (*format)(const riders::ImportLines&, const FinishedRace&), const QString& file,
    const FinishedRace& race)
{
    const TakenFinishes taken = format(riders::linesOf(file, riders::separatorOf(file)), race);
    QStringList texts;
    for (const auto& [line, dorsal, finish] : taken.finishes)
        texts << QString("%1 %2 -%3").arg(dorsal).arg(finish.time->textWithThousandths()).arg(finish.laps);
    for (const auto& note : taken.leftOut)
        texts << QString("!%1").arg(note.line);
    return texts.join(", ");
}

}

TEST(FinishFilesTest, EachProgramsFileIsReadByItsOwnRules)
{
    const QString titles = "\"Pos\",\"No.\",\"Name\",\"Laps\",\"Total Tm\"\r\n";
    const auto due = [](int laps) { return [laps](int /*dorsal*/) { return laps; }; };
    const FinishedRace circuit{RaceType::resistencia, due(5)};
    const struct {
        const char* what;
        TakenFinishes (*format)(const riders::ImportLines&, const FinishedRace&);
        QString file;
        FinishedRace race;
        const char* taken;
    } cases[] = {
        {"laps ridden, and a comma in a name", finishesOfMylaps,
            titles
                + "\"1\",\"23\",\"Puig, Anna\",\"5\",\"1:02:03.456\"\n\"2\",\"7\",\"X\",\"3\",\"59.001\"\n"
                  "\"3\",\"8\",\"X\",\"6\",\"12:34.567\"",
            circuit, "23 01:02:03:456 -0, 7 00:00:59:001 -2, 8 00:12:34:567 -0"},
        {"lines of another form, and those who did not start", finishesOfMylaps,
            titles
                + "1,23,X,5,1:23\n2,24\n3,,X,5,1:23.456\n4,25,X,5,1:61.000\n5,26,X,5,1.234\n"
                  "\"NT\",27,X,5,1.234\n\"NT\",28,X,0,\n\"NT\",29,X,0,0.000\n",
            circuit, "26 00:00:01:234 -0, !2, !3, !4, !5, !7"},
        {"only NT ends the finish, not a name with these letters", finishesOfMylaps,
            "Nom;Dorsal;Temps\nANTON;7;1:00:01.000\nNTOU;8;1:00:02.000\nNT;9;1:00:03.000\n1;10;0:59:00.000\n", circuit,
            "7 01:00:01:000 -0, 8 01:00:02:000 -0, !4, !5"},
        {"a number alone is a gap, and no time to win with", finishesOfMylaps,
            "Dorsal;Temps\n5;3:27:41\n7;15\n2;115\n3;0.250\n", {RaceType::linea, due(1)},
            "5 03:27:41:000 -0, !3, !4, !5"},
        {"hundredths", finishesOfMylaps, "Dorsal;Temps\n5;3:27:41.45\n7;27:42,05\n", circuit,
            "5 03:27:41:450 -0, 7 00:27:42:050 -0"},
        {"and hours of one figure", finishesOfRaceResult,
            "titles\n\"1\" , \"23\" , \"3:27:41\" , \"5\"\n\"2\" , \"24\" , \"03:27:41,45\" , \"5\"\n",
            {RaceType::contrarrellotgeIndividual, due(1), false, true}, "23 03:27:41:000 -0, 24 03:27:41:450 -0"},
        {"a RACE RESULT file without titles leaves out its winner, and names him", finishesOfRaceResult,
            "1,23,\"01:02:03,456\",5\n2,24,\"01:02:04,000\",5\n", circuit, "24 01:02:04:000 -0, !1"},
        {"each race has bunches of its own", finishesOfMylaps,
            "Dorsal,Temps\n1,1:00:00.500\n2,1:00:01.100\n3,1:00:02.200\n4,1:00:02.250\n",
            {RaceType::linea, due(1), false, false, [](int dorsal) { return dorsal % 2 + 1; }},
            "1 01:00:00:000 -0, 2 01:00:01:000 -0, 3 01:00:02:000 -0, 4 01:00:01:000 -0"},
        {"nor is classified who got off or was disqualified, though he has laps and a time", finishesOfMylaps,
            titles + "1,23,X,5,1:00:01.000\nDNF,24,X,3,40:00.000\nDSQ,25,X,5,1:00:00.900\n", circuit,
            "23 01:00:01:000 -0, !3, !4"},
        {"in a RACE RESULT file too, and he leads no bunch", finishesOfRaceResult,
            "titles\ndq,1,\"01:00:00,100\",1\n1,2,\"01:00:00,900\",1\n2,3,\"01:00:01,500\",1\n",
            {RaceType::linea, due(1), true, true}, "2 01:00:00:900 -0, 3 01:00:00:900 -0, !2"},
        {"a bunch on the road: each gap is that to the rider before", finishesOfMylaps,
            "Dorsal,Temps\n1,1:00:00.000\n2,1:00:00.900\n3,1:00:01.800\n4,1:00:03.100\n", {RaceType::linea, due(1)},
            "1 01:00:00:000 -0, 2 01:00:00:000 -0, 3 01:00:00:000 -0, 4 01:00:03:000 -0"},
        {"an unknown chip between two riders joins nobody, and no time is not the best one", finishesOfMylaps,
            "Dorsal,Temps\n50,1:00:00.000\n99,1:00:00.900\n51,1:00:01.700\n17,\n",
            {RaceType::linea, due(1), false, false, [](int dorsal) { return dorsal == 99 ? 0 : 1; }},
            "50 01:00:00:000 -0, 99 01:00:00:000 -0, 51 01:00:01:000 -0, !5"},
        {"by its headings any other table too; whole seconds are those of the bunch already", finishesOfMylaps,
            "Puesto\tDorsal\tNombre\tTiempo\n1\t7\tPuig, Anna\t03:12:05\n2\t8\tX, Y\t3:12:06\n",
            {RaceType::linea, due(1)}, "7 03:12:05:000 -0, 8 03:12:06:000 -0"},
        {"a colon may stand before the thousandths", finishesOfMylaps, "Dorsal,Temps\n1,1:02:034\n2,1:02:03:456\n",
            circuit, "1 00:01:02:034 -0, 2 01:02:03:456 -0"},
        {"in sprints everybody keeps his thousandths", finishesOfMylaps, "Dorsal,Temps\n1,1:00:00.100\n2,1:00:01.250\n",
            {RaceType::sprintsPerTemps, due(0)}, "1 01:00:00:100 -0, 2 01:00:00:250 -0"},
        {"but nobody gets past whom he followed over the line", finishesOfMylaps,
            "Dorsal,Temps\n1,1:00:00.900\n2,1:00:01.100\n3,1:00:01.950\n4,1:00:09.200\n",
            {RaceType::sprintsPerTemps, due(0)},
            "1 01:00:00:900 -0, 2 01:00:00:900 -0, 3 01:00:00:950 -0, 4 01:00:09:200 -0"},
        {"RACE RESULT ends at an empty line, and who stands behind it is named", finishesOfRaceResult,
            "titles\n\"1\" , \"23\" , \"01:02:03,456\" , \"5\"\n\"2\" , \"24\" , \"01:02:04\" , \"4\"\nx\n\n"
            "\"3\" , \"25\" , \"01:02:05,000\" , \"5\"\n",
            circuit, "23 01:02:03:000 -0, 24 01:02:04:000 -1, !4, !6"},
        {"RACE RESULT in bunches: a whole second is a gap", finishesOfRaceResult,
            "titles\n1,1,\"01:00:00,900\",1\n2,2,\"01:00:01,800\",1\n3,3,\"01:00:02,800\",1\n",
            {RaceType::contrarrellotgeIndividual, due(1), true, true},
            "1 01:00:00:900 -0, 2 01:00:00:900 -0, 3 01:00:02:800 -0"},
        {"RACE RESULT writes zero for who has no time", finishesOfRaceResult, "titles\n1,1,00:00:00,1\n", circuit,
            "!2"},
        {"bibs and times", finishesByDorsal,
            "dorsal,temps,mil,voltes\n235,1:02:03,456,1\n7,01:02:04,005,0\n8,2:03,000,0\n9\n56,00:00:00,0,0\n", circuit,
            "235 01:02:03:456 -1, 7 01:02:04:005 -0, !1, !4, !5, !6"},
        {"our own list has laps in the third place", finishesByDorsal, "7,01:02:03,0\n8,01:02:03,1,\n30,00:58:00,12\n",
            circuit, "7 01:02:03:000 -0, 8 01:02:03:000 -1, 30 00:58:00:000 -12"},
        {"and others thousandths", finishesByDorsal, "7,01:02:03,5\n8,01:02:03,012\n", circuit,
            "7 01:02:03:005 -0, 8 01:02:03:012 -0"},
        {"those of our stopwatch", finishesByDorsal, "3,00:00:08:087\n4,01:02:05\n5,01:02:05:49\n", circuit,
            "3 00:00:08:087 -0, 4 01:02:05:000 -0, 5 01:02:05:490 -0"},
        {"with hundredths, where nobody can have lost laps", finishesByDorsal,
            "3,00:15:40,72\n4,00:15:41,05\n5,00:15:41,0\n",
            {.type = RaceType::contrarrellotgeIndividual, .laps = due(0), .withThousandths = true, .countsLaps = false},
            "3 00:15:40:720 -0, 4 00:15:41:050 -0, 5 00:15:41:000 -0"},
        {"a place behind the time is no fraction", finishesByDorsal, "3;00:15:40,72;1\n4;00:15:41;\n5;00:15:41,9;30\n",
            {.type = RaceType::contrarrellotgeIndividual, .laps = due(0), .withThousandths = true, .countsLaps = false},
            "4 00:15:41:000 -0, !1, !3"},
        {"on the road thousandths would part riders in the general of a stage race", finishesByDorsal,
            "3,03:12:05,261,0\n4,03:12:05,637,0\n", {RaceType::linea, due(1)}, "3 03:12:05:000 -0, 4 03:12:05:000 -0"},
        {"those of a spreadsheet that writes decimals with a comma", finishesByDorsal,
            "3;00:15:40,728\n4;0:15:41,3\n5;00:15:41.05\n", circuit,
            "3 00:15:40:728 -0, 4 00:15:41:300 -0, 5 00:15:41:050 -0"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        EXPECT_EQ(read(c.format, c.file, c.race), c.taken);
    }
    EXPECT_THROW(read(finishesOfMylaps, "Pos,Nom,Temps\n1,X,1:02.003\n", circuit), platform::Failure);
}

class FinishImportTest : public test::Office {
protected:
    /// "1 2 3": bibs as they arrive, each a second later, with the line number of the file.
    static TakenFinishes finishes(const QString& dorsals)
    {
        TakenFinishes taken;
        for (int line = 1; const QString& dorsal : dorsals.split(u' ')) {
            taken.finishes.push_back({{line, dorsal, {}}, dorsal.toInt(), {common::RaceTime::ofSeconds(3600 + line)}});
            ++line;
        }
        return taken;
    }
    static QString list(const ArrivalBook& book)
    {
        QStringList bibs;
        for (const auto& rider : book.arrived())
            bibs << QString::number(rider->dorsal);
        return bibs.join(u' ');
    }
    static bool again(int /*riders*/, const QString& /*consequence*/) { return true; }
    /// "2: Era l'arribada 5.; ": the remarks on a corrected file, with the numbers of their lines.
    static QString notesOn(ArrivalBook& book, const TakenFinishes& corrected)
    {
        QString notes;
        const riders::ImportReport report = enterFinishFile(book, corrected, again);
        for (const auto& list : {report.undone, report.remarks})
            for (const auto& note : list)
                notes += QString("%1: %2; ").arg(note.line).arg(note.why);
        return notes;
    }
};

TEST_F(FinishImportTest, RefusedLinesAreNamedAndTheOthersStandBehindTheArrivals)
{
    const std::shared_ptr<common::Race> race = this->race(9);
    ArrivalBook book(race, 0);
    book.store({}, [](racedata::Arrivals& arrivals) {
        arrivals.posaArribada(5, {common::RaceTime::ofSeconds(3500)});
        arrivals.retiraCorredor(6, 1);
    });
    const auto notAgain = [](int riders) {
        EXPECT_EQ(riders, 1);
        return false;
    };
    const riders::ImportReport report = enterFinishes(book, finishes("3 77 6 5 1 3"), notAgain);
    EXPECT_EQ(list(book), "5 3 1");
    QString refused;
    for (const auto& note : report.leftOut)
        refused += QString("%1: %2; ").arg(note.line).arg(note.why);
    EXPECT_EQ(refused,
        "2: El dorsal 77 no està inscrit.; 3: El dorsal 6 està retirat; 4: El dorsal 5 ja ha arribat; "
        "6: Repeteix la línia 1; ");

    enterFinishes(book, finishes("1 5"), [](int) { return true; });
    EXPECT_EQ(list(book), "3 1 5");
    EXPECT_EQ(list(ArrivalBook(race, 0)), "3 1 5");
}

TEST_F(FinishImportTest, WhoeverACorrectedFileNoLongerHasIsNamed)
{
    ArrivalBook book(race(9), 0);
    EXPECT_EQ(enterFinishFile(book, finishes("1 8 3"), {}).toCheck, "");
    const riders::ImportReport report = enterFinishFile(book, finishes("1 2 3"), again);
    EXPECT_EQ(list(book), "8 1 2 3");
    EXPECT_EQ(report.toCheck,
        text::standBehindNow.with(8) + u' ' + text::howToMoveArrivals + u' ' + text::arrivedBesidesTheFile.with("8"));
    ASSERT_EQ(report.remarks.size(), 1u) << "the first one has a better time than 8";
    EXPECT_EQ(report.remarks.front().line, 1);
    EXPECT_EQ(enterFinishFile(book, finishes("1 4"), [](int, auto&) { return false; }).toCheck, "");
}

TEST_F(FinishImportTest, BehindWhomThePhotoFinishOfTheFirstOnesWouldPutThemIsSaidBeforeAndAfter)
{
    ArrivalBook book(race(9), 0);
    enterFinishFile(book, finishes("1 2 3 4 5 6 8"), {});
    QString told;
    const auto asked = [&](int /*riders*/, const QString& consequence) {
        told = consequence;
        return true;
    };
    const riders::ImportReport report = enterFinishFile(book, finishes("2 1 3"), asked);
    EXPECT_EQ(list(book), "4 5 6 8 2 1 3");
    EXPECT_TRUE(told.startsWith(text::wouldStandBehind.with(8) + u' ' + text::moveThemInstead)) << told.toStdString();
    EXPECT_TRUE(report.toCheck.startsWith(text::standBehindNow.with(8))) << report.toCheck.toStdString();
    EXPECT_FALSE(report.toCheck.contains(text::arrivedBesidesTheFile.with("4, 5, 6, 8"))) << "the file never had them";
    enterFinishFile(book, finishes("2 1 3"), asked);
    EXPECT_EQ(told, "") << "nobody is passed";
}

TEST_F(FinishImportTest, WhatACorrectedFileTakesBackOfTheOfficialsDecisionsIsNamed)
{
    ArrivalBook book(race(9), 0);
    enterFinishFile(book, finishes("1 2 3 4 5 6 8 9"), {});
    book.store({}, [](racedata::Arrivals& arrivals) {
        const auto idOf = [&](int dorsal) { return arrivals.withDorsal(dorsal).front()->id; };
        arrivals.move(idOf(2), idOf(6)); // relegated to the end of his group
        arrivals.posaTemps(idOf(4), common::RaceTime::ofSeconds(3603)); // he has fallen in the last kilometres
        arrivals.posaExequoArribada(idOf(8), true);
        arrivals.posaVoltes(idOf(9), 1);
    });
    TakenFinishes corrected = finishes("1 2 3 4 5 6 8 9");
    corrected.finishes.insert(corrected.finishes.begin(), {{0, "7", {}}, 7, {common::RaceTime::ofSeconds(3600)}});
    EXPECT_EQ(notesOn(book, corrected),
        "2: Era l'arribada 5.; 7: Estava exaequo.; 8: Tenia voltes perdudes: 1.; 4: Tenia el temps 01:00:03.; ");
    EXPECT_EQ(list(book), "7 1 2 3 4 5 6 8 9");
    EXPECT_EQ(notesOn(book, corrected), "") << "the same file once more";

    book.store({}, [](racedata::Arrivals& arrivals) {
        arrivals.move(arrivals.withDorsal(2).front()->id, arrivals.withDorsal(6).front()->id);
    });
    corrected.leftOut.push_back({20, "DNF,30", text::fileDoesNotClassify});
    const riders::ImportReport report = enterFinishFile(book, corrected, again);
    EXPECT_TRUE(report.details().front().contains(text::hadArrival.with(6))) << "in front of those who got off";
    EXPECT_EQ(report.toCheck, text::fileHasUndone.with(2));
}

TEST_F(FinishImportTest, ACorrectedFileNamesNobodyForWhatTheProgramItselfHasMadeOfTheFormerOne)
{
    const std::shared_ptr<common::Race> late = race(9);
    late->store({}, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET difTemps='00:05:00' WHERE dorsal>4");
    });
    ArrivalBook book(late, 0);
    enterFinishFile(book, finishes("1 5 2"), {});
    EXPECT_EQ(restaDifTemps(book), 1);
    EXPECT_EQ(notesOn(book, finishes("1 5 2")), "");

    const std::shared_ptr<common::Race> timeTrial = race(9);
    timeTrial->changeRecord([&](common::RegistreCursa& record) {
        record.modalitat = installation().word(RaceType::contrarrellotgeIndividual);
    });
    ArrivalBook trial(timeTrial, 0);
    TakenFinishes inOrderOfArrival = finishes("1 2");
    inOrderOfArrival.finishes.front().finish.time = common::RaceTime::ofSeconds(3700);
    enterFinishFile(trial, inOrderOfArrival, {});
    timeTrial->store({}, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET arribada=3-dorsal, clasificacio=3-dorsal WHERE dorsal<3");
    });
    trial.refresh();
    ASSERT_EQ(list(trial), "2 1") << "by time";
    EXPECT_EQ(notesOn(trial, inOrderOfArrival), "");
}

TEST_F(FinishImportTest, WhereOnlyBibsWereTypedAFileWithTimesNamesWhomItPutsElsewhere)
{
    ArrivalBook book(race(9), 0);
    book.store({}, [](racedata::Arrivals& arrivals) {
        for (const int dorsal : {1, 3, 2, 4})
            arrivals.posaArribada(dorsal, {});
    });
    EXPECT_EQ(notesOn(book, finishes("1 2 3 4")), "2: Era l'arribada 3.; ");
}

TEST_F(FinishImportTest, HundredthsWhereLapsAreExpectedMakeNobodyLoseMoreThanThereAre)
{
    const std::shared_ptr<common::Race> race = this->race(9);
    race->changeRecord([](common::RegistreCursa& record) { record.grup(1).voltes = 8; });
    ArrivalBook book(race, 0);
    const FinishedRace circuit{RaceType::linea, [](int) { return 8; }};
    const auto lines = riders::linesOf("1,02:24:10,0\n2,02:24:11,45\n3,02:31:00,1\n", u',');
    const riders::ImportReport report = enterFinishFile(book, finishesByDorsal(lines, circuit), {});
    EXPECT_EQ(list(book), "1 3");
    ASSERT_EQ(report.leftOut.size(), 1u);
    EXPECT_EQ(report.leftOut.front().why, text::everyLapLost.with(45));
}

TEST_F(FinishImportTest, WhereEvenTheFirstHasLostLapsTheirColumnIsDoubted)
{
    ArrivalBook book(race(9), 0);
    TakenFinishes taken = finishes("1 2 3");
    for (int place = 1; TakenFinish & each : taken.finishes)
        each.finish.laps = place++;
    EXPECT_EQ(enterFinishFile(book, taken, {}).toCheck, text::leaderHasLostLaps);
    EXPECT_EQ(enterFinishFile(book, finishes("4"), {}).toCheck, "") << "he came in before them";
}

TEST_F(FinishImportTest, LapsThatTheRaceDoesNotHaveAreNotIgnoredWithoutAWord)
{
    ArrivalBook book(race(9), 0);
    const auto enter = [&](const char* file) {
        const FinishedRace circuit{.laps = [](int) { return 1; }};
        return enterFinishFile(book, finishesOfMylaps(riders::linesOf(file, u','), circuit), again).toCheck;
    };
    EXPECT_EQ(enter("Dorsal,Laps,Temps\n1,10,1:00:00.000\n2,10,1:00:05.000\n"), "");
    EXPECT_EQ(enter("Dorsal,Laps,Temps\n3,10,1:00:00.000\n4,9,1:00:05.000\n"), text::lapsAreIgnored);
}

TEST_F(FinishImportTest, AgainstTheClockAFileWithHoursOfTheDayIsRefused)
{
    const std::shared_ptr<common::Race> race = this->race(9);
    race->changeRecord([this](common::RegistreCursa& record) {
        record.modalitat = installation().word(RaceType::contrarrellotgeIndividual);
    });
    platform::writeLines(race->file("datosCRI.dat"), {"09:30", "00:01:00"});
    ArrivalBook book(race, 0);
    const auto enter = [&](const char* file) {
        return enterFinishFile(book, finishesByDorsal(riders::linesOf(file, u','), {.type = book.kind().type}), {});
    };
    EXPECT_THROW(enter("1,09:54:40\n2,09:54:12\n"), platform::Failure);
    EXPECT_EQ(list(book), "");
    enter("1,00:24:40\n2,00:23:12\n");
    EXPECT_EQ(list(book), "1 2");
}

TEST_F(FinishImportTest, EachRaceOfAnEventMayHaveAFileOfItsOwn)
{
    const std::shared_ptr<common::Race> race = this->race(9);
    race->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    ArrivalBook book(race, 0);
    enterFinishFile(book, finishes("1 4 7"), {});
    EXPECT_TRUE(enterFinishFile(book, finishes("2 5 8"), {}).remarks.empty()) << "no time of the other race counts";
    EXPECT_TRUE(enterFinishFile(book, finishes("2 5"), again).toCheck.endsWith(text::arrivedBesidesTheFile.with("8")));
}

TEST_F(FinishImportTest, WhoCameTooLateIsReplacedWithTheOthersAndHeldAgainstTheNewLimit)
{
    ArrivalBook book(race(4), 0);
    book.setPercent(10);
    enterFinishes(book, finishes("1 2"), {});
    book.store({}, [](racedata::Arrivals& arrivals) {
        for (const int late : {3, 4})
            arrivals.posaArribada(late, {common::RaceTime::ofSeconds(4000)});
    });
    ASSERT_EQ(book.arrivals().last()->retirat, racedata::Status::outsideLimit);

    TakenFinishes later = finishes("2 1 3 4");
    later.finishes.back().finish.time = common::RaceTime::ofSeconds(4200);
    EXPECT_TRUE(enterFinishes(book, later, [](int) { return false; }).leftOut.size() == 4);
    const riders::ImportReport report = enterFinishes(book, later, [](int riders) { return riders == 4; });
    EXPECT_EQ(std::pair(report.taken, int(report.leftOut.size())), std::pair(4, 0));
    QStringList result;
    for (const auto& rider : book.arrived())
        result << QString("%1 %2%3").arg(rider->dorsal).arg(rider->temps, racedata::letterOf(rider->retirat));
    EXPECT_EQ(result.join(u' '), "2 01:00:01 1 01:00:02 3 01:00:03 4 01:10:00F");
}

TEST_F(FinishImportTest, InAWholeEventEachRaceGetsItsOwnFinishes)
{
    const std::shared_ptr<common::Race> race = this->race(9);
    race->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    ArrivalBook book(race, 0);
    // 3 rides in neither.
    const riders::ImportReport report = enterFinishes(book, finishes("5 4 3 2 1"), {});
    EXPECT_EQ(std::pair(report.taken, int(report.leftOut.size())), std::pair(4, 1));
    EXPECT_EQ(list(book), "4 1 5 2");
    EXPECT_EQ(book.arrivals().withDorsal(1).front()->arribada, 2);
    EXPECT_EQ(std::pair(book.numberOf(4), book.numberOf(5)), std::pair(1, 2));
}

TEST_F(FinishImportTest, WhoeverIsImportedOnceMoreLeavesThePlaceInTheWholeEventWhereHeWasTyped)
{
    const std::shared_ptr<common::Race> race = this->race(9);
    race->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    FinishEntry typed(race, 0, {});
    for (const int dorsal : {1, 4, 2, 5})
        typed.entraArribada(dorsal, {common::RaceTime::parse(u"01:00:00")});
    enterFinishes(typed.book(), finishes("2 1 5 4"), [](int) { return true; });
    QStringList bibs;
    for (const auto& rider : FinishEntry(race, 0, {}).rows())
        bibs << QString::number(rider->dorsal);
    EXPECT_EQ(bibs.join(u' '), "2 1 5 4");
}

TEST_F(FinishImportTest, WhoeverHasJustGotAnotherBibIsNotLeftOutWithoutAWord)
{
    const std::shared_ptr<common::Race> race = this->race(9);
    ArrivalBook book(race, 0);
    common::Race other(installation(), race->folder());
    other.store(
        {}, [](platform::Transaction& transaction) { transaction.run("UPDATE master SET dorsal=33 WHERE dorsal=3"); });
    EXPECT_THROW(enterFinishes(book, finishes("1 3"), {}), platform::Failure);
    EXPECT_EQ(enterFinishes(book, finishes("1 3"), {}).leftOut.size(), 1u);
    EXPECT_EQ(list(book), "1");
}

TEST_F(FinishImportTest, AFullDiskStoresNobody)
{
    ArrivalBook book(race(40), 0);
    {
        const test::FullDisk full(10);
        EXPECT_THROW(enterFinishes(book, finishes("3 1 2 4 5 6 7 8 9 10"), {}), platform::Failure);
    }
    EXPECT_EQ(list(book), "");
    enterFinishes(book, finishes("3 1"), {});
    EXPECT_EQ(list(book), "3 1");
}

TEST_F(FinishImportTest, WhoWasTakenOutByTheRuleIsClassifiedWithoutATimeWhateverTheLimit)
{
    const std::shared_ptr<common::Race> race = this->race(9);
    ArrivalBook book(race, 0);
    book.setPercent(10);
    enterFinishes(book, finishes("1 2"), {});
    // 77 rides in another race of the event, and his laps were left empty.
    platform::writeLines(race->file("dorsals80.dat"), {"   8 - 1", "  77 - "});
    desaDorsals80(*race, book.arrivals(), {{4, 105}, {3, 2}});
    EXPECT_EQ(platform::readLines(race->file("dorsals80.dat")), QStringList({"  77 - 0", "   4 - 105", "   3 - 2"}));

    auto pulledOut = carregaDorsals80(*race, book.arrivals());
    EXPECT_EQ(enterDorsals80(book, pulledOut, {}).taken, 2);
    // The list is opened again for one more rider.
    pulledOut.push_back({5, 1});
    EXPECT_EQ(enterDorsals80(book, pulledOut, {}).taken, 1);
    EXPECT_EQ(list(book), "1 2 4 3 5");
    const auto rider = book.arrivals().withDorsal(4).front();
    EXPECT_EQ(std::tuple(rider->retirat, rider->temps, rider->voltes),
        std::tuple(racedata::Status::arrived, QString("99:99:99"), 105));
}

}
