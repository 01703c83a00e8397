#include "riders/rider_list.h"
#include "platform/paths.h"
#include "support/drives.h"
#include "support/office.h"

#include <benchmark/benchmark.h>

/// What officials wait for in the rider list, with 3,000 riders in a race and with a hundred
/// thousand licence holders.
namespace {

using namespace riders;

class Room : public test::Office {
public:
    Room() { SetUp(); }
    void TestBody() override { }

    RiderList listOfRace(int riders)
    {
        std::shared_ptr<common::Race> race = Office::race(riders);
        return RiderList(race, racedata::masterOf(*race));
    }

    RiderList listOfHolders(int holders)
    {
        const auto choice = racedata::masterNamed(installation(), "Master_Principal");
        auto masters = std::make_shared<racedata::Masters>(choice.path);
        masters->store([&](platform::Transaction& transaction) {
            for (racedata::Rider& rider : test::someRiders(holders))
                racedata::addRow(transaction, choice.table, rider, racedata::entryColumns());
        });
        return RiderList(RiderTable(choice, masters), choice, {});
    }
};

void Sort(benchmark::State& state)
{
    Room room;
    RiderList list = room.listOfRace(int(state.range(0)));
    bool byName = false;
    for (auto _ : state)
        list.sortBy((byName = !byName) ? Col::nomCognom : Col::club);
}

void Filter(benchmark::State& state)
{
    Room room;
    RiderList list = room.listOfRace(int(state.range(0)));
    for (auto _ : state) {
        list.filter(listFilter(21), {});
        list.endFilter();
    }
}

void ShowAllColumns(benchmark::State& state)
{
    Room room;
    RiderList list = room.listOfRace(int(state.range(0)));
    for (auto _ : state) {
        list.setView({ColumnSet::all});
        list.refresh();
    }
}

void ReadHolders(benchmark::State& state)
{
    Room room;
    RiderList list = room.listOfHolders(int(state.range(0)));
    for (auto _ : state)
        list.refresh();
}

void ChangeHolder(benchmark::State& state)
{
    Room room;
    RiderList list = room.listOfHolders(int(state.range(0)));
    const int id = list.rows()[size_t(state.range(0) / 2)]->id;
    for (auto _ : state)
        list.refreshRider(id);
}

void SortHolders(benchmark::State& state)
{
    Room room;
    RiderList list = room.listOfHolders(int(state.range(0)));
    bool byName = false;
    for (auto _ : state)
        list.sortBy((byName = !byName) ? Col::dorsal : Col::nomCognom);
}

}

BENCHMARK(Sort)->Arg(3000)->Unit(benchmark::kMillisecond);
BENCHMARK(Filter)->Arg(3000)->Unit(benchmark::kMillisecond);
BENCHMARK(ShowAllColumns)->Arg(3000)->Unit(benchmark::kMillisecond);
BENCHMARK(ReadHolders)->Arg(100000)->Unit(benchmark::kMillisecond);
BENCHMARK(ChangeHolder)->Arg(100000)->Unit(benchmark::kMillisecond);
BENCHMARK(SortHolders)->Arg(100000)->Unit(benchmark::kMillisecond);

int main(int argc, char** argv)
{
    const test::Drives drives;
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
