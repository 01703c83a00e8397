#include "road/official/entry_notices.h"

#include "road/arrivals/arrival_book.h"
#include "road/arrivals/neighbour_times.h"
#include "road/official/bib_check.h"
#include "road/texts.h"

#include <algorithm>

namespace road {

void EntryNotices::quiet()
{
    problem.clear();
    remark.clear();
}

void EntryNotices::refuse(const Objection& objection, const QStringList& keyed)
{
    const auto& [dorsal, reason, isBarred] = objection;
    isBarred ? refusals.addBarred(dorsal, reason) : refusals.add(dorsal, reason);
    problem = reason;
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

void EntryNotices::restateContradictions(const ArrivalBook& book)
{
    for (const auto& [dorsal, reason] : refusals.contradictions()) {
        if (!book.isInRace(dorsal))
            continue;
        const racedata::Arrivals& race = book.raceOf(dorsal);
        const auto arrived = race.arrived();
        const auto crossing = [&](const auto& row) { return race.crossingOf(*row); };
        const auto rider = std::ranges::find(arrived, dorsal, [](const auto& row) { return row->dorsal; });
        const auto latest = std::ranges::max_element(arrived.begin(), rider, {}, crossing);
        if (rider == arrived.end() || latest == rider || crossing(*latest) <= crossing(*rider)) {
            refusals.takeBack(reason);
            continue;
        }
        const auto before = std::find_if(std::make_reverse_iterator(rider), arrived.rend(),
            [&](const auto& row) { return crossing(row) == crossing(*rider); });
        if (before != arrived.rend())
            refusals.restate(reason,
                text::timeOfOneNeighbour.with(dorsal, (*before)->dorsal, (*rider)->temps, (*latest)->dorsal,
                    common::storedText(timeBeside(race, **rider, **latest))));
    }
}

void EntryNotices::clearRefusals()
{
    refusals.clear();
    timeOfRefused.clear();
}

}
