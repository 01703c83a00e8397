#pragma once
#include "common/values/refusals.h"
#include "racedata/track/event_kinds.h"
#include "track/entrants.h"

namespace track {

using racedata::ResultPart;

/// What was typed at the results and not taken, or is in doubt, event by event, until it is put right or wiped away.
class EntryRemarks {
public:
    void chooseEvent(const QString& event) { inWork_ = &ofEvents_[event]; }

    /// About a part of his result; with 0 about nobody's.
    void add(int dorsal, const QString& words, ResultPart part = ResultPart::bib);
    /// The same with his bib in front of it.
    void tell(int dorsal, ResultPart part, const QString& reason);

    bool has(int dorsal, ResultPart part) const { return inWork_->has(dorsal, int(part)); }
    void settle(int dorsal, ResultPart part) { inWork_->settle(dorsal, int(part)); }
    /// He has just been entered. Laps that are in doubt stay so until somebody asks for them.
    void settleNewcomer(int dorsal, bool isAskedForLaps);
    /// His result was taken away: whoever was refused because he had one is still to be entered.
    void noteRemoved(int dorsal);
    void clear() { inWork_->clear(); }

    /// Where bibs are typed alone all of them lack a time. They share a sentence, and bury nothing else; until somebody
    /// has a time none is missing, unless times decide.
    QStringList told(const Entrants& entrants, const racedata::Discipline& discipline) const;

private:
    std::map<QString, common::Refusals> ofEvents_;
    common::Refusals* inWork_ = nullptr;
};

}
