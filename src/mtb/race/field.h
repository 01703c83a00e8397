#pragma once
#include "mtb/race/timed_race.h"
#include "racedata/timing/start_offsets.h"

#include <QHash>

#include <set>

namespace mtb {

using racedata::Rider;

/// The riders of one race, those who have withdrawn too, found by bib.
class Field {
public:
    Field(const platform::Database& database, const TimedRace& timed);

    const std::vector<Rider>& riders() const { return riders_; }
    /// Who carries the bib, of a relay team the member who rides the lap; whoever has withdrawn stands back behind the
    /// others. Nobody carries bib 0.
    const Rider* buscaCorredor(int dorsal, int lap) const;
    /// Of the riders who carry the chip. Where it has gone on to another one, whoever has withdrawn does not count.
    std::set<int> bibsOfChip(const QString& code) const;
    /// 0 unless it is a single one: nobody's laps go to another rider.
    int bibOfChip(const QString& code) const;
    /// The chip was read for this rider, but another one of the event has it now and had it then.
    bool isOfAnother(const QString& chip, int dorsal, common::RaceTime read) const;
    /// Whose pass it is though he rides in another race of the event: they may share the mat. Nobody for any other
    /// pass.
    const Rider* riderOfOtherRace(const racedata::DadesPas& pass) const;
    const Rider* withId(int id) const { return byId_.contains(id) ? &riders_[byId_[id]] : nullptr; }

    /// Stores the results in which these riders differ from the ones here.
    void storeResults(platform::Transaction& transaction, const std::vector<Rider>& riders) const;
    bool hasResultsOf(const std::vector<Rider>& riders) const;
    /// Once they are stored.
    void take(std::vector<Rider> riders);

private:
    TimedRace timed_;
    std::vector<Rider> riders_;
    std::vector<Rider> ridersOfOtherRaces_;
    QHash<int, std::vector<size_t>> byBib_;
    QHash<int, size_t> byId_;
};

}
