#include "common/stored_names.h"
#include "platform/files/paths.h"
#include "screens/hand_off.h"
#include "support/office.h"
#include "support/series/season.h"

#include <benchmark/benchmark.h>

/// What it costs to show the ninth stage on the screens after each finish, beside the bare copy of its rows.
namespace {

using screens::Extent;
using screens::HandOff;

constexpr int stages = 9;

class Tour : public test::Office {
public:
    explicit Tour(int riders)
    {
        SetUp();
        test::Season tour(installation(), test::Season::Kind::stages);
        for (int stage = 1; stage <= stages; ++stage) {
            std::vector<racedata::Rider> field;
            for (int bib = 1; bib <= riders; ++bib)
                field.push_back(test::timed(bib, bib, common::RaceTime::ofSeconds(10'000 + bib).text()));
            tour.addRace(std::move(field));
        }
        race = tour.race(stages);
        HandOff::of(*race, screens::asOnPaper(*race)).write(Extent::opening);
    }
    void TestBody() override { }

    QString shownDatabase() const
    {
        return platform::joined(installation().folders().transferencia, files::raceDatabase);
    }

    std::shared_ptr<common::Race> race;
};

void BareCopy(benchmark::State& state)
{
    Tour tour(int(state.range(0)));
    platform::Database shown(tour.shownDatabase());
    const auto columns = racedata::allColumns<racedata::Rider>();
    for (auto _ : state) {
        auto riders = racedata::readRows<racedata::Rider>(tour.race->database(), tables::riders, columns);
        platform::Transaction transaction(shown);
        transaction.run("DELETE FROM masterCRI");
        for (racedata::Rider& rider : riders)
            racedata::addRow(transaction, screens::shownRace, rider,
                racedata::columnsNamed<racedata::Rider>(
                    {"dorsal", "nom", "cognom1", "DNI", "temps", "tempsTotal", "clasificacio"}));
        transaction.commit();
    }
}

/// What the next bib waits for.
void InTheWindow(benchmark::State& state)
{
    Tour tour(int(state.range(0)));
    screens::Feed feed;
    for (auto _ : state)
        feed.send(HandOff::of(*tour.race, screens::asOnPaper(*tour.race)));
    feed.finish();
}

void Beside(benchmark::State& state, Extent extent)
{
    Tour tour(int(state.range(0)));
    for (auto _ : state)
        HandOff::of(*tour.race, screens::asOnPaper(*tour.race)).write(extent);
}

#define MEASURED Arg(200)->Arg(1000)->Unit(benchmark::kMillisecond)->UseRealTime()
BENCHMARK(BareCopy)->MEASURED;
BENCHMARK(InTheWindow)->MEASURED;
BENCHMARK_CAPTURE(Beside, AfterAFinish, Extent::results)->MEASURED;
BENCHMARK_CAPTURE(Beside, Opening, Extent::opening)->MEASURED;

}
