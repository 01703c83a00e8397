#include "results/kind_rules.h"
#include "results/run/run_work.h"
#include "results/texts.h"
#include "setup/texts.h"

#include <map>
#include <set>

/// The step that tells the operator who is missing from the lists, and why.
namespace results {

using racedata::Rider;

namespace {

/// "3, 17, 40"; a long list ends in "…".
QString listed(const std::set<int>& bibs)
{
    constexpr qsizetype most = 12;
    QStringList words;
    for (const int bib : bibs)
        words.append(QString::number(bib));
    return (words.size() > most ? words.first(most) << "…" : words).join(", ");
}

/// "ELITE (3), SUB23 (12)": whose finishers no list of categories has taken. A race without such lists wants none.
QString categoriesWithoutPlaces(const Work& work)
{
    if (work.settings.categories.empty())
        return {};
    std::map<QString, int> finishers;
    for (const RaceAtWork& race : work.races)
        if (!rules::withoutCategoryClassification.holdsFor(race.day->kind))
            for (const Rider& rider : race.result.riders)
                if (work.riders.now(rider).ClasCat == 0)
                    ++finishers[rider.categoria];
    QStringList words;
    for (const auto& [category, riders] : finishers)
        words.append(QString("%1 (%2)").arg(category).arg(riders));
    return words.join(", ");
}

}

void remarkOnRidersLeftOut(Work& work)
{
    const auto isLookedAt = [&work, &field = work.shownRace().day->field](
                                const Rider& rider) { return !work.settings.looksAtOneRace || field.has(rider); };
    std::set<int> registered, onTheRoad, inNoRace;
    for (const Rider& rider : work.riders.all()) {
        registered.insert(rider.dorsal);
        if (racedata::isRanked(rider) && !ridesInSomeRace(work, rider))
            inNoRace.insert(rider.dorsal);
    }
    for (const RaceAtWork& race : work.races)
        for (const Rider& rider : race.result.notClassified)
            if (rider.retirat == racedata::Status::notArrived && rider.IRM.isEmpty() && isLookedAt(rider))
                onTheRoad.insert(rider.dorsal);
    if (!onTheRoad.empty())
        work.remarks.append(text::stillOnTheRoad.with(int(onTheRoad.size()), listed(onTheRoad)));
    if (!inNoRace.empty())
        work.remarks.append(text::finishersInNoList.with(listed(inNoRace)));
    if (const QString categories = categoriesWithoutPlaces(work); !categories.isEmpty())
        work.remarks.append(text::finishersWithoutCategoryPlace.with(categories, text::categoriesAClassificar));

    for (const printing::PassResult& pass : work.races.front().result.passes) {
        std::set<int> unknown;
        for (const auto& place : pass.places)
            if (place.dorsal > 0 && !registered.contains(place.dorsal))
                unknown.insert(place.dorsal);
        if (!unknown.empty())
            work.remarks.append(text::unknownBibsAtPass.with(pass.title.simplified(), listed(unknown)));
        if (!pass.repeated.empty())
            work.remarks.append(text::repeatedBibsAtPass.with(pass.title.simplified(), listed(pass.repeated)));
    }
}

}
