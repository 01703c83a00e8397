#include "mtb/passes/lap_lists.h"

#include "mtb/classification/ridden_laps.h"
#include "mtb/passes/marks.h"
#include "mtb/passes/naming.h"
#include "mtb/passes/pass_times.h"

#include <QSet>

namespace mtb {

namespace {

/// What the classification takes from the lists.
using Results = std::map<int, std::vector<std::tuple<QString, QString, int, bool>>>;

Results resultsBy(const LapRace& race, const LapBook& book, bool withLapOfRace)
{
    const auto byBib = riddenLaps({race.field().riders(), book, race.timed(), race.options()});
    Results results;
    for (const Rider& rider : race.field().riders()) {
        auto& laps = results[rider.dorsal];
        laps.clear(); // of a relay team each member carries the bib
        for (const RiddenLap& ridden : byBib.value(rider.dorsal))
            laps.emplace_back(
                ridden.pass->Reserva, ridden.pass->Temps, withLapOfRace ? ridden.lap : 0, ridden.isFinish);
    }
    return results;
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
    const auto openNext = [&] {
        lists.push_back({int(lists.size()) + 1, {}});
        passed.clear();
    };
    for (int lap = 1; lap <= race.voltaActual(); ++lap) {
        const LapPasses& passes = race.book().lap(lap);
        // An empty one stands for a lap in which nobody was recorded.
        if (lap == 1 || passes.empty() || race.book().lap(lap - 1).empty())
            openNext();
        for (const DadesPas& pass : passes) {
            if (isLap(pass, lap)) {
                if (passed.contains(pass.Dorsal) && int(lists.size()) < race.timed().laps)
                    openNext();
                passed.insert(pass.Dorsal);
            }
            lists.back().passes.push_back(pass);
        }
    }
    return lists;
}

/// Unless somebody's result would change. In which lap of the race he ended his own only the lists tell: that is no
/// reason to keep those that were opened by mistake.
void openAnew(LapRace& race, bool keepsLapsOfRace)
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
    if (resultsBy(race, race.book().rewritten(lists, lapInWork), keepsLapsOfRace)
        != resultsBy(race, race.book(), keepsLapsOfRace))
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

void openListsAnew(LapRace& race)
{
    if (race.options().ridersOpenLaps())
        openAnew(race, true);
}

bool isOpenedByRider(const LapBook& book, int lap)
{
    const LapPasses& passes = book.lap(lap);
    return !passes.empty() && placeOfBib(book.lap(lap - 1), passes.front().Dorsal) > 0;
}

void closeListOpenedByMistake(LapRace& race)
{
    if (race.options().canviVoltaAutomatic && !race.timed().hasPoints) // else a finish would go to a point
        openAnew(race, false);
}

}
