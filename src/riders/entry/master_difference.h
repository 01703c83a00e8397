#pragma once
#include "racedata/masters/differences.h"
#include "riders/rider_table.h"

namespace riders {

/// A rider whose row in a master tells other things than his entry.
struct MasterDifference {
    RiderTable master;
    racedata::Rider delMaster;
    racedata::Rider inscrit;
};

/// Entries that take the data of a master. A category that the race does not admit would take the rider out of it: then
/// he keeps his own. A bib that another rider has is not refused, as the two may be about to exchange theirs.
class MastersData {
public:
    explicit MastersData(const RiderTable& inscripcio);

    racedata::Rider of(
        const racedata::Rider& inscrit, const racedata::Rider& delMaster, const racedata::TransferOptions& options);
    /// When they are stored: who has kept his category, and which of the new bibs others have too.
    QString remark(const platform::Database& database, const QString& table) const;

private:
    std::optional<racedata::EntryRules> entry_; ///< of a race
    QStringList kept_;
    std::vector<racedata::Rider> renumbered_;
};

enum class TransferAnswer {
    none, ///< both rows stay
    canviarInscripcio, ///< the entry takes the master's data
    canviarMaster,
    automatic, ///< as `canviarInscripcio`, and for all further riders of the run unasked
    sortir, ///< both rows stay, and the run ends
};

/// Stores the answer in the very rows that were compared. Gives what the operator should look at, nothing when both
/// rows stay. A Failure when the entry would get the identity number of another rider of the race.
std::optional<QString> apply(TransferAnswer answer, racedata::TransferOptions options, const RiderTable& inscripcio,
    const MasterDifference& difference);

}
