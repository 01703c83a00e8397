#include "road/notices/entry_notices.h"

#include "road/arrivals/entered_riders.h"
#include "road/kind_rules.h"
#include "road/notices/bib_check.h"
#include "road/texts.h"

#include <algorithm>

namespace road {

namespace {

using Contradiction = common::Refusals::Contradiction;
using Row = racedata::Arrivals::Row;

/// "El 7 té el temps del 2, 01:05:00. Si va arribar amb el 6, és 01:00:05."
QString timeOfOneOf(const racedata::Arrivals& race, const Crossing& his, std::vector<Crossing> ahead, const Row& other)
{
    const QString timeWithOther = common::storedText(timeBeside(race, *his.rider, *other));
    while (!ahead.empty() && ahead.back().at != his.at)
        ahead.pop_back();
    const int dorsal = his.rider->dorsal;
    return ahead.empty() ? text::stillHasTime.with(dorsal, his.rider->temps, other->dorsal, timeWithOther)
                         : text::timeOfOneNeighbour.with(
                             dorsal, firstOfLastGroup(ahead)->dorsal, his.rider->temps, other->dorsal, timeWithOther);
}

}

void EntryNotices::quiet()
{
    problem.clear();
    remark.clear();
}

void EntryNotices::refuse(const Objection& objection, const QStringList& keyed)
{
    objection.isBarred ? refusals.addBarred(objection.dorsal, objection.reason)
                       : refusals.add(objection.dorsal, objection.reason);
    problem = objection.reason;
    for (const QString& text : keyed)
        problem = refusals.addKeyed(text);
}

void EntryNotices::refuseTyped(int dorsal, const QString& time, const QString& reason)
{
    refuse({dorsal, QString("%1 %2: %3").arg(dorsal).arg(time, reason).replace(" :", ":")});
}

void EntryNotices::addRemark(const QString& more)
{
    remark = (remark + u' ' + more).trimmed();
}

void EntryNotices::keepRemarkInSight(const Contradiction& contradiction, const ArrivalBook& book)
{
    problem = std::exchange(remark, {});
    refusals.addContradiction(contradiction, problem);
    askForThoseWithHim(book);
}

void EntryNotices::askForThoseWithHim(const ArrivalBook& book)
{
    if (rules::arrivesInBunches.holdsFor(book.kind().type))
        problem = refusals.addConsequence(text::lookAtThoseWithHim);
}

void EntryNotices::restateBarred(const ArrivalBook& book)
{
    for (const auto& [dorsal, reason] : refusals.barred()) {
        if (!book.isInRace(dorsal))
            continue;
        const platform::Text* fault = faultOfFinish(book.arrivals(), dorsal);
        if (!fault && !book.isOnTheRoad(dorsal))
            fault = &text::jaHaArribat;
        refusals.restate(reason, fault ? aboutBib(dorsal, *fault) : text::stillToBeEntered.with(dorsal));
    }
}

void EntryNotices::settleContradiction(const ArrivalBook& book, const Row& before, const Row& next)
{
    const Row now = book.arrivalOf(before->id);
    const bool isConfirmed = now && now->temps == before->temps;
    for (const Contradiction& each : refusals.contradictions())
        if (each.dorsal == before->dorsal)
            next && !isConfirmed && book.isInRace(each.other) ? refusals.handOn(each, next->dorsal)
                                                              : refusals.takeBack(each);
}

void EntryNotices::restateContradictions(const ArrivalBook& book, const EnteredRiders& entered)
{
    for (const Contradiction& each : refusals.contradictions())
        if (book.isInRace(each.dorsal) && book.isInRace(each.other)) // else one of their races is not in work now
            restate(each, book, entered);
}

void EntryNotices::restate(const Contradiction& said, const ArrivalBook& book, const EnteredRiders& entered)
{
    const racedata::Arrivals& race = book.raceOf(said.dorsal);
    const auto arrived = race.arrived();
    const auto rider = std::ranges::find(arrived, said.dorsal, [](const auto& row) { return row->dorsal; });
    auto ahead = rider == arrived.end() ? std::vector<Crossing>() : entered.crossingsByClockOf(*rider);
    const auto place = std::ranges::find(ahead, said.dorsal, [](const Crossing& each) { return each.rider->dorsal; });
    if (place == ahead.begin() || place == ahead.end())
        return refusals.takeBack(said);
    const Crossing his = *place;
    ahead.erase(place, ahead.end());
    const auto latest = std::ranges::max_element(ahead, {}, &Crossing::at);
    const bool isLater = said.isLater && latest->at <= his.at;
    const auto hasHisTime = [&](const Crossing& each) { return each.at == his.at; };
    const auto withHim = std::find_if_not(ahead.rbegin(), ahead.rend(), hasHisTime).base();
    if (isLater && std::any_of(ahead.begin(), withHim, hasHisTime))
        ahead.erase(withHim, ahead.end()); // who was put in there has the time that may be wrong too
    const Crossing other = isLater ? ahead.back() : *latest;
    if (isLater ? other.at == his.at : other.at <= his.at)
        return refusals.takeBack(said);
    refusals.restate({said.dorsal, other.rider->dorsal, isLater}, timeOfOneOf(race, his, ahead, other.rider));
}

void EntryNotices::clearRefusals()
{
    refusals.clear();
    timeOfRefused.clear();
    isLastBibRefused = false;
}

}
