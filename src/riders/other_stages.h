#pragma once
#include "racedata/rider.h"
#include "riders/rider_table.h"

#include <QHash>

/// In a stage race every stage has a list of its own, and so has its master. Only the identity number
/// says which rows of them are the same rider; while several have the same one, name and bib do.
namespace riders {

/// The other stages and the master of a stage race; none for any other race.
QStringList databasesOfTheTour(const common::Race& race);

/// Where else the riders of a list stand under their identity numbers. Values only, for any thread.
struct OtherLists {
    QStringList databases; ///< of the stage race
    QStringList events; ///< of the track meeting: tables beside the list

    static OtherLists of(const RiderTable& table);
    bool isEmpty() const { return databases.isEmpty() && events.isEmpty(); }
};

/// The riders of a list as they are now, to be found in others: also by a name that these have not got yet.
class KnownHere {
public:
    KnownHere() = default;
    KnownHere(const platform::Database& database, const QString& table);

    /// Who of them stands in which row there: his id here by the one of the row.
    QHash<int, int> foundIn(const platform::Database& database, const QString& table) const;

private:
    QHash<QString, std::vector<racedata::Rider>> byNumber_;
};

/// Notes the identity numbers of a race's list before a change, so that whoever gets another one has it everywhere.
class ChangeOfIdentities {
public:
    ChangeOfIdentities(platform::Transaction& list, OtherLists elsewhere);

    /// After the change, before its commit: the list comes last, so that whoever does it again after a Failure reaches
    /// the databases that were left out.
    void passOn();

private:
    platform::Transaction& list_;
    OtherLists elsewhere_;
    KnownHere riders_;
    QHash<int, QString> before_;
};

/// As `table.store(work)`, for work that may give riders other identity numbers: the whole stage race, or the events
/// of the track meeting, get them too. When one of them cannot be changed, the list stays as it was.
QString storeWithIdentities(const RiderTable& table, const std::function<void(platform::Transaction&)>& work);

}
