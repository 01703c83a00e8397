#include "tools/stopwatch/stopwatch.h"

#include "common/race/start_file.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/texts.h"
#include "tools/fixed_columns.h"

#include <algorithm>
#include <utility>

namespace tools {

using common::RaceTime;

namespace {

constexpr auto stateFile = "RAVOD.dat";
constexpr auto spareDrive = "D:\\";
constexpr qsizetype lengthOfStartTime = 7;

bool lacksTime(const RecordedTime& record)
{
    return record.time.isEmpty();
}

}

Stopwatch::Stopwatch(QString folder, const QDateTime& now)
    : folder_(std::move(folder))
{
    const QString path = platform::joined(folder_, stateFile);
    QStringList lines;
    try {
        lines = platform::readLines(path).value_or(lines);
    } catch (const platform::Failure&) {
        setAside_ = platform::joined(folder_, now.toString("'RAVOD 'yyyy-MM-dd HH.mm.ss'.dat'"));
        platform::move(path, setAside_);
    }
    state_ = StopwatchState::of(lines, now);
}

RaceTime Stopwatch::tempsRavod(const QDateTime& now) const
{
    return state_.desfase + RaceTime(isRunning() ? std::max<qint64>(0, state_.horaInici->msecsTo(now)) : 0);
}

RaceTime Stopwatch::gapToFirst(const QDateTime& now) const
{
    return state_.tempsPrimer ? std::max(RaceTime(), tempsRavod(now) - *state_.tempsPrimer) : RaceTime();
}

void Stopwatch::start(const QDateTime& now)
{
    if (isRunning())
        return;
    state_.horaInici = now;
    state_.horaStop.reset();
    state_.desfase = state_.desfase.cutTo(1000);
    desaEstat();
}

void Stopwatch::stop(const QDateTime& now)
{
    state_.desfase = tempsRavod(now);
    state_.horaInici.reset();
    state_.horaStop = now;
    desaEstat();
}

void Stopwatch::takeBackStop()
{
    state_.horaInici = std::exchange(state_.horaStop, {});
    desaEstat();
}

void Stopwatch::addMinutes(int minutes)
{
    state_.horaStop.reset();
    state_.desfase = std::max(RaceTime(), state_.desfase.cutTo(1000) + RaceTime::ofSeconds(60 * minutes));
    desaEstat();
}

void Stopwatch::setComputerAhead(std::chrono::milliseconds ahead)
{
    constexpr std::chrono::milliseconds notWorthStoring(100);
    if (std::chrono::abs(ahead - computerAhead_) < notWorthStoring)
        return;
    computerAhead_ = ahead;
    if (isRunning() || isInterrupted())
        desaEstat();
}

void Stopwatch::record(const QDateTime& now, int bib)
{
    if (!takesRecords())
        return;
    RecordedTime taken{state_.modeCaptura == CaptureMode::times ? 0 : bib};
    if (state_.modeCaptura != CaptureMode::bibs) {
        if (!state_.tempsPrimer)
            state_.tempsPrimer = tempsRavod(now);
        taken.time = timeText(tempsRavod(now), state_.formatTemps);
        taken.gap = gapText(gapToFirst(now), state_.formatTemps);
    }
    state_.recorded.push_back(taken);
    desaEstat();
}

void Stopwatch::changeBib(int row, int bib)
{
    if (row < 0 || row >= int(state_.recorded.size()))
        return;
    state_.recorded[size_t(row)].bib = bib;
    desaEstat();
}

bool Stopwatch::hasSomethingToLose() const
{
    return !state_.recorded.empty() || state_.desfase.seconds() > 0;
}

void Stopwatch::clear()
{
    state_.horaInici.reset();
    state_.horaStop.reset();
    state_.desfase = {};
    state_.tempsPrimer.reset();
    state_.recorded.clear();
    desaEstat();
}

void Stopwatch::setFormat(TimeFormat format)
{
    state_.formatTemps = format;
    clear();
}

void Stopwatch::setMode(CaptureMode mode)
{
    state_.modeCaptura = mode;
    if (mode != CaptureMode::bibs)
        std::erase_if(state_.recorded, lacksTime);
    desaEstat();
}

bool Stopwatch::hasBibsWithoutTime() const
{
    return std::ranges::any_of(state_.recorded, lacksTime);
}

void Stopwatch::carregar(const QString& cami)
{
    const auto riders = common::readStartOrder(cami);
    if (!riders)
        throw platform::Failure(text::documentMissing.with(cami));
    // Any file is read as a start file, and a line end in it must not reach the state file.
    for (int number = 0; const auto& rider : *riders)
        state_.startOrder.append(inColumn(++number) + u'-' + inColumn(rider.dorsal) + " - "
            + inColumn(rider.tempsSortida.simplified(), lengthOfStartTime));
    desaEstat();
}

void Stopwatch::forgetStartOrder()
{
    state_.startOrder.clear();
    desaEstat();
}

int Stopwatch::bibOfStarter(int row) const
{
    return state_.startOrder.value(row).mid(5, 4).trimmed().toInt();
}

int Stopwatch::secondsToStart(int row, const QDateTime& now) const
{
    const auto start = RaceTime::parse(state_.startOrder.value(row).right(lengthOfStartTime));
    if (!start || !isRunning())
        return 0;
    const RaceTime toGo = *start - tempsRavod(now);
    return toGo > RaceTime() && toGo.seconds() < 60 ? int(toGo.seconds()) + 1 : 0;
}

void Stopwatch::desaEstat()
{
    isStored_ = false;
    StopwatchState stored = state_;
    for (auto* moment : {&stored.horaInici, &stored.horaStop})
        if (*moment)
            *moment = (*moment)->addMSecs(computerAhead_.count()).toLocalTime();
    try {
        platform::makeFolder(folder_);
        platform::writeLines(platform::joined(folder_, stateFile), stored.lines());
    } catch (const platform::Failure&) {
        // Nobody takes this copy up again, but the times can be read in it.
        if (platform::isFolder(spareDrive))
            platform::writeLines(platform::joined(spareDrive, stateFile), stored.lines());
        throw;
    }
    isStored_ = true;
}

}
