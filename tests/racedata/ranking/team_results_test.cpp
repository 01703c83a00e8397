#include "racedata/ranking/team_results.h"

#include <gtest/gtest.h>

namespace racedata {

TEST(TeamResults, TeamsThatAreLevelStandByNameWhoeverWasRegisteredFirst)
{
    std::vector<Rider> riders(3);
    std::vector<Team> registered(2);
    riders[0].club = registered[0].club = "C.C. Vallverd";
    riders[1].club = registered[1].club = "C.C. Montclar";
    riders[2].club = "U.C. Àger";
    QStringList names;
    std::vector<Team> teams = equipsDe(riders, hasTeam, registered);
    classificaEquips(teams, common::Ordering::parse("temps;"));
    for (const Team& team : teams)
        names.append(team.club);
    EXPECT_EQ(names, QStringList({"C.C. Montclar", "C.C. Vallverd", "U.C. Àger"}));
}

TEST(TeamResults, AClubIsOneTeamHoweverItIsSpeltAndAWordForNoneIsNoTeam)
{
    std::vector<Rider> riders;
    for (const char* club : {"E.C. Alcañiz", "EC ALCAÑIZ", "E. C. Alcañiz", "E.C.Alcañiz", "EC Alcanar", "", "NO CLUB",
             "Sin club", "sense club", "Sin equipo", "Independiente", "-", "---"}) {
        riders.emplace_back();
        riders.back().club = club;
    }
    const std::vector<Team> teams = equipsDe(riders, hasTeam, {});
    ASSERT_EQ(teams.size(), 2);
    EXPECT_EQ(teams[0].club, "E.C. Alcañiz");
    EXPECT_EQ(teams[0].numeroCorredors, 4);
    EXPECT_EQ(teams[1].club, "EC Alcanar");
}

}
