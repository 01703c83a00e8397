#include "track/results/entry_remarks.h"

#include "road/texts.h"
#include "timetrial/texts.h"
#include "track/texts.h"

namespace track {

void EntryRemarks::add(int dorsal, const QString& words, ResultPart part)
{
    inWork_->add(dorsal, words, int(part));
}

void EntryRemarks::tell(int dorsal, ResultPart part, const QString& reason)
{
    add(dorsal, text::aboutBib.with(dorsal, reason.trimmed()), part);
}

void EntryRemarks::settleNewcomer(int dorsal, bool isAskedForLaps)
{
    for (const ResultPart part : {ResultPart::bib, ResultPart::time, ResultPart::laps, ResultPart::points})
        if (part != ResultPart::laps || isAskedForLaps)
            settle(dorsal, part);
}

void EntryRemarks::noteRemoved(int dorsal)
{
    inWork_->restate(text::aboutBib.with(dorsal, text::riderHasHisResult), text::stillToBeEntered.with(dorsal));
}

QStringList EntryRemarks::told(const Entrants& entrants, const racedata::Discipline& discipline) const
{
    common::Refusals others = *inWork_;
    QStringList withoutTime;
    for (const int dorsal : inWork_->dorsals())
        if (const QString reason = text::bibGotNoTime.with(dorsal); others.reasons().contains(reason)) {
            others.takeBack(reason);
            withoutTime.append(QString::number(dorsal));
        }
    QStringList told = others.told();
    const bool areTimed = discipline.isDecidedByTimes()
        || std::ranges::any_of(entrants, [](const Entrant& each) { return each.time().has_value(); });
    if (areTimed && !withoutTime.isEmpty())
        told.append(text::bibGotNoTime.with(withoutTime.join(", ")));
    return told;
}

}
