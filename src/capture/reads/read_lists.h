#pragma once
#include "capture/reads/stored_reads.h"

/// Reads as the capture check lists them. These open files of their own, so that they can run beside the windows.
namespace capture {

struct TimingSystem;

struct ListedRead {
    int number = 0; ///< within a run of reads of one lap
    StoredRead read;
    QString name = {}; ///< the rider's, else what the outside system knows
    QString categoria = {};
    QString publicitat = {};
};

/// With the riders who carry the bibs.
std::vector<ListedRead> readsOfRace(const QString& database, const QString& table);
/// As the outside system keeps them.
std::vector<ListedRead> readsOfSystem(const TimingSystem& system, const QString& path);

}
