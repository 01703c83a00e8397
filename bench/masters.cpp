#include "racedata/masters/masters.h"
#include "common/office/installation.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/entries/find_rider.h"
#include "racedata/masters/licence_files.h"
#include "riders/entry/club_search.h"
#include "riders/entry/rider_search.h"
#include "support/drives.h"

#include <benchmark/benchmark.h>

#include <QProcess>
#include <QThread>

/// What officials wait for with a hundred thousand licence holders: loading the federation's
/// file, beside the bare import of the same lines, and finding one of them.
namespace {

constexpr int holders = 100000;

const common::Installation& installation()
{
    static const test::Drives drives(test::Drives::Medium::disk);
    static const common::Installation installed = common::Installation::open(common::tascor);
    return installed;
}

/// The same invented file at every call.
const QString& licenceFile()
{
    installation();
    static const QString path = [] {
        static const QStringList surnames
            = {"VIDAL", "ROCA", "GÜELL", "MUÑOZ", "SERRA", "PUIG", "COSTA", "FONT", "SOLER"};
        static const QList<int> categories = {2, 3, 4, 9, 5, 18};
        QStringList lines;
        for (int i = 0; i < holders; ++i) {
            QStringList fields = {"C", "*", "A", QString::number(i % 9999), "ORIOL",
                surnames[i % surnames.size()] + QString::number(i % 977), surnames[i / 9 % surnames.size()],
                QString::number(categories[i % categories.size()]), "ESP", "",
                QString::number(40000000 + i * 7919LL % 9999991), QString::number(i % 52 + 1),
                QString::number(10000000 + i), "C.C. VALLVERD " + QString::number(i % 400), "CCV",
                "TALLER " + QString::number(i % 300), "", "", "", ""};
            fields.append(QString("%1%2%3")
                              .arg(i % 28 + 1, 2, 10, QChar(u'0'))
                              .arg(i % 12 + 1, 2, 10, QChar(u'0'))
                              .arg(1960 + i % 50));
            lines.append(fields.join(u','));
        }
        const QString file = "C:\\torv.txt";
        platform::writeLines(file, lines);
        return file;
    }();
    return path;
}

QString mastersFile()
{
    return platform::joined(installation().folders().masters, "masters.mdb");
}

int load()
{
    const auto file = racedata::LicenceFile::read(licenceFile(), *racedata::licenceSource("MasterTORV"), {2026, 0});
    return racedata::carregaFitxerLlicencies(mastersFile(), file).riders;
}

void LoadLicences(benchmark::State& state)
{
    load();
    load(); // so that there are a master and a backup to replace, as in every later year
    for (auto _ : state)
        if (load() != holders)
            state.SkipWithError("not all riders were loaded");
}

void BareImport(benchmark::State& state)
{
    const QString lines = platform::realPath(licenceFile());
    const QString database = platform::realPath("C:\\bare.db");
    for (auto _ : state) {
        QFile::remove(database);
        QProcess::execute("sqlite3", {database, ".mode csv", ".import '" + lines + "' lines"});
    }
}

void FindByKey(benchmark::State& state, racedata::Field key, const QString& text)
{
    load();
    const racedata::Masters masters(installation());
    for (auto _ : state)
        if (!masters.find(key, text, "MasterTORV"))
            state.SkipWithError("not found");
}

/// The slowest text for the entry box: every key is tried, and none finds.
void FindNobody(benchmark::State& state)
{
    load();
    const racedata::Masters masters(installation());
    for (auto _ : state)
        if (racedata::buscaCorredorInscripcio(masters.database(), "MasterTORV", "9999"))
            state.SkipWithError("found");
}

/// A rider was saved into the master, and the next one in the queue says his name.
void FindBySurnameAfterAChange(benchmark::State& state)
{
    load();
    racedata::Masters masters(installation());
    masters.prepareSurnames("MasterTORV");
    for (auto _ : state) {
        state.PauseTiming();
        masters.store([](platform::Transaction& transaction) {
            transaction.run("UPDATE MasterTORV SET dorsal=dorsal+1 WHERE id=1");
        });
        QThread::msleep(500);
        state.ResumeTiming();
        if (masters.idsWithSurname("güell97", "MasterTORV").empty())
            state.SkipWithError("not found");
    }
}

void FindBySurname(benchmark::State& state)
{
    load();
    const racedata::Masters masters(installation());
    masters.idsWithSurname("x", "MasterTORV");
    for (auto _ : state)
        if (masters.idsWithSurname("güell97", "MasterTORV").empty())
            state.SkipWithError("not found");
}

riders::RiderTable loadedTable()
{
    load();
    return {std::make_shared<racedata::Masters>(installation()), "MasterTORV", {}};
}

void ListSurnames(benchmark::State& state, const QString& beginning)
{
    const riders::RiderTable table = loadedTable();
    cercaCorredors(table, {riders::RiderSearch::By::cognom, "x"});
    for (auto _ : state)
        if (cercaCorredors(table, {riders::RiderSearch::By::cognom, beginning}).empty())
            state.SkipWithError("not found");
}

void ListClubs(benchmark::State& state)
{
    const riders::RiderTable table = loadedTable();
    for (auto _ : state)
        if (cercaClubs(table, {riders::ClubSearch::By::club, "vallverd 39"}).empty())
            state.SkipWithError("not found");
}

void ReadSurnames(benchmark::State& state)
{
    load();
    const platform::Database database(mastersFile());
    for (auto _ : state)
        benchmark::DoNotOptimize(racedata::SurnameIndex::read(database, "MasterTORV"));
}

}

BENCHMARK(BareImport)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(5);
BENCHMARK(LoadLicences)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(5);
BENCHMARK_CAPTURE(FindByKey, llicencia, racedata::Field::llicencia, "10054321")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(FindByKey, dorsal, racedata::Field::dorsal, "321")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(FindByKey, DNI, racedata::Field::DNI, "40007919")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(FindByKey, codiUCI, racedata::Field::codiUCI, "ESP19610202")->Unit(benchmark::kMicrosecond);
BENCHMARK(FindNobody)->Unit(benchmark::kMicrosecond);
BENCHMARK(FindBySurnameAfterAChange)->Unit(benchmark::kMicrosecond)->UseRealTime()->Iterations(5);
BENCHMARK(FindBySurname)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(ListSurnames, threeLetters, "güell1")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(ListSurnames, oneLetter, "g")->Unit(benchmark::kMillisecond);
BENCHMARK(ListClubs)->Unit(benchmark::kMillisecond);
BENCHMARK(ReadSurnames)->Unit(benchmark::kMillisecond);

BENCHMARK_MAIN();
