#include "mtb/passes/corrections.h"

#include "mtb/classification/lap_pace.h"
#include "mtb/passes/lap_lists.h"
#include "mtb/passes/marks.h"
#include "mtb/passes/naming.h"
#include "mtb/passes/pass_list.h"
#include "mtb/passes/pass_times.h"

#include <set>

namespace mtb {

namespace {

using common::RaceTime;
using Kind = DadesPas::Kind;

DadesPas& at(LapPasses& passes, int place)
{
    return passes.at(size_t(place - 1));
}

/// Chip reads may be offered again, and must not bring back what goes by this correction.
void noteCorrected(const LapRace& race, const std::vector<ChangedLap>& changed)
{
    const auto keyOf = [](const DadesPas& pass) {
        return std::tuple(pass.Reserva, pass.Dorsal, pass.kind() == Kind::unknownChip ? pass.Nom : QString());
    };
    std::set<decltype(keyOf({}))> staying;
    for (const ChangedLap& each : changed)
        std::ranges::transform(each.passes, std::inserter(staying, staying.end()), keyOf);
    LapPasses corrected;
    for (const ChangedLap& each : changed)
        for (const DadesPas& pass : race.book().lap(each.lap))
            if (pass.kind() != Kind::emptyPlace && !staying.contains(keyOf(pass)))
                corrected.emplace_back(pass).Voltes = each.lap;
    if (!corrected.empty())
        race.timed().files.corrected().append(corrected);
}

void store(const LapRace& race, LapBook& book, std::vector<ChangedLap> changed)
{
    noteCorrected(race, changed);
    markAgain(race, changed);
    book.rewrite(std::move(changed));
}

/// Whoever stood in this lap by mistake may have been taken for a read of it in the next list.
bool decidesNextLap(const LapPasses& before, const LapPasses& now, const LapPasses& next)
{
    return std::ranges::any_of(next, [&](const DadesPas& pass) {
        return pass.kind() == Kind::repeated && placeOfBib(before, pass.Dorsal) > 0
            && placeOfBib(now, pass.Dorsal) == 0;
    });
}

/// Hands `change` the lap as its file holds it now, and stores what it makes of it.
template <class Change>
void changeLap(LapRace& race, int lap, Change change)
{
    race.meetNewRiders();
    race.changePasses([&](LapBook& book) {
        book.readAgain();
        LapPasses passes = book.lap(lap);
        change(passes);
        std::vector<ChangedLap> changed = {{lap, std::move(passes)}};
        if (lap < race.voltaActual() && decidesNextLap(book.lap(lap), changed.front().passes, book.lap(lap + 1)))
            changed.push_back({lap + 1, book.lap(lap + 1)});
        store(race, book, std::move(changed));
    });
}

/// `change` also gets the number that the pass has there which the caller has found at `place`.
template <class Change>
void changeAt(LapRace& race, Place place, Change change)
{
    const DadesPas* pass = race.book().at(place);
    if (!pass)
        return;
    const ChosenPass chosen(place, pass);
    changeLap(race, place.lap, [&](LapPasses& passes) { change(passes, chosen.in(race.book()).number); });
}

/// The same for the lap of `place` and the one that takes passes from it.
template <class Move>
void moveBetween(LapRace& race, Place place, int targetLap, Move move)
{
    const DadesPas* pass = race.book().at(place);
    if (!pass || targetLap < 1)
        return;
    const ChosenPass chosen(place, pass);
    race.changePasses([&](LapBook& book) {
        book.readAgain();
        LapPasses source = book.lap(place.lap);
        LapPasses target = book.lap(targetLap);
        move(source, target, chosen.in(book).number);
        store(race, book, {{targetLap, std::move(target)}, {place.lap, std::move(source)}});
    });
}

/// Without any it is a pass without a time.
DadesPas lastTimed(const LapBook& book)
{
    for (int lap = book.voltaActual(); lap >= 1; --lap)
        for (auto pass = book.lap(lap).rbegin(); pass != book.lap(lap).rend(); ++pass)
            if (pass->time())
                return *pass;
    return {};
}

void giveBib(const LapRace& race, LapPasses& passes, Place place, int dorsal)
{
    const LapOptions& options = race.options();
    DadesPas& pass = at(passes, place.number);
    pass.Dorsal = dorsal;
    const std::span ahead = std::span(passes).first(size_t(place.number - 1));
    namePass(pass, race.field(), place.lap, options.singleEntry ? 0 : placeOfBib(ahead, dorsal));
    if (pass.kind() != Kind::rider || !pass.Temps.isEmpty() || options.withoutTimes)
        return;
    const DadesPas last = lastTimed(race.book());
    pass.Temps = last.Temps;
    pass.Centesimes = last.Centesimes;
    if (!ownTimeOf(pass))
        pass.Reserva = last.Reserva; // by which the time follows the start
    if (!options.singleEntry)
        pass.DifPrimer = gapText(pass, referencePass(passes));
}

/// The pass without its rider: place and time stay.
DadesPas vacated(DadesPas pass)
{
    pass.Dorsal = pass.Voltes = pass.ClasCat = 0;
    pass.Nom.clear();
    pass.Categoria.clear();
    return pass;
}

/// Where somebody stands who is inserted at that number: at the last one he comes behind it.
int numberOfNew(const LapPasses& passes, int number)
{
    return number < int(passes.size()) ? number : int(passes.size()) + 1;
}
/// It gives its time to whoever stands there newly.
const DadesPas& aheadOfNew(const LapPasses& passes, int number)
{
    return passes[size_t(std::max(number - 2, 0))];
}
DadesPas newPass(const LapPasses& passes, int number)
{
    return passes.empty() ? DadesPas() : vacated(aheadOfNew(passes, number));
}

/// Takes the passes from `first` to `last` out, and leaves places without rider and time.
LapPasses takeOut(LapPasses& passes, int first, int last)
{
    LapPasses taken;
    for (int place = first; place <= last; ++place) {
        taken.push_back(at(passes, place));
        DadesPas& left = at(passes, place) = withoutTime(vacated(taken.back()));
        left.DifPrimer = left.Reserva = "0";
    }
    return taken;
}

/// What the operator has pointed at is a lap of the rider, unless he has passed ahead of it.
void countIfFirst(const LapRace& race, LapPasses& passes, Place place)
{
    if (at(passes, place.number).kind() == Kind::repeated)
        giveBib(race, passes, place, at(passes, place.number).Dorsal);
}

/// Its rider took nearly two laps to this pass: on the way he was missed once.
bool isBehindMissedPass(const LapRace& race, const LapPace& pace, const DadesPas& pass)
{
    const Rider* rider = race.field().buscaCorredor(pass.Dorsal, race.voltaActual());
    RaceTime begin = rider ? offsetOf(*rider) : RaceTime();
    RaceTime missedLap = pace.fastFirstLap();
    for (const RiddenLap& lap : riddenLaps(race).value(pass.Dorsal))
        if (lap.seen && lap.seen < seenAt(pass)) {
            begin = *lap.seen;
            missedLap = pace.fastLap();
        }
    return 6 * (*seenAt(pass) - begin).thousandths() >= 5 * (missedLap + pace.fastLap()).thousandths();
}

/// Ahead of the first that came later; its own place where nobody did.
int placeAmong(const LapPasses& passes, int number, const IsLater& isLater = cameLater)
{
    const auto pass = passes.begin() + (number - 1);
    const auto later = std::find_if(passes.begin(), pass, [&](const DadesPas& ahead) { return isLater(ahead, *pass); });
    return int(later - passes.begin()) + 1;
}

/// Returns its new place. Of several reads of one crossing the first one counts, also if it is told last.
int moveAhead(LapPasses& passes, int number, const IsLater& isLater = cameLater)
{
    const int place = placeAmong(passes, number, isLater);
    const auto moved = passes.begin() + (number - 1), later = passes.begin() + (place - 1);
    const auto counted = std::find_if(later, moved, [&](const DadesPas& pass) {
        return pass.counts() && pass.Dorsal == moved->Dorsal && isOnMatSince(seenAt(*moved), pass);
    });
    if (counted != moved && !moved->counts()) {
        std::swap(counted->Nom, moved->Nom);
        std::swap(counted->Categoria, moved->Categoria);
    }
    std::rotate(later, moved, moved + 1);
    return place;
}

}

void setBib(LapRace& race, Place place, int dorsal)
{
    const bool wasOpened = isOpenedByRider(race.book(), place.lap);
    changeAt(race, place, [&](LapPasses& passes, int number) {
        const DadesPas& pass = at(passes, number);
        const bool isLookedUpAgain = pass.kind() == Kind::repeated || pass.kind() == Kind::unregistered;
        if (pass.Dorsal != dorsal || isLookedUpAgain)
            giveBib(race, passes, {place.lap, number}, dorsal);
    });
    if (wasOpened && !isOpenedByRider(race.book(), place.lap))
        closeListOpenedByMistake(race);
}

void setBibs(LapRace& race, int lap, const std::vector<PlacedBib>& bibs)
{
    changeLap(race, lap, [&](LapPasses& passes) {
        for (const auto& [number, dorsal] : bibs)
            at(passes, number) = vacated(at(passes, number));
        for (const auto& [number, dorsal] : bibs)
            giveBib(race, passes, {lap, number}, dorsal);
    });
}

void setTime(LapRace& race, Place place, std::optional<RaceTime> time)
{
    changeAt(race, place,
        [&](LapPasses& passes, int number) { at(passes, number).Temps = time ? time->text() : QString(); });
}

void setTimes(LapRace& race, int lap, const std::vector<PlacedTime>& times)
{
    changeLap(race, lap, [&](LapPasses& passes) {
        for (const auto& [number, time] : times)
            at(passes, number).setTime(time, race.options().thousandths);
    });
}

std::optional<Place> va6Insertar(LapRace& race, Place place)
{
    return insertPack(race, place, {0});
}

std::optional<Place> insertPack(LapRace& race, Place place, const std::vector<int>& dorsals)
{
    std::optional<Place> opened;
    const ChosenPass chosen(place, race.book().at(place));
    changeLap(race, place.lap, [&](LapPasses& passes) {
        const Place now = chosen.in(race.book());
        if (dorsals.empty() || (!passes.empty() && !race.book().at(now)))
            return;
        const int first = numberOfNew(passes, now.number);
        const bool atTheEnd = first > int(passes.size());
        const DadesPas pass = newPass(passes, first);
        passes.insert(passes.begin() + (first - 1), dorsals.size(),
            race.options().withoutTimes && !atTheEnd ? withoutTime(pass) : pass);
        int number = first;
        for (const int dorsal : dorsals)
            giveBib(race, passes, {place.lap, number++}, dorsal);
        opened = Place{place.lap, first};
    });
    return opened;
}

std::optional<Place> placeToInsert(
    const LapRace& race, int firstList, int lastList, RaceTime time, std::optional<RaceTime> end)
{
    std::optional<Place> nearest;
    std::optional<RaceTime> least;
    for (int list = firstList; list <= lastList; ++list) {
        const LapPasses& passes = race.book().lap(list);
        for (int number = 1; number <= int(passes.size()); ++number)
            if (const auto given = seenAt(aheadOfNew(passes, numberOfNew(passes, number)));
                given && (!end || *given < *end)) {
                const RaceTime off = std::max(*given, time) - std::min(*given, time);
                if (!least || off <= *least) {
                    least = off;
                    nearest = Place{list, number};
                }
            }
    }
    return nearest;
}

void insertAt(LapRace& race, int lap, const std::vector<NewPass>& added)
{
    const LapOptions& options = race.options();
    changeLap(race, lap, [&](LapPasses& passes) {
        for (const auto& [wanted, dorsal, time] : added) {
            const int number = std::clamp(wanted, 1, int(passes.size()) + 1);
            DadesPas pass = newPass(passes, number);
            if (time && time != pass.time()) {
                pass.setTime(time, options.thousandths);
                pass.Reserva = markOf(*time); // by which it follows the start
            }
            passes.insert(passes.begin() + (number - 1), options.withoutTimes ? withoutTime(pass) : pass);
            giveBib(race, passes, {lap, number}, dorsal);
        }
    });
}

void enterAll(LapRace& race, const std::vector<int>& dorsals)
{
    const int lap = race.voltaActual();
    changeLap(race, lap, [&](LapPasses& passes) {
        if (passes.empty())
            return;
        DadesPas pass = passes.back();
        if (race.options().withoutTimes)
            pass.Temps.clear();
        for (const int dorsal : dorsals) {
            passes.push_back(pass);
            giveBib(race, passes, {lap, int(passes.size())}, dorsal);
        }
    });
}

void setShortestLap(LapRace& race, common::RaceTime shortest)
{
    LapOptions options = race.options();
    options.tempsMinimVolta = shortest;
    race.setOptions(options);
    race.changePasses([&](LapBook& book) {
        book.readAgain();
        std::vector<ChangedLap> changed;
        for (int lap = 1; lap <= book.voltaActual(); ++lap)
            changed.push_back({lap, book.lap(lap)});
        markByNewShortestLap(race, changed);
        book.rewrite(std::move(changed));
    });
}

void esborraEntrada(LapRace& race, Place place)
{
    changeAt(race, place, [](LapPasses& passes, int number) { passes.erase(passes.begin() + number - 1); });
}

void deleteUnregistered(LapRace& race, int lap)
{
    changeLap(race, lap, [](LapPasses& passes) {
        std::erase_if(passes, [](const DadesPas& pass) { return pass.kind() == Kind::unregistered; });
    });
}

Place moveByTime(LapRace& race, Place place)
{
    if (race.book().at(place) && placeAmong(race.book().lap(place.lap), place.number) < place.number)
        changeAt(race, place, [&](LapPasses& passes, int number) { place.number = moveAhead(passes, number); });
    return place;
}

void moveNewByTime(LapRace& race, Place first)
{
    moveNew(race, first, cameLater);
}

void moveNew(LapRace& race, Place first, const IsLater& isLater)
{
    changeAt(race, first, [&](LapPasses& passes, int number) {
        for (; number <= int(passes.size()); ++number)
            moveAhead(passes, number, isLater);
    });
}

void pujaLloc(LapRace& race, Place place)
{
    changeAt(race, place, [](LapPasses& passes, int number) {
        if (number > 1)
            std::swap(at(passes, number - 1), at(passes, number));
    });
}

void baixaLloc(LapRace& race, Place place)
{
    changeAt(race, place, [](LapPasses& passes, int number) {
        if (number < int(passes.size()))
            std::swap(at(passes, number), at(passes, number + 1));
    });
}

void moveToPreviousLap(LapRace& race, Place place)
{
    moveBetween(race, place, place.lap - 1, [&](LapPasses& source, LapPasses& target, int number) {
        const DadesPas selected = at(source, number);
        if (selected.kind() == Kind::emptyPlace)
            return;
        const auto other = std::ranges::find_if(source, [&](const DadesPas& pass) {
            return selected.Dorsal > 0 && pass.Dorsal == selected.Dorsal && pass.Posicio != number;
        });
        const LapPace pace(race.soFar());
        const bool otherGoes = other != source.end() && placeOfBib(target, selected.Dorsal) == 0
            && pace.isLapBetween(*other, selected) && !isBehindMissedPass(race, pace, *other);
        const int staying = other == source.end() || otherGoes ? number : other->Posicio;
        DadesPas& leaving = otherGoes ? *other : at(source, number);
        DadesPas& moved = target.emplace_back(std::exchange(leaving, vacated(leaving)));
        moved.Voltes = moved.ClasCat = 0;
        moved.DifPrimer.clear();
        countIfFirst(race, target, {place.lap - 1, int(target.size())});
        countIfFirst(race, source, {place.lap, staying});
    });
}

void moveEarlierToPreviousLap(LapRace& race, Place place)
{
    moveBetween(race, place, place.lap - 1, [&](LapPasses& source, LapPasses& target, int number) {
        const LapPasses taken = takeOut(source, 1, number - 1);
        target.insert(target.end(), taken.begin(), taken.end());
        countIfFirst(race, source, {place.lap, number});
    });
}

void moveToNextLap(LapRace& race, Place place)
{
    if (place.lap >= race.timed().laps)
        return;
    moveBetween(race, place, place.lap + 1, [&](LapPasses& source, LapPasses& target, int number) {
        const LapPasses taken = takeOut(source, number, int(source.size()));
        target.insert(target.begin(), taken.begin(), taken.end());
        countIfFirst(race, target, {place.lap + 1, 1});
    });
}

}
