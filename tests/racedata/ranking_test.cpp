#include "racedata/ranking.h"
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
