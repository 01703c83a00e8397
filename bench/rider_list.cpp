#include "riders/list/rider_list.h"
#include "riders/changes/leaving.h"
#include "support/office.h"

#include <benchmark/benchmark.h>

#include <QElapsedTimer>

#include <random>

/// What officials wait for in the rider list, with 3,000 riders in a race and with a hundred
/// thousand licence holders.
namespace {

using namespace riders;

constexpr int inRace = 3000;
constexpr int inMaster = 100000;

/// Riders whose names and numbers stand in no order, and who share them no more than real ones.
std::vector<racedata::Rider> mixedRiders(int count)
{
    std::mt19937 chance;
    const auto number = [&](unsigned below) { return QString::number(chance() % below); };
    std::vector<racedata::Rider> riders = test::someRiders(count);
    for (racedata::Rider& rider : riders) {
        rider.dorsal = int(chance() % 10000);
        rider.cognom1 += number(300);
        rider.cognom2 += number(300);
        rider.club += number(200);
        rider.llicencia = "100" + number(100000000);
        rider.DNI = number(100000000) + u'X';
        rider.nTransponder = "KT" + number(10000000);
        rider.caducitat = "2017-01-01";
        rider.hora = "00:00:0000";
    }
    return riders;
}

class Room : public test::Office {
public:
    Room() { SetUp(); }
    void TestBody() override { }

    RiderList listOf(int riders)
    {
        const auto master = racedata::masterNamed(installation(), "Master_Principal");
        const RiderTable table = riders == inRace ? RiderTable(std::shared_ptr(race(0)))
                                                  : RiderTable(std::make_shared<racedata::Masters>(master.path));
        table.store([&](platform::Transaction& transaction) {
            for (racedata::Rider& rider : mixedRiders(riders))
                racedata::addRow(transaction, table.name(), rider, racedata::entryColumns());
        });
        return table.isRace() ? RiderList(table.race(), master) : RiderList(table, master);
    }
};

/// Counts the one among many that takes longest.
template <class Each, class Work>
void slowest(benchmark::State& state, const std::vector<Each>& all, Work work)
{
    for (auto _ : state) {
        qint64 longest = 0;
        for (const Each& each : all) {
            QElapsedTimer timer;
            timer.start();
            work(each);
            longest = std::max(longest, timer.nsecsElapsed());
        }
        state.SetIterationTime(double(longest) / 1e9);
    }
}

void SlowestSort(benchmark::State& state)
{
    Room room;
    RiderList list = room.listOf(int(state.range(0)));
    slowest(state, listOrders(), [&](const ListOrder& order) { list.sortBy(order.column); });
}

void SlowestFilter(benchmark::State& state)
{
    Room room;
    RiderList list = room.listOf(int(state.range(0)));
    const FilterChoice choice{*list.rows().front(), common::CategorySet({"ELITE", "SUB23"})};
    slowest(state, listFilters(), [&](const ListFilter& filter) { list.filter(filter, choice); });
}

void Read(benchmark::State& state)
{
    Room room;
    RiderList list = room.listOf(int(state.range(0)));
    for (auto _ : state)
        list.refresh();
}

void ReadOne(benchmark::State& state)
{
    Room room;
    RiderList list = room.listOf(int(state.range(0)));
    const int id = list.rows()[list.rows().size() / 2]->id;
    for (auto _ : state)
        list.refreshRider(id);
}

void Leave(benchmark::State& state)
{
    Room room;
    const RiderList list = room.listOf(int(state.range(0)));
    for (auto _ : state)
        leaveList(list.table(), QDate::currentDate());
}

void both(benchmark::internal::Benchmark* measured)
{
    measured->Arg(inRace)->Arg(inMaster)->Iterations(5)->Unit(benchmark::kMillisecond);
}

}

BENCHMARK(SlowestSort)->Apply(both)->UseManualTime();
BENCHMARK(SlowestFilter)->Apply(both)->UseManualTime();
BENCHMARK(Read)->Apply(both);
BENCHMARK(ReadOne)->Apply(both);
BENCHMARK(Leave)->Apply(both);
