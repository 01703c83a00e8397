#include "racedata/ranking/ranking.h"
#include "support/office.h"

#include <gtest/gtest.h>

namespace racedata {

namespace {

std::vector<Rider> ridersWith(int Rider::*column, const std::vector<int>& values)
{
    std::vector<Rider> riders;
    for (const int value : values) {
        Rider rider;
        rider.*column = value;
        riders.push_back(rider);
    }
    return riders;
}

template <class Value>
std::vector<Value> values(const std::vector<Rider>& riders, Value Rider::*column)
{
    std::vector<Value> result;
    for (const Rider& rider : riders)
        result.push_back(rider.*column);
    return result;
}

}

TEST(Ranking, TiedRidersShareTheFirstPlaceOfTheirGroup)
{
    const struct {
        std::vector<int> keys;
        std::vector<int> places;
        std::vector<double> meanPoints;
    } cases[] = {
        {{}, {}, {}},
        {{5}, {1}, {1}},
        {{1, 2, 2, 3, 4}, {1, 2, 2, 4, 5}, {1, 2.5, 2.5, 4, 5}},
        {{1, 2, 3, 3, 3}, {1, 2, 3, 3, 3}, {1, 2, 4, 4, 4}},
        {{1, 1, 2, 2}, {1, 1, 3, 3}, {1.5, 1.5, 3.5, 3.5}},
        {{1, 2, 1}, {1, 2, 3}, {1, 2, 3}},
    };
    const auto key = columnsNamed<Rider>({"puntos"});
    for (const auto& c : cases) {
        auto riders = ridersWith(&Rider::puntos, c.keys);
        marcarExequo(riders, key);
        posarClassificacio(riders, key, TiedPoints::meanPlace);
        EXPECT_EQ(values(riders, &Rider::clasificacio), c.places);
        EXPECT_EQ(values(riders, &Rider::puntometro), c.meanPoints);
    }
}

TEST(Ranking, ColumnsAreComparedOneByOne)
{
    std::vector<Rider> riders(2);
    riders[0].puntos = 12;
    riders[0].Pllocs = 3;
    riders[1].puntos = 1;
    riders[1].Pllocs = 23;
    marcarExequo(riders, columnsNamed<Rider>({"puntos", "Pllocs"}));
    EXPECT_EQ(riders[0].exequo, "");
}

TEST(Ranking, RidersWhoCrossTogetherShareTheirArrivalNumber)
{
    const struct {
        std::vector<QString> marks;
        std::vector<int> numbers;
        std::vector<double> meanPoints;
    } cases[] = {
        {{"", "*", "*", "*", ""}, {1, 2, 2, 2, 5}, {1, 3, 3, 3, 5}},
        {{"", "", "", "*", "*"}, {1, 2, 3, 4, 4}, {1, 2, 3, 4.5, 4.5}},
        {{"*", "*", ""}, {1, 1, 3}, {1.5, 1.5, 3}},
        {{"", "*", ""}, {1, 2, 3}, {1, 2, 3}},
    };
    for (const auto& c : cases) {
        std::vector<Rider> riders(c.marks.size());
        const auto areMarked = [&](size_t a, size_t b) { return c.marks[a] == "*" && c.marks[b] == "*"; };
        posarPuntometro(riders, areMarked, TiedPoints::meanPlace);
        EXPECT_EQ(values(riders, &Rider::arribada), c.numbers);
        EXPECT_EQ(values(riders, &Rider::puntometro), c.meanPoints);
    }
}

TEST(Ranking, TotalsStretchLappedTimesAndCountBonuses)
{
    const common::RaceKind road{common::RaceType::linea, common::RaceCategory::elitesUci};
    const common::RaceKind mountainBike{common::RaceType::linea, common::RaceCategory::mountainBike};
    const common::RaceKind triathlon{common::RaceType::linea, common::RaceCategory::triatlo};
    const common::RaceKind seconds{common::RaceType::sprintsPerTemps, common::RaceCategory::elitesUci};
    const struct {
        const char* what;
        common::RaceKind kind;
        bool withBonuses;
        int race;
        double laps;
        int behind;
        QString temps, bonus, penalty;
        int points;
        QString total;
    } cases[] = {
        {"bonus and penalty", road, true, 0, 1, 0, "01:00:00", "00:00:10", "00:00:20", 0, "01:00:10"},
        {"a stage counts them elsewhere", road, false, 0, 1, 0, "01:00:00", "00:00:10", "", 0, "01:00:00"},
        {"a bonus larger than the time", road, true, 0, 1, 0, "00:00:05", "00:00:10", "", 0, "00:00:00"},
        {"two of ten laps behind", road, true, 1, 10, 2, "02:00:00", "", "", 0, "02:30:00"},
        {"the same on a mountain bike", mountainBike, true, 1, 10, 2, "02:00:00", "", "", 0, "02:00:00"},
        {"the legs of a triathlon differ", triathlon, true, 1, 3, 1, "02:00:00", "", "", 0, "02:00:00"},
        {"one lap says nothing in race 1", road, true, 1, 1, 1, "02:00:00", "", "", 0, "02:00:00"},
        {"nor in race 2", road, true, 2, 1, 1, "02:00:00", "", "", 0, "02:00:00"},
        {"the same in race 9", road, true, 9, 10, 2, "02:00:00", "", "", 0, "02:30:00"},
        {"all laps behind", road, true, 2, 3, 3, "02:00:00", "", "", 0, "99:99:99"},
        {"no time", road, true, 0, 1, 0, "99:99:99", "00:00:10", "", 0, "99:99:99"},
        {"points are seconds", seconds, true, 0, 1, 0, "01:00:00", "", "", 12, "00:59:48"},
        {"and come off the time that was ridden", seconds, true, 0, 10, 1, "01:30:00", "", "", 18, "01:39:40"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        common::RegistreCursa record;
        record.grupOfRace(c.race).voltes = c.laps;
        std::vector<Rider> riders(2);
        riders[0].temps = c.temps;
        riders[0].voltes = c.behind;
        riders[0].bonifTemps = c.bonus;
        riders[0].penalTemps = c.penalty;
        riders[0].puntos = c.points;
        riders[1].temps = "03:00:00";
        calculaTempsTotal(riders, TotalRules::of(record, c.kind, c.race, c.withBonuses));
        EXPECT_EQ(riders[0].tempsTotal, c.total);
        EXPECT_EQ(riders[1].tempsTotal, "03:00:00");
    }
}

TEST(Ranking, AMissedPassOnTheWayCostsNoTime)
{
    common::RegistreCursa record;
    record.grup(1).voltes = 3;
    record.passosIntermedis = 2;
    std::vector<Rider> riders(1);
    riders[0].temps = "03:02:06";
    riders[0].voltes = 1;
    calculaTempsTotal(riders, TotalRules::of(record, {}, 0, true));
    EXPECT_EQ(riders[0].tempsTotal, "03:02:06");
}

TEST(Ranking, TheGeneralOfAStageRaceIsOrderedByTime)
{
    const struct {
        QString before, stage, general;
    } cases[] = {
        {"10:00:00", "04:30:15", "14:30:15"},
        {"96:10:00", "04:30:15", "100:40:15"},
        {"99:99:99", "04:30:15", "99:99:99"},
        {"10:00:00", "99:99:99", "99:99:99"},
        {"98:00:00", "01:00:00", "99:00:00"},
    };
    std::vector<Rider> riders;
    for (const auto& c : cases) {
        Rider rider;
        rider.tempsTotal = c.before;
        rider.temps = c.stage;
        rider.centesimesTotals = 600;
        rider.centesimes = 700;
        riders.push_back(rider);
    }
    acumulaGeneral(riders);
    for (size_t i = 0; i < riders.size(); ++i)
        EXPECT_EQ(riders[i].tempsGen, cases[i].general);
    EXPECT_EQ(riders[0].centesimesGen, 1300);

    sortBy(riders, common::Ordering::parse("tempsGen;"));
    EXPECT_EQ(values(riders, &Rider::tempsGen),
        (std::vector<QString>{"14:30:15", "99:00:00", "100:40:15", "99:99:99", "99:99:99"}));
}

TEST(Ranking, TheFirstIsFoundWithoutSorting)
{
    std::vector<Rider> riders;
    for (const auto& [voltes, tempsTotal, puntos] : {std::tuple(1, "00:59:00", 9), {0, "99:99:99", 3},
             {0, "100:00:00", 5}, {0, "99:00:00", 5}, {0, "99:00:00", 7}}) {
        Rider& rider = riders.emplace_back();
        rider.dorsal = int(riders.size());
        rider.voltes = voltes;
        rider.tempsTotal = tempsTotal;
        rider.puntos = puntos;
    }
    const auto valueOf
        = [](const Rider& rider, const ColumnOf<Rider>& column) { return ranking::sortValue(rider, column); };
    for (const char* order : {"", "voltes", "voltes,tempsTotal", "voltes,tempsTotal,puntos DESC", "puntos,dorsal",
             "puntos DESC", "tempsTotal DESC", "noSuchColumn,tempsTotal,dorsal DESC"}) {
        SCOPED_TRACE(order);
        const auto ordering = common::Ordering::parse(order);
        std::vector<Rider> sorted = riders;
        sortBy(sorted, ordering);
        EXPECT_EQ(firstBy(riders, ordering, valueOf)->dorsal, sorted.front().dorsal);
    }
    EXPECT_EQ(firstBy(std::vector<Rider>(), common::Ordering::parse("dorsal"), valueOf), nullptr);
}

TEST(Ranking, BonusesLeadWhileNobodyHasATime)
{
    std::vector<Rider> riders(4);
    const QStringList times = {"00:00:00", "-00:00:04", "-00:00:10", "-00:00:06"};
    for (size_t i = 0; i < riders.size(); ++i)
        riders[i].tempsTotal = times[qsizetype(i)];
    sortBy(riders, common::Ordering::parse("tempsTotal;"));
    EXPECT_EQ(
        values(riders, &Rider::tempsTotal), (std::vector<QString>{"-00:00:10", "-00:00:06", "-00:00:04", "00:00:00"}));
}

TEST(Ranking, GapsAreShortAndHaveAUnit)
{
    const struct {
        QString time;
        int behind;
        QString gap, unit;
    } cases[] = {
        {"01:00:00", 0, "", ""},
        {"01:00:00", 0, "", " mt."},
        {"01:00:07", 0, "7", "seg."},
        {"01:01:05", 0, "1:05", "min."},
        {"01:10:00", 0, "10:00", "min."},
        {"02:02:03", 0, "1:02:03", "hor."},
        {"00:59:00", 0, "", ""},
        {"99:99:99", 0, "", ""},
        {"02:00:00", 2, " 2 voltes", ""},
    };
    std::vector<Rider> riders;
    for (const auto& c : cases) {
        Rider rider;
        rider.tempsTotal = c.time;
        rider.voltes = c.behind;
        rider.diferencia = "9";
        rider.Unitats = "hor.";
        riders.push_back(rider);
    }
    calculaDiferencies(riders, {}, " voltes");
    for (size_t i = 0; i < riders.size(); ++i) {
        SCOPED_TRACE(i);
        EXPECT_EQ(riders[i].diferencia, cases[i].gap);
        EXPECT_EQ(riders[i].Unitats, cases[i].unit);
    }
}

TEST(Ranking, LapsBehindAreThoseBehindTheFirstOfTheList)
{
    std::vector<Rider> juniors(3);
    for (size_t i = 0; i < juniors.size(); ++i) {
        juniors[i].tempsTotal = QStringList{"01:07:47", "01:08:09", "01:18:45"}[qsizetype(i)];
        juniors[i].voltes = i < 2 ? 1 : 2;
    }
    calculaDiferencies(juniors, {}, "Vt.");
    EXPECT_EQ(values(juniors, &Rider::diferencia), (std::vector<QString>{"", "22", " 1 Vt."}));
}

TEST(Ranking, OnlyWhereFractionsDecideTheyPartTheSameSecond)
{
    std::vector<Rider> riders(3);
    for (Rider& rider : riders)
        rider.tempsTotal = "01:04:09";
    riders[2].centesimesTotals = 990;
    calculaDiferencies(riders, {common::RaceType::contrarrellotgeIndividual}, {});
    EXPECT_EQ(values(riders, &Rider::Unitats), (std::vector<QString>{"", " mt.", ""}));
    calculaDiferencies(riders, {common::RaceType::linea}, {});
    EXPECT_EQ(values(riders, &Rider::Unitats), (std::vector<QString>{"", " mt.", " mt."}));
}

class StoredRanking : public test::Office { };

TEST_F(StoredRanking, OnlyWhatChangedIsStored)
{
    const auto race = this->race(5);
    const auto before = ridersOf(*race);
    auto after = before;
    after[3].clasificacio = 1;
    race->store(common::Change::places,
        [&](platform::Transaction& transaction) { EXPECT_EQ(changeRows(transaction, "master", before, after), 1); });
    EXPECT_EQ(ridersOf(*race), after);
}

}
