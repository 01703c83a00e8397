#include "shell/ui/series_commands.h"

#include "challenge/standings/recalculation.h"
#include "mtb/texts.h"
#include "platform/paths.h"
#include "platform/ui/background.h"
#include "platform/ui/tick_window.h"
#include "shell/series.h"
#include "shell/texts.h"

namespace shell {

namespace {

void showStandings(MainDesk& desk, const Place& series, const challenge::Updated& updated)
{
    desk.showPlace(series);
    desk.choose(platform::nameOf(updated.lastRace));
    if (!updated.remarks.isEmpty())
        platform::tell(&desk.frame(), updated.remarks.join(u'\n'));
    desk.begin(common::Job::viewStandings);
}

void recalculate(MainDesk& desk, const Place& series)
{
    // The reports in the print folder are about to be another race's.
    desk.showPlace(series);
    const auto work = [&installation = desk.installation(), folder = series.folder](platform::Progress& progress) {
        return challenge::recalculaChallenge(installation, folder, [&progress](int done, int steps) {
            progress.reached(done, steps);
            return !progress.cancelled();
        });
    };
    const QString title
        = text::recalcularTotaLaChallenge.trimmed() + u'\n' + nameOfSeries(platform::nameOf(series.folder));
    platform::inBackground(
        &desk.frame(), title, work, [&desk, series](const std::optional<challenge::Updated>& updated) {
            if (updated)
                showStandings(desk, series, *updated);
        });
}

}

void pickSeries(MainDesk& desk, List list, platform::Reply<Place> picked)
{
    const Place place = Place::of(desk.installation(), list);
    const std::vector<Entry> entries = entriesOf(place);
    std::vector<platform::TickGrid::Line> lines;
    for (const Entry& entry : entries)
        lines.push_back({{entry.name}, place.inside(entry.name).folder == desk.place().folder});

    auto* grid = new platform::TickGrid(
        "Dir2", platform::TickGrid::Ticks::one, {{place.nomCarpetaLlista(), 0, Qt::AlignLeft}});
    auto* window = new platform::TickWindow("Frame6", &desk.frame(), grid);
    window->setTitle(place.nomCarpetaLlista());
    window->ask(list == List::voltes ? text::whichStageRace : text::whichChallenge);
    grid->show(std::move(lines));
    window->accepted = [=] { picked(place.inside(entries[size_t(grid->ticked().front())].name)); };
    platform::Window::open(window);
}

void recalculateSeries(MainDesk& desk, List list)
{
    const bool isTour = list == List::voltes;
    if (platform::confirms(&desk.frame(),
            isTour ? text::opcioRecalcularaTotaVoltaEtapaPor : text::opcioRecalcularaTotaChallengeCursaCursa,
            isTour ? text::recalcularUnaVolta : text::recalcularUnaChallenge))
        pickSeries(desk, list, {&desk.frame(), [&desk](const Place& series) { recalculate(desk, series); }});
}

}
