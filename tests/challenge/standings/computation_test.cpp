#include "challenge/standings/computation.h"

#include "challenge/lists/team_lists.h"
#include "challenge/reports/standings_paper.h"
#include "challenge/sheets/season_reports.h"
#include "challenge/standings/stored_standings.h"
#include "challenge/texts.h"
#include "common/race/team_rule.h"
#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/entries/team_table.h"
#include "results/texts.h"
#include "riders/texts.h"
#include "setup/categories/category_selection.h"
#include "setup/scales/prize_list.h"
#include "setup/texts.h"
#include "shell/texts.h"
#include "support/office.h"
#include "support/series/season.h"

namespace challenge {

namespace {

using racedata::Rider;
using racedata::Status;
using racedata::Team;
using test::scored;
using test::Season;
using test::timed;
using test::unplaced;

class Computing : public test::Office {
protected:
    static Computed computed(const Season& season, bool senseArribada = false)
    {
        common::Series series = season.series();
        return updateStandings(series, {int(series.raceNames().size()), senseArribada}).value();
    }
    static Standings standingsOf(const Season& season) { return computed(season).standings; }

    static QString storedText(const Season& season, const QString& select)
    {
        return season.series()
            .database()
            .readOne(select, {}, [](const platform::Row& row) { return row.text(0); })
            .value();
    }
};

const RiderStanding& riderOf(const Standings& standings, int bib)
{
    return standings.riders.at(
        size_t(std::ranges::find(standings.riders, bib, &Rider::dorsal) - standings.riders.begin()));
}

/// The bibs of the general, the leader first.
QList<int> general(const Standings& standings)
{
    std::multimap<int, int> byPlace;
    for (const RiderStanding& rider : standings.riders)
        if (rider.clasificacio > 0)
            byPlace.emplace(rider.clasificacio, rider.dorsal);
    QList<int> bibs;
    for (const auto& [place, bib] : byPlace)
        bibs.append(bib);
    return bibs;
}

Rider with(Rider rider, const std::function<void(Rider&)>& change)
{
    change(rider);
    return rider;
}

void writePrizes(const Season& season, const QString& name, std::vector<double> places)
{
    setup::Scale scale;
    scale.places = std::move(places);
    scale.write(platform::joined(season.folder(), name + ".prm"), setup::Scale::Layout::prizes);
}

Team team(const QString& club, int place, const QString& time, double points = 0, int riders = 4)
{
    Team made;
    made.club = club;
    made.clasificacio = place;
    made.temps = time;
    made.puntsChallenge = points;
    made.numeroCorredors = riders;
    return made;
}

TEST_F(Computing, InACupWhoeverGaveUpOneRaceMayRideTheNext)
{
    Season cup(installation(), Season::Kind::points);
    cup.set([](auto& settings) { settings.acabar = "terminar"; });
    cup.addRace({scored(1, 1, 9), unplaced(2, Status::withdrawn)});
    cup.addRace({scored(1, 1, 9), scored(2, 2, 5)});
    EXPECT_EQ(computed(cup).remarks, QStringList());
}

TEST_F(Computing, RidersWithoutLicenceAreTheSameByNameWhateverTheirBib)
{
    const auto unlicensed = [](Rider rider, const QString& surname, const QString& codiUCI = {}) {
        rider.DNI = rider.llicencia = QString::number(rider.dorsal).rightJustified(9, u'0');
        rider.codiUCI = codiUCI.isEmpty() ? rider.DNI : codiUCI;
        rider.nom = "Anna";
        rider.cognom1 = surname;
        rider.cognom2.clear();
        return rider;
    };
    Season cup(installation(), Season::Kind::points);
    cup.addRace({unlicensed(scored(24, 1, 25), "Zamora"), unlicensed(scored(7, 2, 20), "Roca"),
        unlicensed(scored(8, 3, 16), "Mas", "ESP20050301")});
    cup.addRace({unlicensed(scored(24, 1, 25), "Roca"), unlicensed(scored(124, 2, 20), "Zamora"),
        unlicensed(scored(9, 3, 16), "Mas", "ESP19750301")});
    // By now some of their numbers are known, and at the end they are forgotten again.
    Rider roca = unlicensed(scored(40, 1, 25), "Roca"), zamora = unlicensed(scored(24, 2, 20), "Zamora");
    roca.DNI = "46111222";
    zamora.llicencia = "55667788";
    cup.addRace({roca, zamora});
    cup.addRace({unlicensed(scored(41, 1, 25), "Roca")});
    QStringList riders;
    for (const RiderStanding& rider : standingsOf(cup).riders)
        riders << QString("%1 %2 %3").arg(rider.cognom1, rider.DNI).arg(rider.punts);
    riders.sort();
    EXPECT_EQ(riders, (QStringList{"Mas 000000008 16", "Mas 000000009 16", "Roca 46111222 95", "Zamora 000000024 65"}));
    EXPECT_EQ(historialCorredor(cup.series()).filter("NO PARTICIPA").size(), 7);
}

TEST_F(Computing, ABirthDateThatOneListKnowsStays)
{
    const char* const born = "ESP20080719";
    for (const auto& codes : {std::array{born, "000000001"}, {born, "46111222X"}, {"46111222X", born}}) {
        Season cup(installation(), Season::Kind::points, QString("00%1 Copa").arg(codes[0]) + codes[1]);
        for (const char* const code : codes)
            cup.addRace({with(scored(1, 1, 9), [&](Rider& rider) { rider.codiUCI = code; })});
        EXPECT_EQ(riderOf(standingsOf(cup), 1).codiUCI, born) << codes[0] << ", then " << codes[1];
    }
}

TEST_F(Computing, NamesakesOfARaceAreTwoPeopleUnlessANumberSaysOtherwise)
{
    const auto sotomayor = [](Rider rider, const QString& category, const QString& DNI = {}) {
        rider.DNI = DNI.isEmpty() ? QString::number(rider.dorsal).rightJustified(9, u'0') : DNI;
        rider.llicencia = rider.codiUCI = "";
        rider.nom = "Manuel", rider.cognom1 = "Sotomayor", rider.cognom2 = "";
        rider.categoria = category;
        return rider;
    };
    Season cup(installation(), Season::Kind::points);
    cup.addRace({sotomayor(scored(10, 1, 30), "MA-50"), sotomayor(scored(11, 2, 15), "CADET"),
        sotomayor(scored(12, 3, 9), "ELITE", "46111222"), sotomayor(scored(13, 4, 5), "ELITE", "46111222")});
    const QString race = platform::nameOf(
        cup.addRace({sotomayor(scored(10, 1, 30), "CADET"), sotomayor(scored(20, 2, 15), "MA-50"), scored(3, 3, 9)}));

    const Computed after = computed(cup);

    QStringList riders;
    for (const RiderStanding& rider : after.standings.riders)
        riders << QString("%1 %2 %3").arg(rider.cognom1, rider.categoria).arg(rider.punts);
    for (const char* const rider : {"Sotomayor MA-50 45", "Sotomayor CADET 45", "Sotomayor ELITE 9"})
        EXPECT_TRUE(riders.contains(rider)) << riders.join("; ").toStdString();
    const QString first = cup.series().raceNames().first();
    EXPECT_EQ(after.remarks.filter("dorsals 1"),
        (QStringList{
            text::ridersWithSameName.with(race, "10, 20"), text::ridersWithSameIdentity.with(first, "12, 13")}));

    Season tour(installation(), Season::Kind::stages, "001 Volta");
    for (int stage = 0; stage < 2; ++stage)
        tour.addRace({sotomayor(timed(10, 1, "01:00:00"), "ELITE"), sotomayor(timed(11, 2, "01:00:10"), "ELITE")});
    EXPECT_EQ(computed(tour).remarks, QStringList()) << "all stages know them by their bibs";
}

TEST_F(Computing, ByTimeALappedRiderNeverStandsBeforeWhoRodeFurther)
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

TEST_F(Computing, ByTimeWhoeverRodeTheLongerRacesStandsInFront)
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

TEST_F(Computing, ByTimeAddsPenaltiesTakesOffBonusesAndKeepsThousandthsApart)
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

TEST_F(Computing, WhoNeedNotFinishEveryStageGetsTheLastRidersTime)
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

TEST_F(Computing, ThreeWeeksGoBeyondAHundredHours)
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

TEST_F(Computing, ByPointsCountsRacesWithPriorityFirstThenTheBest)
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

TEST_F(Computing, HowManyRacesCountHoldsWhicheverBecomesTheLast)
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

TEST_F(Computing, TiesAreBrokenByThePlacesAmongThoseWhoScore)
{
    // The other riders are ahead of them.
    const auto scoring = [](int bib, int place, int among, double points) {
        return with(scored(bib, place, points), [&](Rider& rider) {
            rider.clasChallenge = among;
            rider.copa = among > 0 ? "*" : "";
        });
    };
    using Settings = common::RegistreChallenge;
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

TEST_F(Computing, WhoWasEnteredIntoTheMasterOfAChallengeWaitsThereForHisFirstRace)
{
    const auto enter = [](const Season& season, int bib) {
        common::Series series = season.series();
        platform::Transaction transaction(series.database());
        Rider rider = unplaced(bib, Status::notArrived);
        racedata::addRow(transaction, tables::riders, rider);
        transaction.commit();
    };
    const auto listed = [](const Season& season) {
        return storedText(season, "SELECT group_concat(dorsal) FROM (SELECT dorsal FROM master ORDER BY id)");
    };
    Season cup(installation(), Season::Kind::points);
    cup.addRace({scored(1, 1, 9), scored(2, 2, 5)});
    computed(cup);
    enter(cup, 80);
    enter(cup, 81);
    computed(cup);
    EXPECT_EQ(listed(cup), "1,2,80,81");
    EXPECT_EQ(readStandings(cup.series()).riders.size(), 2u);

    cup.addRace({scored(81, 1, 9), scored(1, 2, 5)});
    computed(cup);
    EXPECT_EQ(listed(cup).split(u',').count("81"), 1);
    EXPECT_TRUE(listed(cup).endsWith(",80"));

    Season tour(installation(), Season::Kind::stages);
    tour.addRace({timed(1, 1, "01:00:00")});
    enter(tour, 80); // from the list of a stage that he has left since
    computed(tour);
    EXPECT_EQ(listed(tour), "1");
}

TEST_F(Computing, CategoriesAndLapGroupsCountTheirOwnBestRaces)
{
    const struct {
        QString common::RegistreChallenge::*scope;
        const char* order;
        double Rider::*points;
        double RiderStanding::*sum;
    } cases[] = {
        {&common::RegistreChallenge::perCategories, "[puntsCat] DESC,[llocs] DESC,Ultimaclas,dorsal;",
            &Rider::puntsChallengeCat, &RiderStanding::puntsCat},
        {&common::RegistreChallenge::perVoltes, "[puntsVol] DESC,[llocs] DESC,Ultimaclas,dorsal;",
            &Rider::puntsChallengeVolta, &RiderStanding::puntsVolta},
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

TEST_F(Computing, WhoeverTakesPointsIntoAnotherCategoryIsNamedWhereHeChanges)
{
    using Settings = common::RegistreChallenge;
    const struct {
        const char* series;
        QString Settings::*scope;
        double Rider::*points;
    } cases[] = {{"001 Categories", &Settings::perCategories, &Rider::puntsChallengeCat},
        {"002 Voltes", &Settings::perVoltes, &Rider::puntsChallengeVolta}};
    for (const auto& each : cases) {
        SCOPED_TRACE(each.series);
        Season cup(installation(), Season::Kind::points, each.series);
        cup.set([&](auto& settings) { settings.perGeneral = "no", settings.*each.scope = "si"; });
        setup::writeSelection(platform::joined(cup.folder(), files::categorySelection),
            {{"ELITE", common::CategorySet({"ELITE"})}, {"SUB-23", common::CategorySet({"SUB21", "SUB23"})}});
        const auto in = [&](const char* category, int bib, double points) {
            return with(scored(bib, bib, 0), [&](Rider& r) { r.categoria = category, r.*each.points = points; });
        };
        const auto race = [&](const std::vector<Rider>& riders) {
            cup.addRace(riders, {}, [](auto& record) { test::splitInTwo(record, "'ELITE')", "'SUB21','SUB23')"); });
        };
        race({in("SUB23", 1, 10), in("SUB21", 2, 8), in("SUB23", 3, 0), in("ELITE", 4, 10)});
        EXPECT_EQ(computed(cup).remarks, QStringList());
        race({in("ELITE", 1, 10), in("SUB23", 2, 10), in("ELITE", 3, 8), in("ELITE", 4, 6)});
        EXPECT_EQ(computed(cup).remarks, QStringList(text::pointsOfOtherCategory.with("1 (SUB23 - ELITE)")));
        race({in("ELITE", 1, 10), in("SUB23", 2, 10)});
        EXPECT_EQ(computed(cup).remarks, QStringList()) << "it was told";
        EXPECT_EQ(calculaChallenge(cup.series(), {.lastRace = 3, .isAnew = true})->remarks,
            QStringList(text::pointsOfOtherCategory.with("1 (SUB23 - ELITE)")))
            << "race 1 may have been put right since";
    }
}

TEST_F(Computing, CategoriesThatAreInNoListOfTheSeriesAreTold)
{
    Season cup(installation(), Season::Kind::points);
    const auto in = [&](const char* category, int bib) {
        return with(scored(bib, bib, 10), [&](Rider& r) { r.categoria = category; });
    };
    cup.addRace({in("ELITE", 1), in("JUNIO", 2), in("JUNIO", 3)});
    EXPECT_EQ(computed(cup).remarks, QStringList()) << "in the general everybody is listed";
    cup.set([](auto& settings) { settings.perGeneral = "no", settings.perCategories = "si"; });
    setup::writeSelection(
        platform::joined(cup.folder(), files::categorySelection), {{"ELITE", common::CategorySet({"ELITE"})}});
    EXPECT_EQ(computed(cup).remarks,
        QStringList(text::categoriesInNoList.with("JUNIO (2)", text::dadesDeLaChallenge, text::triarCategories)));
}

TEST_F(Computing, ParticipationIsJudgedAnewByTheRacesCounted)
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

TEST_F(Computing, RidersWithoutIdentityStayOutAndAreNamed)
{
    Season cup(installation(), Season::Kind::points);
    const auto nameless = [](Rider& r) { r.DNI = " "; };
    const auto as = [](const char* identity) { return [=](Rider& r) { r.DNI = identity; }; };
    cup.addRace(
        {with(scored(7, 1, 9), nameless), with(scored(8, 2, 5), nameless), with(scored(1, 3, 12345), as("x12b"))});
    cup.addRace({with(scored(1, 1, 1), as("X12B"))});

    const Computed result = computed(cup);

    ASSERT_EQ(result.standings.riders.size(), 1u);
    EXPECT_EQ(result.standings.riders[0].punts, 9999 + 1);
    ASSERT_EQ(result.remarks.size(), 1);
    EXPECT_TRUE(result.remarks[0].contains("Cursa 1") && result.remarks[0].contains("7, 8"));
}

TEST_F(Computing, PassesCountOnlyWithAFinishUnlessTheRaceIsStillOn)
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

TEST_F(Computing, ATeamByTimeNeedsATimeInEveryStageButThePrologueAndThoseThatRankNoTeams)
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

TEST_F(Computing, ATeamThatLacksARaceOfAnotherClubIsNamed)
{
    const struct {
        const char* what;
        const char* clubs[2]; ///< of the riders, in the first race and in the second
        int remaining; ///< of them, under the first name
        bool ranksTeams;
        QStringList named;
        int riders = 3;
    } cases[] = {
        {"a new name", {"Vic", "Sant Bru"}, 0, true, {"Sant Bru (Vic)"}},
        {"a new name for two", {"Vic", "Sant Bru"}, 0, true, {"Sant Bru (Vic)"}, 2},
        {"one name in capitals", {"Vic", "VIC"}, 0, true, {}},
        {"two riders have changed their club", {"Vic", "Sant Bru"}, 1, true, {}},
        {"three went to a team that was there", {"Vic", "Olot"}, 0, true, {}},
        {"they had no club", {"NO CLUB", "Sant Bru"}, 0, true, {}},
        {"the race ranked no teams", {"Vic", "Sant Bru"}, 0, false, {}},
    };
    for (const auto kind : {Season::Kind::stages, Season::Kind::points})
        for (int number = 1; const auto& c : cases) {
            Season season(installation(), kind, QString("%1 Copa %2").arg(number++, 3, 10, QChar('0')).arg(int(kind)));
            for (const int race : {0, 1}) {
                std::vector<Rider> riders;
                for (int bib = 1; bib <= c.riders; ++bib)
                    riders.push_back(with(scored(bib, bib, 9),
                        [&](Rider& rider) { rider.club = c.clubs[bib <= c.remaining ? 0 : race]; }));
                const int places = race == 1 || c.ranksTeams ? 1 : 0;
                season.addRace(riders,
                    {team(c.clubs[race], places, places ? "09:00:00" : ""),
                        team("Olot", places * 2, places ? "09:01:00" : "")});
            }
            QStringList remarks;
            if (!c.named.isEmpty())
                remarks.append(text::teamsLackRaceOfOtherClub.with(
                    c.named.join(", "), text::canviarElNomUnClub, text::recomputeStandings));
            EXPECT_EQ(computed(season).remarks, remarks) << c.what;
        }
}

TEST_F(Computing, ATeamByTimeThatHasLostRidersStandsBehindThoseWithAll)
{
    const auto counting = [](int riders, Team team) {
        team.numeroClas = team.numeroClas2 = riders;
        team.clasificacio2 = team.clasificacio, team.temps2 = team.temps;
        return team;
    };
    Season tour(installation(), Season::Kind::stages);
    tour.set([](auto& settings) { settings.nombreClasEquips = 2; });
    tour.addRace({timed(1, 1, "02:00:00")},
        {counting(3, team("Reus", 1, "06:00:00")), counting(3, team("Vic", 2, "06:01:00")),
            counting(3, team("Olot", 3, "06:05:00"))});
    tour.addRace({timed(1, 1, "02:00:00")},
        {counting(3, team("Olot", 1, "06:00:00")), counting(3, team("Vic", 2, "06:01:00")),
            counting(2, team("Reus", 3, "04:00:00"))});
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

TEST_F(Computing, ATeamByPointsPaysForStayingAwayOnceItHasJoined)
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

TEST_F(Computing, ATeamByPointsMustHaveComeToEnoughRaces)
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

TEST_F(Computing, ClubsThatARaceDidNotClassifyStayOutOfTheTeamsWhenItsRiderListIsLookedAt)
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

TEST_F(Computing, ATeamPaysOnceForTooFewRidersAndNeverForEnough)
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

TEST_F(Computing, RankedByGroupsATeamHasThePointsThatItWasGivenWhateverItsRidersBrought)
{
    Season cup(installation(), Season::Kind::points);
    cup.set([](auto& settings) { settings.equipsDada1 = 2; });
    const auto byGroups = [](auto& record) { record.modeEquips = int(common::TeamRule::groupsByPoints); };
    const auto counting = [](int riders, Team team) {
        team.numeroClas = riders;
        return team;
    };
    const std::vector<Rider> riders = {scored(1, 1, 9)};
    cup.addRace(riders, {counting(2, team("Vic", 1, "", 20)), counting(0, team("Olot", 0, "", 5))}, byGroups);
    cup.addRace(riders, {counting(2, team("Vic", 1, "", -3)), counting(0, team("Olot", 0, "", -1))}, byGroups);

    const Standings standings = standingsOf(cup);

    QStringList points;
    for (const auto& team : classificaEquips(standings, TeamTable::first))
        points.append(QString("%1 %2").arg(team->club).arg(team->punts));
    EXPECT_EQ(points, (QStringList{"Vic 17", "Olot 4"}));
}

TEST_F(Computing, BothTeamClassificationsListTheClubsWithMarkedRiders)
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

TEST_F(Computing, WhoIsNotMarkedKeepsHisBibInAStageRace)
{
    for (const auto kind : {Season::Kind::stages, Season::Kind::points}) {
        Season season(installation(), kind, kind == Season::Kind::stages ? "001 Volta" : "002 Copa");
        season.set([](auto& settings) { settings.repartiment = "sacar"; });
        season.addRace({scored(7, 1, 9)});
        EXPECT_EQ(standingsOf(season).riders.at(0).dorsal, kind == Season::Kind::stages ? 7 : 0);
    }
}

TEST_F(Computing, PrizesFollowThePlacesThatArePrinted)
{
    Season tour(installation(), Season::Kind::stages);
    tour.set([](auto& settings) {
        settings.marcaMuntanya = settings.marcaPrimer1 = settings.marcaPrimer2 = "S";
        settings.nomPrimer1 = "*Locals";
        settings.nomPrimer2 = "*Debutants";
    });
    writePrizes(tour, "General Individual", {1500, 100, 50});
    writePrizes(tour, "Joves", {30, 20});
    writePrizes(tour, "Sub-21", {7});
    writePrizes(tour, "Montaña", {40, 10}); // entered in the other edition
    writePrizes(tour, "Debutants", {25}); // the other marked riders ride for honour
    writePrizes(tour, "Equipos", {60});
    setup::PrizeList{{{"Joves", common::CategorySet({"SUB23", "SUB21"})}, {"Sub-21", common::CategorySet({"SUB21"})}}}
        .write(tour.folder());
    // 1 is ELITE, 2 is SUB23, 3 is SUB21.
    tour.addRace({timed(3, 1, "01:00:00"), with(timed(1, 2, "01:00:01"), [](Rider& r) { r.puntsMunt = 5; }),
                     with(timed(2, 3, "01:00:02"), [](Rider& r) { r.puntsMunt = 5, r.clas1 = r.clas2 = "*"; })},
        {team("Vic", 1, "03:00:00")});

    const Standings standings = standingsOf(tour);

    EXPECT_EQ(riderOf(standings, 3).totalPremis, 10 * (1500 + 30 + 7));
    EXPECT_EQ(riderOf(standings, 1).totalPremis, 10 * (100 + 40));
    EXPECT_EQ(riderOf(standings, 2).totalPremis, 10 * (50 + 20 + 10 + 25));
    EXPECT_EQ(standings.teams[0].premiClub, 60);
}

TEST_F(Computing, PrizesForFirstYearsAreNotPaidToOlderRidersOfTheCategory)
{
    Season tour(installation(), Season::Kind::stages);
    writePrizes(tour, "Juniors 1 año", {40, 30});
    setup::PrizeList{{{"Juniors 1 año", common::CategorySet({"JUNIO"})}}}.write(tour.folder());
    const auto junior = [](int bib, const char* time, const char* code) {
        return with(timed(bib, bib, time), [&](Rider& rider) { rider.categoria = "JUNIO", rider.codiUCI = code; });
    };
    for (const char* day : {"30/12/26", "02/01/27"}) { // nobody changes his category on the way
        SCOPED_TRACE(day);
        tour.addRace({junior(1, "01:00:00", "ESP20080131"), junior(2, "01:00:01", "ESP20091231"),
                         junior(3, "01:00:02", "ESP20080101"), junior(4, "01:00:03", "")},
            {}, [&](auto& record) { record.dataCursa = day; });

        const Computed general = computed(tour);
        QList<double> prizes;
        for (const RiderStanding& rider : general.standings.riders)
            prizes.append(rider.premiCategoria);
        EXPECT_EQ(prizes, (QList<double>{0, 40, 0, 30}));
        EXPECT_EQ(general.remarks, QStringList(text::firstYearsWithoutAge.with("Juniors 1 año", 4)));
    }
}

TEST_F(Computing, APrizeGroupIsPaidByThePointsOfItsOwnList)
{
    Season cup(installation(), Season::Kind::points);
    cup.set([](auto& settings) {
        settings.perGeneral = "no", settings.perGrups = settings.perCategories = "si";
        settings.ordreGeneral = "[puntsCat] DESC,[llocs] DESC,Ultimaclas,dorsal;";
    });
    setup::writeSelection(platform::joined(cup.folder(), files::categorySelection),
        {{"SUB-23", common::CategorySet({"SUB23", "SUB21"})}});
    writePrizes(cup, "Tots", {100});
    writePrizes(cup, "Joves", {30});
    setup::PrizeList{{{"Tots", common::CategorySet({"ELITE", "SUB23", "SUB21"})},
                         {"Joves", common::CategorySet({"SUB23", "SUB21"})}}}
        .write(cup.folder());
    // 1 is ELITE, 2 is SUB23, 3 is SUB21.
    const auto given = [](int bib, int place, double points, double inCategory) {
        return with(scored(bib, place, points), [&](Rider& rider) { rider.puntsChallengeCat = inCategory; });
    };
    cup.addRace({given(1, 1, 20, 15), given(2, 2, 15, 10), given(3, 3, 12, 20)});

    const Standings standings = standingsOf(cup);

    EXPECT_EQ(general(standings), (QList{1, 2, 3}));
    EXPECT_EQ(riderOf(standings, 1).premiCategoria, 100);
    EXPECT_EQ(riderOf(standings, 3).premiCategoria, 30);
}

TEST_F(Computing, APrizeGroupPaysTheWinnerOfEachCourse)
{
    Season cup(installation(), Season::Kind::points);
    writePrizes(cup, "Tots", {100, 50});
    setup::PrizeList{{{"Tots", common::CategorySet({"ELITE", "SUB23", "SUB21"})}}}.write(cup.folder());
    std::vector riders = {scored(1, 1, 20), scored(2, 1, 20), scored(3, 2, 15), scored(4, 1, 20)};
    riders[0].numCursa = 1;
    riders[1].numCursa = riders[2].numCursa = 2;
    riders[3].numCursa = 3;
    cup.addRace(riders, {}, [](auto& record) {
        record.categoriesRepetides = "S";
        record.numGrups = 3;
    });

    const Standings standings = standingsOf(cup);

    EXPECT_EQ(riderOf(standings, 1).premiCategoria, 100);
    EXPECT_EQ(riderOf(standings, 2).premiCategoria, 100);
    EXPECT_EQ(riderOf(standings, 3).premiCategoria, 50);
    EXPECT_EQ(riderOf(standings, 4).premiCategoria, 100);
    EXPECT_EQ(riderOf(standings, 4).clasificacio, 1);
}

TEST_F(Computing, GeneralPrizesThatOnlyTheFirstCourseHasAreTold)
{
    Season cup(installation(), Season::Kind::points);
    std::vector riders = {scored(1, 1, 20), scored(2, 1, 20)};
    riders[0].numCursa = 1;
    riders[1].numCursa = 2;
    cup.addRace(riders, {}, [](auto& record) {
        record.categoriesRepetides = "S";
        record.numGrups = 2;
    });
    EXPECT_EQ(computed(cup).remarks, QStringList());
    writePrizes(cup, "General Individual", {100, 50});
    const Computed general = computed(cup);
    EXPECT_EQ(riderOf(general.standings, 1).premiGeneral, 100);
    // The same categories ride both, so that a table of the other course would be paid on the first one too.
    EXPECT_EQ(general.remarks,
        QStringList(text::generalPrizesOfFirstCourse.with(
            "General Individual", "LA GENERAL - Cursa 1", text::dadesDeLaChallenge, text::jerseysAndPrizes)));
}

TEST_F(Computing, CoursesKeepTheirGeneralsAfterARaceWithOneAndWhoChangesBetweenThemIsNamed)
{
    Season cup(installation(), Season::Kind::points);
    writePrizes(cup, "General Individual", {100, 50});
    const auto on = [](int course, Rider rider) {
        rider.numCursa = course;
        return rider;
    };
    const auto withCourses = [](auto& record) { record.categoriesRepetides = "S", record.numGrups = 2; };
    cup.addRace({on(1, scored(1, 1, 20)), on(1, scored(4, 2, 15)), on(2, scored(2, 1, 20)), on(2, scored(3, 2, 15))},
        {}, withCourses);
    // 4 and 5 still have the numbers of another event, from which their list was copied.
    cup.addRace({scored(2, 1, 20), scored(1, 2, 15), on(2, scored(4, 3, 10)), on(3, scored(5, 4, 5))});

    const Computed together = computed(cup);

    QStringList riders;
    for (const RiderStanding& rider : together.standings.riders)
        riders << QString("%1: %2 %3").arg(rider.dorsal).arg(rider.clasificacio).arg(rider.premiGeneral);
    riders.sort();
    EXPECT_EQ(riders.join(", "), "1: 1 100, 2: 1 0, 3: 2 0, 4: 2 50, 5: 3 0");
    EXPECT_TRUE(together.remarks.contains(text::coursesRodeTogether.with("26-04-02 Cursa 2", "26-04-01 Cursa 1")));

    cup.addRace({on(1, scored(1, 1, 20)), on(1, scored(2, 2, 15)), on(2, scored(3, 1, 20))}, {}, withCourses);
    EXPECT_EQ(computed(cup).remarks.filter("recorregut,"),
        QStringList(text::pointsOfOtherCourse.with("2 (Cursa 2 - Cursa 1)")));
}

TEST_F(Computing, ACourseThatALaterRaceLacksKeepsItsGeneral)
{
    Season cup(installation(), Season::Kind::points);
    const auto withCourses = [](int courses) {
        return [courses](auto& record) { record.categoriesRepetides = "S", record.numGrups = courses; };
    };
    std::vector riders = {scored(1, 1, 20), scored(2, 1, 20), scored(3, 1, 20)};
    for (Rider& rider : riders)
        rider.numCursa = rider.dorsal;
    cup.addRace(riders, {}, withCourses(3));
    riders.pop_back();
    cup.addRace(riders, {}, withCourses(2));

    const Computed both = computed(cup);

    EXPECT_EQ(riderOf(both.standings, 3).clasificacio, 1);
    EXPECT_EQ(both.remarks, QStringList());
}

TEST_F(Computing, TheFirstLapGroupHasTheGeneralPrizesAndTheOthersThoseOfTheirCategories)
{
    Season cup(installation(), Season::Kind::points);
    cup.set([](auto& settings) { settings.perGeneral = "no", settings.perVoltes = "si"; });
    writePrizes(cup, "General Individual", {300, 200, 100});
    // 1 and 4 are ELITE, 2 and 5 SUB23.
    const auto given = [](int bib, int place, double points) {
        return with(scored(bib, place, 0),
            [&](Rider& rider) { rider.clasChallengeVolta = place, rider.puntsChallengeVolta = points; });
    };
    cup.addRace({given(1, 1, 55), given(4, 2, 40), given(2, 1, 60), given(5, 2, 55)}, {},
        [](auto& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });

    const Computed withoutOthers = computed(cup);
    EXPECT_EQ(withoutOthers.remarks.size(), 1);
    writePrizes(cup, "Joves", {50});
    setup::PrizeList{{{"Joves", common::CategorySet({"SUB23"})}}}.write(cup.folder());
    const Computed withAll = computed(cup);
    EXPECT_EQ(withAll.remarks, QStringList());

    QStringList paid;
    for (const RiderStanding& rider : withAll.standings.riders)
        paid << QString("%1: %2 %3").arg(rider.dorsal).arg(rider.clasificacio).arg(rider.totalPremis / 10);
    EXPECT_EQ(paid.join(", "), "1: 1 300, 4: 2 200, 2: 1 50, 5: 2 0");
}

TEST_F(Computing, GeneralPrizesSharedByWinnersOfDifferentCategoriesAreTold)
{
    Season cup(installation(), Season::Kind::points);
    cup.set([](auto& settings) { settings.perGeneral = "no", settings.perCategories = "si"; });
    setup::writeSelection(platform::joined(cup.folder(), files::categorySelection),
        {{"ELITE", common::CategorySet({"ELITE"})}, {"SUB-23", common::CategorySet({"SUB23", "SUB21"})}});
    // 1 and 4 are ELITE, 2 is SUB23.
    const auto given = [](int bib, int place, double points) {
        return with(scored(bib, place, 0), [&](Rider& rider) { rider.puntsChallengeCat = points; });
    };
    cup.addRace({given(1, 1, 20), given(4, 2, 15), given(2, 3, 10)});
    EXPECT_EQ(computed(cup).remarks, QStringList());
    writePrizes(cup, "General Individual", {300, 200});
    EXPECT_EQ(computed(cup).remarks, QStringList()) << "both are ELITE";
    writePrizes(cup, "General Individual", {300, 200, 100});
    EXPECT_EQ(computed(cup).remarks.size(), 1);
}

TEST_F(Computing, LapGroupsThatRideTogetherOnceAreNamedAsTheirPointsCannotBeCompared)
{
    Season cup(installation(), Season::Kind::points);
    cup.set([](auto& settings) { settings.perGeneral = "no", settings.perVoltes = "si"; });
    const auto apart = [](auto& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); };
    const auto together = [](auto& record) { test::splitInTwo(record, "'ELITE','SUB23')", "'SUB21')"); };
    cup.addRace({scored(1, 1, 20), scored(2, 1, 20)}, {}, apart);
    EXPECT_EQ(computed(cup).remarks, QStringList());
    cup.addRace({scored(1, 1, 20), scored(2, 2, 15)}, {}, together);
    EXPECT_EQ(computed(cup).remarks.filter("ELITE, SUB23").size(), 1);
}

TEST_F(Computing, LapGroupsInOneGeneralAreToldOnceAndThoseInOnePrizeTableAfterEachRace)
{
    const QString inOneTable = text::groupsRideTogether.with("Tots", "ELITE, SUB23");
    const struct {
        const char* series;
        QString common::RegistreChallenge::*scope;
        QStringList remarks; ///< after the first race, and after the second
    } cases[] = {{"001 Voltes", &common::RegistreChallenge::perVoltes, {inOneTable, inOneTable}},
        {"002 General", &common::RegistreChallenge::perGeneral, {text::lapGroupsInOneGeneral, ""}}};
    for (const auto& each : cases) {
        SCOPED_TRACE(each.series);
        Season cup(installation(), Season::Kind::points, each.series);
        cup.set([&](auto& settings) { settings.perGeneral = "no", settings.*each.scope = "si"; });
        writePrizes(cup, "Tots", {60});
        setup::PrizeList{{{"Tots", common::CategorySet({"ELITE", "SUB23"})}}}.write(cup.folder());
        for (const QString& told : each.remarks) {
            cup.addRace({scored(1, 1, 20), scored(2, 1, 20)}, {}, [&](auto& record) {
                record.categoriaCursa = installation().word(common::RaceCategory::cicloCross);
                test::splitInTwo(record, "'ELITE')", "'SUB23')");
            });
            EXPECT_EQ(computed(cup).remarks.join(u' '), told);
        }
    }
}

TEST_F(Computing, LapGroupsKeepTheirGeneralsAfterARaceWithoutThem)
{
    const QString first = "26-04-01 Cursa 1", last = "26-04-02 Cursa 2";
    const QString without = text::raceWithoutLapGroups.with(last);
    const struct {
        const char* series;
        common::RaceType type;
        QString together; ///< the categories of the only group
        QString remark;
    } cases[] = {
        {"001 Sense grups", common::RaceType::cicloCross, "", without + u' ' + text::lapGroupsAreChosen},
        {"002 Crono", common::RaceType::contrarrellotgeIndividual, "", without},
        {"003 Tots junts", common::RaceType::cicloCross, "'ELITE','SUB23')",
            text::lapGroupsRodeTogether.with(last, first)},
    };
    // 1 and 4 are ELITE, 2 is SUB23.
    const auto given = [](int bib, int place, double points) {
        return with(scored(bib, place, 0),
            [&](Rider& rider) { rider.clasChallengeVolta = place, rider.puntsChallengeVolta = points; });
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.series);
        Season cup(installation(), Season::Kind::points, each.series);
        cup.set([](auto& settings) { settings.perGeneral = "no", settings.perVoltes = "si"; });
        writePrizes(cup, "General Individual", {100, 50});
        const auto addRace = [&](const std::vector<Rider>& riders, common::RaceType type, const auto& divide) {
            cup.addRace(riders, {}, [&](auto& record) {
                record.categoriaCursa = installation().word(common::RaceCategory::cicloCross);
                record.modalitat = installation().word(type);
                record.puntsRepartits = 20;
                divide(record);
            });
        };
        const auto apart = [](auto& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); };
        addRace({given(1, 1, 20), given(4, 2, 15), given(2, 1, 20)}, common::RaceType::cicloCross, apart);
        const bool scores = !each.together.isEmpty();
        addRace({given(2, 1, scores * 20), given(1, 2, scores * 15), given(4, 3, scores * 10)}, each.type,
            [&](auto& record) { record.numGrups = scores, record.grup(1).categories = each.together; });

        const Computed after = computed(cup);

        EXPECT_EQ(after.remarks.filter("grups de voltes"), QStringList(each.remark));
        QStringList riders;
        for (const RiderStanding& rider : after.standings.riders)
            riders << QString("%1: %2 %3").arg(rider.dorsal).arg(rider.clasificacio).arg(rider.premiGeneral);
        riders.sort();
        EXPECT_EQ(riders.join(", "), "1: 1 100, 2: 1 0, 4: 2 50");
        QStringList titles;
        const StandingsPaper paper = StandingsPaper::read(cup.series(), after.standings);
        for (const ListEntry& general : paper.listsOf({}))
            titles << general.caption();
        EXPECT_EQ(titles, (QStringList{"LA GENERAL - Grup 1", "LA GENERAL - Grup 2"}));
        EXPECT_EQ(paper.listedRaces.back().pointsToWinner, scores * 20);

        addRace({given(1, 1, 20), given(4, 2, 15), given(2, 1, 20)}, common::RaceType::cicloCross, apart);
        EXPECT_EQ(
            !computed(cup).remarks.filter("grups de voltes").isEmpty(), each.remark.contains(text::lapGroupsAreChosen))
            << "only what can still be mended is told again";
    }
}

TEST_F(Computing, InASeriesOnPointsWhoHasNoneWinsNothing)
{
    Season cup(installation(), Season::Kind::points);
    writePrizes(cup, "General Individual", {100, 50, 20});
    cup.addRace({scored(1, 1, 9), scored(2, 2, 0), scored(3, 3, 0)});

    const Standings standings = standingsOf(cup);

    EXPECT_EQ(riderOf(standings, 1).premiGeneral, 100);
    EXPECT_EQ(riderOf(standings, 2).premiGeneral, 0);
}

}

}
