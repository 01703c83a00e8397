#include "track/tournament/tournament.h"

#include "common/values/names.h"
#include "platform/failure.h"
#include "racedata/track/event_ranking.h"
#include "track/texts.h"

namespace track {

using racedata::Criterion;
using racedata::Entrant;
using racedata::Status;
using Kind = RoundCode::Kind;
using Series = EstatTorneig::Series;

namespace {

const QString noMarks = QStringLiteral("00");
constexpr RoundCode firstKeirinRound{1, Kind::keirin};
constexpr RoundCode pursuitFinals{1, Kind::finals}; ///< numbered as the qualifying

const Format& formatOf(const EstatTorneig& state)
{
    return formats().at(size_t(state.formatTorneig - 1));
}

bool isSpecialSeries(const EstatTorneig& state)
{
    return state.formatTorneig == federationFormat && state.codiRonda.number == 1 && !state.composicioSeries.isEmpty()
        && state.composicioSeries != formatOf(state).round(1).composicioSeries;
}

using Times = std::map<int, std::optional<common::RaceTime>>; ///< by bib

Times timesOf(const Entrants& riders)
{
    Times times;
    for (const Entrant& rider : riders)
        times[rider.dorsal] = rider.time();
    return times;
}

Times timesOf(const Round& round)
{
    Times times;
    for (const Match& match : round.matches)
        for (const Side side : {0u, 1u})
            if (match.riders[side].dorsal)
                times[match.riders[side].dorsal] = match.times[side];
    return times;
}

void setTimes(Round& round, Times times)
{
    for (Match& match : round.matches)
        for (const Side side : {0u, 1u})
            if (match.riders[side].dorsal)
                match.setTime(side, times[match.riders[side].dorsal]);
}

void setQualifyingTime(Entrant& rider, std::optional<common::RaceTime> time)
{
    rider.temps = time ? time->textWithThousandths() : racedata::noTrackTime;
    rider.retirat = time ? Status::arrived : Status::withdrawn;
    rider.VictoriesVelo = noMarks;
}

/// Whether somebody of them has another bib there now.
bool areOutOfDate(const Entrants& riders, const Entrants& stored)
{
    std::map<int, int> bibs;
    for (const Entrant& entrant : stored)
        bibs[entrant.id] = entrant.dorsal;
    return std::ranges::any_of(riders, [&](const Entrant& rider) {
        const auto bib = bibs.find(rider.id);
        return bib != bibs.end() && bib->second != rider.dorsal;
    });
}

std::vector<int> sorted(std::vector<int> bibs)
{
    std::sort(bibs.begin(), bibs.end());
    return bibs;
}

/// A keirin has results once its final is closed. From then on nobody else has a place.
void leavePlacesToResults(std::vector<Entrant*>& riders, const racedata::Discipline& ranking)
{
    const auto others = std::ranges::stable_partition(riders, &Entrant::hasResult);
    if (others.size() == riders.size())
        return;
    racedata::ordenaProva({riders.begin(), others.begin()}, ranking, {});
    for (Entrant* rider : others) {
        rider->clasificacio = 0;
        rider->exequo.clear();
    }
}

/// The start sheet has been handed out: whoever was entered since rides in a free place. When somebody has left, all
/// are paired anew.
void keepPairs(Round& round, const Round& before, std::vector<Seed> riders)
{
    const std::vector<int> bibs = before.bibs();
    std::vector<Match> matches(round.matches.size());
    if (!before.hasRiders() || bibs.size() > 2 * matches.size())
        return;
    for (size_t place = 0; place < bibs.size(); ++place) {
        const auto rider = std::ranges::find(riders, bibs[place], &Seed::dorsal);
        if (bibs[place] && rider == riders.end())
            return;
        if (bibs[place]) {
            matches[place / 2].riders[place % 2] = *rider;
            riders.erase(rider);
        }
    }
    for (auto late = riders.begin(); Match & match : matches)
        for (Seed& place : match.riders)
            if (place.dorsal == 0 && late != riders.end())
                place = *late++;
    round.matches = std::move(matches);
}

/// Whoever of a match is named first.
bool haveSameMatches(const Round& one, const Round& other)
{
    const auto pair = [](const Match& match) { return sorted({match.riders[0].dorsal, match.riders[1].dorsal}); };
    return std::ranges::equal(one.matches, other.matches, {}, pair, pair);
}

}

Tournament::Tournament(std::shared_ptr<common::Race> race, QString event)
    : race_(std::move(race))
    , event_(std::move(event))
    , discipline_(racedata::disciplineOf(event_).name)
    , files_(race_->folder(), event_)
{
    changeRiders([](Entrant&) {});
    if (const EstatTorneig saved = storedState(); saved.hasBegun())
        open(saved);
    noteStored();
}

/// A pursuit that is new begins with its qualifying.
EstatTorneig Tournament::storedState() const
{
    const EstatTorneig saved = files_.readState();
    return saved.hasBegun() || !isPursuit() ? saved : EstatTorneig{qualifyingFormat, {1}};
}

bool Tournament::isSpecial() const
{
    if (isKeirin() || state_.formatTorneig != federationFormat)
        return false;
    const auto first = state_.codiRonda.number == 1 ? state_ : files_.stateOfHeats({1, Kind::repechage});
    return first && isSpecialSeries(*first);
}

Tournament::Stage Tournament::stage() const
{
    if (isKeirin())
        return keirinIsOver_ ? Stage::over : round_.plan.heats.count == 0 ? Stage::composingHeats : Stage::riding;
    if (state_.formatTorneig == 0)
        return Stage::choosingFormat;
    if (state_.rondaFinal)
        return Stage::over;
    return isPursuit() && state_.estatSeries == Series::closed ? Stage::choosingPhases : Stage::riding;
}

// ---- Riders

Tournament::Riders Tournament::takingPart(Entrants& entrants) const
{
    Riders riders;
    for (Entrant& entrant : entrants)
        if (isKeirin() || isPursuit() || entrant.hasResult())
            riders.push_back(&entrant);
    return riders;
}

/// Changes each rider, ranks those who take part, and stores that. Who has withdrawn gets every round's mark too:
/// should he come back, an old win must not pass for one of the last round.
void Tournament::changeRiders(const std::function<void(Entrant&)>& change)
{
    racedata::Discipline ranking = racedata::disciplineOf(event_);
    ranking.ties = {Criterion::higherMarks};
    if (!isKeirin())
        ranking.ties.push_back(Criterion::lessTime);

    Entrants ranked;
    race_->store(common::Change::finishes | common::Change::places, [&](platform::Transaction& transaction) {
        racedata::changeEvent(transaction, event_, [&](Entrants& entrants) {
            std::for_each(entrants.begin(), entrants.end(), change);
            Riders riders = takingPart(entrants);
            racedata::ordenaProva(riders, ranking, {});
            if (isKeirin())
                leavePlacesToResults(riders, ranking);
            for (const Entrant* rider : riders)
                ranked.push_back(*rider);
        });
    });
    riders_ = std::move(ranked);
}

bool Tournament::follow()
{
    if (!isChangedElsewhere() && !areOutOfDate(riders_, racedata::readEntrants(race_->database(), event_)))
        return false;
    changeRiders([](Entrant&) {});
    const bool keirinIsOver = keirinIsOver_;
    const EstatTorneig saved = storedState();
    show(saved.hasBegun() ? takenUp(saved) : Opened());
    keirinIsOver_ = keirinIsOver && endsKeirin() && !isCorrected();
    return true;
}

void Tournament::refuseWhenChangedElsewhere() const
{
    if (isChangedElsewhere())
        throw platform::Failure(text::roundChangedElsewhere);
}

QString Tournament::remarkOnRiders() const
{
    if (riders_.empty())
        return isKeirin() || isPursuit() ? text::roundWithoutRiders : text::noFlyingTimes;
    for (const Entrant& rider : riders_)
        if (rider.dorsal == 0)
            return text::ridesWithoutBib.with(common::fullName(rider));
    const QStringList left = ridersWithoutHeat();
    return left.isEmpty() ? QString() : text::ridersWithoutHeat.with(left.join(", "), text::keirinCompose);
}

/// Everybody rides the first round of a keirin.
QStringList Tournament::ridersWithoutHeat() const
{
    QStringList left;
    if (isKeirin() && round_.plan.code.number == 1 && round_.hasRiders())
        for (const Entrant& rider : riders_)
            if (rider.retirat != Status::withdrawn && std::ranges::count(round_.bibs(), rider.dorsal) == 0)
                left.append(QString::number(rider.dorsal));
    return left;
}

std::vector<int> Tournament::withoutPlace() const
{
    std::vector<int> bibs;
    for (const Entrant& rider : riders_)
        if (keirinIsOver_ && rider.retirat == Status::notArrived && !hasSuccess(rider.VictoriesVelo))
            bibs.push_back(rider.dorsal);
    return bibs;
}

std::optional<Round> Tournament::storedRound(const Round& laidOut) const
{
    auto stored = files_.llegeixRonda(laidOut);
    if (stored) // the file of a short last heat may end before its empty lines
        stored->lines.resize(std::max(stored->lines.size(), laidOut.lines.size()));
    return stored;
}

Round Tournament::storedRound(const Format& format, int number) const
{
    const RoundPlan plan = format.round(number);
    return storedRound(Round{plan, muntaPanellDuels(plan, {})}).value_or(Round());
}

/// The ranking as it was before this round. Behind the qualifying of a pursuit ride only those who have a time, and its
/// finals follow the times of the matches before them.
std::vector<Seed> Tournament::seedsOf(const EstatTorneig& state, Entrants before) const
{
    const bool isLaterRound = !isKeirin() && state.codiRonda.number > 1;
    const Round first = isLaterRound ? storedRound(formatOf(state), 1) : Round();
    Times ridden = timesOf(first);
    Riders order;
    for (Entrant& rider : before) {
        if (!mayRide(rider) && !isQualifying(state))
            continue;
        if (isKeirin() || !formatOf(state).isDirectFinal())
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

// ---- Opening a round

RoundPlan Tournament::planOf(const EstatTorneig& state) const
{
    const Heats composed = Heats::parse(state.composicioSeries);
    if (isKeirin())
        return keirinPlan(state.codiRonda.number, state.faseKeirin, composed.size ? composed : Heats());
    if (isQualifying(state))
        return qualifyingPlan(int(riders_.size()));
    if (isSpecialSeries(state))
        return specialPlan(composed.first, composed.size);
    RoundPlan plan = formatOf(state).round(state.codiRonda.number);
    // A special series stands for the heat of the ninth to twelfth too.
    if (state.formatTorneig == federationFormat && state.codiRonda.number == 2)
        if (const auto first = files_.stateOfHeats({1, Kind::repechage}); first && isSpecialSeries(*first))
            plan.heats = {};
    return plan;
}

Round Tournament::lineUp(const EstatTorneig& state, const Entrants& riders) const
{
    const RoundPlan plan = planOf(state);
    const std::vector<Seed> seeds = seedsOf(state, riders);
    const size_t mostLines = isKeirin() && plan.code.number == 1 ? seeds.size() : SIZE_MAX;
    Round round{plan, muntaPanellDuels(plan, seeds), muntaSeries(plan.heats, seeds, mostLines)};

    // A qualifying that is laid out again, as after a late entry, keeps the times that were taken.
    if (isQualifying(state)) {
        const Round before = files_.llegeixRonda(round).value_or(Round());
        keepPairs(round, before, seeds);
        Times taken = timesOf(riders_);
        for (const Match& match : before.matches)
            for (const Side side : {0u, 1u})
                taken[match.riders[side].dorsal] = match.times[side];
        setTimes(round, std::move(taken));
    }
    return round;
}

void Tournament::addNames(Round& round) const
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

/// Whether the pairings and results of a round's file still hold.
bool Tournament::stands(const Round& stored, const Round& laidOut, const EstatTorneig& state) const
{
    const bool qualifies = isQualifying(state);
    // What has been ridden is not paired anew because a time was corrected, or somebody entered or withdrawn meanwhile.
    if (!qualifies && stored.hasResults())
        return true;
    // Closing these rounds changes the order by which they were seeded.
    if (isKeirin() || qualifies || formatOf(state).isDirectFinal())
        return sorted(stored.bibs()) == sorted(laidOut.bibs());
    return stored.bibs() == laidOut.bibs();
}

bool Tournament::hasLaterRounds() const
{
    if (isKeirin() || isPursuit())
        return false;
    const Format& format = formatOf(state_);
    for (int number = state_.codiRonda.number + 1; number <= int(format.rounds.size()); ++number)
        if (storedRound(format, number).hasResults())
            return true;
    return false;
}

/// Whether a round that has been ridden goes to others now, as the one before it has ended otherwise.
bool Tournament::goesToOthers(const Round& ridden, const EstatTorneig& state) const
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

Tournament::Opened Tournament::takenUp(EstatTorneig state) const
{
    Round round = lineUp(state, riders_);
    state.codiRonda = round.plan.code;
    state.composicioSeries = round.plan.composicioSeries;
    if (auto stored = storedRound(round); stored && stands(*stored, round, state)) {
        addNames(*stored);
        round = std::move(*stored);
    }
    if (isClosedQualifying(state)) // times may have been corrected at the results since
        setTimes(round, timesOf(riders_));
    return {std::move(state), std::move(round)};
}

void Tournament::show(Opened opened)
{
    state_ = std::move(opened.state);
    round_ = std::move(opened.round);
    keirinIsOver_ = false;
    noteStored();
}

void Tournament::open(const EstatTorneig& state)
{
    Opened opened = takenUp(state);
    files_.writeState(opened.state);
    if (isClosedQualifying(opened.state))
        files_.gravaRonda(opened.round, opened.state);
    show(std::move(opened));
}

/// Opens a first round, which looks at no marks, and then takes them away, unless the rounds behind it are kept: these
/// count until one before them ends otherwise. A keirin's final goes with them: all are level then, and each would
/// score as the winner.
void Tournament::begin(const EstatTorneig& state)
{
    open(state);
    if (isKeirin() || !(formatOf(state).isDirectFinal() || hasLaterRounds()))
        changeRiders([&](Entrant& rider) {
            if (isKeirin() && rider.hasResult() && !rider.VictoriesVelo.isEmpty())
                rider.retirat = Status::notArrived;
            rider.VictoriesVelo = isKeirin() ? QString() : noMarks;
        });
}

// ---- How it goes on

bool Tournament::offers(int format) const
{
    const auto riders = std::ranges::count_if(riders_, [this](const Entrant& rider) { return mayRide(rider); });
    return (isPursuit() && format == qualifyingFormat) || riders >= formats().at(size_t(format - 1)).riders;
}

bool Tournament::goesOnFromQualifying() const
{
    return isClosedQualifying(state_) && !storedRound(formats()[finalsFormat - 1], 1).hasResults();
}

bool Tournament::keepsRounds(int format) const
{
    const bool isAnother = state_.formatTorneig != 0 && (state_.formatTorneig != format || isSpecial());
    return conservaSeries_ && !isAnother;
}

void Tournament::chooseFormat(int format)
{
    refuseWhenChangedElsewhere();
    if (!offers(format))
        throw platform::Failure(text::tooFewForFormat.with(formats()[size_t(format - 1)].riders));
    if (!keepsRounds(format))
        files_.dropFrom(1);
    conservaSeries_ = false;
    begin({format, {1}});
}

void Tournament::startSpecialSeries(int first, int riders)
{
    refuseWhenChangedElsewhere();
    if (first > int(riders_.size()))
        throw platform::Failure(text::nobodyFromPosition.with(first));
    files_.dropFrom(1);
    conservaSeries_ = false;
    begin({federationFormat, {1}, specialPlan(first, riders).composicioSeries});
}

bool Tournament::canCompose() const
{
    return isKeirin() && !keirinIsOver_ && (!round_.hasResults() || state_.codiRonda.number == firstKeirinRound.number);
}

void Tournament::muntaRondaKeirin(KeirinPhase phase, const Heats& heats)
{
    refuseWhenChangedElsewhere();
    if (heats.first > int(riders_.size()))
        throw platform::Failure(text::nobodyFromPosition.with(heats.first));
    const int number = std::max(1, state_.codiRonda.number);
    const bool isFinal = phase == KeirinPhase::final;
    files_.dropFrom(number);
    const EstatTorneig composed{number == 1 && isFinal ? finalsFormat : federationFormat, {number}, heats.text(),
        isFinal, Series::running, phase};
    number == 1 ? begin(composed) : open(composed);
    storeResults(round_);
}

bool Tournament::goToFinals()
{
    refuseWhenChangedElsewhere();
    EstatTorneig finals{finalsFormat, {1}};
    if (isQualifying())
        changeRiders([](Entrant& rider) { rider.VictoriesVelo = noMarks; });
    else
        finals = {state_.formatTorneig, {int(formatOf(state_).rounds.size())}};
    const Round drawn = lineUp(finals, riders_);
    const Round ridden = storedRound(drawn).value_or(Round());
    if (!ridden.hasResults())
        files_.drop(drawn.plan.code);
    else if (!haveSameMatches(ridden, drawn))
        return false;
    conservaSeries_ = false;
    open(finals);
    return true;
}

void Tournament::dropLaterRounds()
{
    refuseWhenChangedElsewhere();
    if (isQualifying())
        files_.drop(pursuitFinals);
    else
        files_.dropFrom(state_.codiRonda.number + 1);
}

bool Tournament::isBehindQualifying() const
{
    return isPursuit() && state_.formatTorneig != 0 && formatOf(state_).isDirectFinal();
}

bool Tournament::canRestart() const
{
    return isKeirin() ? files_.stateOfHeats(firstKeirinRound).has_value() : state_.formatTorneig != 0;
}

void Tournament::restart()
{
    refuseWhenChangedElsewhere();
    if (isKeirin()) {
        auto first = files_.stateOfHeats(firstKeirinRound);
        if (!first)
            throw platform::Failure(text::noFirstKeirinRound);
        first->estatSeries = Series::running;
        begin(*first);
        files_.dropFrom(2);
    } else if (isBehindQualifying()) {
        begin({qualifyingFormat, {1}, {}, false, Series::closed});
    } else if (const auto special = files_.stateOfHeats({1, Kind::repechage}); special && isSpecial()) {
        begin({federationFormat, {1}, special->composicioSeries});
    } else {
        begin({state_.formatTorneig, {1}, state_.codiRonda.number == 1 ? state_.composicioSeries : QString()});
    }
    conservaSeries_ = false;
}

// ---- Results

void Tournament::storeResults(Round round)
{
    if (stage() == Stage::choosingPhases && isQualifying()) {
        // The others may have been corrected at the results since.
        Times before = timesOf(round_);
        Times after = timesOf(round);
        changeRiders([&](Entrant& rider) {
            if (after[rider.dorsal] != before[rider.dorsal])
                setQualifyingTime(rider, after[rider.dorsal]);
        });
    } else if (stage() == Stage::choosingPhases) { // must be closed again
        EstatTorneig reopened = state_;
        reopened.estatSeries = Series::running;
        files_.writeState(reopened);
        state_ = reopened;
    }
    files_.gravaRonda(round, state_);
    round_ = std::move(round);
    noteStored();
}

void Tournament::changeMatch(size_t row, const std::function<void(Match&)>& change)
{
    refuseWhenChangedElsewhere();
    Round round = round_;
    change(round.matches.at(row));
    storeResults(std::move(round));
}

void Tournament::enterFinisher(size_t line, int dorsal)
{
    refuseWhenChangedElsewhere();
    if (const QString fault = round_.faultOfFinisher(line, dorsal); !fault.isEmpty())
        throw platform::Failure(fault);
    Round round = round_;
    round.lines.at(line).finisher = dorsal;
    storeResults(std::move(round));
}

std::optional<Tournament::Undecided> Tournament::undecided() const
{
    for (size_t row = 0; row < round_.matches.size() && !isQualifying(); ++row)
        if (const Match& match = round_.matches[row]; match.riders[0].dorsal && !match.winner())
            return Undecided{
                row, text::matchUndecided.with(numberOfMatch(row), match.riders[0].dorsal, match.riders[1].dorsal)};

    for (int heat = 0; heat < round_.plan.heats.count; ++heat) {
        const auto [first, end] = round_.linesOf(heat);
        bool hasRiders = false;
        bool hasFinishers = false;
        for (size_t line = first; line < end; ++line) {
            const HeatLine& each = round_.lines[line];
            if (const QString fault = round_.faultOfFinisher(line, each.finisher); !fault.isEmpty())
                return Undecided{line, fault};
            hasRiders = hasRiders || each.rider.dorsal;
            hasFinishers = hasFinishers || each.finisher;
        }
        if (hasRiders && !hasFinishers)
            return Undecided{first, text::heatUndecided.with(heat + 1)};
    }
    return {};
}

/// What the round gives each bib. A keirin's final has nothing for those who have finished in no heat.
std::map<int, int> Tournament::marksOfRound(const Entrants& riders) const
{
    auto marks = marksOf(round_, seedsOf(state_, riders), endsKeirin());
    for (const Entrant& rider : riders)
        if (endsKeirin() && !round_.hasFinished(rider.dorsal)
            && !hasSuccess(marksBefore(state_.codiRonda.number, rider.VictoriesVelo)))
            marks.erase(rider.dorsal);
    return marks;
}

void Tournament::storeMarks()
{
    const int number = state_.codiRonda.number;
    const bool isRiddenFurther = hasLaterRounds();
    // Who is out now may have gone on from here to rounds that have been ridden.
    const Entrants riders = isRiddenFurther ? racedata::readEntrants(race_->database(), event_) : riders_;
    auto marks = marksOfRound(riders);
    const auto endsAsBefore = [&](const Entrant& rider) {
        return marksBefore(number + 1, rider.VictoriesVelo)
            == marksAfter(number, rider.VictoriesVelo, marks[rider.dorsal]);
    };
    if (isRiddenFurther && std::ranges::all_of(riders, endsAsBefore))
        return changeRiders([](Entrant&) {}); // the later marks stay
    changeRiders([&](Entrant& rider) {
        const bool hadPlace = hasMarkOf(number, rider.VictoriesVelo) && hasSuccess(rider.VictoriesVelo);
        rider.VictoriesVelo = marksAfter(number, rider.VictoriesVelo, marks[rider.dorsal]);
        const bool hasPlace = hasSuccess(rider.VictoriesVelo);
        // A final that is corrected brings nobody back who was taken out of the results meanwhile.
        if (endsKeirin() && hasPlace != hadPlace && rider.retirat != Status::withdrawn) {
            rider.retirat = hasPlace ? Status::arrived : Status::notArrived;
            rider.arribada = 0; // the draw must not part those who went out level
        }
        if (isPursuit() && rider.temps == racedata::noTrackTime)
            rider.retirat = Status::withdrawn;
    });
}

void Tournament::storeQualifyingTimes()
{
    Times times = timesOf(round_);
    changeRiders([&](Entrant& rider) { setQualifyingTime(rider, times[rider.dorsal]); });
}

bool Tournament::isCorrected() const
{
    if (isPursuit())
        return state_.estatSeries == Series::running;
    if (!endsKeirin())
        return false;
    const int number = state_.codiRonda.number;
    auto marks = marksOfRound(riders_);
    return std::ranges::any_of(riders_, [&](const Entrant& rider) {
        return hasMarkOf(number, rider.VictoriesVelo)
            && rider.VictoriesVelo != marksAfter(number, rider.VictoriesVelo, marks[rider.dorsal]);
    });
}

bool Tournament::closeRound()
{
    refuseWhenChangedElsewhere();
    if (const auto open = undecided())
        throw platform::Failure(open->problem);
    storeResults(round_);
    isQualifying() ? storeQualifyingTimes() : storeMarks();

    const int next = state_.codiRonda.number + 1;
    if (endsKeirin()) {
        keirinIsOver_ = true;
    } else if (isKeirin()) {
        open({federationFormat, {next}, {}, false, Series::closed});
    } else if (const bool wasFinal = state_.codiRonda.kind == Kind::finals; wasFinal || isPursuit()) {
        EstatTorneig closed = state_;
        closed.rondaFinal = wasFinal;
        closed.estatSeries = Series::closed;
        files_.writeState(closed);
        state_ = closed;
        noteStored();
    } else {
        const EstatTorneig following{state_.formatTorneig, {next}, {}, false, Series::closed};
        const auto ridden = storedRound(lineUp(following, riders_));
        if (ridden && ridden->hasResults() && goesToOthers(*ridden, following))
            return false;
        open(following);
    }
    return true;
}

}
