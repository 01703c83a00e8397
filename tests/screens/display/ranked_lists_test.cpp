#include "screens/display/arrivals.h"
#include "screens/display/looks.h"
#include "support/series/season.h"

#include <gtest/gtest.h>

namespace screens {

namespace {

using common::RaceCategory;
using racedata::Rider;

Rider placed(int bib, int place, const QString& time, const QString& category, int lapsBehind = 0)
{
    Rider rider = test::timed(bib, place, time);
    rider.categoria = category;
    rider.voltes = lapsBehind;
    rider.numCursa = bib % 2 + 1; // left over from an earlier split
    return rider;
}

/// Two elites, two juniors of whom one is lapped, and a selection with an empty group.
ShownRace shownRaceOf(RaceCategory category = RaceCategory::elitesSub23)
{
    ShownRace race;
    race.kind = {common::RaceType::linea, category, false};
    race.record.categoriesProva = "'ELITE','JUN')";
    race.record.ordreGeneral = "voltes,tempstotal,centesimesTotals,arribada,IRM,dorsal;";
    race.riders
        = {placed(4, 4, "01:03:00", "JUN", 1), placed(3, 2, "01:00:10", "JUN"), placed(2, 3, "01:01:10", "ELITE"),
            placed(1, 1, "01:00:00", "ELITE"), test::unplaced(5, racedata::Status::withdrawn)};
    race.groups = {{"Escoles", common::CategorySet({"ESC"})}, {"Juniors", common::CategorySet({"JUN"})},
        {"Elits", common::CategorySet({"ELITE"})}};
    return race;
}

void makeStage(ShownRace& race, common::Competition competition, int number)
{
    race.record.setCompetition(competition);
    race.record.numEtapa = number;
    race.series.tipus = "tiempo";
    race.general = race.riders;
    for (Rider& rider : race.general)
        rider.tempsGen = rider.tempsTotal;
}

QStringList shown(const Riders& riders)
{
    QStringList all;
    for (const Rider& rider : riders)
        all.append(QString("%1:%2%3").arg(rider.clasificacio).arg(rider.dorsal).arg(rider.diferencia));
    return all;
}

TEST(RankedLists, EachListIsRankedForItself)
{
    const RankedLists lists = RankedLists::of(shownRaceOf());
    EXPECT_EQ(shown(lists.races.front().race), QStringList({"1:1", "2:310", "3:21:10", "4:4 1 Vts"}));
    ASSERT_EQ(lists.groups.size(), 2U) << "a group without riders is passed over";
    EXPECT_EQ(shown(lists.groups[0].race), QStringList({"1:3", "2:4 1 Vts"}));
    EXPECT_EQ(shown(lists.groups[1].race), QStringList({"1:1", "2:21:10"}));
    ASSERT_EQ(lists.leaders.size(), 2U);
    EXPECT_EQ(lists.leaders[0].categoria, "Juniors");
}

TEST(RankedLists, WhoStillHasToComeRoundInALapRaceStandsInItsOwnListAlone)
{
    const RankedLists lists = RankedLists::of(shownRaceOf(RaceCategory::mountainBike));
    EXPECT_EQ(lists.races.front().race.size(), 4U);
    EXPECT_EQ(shown(lists.groups[0].race), QStringList({"1:3"}));
}

TEST(RankedLists, LapsArePartOfTheScoreOfAPointsRace)
{
    ShownRace event = shownRaceOf(RaceCategory::pista);
    const struct {
        int bib;
        int place;
        const char* category;
        int laps;
        int points;
    } riding[] = {{1, 4, "ELITE", 0, 0}, {2, 1, "JUN", 1, 8}, {3, 2, "ELITE", 2, 5}, {4, 3, "JUN", 2, 3},
        {5, 4, "JUN", 0, 0}, {6, 6, "ELITE", 1, 0}};
    event.riders.clear();
    for (const auto& each : riding) {
        event.riders.push_back(placed(each.bib, each.place, "", each.category, each.laps));
        Rider& rider = event.riders.back();
        rider.clasificacio = each.place;
        rider.puntos = each.points;
        rider.exequo = each.place == 4 ? "*" : "";
        rider.retirat = racedata::Status::notArrived;
    }
    const RankedLists lists = RankedLists::of(event);
    EXPECT_EQ(shown(lists.races.front().race), QStringList({"1:2", "2:3", "3:4", "6:6"}))
        << "1 and 5 are level without a point";
    EXPECT_EQ(shown(lists.groups[0].race), QStringList({"1:2", "2:4"})) << "the group has places of its own";
    EXPECT_EQ(shown(lists.groups[1].race), QStringList({"1:3", "3:6"})) << "with more laps than the leader";
}

TEST(RankedLists, OfATrackEventNameOnlyWhoLeadsItsCategories)
{
    using enum racedata::Status;
    const struct {
        const char* event;
        struct {
            int place;
            const char* category;
            int laps;
            racedata::Status status;
        } riders[4];
        QStringList race, juniors, leaders;
    } cases[] = {
        {"scratch with a lap gained",
            {{1, "ELITE", 0, arrived}, {2, "JUN", 1, arrived}, {3, "ELITE", 1, arrived}, {4, "JUN", 2, arrived}},
            {"1:1", "2:2", "3:3", "4:4"}, {"1:2", "2:4"}, {"2", "1"}},
        {"elimination with two left",
            {{1, "ELITE", 0, notArrived}, {2, "JUN", 0, notArrived}, {3, "ELITE", 0, arrived}, {4, "JUN", 0, arrived}},
            {"3:3", "4:4"}, {"2:4"}, {}},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.event);
        ShownRace event = shownRaceOf(RaceCategory::pista);
        event.riders.clear();
        for (const auto& [place, category, laps, status] : each.riders) {
            Rider& rider = event.riders.emplace_back(placed(place, place, "", category, laps));
            rider.retirat = status;
            rider.clasificacio = place;
            rider.exequo = status == notArrived ? "*" : "";
        }
        const RankedLists lists = RankedLists::of(event);
        EXPECT_EQ(shown(lists.races.front().race), each.race);
        EXPECT_EQ(shown(lists.groups[0].race), each.juniors);
        QStringList leaders;
        for (const Rider& leader : lists.leaders)
            leaders << QString::number(leader.dorsal);
        EXPECT_EQ(leaders, each.leaders);
        const auto rows = tableOf(lists.races.front().race, ListId::race, lookOf(event, lists, 1), event, false).rows;
        EXPECT_EQ(rows.front().mark == ScreenRow::Mark::leader, !each.leaders.isEmpty());
    }
}

TEST(RankedLists, AgreeWithThePaperOnWhoIsClassified)
{
    using enum racedata::Status;
    const struct {
        racedata::Status status;
        int arrival;
        const char* last; ///< his place and bib in every list that has him
        const char* count;
    } cases[] = {
        {arrived, 3, "3 3", "Classificats: 3"},
        {outsideLimit, 3, "FC 3 3", "Classificats: 2"},
        {withdrawn, 3, "2 2", "Classificats: 2"},
        {notArrived, 0, "2 2", "Classificats: 2"},
    };
    for (const auto& [status, arrival, last, count] : cases) {
        SCOPED_TRACE(last);
        ShownRace shown = shownRaceOf();
        shown.riders = {placed(1, 1, "01:00:00", "ELITE"), placed(2, 2, "01:00:10", "ELITE"),
            placed(3, arrival, "01:30:00", "ELITE")};
        shown.riders.back().retirat = status;
        makeStage(shown, common::Competition::stageRace, 2);
        if (arrival == 0)
            shown.general.pop_back(); // still on the road
        const RankedLists lists = RankedLists::of(shown);
        for (const Riders* list : {&lists.races.front().race, &lists.races.front().general, &lists.groups[0].race,
                 &lists.groups[0].general}) {
            const Rider& rider = list->back();
            EXPECT_EQ(shownPlace(rider) + ' ' + QString::number(rider.dorsal), last);
            EXPECT_EQ(shownCount(*list), count);
        }
    }
}

TEST(RankedLists, RaceNumbersCountOnlyInAnEventOfTwoRaces)
{
    ShownRace event = shownRaceOf();
    event.race = 2;
    EXPECT_EQ(shown(RankedLists::of(event).races.front().race), QStringList({"1:1", "2:310"}));
    event.record.numGrups = 2;
    event.record.grup(1).categories = "'ELITE')";
    event.record.grup(2).categories = "'JUN')";
    EXPECT_EQ(shown(RankedLists::of(event).races.front().race), QStringList({"1:3"}))
        << "each race has its own categories";
}

TEST(RankedLists, AGroupWhoseCategoriesRideInSeveralRacesHasAListInEach)
{
    const struct {
        const char* name;
        RaceCategory category;
        int groups; ///< of which the last two ride in one race
    } cases[] = {{"races", RaceCategory::elitesSub23, 2}, {"joined groups", RaceCategory::mountainBike, 3}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        ShownRace event = shownRaceOf(c.category);
        event.record.numGrups = c.groups;
        event.record.particioProves = 2;
        event.record.grup(1).categories = event.record.categoriesParticio[0] = "'ELITE')";
        event.record.grup(2).categories = event.record.categoriesParticio[1] = "'JUN')";
        event.groups = {{"Tots", common::CategorySet({"ELITE", "JUN"})}};
        const RankedLists lists = RankedLists::of(event);
        ASSERT_EQ(lists.races.size(), 2U);
        ASSERT_EQ(lists.groups.size(), 2U);
        EXPECT_EQ(shown(lists.groups[0].race), QStringList({"1:1", "2:21:10"}));
        EXPECT_EQ(lists.groups[1].race.front().dorsal, 3);
        ASSERT_EQ(lists.leaders.size(), 2U);
        EXPECT_EQ(lists.leaders[1].categoria, "Tots · Cursa 2");
    }
}

TEST(RankedLists, AGeneralBelongsToSeriesByTimeFromTheSecondRaceOn)
{
    using enum common::Competition;
    const struct {
        common::Competition competition;
        int number;
        const char* series;
        bool hasGeneral;
    } cases[] = {
        {oneDay, 2, "tiempo", false},
        {stageRace, 1, "tiempo", false},
        {stageRace, 2, "tiempo", true},
        {challenge, 0, "tiempo", false},
        {challenge, 3, "tiempo", true},
        {challenge, 3, "puntos", false},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(testing::Message() << int(each.competition) << ' ' << each.number << ' ' << each.series);
        ShownRace shown = shownRaceOf();
        makeStage(shown, each.competition, each.number);
        shown.series.tipus = each.series;
        EXPECT_EQ(RankedLists::of(shown).hasGeneral, each.hasGeneral);
        EXPECT_EQ(RankedLists::of(shown).races.front().general.size(), each.hasGeneral ? 4U : 0U);
        shown.general.clear();
        EXPECT_FALSE(RankedLists::of(shown).hasGeneral) << "picked by hand";
    }
}

TEST(RankedLists, TheSecondRunOfADownhillHasItsOwnTimes)
{
    ShownRace downhill = shownRaceOf(RaceCategory::descens);
    downhill.at.serie = 2;
    downhill.riders
        = {placed(1, 1, "00:04:00", "ELITE"), placed(2, 2, "00:04:10", "ELITE"), placed(3, 3, "00:04:20", "ELITE")};
    const auto ride = [&](size_t row, const char* time, const char* text, const char* better) {
        downhill.riders[row].temps2 = time;
        downhill.riders[row].serie2 = text;
        downhill.riders[row].millorserie = better;
    };
    ride(0, "00:04:30", "04:30,000", "04:00,000");
    ride(1, "00:04:15", "04:15,000", "04:10,000");
    ride(2, "", ",000", ",250"); // thousandths without a time
    const RankedLists lists = RankedLists::of(downhill);
    EXPECT_EQ(shown(lists.races.front().race), QStringList({"1:2", "2:115"}));
    EXPECT_EQ(lists.races.front().race.front().tempsTotal, "00:04:15");
    EXPECT_EQ(shown(lists.groups[0].race), QStringList({"1:1", "2:210"}));
}

TEST(RankedLists, ARaceThatNobodyHasClassifiedIsRankedByItsTimes)
{
    ShownRace race = shownRaceOf();
    for (Rider& rider : race.riders)
        rider.tempsTotal.clear();
    race.riders[3].centesimesTotals = 900;
    EXPECT_EQ(shown(RankedLists::of(race).races.front().race), QStringList({"1:1", "2:310", "3:21:10", "4:4 1 Vts"}));
}

TEST(RankedLists, ARelayTeamHasItsOwnName)
{
    ShownRace relay = shownRaceOf();
    relay.kind.type = common::RaceType::teamRelay;
    relay.riders = {placed(1, 1, "01:00:00", "ELITE")};
    relay.riders.front().publicitat = "EQUIP RIERA";
    EXPECT_EQ(shownName(RankedLists::of(relay).races.front().race.front()), "EQUIP RIERA");
}

TEST(Looks, FollowTheKindOfRaceAndTheOperatorsChoice)
{
    using enum ListId;
    using Rows = std::vector<std::vector<ListId>>;
    const struct {
        RaceCategory category;
        int stage;
        int layout;
        int point;
        Rows rows;
    } cases[] = {
        {RaceCategory::elitesSub23, 0, 0, 0, {{race, groupRace}}},
        {RaceCategory::elitesSub23, 0, 1, 0, {{race}}},
        {RaceCategory::elitesSub23, 0, 2, 0, {{race, groupRace}}}, // left over from a stage race
        {RaceCategory::cicloCross, 0, 1, 0, {{race}, {groupRace}}},
        {RaceCategory::elitesSub23, 3, 0, 0, {{race, general}}},
        {RaceCategory::elitesSub23, 3, 2, 0, {{race}, {general}}},
        {RaceCategory::elitesSub23, 3, 2, 1, {{race}}},
        {RaceCategory::mountainBike, 3, 0, 0, {{race, general}, {groupRace, groupGeneral}}},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(testing::Message() << int(each.category) << ' ' << each.stage << ' ' << each.layout);
        ShownRace shown = shownRaceOf(each.category);
        shown.at.point = each.point;
        if (each.stage > 0)
            makeStage(shown, common::Competition::challenge, each.stage);
        EXPECT_EQ(lookOf(shown, RankedLists::of(shown), each.layout).rows, each.rows);
    }
}

TEST(Looks, ATrackEventShowsWhatItIsDecidedBy)
{
    ShownRace event = shownRaceOf(RaceCategory::pista);
    for (Rider& rider : event.riders) {
        rider.temps.clear();
        rider.voltes = 0;
        rider.puntos = 10 + rider.dorsal;
    }
    const RankedLists lists = RankedLists::of(event);
    const Look look = lookOf(event, lists, 1);
    QStringList titles;
    for (const ScreenColumn& column : tableOf(lists.races.front().race, ListId::race, look, event, false).columns)
        titles.append(column.title);
    EXPECT_EQ(titles, QStringList({"Cls", "Dorsal", "Cognoms / Nom", "Categoria", "Punts"}));
    EXPECT_EQ(tableOf({}, ListId::race, look, event, false).columns.size(), 4U) << "it has no result yet";

    Riders timed = lists.races.front().race;
    timed[0].temps = "00:01:05";
    EXPECT_EQ(tableOf(timed, ListId::race, look, event, false).rows[0].cells.mid(4), QStringList({"00:01:05", "11"}));
    timed[0].centesimes = 20;
    timed[1].temps = "00:01:06";
    const auto rows = tableOf(timed, ListId::race, look, event, false).rows;
    EXPECT_EQ(rows[0].cells.mid(4), QStringList({"00:01:05", "020", "11"}));
    EXPECT_EQ(rows[1].cells.mid(4, 2), QStringList({"00:01:06", "000"}));
}

TEST(Arrivals, TellHowTheNextRiderWouldStandNow)
{
    const auto time = [](const char* text) { return common::RaceTime::parse(QString(text)); };
    ShownRace trial = shownRaceOf();
    trial.arrivals.expected[0] = {"12-Vidal , Oriol", "00:10:00:000"};
    const RankedLists lists = RankedLists::of(trial);
    const struct {
        const char* clock;
        const char* running;
        int place;
        bool isLate;
    } cases[] = {
        {"00:09:59", "", 0, false},
        {"01:09:00", "00:59:00", 1, false},
        {"01:10:00", "01:00:00", 2, false}, // level: behind him
        {"01:10:30", "01:00:30", 3, true},
        {"05:00:00", "04:50:00", 5, true},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.clock);
        const auto riders = expectedRiders(trial, lists, time(each.clock));
        EXPECT_EQ(riders[0].name, "Vidal, Oriol");
        EXPECT_EQ(riders[0].dorsal, 12);
        EXPECT_EQ(riders[0].running ? riders[0].running->text() : "", each.running);
        EXPECT_EQ(riders[0].place, each.place);
        EXPECT_EQ(riders[0].isLate, each.isLate);
        EXPECT_TRUE(riders[1].name.isEmpty() && !riders[1].running && riders[1].place == 0);
    }
    EXPECT_FALSE(expectedRiders(trial, lists, {})[0].running) << "no clock runs";
}

}

}
