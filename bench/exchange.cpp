#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/entries/registration.h"
#include "racedata/masters/merging.h"
#include "riders/exchange/export_files.h"
#include "riders/exchange/master_comparison.h"
#include "riders/exchange/rider_files.h"
#include "support/office.h"

#include <benchmark/benchmark.h>

#include <QProcess>

/// An import beside the `sqlite3` program's of the same lines; comparing and merging as the masters grow.
namespace {

using namespace riders;

class Room : public test::Office {
public:
    Room() { SetUp(); }
    void TestBody() override { }
    using Office::installation;
    using Office::race;

    /// The path of a text copy of so many riders.
    QString textCopy(int riders)
    {
        const auto source = race(riders, "Source");
        source->store({}, [](platform::Transaction& transaction) { transaction.run("UPDATE master SET dorsal=id-1"); });
        platform::writeLines(source->file("copy.txt"), exportarCorredorsCSV(readByNames(source->database(), "master")));
        return source->file("copy.txt");
    }

    void fill(const QString& table, int holders)
    {
        racedata::Masters(installation()).store([&](platform::Transaction& transaction) {
            racedata::Rider holder = test::someRiders(1).front();
            for (int i = 1; i <= holders; ++i) {
                holder.DNI = holder.llicencia = QString::number(40000000 + i);
                afegeixCorredor(transaction, table, holder);
            }
        });
    }
};

void ImportTextCopy(benchmark::State& state)
{
    Room room;
    const QString file = room.textCopy(int(state.range(0)));
    const auto race = room.race(0);
    for (auto _ : state)
        if (runImport(race->database().path(), imports::textCopy, imports::textCopy.read(file), {"master"}).taken
            != state.range(0))
            state.SkipWithError("lines were left out");
}

void BareImport(benchmark::State& state)
{
    Room room;
    const QString file = platform::realPath(room.textCopy(int(state.range(0))));
    for (auto _ : state)
        QProcess::execute("sqlite3",
            {file + ".db", "CREATE TABLE lines (" + csvTitles(textCopyColumns())[0].remove(u'-') + ")", ".mode csv",
                ".import '" + file + "' lines"});
}

void Compare(benchmark::State& state)
{
    Room room;
    room.fill("master", int(state.range(0)));
    const RiderTable list(std::shared_ptr(room.race(3000))),
        master(std::make_shared<racedata::Masters>(room.installation()));
    for (auto _ : state) {
        MasterComparison comparison(
            list, readByNames(list.database(), list.name()), master, MasterComparison::Of::data);
        while (comparison.next()) { }
    }
}

void Merge(benchmark::State& state)
{
    Room room;
    room.fill("master", int(state.range(0)) / 2);
    room.fill("MasterTORV", int(state.range(0)));
    for (auto _ : state)
        racedata::fusionaMasters(racedata::masterNamed(room.installation(), {}).path, {"MasterTORV", "master"});
}

void once(benchmark::internal::Benchmark* measured)
{
    measured->Arg(10000)->Iterations(1)->UseRealTime()->Unit(benchmark::kMillisecond);
}

}

BENCHMARK(ImportTextCopy)->Apply(once);
BENCHMARK(BareImport)->Apply(once);
BENCHMARK(Compare)->Apply(once)->Arg(100000);
BENCHMARK(Merge)->Apply(once)->Arg(100000);
