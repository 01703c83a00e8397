#include "common/series/series_record.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "printing/race/informes.h"
#include "results/reports/riders_by_team.h"
#include "results/reports/team_score_lines.h"
#include "results/run_fixture.h"
#include "results/texts.h"
#include "setup/ties/tie_breaks.h"

namespace results {

using racedata::Rider;
using racedata::Team;
using setup::TeamGroups;

namespace {

/// "1 A 09:12:00 places 6 best 1", in the order of the list.
QStringList shown(const std::vector<Team>& teams)
{
    QStringList lines;
    for (const Team& team : teams)
        lines.append(QString("%1%2 %3 %4 places %5 best %6 of %7")
                         .arg(team.clasificacio)
                         .arg(team.exequo, team.club, team.temps)
                         .arg(team.puntometro)
                         .arg(team.primerClas)
                         .arg(team.numeroClas));
    return lines;
}

}

/// Riders arrive in the order of their bibs, a minute apart; the clubs are A, B and C.
class TeamsTest : public RunTest {
protected:
    std::unique_ptr<common::Race> raceOfClubs(const QString& clubs, int rule)
    {
        auto race = finishedRace(int(clubs.size()));
        changeRiders(*race, [&](Rider& rider) {
            const QChar club = clubs[rider.dorsal - 1];
            rider.club = club == u'-' ? QString("INDEPENDIENTE") : QString(club);
            rider.publicitat = "Taller " + rider.club;
        });
        const auto kind = setup::kindOf(common::TeamRule(rule), setup::teamKinds(setup::Occasion::of(*race)));
        race->changeRecord([&](common::RegistreCursa& record) {
            record.modeEquips = rule;
            record.ordreEquips = kind.ordre;
            record.codiEquips = kind.codi;
        });
        return race;
    }

    static void writeGroups(const common::Race& race, const TeamGroups& groups)
    {
        groups.write(setup::teamGroupsFile(race));
    }
};

TEST_F(TeamsTest, ByTheTimesOrThePlacesOfTheFirstRiders)
{
    // A 1 6 8, B 2 5 7, C 3 4, as everybody writes them; the last one rides for nobody
    const struct {
        int rule;
        QStringList teams;
    } cases[] = {
        {1, {"1 B 09:14:00 places 14 best 2 of 3", "2 A 09:15:00 places 15 best 1 of 3"}},
        {2,
            {"1 B 09:14:00 places 14 best 2 of 3", "2 A 09:15:00 places 15 best 1 of 3",
                "3 C 06:07:00 places 7 best 3 of 2"}},
        {3,
            {"1 A 06:07:00 places 7 best 1 of 2", "2 B 06:07:00 places 7 best 2 of 2",
                "3 C 06:07:00 places 7 best 3 of 2"}},
        {4, {"1 B 09:14:00 places 14 best 2 of 3", "2 A 09:15:00 places 15 best 1 of 3"}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.rule);
        const auto race = raceOfClubs("ABCCBAbÀ-", c.rule);
        EXPECT_EQ(shown(ferClassificacioCursa(*race).front().teams), c.teams);
        platform::removeFolder(race->folder());
    }
}

TEST_F(TeamsTest, TimesAreAddedUpOverTheWholeDistance)
{
    const auto race = raceOfClubs("ABBA", 3);
    race->changeRecord([&](common::RegistreCursa& record) {
        record.categoriaCursa = installation().word(common::RaceCategory::mountainBike);
        record.grup(1).voltes = 3;
    });
    changeRiders(*race, [](Rider& rider) {
        if (rider.dorsal == 4) { // lapped
            rider.voltes = 1;
            rider.temps = "02:10:00";
        }
    });
    EXPECT_EQ(shown(ferClassificacioCursa(*race).front().teams),
        (QStringList{"1 B 06:05:00 places 5 best 2 of 2", "2 A 06:16:00 places 5 best 1 of 2"}));

    changeRiders(*race, [](Rider& rider) {
        if (rider.dorsal == 4)
            rider.temps = "99:99:99";
    });
    EXPECT_TRUE(shown(ferClassificacioCursa(*race).front().teams).front().startsWith("1 B"))
        << "a lapped rider without a time makes no team the fastest";
}

TEST_F(TeamsTest, AfterHeatsThePlacesDecide)
{
    const auto race = raceOfClubs("CCCABBDDA", 3);
    race->changeRecord([&](common::RegistreCursa& record) {
        record.modalitat = installation().word(common::RaceType::contrarrellotgeGrups);
    });
    changeRiders(*race, [](Rider& rider) {
        if (rider.dorsal <= 4)
            rider.temps.clear();
    });
    EXPECT_EQ(shown(ferClassificacioCursa(*race).front().teams),
        (QStringList{"1 C 99:99:99 places 3 best 1 of 2", "2 B 99:99:99 places 11 best 5 of 2",
            "3 A 99:99:99 places 13 best 4 of 2", "4 D 99:99:99 places 15 best 7 of 2"}));
}

TEST_F(TeamsTest, OnACircuitALappedRiderMakesNoTeamTheFastestByAnyRule)
{
    const struct {
        const char* what;
        QString time;
        QString ofTeam;
    } cases[] = {
        {"six of ten laps", "01:54:00", "06:13:00"},
        {"faster than all others", "01:30:00", "06:06:01"},
    };
    TeamGroups groups;
    groups.primera = {{{TeamGroups::Points::none, 1, 2, common::CategorySet({"ELITE", "SUB23", "SUB21"})}}, 2, 2};
    for (const int rule : {3, 8})
        for (const auto& c : cases) {
            SCOPED_TRACE(QString("%1, %2").arg(c.what).arg(rule).toStdString());
            const auto race = raceOfClubs("AABB", rule);
            writeGroups(*race, groups);
            race->changeRecord([](common::RegistreCursa& record) { record.grup(1).voltes = 10; });
            changeRiders(*race, [&](Rider& rider) {
                if (rider.dorsal == 4) {
                    rider.voltes = 4;
                    rider.temps = c.time;
                }
            });
            const auto teams = ferClassificacioCursa(*race).front().teams;
            ASSERT_EQ(teams.size(), 2u);
            EXPECT_EQ(std::pair(teams[0].club, teams[1].temps), std::pair(QString("A"), c.ofTeam));
            platform::removeFolder(race->folder());
        }
}

TEST_F(TeamsTest, TheTableFollowsTheRidersAndKeepsWhatItKnowsOfAClub)
{
    const auto race = raceOfClubs("AAABBB", 1);
    race->store(common::Change::riders, [](platform::Transaction& t) {
        Team gone, known;
        gone.club = "Z";
        known.club = "B";
        known.cognomDirector = "Puig";
        known.dorsal = 7;
        racedata::addRow(t, "equips", gone);
        racedata::addRow(t, "equips", known);
    });
    setup::Scale prizes;
    prizes.places = {300, 200};
    prizes.write(race->file("Equipos.prm"), setup::Scale::Layout::prizes);
    ferClassificacioCursa(*race);
    auto teams = teamsOf(*race);
    ASSERT_EQ(teams.size(), 2u);
    EXPECT_EQ(teams[0].club, "A");
    EXPECT_EQ(teams[0].premiClub, 300);
    EXPECT_EQ(teams[1].cognomDirector, "Puig");
    EXPECT_EQ(teams[1].dorsal, 7);
    EXPECT_EQ(teams[1].diferencia, "9:00");

    for (const char* none : {"NO CLUB", "INDEPENDIENTE", "Independent"}) {
        changeRiders(*race, [&](Rider& rider) { rider.club = none; });
        EXPECT_TRUE(ferClassificacioCursa(*race).front().teams.empty()) << none;
        EXPECT_TRUE(teamsOf(*race).empty()) << none;
    }
}

TEST_F(TeamsTest, OfSeveralRacesTheTableHasAllClubs)
{
    const auto race = raceOfClubs("ABABAC", 4); // ELITE 1 4, SUB23 2 5, SUB21 3 6
    race->changeRecord([](common::RegistreCursa& record) {
        test::splitInTwo(record, "'ELITE',)", "'SUB23','SUB21',)");
        record.codiEquips = "11";
    });
    const auto results = ferClassificacioCursa(*race);
    EXPECT_EQ(results[0].teams.size(), 3u);
    EXPECT_EQ(results[1].teams.size(), 2u);
    const auto teams = teamsOf(*race);
    ASSERT_EQ(teams.size(), 3u);
    EXPECT_EQ(teams[0].numeroCorredors, 3);
    EXPECT_EQ(teams[1].clasificacio, 2);
    EXPECT_EQ(teams[2].clasificacio, 0) << "C rides in the second race only";

    ferClassificacioCursa(*race, {.race = 2});
    EXPECT_TRUE(teamsOf(*race) == teams) << "a series counts them, whichever race was looked at last";

    race->changeRecord([](common::RegistreCursa& record) { record.tipusCompeticio = "CHALLENGE"; });
    common::changeSeriesRecord(
        race->folderAround(), [](common::RegistreChallenge& series) { series.tipus = "tiempo"; });
    ClassificationRun run(*race);
    race->store(common::Change::places, [&](platform::Transaction& t) { run.classify(t); });
    EXPECT_TRUE(run.remarks().contains(text::teamsOfLaterRacesBringNothing.with("C")));
}

TEST_F(TeamsTest, ASeriesByPointsAddsUpWhatTheyWinInAllRacesOfTheEvent)
{
    const auto race = raceOfClubs("ABABAC", 4); // ELITE 1 4, SUB23 2 5, SUB21 3 6
    race->changeRecord([](common::RegistreCursa& record) {
        test::splitInTwo(record, "'ELITE',)", "'SUB23','SUB21',)");
        record.codiEquips = "11";
        record.tipusCompeticio = "CHALLENGE";
        record.fitxerPuntsCursa = "Equips";
        record.penalitzacioEquips = 1;
    });
    common::changeSeriesRecord(race->folderAround(), [](common::RegistreChallenge& series) {
        series.tipus = "puntos";
        series.minCorredorsEquip = 2;
        series.penalMinim = 1;
    });
    setup::Scale scale;
    scale.places = {10, 6, 5};
    scale.perInscrit = 1;
    scale.write(platform::joined(race->folderAround(), "Equips.pts"), setup::Scale::Layout::challenge);
    const auto results = ferClassificacioCursa(*race);
    QStringList points;
    for (const Team& team : teamsOf(*race))
        points << QString("%1 %2 %3").arg(team.clasificacio).arg(team.club).arg(team.puntsChallenge);
    EXPECT_EQ(points, QStringList({"1 A 19", "1 B 18", "3 C 5"}));
    EXPECT_EQ(printing::informesDe(results.back()).lines(printing::Report::puntsEquips),
        QStringList({"1,A,Taller A,03:01:00,019", "1,B,Taller B,03:04:00,018", "3,C,Taller C,00:00:00,005"}))
        << "the table of a season's teams";
    EXPECT_EQ(shown(ClassificationRun(*race).stored(race->database()).front().teams), shown(results.back().teams));
}

TEST_F(TeamsTest, OfSeveralRacesEachPaysItsTeamsAndTheEventAddsThemUp)
{
    const auto race = raceOfClubs("ABCABC", 4); // ELITE 1 4, SUB23 2 5, SUB21 3 6
    race->changeRecord([](common::RegistreCursa& record) {
        test::splitInTwo(record, "'ELITE','SUB23',)", "'SUB21',)");
        record.codiEquips = "11";
    });
    changeRiders(*race, [](Rider& rider) {
        if (rider.dorsal == 6)
            rider.club = "A";
    });
    setup::Scale prizes;
    prizes.places = {100, 50};
    prizes.write(race->file("Equipos.prm"), setup::Scale::Layout::prizes);
    ferClassificacioCursa(*race);

    const auto paid = [](const std::vector<Team>& teams) {
        QStringList lines;
        for (const Team& team : teams)
            lines.append(QString("%1 %2").arg(team.club).arg(team.premiClub));
        return lines;
    };
    const auto stored = ClassificationRun(*race).stored(race->database());
    EXPECT_EQ(paid(stored[0].teams), QStringList({"A 100", "B 50"}));
    EXPECT_EQ(paid(stored[1].teams), QStringList({"C 100", "A 50"}));
    EXPECT_EQ(paid(ridersByTeam(stored, race->database()).teams), QStringList({"A 150", "B 50", "C 100"}));
}

TEST_F(TeamsTest, AreReadAsTheyWereClassifiedWhenOnlySomeRidersAreRanked)
{
    const auto race = raceOfClubs("AABABB", 4); // ELITE 1 4, SUB23 2 5, SUB21 3 6
    race->changeRecord([](common::RegistreCursa& record) {
        test::splitInTwo(record, "'ELITE',)", "'SUB23','SUB21',)");
        record.codiEquips = "22";
        record.competicio = "C";
    });
    changeRiders(*race, [](Rider& rider) { rider.competicion = rider.dorsal == 3 ? "P" : "C"; });
    const auto classified = ferClassificacioCursa(*race, {.race = 2}); // which comes last
    const auto stored = ClassificationRun(*race).stored(race->database());
    ASSERT_EQ(stored[1].teams.size(), 1u);
    EXPECT_EQ(shown(stored[1].teams), shown(classified[1].teams));
}

TEST_F(TeamsTest, AChoiceOfRidersRanksTheirTeamsAndLeavesTheTableToTheSeries)
{
    const struct {
        const char* chosen;
        QStringList teams;
    } choices[] = {
        {"",
            {"1 A 06:04:00 places 4 best 1 of 2", "2 B 06:06:00 places 6 best 2 of 2",
                "3 C 06:15:00 places 15 best 7 of 2"}},
        {"C", {"1 A 06:04:00 places 3 best 1 of 2", "2 B 06:10:00 places 7 best 3 of 2"}},
        {"P", {"1 B 06:07:00 places 3 best 1 of 2", "2 C 06:15:00 places 7 best 3 of 2"}},
    };
    setup::Scale prizes;
    prizes.places = {100, 50};
    TeamGroups groups;
    groups.primera = {{{TeamGroups::Points::none, 1, 2, common::CategorySet({"ELITE", "SUB23", "SUB21"})}}, 1, 2};
    for (const int rule : {3, 8}) {
        const auto race = raceOfClubs("ABABBBCC", rule);
        changeRiders(*race, [](Rider& rider) {
            rider.competicion = rider.dorsal == 2 || rider.dorsal == 5 || rider.dorsal > 6 ? "P" : "C";
        });
        race->changeRecord([](common::RegistreCursa& record) { record.tipusLlicencies = "P"; });
        writeGroups(*race, groups);
        prizes.write(race->file("Equipos.prm"), setup::Scale::Layout::prizes);
        ferClassificacioCursa(*race);
        const std::vector<Team> table = teamsOf(*race);
        for (const auto& [chosen, teams] : choices) {
            SCOPED_TRACE(QString("%1 %2").arg(rule).arg(chosen).toStdString());
            race->changeRecord([&](common::RegistreCursa& record) { record.competicio = chosen; });
            const auto classified = ferClassificacioCursa(*race);
            const QStringList ranked
                = rule == 8 && *chosen == '\0' ? teams.first(2) : teams; // C has nobody who competes
            EXPECT_EQ(shown(classified[0].teams), ranked);
            const auto stored = ClassificationRun(*race).stored(race->database());
            EXPECT_EQ(shown(stored[0].teams), ranked);
            EXPECT_TRUE(teamsOf(*race) == table);
            for (const Team& team : ridersByTeam(classified, race->database()).teams)
                EXPECT_EQ(team.premiClub,
                    *chosen == 'P'                        ? 0
                        : team.club == teams[0].mid(2, 1) ? 100
                        : team.club == teams[1].mid(2, 1) ? 50
                                                          : 0);
            const auto reports = printing::informesDe(classified[0]);
            EXPECT_EQ(reports.lines(printing::Report::puntsEquips).size(), rule == 3 ? 3 : 0) << "for the season";
        }
        platform::removeFolder(race->folder());
    }
}

TEST_F(TeamsTest, PopularRidersBringTheirTeamsPointsWhenTheyAreRankedAlone)
{
    const auto race = raceOfClubs("ABBBAACC", 7);
    changeRiders(*race, [](Rider& rider) { rider.competicion = rider.dorsal > 6 ? "C" : "P"; });
    race->changeRecord([](common::RegistreCursa& record) { record.tipusLlicencies = record.competicio = "P"; });
    TeamGroups groups;
    groups.primera = {{{TeamGroups::Points::scratch, 1, 3, common::CategorySet({"ELITE", "SUB23", "SUB21"})}}, 1, 1};
    writeGroups(*race, groups);
    setup::Scale scale;
    scale.places = {20, 18, 16, 14, 12, 10};
    scale.write(race->file("Punts per a Tascor.pts"), setup::Scale::Layout::challenge);

    const auto teams = ferClassificacioCursa(*race).front().teams;

    ASSERT_EQ(teams.size(), 2u);
    EXPECT_EQ(std::pair(teams[0].club, teams[0].puntsChallenge), std::pair(QString("B"), 18. + 16 + 14));
    EXPECT_EQ(std::pair(teams[1].club, teams[1].puntsChallenge), std::pair(QString("A"), 20. + 12 + 10));
}

TEST_F(TeamsTest, ByTheTimesOfGroupsOfCategories)
{
    const auto race = raceOfClubs("ABABBA", 8); // ELITE 1 4, SUB23 2 5, SUB21 3 6
    TeamGroups groups;
    groups.primera.grups = {{TeamGroups::Points::none, 1, 1, common::CategorySet({"ELITE"})},
        {TeamGroups::Points::none, 1, 1, common::CategorySet({"SUB23", "SUB21"})}};
    groups.primera.minimInscrits = groups.primera.puntuen = 2;
    writeGroups(*race, groups);
    const auto result = ferClassificacioCursa(*race).front();
    EXPECT_EQ(
        shown(result.teams), QStringList({"1 A 06:04:00 places 4 best 1 of 2", "2 B 06:06:00 places 6 best 4 of 2"}));
    race->changeRecord([](common::RegistreCursa& record) { record.modeEquips = 9; });
    EXPECT_EQ(shown(ferClassificacioCursa(*race).front().teams), shown(result.teams))
        << "the mixed rule has groups too";
    ASSERT_EQ(result.texts.size(), 2u) << "the series' file is for races of a series";
    EXPECT_EQ(result.texts[0].lines.mid(4, 7),
        QStringList({"A/Taller A", QString(42, u'-'), "Vidal,Oriol                ELITE  03:01:00  1",
            "Güell,Pau                  SUB21  03:03:00  3", QString(34, u' ') + "--------",
            QString(34, u' ') + "06:04:00", ""}));
    printing::escriureInformes({result}, installation().folders());
    EXPECT_EQ(platform::readLines(result.texts[0].path), result.texts[0].lines);
    EXPECT_EQ(platform::readLines(
                  platform::joined(platform::folderOf(race->folder()), "Inscrits_Equips_04-19-26_Cursa de prova.txt")),
        QStringList({"A ,  3", "B ,  3"}))
        << "the table of a season's teams looks for it under the race's date";
}

TEST_F(TeamsTest, InATeamTimeTrialTheTimesOfTheTeamsCountWhateverGroupsTheirRidersAreIn)
{
    const auto race = raceOfClubs("AAABBBB", 8);
    const common::CategorySet all({"ELITE", "SUB23", "SUB21"});
    TeamGroups groups;
    groups.primera = {{{TeamGroups::Points::none, 1, 4, all}}, 3, 3};
    groups.segona = groups.primera;
    writeGroups(*race, groups);
    race->changeRecord([&](common::RegistreCursa& record) {
        record.modalitat = installation().word(common::RaceType::contrarrellotgeEquips);
        record.codiEquips = "44"; // riders of the groups
    });
    race->store(common::Change::places, [](platform::Transaction& t) {
        t.run("INSERT INTO equips (club,temps,numeroClas,numeroCorredors) "
              "VALUES ('A','00:20:00',3,3),('B','00:21:00',3,4)");
    });
    const auto result = ferClassificacioCursa(*race).front();
    for (const auto& teams : {result.teams, result.secondTeams}) {
        ASSERT_EQ(teams.size(), 2u);
        EXPECT_EQ(std::tuple(teams[0].club, teams[0].temps, teams[0].temps2),
            std::tuple(QString("A"), QString("00:20:00"), QString("00:20:00")));
    }
    EXPECT_EQ(teamsOf(*race)[1].temps, "00:21:00");
}

TEST_F(TeamsTest, InSumsOfTimesAndPlacesMoreRidersAreBetterThanFewer)
{
    const common::CategorySet all({"ELITE", "SUB23", "SUB21"});
    for (const bool byTime : {true, false}) {
        const auto race = raceOfClubs("AABBB", byTime ? 8 : 7);
        TeamGroups groups;
        groups.perPuntometre = !byTime;
        groups.primera = {{{TeamGroups::Points::scratch, 1, 3, all}}, 1, 2};
        writeGroups(*race, groups);
        const auto teams = ferClassificacioCursa(*race).front().teams;
        ASSERT_EQ(teams.size(), 2u);
        EXPECT_EQ(teams[0].club, "B");
        EXPECT_EQ(teams[0].numeroClas, 3);
        platform::removeFolder(race->folder());
    }
}

TEST_F(TeamsTest, EachOfTwoClassificationsByPointsScoresWithinItsOwnGroups)
{
    const auto race = raceOfClubs("ABBA", 7); // ELITE 1 4, SUB23 2, SUB21 3
    const auto group = [](const QStringList& categories) {
        return TeamGroups::Group{TeamGroups::Points::scratch, 1, 2, common::CategorySet(categories)};
    };
    TeamGroups groups;
    groups.primera = {{group({"ELITE"}), group({"SUB23", "SUB21"})}, 1, 1};
    groups.segona = TeamGroups::Classification{{group({"ELITE", "SUB23", "SUB21"})}, 1, 1};
    writeGroups(*race, groups);
    setup::Scale scale;
    scale.places = {10, 6, 3, 1};
    scale.write(race->file("Punts per a Tascor.pts"), setup::Scale::Layout::challenge);
    platform::setLanguage(platform::Language::spanish); // the scale's name is the same there
    ferClassificacioCursa(*race);
    platform::setLanguage(platform::Language::catalan);
    const auto teams = teamsOf(*race);
    EXPECT_EQ(std::pair(teams[0].puntsChallenge, teams[1].puntsChallenge), std::pair(16., 16.));
    EXPECT_EQ(std::pair(teams[0].puntsChallenge2, teams[1].puntsChallenge2), std::pair(11., 9.));
    EXPECT_EQ(amounts(ridersOf(*race), &Rider::puntsChallenge), QStringList({"b1=10", "b2=10", "b3=6", "b4=6"}));

    race->changeRecord([](common::RegistreCursa& record) { record.modeEquips = 1, record.codiEquips = "22"; });
    ferClassificacioCursa(*race);
    EXPECT_EQ(teamsOf(*race)[0].puntsChallenge, 0) << "a season's table of teams would add them up";
}

TEST_F(TeamsTest, WhatARuleCannotBringTheSeriesIsRemarkedOn)
{
    const QString elite = "ELITE";
    const auto race = raceOfClubs("AB", 7);
    const auto kinds = setup::teamKinds(setup::Occasion::of(*race));
    const struct {
        const char* series;
        int rule;
        TeamGroups::Points points;
        bool perPuntometre;
        QString remark;
    } cases[] = {
        {"tiempo", 7, TeamGroups::Points::scratch, false, text::teamRuleBringsNothing.with(kinds[6].caption.trimmed())},
        {"puntos", 8, TeamGroups::Points::none, false, text::teamRuleBringsNothing.with(kinds[7].caption.trimmed())},
        {"puntos", 7, TeamGroups::Points::category, false, text::teamGroupsWithoutPoints.with(elite)},
        {"puntos", 7, TeamGroups::Points::scratch, true, text::teamPlacesNotForSeries},
        {"puntos", 7, TeamGroups::Points::scratch, false, {}},
    };
    race->changeRecord([](common::RegistreCursa& record) { record.tipusCompeticio = "CHALLENGE"; });
    for (const auto& c : cases) {
        SCOPED_TRACE(c.remark.toStdString());
        common::changeSeriesRecord(platform::folderOf(race->folder()), [&](common::RegistreChallenge& series) {
            series.tipus = c.series;
            series.perGeneral = "si";
        });
        race->changeRecord([&](common::RegistreCursa& record) { record.modeEquips = c.rule; });
        TeamGroups groups;
        groups.perPuntometre = c.perPuntometre;
        groups.primera = {{{c.points, 1, 1, common::CategorySet({elite})}}, 1, 1};
        writeGroups(*race, groups);
        ClassificationRun run(*race);
        race->store(common::Change::places, [&](platform::Transaction& t) { run.classify(t); });
        QStringList ofTeams;
        for (const QString& remark : run.remarks())
            if (remark.contains("equips"))
                ofTeams.append(remark);
        EXPECT_EQ(ofTeams, c.remark.isEmpty() ? QStringList() : QStringList(c.remark));
    }
}

TEST_F(TeamsTest, NothingOfAFormerRuleIsLeftForTheSeries)
{
    const auto race = raceOfClubs("ABABBA", 8);
    race->changeRecord([](common::RegistreCursa& record) {
        record.tipusCompeticio = "VOLTES";
        record.numEtapa = 1;
    });
    TeamGroups groups;
    groups.primera.grups = {{TeamGroups::Points::none, 1, 1, common::CategorySet({"ELITE"})}};
    groups.primera.minimInscrits = groups.primera.puntuen = 1;
    writeGroups(*race, groups);
    const auto classify = [&] {
        printing::escriureInformes(ferClassificacioCursa(*race), installation().folders());
        platform::removeFile(platform::joined(installation().folders().impresio, "informes.dat"));
    };
    const QString scorers = platform::joined(platform::folderOf(race->folder()), "001Equipos.txt");
    classify();
    ASSERT_TRUE(platform::exists(scorers));

    race->changeRecord([](common::RegistreCursa& record) { record.senseClasEquips = 1; });
    classify();
    EXPECT_FALSE(platform::exists(scorers));
    EXPECT_EQ(
        shown(teamsOf(*race)), QStringList({"0 A 00:00:00 places 0 best 0 of 0", "0 B 00:00:00 places 0 best 0 of 0"}));
}

TEST_F(TeamsTest, WithoutTheirGroupsTheTeamsStayAsTheyWereAndTheOperatorIsTold)
{
    const auto race = raceOfClubs("AB", 8);
    ClassificationRun run(*race);
    race->store(common::Change::places, [&](platform::Transaction& t) { run.classify(t); });
    EXPECT_EQ(run.remarks().size(), 1);
    EXPECT_TRUE(teamsOf(*race).empty());
}

TEST_F(TeamsTest, SchoolsWithoutPointsAreToldWhereTheyAreEntered)
{
    const auto race = raceOfClubs("AB", 1);
    race->changeRecord([](common::RegistreCursa& record) { record.modeEquips = int(common::TeamRule::schoolsCup); });
    const auto remarks = [&] {
        ClassificationRun run(*race);
        race->store(common::Change::places, [&](platform::Transaction& t) { run.classify(t); });
        return run.remarks().filter(text::scaleOfRaceSettings);
    };
    EXPECT_EQ(remarks().filter(".pts"), QStringList()) << "none was chosen";
    EXPECT_EQ(remarks().size(), 1);
    race->changeRecord([](common::RegistreCursa& record) { record.fitxerPuntsCursa = "Meus"; });
    EXPECT_EQ(remarks().filter("Meus.pts").size(), 1);

    // Somebody has only looked into their window.
    setup::Scale scale;
    const auto remarksOnScale = [&] {
        scale.write(race->file("Meus.pts"), setup::Scale::Layout::challenge);
        return remarks();
    };
    EXPECT_EQ(remarksOnScale().filter(text::schoolPlacesWithoutPoints).size(), 1);
    scale.places = {10, 8};
    EXPECT_EQ(remarksOnScale(), QStringList());
}

TEST_F(TeamsTest, ByThePointsOfGroupsOfCategories)
{
    const auto race = raceOfClubs("ABABCC", 7);
    TeamGroups groups;
    groups.primera.grups = {{TeamGroups::Points::scratch, 1, 2, common::CategorySet({"ELITE", "SUB23"})},
        {TeamGroups::Points::scratch, 2, 1, common::CategorySet({"SUB21"})}};
    groups.primera.minimInscrits = 2;
    groups.primera.puntuen = 2;
    writeGroups(*race, groups);
    setup::Scale scale;
    scale.places = {1000, 8, 5};
    scale.write(race->file("Punts per a Tascor.pts"), setup::Scale::Layout::challenge);
    platform::setLanguage(platform::Language::spanish); // the scale's name is the same there
    const auto result = ferClassificacioCursa(*race).front();
    platform::setLanguage(platform::Language::catalan);
    // ELITE and SUB23: 1 2 4 5; SUB21: 3 6. C has 5 without points and 6 with 8.
    QStringList points;
    for (const Team& team : result.teams)
        points.append(QString("%1 %2 %3").arg(team.clasificacio).arg(team.club).arg(team.puntsChallenge));
    EXPECT_EQ(points, QStringList({"1 A 1500", "2 B 13", "3 C 4"}));
    const QStringList lines = result.texts[0].lines;
    EXPECT_TRUE(lines.contains(QString(40, u' ') + "Güell,Pau                  SUB21        1    500,0"));
    EXPECT_TRUE(lines.contains(QString(83, u' ') + " 1500,0")) << lines.join(u'\n').toStdString();
}

TEST(TeamBreakdown, SaysInTheLanguageOfThePaperWhoHasTooFewRiders)
{
    const TeamGroups groups;
    const ScoreRules rules{groups.primera};
    const QStringList lines = pointsLines({TeamScore()}, rules, {}, {}, platform::Language::spanish).report;
    EXPECT_EQ(lines.filter("No se Clasifica").size(), 1) << lines.join(u'\n').toStdString();
}

TEST_F(TeamsTest, ByPlacesTheLeastWinsAndTooFewRidersHaveNoPlace)
{
    const auto race = raceOfClubs("ABCAABBB", 7);
    const common::CategorySet all({"ELITE", "SUB23", "SUB21"});
    TeamGroups groups;
    groups.perPuntometre = true;
    groups.primera = {{{TeamGroups::Points::scratch, 1, 2, all}}, 1, 2};
    groups.segona = TeamGroups::Classification{{{TeamGroups::Points::scratch, 1, 3, all}}, 1, 3};
    writeGroups(*race, groups);
    const auto result = ferClassificacioCursa(*race).front();
    const auto points = [](const std::vector<Team>& teams, double Team::*column, int Team::*place) {
        QStringList lines;
        for (const Team& team : teams)
            lines.append(QString("%1 %2 %3").arg(team.*place).arg(team.club).arg(team.*column));
        return lines;
    };
    // A 1 4 5, B 2 6 7 8, C 3
    EXPECT_EQ(points(result.teams, &Team::puntsChallenge, &Team::clasificacio), QStringList({"1 A 5", "2 B 8"}));
    EXPECT_EQ(
        points(result.secondTeams, &Team::puntsChallenge2, &Team::clasificacio2), QStringList({"1 A 10", "2 B 15"}));
    EXPECT_EQ(teamsOf(*race)[2].clasificacio, 0);
    ASSERT_EQ(result.texts.size(), 3u);
    EXPECT_EQ(result.texts[1].lines.last(), QString(90, u'-')) << "of C there is nothing to list";
    EXPECT_TRUE(result.texts[0].path.endsWith("BTT-2.txt"));
}

TEST_F(TeamsTest, SchoolsScoreByThePlacesInEachGroup)
{
    const auto race = raceOfClubs("ABABABC", 10);
    race->changeRecord([&](common::RegistreCursa& record) {
        record.fitxerPuntsCursa = "Escoles";
        record.tipusCompeticio = "CHALLENGE";
        record.numEtapa = 3;
    });
    setup::writeSelection(race->file("seleccion categorias.txt"),
        {{"1", common::CategorySet({"ELITE"})}, {"2", common::CategorySet({"SUB23", "SUB21"})}});
    setup::Scale scale;
    scale.places = {1000, 6, 3};
    scale.perInscrit = 1;
    race->store(common::Change::finishes,
        [](platform::Transaction& t) { t.run("UPDATE master SET retirat='R' WHERE club='C'"); });
    scale.write(platform::joined(platform::folderOf(race->folder()), "Escoles.pts"), setup::Scale::Layout::challenge);
    const auto result = ferClassificacioCursa(*race).front();
    // ELITE 1(A) 4(B); the others 2(B) 3(A) 5(A) 6(B, without points)
    ASSERT_EQ(result.teams.size(), 3u);
    EXPECT_EQ(result.teams[2].puntsChallenge, 1) << "for its entry alone";
    EXPECT_EQ(result.teams[0].club, "A");
    EXPECT_EQ(result.teams[0].puntsChallenge, 1000 + 6 + 3 + 3);
    EXPECT_EQ(result.teams[1].puntsChallenge, 6 + 1000 + 3);
    EXPECT_EQ(result.teams[1].temps, "03:02:00") << "that of its first rider";
    ASSERT_EQ(result.texts.size(), 4u) << "the third takes the file of a second classification away";
    EXPECT_TRUE(result.texts[1].path.endsWith("\\003Equipos.txt"));
    EXPECT_EQ(result.texts[1].lines.value(1), "Vidal,Oriol,ELITE,40000001,A,Taller A,03:01:00");

    race->changeRecord([&](common::RegistreCursa& record) {
        record.modalitat = installation().word(common::RaceType::sprintsPerPunts);
        record.ordreGeneral = "voltes,[puntos] DESC,arribada";
    });
    changeRiders(*race, [](Rider& rider) { rider.puntos = rider.dorsal; });
    const auto byPoints = ferClassificacioCursa(*race).front();
    // ELITE 4(B) 1(A); the others 6(B) 5(A) 3(A) 2(B, without points)
    EXPECT_EQ(byPoints.teams[0].club, "B");
    EXPECT_EQ(byPoints.teams[0].puntsChallenge, 1000 + 1000 + 3) << "the places of a points race";

    race->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'SUB23')", "'ELITE')"); });
    // ELITE 4(B) 1(A), SUB23 5(A) 2(B)
    const auto divided = ferClassificacioCursa(*race).front();
    for (const Team& team : divided.teams)
        if (team.club != "C")
            EXPECT_EQ(team.puntsChallenge, 1000 + 6 + 3) << "who rides in no race takes no place";
}

TEST_F(TeamsTest, CapitalsMakeNoSecondTeamAndAHundredHoursArePrintedWhole)
{
    const auto race = raceOfClubs("AAA", 1);
    changeRiders(*race, [](Rider& rider) {
        rider.club = rider.dorsal == 2 ? "C.C. PEÑALMENA" : "C.C. Peñalmena";
        rider.temps = "34:00:01";
    });
    const auto result = ferClassificacioCursa(*race).front();
    EXPECT_EQ(shown(result.teams), QStringList("1 C.C. Peñalmena 102:00:03 places 6 best 1 of 3"));
    EXPECT_EQ(printing::informesDe(result).lines(printing::Report::equips).filter(" 102:00:03").size(), 1);
}

}
