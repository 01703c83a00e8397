#include "racedata/timing/kept_starts.h"

#include "common/race/race_database.h"
#include "common/stored_names.h"
#include "platform/text/listed.h"
#include "racedata/backups.h"
#include "racedata/entries/paired_riders.h"
#include "racedata/ranking/bonuses.h"
#include "racedata/texts.h"
#include "racedata/timing/chip_reads.h"
#include "racedata/timing/second_series.h"
#include "racedata/timing/start_order.h"

#include <algorithm>
#include <functional>
#include <limits>

namespace racedata {

using common::RaceTime;

namespace {

const QString keptStarters = "sortidesGuardades"; ///< whoever was deleted
const QString orderThen = "ordreGuardat"; ///< in which he had his place, with all the others

/// By his start and his place. Who has no start yet leaves behind the others.
using Turn = std::pair<RaceTime, int>;

Turn turnOf(const Starter& starter, int serie)
{
    constexpr RaceTime last(std::numeric_limits<qint64>::max());
    return {starter.start(serie).value_or(last), starter.order(serie)};
}

/// A chronometer sees riders leave some seconds off, fewer than lie between two of them.
bool areOneStart(RaceTime seen, RaceTime onPaper)
{
    return (seen - onPaper).magnitude() < RaceTime::ofSeconds(10);
}

bool startsOtherwise(const Starter& now, const Starter& before, int serie)
{
    const auto start = now.start(serie), former = before.start(serie);
    const bool hasLeftAsBefore = start && former && now.hasStarted(serie) && areOneStart(*start, *former);
    return now.order(serie) <= 0 || (start != former && !hasLeftAsBefore);
}

/// The start order as it hung on the wall when somebody was deleted. New orders, intervals and delays change it,
/// wherever they come from.
class FormerOrder {
public:
    FormerOrder(const Starters& then, const QHash<int, Starter>& listed, int serie)
        : serie_(serie)
    {
        QHash<int, const Starter*> former;
        for (const Starter* starter : startListOf(then, serie))
            former.insert(starter->id, starter);
        const auto hadStart = [serie](const Starter& starter) { return starter.start(serie).has_value(); };
        const bool hadStarts = std::ranges::any_of(then, hadStart);
        for (const Starter& now : listed) {
            const Starter* before = former.value(now.id);
            const bool isOtherwise = !before || startsOtherwise(now, *before, serie);
            if (before && hadStart(*before) == hadStarts) // who had none yet beside the others says nothing
                remaining_.emplace_back(turnOf(*before, serie), isOtherwise);
            if (const auto start = now.start(serie); start && isOtherwise)
                newStarts_.push_back(*start);
        }
        std::ranges::sort(remaining_);
    }

    /// Does it still hold where he stood? Nobody else has got his start, and most of the next three behind him have
    /// theirs as before: one of them may have left late. Behind the last one nobody is left to ask but who was ahead.
    bool holdsFor(const Starter& deleted) const
    {
        const auto start = deleted.start(serie_);
        if (start && std::ranges::any_of(newStarts_, [&](RaceTime other) { return areOneStart(other, *start); }))
            return false;
        auto next = std::ranges::upper_bound(remaining_, turnOf(deleted, serie_), {}, &Remaining::first);
        if (next == remaining_.end() && !remaining_.empty())
            --next;
        const auto asked = std::min<std::ptrdiff_t>(3, remaining_.end() - next);
        const auto changed = std::count_if(next, next + asked, [](const Remaining& each) { return each.second; });
        return changed == 0 || 2 * changed < asked;
    }

private:
    using Remaining = std::pair<Turn, bool>; ///< his turn then, and whether he starts otherwise now

    int serie_;
    std::vector<Remaining> remaining_; ///< in order
    std::vector<RaceTime> newStarts_;
};

/// Whoever was deleted has his start as long as the order holds in which he had it.
void forgetFormerStarts(platform::Transaction& riders)
{
    const auto columns
        = columnsNamed<Starter>({"orden", "tempsSortida", "sortit1", "orden2", "tempsSortida2", "sortit2"});
    const Starters deleted = readRows<Starter>(riders, keptStarters, columns);
    if (deleted.empty() || !riders.database().hasTable(orderThen))
        return;
    QHash<int, Starter> listed;
    for (const Starter& starter : readRows<Starter>(riders, tables::riders, columns))
        listed.insert(starter.id, starter);
    const Starters then = readRows<Starter>(riders, orderThen, columns);
    Starters kept = deleted;
    for (const int serie : {1, 2}) {
        const FormerOrder former(then, listed, serie);
        for (Starter& starter : kept)
            if (!former.holdsFor(starter))
                starter.setOrder(serie, 0);
    }
    changeRows(riders, keptStarters, deleted, kept, columns);
}

void keepOrder(platform::Transaction& riders)
{
    forgetFormerStarts(riders);
    riders.run("DROP TABLE IF EXISTS " + orderThen);
    riders.run("CREATE TABLE " + orderThen
        + " AS SELECT id,orden,tempsSortida,sortit1,orden2,tempsSortida2,sortit2 FROM " + tables::riders);
}

std::set<int> placesWithStart(const Starters& starters, int serie)
{
    std::set<int> places;
    for (const Starter& starter : starters)
        if (starter.start(serie))
            places.insert(starter.order(serie));
    return places;
}

/// Nobody gets a place in the order that another one has there. True if he has got one.
bool giveStart(Starter& starter, const Starter& known, int serie, const std::set<int>& taken)
{
    if (starter.start(serie) || known.order(serie) <= 0 || taken.contains(known.order(serie)))
        return false;
    starter.setOrder(serie, known.order(serie));
    starter.setStart(serie, known.start(serie));
    starter.markStarted(serie, known.hasStarted(serie));
    return true;
}

/// Where their turn comes: the list may have been numbered anew since they stood in it.
void putInTurn(Starters& starters, StartList returned, int serie)
{
    const auto turn = [serie](const Starter* starter) { return turnOf(*starter, serie); };
    std::ranges::sort(returned, {}, turn);
    StartList list = startListOf(starters, serie);
    std::erase_if(list, [&](Starter* starter) { return std::ranges::find(returned, starter) != returned.end(); });
    for (Starter* starter : returned) {
        const auto ahead = std::find_if(
            list.rbegin(), list.rend(), [&](const Starter* other) { return turn(other) < turn(starter); });
        list.insert(ahead.base(), starter);
    }
    const auto place = [serie](const Starter* starter) { return starter->order(serie); };
    if (std::ranges::adjacent_find(list, std::greater_equal(), place) != list.end())
        numera(list, serie);
}

}

bool startAlone(const common::Race& event)
{
    return common::rules::startsApart.holdsFor(event.kind()) && !common::rules::isTeamTimeTrial.holdsFor(event.kind())
        && !event.isTrackMeeting();
}

void keepStarts(platform::Transaction& riders, const Condition& leaving)
{
    if (!common::isRaceDatabase(riders.database().path()))
        return;
    riders.run("CREATE TABLE IF NOT EXISTS " + keptStarters + " AS SELECT * FROM " + tables::riders + " WHERE false");
    keepOrder(riders);
    tornaFiles(riders, keptStarters, tables::riders, leaving && Condition{"(orden>0 OR orden2>0)", {}});
}

StartsBesideCopy::StartsBesideCopy(platform::Transaction& riders, const common::Race& event, const QString& copy)
    : riders_(riders)
    , event_(event)
    , startAlone_(startAlone(event))
{
    if (!startAlone_)
        return;
    Starters starters;
    if (riders.database().hasTable(keptStarters)) {
        forgetFormerStarts(riders);
        starters = rowsOfBackup<Starter>(riders, keptStarters);
    }
    const size_t left = starters.size();
    std::ranges::move(readStarters(riders, tables::riders), std::back_inserter(starters));
    readChipReads(event, starters);
    const PairedRiders pairs = PairedRiders::withCopy(riders, copy);
    for (size_t index = 0; index < starters.size(); ++index) {
        const Starter& starter = starters[index];
        const bool isListed = index >= left;
        const auto row = isListed ? pairs.rowOf(starter.id) : starter.id;
        const bool hasStart = starter.order(1) > 0 || starter.order(2) > 0;
        if (!row || (known_.contains(*row) && !hasStart))
            continue; // entered again by hand: he has no other start than his former one
        known_.insert(*row, starter);
        if (isListed)
            listed_.insert(*row);
    }
}

QString StartsBesideCopy::follow()
{
    if (!startAlone_)
        return {};
    const Starters before = readStarters(riders_, tables::riders);
    Starters after = before;
    for (const int serie : {1, 2}) {
        const std::set<int> taken = placesWithStart(after, serie);
        StartList returned;
        for (Starter& starter : after)
            if (known_.contains(starter.id) && giveStart(starter, known_[starter.id], serie, taken)
                && !listed_.contains(starter.id))
                returned.push_back(&starter);
        if (!returned.empty())
            putInTurn(after, returned, serie);
    }
    for (Starter& starter : after)
        if (const auto known = known_.constFind(starter.id); known != known_.constEnd())
            std::tie(starter.chipReads, starter.formerArrivals) = std::tie(known->chipReads, known->formerArrivals);
    giveTimes(after);
    storeStarters(riders_, tables::riders, before, after);
    storeChipReads(riders_, event_, before, after);
    if (riders_.database().hasTable(keptStarters)) {
        riders_.run("DELETE FROM " + keptStarters + " WHERE id IN (SELECT id FROM " + tables::riders + ")");
        keepOrder(riders_);
    }
    return missingIn(after);
}

void StartsBesideCopy::giveTimes(Starters& starters) const
{
    const bool isDownhill = common::rules::isDownhill.holdsFor(event_.kind());
    const TotalRule rule(SecondSeries::read(event_).countedIn(starters), countsBonuses(event_));
    for (const int serie : isDownhill ? std::vector{1, 2} : std::vector{0})
        for (Starter& starter : starters)
            if (known_.contains(starter.id) && known_[starter.id].start(serie) != starter.start(serie))
                calculaTempsCursa(starter, serie, rule);
}

/// Also who was deleted before the order was made. Others may be out of it on purpose.
QString StartsBesideCopy::missingIn(const Starters& starters) const
{
    std::vector made = {1, 2};
    std::erase_if(made, [&](int serie) { return startListOf(starters, serie).empty(); });
    QStringList missing;
    for (const Starter& starter : starters) {
        const auto isMissingIn = [&](int serie) {
            return starter.order(serie) <= 0 && (!listed_.contains(starter.id) || known_[starter.id].order(serie) > 0);
        };
        if (starter.retirat != Status::withdrawn && std::ranges::any_of(made, isMissingIn))
            missing.append(QString("%1 %2 %3").arg(starter.dorsal).arg(starter.nom, starter.cognom1));
    }
    return missing.isEmpty() ? QString() : text::missingInStartOrder.with(platform::listed(missing));
}

}
