#include "common/stored_names.h"
#include "support/drives.h"
#include "track/meeting/general_classification.h"
#include "track/meeting_fixture.h"
#include "track/ui/results/form_pista_entrada.h"

#include <QApplication>
#include <QLineEdit>
#include <QTest>
#include <SQLiteCpp/SQLiteCpp.h>
#include <benchmark/benchmark.h>

#include <numeric>

/// A meeting of 30 events and 300 riders, 100 of them in each event: its general classification beside the bare SQLite
/// work that it cannot do without, and one result from the key to the screen beside one durable write.
namespace {

constexpr int eventsHeld = 30, ridersInAll = 300, ridersOfEvent = 100;

class LongMeeting : public test::OnTheTrack {
public:
    LongMeeting()
    {
        test::Drives::clear();
        SetUp();
        for (int number = 1; number <= eventsHeld; ++number)
            events << QString(number % 2 ? "Eliminacion_%1" : "Kilometre_%1").arg(number);
        hold(events, ridersInAll);
        for (int number = 0; const QString& event : events) {
            std::vector<int> bibs(ridersOfEvent);
            std::iota(bibs.begin(), bibs.end(), 1 + number++ % 3 * ridersOfEvent);
            finish(event, bibs);
            run("UPDATE " + event + " SET temps=printf('00:01:%02d:%03d',id*7%60,id)");
        }
    }
    void TestBody() override { }

    /// So that every place has to be written again.
    void forgetPlaces()
    {
        for (const QString& table : events + QStringList{tables::riders})
            run("UPDATE " + table + " SET clasificacio=0,puntsTotals=0,llocsTotals=''");
    }
    std::string file() const { return platform::realPath(race_->file(files::raceDatabase)).toStdString(); }

    using OnTheTrack::race_;
    using OnTheTrack::run;
    QStringList events;
};

void BareSqlite(benchmark::State& state)
{
    LongMeeting meeting;
    SQLite::Database database(meeting.file(), SQLite::OPEN_READWRITE | SQLite::OPEN_NOMUTEX);
    database.exec("PRAGMA synchronous=EXTRA");
    for (auto _ : state) {
        state.PauseTiming();
        meeting.forgetPlaces();
        state.ResumeTiming();
        SQLite::Transaction transaction(database);
        for (const QString& name : meeting.events + QStringList{tables::riders}) {
            const std::string table = name.toStdString();
            SQLite::Statement select(database,
                "SELECT id,DNI,dorsal,retirat,orden,arribada,temps,centesimes,voltes,puntos,Pllocs,Sllocs,Tllocs,"
                "VictoriesVelo,clasificacio,exequo,puntsTotals,puntsTotalsAd FROM "
                    + table);
            std::vector<int> rows;
            while (select.executeStep()) {
                rows.push_back(select.getColumn(0));
                for (int column = 1; column < select.getColumnCount(); ++column)
                    benchmark::DoNotOptimize(select.getColumn(column).getText());
            }
            SQLite::Statement update(database, "UPDATE " + table + " SET clasificacio=?1,puntsTotals=?1 WHERE id=?1");
            for (const int row : rows) {
                update.bind(1, row);
                update.exec();
                update.reset();
            }
        }
        transaction.commit();
    }
}

void GeneralClassification(benchmark::State& state)
{
    LongMeeting meeting;
    const track::Meeting events(meeting.race_);
    const track::Group& group = track::groups().front();
    for (auto _ : state) {
        state.PauseTiming();
        meeting.forgetPlaces();
        state.ResumeTiming();
        benchmark::DoNotOptimize(track::classificaGrup(events, group, {}));
    }
}

void OneDurableWrite(benchmark::State& state)
{
    LongMeeting meeting;
    for (auto _ : state)
        meeting.run("UPDATE Eliminacion_1 SET voltes=voltes+1 WHERE id=1");
}

/// The winner of an elimination, who moves everybody else down a place.
void ResultOnScreen(benchmark::State& state)
{
    LongMeeting meeting;
    track::FormPistaEntrada window(meeting.race_, {});
    window.setAttribute(Qt::WA_DeleteOnClose, false);
    window.show();
    auto* bib = window.findChild<QLineEdit*>("Text1(0)");
    for (auto _ : state) {
        state.PauseTiming();
        meeting.run("UPDATE Eliminacion_1 SET retirat=iif(dorsal=100,'A',''),clasificacio=0");
        bib->setText("100");
        QApplication::processEvents();
        state.ResumeTiming();
        QTest::keyClick(bib, Qt::Key_Return);
        QApplication::processEvents();
    }
}

BENCHMARK(BareSqlite)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(5);
BENCHMARK(GeneralClassification)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(5);
BENCHMARK(OneDurableWrite)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(20);
BENCHMARK(ResultOnScreen)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(20);

}
