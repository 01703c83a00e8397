#include "platform/text/listed.h"
#include "racedata/event_race.h"
#include "racedata/texts.h"
#include "racedata/timing/start_offsets.h"
#include "racedata/timing/time_text.h"
#include "results/kind_rules.h"
#include "results/run/run_work.h"
#include "results/texts.h"
#include "results/unlisted_categories.h"
#include "riders/texts.h"
#include "setup/texts.h"

#include <map>
#include <set>

/// The step that tells the operator who is missing from the lists, and why.
namespace results {

using common::RaceTime;
using platform::listed;
using racedata::Rider;

namespace {

/// One finish was entered for both riders.
std::set<int> repeatedBibs(const Work& work)
{
    std::set<int> repeated;
    for (const RaceAtWork& race : work.races) {
        if (rules::bibsAreShared.holdsFor(race.day->kind) || rules::bibsAreNotChecked.holdsFor(race.day->kind)
            || work.settings.record.dorsalsRepetits == 1)
            continue;
        std::set<int> bibs;
        for (const Rider& rider : race.result.riders)
            if (rider.dorsal > 0 && !bibs.insert(rider.dorsal).second)
                repeated.insert(rider.dorsal);
    }
    return repeated;
}

std::set<int> bibsWithoutTime(const Work& work)
{
    std::set<int> bibs;
    for (const RaceAtWork& race : work.races) {
        const std::set<int> ids = finishersWithoutTime(race, race.result.riders);
        for (const Rider& rider : race.result.riders)
            if (ids.contains(rider.id))
                bibs.insert(rider.dorsal);
    }
    return bibs;
}

/// Of a triathlon. Their total times are whole, but whoever has all legs stands before them.
std::set<int> bibsWithoutTaking(const Work& work)
{
    std::set<int> bibs;
    const auto hasAllLegs = [](const Rider& rider) { return rider.voltes <= 0; };
    for (const RaceAtWork& race : work.races)
        if (work.settings.isTimedByLaps && rules::lapsAreLegs.holdsFor(race.day->kind)
            && std::ranges::any_of(race.result.riders, hasAllLegs))
            for (const Rider& rider : race.result.riders)
                if (!hasAllLegs(rider))
                    bibs.insert(rider.dorsal);
    return bibs;
}

/// A dead heat is marked at each of its riders. Who is marked alone has a place of his own; but riders of several races
/// may have crossed together.
std::set<int> tiedWithNobody(const Work& work)
{
    std::set<int> alone;
    for (const RaceAtWork& race : work.races)
        for (const Rider& rider : race.result.riders)
            if (rider.exequoArr == u'*' && std::ranges::count(race.result.riders, rider.arribada, &Rider::arribada) == 1
                && std::ranges::none_of(work.riders.all(), [&](const Rider& other) {
                       return other.id != rider.id && other.exequoArr == u'*' && other.temps == rider.temps
                           && other.centesimes == rider.centesimes;
                   }))
                alone.insert(rider.dorsal);
    return alone;
}

/// One clock may time several starts. Its times stay until the finish entry takes the offsets off, and again where a
/// finish was imported or an offset put right afterwards.
void remarkOnStartOffsets(Work& work)
{
    const std::vector<Rider> finishers = work.riders.those(racedata::isRanked);
    if (const std::vector<int> left = racedata::withOffsetLeft(finishers); !left.empty())
        work.remarks.append(
            text::startOffsetsLeft.with(listed(std::set(left.begin(), left.end())), text::calcularRetrasTempsSortida));
    std::vector<Rider> riders = work.riders.all();
    racedata::takeFromFirstLeg(riders, work.settings.entries);
    std::map<const RaceAtWork*, std::vector<Rider>> races, finishersOf;
    for (const Rider& rider : riders) {
        races[&raceOf(work, rider)].push_back(rider);
        if (racedata::isRanked(rider))
            finishersOf[&raceOf(work, rider)].push_back(rider);
    }
    for (const auto& [race, arrived] : finishersOf)
        if (const auto others = racedata::withOtherOffset(arrived, racedata::CategoryStarts(races[race]));
            !others.empty())
            work.remarks.append(text::otherOffsetThanCategory.with(listed(std::set(others.begin(), others.end()))));
}

/// Where the first to arrive comes first, a time that was typed or imported wrongly moves nobody. But whoever has a
/// better one than somebody ahead of him may lead the general of a tour with it. Which of the two is wrong nobody knows
/// here.
void remarkOnBetterTimesBehind(Work& work)
{
    const auto crossed = [](const Rider& rider) { return racedata::crossingOf(rider).value_or(RaceTime()).seconds(); };
    const auto arrived
        = [&](const Rider* rider) { return std::tuple(rider->voltes, rider->arribada, crossed(*rider)); };
    const auto withTime = [](const Rider& rider) { return QString("%1 (%2)").arg(rider.dorsal).arg(rider.temps); };
    for (const RaceAtWork& race : work.races) {
        common::Ordering order = race.rules.order;
        std::erase_if(order.keys, [](const auto& key) { return key.column == u"voltes"; });
        if (!racedata::ranksByArrival(order))
            continue;
        std::vector<const Rider*> inOrder;
        for (const Rider& rider : race.result.riders)
            if (crossed(rider) > 0)
                inOrder.push_back(&rider);
        std::ranges::sort(inOrder, {}, arrived);
        QStringList better; // than somebody ahead
        const Rider* ahead = nullptr;
        for (const Rider* rider : inOrder) {
            if (ahead && rider->voltes == ahead->voltes && crossed(*rider) < crossed(*ahead))
                better.append(withTime(*rider) + " < " + withTime(*ahead));
            else
                ahead = rider;
        }
        if (!better.isEmpty())
            work.remarks.append(text::betterTimesBehind.with(listed(better), text::canviarTemps));
    }
}

/// "Cursa 2: " where the event has several.
QString whose(const Work& work, const RaceAtWork& race)
{
    return work.races.size() > 1 ? racedata::nameOfRace(race.result.record, race.result.kind, race.day->number) + ": "
                                 : QString();
}

/// Whoever was timed on the clock of a time trial without a start of his own counts from its zero.
void remarkOnMissingStarts(Work& work)
{
    std::set<int> without;
    for (const RaceAtWork& race : work.races) {
        const auto hasStart = [](const Rider& rider) { return racedata::timeOfText(rider.tempsSortida).has_value(); };
        if (common::rules::startsApart.holdsFor(race.day->kind) && std::ranges::any_of(race.result.riders, hasStart))
            for (const Rider& rider : race.result.riders)
                if (!hasStart(rider) && !rider.tempsArribada.isEmpty())
                    without.insert(rider.dorsal);
    }
    if (!without.empty())
        work.remarks.append(text::timedWithoutStart.with(
            listed(without), text::timeTrialTiming, text::modificar, text::modificarTempsDelCorredor));
}

/// More than a fifth of the finishers hardly ever come too late. The winner's time may be wrong, or the limit is not
/// the one of this race; and where groups ride other distances, one does not hold for all.
void remarkOnTimeLimit(Work& work)
{
    for (const RaceAtWork& race : work.races) {
        const common::RegistreCursa& counts = race.result.record;
        const int finishers = counts.foraControl + counts.classificats;
        if (counts.foraControl > 1 && counts.foraControl * 5 > finishers)
            work.remarks.append(
                whose(work, race) + text::manyOutsideLimit.with(counts.foraControl, finishers, text::foraDeControl));
    }
}

/// Passes are those of the whole event. Where nobody has told whose one is, it knows its riders by bib alone.
void remarkOnPasses(Work& work)
{
    std::map<int, std::set<const RaceAtWork*>> racesOf; // by bib
    for (const Rider& rider : work.riders.all())
        racesOf[rider.dorsal].insert(&raceOf(work, rider));
    for (const printing::PassResult& pass : work.races.front().result.passes) {
        std::set<int> unknown, shared;
        for (const auto& place : pass.places)
            if (const auto races = racesOf.find(place.dorsal); place.dorsal > 0 && races == racesOf.end())
                unknown.insert(place.dorsal);
            else if (place.dorsal > 0 && pass.race == 0 && races->second.size() > 1)
                shared.insert(place.dorsal);
        const std::pair<const platform::Text&, const std::set<int>&> remarks[] = {{text::unknownBibsAtPass, unknown},
            {text::sharedBibsAtPass, shared}, {text::repeatedBibsAtPass, pass.repeated}};
        for (const auto& [remark, bibs] : remarks)
            if (!bibs.empty())
                work.remarks.append(remark.with(pass.title.simplified(), listed(bibs)));
    }
}

/// Of the classified riders whom no list of categories has taken.
QStringList categoriesWithoutPlaces(const Work& work)
{
    QStringList categories;
    for (const RaceAtWork& race : work.races)
        if (!rules::withoutCategoryClassification.holdsFor(race.day->kind))
            for (const Rider& rider : race.result.riders)
                if (rider.retirat == racedata::Status::arrived && work.riders.now(rider).ClasCat == 0)
                    categories.append(rider.categoria);
    return categories;
}

bool hasLaps(const Work& work, const Rider& rider)
{
    return work.settings.isTimedByLaps && rider.voltesG > 0;
}

/// Lists of all races are printed from any of them. But one that nobody has finished is still being ridden, and says so
/// when it is looked at.
void remarkOnRidersWithoutFinish(Work& work)
{
    std::set<int> withLaps;
    for (const RaceAtWork& race : work.races) {
        const bool hasFinishers = !race.result.riders.empty();
        if (&race != &work.shownRace() && !hasFinishers)
            continue;
        std::set<int> missing;
        for (const Rider& rider : race.result.notClassified)
            if (rider.retirat == racedata::Status::notArrived && rider.IRM.isEmpty()) {
                missing.insert(rider.dorsal);
                if (hasFinishers && hasLaps(work, rider))
                    withLaps.insert(rider.dorsal);
            }
        if (!missing.empty())
            work.remarks.append(whose(work, race) + text::stillOnTheRoad.with(int(missing.size()), listed(missing)));
    }
    if (!withLaps.empty())
        work.remarks.append(text::lapsWithoutFinish.with(listed(withLaps), text::classificarTots, text::lapTiming));
}

}

void remarkOnRidersLeftOut(Work& work)
{
    // Whoever has ridden has a place in a track meeting, unless only marked riders score.
    if (!work.settings.countedEvents.isEmpty() && std::ranges::none_of(work.riders.all(), racedata::isRanked))
        return work.remarks.append(text::nobodyIsMarked);
    remarkOnRidersWithoutFinish(work);
    std::set<int> inNoRace, withoutNumber;
    for (const Rider& rider : work.riders.all())
        if ((racedata::isRanked(rider) || hasLaps(work, rider)) && !ridesInSomeRace(work, rider))
            (work.settings.record.repeatsCategories() && rider.numCursa == 0 ? withoutNumber : inNoRace)
                .insert(rider.dorsal);
    if (!withoutNumber.empty())
        work.remarks.append(
            text::finishersWithoutRaceNumber.with(listed(withoutNumber), text::acepteCategoriesRepetides));
    if (!inNoRace.empty()) {
        work.remarks.append(text::finishersInNoList.with(listed(inNoRace)));
        if (work.settings.isSplitInTwo)
            work.remarks.append(text::splitAgainToAdmit);
    }
    if (const std::set<int> untimed = bibsWithoutTime(work); !untimed.empty())
        work.remarks.append(text::arrivedWithoutTime.with(listed(untimed), text::canviarTemps));
    remarkOnBetterTimesBehind(work);
    if (const std::set<int> missed = bibsWithoutTaking(work); !missed.empty())
        work.remarks.append(text::arrivedWithoutTaking.with(listed(missed), text::lapTiming));
    if (const std::set<int> repeated = repeatedBibs(work); !repeated.empty())
        work.remarks.append(text::repeatedBibs.with(int(repeated.size()), listed(repeated)));
    if (const std::set<int> alone = tiedWithNobody(work); !alone.empty())
        work.remarks.append(text::tiedWithNobody.with(listed(alone)));
    const RunSettings& settings = work.settings;
    if (const QString unlisted
        = remarkOnUnlisted(categoriesWithoutPlaces(work), settings.categories, settings.record, settings.seriesFolder);
        !unlisted.isEmpty())
        work.remarks.append(unlisted);
    remarkOnMissingStarts(work);
    remarkOnTimeLimit(work);
    remarkOnPasses(work);
    // In a team time trial whoever was dropped has his own time as his arrival.
    if (!work.settings.isTimedByLaps && !rules::isTeamTimeTrial.holdsFor(work.races.front().day->kind))
        remarkOnStartOffsets(work);
}

}
