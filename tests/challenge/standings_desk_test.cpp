#include "challenge/reports/report_run.h"
#include "challenge/reports/reports_fixture.h"
#include "challenge/sheets/season_reports.h"
#include "challenge/standings_desk.h"
#include "challenge/texts.h"
#include "challenge/update/series_update.h"
#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "results/texts.h"
#include "setup/scales/prize_list.h"
#include "setup/scales/scale.h"
#include "support/series/small_series.h"

#include <utility>

namespace challenge {

using platform::joined;

class ReportsOfTheWindow : public ReportsFixture {
protected:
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

    /// With a general, and lists of ELITS in race 1, of SUB-23 in race 2, and of FEMINES, who are not there.
    test::Season cupOfTwoRaces()
    {
        test::Season cup = test::smallCup(installation());
        platform::writeLines(joined(cup.folder(), files::categorySelection),
            {"ELITS", "('ELITE',)", "SUB-23", "('SUB23',)", "FEMINES", "('F-S23',)"});
        cup.race(3)->changeRecord(
            [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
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
};

TEST_F(ReportsOfTheWindow, WithoutATeamThatIsCompleteSayWhyThereIsNoSheetOfTeams)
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

TEST_F(ReportsOfTheWindow, AfterAPrologueHaveNoSheetOfTeams)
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

TEST_F(ReportsOfTheWindow, OfASeriesWithoutGeneralPointsGoByThoseThatItGives)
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

TEST_F(ReportsOfTheWindow, OfACategoryHaveItsOwnPointsInWorkbooksToo)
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

TEST_F(ReportsOfTheWindow, NeverRankRidersTogetherWhoseListsHavePointsOfTheirOwn)
{
    using Settings = common::RegistreChallenge;
    const struct {
        const char* name;
        QString Settings::*scope;
        const QString& selection;
    } cases[] = {{"001 Categories", &Settings::perCategories, files::categorySelection},
        {"002 Grups", &Settings::perGrups, files::groupSelection}};
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        test::Season cup(installation(), test::Season::Kind::points, each.name);
        cup.set([&](Settings& settings) {
            settings.perGeneral = "no";
            settings.*each.scope = "si";
        });
        platform::writeLines(joined(cup.folder(), each.selection),
            {"SUB-21", "('SUB21',)", "ELITS", "('ELITE',)", "SUB-23", "('SUB23','F-S23',)"});
        std::vector riders = {test::scored(1, 1, 25), test::scored(5, 2, 25), test::scored(2, 3, 20)};
        for (racedata::Rider& rider : riders)
            rider.puntsChallengeCat = rider.puntsChallenge;
        cup.addRace(
            riders, {}, [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
        test::compute(cup);

        const auto race = cup.race(1);
        StandingsDesk desk(*race);
        const auto shown = [&] { return desk.view().title; };
        EXPECT_EQ(shown(), "ELITS") << "the first one with riders";
        desk.showTeams(TeamTable::first);
        desk.showGeneral();
        EXPECT_EQ(shown(), "ELITS");
        EXPECT_FALSE(desk.view().teams);
        EXPECT_EQ(lineWith(desk.report(reportEntries().front()).lines, "Serra"), "");
        desk.chooseRace(2);
        EXPECT_EQ(shown(), "SUB-23") << "which rides there";
        desk.chooseRace(0);
        desk.showSpecial(Special::muntanya);
        const auto& listed = desk.standings().riders;
        const auto second = std::ranges::find(listed, 2, &RiderStanding::dorsal);
        EXPECT_EQ(desk.diplomaOf({&*second, size_t(second - listed.begin()), 0, false}).place, 2) << "among the SUB-23";
        desk.chooseRace(1);
        EXPECT_EQ(shown(), "ELITS");
    }
}

TEST_F(ReportsOfTheWindow, HaveEachLapGroupApartAndTheOfficialOneAllOfThemWhicheverIsLookedAt)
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

TEST_F(ReportsOfTheWindow, NameTheGroupsInTheLanguageOfThePaper)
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

TEST_F(ReportsOfTheWindow, ListNamesakesInTheLanguageOfThePaper)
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

TEST_F(ReportsOfTheWindow, HaveTheGeneralOfEachCourseWithItsPrizes)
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

TEST_F(ReportsOfTheWindow, AreNamedByTheRaceLookedAtOnlyWhereItNarrowsThem)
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
        const auto names = [&] {
            QStringList names;
            for (const int index : {6, 13, 14, 21}) // the general, the teams, the special ones, prizes by team
                names << desk.report(*std::ranges::find(reportEntries(), index, &ReportEntry::index)).name;
            return names;
        };
        QStringList expected = names();
        desk.chooseRace(1);
        if (hasGeneral)
            expected.front() += " - Cursa 1";
        EXPECT_EQ(names(), expected);
    }
}

TEST_F(ReportsOfTheWindow, ReplaceNoPdfOfTheRace)
{
    const test::Season cup = test::smallCup(installation());
    test::compute(cup);
    const auto race = cup.race(2);
    const printing::Listing ofSeries
        = StandingsDesk(*race).report(*std::ranges::find(reportEntries(), Report::teams, &ReportEntry::report));
    const printing::Listing ofRace{printing::ReportSubject::of(*race), ofSeries.name, {}, {}};
    EXPECT_NE(pdfOf(ofSeries, installation().folders()), pdfOf(ofRace, installation().folders()));
}

TEST_F(ReportsOfTheWindow, OfTheScreenAreNamedByTheListOnShow)
{
    const test::Season cup = cupOfTwoRaces();
    const auto race = cup.race(3);
    StandingsDesk desk(*race);
    const auto name = [&] { return desk.report(reportEntries().front()).name; };

    desk.chooseRace(2);
    QStringList names = {name()};
    EXPECT_TRUE(names.front().contains("LA GENERAL - Cursa 2")) << names.front().toStdString();
    for (const ListEntry& entry : desk.entries()) {
        desk.showEntry(entry);
        if (!entry.isGeneral())
            names << name();
    }
    for (const Special kind : allSpecials) {
        desk.showSpecial(kind);
        names << name();
    }
    desk.showDuplicates();
    names << name();
    desk.showTeams(TeamTable::first);
    names << name();
    EXPECT_EQ(names.filter("Cursa 2").size(), 1) << "the others are not of that race";
    desk.chooseRace(0);
    desk.showGeneral();
    names << name();
    EXPECT_EQ(names.removeDuplicates(), 0) << "each has a PDF of its own: " << names.join('\n').toStdString();
}

TEST_F(ReportsOfTheWindow, AnEmptyListGivesWayToTheChosenRace)
{
    const test::Season cup = cupOfTwoRaces();
    const auto race = cup.race(3);
    StandingsDesk desk(*race);
    desk.showEntry(desk.entries().back());
    ASSERT_EQ(desk.view().title, "FEMINES");
    desk.chooseRace(2);
    EXPECT_EQ(desk.view().title, "LA GENERAL - Cursa 2");
}

TEST_F(ReportsOfTheWindow, OfOneRiderTellThePointsOfHisLapGroup)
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

TEST_F(ReportsOfTheWindow, ASheetShowsTheVictoriesWhereTheyAloneBreakTies)
{
    const test::Season cup = test::smallCup(installation());
    cup.set([](common::RegistreChallenge& series) { series.desempatGeneral = "puntometro"; });
    test::compute(cup);
    const auto race = cup.race(2);
    const StandingsDesk desk(*race);
    EXPECT_EQ(lineWith(desk.riderSheet(desk.view().riders[1]).lines, "llocs"), "Millors 1 llocs : 01");
}

TEST_F(ReportsOfTheWindow, TheFirstListWithRidersIsOnShow)
{
    const test::Season cup = test::smallCup(installation());
    cup.set([](common::RegistreChallenge& series) { series.perGrups = "si"; });
    platform::writeLines(joined(cup.folder(), files::groupSelection), {"MENUTS", "('PREBE',)", "ELITES", "('ELITE',)"});
    test::compute(cup);
    const auto race = cup.race(2);
    EXPECT_EQ(StandingsDesk(*race).view().title, "ELITES");
}

TEST_F(ReportsOfTheWindow, AWorkbookHasNamesWithAllTheirLetters)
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

TEST_F(ReportsOfTheWindow, OfTheMountainOnShowDoNotPassForTheGeneral)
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

TEST_F(ReportsOfTheWindow, StayProvisionalUntilTheStageHasItsFinish)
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

TEST_F(ReportsOfTheWindow, AreFinalAfterALastRaceThatWasCalledOffUntilTheyAreMadeProvisional)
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

TEST_F(ReportsOfTheWindow, WhoNeedNotFinishEveryStageIsNoWithdrawnRiderForTheUCI)
{
    const test::Season season = test::smallStageRace(installation());
    season.set([](auto& settings) { settings.acabar = "no terminar"; });
    test::compute(season);
    const auto race = season.race(2);
    EXPECT_TRUE(platform::readLines(StandingsDesk(*race).exported(StandingsDesk::Export::uciResults).source)
                    ->filter("DNF")
                    .isEmpty());
}

}
