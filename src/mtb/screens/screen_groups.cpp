#include "mtb/screens/screen_groups.h"

#include "mtb/texts.h"

namespace mtb {

namespace {

const struct {
    const platform::Text& title;
    QStringList categories;
} places[screenGroups] = {
    {text::screenWomen, {"F-ELI", "F-S23"}},
    {text::screenJuniors, {"JUNIO"}},
    {text::screenMasters30, {"MA-30"}},
    {text::screenCadets, {"CADET"}},
    {text::screenMasters40, {"MA-40"}},
    {text::screenMasters50, {"MA-50", "MA-60"}},
    {text::screenYoungWomen, {"F-CAD", "F-JUN"}},
};

/// Which places a race of the event fills.
const struct {
    int races;
    int firstRace;
    int lastRace;
    std::vector<size_t> places;
} filled[] = {
    {2, 2, 5, {0, 1, 2, 3}},
    {3, 2, 2, {0, 1, 2, 4}},
    {3, 3, 3, {3, 5, 6}},
};

/// Groups 2 to 4 alone set them; of several the last one.
std::optional<int> lapsOf(const QStringList& categories, const racedata::LapSetup& setup)
{
    std::optional<int> laps;
    for (int number = 2; number <= std::min(4, int(setup.groups.size())); ++number)
        for (const racedata::GroupCategory& category : setup.group(number).categories)
            if (categories.contains(category.code))
                laps = qRound(setup.group(number).voltes);
    return laps;
}

}

std::array<std::optional<ScreenGroup>, screenGroups> carregaGrupsPantalla(const TimedRace& timed)
{
    std::array<std::optional<ScreenGroup>, screenGroups> groups;
    const int number = timed.number();
    for (const auto& race : filled)
        if (race.races == timed.setup.races && number >= race.firstRace && number <= race.lastRace)
            for (const size_t place : race.places) {
                const auto& [title, categories] = places[place];
                groups[place] = {title, categories, lapsOf(categories, timed.setup)};
            }
    return groups;
}

int comptaVoltes(const ScreenGroup& group, const LapBook& book)
{
    static const QStringList lappedCountToo = {"F-CAD", "F-JUN"};
    int laps = 0;
    for (int lap = 1; lap <= book.voltaActual(); ++lap)
        laps += std::ranges::any_of(book.lap(lap), [&](const DadesPas& pass) {
            return group.categories.contains(pass.Categoria)
                && (pass.Voltes == 0 || lappedCountToo.contains(pass.Categoria));
        });
    return laps;
}

int voltesPerFer(const LapRace& race)
{
    if (race.options().singleEntry)
        return std::max(0, race.timed().laps - race.leader().laps);
    const bool nobodyHasPassed = race.book().lap(race.voltaActual()).empty();
    return std::max(0, race.timed().laps - race.voltaActual() + nobodyHasPassed);
}

}
