#include "setup/race/time_limit.h"

#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"
#include "racedata/conditions.h"
#include "racedata/ranking/ranking.h"
#include "racedata/status.h"
#include "setup/kind_rules.h"

#include <algorithm>

namespace setup {

namespace {

constexpr auto fileName = "ForaControl.dat";

/// Stands below the limits where nobody has typed that of the event.
const QString usualWord = "usual";

/// None where the first one is missing. That of the event is blank as long as it is the usual one.
std::vector<std::optional<double>> storedIn(const QString& path)
{
    const QStringList lines = platform::linesIn(path);
    std::vector<std::optional<double>> percents;
    for (const QString& line : lines)
        percents.push_back(platform::parseDecimal(line));
    if (platform::isCutShort(path) || percents.empty() || !percents.front())
        return {};
    if (lines.last() == usualWord) {
        percents.pop_back();
        percents.front().reset();
    }
    return percents;
}

}

std::optional<double> foraControlUsual(const common::RaceKind& kind)
{
    if (rules::withoutTimeLimit.holdsFor(kind))
        return {};
    return rules::longTimeLimitProposed.holdsFor(kind) ? 33 : 10;
}

TimeLimits TimeLimits::of(const common::Race& event)
{
    TimeLimits limits;
    // Where riders carry their team's bib only the teams are listed, and a team is never too late.
    const bool areOnlyTeamsListed = common::rules::isTeamTimeTrial.holdsFor(event.kind()) && event.record().isOneDay()
        && event.record().dorsalsRepetits == 1;
    const auto usual = areOnlyTeamsListed ? std::nullopt : foraControlUsual(event.kind());
    if (usual)
        limits.percents_ = storedIn(event.file(fileName));
    if (limits.percents_.empty())
        limits.percents_.resize(1);
    limits.isUsual_ = !limits.percents_.front();
    if (limits.isUsual_)
        limits.percents_.front() = usual;
    // Against the clock hardly anybody is as fast as the winner: whoever types 0 wants no limit.
    if (common::rules::startsApart.holdsFor(event.kind()))
        std::ranges::replace(limits.percents_, std::optional(0.0), std::optional(racedata::noTimeLimit));
    return limits;
}

std::optional<double> TimeLimits::ofRace(int number) const
{
    const bool hasItsOwn = size_t(number) < percents_.size() && percents_[size_t(number)];
    return percents_[hasItsOwn ? size_t(number) : 0];
}

bool TimeLimits::haveDifferentOnes() const
{
    return std::ranges::any_of(percents_, [&](const auto& percent) { return percent && percent != percents_.front(); });
}

void TimeLimits::set(int number, double percent)
{
    percents_.resize(number == 0 ? 1 : std::max(percents_.size(), size_t(number) + 1));
    percents_[size_t(number)] = percent;
    isUsual_ &= number != 0;
}

void TimeLimits::setForOthers(std::optional<double> typed, const common::RaceKind& kind)
{
    isUsual_ = !typed;
    percents_.front() = typed ? typed : foraControlUsual(kind);
}

void TimeLimits::store(const common::Race& event) const
{
    QStringList lines;
    for (const auto& percent : percents_)
        lines.append(percent ? platform::decimalText(*percent) : QString());
    if (isUsual_)
        lines.append(usualWord);
    platform::writeLines(event.file(fileName), lines);
}

std::optional<double> llegeixForaControl(const common::Race& race)
{
    return TimeLimits::of(race).ofRace(0);
}

std::optional<double> waitingForaControl(const common::Race& race)
{
    const auto percents = storedIn(race.file(fileName));
    return percents.empty() ? std::nullopt : percents.front();
}

QString damagedTimeLimit(const common::Race& race)
{
    const QString path = race.file(fileName);
    return platform::exists(path) && storedIn(path).empty() ? path : QString();
}

void desaForaControl(const common::Race& race, std::optional<double> percent)
{
    TimeLimits limits = TimeLimits::of(race);
    limits.setForOthers(percent, race.kind());
    if (percent || limits.haveDifferentOnes())
        limits.store(race);
    else
        platform::removeFile(race.file(fileName));
}

void endForaControl(common::Race& race)
{
    const racedata::Condition late{"retirat=?", {racedata::letterOf(racedata::Status::outsideLimit)}};
    if (foraControlUsual(race.kind()) || racedata::countRows(race.database(), tables::riders, late) == 0)
        return;
    race.store(common::Change::finishes, [&](platform::Transaction& transaction) {
        racedata::posaCamp(transaction, tables::riders, "retirat", QString(), late);
    });
}

}
