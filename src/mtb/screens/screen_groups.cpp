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

/// Nothing when none of them rides in the race in work; of several groups the last one counts.
std::optional<int> lapsOf(const QStringList& categories, const TimedRace& timed)
{
    std::optional<int> laps;
    for (const int number : timed.groups)
        for (const racedata::GroupCategory& category : timed.setup.group(number).categories)
            if (categories.contains(category.code))
                laps = qRound(timed.setup.group(number).voltes);
    return laps;
}

}

std::array<std::optional<ScreenGroup>, screenGroups> carregaGrupsPantalla(const TimedRace& timed)
{
    std::array<std::optional<ScreenGroup>, screenGroups> groups;
    const bool showsGroups = (timed.setup.races == 2 || timed.setup.races == 3) && timed.number() > 1;
    for (size_t place = 0; showsGroups && place < groups.size(); ++place) {
        const auto& [title, categories] = places[place];
        if (const auto laps = lapsOf(categories, timed))
            groups[place] = {title, categories, *laps};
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
