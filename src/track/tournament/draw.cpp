#include "track/tournament/draw.h"

#include "common/values/names.h"
#include "racedata/track/event_ranking.h"

#include <algorithm>

namespace track {

namespace {

Times timesOf(const Entrants& riders)
{
    Times times;
    for (const Entrant& rider : riders)
        times[rider.dorsal] = rider.time();
    return times;
}

std::vector<int> sorted(std::vector<int> bibs)
{
    std::sort(bibs.begin(), bibs.end());
    return bibs;
}

std::vector<Seed*> placesOf(Round& round)
{
    std::vector<Seed*> places;
    for (Match& match : round.matches)
        places.insert(places.end(), {&match.riders[0], &match.riders[1]});
    for (HeatLine& line : round.lines)
        places.push_back(&line.rider);
    return places;
}

/// The start sheet has been handed out: whoever was entered since rides in a free place. When somebody has left, all
/// are drawn anew.
void keepPlaces(Round& round, const Round& before, std::vector<Seed> riders)
{
    std::vector<int> bibs = before.bibs();
    Round kept = round;
    const std::vector<Seed*> places = placesOf(kept);
    if (!before.hasRiders() || bibs.size() > places.size())
        return;
    bibs.resize(places.size());
    for (size_t place = 0; place < places.size(); ++place) {
        *places[place] = {};
        if (!bibs[place])
            continue;
        const auto rider = std::ranges::find(riders, bibs[place], &Seed::dorsal);
        if (rider == riders.end())
            return;
        *places[place] = *rider;
        riders.erase(rider);
    }
    for (auto late = riders.begin(); Seed * place : places)
        if (place->dorsal == 0 && late != riders.end())
            *place = *late++;
    round = std::move(kept);
}

}

Draw::Draw(std::shared_ptr<common::Race> race, const QString& event)
    : race_(std::move(race))
    , event_(event)
    , discipline_(racedata::disciplineOf(event).name)
    , files_(race_->folder(), event)
{
}

std::optional<EstatTorneig> Draw::specialSeries(const EstatTorneig& state) const
{
    if (isKeirin() || state.formatTorneig != federationFormat)
        return {};
    const auto first = state.codiRonda.number == 1 ? state : files_.stateOfHeats({1, RoundCode::Kind::repechage});
    const bool isSpecial = first && !first->composicioSeries.isEmpty()
        && first->composicioSeries != state.format().round(1).composicioSeries;
    return isSpecial ? first : std::nullopt;
}

std::vector<Seed> Draw::seedsOf(const EstatTorneig& state, Entrants before) const
{
    const bool isLaterRound = !isKeirin() && state.codiRonda.number > 1;
    const Round first = isLaterRound ? files_.matchesOf(state.format(), 1) : Round();
    Times ridden = first.times();
    std::vector<Entrant*> order;
    for (Entrant& rider : before) {
        if (!mayRide(rider) && !isQualifying(state))
            continue;
        if (isKeirin() || !state.format().isDirectFinal())
            rider.VictoriesVelo = marksBefore(state.codiRonda.number, rider.VictoriesVelo);
        if (const auto time = ridden[rider.dorsal])
            rider.temps = time->textWithThousandths();
        order.push_back(&rider);
    }
    // Whatever the discipline leaves level must not depend on the results of this round.
    std::sort(order.begin(), order.end(), [](const Entrant* a, const Entrant* b) { return a->id < b->id; });
    racedata::sortEntrants(order, racedata::disciplineOf(event_).order);
    if (isLaterRound) {
        // A time that is corrected lets nobody in who has not ridden the first round.
        std::ranges::stable_sort(order, std::greater(), [bibs = first.bibs()](const Entrant* rider) {
            return std::pair(rider->VictoriesVelo, std::ranges::count(bibs, rider->dorsal) > 0);
        });
    }
    std::vector<Seed> seeds;
    for (const Entrant* rider : order)
        seeds.push_back({rider->dorsal, common::fullName(*rider)});
    return seeds;
}

RoundPlan Draw::planOf(const EstatTorneig& state, const Entrants& riders) const
{
    const int number = state.codiRonda.number;
    const Heats composed = Heats::parse(state.composicioSeries);
    if (isKeirin())
        return keirinPlan(number, state.faseKeirin, composed.size ? composed : Heats());
    if (isQualifying(state))
        return qualifyingPlan(int(riders.size()));
    const bool beganSpecially = specialSeries(state).has_value();
    if (beganSpecially && number == 1)
        return specialPlan(composed.first, composed.size);
    RoundPlan plan = state.format().round(number);
    if (beganSpecially && number == 2) // it stands for the heat of the ninth to twelfth too
        plan.heats = {};
    return plan;
}

Round Draw::lineUp(const EstatTorneig& state, const Entrants& riders) const
{
    const RoundPlan plan = planOf(state, riders);
    const std::vector<Seed> seeds = seedsOf(state, riders);
    const size_t mostLines = isKeirin() && plan.code.number == 1 ? seeds.size() : SIZE_MAX;
    Round round{plan, muntaPanellDuels(plan, seeds), muntaSeries(plan.heats, seeds, mostLines)};

    const Round before = isForAll(state) ? files_.llegeixRonda(round).value_or(Round()) : Round();
    keepPlaces(round, before, seeds);
    // A qualifying that is laid out again, as after a late entry, keeps the times that were taken.
    if (isQualifying(state)) {
        Times taken = before.times();
        taken.merge(timesOf(riders));
        round.setTimes(taken);
    }
    return round;
}

Round Draw::takenUp(const EstatTorneig& state, const Entrants& riders) const
{
    Round round = lineUp(state, riders);
    if (auto stored = files_.llegeixRonda(round); stored && stands(*stored, round, state)) {
        addNames(*stored);
        round = std::move(*stored);
    }
    if (isClosedQualifying(state)) // times may have been corrected at the results since
        round.setTimes(timesOf(riders));
    return round;
}

/// Whether the pairings and results of a round's file still hold.
bool Draw::stands(const Round& stored, const Round& laidOut, const EstatTorneig& state) const
{
    const bool qualifies = isQualifying(state);
    // What has been ridden is not paired anew because a time was corrected, or somebody entered or withdrawn meanwhile.
    if (!qualifies && stored.hasResults())
        return true;
    // Closing these rounds changes the order by which they were seeded.
    if (isKeirin() || qualifies || state.format().isDirectFinal())
        return sorted(stored.bibs()) == sorted(laidOut.bibs());
    return stored.bibs() == laidOut.bibs();
}

void Draw::addNames(Round& round) const
{
    const Entrants riders = racedata::readEntrants(race_->database(), event_);
    const auto name = [&](Seed& seed) {
        for (const Entrant& rider : riders)
            if (seed.dorsal && rider.dorsal == seed.dorsal)
                seed.name = common::fullName(rider);
    };
    for (Match& match : round.matches)
        std::for_each(match.riders.begin(), match.riders.end(), name);
    for (HeatLine& line : round.lines)
        name(line.rider);
}

bool Draw::goesToOthers(const Round& ridden, const EstatTorneig& state) const
{
    Entrants riders, out;
    for (const Entrant& rider : racedata::readEntrants(race_->database(), event_))
        (rider.hasResult() || std::ranges::count(ridden.bibs(), rider.dorsal) ? riders : out).push_back(rider);
    const auto marksOfRider
        = [&](const Entrant& rider) { return marksBefore(state.codiRonda.number, rider.VictoriesVelo); };
    std::ranges::stable_sort(out, std::greater(), marksOfRider);

    const auto marksOfRiders = [&](const Round& round) {
        QStringList marks;
        for (const int dorsal : round.bibs()) {
            const auto rider = std::ranges::find(riders, dorsal, &Entrant::dorsal);
            marks.append(marksOfRider(rider == riders.end() ? Entrant() : *rider));
        }
        return marks;
    };
    // Nobody knows who of those that are out was spared these heats and left later: then the others have moved up.
    for (auto next = out.begin(); marksOfRiders(ridden) != marksOfRiders(lineUp(state, riders)); ++next) {
        if (next == out.end())
            return true;
        riders.push_back(*next);
    }
    return false;
}

}
