#include "road/entry/entry_notices.h"

#include "road/arrivals/arrival_book.h"
#include "road/newcomers/bib_check.h"
#include "road/texts.h"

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

void EntryNotices::clearRefusals()
{
    refusals.clear();
    timeOfRefused.clear();
}

}
