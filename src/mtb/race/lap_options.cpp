#include "mtb/race/lap_options.h"

#include "mtb/kind_rules.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"

#include <QRegularExpression>

namespace mtb {

namespace {

constexpr common::RaceTime shortestChange = common::RaceTime::ofSeconds(20); ///< of shoes, in a triathlon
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
constexpr int sourceLine = 13; ///< behind it the single entry of each race, if the event is divided

/// As its last pass says; nothing when none does.
std::optional<bool> wasTimedWithSingleEntry(const LapBook& book)
{
    for (int lap = book.voltaActual(); lap > 0; --lap)
        for (auto pass = book.lap(lap).rbegin(); pass != book.lap(lap).rend(); ++pass)
            if (pass->counts() && !pass->DifPrimer.isEmpty())
                return !pass->DifPrimer.contains(u':');
    return book.voltaActual() > 1 ? std::optional(false) : std::nullopt;
}

platform::Items itemsOf(const common::Race& race, const QString& name)
{
    return platform::Items(platform::readItems(race.file(name)).value_or(QStringList()));
}

/// What was ticked for that race of a divided event, or nothing yet.
std::optional<bool> ownSingleEntry(const common::Race& race, const TimedRace& timed)
{
    const QString own = itemsOf(race, optionsFile).text(sourceLine + timed.number());
    return own.isEmpty() ? std::nullopt : std::optional(own == "True");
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
    if (rules::withLapsOfAMinute.holdsFor(race.kind()))
        options.tempsMinimVolta = {};
    options.tempsMinimVolta
        = parseShortestLap(itemsOf(race, shortestLapFile).text(0)).value_or(options.tempsMinimVolta);
    return options;
}

LapOptions LapOptions::of(const common::Race& race, const TimedRace& timed, const LapBook& book)
{
    LapOptions options = read(race);
    if (timed.isSplit())
        options.singleEntry
            = ownSingleEntry(race, timed).value_or(wasTimedWithSingleEntry(book).value_or(options.singleEntry));
    return options.fittedTo(timed);
}

std::optional<LapOptions> LapOptions::readStored(
    const common::Race& race, const TimedRace& timed, const LapOptions& known)
{
    if (!platform::exists(race.file(optionsFile)))
        return {};
    LapOptions stored = read(race);
    if (timed.isSplit()) { // the other console may time another race, with longer laps or a single entry
        stored.tempsMinimVolta = known.tempsMinimVolta;
        stored.singleEntry = ownSingleEntry(race, timed).value_or(known.singleEntry);
    }
    return stored.fittedTo(timed);
}

void LapOptions::storeChanges(const common::Race& race, const TimedRace& timed, const LapOptions& before) const
{
    const LapOptions stored = read(race).withChanges(before, *this);
    QStringList lines(sourceLine + 1);
    for (const auto& [line, option] : ticks)
        lines[line] = platform::numberLine(stored.*option);
    const auto tick = [](bool ticked) { return QString(ticked ? "True" : "False"); };
    lines[byLapsLine] = tick(!stored.singleEntry);
    lines[singleEntryLine] = tick(stored.singleEntry);
    lines[resultsScreenLine] = platform::numberLine(int(stored.resultsScreen));
    lines[sourceLine] = platform::numberLine(stored.source);
    if (timed.isSplit()) {
        const platform::Items items = itemsOf(race, optionsFile);
        for (int number = 1; number <= timed.setup.races; ++number)
            lines.append(items.text(sourceLine + number));
        QString& own = lines[sourceLine + timed.number()];
        if (own.isEmpty() || singleEntry != before.singleEntry)
            own = tick(singleEntry);
    }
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
    if (timed.timesChanges() && tempsMinimVolta == LapOptions().tempsMinimVolta)
        fitted.tempsMinimVolta = shortestChange;
    if (rules::alwaysWithThousandths.holdsFor(timed.kind))
        fitted.thousandths = true;
    return fitted;
}

std::optional<common::RaceTime> parseShortestLap(const QString& text)
{
    static const QRegularExpression figures(R"(^(\d\d)(\d\d)$)");
    const QString typed = text.trimmed().replace(figures, R"(\1:\2)");
    return typed.count(u':') == 1 ? common::RaceTime::parse(QString(typed + ":00")) : std::nullopt;
}

QString shortestLapText(common::RaceTime time)
{
    const QString text = time.text();
    return text.endsWith(":00") ? text.chopped(3) : text;
}

}
