#include "challenge/standings/stored_standings.h"
#include "challenge/start_orders/start_orders.h"
#include "support/office.h"
#include "support/series/small_series.h"

namespace challenge {

using StartOrdersOfASeries = test::Office;

TEST_F(StartOrdersOfASeries, EndWithTheLeaderAndLeaveOutWhoHasLeft)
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

TEST_F(StartOrdersOfASeries, StartingGridsRunGroupByGroupWithEachLeaderInFront)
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

}
