#include "racedata/ranking/marked_classification.h"
#include "results/kind_rules.h"
#include "results/run/run_work.h"
#include "setup/scales/prize_list.h"

/// The steps that rank parts of a race among themselves: categories, marked riders, the cup.
namespace results {

using common::CategorySet;
using racedata::Rider;

namespace {

/// Ranks them among themselves, and stores it as their place in the category.
void placeInCategory(Work& work, std::vector<Rider>& riders)
{
    classificaJunts(work, riders);
    for (Rider& rider : riders)
        rider.ClasCat = rider.clasificacio;
    work.riders.keep(riders, &Rider::ClasCat);
}

void copatarvenca(Work& work, RaceAtWork& race)
{
    static const struct {
        const char* title;
        QStringList categories;
    } groups[] = {
        {"ELITES", {"ELITE", "SUB21", "SUB23"}},
        {"ELITES", {"ELITE"}},
        {"SUB23", {"SUB21", "SUB23"}},
        {"JUNIORS", {"JUNIO"}},
        {"FEMINAS", {"F-ELI", "F-S23"}},
        {"FEMINAS JUNIORS", {"F-JUN"}},
    };
    for (const auto& [title, categories] : groups) {
        printing::Classification list;
        list.title = title;
        list.categories = CategorySet(categories);
        const racedata::Entrants entered = {list.categories, race.day->field.race, {}};
        const racedata::Entrants field = {entered.categories, entered.race, race.day->field.competicio};
        list.riders = work.riders.those([&](const Rider& r) { return racedata::isRanked(r) && field.has(r); });
        placeInCategory(work, list.riders);
        // Whoever has no place is named here, popular riders too.
        list.notClassified
            = work.riders.those([&](const Rider& r) { return !racedata::isRanked(r) && entered.has(r); });
        std::stable_sort(list.notClassified.begin(), list.notClassified.end(), byIrmAndBib);
        race.result.cup.push_back(std::move(list));
    }
}

}

CategorySet withUnder21(const QString& title, const CategorySet& categories, const common::RegistreCursa& record)
{
    return title == setup::generalIndividual ? setup::countedCategories(categories, record) : categories;
}

void premisClasMarcats(Work& work)
{
    const common::RegistreCursa& record = work.settings.record;
    for (RaceAtWork& race : work.races) {
        int number = 0;
        for (const racedata::MarkedClassification& marked : racedata::markedClassifications) {
            ++number;
            if (!marked.isHeld(record))
                continue;
            printing::Classification list;
            list.title = marked.name(record);
            list.categories = race.day->field.categories;
            list.marks = number;
            list.riders = work.riders.those([&](const Rider& rider) {
                return racedata::isRanked(rider) && marked.has(rider) && race.day->field.has(rider);
            });
            if (list.riders.empty())
                continue;
            racedata::classifica(list.riders, race.rules);
            work.pay(list.riders, list.title, marked.premi);
            work.riders.keep(list.riders, marked.premi);
            race.result.marked.push_back(std::move(list));
        }
    }
}

void classificacionsCategories(Work& work)
{
    for (RaceAtWork& race : work.races) {
        if (rules::withoutCategoryClassification.holdsFor(race.day->kind))
            continue;
        for (const setup::CategoryEntry& entry : work.settings.categories) {
            printing::Classification list;
            list.title = entry.title;
            list.categories = withUnder21(entry.title, entry.categories, work.settings.record);
            list.riders = work.riders.those([&](const Rider& r) {
                return racedata::isRanked(r) && race.day->field.has(r) && list.categories.contains(r.categoria);
            });
            if (list.riders.empty())
                continue;
            placeInCategory(work, list.riders);
            race.result.byCategory.push_back(std::move(list));
        }
    }
}

/// That of the whole event stands with the race that is shown. Where categories ride in several races, each has its
/// own.
void copatarvenca(Work& work)
{
    const RaceAtWork& shown = work.shownRace();
    for (RaceAtWork& race : work.races)
        if (rules::withCup.holdsFor(race.day->kind.category) && (&race == &shown || race.day->field.race > 0))
            copatarvenca(work, race);
}

}
