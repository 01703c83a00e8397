#include "mtb/passes/pass_list.h"

#include "mtb/classification/lap_results.h"
#include "mtb/kind_rules.h"
#include "mtb/passes/naming.h"
#include "mtb/passes/pass_times.h"
#include "mtb/texts.h"
#include "platform/failure.h"

#include <span>

namespace mtb {

bool lacksTime(const DadesPas& pass)
{
    return pass.Temps.isEmpty() || pass.Temps == u"00:00:00";
}

bool isOutOfOrder(const DadesPas& ahead, const DadesPas& behind)
{
    return !lacksTime(behind) && std::tie(behind.Temps, behind.Centesimes) < std::tie(ahead.Temps, ahead.Centesimes);
}

std::vector<PassRow> omplirPassosVolta(const LapRace& race, int lap)
{
    const LapPasses& passes = race.book().lap(lap);
    const DadesPas* reference = referencePass(passes);
    std::vector<PassRow> rows;
    rows.reserve(passes.size());
    const bool severalInOneList = race.options().singleEntry && race.timed().laps > 1;
    const auto isRepeated = [](const DadesPas& pass) { return pass.kind() == DadesPas::Kind::repeated; };
    // Of most lists it is not worth counting everybody's laps.
    const auto ridden = std::ranges::any_of(passes, isRepeated) ? riddenLaps(race) : LapsByBib();
    QHash<int, int> laps;
    QHash<int, const DadesPas*> last;
    for (const DadesPas& pass : passes) {
        const Rider* rider = race.field().buscaCorredor(pass.Dorsal, lap);
        PassRow row{
            {lap, int(rows.size()) + 1}, pass, race.options().singleEntry ? pass.DifPrimer : gapText(pass, reference)};
        row.isOfNobody = !rider;
        row.withdrawn = rider && rider->retirat == racedata::Status::withdrawn;
        row.afterFinish
            = severalInOneList && rider && pass.counts() && ++laps[pass.Dorsal] > race.timed().lapsDue(*rider);
        if (race.options().singleEntry && pass.counts())
            if (const DadesPas* earlier = std::exchange(last[pass.Dorsal], &pass))
                row.countsTwice = isSameCrossing(seenAt(pass), *earlier);
        if (!rows.empty() && isOutOfOrder(rows.back().pass, pass))
            row.outOfOrder = rows.back().outOfOrder = true;
        row.furtherLap = rider && isRepeated(pass) ? lapEndedWith(pass, ridden) : 0;
        if (row.furtherLap > 0)
            row.pass.Nom = nameOnPass(*race.field().buscaCorredor(pass.Dorsal, row.furtherLap));
        if (const Rider* other = race.field().riderOfOtherRace(pass)) {
            row.otherRace = race.timed().raceOf(*other);
            row.pass.Nom = nameOnPass(*other);
        }
        rows.push_back(std::move(row));
    }
    return rows;
}

bool isPassTooMany(const LapRace& race, Place place)
{
    const DadesPas* pass = race.book().at(place);
    const Rider* rider = pass ? race.field().buscaCorredor(pass->Dorsal, place.lap) : nullptr;
    if (!rider || (race.timed().laps <= 1 && !rules::endsAfterATime.holdsFor(race.timed().kind)))
        return false;
    const int due = race.timed().lapsDue(*rider);
    if (!race.options().singleEntry) {
        const bool isUsual = pass->counts() && place.lap <= due; // not worth counting everybody's laps
        return !isUsual && isLapBehindFinish(race, *pass);
    }
    const auto isLap = [&](const DadesPas& other) { return other.Dorsal == pass->Dorsal && other.counts(); };
    return pass->counts() && std::ranges::count_if(race.book().lap(place.lap), isLap) > due;
}

bool countsAsLap(const LapRace& race, Place place)
{
    const DadesPas* pass = race.book().at(place);
    return pass && lapEndedWith(*pass, riddenLaps(race)) > 0;
}

bool mayBeFinish(const LapRace& race, Place place)
{
    const DadesPas* pass = race.book().at(place);
    const auto cameFromPoint
        = [](const DadesPas& other) { return other.counts() && other.time() && !ownTimeOf(other); };
    return pass && pass->counts() && ownTimeOf(*pass) && race.timed().hasPoints && place.lap < race.timed().laps
        && std::ranges::any_of(race.book().lap(place.lap), cameFromPoint);
}

const DadesPas* earlierPass(const LapRace& race, Place place)
{
    const std::span ahead = std::span(race.book().lap(place.lap)).first(size_t(place.number - 1));
    return lastPassOf(ahead, race.book().at(place)->Dorsal);
}

bool countsTwice(const LapRace& race, Place place)
{
    const DadesPas* pass = race.book().at(place);
    if (!pass || !pass->counts() || !race.options().singleEntry)
        return false;
    const DadesPas* earlier = earlierPass(race, place);
    return earlier && isSameCrossing(seenAt(*pass), *earlier);
}

int passosInscrits(const LapPasses& passes)
{
    return int(std::ranges::count_if(passes, [](const DadesPas& pass) {
        return pass.kind() == DadesPas::Kind::rider || pass.kind() == DadesPas::Kind::unknownChip;
    }));
}

int buscaDorsalVolta(const LapPasses& passes, int dorsal, int after)
{
    for (size_t step = 0; step < passes.size(); ++step) {
        const size_t index = (size_t(after) + step) % passes.size();
        if (passes[index].Dorsal == dorsal)
            return int(index) + 1;
    }
    return 0;
}

bool isSamePass(const DadesPas& pass, const DadesPas& other)
{
    return std::tie(pass.Dorsal, pass.Reserva, pass.Temps) == std::tie(other.Dorsal, other.Reserva, other.Temps);
}

DadesPas withoutTime(DadesPas pass)
{
    pass.setTime({}, false);
    pass.DifPrimer.clear();
    pass.Reserva.clear();
    return pass;
}

Place placeNow(const LapBook& book, Place place, const DadesPas& pass)
{
    const auto isSame = [&](const DadesPas& other) { return isSamePass(other, pass); };
    const DadesPas* there = book.at(place);
    if (there && isSame(*there))
        return place;
    const LapPasses& passes = book.lap(place.lap);
    if (const auto found = std::ranges::find_if(passes, isSame); found != passes.end())
        return {place.lap, int(found - passes.begin()) + 1};
    // It may have got another bib.
    return {place.lap, there && ownTimeOf(*there) && there->Reserva == pass.Reserva ? place.number : 0};
}

ChosenPass::ChosenPass(Place place, const DadesPas* pass)
    : place_(place)
    , pass_(pass ? std::optional(*pass) : std::nullopt)
{
}

Place ChosenPass::in(const LapBook& book) const
{
    if (!pass_)
        return place_;
    const Place now = placeNow(book, place_, *pass_);
    const DadesPas* there = book.at(now);
    // Whoever registers the rider of a chip gives its passes their bib.
    if (!there || (there->Dorsal != pass_->Dorsal && pass_->kind() != DadesPas::Kind::unknownChip))
        throw platform::Failure(text::passCorrectedMeanwhile);
    return now;
}

}
