#include "challenge/reports/report_run.h"
#include "challenge/sheets/season_reports.h"
#include "challenge/sheets/team_sheets.h"
#include "challenge/standings/places.h"
#include "challenge/standings/series_update.h"
#include "challenge/standings/stored_standings.h"
#include "challenge/standings_desk.h"
#include "challenge/start_orders/start_orders.h"
#include "challenge/texts.h"
#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "results/texts.h"
#include "setup/scales/prize_list.h"
#include "setup/scales/scale.h"
#include "support/office.h"
#include "support/reading/expected_files.h"
#include "support/series/small_series.h"

#include <utility>

namespace challenge {

using platform::joined;

class Reports : public test::Office {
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

    /// Of standings that `change` has altered.
    LotInformesChallenge reportsAfter(const test::Season& season, const std::function<void(Standings&)>& change)
    {
        Standings standings = readStandings(season.series());
        change(standings);
        const StandingsPaper paper = StandingsPaper::read(season.series(), standings);
        rankStandings(standings, {.record = paper.record, .kind = paper.kind});
        return classificaGeneral(paper);
    }

    /// One cross-country race for two groups; bib 3 is in neither. It gives no points but those of the groups.
    test::Season lapCup()
    {
        test::Season cup(installation(), test::Season::Kind::points);
        cup.set([&](common::RegistreChallenge& settings) {
            settings.perGeneral = "no";
            settings.perVoltes = "si";
        });
        std::vector riders
            = {test::scored(1, 1, 0), test::scored(2, 1, 0), test::scored(3, 1, 0), test::scored(5, 2, 0)};
        for (racedata::Rider& rider : riders) {
            rider.clasChallengeVolta = std::exchange(rider.clasChallenge, 0);
            rider.puntsChallengeVolta = 30 - 5 * rider.clasificacio;
        }
        riders.back().clasificacio = 4; // the two before him do not score
        cup.addRace(riders, {}, [&](common::RegistreCursa& record) {
            record.categoriaCursa = installation().word(common::RaceCategory::mountainBike);
            record.disciplinaBTT = "XC";
            test::splitInTwo(record, "'ELITE')", "'SUB23')");
        });
        test::compute(cup);
        return cup;
    }

    /// "LA GENERAL - Grup 1, 1, LA GENERAL - Grup 2, 2, 5"
    static QString bibsByGeneral(const QStringList& lines)
    {
        QStringList bibs;
        for (const QString& line : lines)
            if (line.contains(generalTitle))
                bibs << line.section(u':', 1).simplified();
            else if (line.contains("Taller"))
                bibs << line.simplified().section(u' ', 1, 1);
        return bibs.join(", ");
    }

    static QString lineWith(const QStringList& lines, const QString& part)
    {
        return lines.filter(part).value(0).simplified();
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

TEST_F(Reports, WithoutATeamThatIsCompleteSayWhyThereIsNoSheetOfTeams)
{
    const test::Season cup = lapCup();
    const auto race = cup.race(1);
    StandingsDesk desk(*race);
    desk.showTeams(TeamTable::first);
    for (const int index : {1, 13}) { // the list on show, and the stored one
        SCOPED_TRACE(index);
        try {
            desk.report(*std::ranges::find(reportEntries(), index, &ReportEntry::index));
            ADD_FAILURE();
        } catch (const platform::Failure& failure) {
            EXPECT_EQ(failure.message(), text::noTeamToList);
        }
    }
}

TEST_F(Reports, AfterAPrologueHaveNoSheetOfTeams)
{
    const test::Season season = test::smallStageRace(installation());
    const auto race = season.race(2);
    const auto isOffered = [&] {
        return std::ranges::find(reportEntries(), Report::teams, &ReportEntry::report)
            ->isOffered(StandingsDesk(*race).paper());
    };
    EXPECT_TRUE(isOffered());
    race->changeRecord([](common::RegistreCursa& record) { record.prolog = 1; });
    EXPECT_FALSE(isOffered());
}

TEST_F(Reports, OfMarkedRidersWithAbbreviatedClubs)
{
    const test::Season season = test::smallStageRace(installation());
    season.race(2)->changeRecord([](common::RegistreCursa& record) { record.modeImpresioEquip = 2; });
    const auto lot = reportsAfter(season, [](Standings& standings) {
        standings.settings.marcaPrimer1 = "S";
        standings.settings.nomPrimer1 = "*Joves";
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
    for (const Report report : {Report::prizes, Report::official}) {
        const QStringList& paid = lot[report];
        EXPECT_EQ(paid.value(paid.indexOf(" Classificació : Joves Blanc") + 3).simplified(),
            "2 5 Serra,Àlex SUB23 Taller Serrallonga 08:10:02 40,0 €");
    }
    EXPECT_EQ(lot.totalPremis, 40);
}

TEST_F(Reports, OfASeriesWithoutGeneralPointsGoByThoseThatItGives)
{
    using Settings = common::RegistreChallenge;
    const struct {
        const char* name;
        QString Settings::*scope;
        double racedata::Rider::*points;
        int racedata::Rider::*place;
    } cases[] = {{"001 Voltes", &Settings::perVoltes, &racedata::Rider::puntsChallengeVolta,
                     &racedata::Rider::clasChallengeVolta},
        {"002 Categories", &Settings::perCategories, &racedata::Rider::puntsChallengeCat,
            &racedata::Rider::clasChallengeCat}};
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        test::Season cup(installation(), test::Season::Kind::points, each.name);
        cup.set([&](Settings& settings) {
            settings.perGeneral = "no";
            settings.*each.scope = "si";
        });
        platform::writeLines(joined(cup.folder(), files::categorySelection), {"TOTS", "('ELITE','SUB23',)"});
        std::vector riders = {test::scored(1, 1, 0), test::scored(2, 2, 0)};
        riders[0].*each.points = 20;
        riders[1].*each.points = 25;
        riders[1].*each.place = 1;
        cup.addRace(riders);
        test::compute(cup);

        const auto race = cup.race(1);
        StandingsDesk desk(*race);
        desk.showGeneral();
        EXPECT_EQ(desk.view().riders.front()->dorsal, 2);
        EXPECT_EQ(lineWith(reportsAfter(cup, [](Standings&) {})[Report::general], "Roca,Marc"),
            "1.- 2 Roca,Marc SUB23 Taller Riudecols 25 - 025");
        EXPECT_EQ(lineWith(reportsAfter(cup, [](Standings&) {})[Report::ties], "Roca,Marc"),
            "1.- 2 Roca,Marc SUB23 Taller Riudecols 25 - 01 00 - 1 - 1");
        const QString inWorkbook = lineWith(reportsAfter(cup, [](Standings&) {})[Report::spreadsheet], "Marc,Roca");
        EXPECT_TRUE(inWorkbook.startsWith(",,,1,2,") && inWorkbook.endsWith(",25,0100,1")) << inWorkbook.toStdString();
        EXPECT_TRUE(platform::readLines(desk.exported(StandingsDesk::Export::uciResults).source)
                        ->first()
                        .contains(",Final,,25,"));
        EXPECT_TRUE(lineWith(historialCorredor(cup.series()), "Riudecols").endsWith(" , 1"));
    }
}

TEST_F(Reports, OfACategoryHaveItsOwnPointsInWorkbooksToo)
{
    test::Season cup(installation(), test::Season::Kind::points);
    cup.set([](common::RegistreChallenge& settings) {
        settings.perGeneral = "no";
        settings.perGrups = settings.perCategories = "si";
    });
    platform::writeLines(joined(cup.folder(), files::categorySelection), {"SUB-23", "('SUB23',)"});
    std::vector riders = {test::scored(1, 1, 20), test::scored(2, 2, 16)};
    riders[1].puntsChallengeCat = 25;
    cup.addRace(riders);
    test::compute(cup);

    const auto race = cup.race(1);
    StandingsDesk desk(*race);
    for (const auto& [list, points] : {std::pair(desk.entries().back(), "25"), {desk.paper().general(), "20"}}) {
        desk.showEntry(list);
        const auto first
            = [&](StandingsDesk::Export what) { return platform::readLines(desk.exported(what).source)->first(); };
        EXPECT_EQ(first(StandingsDesk::Export::uciResults).split(u',').value(10), points);
        EXPECT_EQ(first(StandingsDesk::Export::startOrder).split(u',').value(8).trimmed(), points);
    }
}

TEST_F(Reports, HaveEachLapGroupApartAndTheOfficialOneAllOfThemWhicheverIsLookedAt)
{
    const test::Season cup = lapCup();
    const auto race = cup.race(1);
    StandingsDesk desk(*race);
    const auto listed = [&](const ReportEntry& entry) { return bibsByGeneral(desk.report(entry).lines); };
    const char* const all = "LA GENERAL - Grup 1, 1, LA GENERAL - Grup 2, 2, 5, LA GENERAL, 3";
    for (const ReportEntry& entry : reportEntries())
        if (entry.report <= Report::tiesUci || entry.report == Report::podiums || entry.report == Report::official)
            EXPECT_EQ(listed(entry), all) << entry.index;
    desk.chooseRace(2);
    for (const ReportEntry& entry : reportEntries())
        if (entry.report == Report::general || entry.report == Report::official)
            EXPECT_EQ(listed(entry), entry.report == Report::official ? all : "LA GENERAL - Grup 2, 2, 5");
}

TEST_F(Reports, NameTheGroupsInTheLanguageOfThePaper)
{
    const test::Season cup = lapCup();
    const auto race = cup.race(1);
    race->changeRecord([this](common::RegistreCursa& record) {
        record.carpetaIdiomaImpresio = installation().folders().castella + u'\\';
    });
    const StandingsDesk desk(*race);
    const auto lot = classificaGeneral(desk.paper());
    const auto onScreen = std::ranges::find(reportEntries(), ReportEntry::Source::onScreen, &ReportEntry::source);
    for (const QStringList& lines : {lot[Report::general], lot[Report::byPlace], desk.report(*onScreen).lines}) {
        const QString titles = lines.filter(generalTitle).join(u' ');
        EXPECT_TRUE(titles.contains("Grupo 1") && !titles.contains("Grup 1")) << titles.toStdString();
    }
    EXPECT_TRUE(desk.report(*onScreen).name.startsWith("Clasificación "));
}

TEST_F(Reports, ListNamesakesInTheLanguageOfThePaper)
{
    const test::Season cup = test::smallCup(installation());
    for (int race = 1; race <= 3; ++race)
        cup.race(race)->store(common::Change::riders, [](platform::Transaction& t) {
            t.run("UPDATE master SET cognom1='Roca',cognom2='Vidal' WHERE dorsal IN (1,2)");
        });
    test::compute(cup);
    const auto race = cup.race(3);
    race->changeRecord([this](common::RegistreCursa& record) {
        record.carpetaIdiomaImpresio = installation().folders().castella + u'\\';
    });
    StandingsDesk desk(*race);
    desk.showDuplicates();
    const auto onScreen = std::ranges::find(reportEntries(), ReportEntry::Source::onScreen, &ReportEntry::source);
    EXPECT_EQ(desk.report(*onScreen).lines.filter("apellidos duplicados").size(), 1);
    EXPECT_TRUE(desk.view().title.endsWith("cognoms duplicats")) << "in the window";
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
    const QString report = (classificaGeneral(paper)[Report::general] + prizesByTeam(paper, tour.folder())).join(u' ');
    for (const char* word : {"Regularidad", "Montaña", "Joves - CARRERA CORTA", "Total premios repartidos"})
        EXPECT_TRUE(report.contains(word)) << word;
    for (const char* word : {"Regularitat", "Muntanya", "CURSA CURTA", "Total premis repartits"})
        EXPECT_FALSE(report.contains(word)) << word;
}

TEST_F(Reports, HaveTheGeneralOfEachCourseWithItsPrizes)
{
    test::Season cup(installation(), test::Season::Kind::points);
    cup.addRace({test::scored(3, 1, 10)}); // he misses the next one
    std::vector riders
        = {test::scored(1, 1, 20), test::scored(2, 1, 20), test::scored(5, 2, 15), test::scored(4, 1, 20)};
    riders[0].numCursa = 1;
    riders[1].numCursa = riders[2].numCursa = 2;
    riders[3].numCursa = 3;
    cup.addRace(riders, {}, [](common::RegistreCursa& record) {
        record.categoriesRepetides = "S";
        record.numGrups = 3;
    });
    setup::PrizeList{{{"Tots", common::CategorySet({"ELITE", "SUB23", "SUB21"})}}}.write(cup.folder());
    setup::Scale{.places = {40}}.write(joined(cup.folder(), "Tots.prm"), setup::Scale::Layout::prizes);
    for (const int last : {2, 3}) {
        SCOPED_TRACE(last);
        if (last == 3) // with one course
            cup.addRace({test::scored(5, 1, 4), test::scored(2, 2, 3), test::scored(1, 3, 2), test::scored(4, 4, 1)});
        test::compute(cup);

        const auto race = cup.race(last);
        StandingsDesk desk(*race);
        QList<int> shown;
        for (const auto& rider : desk.view().riders)
            shown << rider->dorsal;
        EXPECT_EQ(shown, (QList{1, 3, 2, 5, 4}));
        const auto lot = classificaGeneral(desk.paper());
        const char* const all = "LA GENERAL - Cursa 1, 1, 3, LA GENERAL - Cursa 2, 2, 5, LA GENERAL - Cursa 3, 4";
        for (const Report report : {Report::general, Report::official, Report::prizes})
            EXPECT_EQ(bibsByGeneral(lot[report]), all);
        EXPECT_EQ(lot.totalPremis, 3 * 40);

        desk.chooseRace(2);
        for (const ReportEntry& entry : reportEntries())
            if (entry.report == Report::official)
                EXPECT_EQ(bibsByGeneral(desk.report(entry).lines), all) << "it is signed for the whole event";
    }
}

TEST_F(Reports, AreNamedByTheRaceLookedAtOnlyWhereItNarrowsThem)
{
    const test::Season cup = test::smallCup(installation());
    platform::writeLines(joined(cup.folder(), files::categorySelection), {"ELITS", "('ELITE')", "SUB23", "('SUB23')"});
    for (const bool hasGeneral : {true, false}) {
        cup.set([&](common::RegistreChallenge& settings) {
            settings.perGeneral = hasGeneral ? "si" : "no";
            settings.perCategories = hasGeneral ? "no" : "si";
        });
        test::compute(cup);
        const auto race = cup.race(2);
        StandingsDesk desk(*race);
        const ReportEntry& general = *std::ranges::find(reportEntries(), 6, &ReportEntry::index);
        const QString name = desk.report(general).name;
        desk.chooseRace(1);
        EXPECT_EQ(desk.report(general).name != name, hasGeneral);
    }
}

TEST_F(Reports, OfOneRiderTellThePointsOfHisLapGroup)
{
    const test::Season cup = lapCup();
    const auto race = cup.race(1);
    const StandingsDesk desk(*race);
    const auto last = std::ranges::find(desk.view().riders, 5, [](const auto& rider) { return rider->dorsal; });
    const QStringList sheet = desk.riderSheet(*last).lines;
    EXPECT_EQ(lineWith(sheet, "a la general"), "Lloc a la general : 2");
    EXPECT_EQ(lineWith(sheet, "última"), "Lloc a l'última cursa : 2");
    const QStringList history = historialCorredor(cup.series());
    EXPECT_EQ(lineWith(history, "Serra Vidal, Àlex"), "5 - Serra Vidal, Àlex , 10000005 , 40000005 , 20 , 0");
    EXPECT_EQ(lineWith(history, "Riudecols"), "1 2 - , SUB23 , U.C. Riudecols , Taller Riudecols , 25 , 0 , 1");
    const auto order = platform::readLines(desk.exported(StandingsDesk::Export::startOrder).source);
    EXPECT_EQ(lineWith(*order, "Güell"), "1,3,10000003,Güell Vidal,Pau,ESP,SUB21,Taller Martí, 25");
}

TEST_F(Reports, ASheetShowsTheVictoriesWhereTheyAloneBreakTies)
{
    const test::Season cup = test::smallCup(installation());
    cup.set([](common::RegistreChallenge& series) { series.desempatGeneral = "puntometro"; });
    test::compute(cup);
    const auto race = cup.race(2);
    const StandingsDesk desk(*race);
    EXPECT_EQ(lineWith(desk.riderSheet(desk.view().riders[1]).lines, "llocs"), "Millors 1 llocs : 01");
}

TEST_F(Reports, TheFirstListWithRidersIsOnShow)
{
    const test::Season cup = test::smallCup(installation());
    cup.set([](common::RegistreChallenge& series) { series.perGrups = "si"; });
    platform::writeLines(joined(cup.folder(), files::groupSelection), {"MENUTS", "('PREBE',)", "ELITES", "('ELITE',)"});
    test::compute(cup);
    const auto race = cup.race(2);
    EXPECT_EQ(StandingsDesk(*race).view().title, "ELITES");
}

TEST_F(Reports, AWorkbookHasNamesWithAllTheirLetters)
{
    const test::Season season = test::smallStageRace(installation());
    for (int race = 1; race <= 2; ++race)
        season.race(race)->store(common::Change::riders,
            [](platform::Transaction& t) { t.run("UPDATE master SET nom='Łukasz' WHERE dorsal=5"); });
    test::compute(season);
    const auto race = season.race(2);
    const common::WorkbookOrder order = StandingsDesk(*race).exported(StandingsDesk::Export::allFields);
    EXPECT_EQ(order.sourceLines.filter("Łukasz").size(), platform::readLines(order.source)->filter("Lukasz").size());
    EXPECT_FALSE(order.sourceLines.filter("Łukasz").isEmpty());
}

TEST_F(Reports, OfTheMountainOnShowDoNotPassForTheGeneral)
{
    const test::Season season = test::smallStageRace(installation());
    season.race(2)->store(common::Change::places,
        [](platform::Transaction& t) { t.run("UPDATE master SET puntsMunt=30 WHERE dorsal=5"); });
    test::compute(season);
    const auto race = season.race(2);
    StandingsDesk desk(*race);
    desk.showSpecial(Special::muntanya);
    EXPECT_EQ(desk.riderSheet(desk.view().riders.front()).lines.last().simplified(), "Lloc a la general : 5");
    const common::WorkbookOrder results = desk.exported(StandingsDesk::Export::uciResults);
    EXPECT_TRUE(results.target.contains("Muntanya"));
    EXPECT_TRUE(platform::readLines(results.source)->first().endsWith(",Final,,30,, 1 "));
    const common::WorkbookOrder startOrder = desk.exported(StandingsDesk::Export::startOrder);
    EXPECT_TRUE(platform::readLines(startOrder.source)->first().endsWith(", 30 "));

    const auto first = [&] { return desk.report(reportEntries().front()).lines.value(2).simplified(); };
    EXPECT_EQ(first(), "1 5 Serra,Àlex SUB23 30 Pts");
    desk.showTeams(TeamTable::first);
    EXPECT_EQ(first(), "1.- Taller Vallverd 21:01:16");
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

TEST_F(Reports, StayProvisionalUntilTheStageHasItsFinish)
{
    test::Season season = test::smallStageRace(installation());
    std::vector riding
        = {test::unplaced(1, racedata::Status::notArrived), test::unplaced(2, racedata::Status::notArrived)};
    riding[0].puntsMunt = 4; // as many as the leader of the general
    riding[0].llocsCatPort = "01000";
    calculaUltimaCursa(installation(), season.addRace(riding), {}, Counted::senseArribada);

    const auto race = season.race(3);
    StandingsDesk desk(*race);
    EXPECT_TRUE(desk.paper().options.provisional);
    desk.showSpecial(Special::muntanya);
    ASSERT_EQ(desk.view().riders.size(), 2);
    EXPECT_EQ(desk.view().riders.front()->dorsal, 2);
    const auto specials = std::ranges::find(reportEntries(), Report::specials, &ReportEntry::report);
    EXPECT_EQ(lineWith(desk.report(*specials).lines, "Vidal,Oriol"), "2 1 Vidal,Oriol ELITE 10 0001000000 2");
}

TEST_F(Reports, AreFinalAfterALastRaceThatWasCalledOffUntilTheyAreMadeProvisional)
{
    test::Season cup = test::smallCup(installation());
    std::vector riders
        = {test::unplaced(1, racedata::Status::notArrived), test::unplaced(2, racedata::Status::notArrived)};
    for (racedata::Rider& rider : riders)
        rider.puntsChallenge = 2; // for having come
    const QString calledOff = cup.addRace(riders);
    const auto updated = calculaUltimaCursa(installation(), calledOff, {});
    EXPECT_TRUE(updated->remarks.contains(text::raceWithoutFinish.with(platform::nameOf(calledOff))))
        << "it may also be still on the road";
    const auto areProvisional
        = [&] { return StandingsDesk(common::Race(installation(), calledOff)).paper().options.provisional; };
    EXPECT_FALSE(areProvisional());
    calculaUltimaCursa(installation(), calledOff, {}, Counted::senseArribada);
    EXPECT_TRUE(areProvisional()) << "whenever they are opened";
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

TEST_F(Reports, StartOrdersEndWithTheLeaderAndLeaveOutWhoHasLeft)
{
    const test::Season season = test::smallStageRace(installation());
    const Standings standings = readStandings(season.series());
    StartOrders orders = ordresSortida(StandingsPaper::read(season.series(), standings));
    EXPECT_EQ(orders["Orden CRI general.cri"],
        (QStringList{"1,5,,5,SUB23,40000005,Serra", "2,3,*,4,ELITE,40000004,Muñoz", "3,3,*,3,SUB21,40000003,Güell",
            "4,2,,1,ELITE,40000001,Vidal", "5,1,,2,SUB23,40000002,Roca"}));
    EXPECT_EQ(orders["Orden categorias Cat.ord"].mid(0, 2),
        (QStringList{"5,2,,5,SUB23,40000005,Serra", "4,2,,4,ELITE,40000004,Muñoz"}));
    EXPECT_EQ(orders["Orden general Cat.txt"].last(), "1,40000002");
    const QStringList unranked = {"1,0,,U.E. Serrallonga", "2,0,,C.C. Montclar", "3,0,,P.C. Sant Martí"};
    EXPECT_EQ(orders["Orden CRI equips.cri"], unranked + QStringList({"4,2,,U.C. Riudecols", "5,1,,C.C. Vallverd"}));
    EXPECT_FALSE(orders.contains("Orden general BTT.txt"));

    Standings later = standings;
    for (TeamStanding& team : later.teams)
        if (team.club == u"U.C. Riudecols") {
            team.retirat = racedata::Status::withdrawn; // for want of a third rider in the first stage
            team.clasificacio = 0;
            for (TeamResult& stage : team.results)
                stage.place = 0;
        }
    const auto teamsAfter
        = [&] { return ordresSortida(StandingsPaper::read(season.series(), later))["Orden CRI equips.cri"]; };
    EXPECT_EQ(teamsAfter(), unranked + QStringList({"4,0,,U.C. Riudecols", "5,1,,C.C. Vallverd"}));
    for (RiderStanding& rider : later.riders)
        if (rider.club == u"U.C. Riudecols")
            rider.retirat = racedata::Status::withdrawn;
    EXPECT_EQ(teamsAfter(), unranked + QStringList("4,1,,C.C. Vallverd"));

    const test::Season cup = test::smallCup(installation());
    const Standings byPoints = readStandings(cup.series());
    EXPECT_EQ(ordresSortida(StandingsPaper::read(cup.series(), byPoints))["Orden CRI equips.cri"],
        (QStringList{"1,2,,U.C. Riudecols", "2,1,,C.C. Vallverd"}));
}

TEST_F(Reports, WhoNeedNotFinishEveryStageIsNoWithdrawnRiderForTheUCI)
{
    const test::Season season = test::smallStageRace(installation());
    season.set([](auto& settings) { settings.acabar = "no terminar"; });
    test::compute(season);
    const auto race = season.race(2);
    EXPECT_TRUE(platform::readLines(StandingsDesk(*race).exported(StandingsDesk::Export::uciResults).source)
                    ->filter("DNF")
                    .isEmpty());
}

TEST_F(Reports, StartingGridsRunGroupByGroupWithEachLeaderInFront)
{
    const test::Season season = test::smallCup(installation());
    Standings standings = readStandings(season.series());
    for (RiderStanding& rider : standings.riders)
        if (rider.dorsal == 3 || rider.dorsal == 4) {
            rider.categoria = "CADET";
            rider.puntsCat = rider.dorsal;
        }
    standings.settings.perCategories = "si";
    StandingsPaper paper = StandingsPaper::read(season.series(), standings);
    paper.kind.category = common::RaceCategory::mountainBike;
    EXPECT_EQ(ordresSortida(paper)["Orden general BTT.txt"],
        (QStringList{"1,40000004", "2,40000003", "1,40000001", "2,40000005", "3,40000002"}));

    // Where only categories score, nobody has a point in the general.
    standings.settings.perGeneral = standings.settings.perGrups = "no";
    for (RiderStanding& rider : standings.riders) {
        rider.punts = 0;
        rider.puntsCat = rider.dorsal;
    }
    EXPECT_EQ(ordresSortida(paper)["Orden general BTT.txt"],
        (QStringList{"1,40000004", "2,40000003", "1,40000005", "2,40000002", "3,40000001"}));

    const test::Season tour = test::smallStageRace(installation());
    const Standings byTime = readStandings(tour.series());
    StandingsPaper ofTour = StandingsPaper::read(tour.series(), byTime);
    ofTour.kind.category = common::RaceCategory::cicloCross;
    EXPECT_EQ(ordresSortida(ofTour)["Orden general BTT.txt"],
        (QStringList{"1,40000002", "2,40000001", "3,40000003", "4,40000004", "5,40000005"}));
}

TEST(TeamSheet, AddsTheScorersOfRacesWithEnoughOfThemInBothFormsOfTheFile)
{
    const TeamScorers scorers{
        {{"Cursa 1", "Vidal,Oriol,ELITE,1,\"Vic, CC\",Taller,\"12,5\"", "Roca,Marc,SUB23,2,Olot,Taller,9,0",
             "Mas,Pau,ELITE,3,\"Vic, CC\",Taller,7,5"},
            {},
            {"Cursa 3", "Mas,Pau,ELITE,3,\"Vic, CC\",Taller,30,0", "Punts addicionals,,,,\"Vic, CC\",Taller,\"4,0\""}},
        2};
    const Standings standings;
    StandingsPaper paper{standings};
    paper.language = platform::Language::spanish;
    const QStringList points = estadisticaEquip(scorers, "Vic, CC", "Vic, CC", paper);
    EXPECT_EQ(points.first(), "Puntuaciones por corredor en la clasificación por equipos");
    EXPECT_EQ(points.filter("Mas Pau").size(), 2);
    EXPECT_TRUE(points.last().endsWith(" 24,0")) << points.last().toStdString();

    const TeamScorers timed{
        {{"Cursa 1", "Vidal,Oriol,ELITE,1,Vic,Taller,02:10:05", "Mas,Pau,ELITE,3,Vic,Taller,02:11:00"}}};
    EXPECT_TRUE(estadisticaEquip(timed, "Vic", "Vic", paper).last().endsWith(" 04:21:05"));
}

TEST_F(Reports, OverTheSeasonNameARaceThatCannotBeReadAndGoOn)
{
    const test::Season cup = test::smallCup(installation());
    platform::writeLines(joined(cup.series().raceFolder(1), files::raceDatabase), {"damaged"});

    const QStringList found = buscarCorredorCognom(cup.series(), "guel");
    EXPECT_EQ(found.filter("Güell Vidal, Pau").size(), 2);
    EXPECT_EQ(found.filter("26-04-01 Cursa 1").size(), 1);
    EXPECT_EQ(buscarCorredorCognom(cup.series(), "%_").filter(" , "), QStringList());

    const QStringList third = historialCorredor(cup.series()).mid(2 * 6, 6);
    EXPECT_EQ(third[0].simplified(), "3 - Güell Vidal, Pau , 10000003 , 40000003 , 32 , 0");
    EXPECT_TRUE(third[2].contains("26-04-01 Cursa 1"));
    EXPECT_EQ(third[3], "        2   ES RETIRA");
    EXPECT_EQ(third[4].simplified(), "3 3 - , SUB21 , P.C. Sant Martí , Taller Martí , 16 , 0 , 3");

    cup.race(2)->changeRecord([this](common::RegistreCursa& record) {
        record.carpetaIdiomaImpresio = installation().folders().castella + u'\\';
    });
    EXPECT_EQ(historialCorredor(cup.series())[2 * 6 + 3], "        2   SE RETIRA");
}

}
