#include "timetrial/trial_fixture.h"
#include "timetrial/ui/form_ravod.h"

#include <QLineEdit>
#include <QTest>
#include <benchmark/benchmark.h>

/// What a time of a time trial costs beside the bare work of the disk, with 10 and with 1,000 riders in. Each new time
/// is the best so far, so every place changes.
namespace {

using namespace timetrial;

constexpr int keyed = 50;

class Road : public TrialFixture {
public:
    Road(int in, int out)
    {
        SetUp();
        makeRace(in + out);
        setup::writeSelection(race_->file("seleccion categorias.txt"),
            {{"ELITES", common::CategorySet({"ELITE"})}, {"SUB-23", common::CategorySet({"SUB23", "SUB21"})}});
        begin();
        timekeeper_->registraTemps(timesOf(out + 1, in + out));
    }
    void TestBody() override { }

    /// The highest bib started first, and all arrive together.
    static std::vector<CapturedTime> timesOf(int first, int last)
    {
        std::vector<CapturedTime> times;
        for (int dorsal = first; dorsal <= last; ++dorsal)
            times.push_back({dorsal, at("20:00:00")});
        return times;
    }

    using TrialFixture::hour_;
    using TrialFixture::race_;
    using TrialFixture::timekeeper_;
};

/// One synced record and one transaction.
void BareDisk(benchmark::State& state)
{
    Road road(10, 1);
    int number = 0;
    for (auto _ : state) {
        arrivalFile(*road.race_, {}).append({++number, 1, "20:00:00:000"});
        road.race_->store(common::Change::finishes, [&](platform::Transaction& transaction) {
            transaction.run("UPDATE master SET centesimes=? WHERE id=1", {number});
        });
    }
}

void StoredAndRanked(benchmark::State& state)
{
    Road road(int(state.range(0)), keyed);
    int dorsal = keyed;
    for (auto _ : state) {
        road.timekeeper_->awaitDorsal(dorsal--);
        road.timekeeper_->takeReading(at("20:00:00"));
    }
}

/// From Enter until the time is stored, ranked and painted.
void KeyedAndOnScreen(benchmark::State& state)
{
    const int in = int(state.range(0));
    Road road(in, keyed);
    road.timekeeper_->clock().startFrom(at("20:00:00"));
    FormRavod window(road.race_, {}, nullptr, {}, road.hour_);
    window.show();
    auto* box = window.findChild<QLineEdit*>("Text3");
    int dorsal = keyed;
    for (auto _ : state) {
        state.PauseTiming();
        QTest::keyClicks(box, QString::number(dorsal--));
        QApplication::processEvents();
        state.ResumeTiming();
        QTest::keyClick(box, Qt::Key_Return);
        QApplication::processEvents();
    }
    if (road.race_->database().number("SELECT count(*) FROM master WHERE retirat=''") != in + keyed)
        state.SkipWithError("a time is missing");
}

void ManyTimesAtOnce(benchmark::State& state)
{
    const int count = int(state.range(0));
    Road road(0, count);
    const auto times = Road::timesOf(1, count);
    for (auto _ : state)
        road.timekeeper_->registraTemps(times);
}

BENCHMARK(BareDisk)->Iterations(keyed)->Unit(benchmark::kMillisecond);
BENCHMARK(StoredAndRanked)->Arg(10)->Arg(1000)->Iterations(keyed)->Unit(benchmark::kMillisecond);
BENCHMARK(KeyedAndOnScreen)->Arg(10)->Arg(1000)->Iterations(keyed)->Unit(benchmark::kMillisecond);
BENCHMARK(ManyTimesAtOnce)->Arg(250)->Arg(500)->Arg(1000)->Iterations(1)->Unit(benchmark::kMillisecond);

}
