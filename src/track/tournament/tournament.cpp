#include "track/tournament/tournament.h"

#include "platform/failure.h"
#include "racedata/track/event_ranking.h"
#include "track/texts.h"
#include "track/tournament/ranked_riders.h"

namespace track {

using racedata::Status;
using Kind = RoundCode::Kind;
using Series = EstatTorneig::Series;

namespace {

const QString noMarks = QStringLiteral("00");
constexpr RoundCode firstKeirinRound{1, Kind::keirin};
constexpr RoundCode pursuitFinals{1, Kind::finals}; ///< numbered as the qualifying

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

/// Whoever of a match is named first.
bool haveSameMatches(const Round& one, const Round& other)
{
    const auto pair = [](const Match& match) {
        return std::pair<int, int>(std::minmax(match.riders[0].dorsal, match.riders[1].dorsal));
    };
    return std::ranges::equal(one.matches, other.matches, {}, pair, pair);
}

}

Tournament::Tournament(std::shared_ptr<common::Race> race, QString event)
    : race_(std::move(race))
    , event_(std::move(event))
    , files_(race_->folder(), event_)
    , draw_(race_, event_)
{
    riders_ = rankRiders(*race_, event_);
    if (const EstatTorneig saved = storedState(); saved.hasBegun())
        open(saved);
    noteStored();
}

/// A pursuit that is new begins with its qualifying.
EstatTorneig Tournament::storedState() const
{
    const EstatTorneig saved = files_.readState();
    return saved.hasBegun() || !isPursuit() ? saved : EstatTorneig{.formatTorneig = qualifyingFormat, .codiRonda = {1}};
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

bool Tournament::follow()
{
    if (!isChangedElsewhere() && !areOutOfDate(riders_, racedata::readEntrants(race_->database(), event_)))
        return false;
    riders_ = rankRiders(*race_, event_);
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

// ---- Opening a round

bool Tournament::hasLaterRounds() const
{
    if (isKeirin() || isPursuit())
        return false;
    const Format& format = state_.format();
    for (int number = state_.codiRonda.number + 1; number <= int(format.rounds.size()); ++number)
        if (files_.matchesOf(format, number).hasResults())
            return true;
    return false;
}

Tournament::Opened Tournament::takenUp(EstatTorneig state) const
{
    Round round = draw_.takenUp(state, riders_);
    state.codiRonda = round.plan.code;
    state.composicioSeries = round.plan.composicioSeries;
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
    if (draw_.isClosedQualifying(opened.state))
        files_.gravaRonda(opened.round, opened.state);
    show(std::move(opened));
}

/// Opens a first round, which looks at no marks, and then takes them away, unless the rounds behind it are kept: these
/// count until one before them ends otherwise. A keirin's final goes with them: all are level then, and each would
/// score as the winner.
void Tournament::begin(const EstatTorneig& state)
{
    open(state);
    if (isKeirin() || !(state.format().isDirectFinal() || hasLaterRounds()))
        riders_ = rankRiders(*race_, event_, [&](Entrant& rider) {
            if (isKeirin() && rider.hasResult() && !rider.VictoriesVelo.isEmpty())
                rider.retirat = Status::notArrived;
            rider.VictoriesVelo = isKeirin() ? QString() : noMarks;
        });
}

// ---- By a format

bool Tournament::offers(int format) const
{
    const auto riders = std::ranges::count_if(riders_, [this](const Entrant& rider) { return draw_.mayRide(rider); });
    return (isPursuit() && format == qualifyingFormat) || riders >= formats().at(size_t(format - 1)).riders;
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
    begin({.formatTorneig = format, .codiRonda = {1}});
}

void Tournament::startSpecialSeries(int first, int riders)
{
    refuseWhenChangedElsewhere();
    if (first > int(riders_.size()))
        throw platform::Failure(text::nobodyFromPosition.with(first));
    files_.dropFrom(1);
    conservaSeries_ = false;
    begin({.formatTorneig = federationFormat,
        .codiRonda = {1},
        .composicioSeries = specialPlan(first, riders).composicioSeries});
}

// ---- From the qualifying of a pursuit

bool Tournament::goesOnFromQualifying() const
{
    return draw_.isClosedQualifying(state_) && !files_.matchesOf(formats()[finalsFormat - 1], 1).hasResults();
}

bool Tournament::goToFinals()
{
    refuseWhenChangedElsewhere();
    EstatTorneig finals{.formatTorneig = finalsFormat, .codiRonda = {1}};
    if (isQualifying())
        riders_ = rankRiders(*race_, event_, [](Entrant& rider) { rider.VictoriesVelo = noMarks; });
    else
        finals = {.formatTorneig = state_.formatTorneig, .codiRonda = {int(state_.format().rounds.size())}};
    const Round drawn = draw_.lineUp(finals, riders_);
    const Round ridden = files_.llegeixRonda(drawn).value_or(Round());
    if (!ridden.hasResults())
        files_.drop(drawn.plan.code);
    else if (!haveSameMatches(ridden, drawn))
        return false;
    conservaSeries_ = false;
    open(finals);
    return true;
}

bool Tournament::isBehindQualifying() const
{
    return isPursuit() && state_.formatTorneig != 0 && state_.format().isDirectFinal();
}

// ---- By the rounds of a keirin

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
    const EstatTorneig composed{.formatTorneig = number == 1 && isFinal ? finalsFormat : federationFormat,
        .codiRonda = {number},
        .composicioSeries = heats.text(),
        .rondaFinal = isFinal,
        .estatSeries = Series::running,
        .faseKeirin = phase};
    number == 1 ? begin(composed) : open(composed);
    storeResults(round_);
}

// ---- Back to the first round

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
        begin({.formatTorneig = qualifyingFormat, .codiRonda = {1}, .estatSeries = Series::closed});
    } else {
        const auto special = draw_.specialSeries(state_);
        begin({.formatTorneig = state_.formatTorneig,
            .codiRonda = {1},
            .composicioSeries = special ? special->composicioSeries : QString()});
    }
    conservaSeries_ = false;
}

void Tournament::keepStartSheet()
{
    if (stage() != Stage::riding || !draw_.isForAll(state_))
        return;
    refuseWhenChangedElsewhere();
    storeResults(round_);
}

// ---- Results

void Tournament::storeResults(Round round)
{
    if (stage() == Stage::choosingPhases && isQualifying()) {
        // The others may have been corrected at the results since.
        Times before = round_.times();
        Times after = round.times();
        riders_ = rankRiders(*race_, event_, [&](Entrant& rider) {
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

std::optional<Tournament::Undecided> Tournament::withoutTime() const
{
    std::optional<size_t> first;
    QStringList bibs;
    for (size_t row = 0; row < round_.matches.size() && isQualifying(); ++row)
        for (const Side side : {0u, 1u})
            if (const Match& match = round_.matches[row]; match.riders[side].dorsal && !match.times[side]) {
                first = first.value_or(row);
                bibs.append(QString::number(match.riders[side].dorsal));
            }
    return first ? std::optional(Undecided{*first, text::withdrawsWithoutTime.with(bibs.join(", "))}) : std::nullopt;
}

/// What the round gives each bib. A keirin's final has nothing for those who have finished in no heat.
std::map<int, int> Tournament::marksOfRound(const Entrants& riders) const
{
    auto marks = marksOf(round_, draw_.seedsOf(state_, riders), endsKeirin());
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
    if (isRiddenFurther && std::ranges::all_of(riders, endsAsBefore)) { // the later marks stay
        riders_ = rankRiders(*race_, event_);
        return;
    }
    riders_ = rankRiders(*race_, event_, [&](Entrant& rider) {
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
    Times times = round_.times();
    riders_ = rankRiders(*race_, event_, [&](Entrant& rider) { setQualifyingTime(rider, times[rider.dorsal]); });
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
        open({.formatTorneig = federationFormat, .codiRonda = {next}, .estatSeries = Series::closed});
    } else if (const bool wasFinal = state_.codiRonda.kind == Kind::finals; wasFinal || isPursuit()) {
        EstatTorneig closed = state_;
        closed.rondaFinal = wasFinal;
        closed.estatSeries = Series::closed;
        files_.writeState(closed);
        state_ = closed;
        noteStored();
    } else {
        const EstatTorneig following{
            .formatTorneig = state_.formatTorneig, .codiRonda = {next}, .estatSeries = Series::closed};
        const auto ridden = files_.llegeixRonda(draw_.lineUp(following, riders_));
        if (ridden && ridden->hasResults() && draw_.goesToOthers(*ridden, following))
            return false;
        open(following);
    }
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

}
