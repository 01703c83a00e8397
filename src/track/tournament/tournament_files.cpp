#include "track/tournament/tournament_files.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"
#include "racedata/track/entrant.h"
#include "racedata/track/round_files.h"

namespace track {

using Name = racedata::Discipline::Name;
using platform::numberLine;
using platform::numberOrNothing;

namespace {

using racedata::linesOfHeatRider, racedata::linesOfPursuer, racedata::linesOfState;

int numberAt(const QStringList& lines, qsizetype index)
{
    return platform::parseWhole(lines.value(index)).value_or(0);
}

QString codeText(const EstatTorneig& state, int lowered = 0)
{
    return state.codiRonda.number ? RoundCode{state.codiRonda.number - lowered, state.codiRonda.kind}.text()
                                  : QString();
}

QStringList keirinLines(const EstatTorneig& state)
{
    return {numberLine(state.formatTorneig), codeText(state), state.composicioSeries, numberLine(state.rondaFinal),
        numberLine(int(state.estatSeries)), numberLine(int(state.faseKeirin))};
}

EstatTorneig keirinState(const QStringList& lines)
{
    return {numberAt(lines, 0), RoundCode::parse(lines.value(1).trimmed()), lines.value(2).trimmed(),
        numberAt(lines, 3) == 1, EstatTorneig::Series(numberAt(lines, 4) % 3), KeirinPhase(numberAt(lines, 5) % 4)};
}

/// "140": a digit for each race, 1, 3 and 5 for rider A, 2, 4 and 6 for rider B.
QString ticksOf(const Match& match)
{
    QString ticks;
    for (size_t race = 0; race < match.races.size(); ++race)
        ticks += QString::number(match.races[race] ? 2 * race + 1 + *match.races[race] : 0);
    return ticks;
}

void takeTicks(Match& match, const QString& ticks)
{
    for (size_t race = 0; race < match.races.size(); ++race)
        for (const Side side : {0u, 1u})
            if (ticks.mid(qsizetype(race), 1) == QString::number(2 * race + 1 + side))
                match.tick(race, side);
}

QStringList pursuitLines(const Match& match)
{
    QStringList lines;
    for (const Side side : {0u, 1u})
        lines << numberOrNothing(match.riders[side].dorsal) << match.riders[side].name
              << (match.times[side] ? match.times[side]->textWithThousandths() : racedata::noTrackTime)
              << numberLine(match.faster == side);
    return lines;
}

Match pursuitMatch(const QStringList& lines)
{
    Match match;
    std::optional<Side> ticked;
    for (const Side side : {0u, 1u}) {
        const QStringList own = lines.mid(qsizetype(side) * linesOfPursuer);
        match.riders[side].dorsal = numberAt(own, 0);
        match.setTime(side, common::RaceTime::parse(own.value(2).trimmed()));
        if (numberAt(own, 3) == 1)
            ticked = side;
    }
    if (ticked)
        match.faster = ticked;
    return match;
}

}

TournamentFiles::TournamentFiles(QString folder, QString event)
    : folder_(std::move(folder))
    , event_(std::move(event))
    , discipline_(racedata::disciplineOf(event_).name)
{
}

QString TournamentFiles::statePath() const
{
    return platform::joined(folder_, racedata::tournamentStateOf(event_));
}

QString TournamentFiles::pathOf(RoundCode code) const
{
    return platform::joined(folder_, stem() + code.text() + ".txt");
}

QString TournamentFiles::bibsPathOf(RoundCode code) const
{
    return platform::joined(folder_, stem() + code.text() + racedata::bibsOfMatches + ".txt");
}

EstatTorneig TournamentFiles::readState() const
{
    const QStringList lines = platform::linesIn(statePath());
    if (discipline_ == Name::keirin)
        return keirinState(lines);
    const int format = numberAt(lines, 0);
    if (format < 1 || format > int(formats().size()))
        return {};
    // The file names the round before the one in work.
    RoundCode code = RoundCode::parse(lines.value(1).trimmed());
    code.number = std::clamp(code.number + 1, 1, int(formats()[size_t(format - 1)].rounds.size()));
    return {
        format, code, lines.value(4).trimmed(), numberAt(lines, 2) == 1, EstatTorneig::Series(numberAt(lines, 3) % 3)};
}

void TournamentFiles::writeState(const EstatTorneig& state) const
{
    platform::writeLines(statePath(),
        discipline_ == Name::keirin
            ? keirinLines(state)
            : QStringList{numberLine(state.formatTorneig), codeText(state, 1), numberLine(state.rondaFinal),
                numberLine(int(state.estatSeries)), state.composicioSeries});
}

bool TournamentFiles::isGoingOn() const
{
    const EstatTorneig state = readState();
    if (discipline_ == Name::pursuit && state.formatTorneig == qualifyingFormat)
        return matchesOf(formats()[finalsFormat - 1], 1).hasResults();
    return state.formatTorneig != 0 && !state.rondaFinal;
}

QByteArray TournamentFiles::contents(RoundCode code) const
{
    QByteArray all;
    for (const QString& path : {statePath(), pathOf(code), bibsPathOf(code)})
        all += platform::readBytes(path).value_or(QByteArray()) + '\0';
    return all;
}

void TournamentFiles::gravaRonda(const Round& round, const EstatTorneig& state) const
{
    const RoundCode code = round.plan.code;
    QStringList lines;
    if (round.plan.matches == 0) {
        lines = keirinLines(state);
        for (const HeatLine& line : round.lines)
            lines << numberOrNothing(line.rider.dorsal) << line.rider.name << numberOrNothing(line.finisher);
    } else if (discipline_ == Name::pursuit) {
        for (const Match& match : round.matches)
            lines << pursuitLines(match);
    } else {
        const QStringList bibs = platform::textsOf(round.bibs());
        if (platform::readLines(bibsPathOf(code)) != bibs) {
            drop(code);
            platform::writeLines(bibsPathOf(code), bibs);
        }
        for (const Match& match : round.matches)
            lines << ticksOf(match);
    }
    platform::writeLines(pathOf(code), lines);
}

std::optional<Round> TournamentFiles::llegeixRonda(const Round& laidOut) const
{
    const auto lines = platform::readLines(pathOf(laidOut.plan.code));
    if (!lines || lines->isEmpty())
        return {};
    Round round{laidOut.plan};
    if (round.plan.matches == 0) {
        const auto most = size_t(round.plan.heats.count * round.plan.heats.size);
        for (qsizetype at = linesOfState; at < lines->size() && round.lines.size() < most; at += linesOfHeatRider)
            round.lines.push_back({{numberAt(*lines, at), {}}, numberAt(*lines, at + 2)});
        // The file of a short last heat may end before its empty lines.
        round.lines.resize(std::max(round.lines.size(), laidOut.lines.size()));
    } else if (discipline_ == Name::pursuit) {
        for (qsizetype at = 0; at < lines->size(); at += 2 * linesOfPursuer)
            round.matches.push_back(pursuitMatch(lines->mid(at, 2 * linesOfPursuer)));
    } else {
        round.matches = laidOut.matches;
        const auto bibs = platform::readLines(bibsPathOf(round.plan.code));
        for (qsizetype row = 0; Match & match : round.matches) {
            if (bibs)
                match.riders = {Seed{numberAt(*bibs, 2 * row), {}}, Seed{numberAt(*bibs, 2 * row + 1), {}}};
            takeTicks(match, lines->value(row++).trimmed());
        }
    }
    return round;
}

Round TournamentFiles::matchesOf(const Format& format, int round) const
{
    const RoundPlan plan = format.round(round);
    return llegeixRonda({plan, muntaPanellDuels(plan, {})}).value_or(Round());
}

std::optional<EstatTorneig> TournamentFiles::stateOfHeats(RoundCode code) const
{
    const auto lines = platform::readLines(pathOf(code));
    return lines && lines->size() >= linesOfState ? std::optional(keirinState(*lines)) : std::nullopt;
}

QStringList TournamentFiles::roundFiles() const
{
    return racedata::filesOfRounds(folder_, event_);
}

void TournamentFiles::dropFrom(int round) const
{
    for (const QString& name : roundFiles())
        if (platform::leadingNumber(name.mid(stem().size())) >= round)
            platform::removeFile(platform::joined(folder_, name));
}

void TournamentFiles::drop(RoundCode code) const
{
    for (const QString& path : {pathOf(code), bibsPathOf(code)})
        if (platform::exists(path))
            platform::removeFile(path);
}

}
