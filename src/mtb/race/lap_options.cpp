#include "mtb/race/lap_options.h"

#include "mtb/kind_rules.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"

namespace mtb {

namespace {

const QString optionsFile = "sortidabtt.txt";
const QString shortestLapFile = "temps_Volta.txt";
const QString lostLapFile = "Clas voltes.txt";

using O = LapOptions;
const struct {
    int line;
    bool O::*option;
} ticks[] = {
    {0, &O::canviVoltaAutomatic},
    {1, &O::withoutTimes},
    {2, &O::noClasVoltaPerduda},
    {3, &O::warnsOfLapChange},
    {4, &O::classifiesAll},
    {5, &O::thousandths},
    {6, &O::showsFinishing},
    {7, &O::packs},
    {10, &O::categoryPlaces},
    {11, &O::bigClockOpen},
};
constexpr int resultsScreenLine = 12;
constexpr int byLapsLine = 8;
constexpr int singleEntryLine = 9;
constexpr int sourceLine = 13;

platform::Items itemsOf(const common::Race& race, const QString& name)
{
    return platform::Items(platform::readItems(race.file(name)).value_or(QStringList()));
}

}

LapOptions LapOptions::read(const common::Race& race)
{
    const platform::Items items = itemsOf(race, optionsFile);
    LapOptions options;
    for (const auto& [line, option] : ticks)
        options.*option = items.number(line, options.*option) != 0;
    options.singleEntry = items.text(singleEntryLine) == "True";
    options.resultsScreen = ResultsScreen(std::clamp(items.number(resultsScreenLine), 0, 2));
    options.source = items.number(sourceLine);
    options.tempsMinimVolta
        = parseShortestLap(itemsOf(race, shortestLapFile).text(0)).value_or(options.tempsMinimVolta);
    return options;
}

std::optional<LapOptions> LapOptions::readStored(const common::Race& race)
{
    return platform::exists(race.file(optionsFile)) ? std::optional(read(race)) : std::nullopt;
}

void LapOptions::storeChanges(const common::Race& race, const LapOptions& before) const
{
    const LapOptions stored = read(race).withChanges(before, *this);
    QStringList lines(sourceLine + 1);
    for (const auto& [line, option] : ticks)
        lines[line] = platform::numberLine(stored.*option);
    lines[byLapsLine] = stored.singleEntry ? "False" : "True";
    lines[singleEntryLine] = stored.singleEntry ? "True" : "False";
    lines[resultsScreenLine] = platform::numberLine(int(stored.resultsScreen));
    lines[sourceLine] = platform::numberLine(stored.source);
    platform::writeLines(race.file(optionsFile), lines);
    platform::writeLines(race.file(shortestLapFile), {shortestLapText(stored.tempsMinimVolta)});
    platform::writeLines(race.file(lostLapFile), {platform::numberLine(stored.noClasVoltaPerduda)});
}

LapOptions LapOptions::withChanges(const LapOptions& before, const LapOptions& after) const
{
    LapOptions changed = *this;
    const auto take = [&](auto O::*option) {
        if (after.*option != before.*option)
            changed.*option = after.*option;
    };
    for (const auto& [line, option] : ticks)
        take(option);
    take(&O::singleEntry);
    take(&O::resultsScreen);
    take(&O::source);
    take(&O::tempsMinimVolta);
    return changed;
}

LapOptions LapOptions::rankingLike(const LapOptions& other) const
{
    LapOptions ranking = *this;
    ranking.noClasVoltaPerduda = other.noClasVoltaPerduda;
    ranking.classifiesAll = other.classifiesAll;
    ranking.singleEntry = other.singleEntry;
    ranking.categoryPlaces = other.categoryPlaces;
    ranking.tempsMinimVolta = other.tempsMinimVolta;
    return ranking;
}

LapOptions LapOptions::fittedTo(const TimedRace& timed) const
{
    LapOptions fitted = *this;
    fitted.warnsOfLapChange = !hasOneList(timed);
    if (hasOneList(timed))
        fitted.withoutTimes = fitted.noClasVoltaPerduda = fitted.showsFinishing = false;
    // Elsewhere `classifiesAll` stays: without it a correction made later would cost lapped riders their places.
    if (timed.laps == 1)
        fitted.canviVoltaAutomatic = fitted.classifiesAll = false;
    if (rules::alwaysWithThousandths.holdsFor(timed.kind))
        fitted.thousandths = true;
    return fitted;
}

std::optional<common::RaceTime> parseShortestLap(const QString& text)
{
    return text.count(u':') == 1 ? common::RaceTime::parse(QString(text.trimmed() + ":00")) : std::nullopt;
}

QString shortestLapText(common::RaceTime time)
{
    return time.text().chopped(3);
}

}
