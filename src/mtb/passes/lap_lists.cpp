#include "mtb/passes/lap_lists.h"

#include "mtb/classification/ridden_laps.h"
#include "mtb/passes/marks.h"
#include "mtb/passes/naming.h"
#include "mtb/passes/pass_times.h"

#include <QSet>

namespace mtb {

namespace {

bool agrees(int lapOfRace, int former, LapsOfRace allowed)
{
    return lapOfRace == former || allowed == LapsOfRace::others || (allowed == LapsOfRace::later && lapOfRace > former);
}

/// True when the classification takes the same laps from these lists as from the former ones.
bool haveSameLaps(const LapRace& race, const LapBook& lists, const LapBook& former, LapsOfRace allowed)
{
    const auto lapsIn = [&](const LapBook& book) {
        return riddenLaps({race.field().riders(), book, race.timed(), race.options()});
    };
    const auto isSame = [allowed](const RiddenLap& ridden, const RiddenLap& before) {
        return ridden.pass->Reserva == before.pass->Reserva && ridden.pass->Temps == before.pass->Temps
            && ridden.isFinish == before.isFinish && agrees(ridden.lap, before.lap, allowed);
    };
    const LapsByBib now = lapsIn(lists), before = lapsIn(former);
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

/// A list ends where a rider who stands in it has ridden another lap.
std::vector<ChangedLap> listsByLaps(const LapRace& race)
{
    const auto byBib = riddenLaps(race);
    const auto isLap = [&](const DadesPas& pass, int lap) {
        return race.field().buscaCorredor(pass.Dorsal, lap) && lapEndedWith(pass, byBib) > 0;
    };
    std::vector<ChangedLap> lists;
    QSet<int> passed; // in the last of them
    size_t ahead = 0; // in the last of them, up to whoever was put there last: riders of one list keep their order
    const auto openNext = [&] {
        lists.push_back({int(lists.size()) + 1, {}});
        passed.clear();
        ahead = 0;
    };
    for (int lap = 1; lap <= race.voltaActual(); ++lap) {
        const LapPasses& passes = race.book().lap(lap);
        // An empty one stands for a lap in which nobody was recorded, or was opened late.
        if (int(lists.size()) < lap && (passes.empty() || race.book().lap(lap - 1).empty()))
            openNext();
        ahead = 0;
        for (const DadesPas& pass : passes) {
            if (isLap(pass, lap)) {
                if (passed.contains(pass.Dorsal) && int(lists.size()) < race.timed().laps)
                    openNext();
                passed.insert(pass.Dorsal);
            }
            ahead = putByTime(lists.back().passes, ahead, pass);
        }
    }
    return lists;
}

/// Unless somebody's result would change.
void openAnew(LapRace& race, LapsOfRace allowed)
{
    const bool wasShortened = race.voltaActual() > race.timed().laps;
    if (wasShortened || race.options().hasOneList(race.timed()))
        return;
    const auto turn = race.race().turn();
    race.readPassesAgain();
    std::vector<ChangedLap> lists = listsByLaps(race);
    const int lapInWork = int(lists.size());
    lists.push_back({lapInWork + 1, race.book().lap(race.voltaActual() + 1)}); // what waits there
    while (int(lists.size()) <= race.voltaActual())
        lists.push_back({int(lists.size()) + 1, {}});
    markAgain(race, lists);
    if (!haveSameLaps(race, race.book().rewritten(lists, lapInWork), race.book(), allowed))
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

void openListsAnew(LapRace& race, LapsOfRace allowed)
{
    if (race.options().ridersOpenLaps())
        openAnew(race, allowed);
}

bool isOpenedByRider(const LapBook& book, int lap)
{
    const LapPasses& passes = book.lap(lap);
    return !passes.empty() && placeOfBib(book.lap(lap - 1), passes.front().Dorsal) > 0;
}

void closeListOpenedByMistake(LapRace& race)
{
    if (race.options().canviVoltaAutomatic && !race.timed().hasPoints) // else a finish would go to a point
        openAnew(race, LapsOfRace::others);
}

}
