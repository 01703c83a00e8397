#include "challenge/reports/report_run.h"
#include "challenge/reports/reports_fixture.h"
#include "challenge/standings/stored_standings.h"
#include "challenge/standings_desk.h"
#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "support/reading/expected_files.h"
#include "support/series/small_series.h"

namespace challenge {

using platform::joined;

class Reports : public ReportsFixture {
protected:
    /// Every report of the menus, the sheets of the leaders, the exports.
    test::Files allOf(const test::Season& season, int lastRace)
    {
        const auto race = season.race(lastRace);
        const StandingsDesk desk(*race);
        test::Files files;
        const auto add = [&](const printing::Listing& listing) {
            if (!listing.lines.isEmpty())
                files[platform::nameOf(listing.file)] = listing.lines;
        };
        for (const ReportEntry& entry : reportEntries())
            if (entry.isOffered(desk.paper()) && (entry.index == 1 || entry.index > 4))
                add(desk.report(entry));
        add(desk.riderSheet(desk.view().riders[1]));
        add(desk.teamSheet(desk.standings().teams.front()));
        using enum StandingsDesk::Export;
        for (const auto what : {allFields, startOrder, uciResults, identities}) {
            const QString file = desk.exported(what).source;
            files[platform::nameOf(file)] = *platform::readLines(file);
        }
        return files;
    }
};

TEST_F(Reports, OfAStageRace)
{
    test::expectFiles("challenge/expected/stages", allOf(test::smallStageRace(installation()), 2));
}

TEST_F(Reports, OfACup)
{
    test::expectFiles("challenge/expected/cup", allOf(test::smallCup(installation()), 3));
}

TEST_F(Reports, OfTwoCoursesWithClubsAndASecondTeamClassification)
{
    const test::Season cup = test::smallCup(installation());
    Standings standings = readStandings(cup.series());
    standings.settings.perGeneral = "no";
    standings.settings.perGrups = standings.settings.perCategories = "si";
    standings.settings.nombreClasEquips = 2;
    standings.teams2 = {standings.teams.back()};
    for (RiderStanding& rider : standings.riders) {
        rider.numCursa = rider.results.back().numCursa = rider.dorsal > 3 ? 2 : 1;
        rider.puntsCat = 10 * rider.dorsal;
        rider.UltimaclasCat = rider.dorsal;
    }
    StandingsPaper paper = StandingsPaper::read(cup.series(), standings);
    paper.divided.record.categoriesRepetides = "S";
    paper.record.modeImpresioEquip = 1;
    const auto lot = classificaGeneral(paper);
    test::Files files;
    for (const Report report : {Report::general, Report::ties, Report::secondTeams})
        files[fileOf(report)] = lot[report];
    test::expectFiles("challenge/expected/courses", files);
}

TEST_F(Reports, CategoriesWithoutRidersAreNotListed)
{
    const test::Season cup = test::smallCup(installation());
    platform::writeLines(
        joined(cup.folder(), files::categorySelection), {"JUNIORS", "('JUNIO')", "ELITS", "('ELITE')"});
    const auto lot = reportsAfter(cup, [](Standings& standings) { standings.settings.perCategories = "si"; });
    for (const Report report : {Report::general, Report::summary}) {
        EXPECT_TRUE(lot[report].filter("JUNIORS").isEmpty());
        EXPECT_FALSE(lot[report].filter("ELITS").isEmpty());
    }
}

TEST_F(Reports, NobodyStandsOnThePodiumOfACupWithoutPoints)
{
    const auto lot = reportsAfter(test::smallCup(installation()), [](Standings& standings) {
        for (RiderStanding& rider : standings.riders)
            rider.punts = rider.dorsal == 1 ? 20 : 0;
    });
    const QStringList riders = lot[Report::podiums].filter(" Taller ");
    EXPECT_FALSE(riders.isEmpty());
    EXPECT_EQ(riders, riders.filter("Vidal,Oriol"));
}

TEST_F(Reports, OfMarkedRidersWithAbbreviatedClubs)
{
    const test::Season season = test::smallStageRace(installation());
    season.race(2)->changeRecord([](common::RegistreCursa& record) { record.modeImpresioEquip = 2; });
    const auto lot = reportsAfter(season, [](Standings& standings) {
        standings.settings.marcaPrimer1 = standings.settings.marcaPrimer2 = "S";
        standings.settings.nomPrimer1 = "*Joves";
        standings.settings.nomPrimer2 = "*Locals"; // nobody is marked
        standings.settings.maillotPrimer1 = "4Blanc";
        standings.settings.maxMaillots = 4;
        for (RiderStanding& rider : standings.riders) {
            rider.abrClub = "ABC";
            rider.clas1 = rider.dorsal == 2 || rider.dorsal >= 5 ? "*" : "";
            rider.premiClas1 = rider.dorsal == 5 ? 40 : 0;
        }
    });
    const QStringList& lines = lot[Report::general];
    const QStringList marked = lines.mid(lines.indexOf(" Classificació : Joves Blanc") + 4, 3);
    EXPECT_EQ(marked,
        (QStringList{"    1.-    2  Roca,Marc              SUB23  ABC-Taller Riudecols           06:59:55-000",
            "    2.-    5  Serra,Àlex             SUB23  ABC-Taller Serrallonga         08:10:02-456 a 1:10:07", ""}));
    EXPECT_EQ(lot.jerseys.lines(4).value(3).simplified(), "Joves Blanc 5 Serra,Àlex");
    for (const Report report : {Report::general, Report::official, Report::prizes})
        EXPECT_EQ(lot[report].filter("Locals"), QStringList());
    for (const Report report : {Report::prizes, Report::official}) {
        const QStringList& paid = lot[report];
        EXPECT_EQ(paid.value(paid.indexOf(" Classificació : Joves Blanc") + 3).simplified(),
            "2 5 Serra,Àlex SUB23 Taller Serrallonga 08:10:02 40,0 €");
    }
    EXPECT_EQ(lot.totalPremis, 40);
}

TEST_F(Reports, NameSpecialsAndCoursesInTheLanguageOfThePaper)
{
    const test::Season tour = test::smallStageRace(installation());
    Standings standings = readStandings(tour.series());
    for (RiderStanding& rider : standings.riders)
        rider.numCursa = rider.dorsal % 2 + 1;
    StandingsPaper paper = StandingsPaper::read(tour.series(), standings);
    paper.divided.record.categoriesRepetides = "S";
    paper.selections.categories = {{"Joves", common::CategorySet({"SUB23", "SUB21", "ELITE"})}};
    paper.language = platform::Language::spanish;
    const QString report = (classificaGeneral(paper)[Report::general] + prizesByTeam(paper, tour.series())).join(u' ');
    for (const char* word : {"Regularidad", "Montaña", "Joves - CARRERA CORTA", "Total premios repartidos"})
        EXPECT_TRUE(report.contains(word)) << word;
    for (const char* word : {"Regularitat", "Muntanya", "CURSA CURTA", "Total premis repartits"})
        EXPECT_FALSE(report.contains(word)) << word;
}

TEST_F(Reports, WhatATeamHasWonInTheStagesIsPaidWithThatOfTheTour)
{
    const test::Season tour = test::smallStageRace(installation());
    Standings standings = readStandings(tour.series());
    standings.teams.front().premiClub = 100;
    const QString club = standings.teams.front().club;
    for (const int stage : {1, 2})
        tour.race(stage)->store(common::Change::places, [&](platform::Transaction& transaction) {
            transaction.run("UPDATE equips SET premiClub=30 WHERE club=?", {club});
        });
    const QStringList lines = prizesByTeam(StandingsPaper::read(tour.series(), standings), tour.series());
    EXPECT_EQ(lines.filter(club + " / ").value(0).section("-----", 1).simplified(), "160,0 € + 0,0 €");
}

TEST_F(Reports, TheLeaderKeepsHisJerseyWhateverRankTheOthersHave)
{
    const auto lot = reportsAfter(test::smallStageRace(installation()), [](Standings& standings) {
        standings.settings.maillotMuntanya = "1Maillot de punts";
        standings.settings.maillotRegularitat = "1Maillot verd";
    });
    QStringList wearers;
    for (const QString& line : lot.jerseys.lines(1).mid(0, 3))
        wearers << line.mid(27).simplified();
    wearers.sort();
    EXPECT_EQ(wearers,
        (QStringList{"Maillot de punts 1 Vidal,Oriol", "Maillot groc 2 Roca,Marc", "Maillot verd 3 Güell,Pau"}));
}

TEST_F(Reports, GiveTheJerseyByCategoryToTheFirstOfItsWholeGroup)
{
    const test::Season season = test::smallStageRace(installation());
    const struct {
        const char* categories;
        int senseSub21; ///< riders under 21 count as under 23
    } cases[] = {{"('SUB23',)", 1}, {"('SUB23','SUB21',)", 0}};
    for (const auto& each : cases) {
        SCOPED_TRACE(each.categories);
        platform::writeLines(joined(season.folder(), files::categorySelection), {"SUB-23", each.categories});
        season.race(2)->changeRecord([&](common::RegistreCursa& record) { record.senseSub21 = each.senseSub21; });
        const auto lot = reportsAfter(season, [](Standings& standings) {
            standings.settings.marcaCategoria = "S";
            standings.settings.maillotCategoria = "2Blanc";
            standings.settings.marcaMuntanya.clear();
        });
        EXPECT_EQ(lot.jerseys.lines(2).value(1).simplified(), "SUB-23 Blanc 3 Güell,Pau");
        EXPECT_EQ(lot[Report::general].filter(": SUB-23").size(), 1);
    }
}

TEST_F(Reports, CutNoFigure)
{
    const auto lot = reportsAfter(test::smallStageRace(installation()), [](Standings& standings) {
        for (RiderStanding& rider : standings.riders)
            rider.tempsTotal = rider.dorsal == 2 ? "85:10:00" : "101:20:05";
        standings.riders[1].premiGeneral = 1500;
        standings.riders[1].puntsReg = 12345;
        standings.teams[0].tempsTotal = "255:30:00";
        standings.teams[1].tempsTotal = "361:00:09";
        standings.races[0].km = 1100;
    });
    EXPECT_EQ(lineWith(lot[Report::general], "Vidal,Oriol"),
        "2.- 1 Vidal,Oriol ELITE Taller Vallverd 101:20:05-000 a16:10:05");
    EXPECT_EQ(
        lineWith(lot[Report::prizes], "Roca,Marc"), "1.- 2 Roca,Marc SUB23 Taller Riudecols 85:10:00-000 1500,0 €");
    EXPECT_EQ(lineWith(lot[Report::teams], "Riudecols"), "2.- Taller Riudecols 361:00:09 a 105:30:09");
    EXPECT_NE(lineWith(lot[Report::specials], " 12345 "), "");
    EXPECT_NE(lineWith(lot[Report::official], " 1242,5 "), "");
}

TEST_F(Reports, ShowNoGapBetweenTimesOfMoreAndOfFewerRiders)
{
    const auto lot = reportsAfter(test::smallStageRace(installation()), [](Standings& standings) {
        standings.teams[0].numeroClas = 6, standings.teams[0].tempsTotal = "12:00:00";
        standings.teams[1].numeroClas = 5, standings.teams[1].tempsTotal = "10:30:00";
    });
    EXPECT_EQ(lineWith(lot[Report::teams], "Riudecols"), "2.- Taller Riudecols 10:30:00");
}

TEST_F(Reports, OfficiallyNameEverybodyWhoHasWonAPrize)
{
    const struct {
        int paid;
        int listed;
    } cases[] = {{3, 6}, {8, 8}};
    for (const auto& each : cases) {
        SCOPED_TRACE(each.paid);
        const auto lot = reportsAfter(test::smallStageRace(installation()), [&](Standings& standings) {
            standings.riders.assign(10, RiderStanding(standings.riders.front()));
            for (int place = 1; RiderStanding & rider : standings.riders) {
                rider.dorsal = 100 + place;
                rider.puntsMunt = 50 - place;
                rider.premiMuntaya = place <= each.paid ? 10 : 0;
                ++place;
            }
        });
        const QStringList& official = lot[Report::official];
        const QStringList mountain = official.mid(official.indexOf(" Classificació : Muntanya Maillot de punts"));
        EXPECT_EQ(mountain.mid(0, mountain.indexOf("")).filter(" Pts ").size(), each.listed);
    }
}

TEST_F(Reports, WithoutAGeneralListEveryEntryOfficiallyAndCountAPrizeOnce)
{
    const test::Season cup = test::smallCup(installation());
    platform::writeLines(joined(cup.folder(), files::groupSelection), {"TOTS", "('ELITE','SUB23','SUB21',)"});
    const auto lot = reportsAfter(cup, [](Standings& standings) {
        standings.settings.perGeneral = "no";
        standings.settings.perGrups = standings.settings.perCategories = "si";
        standings.riders[0].premiCategoria = 40;
        standings.riders[0].puntsCat = 1250;
    });
    EXPECT_EQ(lot[Report::official].filter("Vidal,Oriol").size(), 2);
    EXPECT_EQ(lot[Report::official].count("/"), 1);
    EXPECT_EQ(lot.totalPremis, 40);
    EXPECT_NE(lineWith(lot[Report::general], " 1250 - "), "");
}

TEST_F(Reports, TheOfficialOneEndsBeforeAPageWithoutAList)
{
    const auto lot
        = reportsAfter(test::smallCup(installation()), [](Standings& standings) { standings.teams.clear(); });
    EXPECT_FALSE(lot[Report::official].contains("/"));
}

TEST_F(Reports, CountTheAllowancesOfTheTeamsAmongThePrizes)
{
    const test::Season cup = test::smallCup(installation());
    platform::writeLines(joined(cup.folder(), "dietasEquips.prm"), {"300", "60", "100", "40", "50"});
    test::compute(cup);
    const auto lot = reportsAfter(cup, [](Standings&) {});
    EXPECT_EQ(lot[Report::prizes].filter("0,0 € - 150,0 €").size(), 2);
    EXPECT_EQ(lot.totalPremis, 300);
}

TEST_F(Reports, PayTheAllowancesOfTheRidersToThoseWhoHaveLeftToo)
{
    test::Season tour(installation(), test::Season::Kind::stages);
    tour.addRace(
        {test::timed(1, 1, "01:00:00"), test::timed(2, 2, "01:00:01"), test::unplaced(3, racedata::Status::withdrawn)});
    platform::writeLines(joined(tour.folder(), files::allowances), {" 1 ", " 30 ", " 9 ", " 12.5 "});
    test::compute(tour);

    const auto lot = reportsAfter(tour, [](Standings&) {});
    EXPECT_EQ(
        lineWith(lot[Report::prizes], "Vidal,Oriol"), "1.- 1 Vidal,Oriol ELITE Taller Vallverd 01:00:00-000 42,5 €");
    EXPECT_EQ(lineWith(lot[Report::prizes], "Güell,Pau"), "- 3 Güell,Pau SUB21 Taller Martí 12,5 €");
    EXPECT_EQ(lot.totalPremis, 30 + 3 * 12.5);

    const StandingsDesk desk(*tour.race(1));
    const auto byTeam = std::ranges::find(reportEntries(), ReportEntry::Source::prizesByTeam, &ReportEntry::source);
    const QStringList lines = desk.report(*byTeam).lines;
    EXPECT_TRUE(lineWith(lines, "Vidal,Oriol").endsWith("30,0 12,5"));
    EXPECT_TRUE(lineWith(lines, "Güell,Pau").endsWith("---- 12,5"));
}

TEST_F(Reports, HandOnTheJerseysOfThoseWhoWearABetterOne)
{
    const test::Season season = test::smallStageRace(installation());
    platform::writeLines(joined(season.folder(), "02Primers.txt"),
        {"1,2,40000002,Roca,Marc,SUB23,Taller,04:00:00", "2,5,40000005,\"Serra, de\",Àlex,SUB23,Taller,04:00:02"});
    const auto reports = [&](const QString& jerseyOfWinner) {
        return reportsAfter(season, [&](Standings& standings) {
            auto& settings = standings.settings;
            settings.marcaCategoria = settings.marcaGuanyador = "S";
            settings.maillotCategoria = "5Blanc";
            settings.maillotGuanyador = jerseyOfWinner;
        });
    };
    const auto wearers = [](const LotInformesChallenge& lot) {
        QStringList names;
        for (const QString& line : lot.jerseys.lines(5).mid(0, 5))
            names << line.mid(27).simplified();
        return names;
    };
    const auto lot = reports("0Blau"); // without an order it comes behind the others
    EXPECT_EQ(wearers(lot),
        (QStringList{"Maillot groc 2 Roca,Marc", "Maillot de punts 1 Vidal,Oriol", "Maillot verd 3 Güell,Pau",
            "Blanc 4 Muñoz,Iván", "Blau 5 Serra, de,Àlex"}));
    EXPECT_EQ(lot[Report::general].filter(": ELITES").size(), 1);

    platform::writeLines(joined(season.folder(), "02Primers.txt"), {"1,4,40000004,Muñoz,Iván,ELITE,Taller,04:00:00"});
    EXPECT_EQ(wearers(reports("4Blau")).filter("Muñoz"), QStringList("Blau 4 Muñoz,Iván")) << "no second one";
    const auto afterHeLeft = reportsAfter(season, [](Standings& standings) {
        standings.settings.marcaGuanyador = "S";
        standings.settings.maillotGuanyador = "4Blau";
        std::ranges::find(standings.riders, 4, &RiderStanding::dorsal)->retirat = racedata::Status::withdrawn;
    });
    EXPECT_EQ(wearers(afterHeLeft).filter("Blau"), QStringList());
}

}
