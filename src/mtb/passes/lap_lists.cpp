#include "mtb/passes/lap_lists.h"

#include "mtb/classification/passes_in_order.h"
#include "mtb/passes/marks.h"
#include "mtb/passes/naming.h"
#include "mtb/passes/pass_times.h"

#include <QSet>

#include <set>

namespace mtb {

namespace {

/// What may be other than before in the laps that the classification takes from the lists. In which lap of the race a
/// rider has ended one of his own only the lists tell.
enum class Change { none, lapsOfRace, any };

bool isAllowed(const LapRace& race, const LapBook& lists, Change allowed)
{
    if (allowed == Change::any)
        return true;
    const auto lapsIn = [&](const LapBook& book) {
        return riddenLaps({race.field().riders(), book, race.timed(), race.options()});
    };
    const auto isSame = [allowed](const RiddenLap& ridden, const RiddenLap& before) {
        return ridden.pass->Reserva == before.pass->Reserva && ridden.pass->Temps == before.pass->Temps
            && ridden.isFinish == before.isFinish && (ridden.lap == before.lap || allowed == Change::lapsOfRace);
    };
    const LapsByBib now = lapsIn(lists), before = lapsIn(race.book());
    return std::ranges::all_of(race.field().riders(), [&](const Rider& rider) {
        return std::ranges::equal(now.value(rider.dorsal), before.value(rider.dorsal), isSame);
    });
}

/// Behind the first `ahead` of them, and there ahead of whoever came later. Returns how many are ahead of the next one.
size_t putByTime(LapPasses& passes, size_t ahead, const DadesPas& pass)
{
    size_t place = passes.size();
    while (place > ahead && cameLater(passes[place - 1], pass))
        --place;
    passes.insert(passes.begin() + qptrdiff(place), pass);
    return place + 1;
}

/// A bib that was put right may stand beside another pass of its rider: both are of one lap.
bool isAnotherLap(const DadesPas& pass, const DadesPas* earlier)
{
    return !earlier || !isSameCrossing(seenAt(pass), *earlier);
}

/// As the riders came: a list ends where somebody who stands in it has ridden another lap.
std::vector<ChangedLap> listsByLaps(const LapRace& race, const IsLap& isLap)
{
    const LapBook& book = race.book();
    QHash<const DadesPas*, int> listOf;
    QHash<int, const DadesPas*> laps; // the last one of each bib
    QSet<int> passed; // in the last list
    int last = 0, former = 0;
    const auto openNext = [&] {
        ++last;
        passed.clear();
    };
    const auto reach = [&](int list) {
        while (former < list) {
            ++former;
            // An empty one stands for a lap in which nobody was recorded, or was opened late.
            if (last < former && (book.lap(former).empty() || book.lap(former - 1).empty()))
                openNext();
        }
    };
    for (const ListedPass& listed : passesInOrder(race.soFar(), LapPace(race.soFar()))) {
        reach(listed.list);
        const DadesPas& pass = *listed.pass;
        if (race.field().buscaCorredor(pass.Dorsal, listed.list) && isLap(pass)
            && isAnotherLap(pass, laps.value(pass.Dorsal))) {
            laps[pass.Dorsal] = &pass;
            if (passed.contains(pass.Dorsal) && last < race.timed().laps)
                openNext();
            passed.insert(pass.Dorsal);
        }
        listOf[&pass] = last;
    }
    reach(race.voltaActual());

    std::vector<ChangedLap> lists;
    while (int(lists.size()) < last)
        lists.push_back({int(lists.size()) + 1, {}});
    for (int lap = 1; lap <= race.voltaActual(); ++lap) {
        std::vector<size_t> ahead(lists.size()); // in each, as riders of one list keep their order
        for (const DadesPas& pass : book.lap(lap)) {
            const size_t list = size_t(listOf[&pass] - 1);
            ahead[list] = putByTime(lists[list].passes, ahead[list], pass);
        }
    }
    return lists;
}

bool hasSeveralLapsInAList(const LapBook& book, const IsLap& isLap)
{
    for (int lap = 1; lap <= book.voltaActual(); ++lap) {
        QHash<int, const DadesPas*> passed;
        for (const DadesPas& pass : book.lap(lap))
            if (isLap(pass)) {
                const DadesPas*& earlier = passed[pass.Dorsal];
                if (earlier && isAnotherLap(pass, earlier))
                    return true;
                earlier = &pass;
            }
    }
    return false;
}

/// Those of the lap in work that belong to the next one, which the official opens late. About a pass behind the
/// shortest lap he was asked, and the classification knows what he said. But that may be set too long: sooner than it
/// the pace of the race tells a lap from a bib that was typed twice. What was typed since without a rider goes along.
std::set<const DadesPas*> passesOfNextLap(const LapRace& race)
{
    const ShortestLap shortest = race.shortestLap();
    LapOptions unasked = race.options();
    unasked.tempsMinimVolta = {};
    unasked.warnsOfLapChange = false;
    const LapsByBib byBib
        = riddenLaps({race.field().riders(), race.book(), race.timed(), unasked}, race.clock().reading());
    std::set<const DadesPas*> going;
    QHash<int, const DadesPas*> laps; // the last one of each bib
    QSet<int> begun;
    for (const DadesPas& pass : race.book().lap(race.voltaActual())) {
        if (lapEndedWith(pass, byBib) > 0)
            if (const DadesPas* earlier = std::exchange(laps[pass.Dorsal], &pass);
                earlier && isTooSoon(shortest, seenAt(pass), *earlier))
                begun.insert(pass.Dorsal);
        const bool isNobodys = pass.kind() != DadesPas::Kind::rider && pass.kind() != DadesPas::Kind::repeated;
        if (begun.contains(pass.Dorsal) || (isNobodys && !begun.isEmpty()))
            going.insert(&pass);
    }
    return going;
}

/// Without `isLap` the classification tells the laps.
void openAnew(LapRace& race, Change allowed, IsLap isLap = {})
{
    const bool wasShortened = race.voltaActual() > race.timed().laps;
    if (wasShortened || race.options().hasOneList(race.timed()))
        return;
    const auto turn = race.race().turn();
    race.readPassesAgain();
    if (!isLap)
        isLap = [byBib = riddenLaps(race)](const DadesPas& pass) { return lapEndedWith(pass, byBib) > 0; };
    std::vector<ChangedLap> lists = listsByLaps(race, isLap);
    const int lapInWork = int(lists.size());
    lists.push_back({lapInWork + 1, race.book().lap(race.voltaActual() + 1)}); // what waits there
    while (int(lists.size()) <= race.voltaActual())
        lists.push_back({int(lists.size()) + 1, {}});
    markAgain(race, lists);
    if (!isAllowed(race, race.book().rewritten(lists, lapInWork), allowed))
        return;
    race.changePasses([&](LapBook& book) { book.rewrite(std::move(lists), lapInWork); });
    changeCorrected(race, [](DadesPas&) {});
}

}

int lapAt(const LapBook& book, common::RaceTime time)
{
    const auto isEarlier = [time](const DadesPas& pass) { return seenAt(pass) && seenAt(pass) <= time; };
    int lap = book.voltaActual();
    while (lap > 1 && std::ranges::none_of(book.lap(lap), isEarlier))
        --lap;
    return lap;
}

void changeCorrected(const LapRace& race, const std::function<void(DadesPas&)>& change)
{
    const auto turn = race.race().turn();
    const auto file = race.timed().files.corrected();
    LapPasses corrected = file.read();
    for (DadesPas& pass : corrected) {
        change(pass);
        if (const auto time = seenAt(pass))
            pass.Voltes = lapAt(race.book(), *time);
    }
    if (!corrected.empty())
        file.rewrite(corrected);
}

void takeLaterAlong(LapRace& race, Place first)
{
    race.changePasses([&](LapBook& book) {
        book.readAgain();
        if (!book.at(first))
            return;
        const DadesPas begin = *book.at(first);
        std::vector<ChangedLap> changed = {{first.lap - 1, book.lap(first.lap - 1)}, {first.lap, book.lap(first.lap)}};
        LapPasses& before = changed.front().passes;
        LapPasses& begun = changed.back().passes;
        const auto isLater = [&](const DadesPas& pass) {
            return cameLater(pass, begin) && ownTimeOf(pass) > ownTimeOf(begin); // else its time was typed wrong
        };
        // Who was read ahead of him, and is typed a moment later, has passed once. Others have a pass in each lap.
        QSet<int> staying;
        for (const DadesPas& pass : before)
            if (!isLater(pass))
                staying.insert(pass.Dorsal);
        for (const DadesPas& pass : begun)
            staying.insert(pass.Dorsal);
        staying.remove(0);
        const auto later = std::ranges::stable_partition(
            before, [&](const DadesPas& pass) { return !isLater(pass) || staying.contains(pass.Dorsal); });
        if (later.empty())
            return;
        begun.insert(begun.begin() + first.number, later.begin(), later.end());
        before.erase(later.begin(), later.end());
        markAgain(race, changed);
        book.rewrite(std::move(changed));
    });
    changeCorrected(race, [](DadesPas&) {});
}

void beginNextLap(LapRace& race)
{
    const int lap = race.voltaActual();
    const auto turn = race.race().turn();
    race.readPassesAgain();
    if (race.voltaActual() != lap)
        return; // another computer has opened it
    const std::set<const DadesPas*> going = passesOfNextLap(race);
    if (going.empty() || !race.book().lap(lap + 1).empty())
        return race.openNextLap();
    std::vector<ChangedLap> changed = {{lap, {}}, {lap + 1, {}}};
    for (const DadesPas& pass : race.book().lap(lap))
        changed[going.contains(&pass)].passes.push_back(pass);
    markAgain(race, changed);
    race.changePasses([&](LapBook& book) { book.rewrite(std::move(changed), lap + 1); });
    changeCorrected(race, [](DadesPas&) {});
}

void openListsAnew(LapRace& race)
{
    if (race.options().ridersOpenLaps())
        openAnew(race, Change::none);
}

void openListsByTimes(LapRace& race, const IsLap& isLap)
{
    if (race.options().ridersOpenLaps() && hasSeveralLapsInAList(race.book(), isLap))
        openAnew(race, Change::any, isLap);
}

bool isOpenedByRider(const LapBook& book, int lap)
{
    const LapPasses& passes = book.lap(lap);
    return !passes.empty() && placeOfBib(book.lap(lap - 1), passes.front().Dorsal) > 0;
}

void closeListOpenedByMistake(LapRace& race)
{
    if (race.options().canviVoltaAutomatic && !race.timed().hasPoints) // else a finish would go to a point
        openAnew(race, Change::lapsOfRace);
}

}
