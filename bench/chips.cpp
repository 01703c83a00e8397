#include "capture/reads/capture_files.h"
#include "capture/reads/read_source.h"
#include "mtb/lap_fixture.h"
#include "mtb/ui/console/form_ravod_btt.h"
#include "platform/files/paths.h"
#include "platform/machine/errands.h"
#include "support/desk/hands.h"

#include <QAction>
#include <QFile>
#include <benchmark/benchmark.h>

/// What chips that are read together cost the lap console, beside the bare writing of the same files and rows.
namespace {

using namespace mtb;

constexpr int burst = 200;
constexpr int bursts = 5;
const QString exported = "C:\\SALIDAS.txt";

class Mat : public TimedLapEvent {
public:
    Mat()
    {
        SetUp();
        start(burst * bursts, oneGroup(3));
        clock_.pass(std::chrono::hours(1));
        write(0);
    }
    void TestBody() override { }

    /// The lines of that many riders, who follow each other within a minute.
    void write(int riders)
    {
        QFile file(platform::realPath(exported));
        if (!file.open(QIODevice::Append))
            throw std::runtime_error("no export");
        for (int rider = 0; rider < riders; ++rider) {
            ++written_;
            file.write(QString("1,x,y,%1,%2\r\n")
                           .arg(written_)
                           .arg(common::RaceTime(600'000 + written_ * 300).textWithThousandths())
                           .toLatin1());
        }
    }
    size_t passes() const { return racedata::LapFiles(event_->folder(), 1, 1).read(1).size(); }

    using TimedLapEvent::clock_;
    using TimedLapEvent::event_;
    using TimedLapEvent::race_;

private:
    int written_ = 0;
};

void BareWrites(benchmark::State& state)
{
    const Mat mat;
    for (auto _ : state) {
        for (int read = 0; read < burst; ++read)
            platform::appendRecords(mat.race_->timed().files.calculaFitxerVolta(1), QByteArray(60, ' '), 60);
        platform::Transaction transaction(mat.event_->database());
        for (int read = 0; read < burst; ++read)
            transaction.run("INSERT INTO xips1 (xip, temps, dorsal, volta) VALUES (?,?,?,?)",
                {QString(" "), QString("00:10:00:300 "), read, 1});
        transaction.commit();
        capture::CaptureState{burst}.write(mat.event_->file("captura1.txt"));
    }
}

/// From the look at the export until every read is a pass, in the open console.
void BurstOfReads(benchmark::State& state)
{
    Mat mat;
    FormRavodBTT window(mat.event_, {}, nullptr, mat.clock_);
    test::show(window);
    const auto choose = [&](const char* name) {
        window.commands().refresh();
        window.findChild<QAction*>(name)->trigger();
    };
    choose("opp0(6)");
    choose("Command32(0)");
    test::type(test::opened("FormCronotec"), "Text2", exported);
    test::click(test::opened("FormCronotec"), "Command1");
    for (auto _ : state) {
        state.PauseTiming();
        test::click(window, "Command45");
        platform::Errands::finishWithin(std::chrono::seconds(10)); // else that look may find some of the new lines
        QCoreApplication::processEvents();
        mat.write(burst);
        const size_t expected = mat.passes() + burst;
        state.ResumeTiming();
        test::click(window, "Command45"); // looks at once
        while (mat.passes() < expected)
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    }
}

/// A look that finds nothing new behind so many reads.
void LookWithoutNews(benchmark::State& state)
{
    Mat mat;
    mat.write(int(state.range(0)));
    const auto source = capture::ReadSource::of(capture::timingSystem(capture::System::bullTiming), exported);
    source->behind(int(state.range(0)));
    for (auto _ : state)
        benchmark::DoNotOptimize(source->behind(int(state.range(0))));
}

BENCHMARK(BareWrites)->Iterations(bursts)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(BurstOfReads)->Iterations(bursts)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(LookWithoutNews)->Arg(100)->Arg(100'000)->Unit(benchmark::kMicrosecond);

}
