#include "challenge/computation/season_fixture.h"
#include "challenge/lists/team_lists.h"
#include "challenge/standings/stored_standings.h"
#include "common/race/team_rule.h"
#include "platform/files/files.h"
#include "racedata/clubs/team_table.h"
#include "results/texts.h"

namespace challenge {

class TeamTotals : public SeasonFixture {
protected:
    /// In both classifications.
    static Team withCounted(int riders, Team team)
    {
        team.numeroClas = team.numeroClas2 = riders;
        team.clasificacio2 = team.clasificacio, team.temps2 = team.temps;
        return team;
    }
};

TEST_F(TeamTotals, ATeamByTimeNeedsATimeInEveryStageButThePrologueAndThoseThatRankNoTeams)
{
    Season tour(installation(), Season::Kind::stages);
    tour.set([](auto& settings) { settings.equipsDada1 = 4; });
    const std::vector<Rider> riders = {timed(1, 1, "00:20:00")};
    tour.addRace(riders, {team("Peña", 0, ""), team("Vic", 0, ""), team("Olot", 0, "")},
        [](auto& record) { record.prolog = 1; });
    const std::vector<Team> trial
        = {team("PEÑA", 1, "00:20:00"), team("Vic", 2, "00:21:00"), team("Olot", 3, "00:22:00")};
    tour.addRace(riders, trial, [this](auto& record) {
        record.modalitat = installation().word(common::RaceType::contrarrellotgeEquips);
        record.modeEquips = int(common::TeamRule::groupsByTime); // of the other stages; here riders are not counted
        record.tempsEquipPerTres = 1;
    });
    // Vic had only two riders, and of one of Olot's nobody took the time.
    tour.addRace(riders, {team("Peña", 1, "09:00:00"), team("Vic", 0, "06:00:00"), team("Olot", 2, "99:99:99")});
    tour.addRace(riders, {team("Peña", 0, ""), team("Vic", 0, ""), team("Olot", 0, "")},
        [](auto& record) { record.senseClasEquips = 1; });
    // Heats have left places and no times.
    tour.addRace(riders, {team("Peña", 1, "99:99:99"), team("Vic", 2, "99:99:99"), team("Olot", 3, "99:99:99")});

    const Standings standings = standingsOf(tour);

    ASSERT_EQ(standings.teams.size(), 3u);
    EXPECT_EQ(standings.teams[0].tempsTotal, "10:00:00");
    EXPECT_EQ(standings.teams[2].tempsTotal, "10:06:00");
    EXPECT_EQ(standings.teams[2].retirat, Status::arrived);
    EXPECT_EQ(standings.teams[0].retirat, Status::arrived);
    EXPECT_EQ(standings.teams[1].retirat, Status::withdrawn);
}

TEST_F(TeamTotals, ATeamByTimeThatHasLostRidersStandsBehindThoseWithAll)
{
    Season tour(installation(), Season::Kind::stages);
    tour.set([](auto& settings) { settings.nombreClasEquips = 2; });
    tour.addRace({timed(1, 1, "02:00:00")},
        {withCounted(3, team("Reus", 1, "06:00:00")), withCounted(3, team("Vic", 2, "06:01:00")),
            withCounted(3, team("Olot", 3, "06:05:00"))});
    tour.addRace({timed(1, 1, "02:00:00")},
        {withCounted(3, team("Olot", 1, "06:00:00")), withCounted(3, team("Vic", 2, "06:01:00")),
            withCounted(2, team("Reus", 3, "04:00:00"))});
    standingsOf(tour);

    const Standings standings = readStandings(tour.series());

    for (const auto table : {TeamTable::first, TeamTable::second}) {
        QStringList teams;
        for (const auto& team : classificaEquips(standings, table))
            teams << team->club + u' ' + team->tempsTotal;
        EXPECT_EQ(teams, (QStringList{"Vic 12:02:00", "Olot 12:05:00", "Reus 10:00:00"}));
    }

    common::Series onCard = tour.series();
    platform::Transaction transaction(onCard.database());
    transaction.run("ALTER TABLE equips DROP COLUMN numeroClas");
    transaction.commit();
    EXPECT_EQ(readStandings(onCard).teams.size(), 3u) << "one from before, on a card that is locked";
}

TEST_F(TeamTotals, ATeamByPointsPaysForStayingAwayOnceItHasJoined)
{
    Season cup(installation(), Season::Kind::points);
    cup.set([](auto& settings) { settings.minCorredorsEquip = 3, settings.penalMinim = 12; });
    const auto ofCup = [](Rider& r) { r.copa = "*", r.club = "Vic"; };
    const auto penalised = [](auto& record) { record.penalitzacioEquips = 1; };
    cup.addRace({with(scored(1, 1, 9), ofCup), with(scored(2, 2, 5), ofCup), with(scored(3, 3, 1), ofCup)},
        {team("Vic", 1, "", 15.5)}, penalised);
    cup.addRace({scored(1, 1, 9)}, {team("Olot", 1, "", 4)}, penalised);
    standingsOf(cup);

    const Standings standings = readStandings(cup.series());

    EXPECT_EQ(std::tuple(standings.teams[0].punts, standings.teams[0].copa), std::tuple(3.5, "*"));
    EXPECT_EQ(std::tuple(standings.teams[1].punts, standings.teams[1].copa), std::tuple(4, ""));
    EXPECT_EQ(standings.teams[0].results[1].points, -12);
    EXPECT_EQ(storedText(cup, "SELECT puntsChallenge1 FROM equips WHERE club='Vic'"), "00015500-120000000");
}

TEST_F(TeamTotals, ATeamByPointsMustHaveComeToEnoughRaces)
{
    for (const int fewestRiders : {0, 1}) {
        Season cup(installation(), Season::Kind::points, QString("00%1 Copa").arg(fewestRiders + 1));
        cup.set([&](auto& settings) { settings.minCorredorsEquip = fewestRiders; });
        cup.addRace({scored(1, 1, 9)}, {team("Vic", 1, "", 15), team("Olot", 2, "", 9)});
        for (int race = 2; race <= 3; ++race)
            cup.addRace({scored(1, 1, 9)}, {team("Olot", 1, "", 4)}, [](auto& record) { record.xifraRepte2 = 70; });

        const Standings standings = standingsOf(cup);

        ASSERT_EQ(standings.teams.size(), 2u);
        EXPECT_EQ(standings.teams[0].retirat, Status::withdrawn) << fewestRiders;
        EXPECT_EQ(standings.teams[1].retirat, Status::arrived) << fewestRiders;
    }
}

TEST_F(TeamTotals, ATeamPaysOnceForTooFewRidersAndNeverForEnough)
{
    constexpr int byFirstRiders = 1, byPointsOfGroups = 7;
    const struct {
        const char* what;
        int rule, place, riders, points;
    } cases[] = {
        {"the race has taken the penalty off", byFirstRiders, 2, 2, 0},
        {"enough riders, but none with points", byPointsOfGroups, 0, 3, 0},
        {"too few, and the race takes nothing off", byPointsOfGroups, 0, 2, -12},
    };
    Season cup(installation(), Season::Kind::points);
    cup.set([](auto& settings) { settings.minCorredorsEquip = 3, settings.penalMinim = 12, settings.equipsDada1 = 2; });
    cup.addRace({scored(1, 1, 9)}, {team("Vic", 1, "", 20)});
    for (const auto& c : cases)
        cup.addRace({scored(1, 1, 9)}, {team("Vic", c.place, "", 0, c.riders)},
            [&](auto& record) { record.modeEquips = c.rule, record.penalitzacioEquips = 1; });

    const TeamStanding vic = standingsOf(cup).teams.at(0);

    for (size_t race = 1; const auto& c : cases) {
        EXPECT_EQ(vic.results.at(race).points, c.points) << c.what;
        EXPECT_EQ(vic.results.at(race++).riders, c.riders) << c.what;
    }
}

TEST_F(TeamTotals, RankedByGroupsATeamHasThePointsThatItWasGivenWhateverItsRidersBrought)
{
    Season cup(installation(), Season::Kind::points);
    cup.set([](auto& settings) { settings.equipsDada1 = 2; });
    const auto byGroups = [](auto& record) { record.modeEquips = int(common::TeamRule::groupsByPoints); };
    const std::vector<Rider> riders = {scored(1, 1, 9)};
    cup.addRace(riders, {withCounted(2, team("Vic", 1, "", 20)), withCounted(0, team("Olot", 0, "", 5))}, byGroups);
    cup.addRace(riders, {withCounted(2, team("Vic", 1, "", -3)), withCounted(0, team("Olot", 0, "", -1))}, byGroups);

    const Standings standings = standingsOf(cup);

    QStringList points;
    for (const auto& team : classificaEquips(standings, TeamTable::first))
        points.append(QString("%1 %2").arg(team->club).arg(team->punts));
    EXPECT_EQ(points, (QStringList{"Vic 17", "Olot 4"}));
}

TEST_F(TeamTotals, BothTeamClassificationsListTheClubsWithMarkedRiders)
{
    Season cup(installation(), Season::Kind::points);
    cup.set([](auto& settings) { settings.repartiment = "no sacar", settings.nombreClasEquips = 2; });
    const auto ofCup = [](Rider& r) { r.copa = "*", r.club = "Vic"; };
    cup.addRace({scored(1, 1, 9)});
    EXPECT_EQ(computed(cup).remarks, QStringList(text::nobodyIsMarked));
    Team vic = team("Vic", 1, "", 15), olot = team("Olot", 2, "", 9);
    vic.puntsChallenge2 = 12, olot.puntsChallenge2 = 14;
    cup.addRace(
        {with(scored(1, 1, 9), ofCup), with(scored(2, 2, 5), ofCup), with(scored(3, 3, 1), ofCup)}, {vic, olot});

    const Standings standings = standingsOf(cup);

    const TeamList second = classificaEquips(standings, TeamTable::second);
    ASSERT_EQ(second.size(), 1u);
    EXPECT_EQ(second.front()->club, "Vic");
}

TEST_F(TeamTotals, TheListOfTheClubsThatScoreIsFoundUnderAnotherDriveLetter)
{
    Season cup(installation(), Season::Kind::points);
    platform::writeLines(platform::joined(installation().folders().masters, "Copa.csv"), {"VIC,1"});
    cup.set([](auto& settings) { settings.llistaEquips = "F:\\Brunvel\\Masters\\Copa.csv"; });
    cup.addRace({scored(1, 1, 9)}, {team("Olot", 1, "", 15), team("Vic", 2, "", 9)});

    const Computed computed = this->computed(cup);

    EXPECT_EQ(computed.remarks, QStringList());
    const TeamList teams = classificaEquips(computed.standings, TeamTable::first);
    ASSERT_EQ(teams.size(), 1u);
    EXPECT_EQ(teams.front()->club, "Vic");
}

TEST_F(TeamTotals, TheListOfTheClubsThatScoreIsReadHoweverASpreadsheetHasSavedIt)
{
    const QString path = platform::joined(installation().folders().masters, "Copa.csv");
    Season cup(installation(), Season::Kind::points);
    cup.set([&](auto& settings) { settings.llistaEquips = path; });
    cup.addRace({scored(1, 1, 9)}, {team("Olot", 1, "", 15), team("C.C. Català", 2, "", 9)});
    for (const char* content : {"C.C. Català;1\r\n", "\"C.C. CATALÀ\",1\r\n"}) {
        platform::writeBytes(path, content); // in UTF-8
        const Standings standings = standingsOf(cup);
        const TeamList teams = classificaEquips(standings, TeamTable::first);
        ASSERT_EQ(teams.size(), 1u) << content;
        EXPECT_EQ(teams.front()->club, "C.C. Català");
    }
}

TEST_F(TeamTotals, ClubsThatARaceDidNotClassifyStayOutOfTheTeamsWhenItsRiderListIsLookedAt)
{
    const auto of = [](const char* club) { return [club](Rider& r) { r.club = club; }; };
    for (const int place : {1, 0}) { // or no team has enough riders for one
        Season cup(installation(), Season::Kind::points, QString("00%1 Copa").arg(place));
        cup.set([](auto& settings) { settings.minCorredorsEquip = 2, settings.penalMinim = 5; });
        cup.addRace({with(scored(1, 1, 9), of("Vic")), with(scored(2, 2, 5), of("NO CLUB"))},
            {team("Vic", place, "", 0, 1)}, [](auto& record) { record.penalitzacioEquips = 1; });
        const auto race = cup.race(1);
        race->store(common::Change::riders, [&](platform::Transaction& t) { racedata::gravaEquips(t, *race); });

        const Standings standings = standingsOf(cup);

        ASSERT_EQ(standings.teams.size(), 1u) << place;
        EXPECT_EQ(standings.teams[0].club, "Vic");
    }
}

}
