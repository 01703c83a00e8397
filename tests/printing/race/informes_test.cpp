#include "printing/race/informes.h"

#include "common/race/team_rule.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "printing/classification/classification_blocks.h"
#include "printing/classification/general_headings.h"
#include "printing/race/finished_race.h"
#include "printing/race/two_columns.h"
#include "racedata/ranking/ranking.h"
#include "support/reading/expected_files.h"

#include <QRegularExpression>

namespace printing {

using common::RaceCategory;
using common::RaceType;
using common::TeamRule;
using common::Title;

class Informes : public test::Office {
protected:
    const common::Folders& folders() const { return installation().folders(); }

    ClassifiedRace race(const test::Finish& finish = {}) const
    {
        const ClassifiedRace race = test::finishedRace(installation(), finish);
        platform::makeFolder(race.folder);
        return race;
    }

    /// The web pages of all races are made alike: one is enough to compare.
    static test::Files withoutPages(test::Files files)
    {
        std::erase_if(files, [](const auto& file) { return file.first.endsWith(".htm"); });
        return files;
    }

    QString print(const QString& name) const { return platform::joined(folders().impresio, name); }

    /// What the last run has written, by name.
    test::Files written() const
    {
        test::Files files;
        const QStringList items = *platform::readItems(platform::joined(folders().impresio, "informes.dat"));
        for (qsizetype at = 3; at < items.size(); at += 6)
            files[platform::nameOf(items[at])] = platform::linesIn(items[at]);
        return files;
    }
};

TEST_F(Informes, OfARoadRace)
{
    ClassifiedRace road = race({.riders = 12});
    test::addCategories(road);
    test::addTeams(road, 4);
    test::addPoints(road);
    platform::writeLines(platform::joined(road.folder, "Impracta.txt"), {"Sense incidències"});
    platform::writeLines(
        "C:\\Brunvel\\correos\\direcciones.txt", {"acta.txt", "https://example.org/l'escut.png?a=1&b=2"});
    EXPECT_EQ(escriureInformes({road}, folders()), QStringList());
    test::expectFiles("printing/expected/road", written());
}

TEST_F(Informes, OfAStageInBasque)
{
    ClassifiedRace stage = race({.riders = 9, .language = "euskera"});
    stage.record.tipusCompeticio = "VOLTES";
    stage.record.numEtapa = 3;
    stage.record.modeImpresioEquip = 2;
    stage.challenge.tipus = "tiempo";
    stage.riders[2].penalTemps = "00:00:20";
    stage.riders[3].penalTemps = "00:01:05";
    test::addTeams(stage, 4, 8);
    stage.secondTeams = stage.teams;
    test::addPoints(stage);
    EXPECT_EQ(escriureInformes({stage}, folders()), QStringList());
    test::expectFiles("printing/expected/stage", withoutPages(written()));
    EXPECT_TRUE(platform::exists("C:\\Clasificacion-Equipos-3.txt"));
}

TEST_F(Informes, OfEachKindOfRace)
{
    const struct {
        const char* name;
        RaceType type;
        RaceCategory category = RaceCategory::elitesSub23;
        common::Sport sport = common::Sport::cycling;
        int club = 0;
    } kinds[] = {
        {"points.txt", RaceType::sprintsPerPunts},
        {"seconds.txt", RaceType::sprintsPerTemps},
        {"elimination.txt", RaceType::eliminacio},
        {"time trial.txt", RaceType::contrarrellotgeIndividual, RaceCategory::elitesSub23, common::Sport::cycling, 1},
        {"downhill.txt", RaceType::contrarrellotgeIndividual, RaceCategory::descens},
        {"relay.txt", RaceType::teamRelay, RaceCategory::mountainBike},
        {"mountain run.txt", RaceType::linea, RaceCategory::atletisme, common::Sport::cycling, 2},
        {"triathlon.txt", RaceType::linea, RaceCategory::triatlo, common::Sport::triathlon},
    };
    test::Files files;
    for (const auto& [name, type, category, sport, club] : kinds) {
        ClassifiedRace race = this->race({type, category, 9});
        race.sport = sport;
        race.record.modeImpresioEquip = club;
        if (type == RaceType::teamRelay)
            test::shareBibs(race);
        if (sport == common::Sport::triathlon)
            for (racedata::Rider& rider : race.riders)
                rider.tempsTotals = "00:20:11-02:10:05-00:57:05-";
        const LotInformes lot = informesDe(race);
        for (const Report report :
            {Report::general, Report::uci, Report::premis, Report::actaCursa, Report::resum, Report::descensos})
            files[name] += lot.lines(report);
    }
    test::expectFiles("printing/expected/kinds", files);
}

TEST_F(Informes, WhoHasRiddenAHeatHasAPlaceAndNoTime)
{
    ClassifiedRace race = this->race({RaceType::contrarrellotgeGrups, RaceCategory::elitesSub23, 4});
    for (racedata::Rider& rider : race.riders) {
        rider.diferencia.clear();
        rider.Unitats.clear();
        if (rider.clasificacio <= 2)
            rider.tempsTotal = "00:00:00";
    }
    const LotInformes lot = informesDe(race);
    for (const QStringList& lines : {lot.lines(Report::general), lot.lines(Report::uci), lot.lines(Report::premis),
             lot.lines(Report::resum), llistatDosColumnes(race, race.riders, 4)}) {
        EXPECT_EQ(lines.filter("--:--:--").size(), 2) << lines.join(u'\n').toStdString();
        EXPECT_EQ(lines.filter(race.riders.back().tempsTotal).size(), 1);
    }
    EXPECT_EQ(lot.lines(Report::pagina).filter("&nbsp;a <").size(), 0) << "nobody is behind by a whole second";
}

TEST_F(Informes, OnlyWhoHasTheTimeOfTheFirstIsListedInIt)
{
    ClassifiedRace race = this->race({.riders = 4});
    test::addTeams(race, 3);
    const QStringList times = {"03:00:00", "03:00:00", "99:99:99", "99:99:99"};
    for (size_t i = 0; i < race.riders.size(); ++i) {
        race.riders[i].tempsTotal = times[qsizetype(i)];
        race.riders[i].voltes = 0;
    }
    test::rank(race.riders, race);
    for (size_t i = 0; i < race.teams.size(); ++i)
        race.teams[i].temps = times[qsizetype(i)];
    racedata::calculaDiferencies(
        race.teams, &racedata::Team::temps, &racedata::Team::diferencia, &racedata::Team::Unitats);

    const LotInformes lot = informesDe(race);
    const auto count = [&](Report report, const QString& text) { return lot.lines(report).filter(text).size(); };
    const QString sameTime = race.titles[Title::sameTime];
    EXPECT_EQ(count(Report::uci, sameTime), 2) << "a rider and a team";
    EXPECT_EQ(count(Report::resum, sameTime), 1) << "a rider";
    for (const Report report : {Report::uci, Report::resum, Report::premis})
        EXPECT_EQ(count(report, "--:--:--"), 3) << lot.lines(report).join(u'\n').toStdString();

    // Where points decide, the second can be faster than the first.
    ClassifiedRace byPoints = this->race({RaceType::sprintsPerPunts, RaceCategory::elitesSub23, 2});
    byPoints.riders[0].tempsTotal = "01:00:30";
    byPoints.riders[1].tempsTotal = "01:00:00";
    racedata::calculaDiferencies(byPoints.riders, byPoints.kind, {});
    for (const Report report : {Report::uci, Report::resum})
        EXPECT_EQ(informesDe(byPoints).lines(report).filter("01:00:00").size(), 1) << int(report);
}

TEST_F(Informes, ThePageOfAPointsRaceShowsWhatItsOrderComesFrom)
{
    ClassifiedRace race = this->race({RaceType::sprintsPerPunts, RaceCategory::escoles, 9});
    for (const bool isTimed : {true, false}) {
        if (!isTimed) {
            for (racedata::Rider& rider : race.riders)
                rider.tempsTotal.clear();
            racedata::calculaDiferencies(race.riders, race.kind, race.titles[common::Title::lapsBehind]);
        }
        const QStringList page = informesDe(race).lines(Report::pagina);
        EXPECT_EQ(page.filter("03:").size(), 0) << "times";
        EXPECT_EQ(page.filter("> 30</b>").size(), 1) << page.join(u'\n').toStdString();
        EXPECT_EQ(page.filter("24 (1 Vt.)</b>").size(), 1) << "of a lapped rider, who may have more than those before";
    }
}

TEST_F(Informes, ThePageShowsWhatTheTeamsAreRankedBy)
{
    const struct {
        TeamRule rule;
        RaceType type;
        Title title;
        const char* ofSecond;
    } cases[] = {
        {TeamRule::timesOfThree, RaceType::linea, Title::time, "10:22:03"},
        {TeamRule::timesOfThree, RaceType::eliminacio, Title::sumOfPlaces, "17,5"},
        {TeamRule::placesOfThree, RaceType::sprintsPerPunts, Title::sumOfPlaces, "17,5"},
        {TeamRule::schoolsCup, RaceType::linea, Title::points, "49,0"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.ofSecond);
        ClassifiedRace race = this->race({each.type});
        test::addTeams(race, 2, int(each.rule));
        const QString page = informesDe(race).lines(Report::pagina).join(u'\n');
        const QString teams = page.mid(page.indexOf("Equipos"));
        EXPECT_TRUE(teams.contains("&nbsp;" + race.titles[each.title] + "</td>")) << teams.toStdString();
        EXPECT_TRUE(teams.mid(teams.indexOf("Equip 2")).contains(QString("<b>%1</b>").arg(each.ofSecond)));
    }
}

TEST_F(Informes, WhatTheTeamsWinIsListedAndCountedWhicheverRuleRanksThem)
{
    const struct {
        TeamRule rule;
        bool isByTime;
        RaceCategory category = RaceCategory::elitesSub23;
        RaceType type = RaceType::linea;
    } cases[] = {{TeamRule::timesOfThree, true}, {TeamRule::groupsByPoints, false}, {TeamRule::groupsByTime, true},
        {TeamRule::timesOfThree, true, RaceCategory::descens}, {TeamRule::schoolsCup, false, RaceCategory::escoles},
        {TeamRule::placesOfThree, false, RaceCategory::elitesSub23, RaceType::sprintsPerPunts}};
    for (const auto& [rule, isByTime, category, type] : cases) {
        SCOPED_TRACE(std::to_string(int(rule)) + " " + std::to_string(int(category)));
        ClassifiedRace race = this->race({.type = type, .category = category, .riders = 4});
        const double ofRiders = informesDe(race).totalPremis;
        test::addTeams(race, 2, int(rule));
        const LotInformes lot = informesDe(race);
        EXPECT_EQ(lot.totalPremis, ofRiders + 2000);
        for (const Report report : {Report::premis, Report::llistatPremis, Report::acta})
            EXPECT_EQ(lot.lines(report).filter("2000,0 €").size(), 1) << lot.lines(report).join(u'\n').toStdString();
        EXPECT_EQ(lot.lines(Report::acta).filter("2000,0 €").join(u'\n').contains("10:22:03"), isByTime);
        race.paysTeams = false;
        EXPECT_EQ(informesDe(race).totalPremis, ofRiders) << "another race of the event pays them";
    }
}

TEST_F(Informes, TheOfficialReportHasASecondPageForOtherClassificationsAndATotalForPrizes)
{
    for (const bool hasPrizes : {false, true})
        for (const int teams : {0, 2}) {
            SCOPED_TRACE(testing::Message() << hasPrizes << ' ' << teams);
            ClassifiedRace race = this->race({.riders = 3});
            if (!hasPrizes)
                for (racedata::Rider& rider : race.riders)
                    rider.premiGeneral = 0;
            if (teams > 0)
                test::addTeams(race, teams);
            race.paysTeams = false;
            race.byPoints = {{racedata::Special::muntanya, {}}};
            const LotInformes lot = informesDe(race);
            const QStringList& acta = lot.lines(Report::acta);
            EXPECT_EQ(acta.contains("/"), teams > 0);
            EXPECT_EQ(acta.filter(race.titles[Title::otherClassifications]).size(), teams > 0);
            for (const Report report : {Report::acta, Report::premis})
                EXPECT_EQ(lot.lines(report).filter(race.titles[Title::totalPrizes]).size(), hasPrizes);
        }
}

TEST_F(Informes, TheOfficialReportHasNoSecondPageWhereTheTeamsAreNotListed)
{
    for (const test::Finish& finish :
        {test::Finish{.category = RaceCategory::escoles, .riders = 3}, {.type = RaceType::teamRelay, .riders = 3}}) {
        ClassifiedRace race = this->race(finish);
        test::addTeams(race, 2);
        race.paysTeams = false;
        EXPECT_FALSE(informesDe(race).lines(Report::acta).contains("/"));
    }
}

TEST_F(Informes, AllowancesOfRidersWithoutAPlaceAreListedAndCounted)
{
    ClassifiedRace race = this->race({.riders = 2});
    const double classified = informesDe(race).totalPremis;
    racedata::Rider& withdrawn = race.notClassified.emplace_back(race.riders.back());
    withdrawn.dorsal = 777;
    withdrawn.retirat = racedata::Status::withdrawn;
    withdrawn.premiDieta2 = 5;
    for (const int areShown : {0, 1}) {
        race.record.llistarRetirats = areShown;
        const LotInformes lot = informesDe(race);
        EXPECT_EQ(lot.totalPremis, classified + 5);
        const QStringList prizes = lot.lines(Report::premis).filter("777");
        ASSERT_EQ(prizes.size(), 1);
        EXPECT_TRUE(prizes[0].endsWith("5,0 €")) << prizes[0].toStdString();
    }
}

TEST_F(Informes, OfAMountainBikeEvent)
{
    const auto classified = [&](int number) {
        ClassifiedRace race = this->race({.category = RaceCategory::mountainBike, .riders = 8, .race = number});
        test::addCategories(race);
        if (number == 1)
            test::addCup(race);
        return race;
    };
    escriureInformes({classified(2), classified(1)}, folders());
    const test::Files all = written();
    test::expectFiles("printing/expected/event", withoutPages(all));

    // The second race again: the federation's lines of the first stay, its own are not doubled.
    ClassifiedRace second = classified(2);
    second.riders.resize(3);
    escriureInformes({second}, folders());
    const test::Files after = written();
    EXPECT_EQ(after.at("Clasificacion_General_TORV.txt").size(), all.at("Clasificacion_General_TORV.txt").size() - 3);
    EXPECT_EQ(after.at("Clasificacion-General1.txt"), all.at("Clasificacion-General1.txt"));
    EXPECT_FALSE(platform::exists(print("22-Clasificacio-UCI-Juniors.txt"))) << "of race 1 only";
    for (racedata::Rider& rider : second.riders)
        rider.competicion = "P";
    escriureInformes({second}, folders());
    EXPECT_EQ(written().at("Clasificacion_General_TORV.txt"), all.at("Clasificacion_General_TORV.txt").mid(0, 6));
}

TEST_F(Informes, ThePressReadsOfAllRacesOfAnEvent)
{
    const auto classified = [&](int number) {
        ClassifiedRace race = this->race({.category = RaceCategory::escoles, .riders = 2 + number, .race = number});
        race.record.titolCursa = QString(66, u'T'); // as long as it can be
        return race;
    };
    const auto expectAll = [&] {
        const QStringList races = written().at("Resum-Etapa.txt").filter(" Cursa ");
        ASSERT_EQ(races.size(), 3);
        for (int i = 0; i < 3; ++i)
            EXPECT_TRUE(races[i].contains(QString(" Cursa %1 ").arg(i + 1))) << races[i].toStdString();
    };
    escriureInformes({classified(2), classified(3), classified(1)}, folders());
    expectAll();
    escriureInformes({classified(3)}, folders());
    expectAll();

    ClassifiedRace relay
        = race({.type = RaceType::teamRelay, .category = RaceCategory::mountainBike, .riders = 8, .race = 2});
    test::shareBibs(relay);
    const QStringList summary = informesDe(relay).lines(Report::resum);
    EXPECT_EQ(summary.filter(relay.riders.front().publicitat).size(), 1) << "no categories tell of its teams";
}

TEST_F(Informes, TwoRunsGiveTheSameBytes)
{
    ClassifiedRace road = race();
    test::addCategories(road);
    escriureInformes({road}, folders());
    const test::Files first = written();
    escriureInformes({road}, folders());
    EXPECT_EQ(written(), first);
}

TEST_F(Informes, AFailureLeavesTheFormerOnes)
{
    escriureInformes({race({.riders = 8})}, folders());
    const test::Files before = written();
    platform::makeFolder(print(".Podiums.txt.old\\in use"));
    EXPECT_THROW(escriureInformes({race({.riders = 20})}, folders()), platform::Failure);
    EXPECT_EQ(written(), before);
}

TEST_F(Informes, WhatAnotherRaceLeftIsRemoved)
{
    ClassifiedRace first = race({RaceType::linea, RaceCategory::descens});
    escriureInformes({first}, folders());
    ASSERT_TRUE(WrittenReports::read(folders()).has(first.folder, first.race, print("descensos.txt")));

    ClassifiedRace second = race();
    second.folder += " 2";
    platform::makeFolder(second.folder);
    escriureInformes({second}, folders());
    const auto reports = WrittenReports::read(folders());
    EXPECT_FALSE(reports.has(first.folder, first.race, print("Clasificacion-General.txt")));
    EXPECT_TRUE(reports.has(second.folder, second.race, print("Clasificacion-General.txt")));
    EXPECT_FALSE(platform::exists(print("Descensos.txt")));
    EXPECT_TRUE(platform::exists(platform::joined(first.folder, "00Primers.txt"))) << "its series reads it";

    ClassifiedRace other = second;
    second.race = 1;
    other.race = 2;
    escriureInformes({other, second}, folders());
    EXPECT_TRUE(WrittenReports::read(folders()).has(second.folder, second.race, print("Clasificacion-General.txt")));
    EXPECT_FALSE(WrittenReports::read(folders()).has(other.folder, other.race, print("Clasificacion-General.txt")));
}

TEST_F(Informes, AnEventThatIsSplitOrJoinedAgainLeavesNothingOfWhatItWas)
{
    ClassifiedRace whole = race();
    escriureInformes({whole}, folders());
    const test::Files before = written();

    ClassifiedRace first = whole, second = whole, third = whole;
    first.race = 1;
    second.race = 2;
    third.race = 3;
    escriureInformes({first, second, third}, folders());
    escriureInformes({first, second}, folders());
    const char* federation = "Clasificacion_General_TORV.txt";
    EXPECT_EQ(written().at(federation), before.at(federation) + before.at(federation));
    EXPECT_FALSE(platform::exists(print("Clasificacion-General3.txt")));
    EXPECT_FALSE(platform::exists(print("Clasificacion-General0.txt")));
    EXPECT_EQ(platform::readLines(webPage(2, folders()))->filter("ssica dels Ports - Cursa 2").size(), 2)
        << "in its title and its heading";

    escriureInformes({whole}, folders());
    EXPECT_EQ(written(), before);
}

TEST_F(Informes, WhicheverRaceIsLookedAtASeriesReadsTheFirst)
{
    ClassifiedRace first = race(), second = race();
    test::addTeams(first, 3);
    test::addTeams(second, 2);
    first.race = 1;
    second.race = 2;
    second.riders.resize(1);
    const auto read = [&](Report report) { return platform::readLines(fileOf(report, first, folders()).path); };
    for (const auto& races : {std::vector{first, second}, {second, first}}) {
        escriureInformes(races, folders());
        for (const Report report : {Report::primers, Report::puntsEquips})
            EXPECT_EQ(read(report), informesDe(first).lines(report)) << int(report);
    }
}

TEST_F(Informes, AHundredTeamsStandInTheirColumns)
{
    ClassifiedRace road = race();
    test::addTeams(road, 100);
    const QStringList lines = informesDe(road).lines(Report::equips);
    ASSERT_EQ(lines.size(), 103);
    for (const QString& line : lines.mid(2, 100)) {
        EXPECT_EQ(line[37], u' ') << line.toStdString();
        EXPECT_EQ(line.mid(38, 8).count(u':'), 2) << line.toStdString();
        EXPECT_EQ(line.size(), 58) << line.toStdString();
    }
}

TEST_F(Informes, OfTheListOnScreen)
{
    ClassifiedRace road = race({.riders = 9});
    road.record.modeImpresioEquip = 1;
    const Classification shown = {"", road.riders, {}, 0, {}};
    test::expectFiles("printing/expected/screen",
        {{"short.txt", informeCategoria(road, shown, {.km = 120.5})},
            {"with licences.txt", informeCategoria(road, shown, {.km = 0, .withLicences = true})}});
    EXPECT_EQ(informeCategoria(road, {}, {}), QStringList()) << "nothing to list";

    Classification veterans = shown;
    veterans.categories = common::CategorySet({"M40"});
    EXPECT_TRUE(informeCategoria(road, shown, {.withLicences = true}).join(u'\n').contains(" DNF"));
    EXPECT_FALSE(informeCategoria(road, veterans, {.withLicences = true}).join(u'\n').contains(" DNF"))
        << "withdrawn riders of other categories";
}

TEST_F(Informes, ARunWithoutResultsLeavesNoFormerFileAlsoAfterThePrintFolderWasEmptied)
{
    ClassifiedRace road = race();
    test::addTeams(road, 2);
    escriureInformes({road}, folders());
    platform::removeFile(print("informes.dat"));
    road.riders.clear();
    ClassifiedRace other = race();
    other.race = 1;
    escriureInformes({other}, folders());
    EXPECT_FALSE(platform::exists(webPage(0, folders()))) << "it would be uploaded as this event's";
    EXPECT_TRUE(platform::exists(webPage(1, folders())));
    platform::removeFile(print("informes.dat"));
    escriureInformes({road}, folders());
    for (const Report report : {Report::primers, Report::puntsEquips, Report::pagina})
        EXPECT_FALSE(platform::exists(fileOf(report, road, folders()).path)) << int(report);
}

TEST_F(Informes, TheTeamFileOfAFormerTitleOrDateGoesButNotThatOfAnotherRace)
{
    ClassifiedRace road = race();
    road.record.tipusCompeticio = "CHALLENGE";
    road.record.dataCursa = "19/04/26";
    road.record.titolCursa = "Ports";
    test::addTeams(road, 2);
    const QString series = platform::folderOf(road.folder);
    platform::makeFolder(platform::joined(series, "26-04-19 Tarda"));
    for (const char* name : {"04-19-26_Tarda", "04-19-26_Potrs", "04-12-26_Ports", "05-03-26_Pla"})
        platform::writeLines(platform::joined(series, QString("Equips_%1.txt").arg(name)), {"1,A,A,09:00:00,010"});
    escriureInformes({road}, folders());
    EXPECT_EQ(platform::fileNames(series, "Equips_*"),
        QStringList({"Equips_04-19-26_Ports.txt", "Equips_04-19-26_Tarda.txt", "Equips_05-03-26_Pla.txt"}));

    road.record.dataCursa = "25/10/26";
    road.record.titolCursa = "Tardor";
    escriureInformes({road}, folders());
    EXPECT_EQ(platform::fileNames(series, "Equips_*"),
        QStringList({"Equips_04-19-26_Tarda.txt", "Equips_05-03-26_Pla.txt", "Equips_10-25-26_Tardor.txt"}));
}

TEST_F(Informes, HeadAndFootOfTheOfficialReportCountTheSameRiders)
{
    ClassifiedRace road = race();
    road.riders.front().codiUCI = "DIA";
    const QStringList lines = informesDe(road).lines(Report::acta);
    const auto count = [&](Title title) {
        return lines.filter(u' ' + road.titles[title])
            .value(0)
            .section(u':', 1)
            .simplified()
            .section(u' ', 0, 0)
            .toInt();
    };
    EXPECT_LT(count(Title::ridersClassified), road.record.classificats);
    EXPECT_EQ(count(Title::finishers), count(Title::ridersClassified));
}

TEST_F(Informes, TheOfficialReportHasTheDistanceThatWasEntered)
{
    ClassifiedRace road = race();
    for (const float km : {18.4f, 142.4f, 199.9f}) {
        road.record.grupOfRace(road.race).km = km;
        EXPECT_TRUE(officialCounts(road, Counted::all).join(u' ').contains(QString::number(km).replace(u'.', u',')));
    }
}

TEST_F(Informes, PagesListsAndFilesShowTheTimeThatGaveThePlace)
{
    ClassifiedRace road = race();
    road.riders.front().temps = "09:09:09";
    test::addCategories(road);
    const LotInformes lot = informesDe(road);
    for (const Report report : {Report::pagina, Report::dosColumnes, Report::federacioGeneral,
             Report::federacioCategories, Report::formatUci}) {
        EXPECT_FALSE(lot.lines(report).filter(road.riders.front().tempsTotal).isEmpty()) << int(report);
        EXPECT_TRUE(lot.lines(report).filter("09:09:09").isEmpty()) << int(report);
    }
}

TEST_F(Informes, TheFederationRanksOnlyWhoCameInTime)
{
    ClassifiedRace road = race({.riders = 3});
    road.riders.back().retirat = racedata::Status::outsideLimit;
    for (racedata::Rider& rider : road.riders)
        rider.categoria = "ELITE";
    test::addCategories(road);
    const LotInformes lot = informesDe(road);
    for (const Report report : {Report::federacioGeneral, Report::federacioCategories})
        EXPECT_EQ(lot.lines(report).size(), 2) << int(report);
}

TEST_F(Informes, WhoHasLostLapsHasNoTimeThatBeatsThoseBeforeHim)
{
    ClassifiedRace race = this->race({.category = RaceCategory::mountainBike, .riders = 3});
    racedata::Rider& lapped = race.riders.back();
    ASSERT_EQ(lapped.voltes, 1);
    lapped.tempsTotal = "00:49:10";
    for (racedata::Rider& rider : race.riders)
        rider.categoria = "ELITE";
    test::addCategories(race);
    test::addPoints(race);
    const LotInformes lot = informesDe(race);
    for (const Report report : {Report::acta, Report::actaCursa, Report::resum, Report::dosColumnes}) {
        EXPECT_FALSE(lot.lines(report).filter("1 Vt.").isEmpty()) << int(report);
        EXPECT_EQ(lot.lines(report).filter("00:49:10"), QStringList()) << int(report);
    }
}

TEST_F(Informes, BesideLostLapsFilesHaveTheTimeThatWasRidden)
{
    ClassifiedRace road = race({.riders = 3});
    racedata::Rider& lapped = road.riders.back();
    ASSERT_EQ(lapped.voltes, 1);
    lapped.temps = "00:49:10";
    lapped.tempsTotal = "01:01:28";
    lapped.IRM = "DNS"; // he had been missed at the start
    for (racedata::Rider& rider : road.riders)
        rider.categoria = "ELITE";
    road.riders.front().temps = "00:59:59";
    road.riders.front().tempsTotal = "01:00:19";
    for (const bool isStoppedEarly : {false, true}) {
        SCOPED_TRACE(isStoppedEarly);
        if (isStoppedEarly)
            for (racedata::Rider& rider : road.riders)
                ++rider.voltes;
        road.byCategory.clear();
        test::addCategories(road);
        const LotInformes lot = informesDe(road);
        for (const Report report : {Report::federacioGeneral, Report::federacioCategories}) {
            EXPECT_EQ(lot.lines(report).filter(",1,0,01:00:19,").size(), 1) << int(report);
            EXPECT_EQ(lot.lines(report).filter(",3,1,00:49:10,").size(), 1) << int(report);
        }
        EXPECT_EQ(lot.lines(Report::formatUci).filter(",00:49:10,LAP,").size(), 1);
    }
}

TEST_F(Informes, ATimeTrialDecidedWithinASecondShowsItEverywhere)
{
    ClassifiedRace race = this->race({RaceType::contrarrellotgeIndividual, RaceCategory::elitesSub23, 3});
    for (racedata::Rider& rider : race.riders) {
        rider.tempsTotal = "01:04:09";
        rider.voltes = 0;
    }
    race.riders[0].centesimesTotals = 0;
    race.riders[1].centesimesTotals = 990;
    race.riders[2].tempsTotal = QString::fromUtf16(common::noTime);
    racedata::calculaDiferencies(race.riders, race.kind, {});
    const LotInformes lot = informesDe(race);
    for (const Report report : {Report::general, Report::uci, Report::acta, Report::resum, Report::premis,
             Report::dosColumnes, Report::pagina}) {
        EXPECT_EQ(lot.lines(report).filter("01:04:09-99").size(), 1) << int(report);
        EXPECT_EQ(lot.lines(report).filter(QRegularExpression("m\\.?t\\.|--:--:---\\d")), QStringList()) << int(report);
    }
}

TEST_F(Informes, ARelayIsThatOfAllItsRiders)
{
    ClassifiedRace race = this->race({RaceType::teamRelay, RaceCategory::mountainBike, 1});
    race.riders[0].cognom1 = "Roca";
    race.riders[0].nom = "Marc";
    race.riders[0].ClasCat = 1;
    test::shareBibs(race);
    const LotInformes lot = informesDe(race);
    EXPECT_EQ(lot.lines(Report::pagina).filter("(Rocaa,M) (Rocab,M) (Rocac,M) (Rocad,M)").size(), 1);
    EXPECT_EQ(lot.lines(Report::acta).filter(QRegularExpression("lasificad[ao]s +: +4\\b")).size(), 2)
        << "in the head and below the list";
    const QStringList results = lot.lines(Report::formatUci);
    ASSERT_EQ(results.size(), 4);
    EXPECT_TRUE(results[3].contains(",Rocad,Marc,"));
    for (const QString& line : results)
        EXPECT_TRUE(line.endsWith(race.riders[0].tempsTotal + ",,1")) << line.toStdString();
}

TEST_F(Informes, ABibOfFourDigitsStandsApartFromTheMarkOfTheLimit)
{
    ClassifiedRace race = this->race();
    race.riders.back().dorsal = 9797;
    race.riders.back().retirat = racedata::Status::outsideLimit;
    for (const QString tie : {"", "*"}) {
        race.riders.back().exequo = tie;
        const LotInformes lot = informesDe(race);
        for (const Report report : {Report::general, Report::uci, Report::acta})
            EXPECT_EQ(lot.lines(report).filter(" FC 9797 ").size(), 1) << int(report);
        EXPECT_EQ(lot.lines(Report::resum).filter(" F 9797 ").size(), 1);
    }
}

TEST_F(Informes, WhoSharesTheLastStepStandsOnThePodium)
{
    ClassifiedRace race = this->race({.riders = 6});
    for (size_t i : {2, 3, 4}) {
        race.riders[i].clasificacio = 3;
        race.riders[i].exequo = "*";
    }
    race.byCategory = {{.title = "CADETS", .riders = race.riders}};
    const QStringList podiums = informesDe(race).lines(Report::podiums);
    for (size_t i = 0; i < race.riders.size(); ++i)
        EXPECT_EQ(podiums.filter(race.riders[i].cognom1).size(), i < 5 ? 2 : 0) << i;
}

}
