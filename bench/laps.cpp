#include "mtb/lap_fixture.h"
#include "mtb/ui/console/form_ravod_btt.h"

#include <QLineEdit>
#include <QTest>
#include <benchmark/benchmark.h>

/// What one pass and one classification of a lap race cost, beside the bare work of the disk and of SQLite.
namespace {

using namespace mtb;

/// So many riders in that lap; all but the last have passed in it.
class Circuit : public TimedLapEvent {
public:
    explicit Circuit(const benchmark::State& state)
        : riders(int(state.range(0)))
        , laps(int(state.range(1)))
    {
        SetUp();
        start(riders, oneGroup(laps + 1));
        for (int lap = 1; lap <= laps; ++lap) {
            LapPasses passes(size_t(lap < laps ? riders : riders - 1));
            for (int place = 1; place <= int(passes.size()); ++place)
                passes[size_t(place - 1)]
                    = {place, place, "?", {}, common::RaceTime::ofSeconds(lap * 600 + place / 2).text(), 0, {}, {}};
            files().lap(lap).rewrite(passes);
        }
        files().storeLapInWork(laps);
        clock_.pass(std::chrono::seconds(laps * 600 + riders));
        open();
    }
    void TestBody() override { }

    const racedata::LapFiles& files() const { return race_->timed().files; }
    /// So that the next classification has every row to write.
    void spoilResults()
    {
        run("UPDATE master SET "
            "arribada=0,temps='',tempsTotal='',voltes=9,voltesG=0,clasificacio=0,ClasCat=0,puntometro=0");
        race_->catchUp();
    }

    using TimedLapEvent::classification_;
    using TimedLapEvent::clock_;
    using TimedLapEvent::event_;
    const int riders;
    const int laps;
};

void BareAppend(benchmark::State& state)
{
    const Circuit circuit(state);
    for (auto _ : state)
        platform::appendRecords(circuit.files().calculaFitxerVolta(circuit.laps), QByteArray(60, ' '), 60);
}

/// From Enter until the pass is stored and painted.
void PassOnScreen(benchmark::State& state)
{
    const Circuit circuit(state);
    FormRavodBTT window(circuit.event_, {}, nullptr, circuit.clock_);
    window.show();
    QCoreApplication::processEvents();
    auto* box = window.findChild<QLineEdit*>("Text1");
    for (auto _ : state) {
        box->setText(QString::number(circuit.riders + 1));
        QTest::keyClick(box, Qt::Key_Return);
        QCoreApplication::sendPostedEvents();
    }
}

void BareReadAndWrite(benchmark::State& state)
{
    Circuit circuit(state);
    for (auto _ : state) {
        state.PauseTiming();
        circuit.spoilResults();
        state.ResumeTiming();
        for (int lap = 1; lap <= circuit.laps; ++lap)
            benchmark::DoNotOptimize(platform::readBytes(circuit.files().calculaFitxerVolta(lap)));
        circuit.event_->store(common::Change::finishes, [&](platform::Transaction& transaction) {
            const QString time = "03:20:00";
            for (int id = 1; id <= circuit.riders; ++id)
                transaction.run("UPDATE master SET arribada=?,temps=?,tempsTotal=?,voltes=?,voltesG=?,clasificacio=?,"
                                "ClasCat=?,puntometro=? WHERE id=?",
                    {id, time, time, 0, circuit.laps, id, id, id, id});
        });
    }
}

void WholeClassification(benchmark::State& state)
{
    Circuit circuit(state);
    for (auto _ : state) {
        state.PauseTiming();
        circuit.spoilResults();
        state.ResumeTiming();
        circuit.classification_->faClasificacio();
    }
}

void races(benchmark::internal::Benchmark* measurement)
{
    measurement->Args({10, 1})->Args({1000, 20})->Iterations(30)->UseRealTime()->Unit(benchmark::kMillisecond);
}

BENCHMARK(BareAppend)->Apply(races);
BENCHMARK(PassOnScreen)->Apply(races);
BENCHMARK(BareReadAndWrite)->Apply(races);
BENCHMARK(WholeClassification)->Apply(races);

}
