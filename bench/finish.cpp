#include "racedata/arrivals.h"
#include "support/drives.h"
#include "support/office.h"

#include <QCoreApplication>
#include <benchmark/benchmark.h>

/// What one finish, and one rider forgotten at the top, cost beside the bare SQLite work.
namespace {

using namespace racedata;

class Line : public test::Office {
public:
    explicit Line(int arrived)
    {
        SetUp();
        race_ = Office::race(arrived + 1);
        list_ = Arrivals::read(race_->database(), {}, common::RaceType::linea, TiedPoints::firstPlace);
        race_->store(common::Change::finishes, [&](platform::Transaction& transaction) {
            transaction.run(
                "UPDATE master SET retirat='',arribada=dorsal,puntometro=dorsal,temps='03:27:41' WHERE dorsal<=?",
                {arrived});
        });
        list_ = Arrivals::read(race_->database(), {}, common::RaceType::linea, TiedPoints::firstPlace);
    }
    void TestBody() override { }

    common::Race& race() { return *race_; }
    template <class Change>
    void command(Change change)
    {
        Arrivals after = list_;
        change(after);
        race_->store(common::Change::finishes,
            [&](platform::Transaction& transaction) { Arrivals::store(transaction, list_, after); });
        list_ = after;
    }
    const Arrivals& list() const { return list_; }

private:
    std::unique_ptr<common::Race> race_;
    Arrivals list_;
};

const Finish finish{common::RaceTime(12'461'000), 0, false};

void BareTransaction(benchmark::State& state)
{
    Line line(int(state.range(0)));
    int arrival = 0;
    for (auto _ : state)
        line.race().store(common::Change::finishes, [&](platform::Transaction& transaction) {
            transaction.run("UPDATE master SET retirat='',arribada=?,temps='03:27:41' WHERE id=?",
                {++arrival, int(state.range(0)) + 1});
        });
}

void OneFinish(benchmark::State& state)
{
    Line line(int(state.range(0)));
    const int dorsal = int(state.range(0)) + 1;
    const int id = line.list().withDorsal(dorsal)[0]->id;
    for (auto _ : state) {
        line.command([&](Arrivals& arrivals) { arrivals.posaArribada(dorsal, finish); });
        state.PauseTiming();
        line.command([&](Arrivals& arrivals) { arrivals.esborraCorredor(id); });
        state.ResumeTiming();
    }
}

void BareRenumbering(benchmark::State& state)
{
    Line line(int(state.range(0)));
    int places = 1;
    for (auto _ : state) {
        line.race().store(common::Change::finishes, [&](platform::Transaction& transaction) {
            transaction.run(
                "UPDATE master SET arribada=arribada+?,puntometro=puntometro+? WHERE arribada>0", {places, places});
        });
        places = -places;
    }
}

void OneInsertion(benchmark::State& state)
{
    Line line(int(state.range(0)));
    const int dorsal = int(state.range(0)) + 1;
    const int id = line.list().withDorsal(dorsal)[0]->id;
    for (auto _ : state) {
        line.command([&](Arrivals& arrivals) { arrivals.posaArribada(dorsal, finish, line.list().arrived()[0]->id); });
        state.PauseTiming();
        line.command([&](Arrivals& arrivals) { arrivals.esborraCorredor(id); });
        state.ResumeTiming();
    }
}

BENCHMARK(BareTransaction)->Arg(10)->Arg(3000)->Unit(benchmark::kMillisecond);
BENCHMARK(OneFinish)->Arg(10)->Arg(3000)->Unit(benchmark::kMillisecond);
BENCHMARK(BareRenumbering)->Arg(3000)->Unit(benchmark::kMillisecond);
BENCHMARK(OneInsertion)->Arg(3000)->Unit(benchmark::kMillisecond);

}

int main(int argc, char** argv)
{
    const test::Drives drives;
    QCoreApplication application(argc, argv);
    platform::setLanguage(platform::Language::catalan);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
