#pragma once
#include "platform/reached.h"
#include "racedata/conditions.h"

#include <QSet>

/// Riders on their way from one table into another, where some of them stand already.
namespace racedata {

/// Two tables of one database.
struct Merge {
    QString source;
    QString target;
    bool updates = true; ///< those who are there take the source's data
    std::optional<QSet<int>> only = {}; ///< ids of the source
};

struct Merged {
    int added = 0;
    int updated = 0;
    QStringList avisos = {}; ///< who stands there with two clubs, and what could not be written beside the masters
};

/// All of it or nothing; only a merge that was stored gets its date and its line in the history. Nothing changes when
/// `reached` stops it.
Merged fusionaMasters(const QString& masters, const Merge& merge, const platform::Reached& reached = {});

}
