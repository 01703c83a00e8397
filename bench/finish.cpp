#include "racedata/arrivals/arrivals.h"
#include "road/imports/finish_import.h"
#include "road/ui/form_entrada.h"
#include "support/office.h"

#include <QLineEdit>
#include <QRadioButton>
#include <QTest>
#include <benchmark/benchmark.h>

/// What one finish, and one rider forgotten at the top, cost beside the bare SQLite work.
namespace {

using namespace racedata;

class Line : public test::Office {
public:
    explicit Line(int arrived, int waiting = 1)
    {
        SetUp();
        race_ = Office::race(arrived + waiting);
        list_ = Arrivals::read(race_->database(), {}, common::RaceKind(), TiedPoints::firstPlace);
        race_->store(common::Change::finishes, [&](platform::Transaction& transaction) {
            transaction.run(
                "UPDATE master SET retirat='',arribada=dorsal,puntometro=dorsal,temps='03:27:41' WHERE dorsal<=?",
                {arrived});
        });
        list_ = Arrivals::read(race_->database(), {}, common::RaceKind(), TiedPoints::firstPlace);
    }
    void TestBody() override { }

    common::Race& race() { return *race_; }
    const std::shared_ptr<common::Race>& shared() const { return race_; }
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
    std::shared_ptr<common::Race> race_;
    Arrivals list_;
};

constexpr int onScreen = 200; ///< finishes that are keyed

const Finish finish{common::RaceTime(12'461'000)};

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

/// From Enter until the finish is stored and painted.
void KeyedAndOnScreen(benchmark::State& state)
{
    const int arrived = int(state.range(0));
    Line line(arrived, onScreen);
    road::FormEntrada window(line.shared(), {});
    window.show();
    window.findChild<QRadioButton*>("Option3(1)")->click();
    auto* box = window.findChild<QLineEdit*>("Text1(0)");
    int dorsal = arrived;
    for (auto _ : state) {
        box->setText(QString::number(++dorsal));
        QTest::keyClick(box, Qt::Key_Return);
        QApplication::processEvents();
    }
    if (line.race().database().number("SELECT count(*) FROM master WHERE retirat=''") != dorsal)
        state.SkipWithError("a finish is missing");
}

/// The writes that a finish of so many riders needs, whoever works them out.
void BareFinishes(benchmark::State& state)
{
    const int riders = int(state.range(0));
    for (auto _ : state) {
        state.PauseTiming();
        Line line(0, riders);
        state.ResumeTiming();
        line.race().store(common::Change::finishes, [&](platform::Transaction& transaction) {
            for (int place = 1; place <= riders; ++place)
                transaction.run("UPDATE master SET retirat='',arribada=?,puntometro=?,temps='03:27:41',centesimes=0 "
                                "WHERE id=?",
                    {place, place, place});
        });
    }
}

/// A file of bibs and times, from its first line until all are stored.
void ImportedFinishes(benchmark::State& state)
{
    const int count = int(state.range(0));
    QString file;
    for (int dorsal = count; dorsal > 0; --dorsal)
        file += QString("%1,03:27:41,000,0\r\n").arg(dorsal);
    for (auto _ : state) {
        state.PauseTiming();
        Line line(0, count);
        road::ArrivalBook book(line.shared(), 0);
        state.ResumeTiming();
        if (enterFinishes(book, road::finishesByDorsal(riders::linesOf(file, u','), {}), {}).taken != count)
            state.SkipWithError("lines were left out");
    }
}

BENCHMARK(BareTransaction)->Arg(10)->Arg(3000)->Unit(benchmark::kMillisecond);
BENCHMARK(OneFinish)->Arg(10)->Arg(3000)->Unit(benchmark::kMillisecond);
BENCHMARK(BareRenumbering)->Arg(3000)->Unit(benchmark::kMillisecond);
BENCHMARK(OneInsertion)->Arg(3000)->Unit(benchmark::kMillisecond);
BENCHMARK(BareFinishes)->Arg(3000)->Iterations(5)->Unit(benchmark::kMillisecond);
BENCHMARK(ImportedFinishes)->Arg(3000)->Iterations(5)->Unit(benchmark::kMillisecond);
BENCHMARK(KeyedAndOnScreen)->Arg(10)->Arg(3000)->Iterations(onScreen)->Unit(benchmark::kMillisecond);

}
