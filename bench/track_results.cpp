#include "sprints/ui/form_sprints.h"
#include "track/tournament/tournament_fixture.h"
#include "track/ui/tournament/form_velocidad.h"

#include <benchmark/benchmark.h>

/// A sprint of a points race and a race of a match, from the click to the painted window, on the disk. `bareDisk` is
/// what the disk takes of it: one file replaced and one transaction.
namespace {

class Meeting : public track::TournamentFixture {
public:
    Meeting()
    {
        SetUp();
        enter("Velocidad_1", 24);
    }
    void TestBody() override { }
    using TournamentFixture::race_;
};

void measureClicks(benchmark::State& state, QWidget& window, const std::function<QString()>& prepare)
{
    window.show();
    for (auto _ : state) {
        window.findChild<QAbstractButton*>(prepare())->click();
        QCoreApplication::processEvents();
    }
}

void sprint(benchmark::State& state)
{
    const Meeting meeting;
    sprints::PointsRace(meeting.race_, racedata::EventRace{}).setNumEsprints(int(state.max_iterations));
    sprints::FormSprints window(meeting.race_, racedata::EventRace{}, {}, nullptr);
    int winner = 0;
    measureClicks(state, window, [&] {
        window.findChild<QLineEdit*>("Text1(0)")->setText(QString::number(++winner % 30 + 1));
        return "Command2";
    });
}

void matchRace(benchmark::State& state)
{
    const Meeting meeting;
    track::Tournament(meeting.race_, "Velocidad_1").chooseFormat(1);
    track::FormVelocidad window(meeting.race_, "Velocidad_1", "Elit", {}, nullptr);
    measureClicks(state, window, [] { return "Check1(0)"; });
}

void bareDisk(benchmark::State& state)
{
    const Meeting meeting;
    for (auto _ : state)
        meeting.race_->store({}, [&](platform::Transaction& transaction) {
            transaction.run("UPDATE master SET puntos=puntos+1");
            sprints::gravaEsprints(meeting.race_->file("Sprints.txt"), {});
        });
}

BENCHMARK(sprint)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(30);
BENCHMARK(matchRace)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(30);
BENCHMARK(bareDisk)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(30);

}
