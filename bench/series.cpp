#include "challenge/update/series_update.h"
#include "common/stored_names.h"
#include "platform/files/paths.h"
#include "results/run/classified_finish.h"
#include "support/drives.h"
#include "support/office.h"
#include "support/series/season.h"

#include <SQLiteCpp/SQLiteCpp.h>
#include <benchmark/benchmark.h>

/// What computing a whole series again costs, reports and all, beside the bare SQLite work that it cannot do without:
/// the rows of every race read, and those of the standings written. 500 of 1,500 riders come to each race.
namespace {

constexpr int ridersInAll = 1500, ridersOfRace = 500;

class Cup : public test::Office {
public:
    explicit Cup(int races)
    {
        test::Drives::clear();
        SetUp();
        season_.emplace(installation(), test::Season::Kind::points);
        season_->set([](auto& settings) { settings.marcaRegularitat = settings.marcaMuntanya = "S"; });
        for (int race = 0; race < races; ++race) {
            lastRace_ = season_->addRace(ridersOf(race), teamsOf(race));
            results::noteClassifiedFinish(*season_->race(race + 1));
        }
        compute();
    }
    void TestBody() override { }

    void compute() const
    {
        benchmark::DoNotOptimize(
            challenge::calculaUltimaCursa(installation(), lastRace_, [](int, int) { return true; }));
    }
    common::Series series() const { return season_->series(); }

private:
    static std::vector<racedata::Rider> ridersOf(int race)
    {
        std::vector<racedata::Rider> riders;
        for (int place = 1; place <= ridersOfRace; ++place) {
            racedata::Rider rider
                = test::scored((race * ridersOfRace + place * 7) % ridersInAll + 1, place, 501 - place);
            rider.puntsRegularitat = std::max(26 - place, 0);
            rider.puntsMunt = place % 50 == 0 ? 5 : 0;
            riders.push_back(rider);
        }
        return riders;
    }

    static std::vector<racedata::Team> teamsOf(int race)
    {
        std::vector<racedata::Team> teams(5);
        for (int place = 1; racedata::Team & team : teams) {
            team.club = test::scored((race + place) % 5 + 1, 0, 0).club;
            team.puntsChallenge = 10 - place;
            team.clasificacio = place++;
        }
        return teams;
    }

    std::optional<test::Season> season_;
    QString lastRace_;
};

using Table = std::vector<std::vector<std::string>>;

std::string fileOf(const QString& folder, const QString& name)
{
    return platform::realPath(platform::joined(folder, name)).toStdString();
}

/// `take(column)` gets every value of every row.
template <class Take>
void readAll(const SQLite::Database& database, const std::string& table, Take take)
{
    SQLite::Statement select(database, "SELECT * FROM " + table);
    while (select.executeStep())
        for (int column = 0; column < select.getColumnCount(); ++column)
            take(column, select.getColumn(column));
}

void writeAll(SQLite::Database& database, const std::string& table, const Table& rows)
{
    database.exec("DELETE FROM " + table);
    SQLite::Statement insert(database,
        "INSERT INTO " + table + " VALUES (" + QStringList(qsizetype(rows.front().size()), "?").join(u',').toStdString()
            + ')');
    for (const auto& row : rows) {
        for (int column = 0; const std::string& value : row)
            insert.bindNoCopy(++column, value);
        insert.exec();
        insert.reset();
    }
}

void BareSqlite(benchmark::State& state)
{
    const Cup cup(int(state.range(0)));
    const common::Series series = cup.series();
    const std::string standingsFile = fileOf(series.folder(), files::seriesDatabase);
    std::vector<std::string> raceFiles;
    for (const QString& name : series.raceNames())
        raceFiles.push_back(fileOf(series.file(name), files::raceDatabase));
    std::map<std::string, Table> standings = {{"master", {}}, {"equips", {}}};
    for (auto& table : standings)
        readAll(SQLite::Database(standingsFile), table.first, [&](int column, const SQLite::Column& value) {
            (column == 0 ? table.second.emplace_back() : table.second.back()).push_back(value.getString());
        });

    for (auto _ : state) {
        for (const std::string& file : raceFiles) {
            const SQLite::Database race(file, SQLite::OPEN_READONLY | SQLite::OPEN_NOMUTEX);
            for (const char* table : {"master", "equips"})
                readAll(
                    race, table, [](int, const SQLite::Column& value) { benchmark::DoNotOptimize(value.getText()); });
        }
        SQLite::Database database(standingsFile, SQLite::OPEN_READWRITE | SQLite::OPEN_NOMUTEX);
        database.exec("PRAGMA synchronous=EXTRA; BEGIN IMMEDIATE");
        for (const auto& [table, rows] : standings)
            writeAll(database, table, rows);
        database.exec("COMMIT");
    }
}

void WithReports(benchmark::State& state)
{
    const Cup cup(int(state.range(0)));
    for (auto _ : state)
        cup.compute();
}

BENCHMARK(BareSqlite)->Arg(20)->Arg(40)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(WithReports)->Arg(20)->Arg(40)->Unit(benchmark::kMillisecond)->UseRealTime();

}
