#include "challenge/computation/season_fixture.h"
#include "challenge/paper/standings_paper.h"
#include "challenge/standings/stored_standings.h"
#include "challenge/texts.h"
#include "platform/files/files.h"

namespace challenge {

class RiderTotals : public SeasonFixture { };

TEST_F(RiderTotals, ByTimeAddsPenaltiesTakesOffBonusesAndKeepsThousandthsApart)
{
    Season tour(installation(), Season::Kind::stages);
    tour.addRace({with(timed(1, 1, "01:00:00"), [](Rider& r) { r.bonifTemps = "00:00:10", r.centesimesTotals = 700; }),
        with(timed(2, 2, "01:00:00"), [](Rider& r) { r.centesimesTotals = 100; }), timed(3, 3, "01:00:05"),
        timed(4, 4, "01:00:05"), unplaced(5, Status::notArrived)});
    const auto changed = [](Rider& r) { r.dorsal = 44, r.club = "C.C. Nou", r.cognom1 = "MUNOZ", r.DNI += ' '; };
    tour.addRace({with(timed(4, 1, "00:59:25"), changed), timed(3, 2, "00:59:25"), timed(2, 3, "00:59:30"),
        with(timed(1, 4, "00:59:30"), [](Rider& r) { r.penalTemps = "00:00:10", r.centesimesTotals = 500; }),
        timed(5, 5, "00:10:00"), timed(6, 6, "00:10:00")});

    const Computed result = computed(tour);
    const Standings& standings = result.standings;
    EXPECT_EQ(result.remarks, QStringList(text::ridersRodeOnAfterLeaving.with(5)));

    // All four have 1:59:30. Without thousandths and with five place points each, the last stage decides.
    EXPECT_EQ(general(standings), (QList{44, 3, 2, 1}));
    EXPECT_EQ(riderOf(standings, 1).tempsTotal, "01:59:30");
    EXPECT_EQ(riderOf(standings, 1).centesimesTotals, 1200);
    EXPECT_EQ(riderOf(standings, 44).club, "C.C. Nou");
    EXPECT_EQ(riderOf(standings, 44).puntometre, 5);
    EXPECT_EQ(riderOf(standings, 5).retirat, Status::withdrawn);
    EXPECT_EQ(riderOf(standings, 5).etapaRet, 1);
    EXPECT_EQ(riderOf(standings, 6).retirat, Status::withdrawn);
    EXPECT_EQ(
        storedText(tour,
            "SELECT tempsChallenge||'/'||bonifChallenge||'/'||puntometro1||'/'||tipoclas FROM master WHERE dorsal=1"),
        "01:00:0000:59:3000:00:00/00:00:1000:00:0000:00:00/000010000040000000/CC0");
}

TEST_F(RiderTotals, ByTimeALappedRiderNeverStandsBeforeWhoRodeFurther)
{
    Season cup(installation(), Season::Kind::stages);
    const auto lapped = [](Rider& rider) { rider.voltes = 1; };
    const auto twiceLapped = [](Rider& rider) { rider.voltes = 2; };
    cup.addRace({timed(1, 1, "00:40:00"), timed(7, 2, "00:41:00"), with(timed(4, 3, "00:30:15"), lapped),
                    with(timed(10, 4, "00:33:00"), lapped), with(timed(13, 5, "00:21:00"), twiceLapped),
                    with(timed(16, 6, "99:99:99"), lapped), timed(2, 1, "00:20:00"), unplaced(5, Status::notArrived)},
        {}, [&](common::RegistreCursa& record) {
            record.categoriaCursa = installation().word(common::RaceCategory::mountainBike);
            record.numGrups = 2;
            record.grup(1).voltes = 4;
            record.grup(1).categories = "'ELITE')";
            record.grup(2).voltes = 2;
            record.grup(2).categories = "'SUB23','SUB21')";
        });
    const Standings standings = standingsOf(cup);
    EXPECT_EQ(general(standings), QList<int>({1, 7, 4, 10, 13, 16, 2})) << "the shorter race comes last";
    QStringList times;
    for (const int bib : {4, 10, 13, 16, 5})
        times << riderOf(standings, bib).tempsTotal;
    EXPECT_EQ(times, (QStringList{"00:41:01", "00:44:00", "00:44:01", "00:44:01", "00:20:00"}))
        << "who has no time gets the last of his group";
}

TEST_F(RiderTotals, ByTimeWhoeverRodeTheLongerRacesStandsInFront)
{
    const struct {
        const char* name;
        common::Grup longer, shorter;
    } cases[] = {
        {"001 Voltes", {.voltes = 4}, {.voltes = 2}},
        {"002 Quilometres", {.km = 100, .voltes = 1}, {.km = 60, .voltes = 1}},
    };
    for (const auto& c : cases) {
        Season cup(installation(), Season::Kind::stages, c.name);
        const auto withGroups = [&](common::RegistreCursa& record) {
            record.numGrups = 2;
            record.grup(1) = c.longer;
            record.grup(1).categories = "'ELITE')";
            record.grup(2) = c.shorter;
            record.grup(2).categories = "'SUB23','SUB21')";
        };
        const auto elite = [](Rider& rider) { rider.categoria = "ELITE"; };
        cup.addRace({timed(1, 1, "00:40:00"), timed(2, 1, "00:25:00"), timed(5, 2, "00:26:00")}, {}, withGroups);
        // 2 has been promoted.
        cup.addRace(
            {timed(1, 1, "00:40:00"), with(timed(2, 2, "00:50:00"), elite), timed(5, 1, "00:20:00")}, {}, withGroups);
        EXPECT_EQ(general(standingsOf(cup)), QList<int>({1, 2, 5})) << c.name;
    }
}

TEST_F(RiderTotals, PointsTakenAwayInOneRaceComeOffThoseOfTheOthers)
{
    Season cup(installation(), Season::Kind::points);
    cup.addRace({scored(1, 1, 20), scored(2, 2, 15)});
    cup.addRace({scored(1, 2, -7), scored(2, 1, 0)});
    EXPECT_EQ(general(standingsOf(cup)), (QList{2, 1}));
    EXPECT_EQ(riderOf(standingsOf(cup), 1).punts, 13);
}

TEST_F(RiderTotals, WhoNeedNotFinishEveryStageGetsTheLastRidersTime)
{
    Season tour(installation(), Season::Kind::stages);
    tour.set([](auto& settings) { settings.acabar = "no terminar"; });
    tour.addRace({timed(1, 1, "01:00:00"), timed(2, 2, "01:10:00")});
    const auto lostTime = [](Rider& rider) { rider.centesimesTotals = 500; };
    tour.addRace({timed(3, 1, "02:00:00"), timed(1, 2, "02:20:00"), with(unplaced(2, Status::withdrawn), lostTime)});

    const Standings standings = standingsOf(tour);

    EXPECT_EQ(riderOf(standings, 3).tempsTotal, "03:10:00");
    EXPECT_EQ(riderOf(standings, 2).tempsTotal, "03:30:00");
    EXPECT_EQ(riderOf(standings, 2).centesimesTotals, 0);
    EXPECT_EQ(general(standings), (QList{3, 1, 2}));
}

TEST_F(RiderTotals, ThreeWeeksGoBeyondAHundredHours)
{
    Season tour(installation(), Season::Kind::stages);
    for (int stage = 1; stage <= 21; ++stage)
        tour.addRace({timed(2, 1, "04:10:07"), timed(1, 2, "04:50:00")},
            {team("C.C. Vallverd", 2, "14:30:00"), team("U.C. Riudecols", 1, "12:30:21")});
    standingsOf(tour);

    const Standings standings = readStandings(tour.series());

    EXPECT_EQ(general(standings), (QList{2, 1}));
    EXPECT_EQ(riderOf(standings, 2).tempsTotal, "87:32:27");
    EXPECT_EQ(riderOf(standings, 1).tempsTotal, "101:30:00");
    EXPECT_EQ(standings.teams[0].tempsTotal, "304:30:00");
    EXPECT_EQ(standings.teams[1].tempsTotal, "262:37:21");
    EXPECT_EQ(standings.teams[1].clasificacio, 1);
}

TEST_F(RiderTotals, PassesCountOnlyWithAFinishUnlessTheRaceIsStillOn)
{
    Season tour(installation(), Season::Kind::stages);
    tour.set([](auto& settings) { settings.marcaMuntanya = settings.marcaMetesVolants = "S"; });
    const auto passes = [](Rider& r) {
        r.puntsMV = 13, r.llocsMV = "102", r.ultimpasMV = "312";
        r.puntsMunt = 135, r.llocsCatPort = "01001", r.ultimpasMunt = "3205";
        r.puntsES = 4, r.puntsRegularitat = 25;
    };
    tour.addRace({with(timed(1, 1, "01:00:00"), passes)});
    tour.addRace(
        {with(timed(1, 1, "01:00:00"), [](Rider& r) { r.puntsMV = 1, r.llocsMV = "001", r.ultimpasMV = "101"; })});
    tour.addRace({with(unplaced(1, Status::notArrived), passes), timed(2, 1, "01:00:00")});

    const RiderStanding after = riderOf(standingsOf(tour), 1);
    EXPECT_EQ(std::tuple(after.puntsMV, after.llocsMV, after.ultimpasMV), std::tuple(14, "010003", "02101"));
    EXPECT_EQ(
        std::tuple(after.puntsMunt, after.llocsMunt, after.ultimpasMunt), std::tuple(135, "0001000001", "013205"));
    EXPECT_EQ(after.puntsES, 0);
    EXPECT_EQ(storedText(tour, "SELECT UltimpasMvEtapa FROM master WHERE dorsal=1"), "0139021100000000");

    const RiderStanding during = riderOf(computed(tour, true).standings, 1);
    EXPECT_EQ(std::tuple(during.puntsMV, during.ultimpasMV, during.puntsReg), std::tuple(27, "03312", 50));
}

TEST_F(RiderTotals, ByPointsCountsRacesWithPriorityFirstThenTheBest)
{
    Season cup(installation(), Season::Kind::points);
    cup.addRace({scored(1, 1, 30), scored(2, 2, 20), scored(3, 3, 10)});
    cup.addRace({scored(2, 1, 12.5), scored(3, 2, 10)}, {}, [](auto& record) { record.prioritatPuntuacio = 1; });
    cup.addRace(
        {scored(4, 1, 30), scored(1, 2, 25), scored(3, 3, 20)}, {}, [](auto& record) { record.provesPuntuables = 2; });

    const Standings standings = standingsOf(cup);

    // 2 has 12.5 + 20. The others have 30: 1 and 4 with a victory, and 1 with a second place as well.
    EXPECT_EQ(general(standings), (QList{2, 1, 4, 3}));
    EXPECT_EQ(riderOf(standings, 2).punts, 32.5);
    EXPECT_EQ(riderOf(standings, 1).punts, 30);
    EXPECT_EQ(riderOf(standings, 1).llocs, "0101");
    EXPECT_EQ(storedText(cup, "SELECT puntsChallenge1||'/'||tipoclas||'/'||TipoCursa FROM master WHERE dorsal=4"),
        "0000000000300000/00C0/XCX");
    EXPECT_EQ(storedText(cup, "SELECT substr(puntsChallenge2, 1, 16) FROM master WHERE dorsal=1"), "0000003000250000");
}

TEST_F(RiderTotals, HowManyRacesCountHoldsWhicheverBecomesTheLast)
{
    Season cup(installation(), Season::Kind::points);
    const QString first = cup.addRace({scored(1, 1, 20), scored(2, 2, 12)});
    cup.addRace({scored(1, 1, 20), scored(2, 2, 12), scored(3, 3, 5)});
    cup.addRace({scored(2, 1, 20), scored(1, 2, 1)}, {},
        [](auto& record) { record.provesPuntuables = 2, record.xifraRepte1 = 70; });
    const auto points = [&] {
        const Standings standings = standingsOf(cup);
        return std::tuple(general(standings), riderOf(standings, 1).punts, riderOf(standings, 2).punts);
    };
    const auto bestTwo = std::tuple(QList{1, 2}, 40.0, 32.0);
    EXPECT_EQ(points(), bestTwo);

    platform::move(first, platform::joined(cup.folder(), "26-05-01 Cursa 1"));
    EXPECT_EQ(points(), bestTwo) << "without the one who has ridden only once";
    const Standings standings = readStandings(cup.series());
    EXPECT_EQ(StandingsPaper::read(cup.series(), standings).record.racesThatCount(3), 2) << "as the reports say";

    cup.race(3)->changeRecord([](auto& record) { record.provesPuntuables = common::RegistreCursa::everyRace; });
    EXPECT_EQ(points(), std::tuple(QList({2, 1, 3}), 41.0, 44.0)) << "the last race has the last word";
}

TEST_F(RiderTotals, TiesAreBrokenByThePlacesAmongThoseWhoScore)
{
    // The other riders are ahead of them.
    const auto scoring = [](int bib, int place, int among, double points) {
        return with(scored(bib, place, points), [&](Rider& rider) {
            rider.clasChallenge = among;
            rider.copa = among > 0 ? "*" : "";
        });
    };
    const std::pair<const char*, void (*)(Settings&)> cases[] = {
        {"a group of categories", [](Settings& settings) { settings.perGeneral = "no", settings.perGrups = "si"; }},
        {"riders with the cup mark", [](Settings& settings) { settings.repartiment = "no sacar"; }},
    };
    for (const auto& [who, choose] : cases) {
        SCOPED_TRACE(who);
        Season cup(installation(), Season::Kind::points);
        cup.set(choose);
        cup.addRace({scoring(9, 1, 0, 0), scoring(1, 11, 1, 10), scoring(2, 12, 2, 8), scoring(3, 13, 3, 6)});
        cup.addRace({scoring(9, 1, 0, 0), scoring(3, 14, 1, 10), scoring(2, 15, 2, 8), scoring(1, 16, 3, 6)});

        const Computed result = computed(cup);

        EXPECT_EQ(general(result.standings).first(3), (QList{3, 1, 2}));
        EXPECT_EQ(riderOf(result.standings, 2).llocs, "0002");
        EXPECT_EQ(result.remarks, QStringList()) << "the others have places, though not among these";
    }
}

TEST_F(RiderTotals, CategoriesAndLapGroupsCountTheirOwnBestRaces)
{
    const struct {
        QString Settings::*scope;
        const char* order;
        double Rider::*points;
        double RiderStanding::*sum;
    } cases[] = {
        {&Settings::perCategories, "[puntsCat] DESC,[llocs] DESC,Ultimaclas,dorsal;", &Rider::puntsChallengeCat,
            &RiderStanding::puntsCat},
        {&Settings::perVoltes, "[puntsVol] DESC,[llocs] DESC,Ultimaclas,dorsal;", &Rider::puntsChallengeVolta,
            &RiderStanding::puntsVolta},
    };
    for (int number = 1; const auto& c : cases) {
        Season cup(installation(), Season::Kind::points, QString("00%1 Copa").arg(number++));
        cup.set([&](auto& settings) {
            settings.perGeneral = "no", settings.*c.scope = "si", settings.ordreGeneral = c.order;
        });
        const auto given = [&](int bib, int place, double points) {
            return with(scored(bib, place, 0), [&](Rider& r) { r.*c.points = points; });
        };
        cup.addRace({given(1, 1, 10), given(2, 2, 12)});
        cup.addRace({given(1, 1, 10), given(2, 2, 1)});
        cup.addRace({given(1, 1, 10), given(2, 2, 9)}, {}, [](auto& record) { record.provesPuntuables = 2; });

        const Standings standings = standingsOf(cup);

        EXPECT_EQ(general(standings), (QList{2, 1})) << c.order;
        EXPECT_EQ(std::tuple(riderOf(standings, 2).*c.sum, riderOf(standings, 1).*c.sum), std::tuple(21, 20));
    }
}

TEST_F(RiderTotals, ParticipationIsJudgedAnewByTheRacesCounted)
{
    Season cup(installation(), Season::Kind::points);
    const auto twoInThree = [](auto& record) { record.xifraRepte1 = 70; };
    cup.addRace({scored(1, 1, 9), unplaced(2, Status::notArrived), unplaced(3, Status::withdrawn), scored(4, 2, 5)});
    cup.addRace({scored(1, 1, 9), scored(2, 2, 5), scored(3, 3, 1)});
    cup.addRace({scored(1, 1, 9)}, {}, twoInThree);
    EXPECT_EQ(general(standingsOf(cup)), (QList{1, 2}));

    cup.addRace({scored(1, 1, 9), scored(4, 2, 5)}, {}, twoInThree);
    EXPECT_EQ(general(standingsOf(cup)), (QList{1, 4, 2}));

    cup.set([](auto& settings) { settings.acabar = "terminar"; });
    cup.addRace({unplaced(1, Status::notArrived)});
    EXPECT_EQ(general(calculaChallenge(cup.series(), {4})->standings), QList{1});
}

TEST_F(RiderTotals, WhereAllRacesMustBeFinishedOneWithoutPointsAsksForNone)
{
    Season cup(installation(), Season::Kind::points);
    cup.set([](auto& settings) { settings.acabar = "terminar"; });
    cup.addRace({scored(1, 1, 9), scored(2, 2, 5), scored(3, 3, 0), scored(4, 4, 1)});
    cup.addRace({scored(2, 1, 0), scored(1, 2, 0), scored(3, 3, 0), unplaced(4, Status::withdrawn)});
    EXPECT_EQ(general(standingsOf(cup)), (QList{1, 2}));
    cup.addRace({scored(1, 1, 9), scored(2, 2, 5), scored(3, 3, 1), scored(4, 4, 1)});
    EXPECT_EQ(general(standingsOf(cup)), (QList{1, 2}));
}

TEST_F(RiderTotals, ALastRaceThatWasCalledOffTakesNobodyOutWhoeverHasToFinish)
{
    Season cup(installation(), Season::Kind::points);
    cup.set([](auto& settings) { settings.acabar = "terminar"; });
    cup.addRace({scored(1, 1, 9), scored(2, 2, 5)});
    const auto hasCome = [](int bib) {
        return with(unplaced(bib, Status::notArrived), [](Rider& rider) { rider.puntsChallenge = 1; });
    };
    cup.addRace({hasCome(1), hasCome(2)});
    EXPECT_EQ(general(standingsOf(cup)), (QList{1, 2}));
}

TEST_F(RiderTotals, WhereAllRacesMustBeFinishedOneWithoutTheRidersCategoryAsksNothingOfHim)
{
    Season cup(installation(), Season::Kind::points);
    cup.set([](auto& settings) { settings.acabar = "terminar"; });
    const auto divide = [](const char* first, const char* second) {
        return [=](auto& record) { test::splitInTwo(record, first, second); };
    };
    // 1 and 4 are ELITE, 2 and 5 SUB23, 3 is SUB21.
    cup.addRace({scored(1, 1, 9), scored(4, 2, 5), scored(2, 1, 9), scored(5, 2, 5), scored(3, 3, 3)}, {},
        divide("'ELITE')", "'SUB23','SUB21')"));
    cup.addRace({scored(1, 1, 9), scored(3, 1, 9)}, {}, divide("'ELITE')", "'SUB21')"));
    EXPECT_EQ(general(standingsOf(cup)), (QList{1, 3, 2, 5})) << "4 has stayed at home";
    cup.addRace({scored(1, 1, 9), scored(2, 1, 9), scored(3, 2, 5)}, {}, divide("'ELITE')", "'SUB23','SUB21')"));
    EXPECT_EQ(general(standingsOf(cup)), (QList{1, 2, 3}));
    cup.addRace({scored(1, 1, 9)}, {}, [](auto& record) { record.categoriesProva = "'ELITE')"; });
    EXPECT_EQ(general(standingsOf(cup)), (QList{1, 2, 3}));
}

TEST_F(RiderTotals, WhoIsNotMarkedKeepsHisBibInAStageRace)
{
    for (const auto kind : {Season::Kind::stages, Season::Kind::points}) {
        Season season(installation(), kind, kind == Season::Kind::stages ? "001 Volta" : "002 Copa");
        season.set([](auto& settings) { settings.repartiment = "sacar"; });
        season.addRace({scored(7, 1, 9)});
        EXPECT_EQ(standingsOf(season).riders.at(0).dorsal, kind == Season::Kind::stages ? 7 : 0);
    }
}

}
