#include "common/race/start_file.h"
#include "platform/failure.h"
#include "printing/print_language.h"
#include "support/reading/expected_files.h"
#include "timetrial/reports/classification_report.h"
#include "timetrial/reports/start_sheets.h"
#include "timetrial/reports/trial_reports.h"
#include "timetrial/start/given_starts.h"
#include "timetrial/start/second_series.h"
#include "timetrial/timing/corrections.h"
#include "timetrial/timing/recalculated_times.h"
#include "timetrial/trial_fixture.h"

namespace timetrial {

namespace {

class TrialReports : public TrialFixture {
protected:
    /// All that can be made and have lines, one after the other.
    QStringList everyReport() const
    {
        QStringList lines;
        for (const ReportEntry& entry : trialReports()) {
            if (!isOffered(entry.report, *trial_) || !canBeMade(entry.report, *trial_))
                continue;
            const printing::Listing listing = preparaInforme(*trial_, entry, {});
            if (!listing.lines.isEmpty() && !listing.file.contains("pantalla"))
                lines += QStringList{"== " + listing.file} + listing.lines;
        }
        return lines;
    }
};

TEST_F(TrialReports, OfAnIndividualTrial)
{
    makeRace(5);
    begin();
    test::Files files = {{"before.txt", everyReport()}};
    finish(5, "00:21:07:040");
    finish(4, "00:22:07:440");
    finish(3, "00:24:12:000");
    finish(2, "00:25:12:000");
    timekeeper_->choosePoint(2);
    finish(5, "00:10:00:120");
    finish(3, "00:12:31:000");
    files["point.txt"] = preparaInforme(*trial_, trialReports()[6], {}).lines;
    timekeeper_->choosePoint(0);
    files["finish.txt"] = everyReport();
    test::expectFiles("timetrial/expected/individual", files);

    race_->changeRecord([this](common::RegistreCursa& record) {
        record.carpetaIdiomaImpresio = installation().folders().castella + u'\\';
    });
    const QStringList spanish = everyReport();
    EXPECT_EQ(
        spanish.filter("Classificació") + spanish.filter("Full ") + spanish.filter("Temps parcials"), QStringList());
    EXPECT_EQ(preparaInforme(*trial_, trialReports()[2], {}).name, "Clasificación carrera");
}

TEST_F(TrialReports, OfAnEventOfTwoRacesHaveEachWithItsWinnerAndKilometres)
{
    makeRace(5, Type::contrarrellotgeIndividual, [](common::RegistreCursa& record) {
        test::splitInTwo(record, "'ELITE','SUB21')", "'SUB23')");
        record.grup(2).km = 10;
    });
    setup::writeSelection(
        race_->file("seleccion categorias.txt"), {{"ABSOLUTA", common::CategorySet({"ELITE", "SUB23"})}});
    begin();
    finish(5, "00:15:00");
    finish(4, "00:22:07:440");
    finish(3, "00:24:12:000");
    finish(2, "00:17:12:000");
    timekeeper_->choosePoint(2);
    finish(5, "00:07:00:120");
    finish(4, "00:12:31:000");
    test::Files files = {{"point.txt", preparaInforme(*trial_, trialReports()[6], {}).lines}};
    timekeeper_->choosePoint(0);
    files["finish.txt"] = everyReport();
    for (int set = 0; set < int(trial_->categorySets().size()); ++set)
        files["categories.txt"] += escriureClassificacioCRI(
            *trial_, calculaClasificacio(*trial_, {.set = set}), printing::carregaIdiomaImpresio(*race_));
    test::expectFiles("timetrial/expected/two races", files);
}

TEST_F(TrialReports, AreNamedByTheRaceSetOrTrackEventThatTheyAreOf)
{
    const auto nameOf = [this](TrialReport report, View shown = {}) {
        return preparaInforme(*trial_, *std::ranges::find(trialReports(), report, &ReportEntry::report), shown).name;
    };
    makeRace(2, Type::contrarrellotgeIndividual, [](auto& record) { record.categoriesRepetides = "S"; });
    begin();
    trial_->chooseRace(2);
    EXPECT_EQ(nameOf(TrialReport::classification), "Classificació cursa - Cursa 2");
    EXPECT_EQ(nameOf(TrialReport::startSheet), "Ordre de sortida") << "it has both";

    makeDownhill(2);
    setup::writeSelection(race_->file("seleccion categorias.txt"), {{"Joves", common::CategorySet({"SUB23"})}});
    begin();
    const QString ofAll = nameOf(TrialReport::generalOnScreen);
    EXPECT_EQ(nameOf(TrialReport::generalOnScreen, {.general = true, .set = 0}), ofAll + " - Joves");

    open(makeTrackEvent(2, "Mts500_1"));
    EXPECT_TRUE(nameOf(TrialReport::classification).endsWith(" - " + trial_->track()->title));
}

TEST_F(TrialReports, NameEveryRiderWithoutAPlaceAsNotClassified)
{
    makeRace(6);
    begin();
    finish(5, "00:20:00");
    finish(4, "00:21:00");
    sql("UPDATE master SET retirat='',arribada=1,orden=0 WHERE dorsal=6"); // placed without a time
    finish(2, "00:01:00"); // before his start
    sql("UPDATE master SET retirat='R' WHERE dorsal=4");
    sql("UPDATE master SET retirat='',temps='00:20:30',tempsTotal='00:20:30' WHERE dorsal=3"); // typed in the finish
    QStringList bibs;
    for (const QString& line :
        llistatSortidaCRI(*trial_, Sheet::notClassified, {}, printing::carregaIdiomaImpresio(*race_)))
        if (const int dorsal = line.mid(8, 4).toInt())
            bibs << QString::number(dorsal);
    EXPECT_EQ(bibs.join(u' '), "4 2 1");
    EXPECT_EQ(proposaDorsals(*trial_), std::vector{1});
}

TEST_F(TrialReports, MarkWhoIsOutsideTheTimeLimitOfHisRace)
{
    makeRace(4);
    setup::writeSelection(race_->file("seleccion categorias.txt"), {{"ELITE", common::CategorySet({"ELITE"})}});
    begin();
    finish(4, "00:20:00");
    finish(3, "00:22:00");
    finish(2, "00:40:00");
    finish(1, "00:45:00");
    const auto marked = [&](View view) {
        QStringList bibs;
        for (const QString& line : escriureClassificacioCRI(
                 *trial_, calculaClasificacio(*trial_, view), printing::carregaIdiomaImpresio(*race_), {}))
            if (line.mid(5, 2) == "FC")
                bibs << line.mid(8, 4).trimmed();
        return bibs.join(u' ');
    };
    EXPECT_EQ(marked({}), "2 1");
    EXPECT_EQ(marked({.set = 0}), "1") << "against the winner of the race";
    race_->changeRecord([](auto& record) { test::splitInTwo(record, "'ELITE','SUB21')", "'SUB23')"); });
    EXPECT_EQ(marked({}), "1") << "2 has won the other race of the event";
}

TEST_F(TrialReports, OfADownhill)
{
    makeDownhill(3);
    race_->changeRecord([](auto& record) { record.modeImpresioEquip = 2; });
    setup::writeSelection(
        race_->file("seleccion categorias.txt"), {{"SUB23", common::CategorySet({"SUB23", "SUB21"})}});
    begin();
    finish(3, "00:03:08:040");
    finish(2, "00:04:07:250");
    const auto startSheet = [&] { return preparaInforme(*trial_, trialReports()[0], {}).name; };
    const QString ofFirstRun = startSheet();
    enterSecondSeries(*trial_, {}, SecondRun::anew);
    EXPECT_NE(startSheet(), ofFirstRun) << "whose PDF stays";
    timekeeper_->reopen();
    desaDadesCRI(*trial_, {at("23:59:00"), at("00:01:00"), {}, 0, false, {}});
    recalculaTempsSortida(*trial_);
    finish(3, "00:04:06:016");
    finish(1, "00:03:30:000");
    test::expectFiles("timetrial/expected/downhill", {{"second run.txt", everyReport()}});
}

TEST_F(TrialReports, SayWhichBonusAndPenaltyAreInATime)
{
    const auto marks = [&](View view = {}) {
        sql("UPDATE master SET penalTemps='00:00:20',bonifTemps='00:00:05' WHERE dorsal=2");
        trial_->refresh();
        recalculaTemps(*trial_);
        return escriureClassificacioCRI(
            *trial_, calculaClasificacio(*trial_, view), printing::carregaIdiomaImpresio(*race_), {})
            .filter(QRegularExpression(" -5 \\+20$"))
            .size();
    };
    makeRace(2);
    begin();
    finish(2, "00:20:00");
    finish(1, "00:22:00");
    EXPECT_EQ(marks(), 1);
    timekeeper_->choosePoint(1);
    finish(2, "00:10:00");
    timekeeper_->choosePoint(0);
    const QStringList withSplits = preparaInforme(*trial_, trialReports()[7], {}).lines;
    EXPECT_EQ(withSplits.filter(QRegularExpression("\\d -5 \\+20$")).size(), 1) << "no gaps stand between";

    makeDownhill(2);
    begin();
    finish(2, "00:03:00");
    finish(1, "00:04:05");
    EXPECT_EQ(marks(), 0) << "the run itself";
    EXPECT_EQ(marks({.general = true}), 1);
}

TEST_F(TrialReports, OfTeams)
{
    makeRace(3, Type::contrarrellotgeEquips);
    begin();
    finish(3, "00:25:10:450");
    finish(2, "00:26:40:000");
    test::expectFiles("timetrial/expected/teams", {{"finish.txt", everyReport()}});

    EXPECT_EQ(everyReport().filter("Km/h").size(), 1);
    race_->changeRecord([](auto& record) { test::splitInTwo(record, "'ELITE','SUB21')", "'SUB23')"); });
    EXPECT_EQ(everyReport().filter("Km/h").size(), 0) << "nobody knows over how many kilometres";
    race_->changeRecord([](common::RegistreCursa& record) { record.grup(2).km = record.grup(1).km; });
    EXPECT_EQ(everyReport().filter("Km/h").size(), 1);
}

TEST_F(TrialReports, OfGroups)
{
    makeRace(5, Type::contrarrellotgeGrups, [](auto& record) { record.corredorsPerSortida = 2; });
    begin();
    test::expectFiles(
        "timetrial/expected/groups", {{"start.txt", preparaInforme(*trial_, trialReports()[0], {}).lines}});
}

TEST_F(TrialReports, TheStartSheetCallsRidersUpInTheOrderOfTheirStarts)
{
    const auto called = [&] {
        QStringList bibs;
        for (const QString& line :
            llistatSortidaCRI(*trial_, Sheet::starts, {}, printing::carregaIdiomaImpresio(*race_)))
            if (const int dorsal = line.mid(18, 4).toInt())
                bibs << QString::number(dorsal);
            else if (line.contains("----"))
                bibs << "-";
        return bibs.join(u' ');
    };
    makeRace(4);
    begin();
    corregeixTemps(*trial_, *trial_->starting(3), at("00:10:00"), {});
    sql("UPDATE master SET tempsSortida='' WHERE dorsal=1");
    EXPECT_EQ(called(), "- 4 2 1 3");

    makeRace(6, Type::contrarrellotgeGrups, [](auto& record) { record.corredorsPerSortida = 2; });
    begin();
    corregeixTemps(*trial_, *trial_->starting(4), at("00:10:00"), {});
    EXPECT_EQ(called(), "- 6 5 - 3 - 2 1 - 4");
}

TEST_F(TrialReports, TheStartSheetFollowsAClockThatWasSetGoingLater)
{
    makeRace(2);
    begin();
    hour_.setHour(QTime(12, 0));
    const auto firstLine = [&] {
        return llistatSortidaCRI(*trial_, Sheet::starts, {}, printing::carregaIdiomaImpresio(*race_)).value(6);
    };
    EXPECT_TRUE(firstLine().contains("  10:00:00  ")) << qPrintable(firstLine());
    const struct {
        const char* started;
        const char* first;
    } cases[] = {{"10:10:00", "  10:10:00  "}, {"10:00:25", "  10:00:25  "}, {"09:59:59", "  10:00:00  "},
        {"08:30:00", "  10:00:00  "}, {"18:22:00", "  10:00:00  "}, {"09:30:00", "  10:00:00  "},
        {"11:30:00", "  11:30:00  "}};
    for (const auto& c : cases) {
        common::ClockStart{at(c.started), at("00:00:00"), c.started}.write(trial_->clockFile());
        EXPECT_TRUE(firstLine().contains(c.first)) << c.started << qPrintable(firstLine());
    }
    common::ClockStart{at("10:10:00"), at("00:00:00"), "10:10:00"}.write(trial_->clockFile());
    hour_.setHour(QTime(8, 30));
    EXPECT_TRUE(firstLine().contains("  10:00:00  ")) << "it runs since yesterday";
    hour_.setHour(QTime(12, 0));
    const QString day = race_->record().dataCursa;
    race_->changeRecord([&](common::RegistreCursa& record) { record.dataCursa = "01/01/35"; });
    EXPECT_TRUE(firstLine().contains("  10:00:00  ")) << "on another day it is only tried";

    DadesCRI data = DadesCRI::read(*trial_);
    data.horaPrimeraSortida.reset();
    desaDadesCRI(*trial_, data);
    EXPECT_EQ(firstLine().mid(5, 10).trimmed(), "") << "no hour was planned";
    race_->changeRecord([&](common::RegistreCursa& record) { record.dataCursa = day; });
    EXPECT_TRUE(firstLine().contains("  10:10:00  ")) << "but the clock tells it";
}

TEST_F(TrialReports, OfTheTrack)
{
    open(makeTrackEvent(2, "Mts500_1"));
    ordreInversDelDorsal(*trial_);
    finish(1, "00:00:35:007");
    test::expectFiles("timetrial/expected/track", {{"event.txt", everyReport()}});
}

TEST_F(TrialReports, OnlyTheStartClocksCommandWritesItsFiles)
{
    makeRace(3);
    begin();
    everyReport();
    EXPECT_FALSE(platform::exists("C:\\cri.ENT"));

    writeStartClockFiles(*trial_, "C:");
    sql("UPDATE master SET orden=0 WHERE dorsal=3");
    writeStartClockFiles(*trial_, "C:");
    const auto riders = common::readStartOrder("C:\\cri.ENT").value();
    ASSERT_EQ(riders.size(), 2u);
    EXPECT_EQ(riders[1].dorsal, 1);
    EXPECT_EQ(riders[1].tempsSortida, "00:02:00");
    EXPECT_EQ(common::readStartHour("C:\\HORASORT.DAT"), (common::StartHour{at("10:00:00"), at("00:01:00")}));
    hour_.setHour(QTime(12, 0));
    const auto startClockAt = [&](const char* hour) {
        common::ClockStart{at(hour), at("00:00:00"), hour}.write(trial_->clockFile());
        writeStartClockFiles(*trial_, "C:");
    };
    startClockAt("10:12:07");
    EXPECT_EQ(common::readStartHour("C:\\HORASORT.DAT")->hour, at("10:12:07")) << "the race clock was started late";
    const auto sheet = platform::readLines(platform::joined(installation().folders().impresio, "salida-CRI.txt"));
    EXPECT_TRUE(sheet->filter("  10:12:07").isEmpty()) << "the first rider starts no longer";
    EXPECT_EQ(sheet->filter("  10:13:07").size(), 1);

    corregeixTemps(*trial_, *trial_->starting(2), at("00:05:30"), {});
    writeStartClockFiles(*trial_, "C:");
    EXPECT_EQ(common::readStartOrder("C:\\cri.ENT")->at(1).dorsal, 2) << "it calls one after the other";
    corregeixTemps(*trial_, *trial_->starting(2), {}, {});
    EXPECT_THROW(writeStartClockFiles(*trial_, "C:"), platform::Failure);

    // The start clock begins at zero, whatever the chronometer reads.
    desaDadesCRI(*trial_, {at("10:00:00"), at("00:01:00"), {}, 0, true, at("10:00:00")});
    recalculaTempsSortida(*trial_);
    writeStartClockFiles(*trial_, "C:");
    EXPECT_EQ(storedOf(1, "tempsSortida"), "10:01:00:000");
    EXPECT_EQ(common::readStartOrder("C:\\cri.ENT")->at(1).tempsSortida, "00:01:00");
    startClockAt("23:59:58"); // the chronometer is ahead of the computer
    EXPECT_EQ(common::readStartHour("C:\\HORASORT.DAT")->hour, at("09:59:58"));

    corregeixTemps(*trial_, *trial_->starting(1), at("09:59:30"), {});
    writeStartClockFiles(*trial_, "C:");
    EXPECT_EQ(common::readStartHour("C:\\HORASORT.DAT")->hour, at("09:59:28"));
    EXPECT_EQ(common::readStartOrder("C:\\cri.ENT")->at(0).tempsSortida, "00:00:00");
    EXPECT_EQ(common::readStartOrder("C:\\cri.ENT")->at(1).tempsSortida, "00:00:30");
}

}

}
