#pragma once
#include "racedata/conditions.h"
#include "racedata/masters/licence_files.h"

#include <QMultiHash>

/// Riders on their way from one table into another, where some of them stand already.
namespace racedata {

/// What tells who somebody is, in the form in which it is compared.
struct Identity {
    QString DNI;
    QString llicencia;
    QString name;

    static Identity of(const Rider& rider);
};

/// Finds the rows of a table that are the same person: by the identity number; who has none by his licence, then by
/// his full name among those who have none either.
class KnownRiders {
public:
    KnownRiders(const platform::Database& database, const QString& table);
    QList<int> rowsOf(const Identity& rider) const;
    void add(int id, const Identity& rider);

private:
    QMultiHash<QString, int> byDNI_;
    QMultiHash<QString, int> byLicence_;
    QMultiHash<QString, int> byName_;
};

/// Two tables of one database.
struct Merge {
    QString source;
    QString target;
    bool updates = true; ///< those who are there take the source's data
    Condition newRiders = {}; ///< who of the source may be added
    std::optional<QSet<int>> only = {}; ///< ids of the source
};

struct Merged {
    int added = 0;
    int updated = 0;
    QStringList avisos = {}; ///< what could not be written beside the masters
};

/// All of it or nothing; only a merge that was stored gets its date and its line in the history. Nothing changes when
/// `reached` stops it.
Merged fusionaMasters(const QString& masters, const Merge& merge, const Reached& reached = {});

/// Adds those of a race whom the master lacks; who `keepsBib` says no to gets 0. The number of riders.
int passaInscripcioAMaster(const platform::Database& race, platform::Transaction& masters, const QString& table,
    const std::function<bool(const Rider&)>& keepsBib);

}
