#include "common/values/scales.h"
#include "common/values/times.h"
#include "platform/files/paths.h"
#include "printing/race/informes.h"
#include "racedata/ranking/passes.h"
#include "results/run/classification_run.h"
#include "setup/ties/tie_breaks.h"
#include "support/office.h"

#include <benchmark/benchmark.h>
#include <sqlite3.h>

/// What a complete classification costs beside the bare SQLite work that it cannot do without:
/// the rows read in their order, and the places written back.
namespace {

using racedata::Rider;

/// A race with everything that a road race usually has.
class Event : public test::Office {
public:
    explicit Event(int riders)
    {
        SetUp();
        race_ = Office::race(riders);
        const auto before = ridersOf(*race_);
        auto after = before;
        for (Rider& rider : after) {
            const int place = rider.dorsal * 7919 % riders + 1;
            rider.arribada = place;
            rider.temps = common::RaceTime(qint64(10'800 + place / 3) * 1000).text();
            rider.retirat = place % 20 == 0 ? racedata::Status::withdrawn : racedata::Status::arrived;
        }
        race_->store(common::Change::riders,
            [&](platform::Transaction& t) { racedata::changeRows(t, "master", before, after); });
        const auto team = setup::teamKinds(setup::Occasion::of(*race_)).front();
        race_->changeRecord([&](common::RegistreCursa& record) {
            record.clasMetesVolants = "S";
            record.metesVolants = common::PassList{{{"Vallverd", ""}}}.text(common::PassList::Kind::plain);
            record.modeEquips = 1;
            record.ordreEquips = team.ordre;
            record.codiEquips = team.codi;
        });
        racedata::PassOrder{"Vallverd", {{"3", 3}, {"5", 2}, {"8", 1}}}.write(
            race_->file(racedata::passesOf(race_->record(), racedata::Special::metesVolants)[0].fileName()));
        setup::writeSelection(race_->file("seleccion categorias.txt"),
            {{"ELITES", common::CategorySet({"ELITE"})}, {"SUB-23", common::CategorySet({"SUB23", "SUB21"})}});
    }
    void TestBody() override { }

    common::Race& race() { return *race_; }
    /// As before the first classification.
    void forgetPlaces()
    {
        race_->store(common::Change::places, [](platform::Transaction& t) {
            t.run("UPDATE master SET "
                  "clasificacio=0,ClasCat=0,exequo='',diferencia='',Unitats='',puntometro=0,tempsTotal=''");
        });
    }

private:
    std::unique_ptr<common::Race> race_;
};

void check(int code)
{
    if (code != SQLITE_OK && code != SQLITE_DONE && code != SQLITE_ROW)
        throw std::runtime_error(sqlite3_errstr(code));
}

void BareSqlite(benchmark::State& state)
{
    Event event(int(state.range(0)));
    const std::string path = platform::realPath(event.race().file("cursa.mdb")).toStdString();
    for (auto _ : state) {
        state.PauseTiming();
        event.forgetPlaces();
        state.ResumeTiming();
        sqlite3* database = nullptr;
        sqlite3_stmt* statement = nullptr;
        check(sqlite3_open(path.c_str(), &database));
        check(sqlite3_exec(database, "PRAGMA synchronous=EXTRA; BEGIN IMMEDIATE", nullptr, nullptr, nullptr));
        check(sqlite3_prepare_v2(database,
            "SELECT * FROM master WHERE retirat='' ORDER BY voltes,temps,centesimesTotals,arribada,IRM,dorsal", -1,
            &statement, nullptr));
        std::vector<int> ids;
        size_t bytes = 0;
        while (sqlite3_step(statement) == SQLITE_ROW) {
            ids.push_back(sqlite3_column_int(statement, 0));
            for (int column = 1; column < sqlite3_column_count(statement); ++column) {
                sqlite3_column_text(statement, column);
                bytes += size_t(sqlite3_column_bytes(statement, column));
            }
        }
        benchmark::DoNotOptimize(bytes);
        check(sqlite3_finalize(statement));
        check(sqlite3_prepare_v2(database, "UPDATE master SET clasificacio=? WHERE id=?", -1, &statement, nullptr));
        int place = 0;
        for (const int id : ids) {
            sqlite3_bind_int(statement, 1, ++place);
            sqlite3_bind_int(statement, 2, id);
            check(sqlite3_step(statement));
            sqlite3_reset(statement);
        }
        check(sqlite3_finalize(statement));
        check(sqlite3_exec(database, "COMMIT", nullptr, nullptr, nullptr));
        sqlite3_close(database);
    }
}

void Classification(benchmark::State& state)
{
    Event event(int(state.range(0)));
    for (auto _ : state) {
        state.PauseTiming();
        event.forgetPlaces();
        state.ResumeTiming();
        benchmark::DoNotOptimize(results::ferClassificacioCursa(event.race()));
    }
}

void WithReports(benchmark::State& state)
{
    Event event(int(state.range(0)));
    common::Race& race = event.race();
    for (auto _ : state) {
        state.PauseTiming();
        event.forgetPlaces();
        state.ResumeTiming();
        results::ClassificationRun run(race);
        race.store(common::Change::places, [&](platform::Transaction& transaction) {
            printing::escriureInformes(run.classify(transaction), race.installation().folders());
        });
        run.finish(race);
    }
}

BENCHMARK(BareSqlite)->Arg(200)->Arg(1000)->Arg(3000)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(Classification)->Arg(200)->Arg(1000)->Arg(3000)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(WithReports)->Arg(200)->Arg(1000)->Arg(3000)->Unit(benchmark::kMillisecond)->UseRealTime();

}
