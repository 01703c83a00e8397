#pragma once
#include <QByteArray>
#include <QStringList>

/// Races travel between computers, and may be worked on here and there meanwhile. A file in their folder, which travels
/// with them, holds the states in which they were packed: so each copy tells whether it has grown out of another one.
/// Clocks, of which each computer has its own, are not asked. A series and each of its races have files of their own.
namespace common {

inline const QString journeysName = QStringLiteral("viatges.txt");

struct Journeys {
    QString here; ///< its state when it was packed or unpacked here
    QStringList packed; ///< the latest one last

    static Journeys read(const QByteArray& file);
    /// Of what lies in this folder.
    static Journeys of(const QString& folder);

    /// Whether this copy has been what the other one was when that was packed.
    bool include(const Journeys& other) const;
};

/// Whether anybody has worked on a race, or on what its series has beside the races, since it was packed or unpacked
/// here.
bool wasWorkedOn(const QString& folder);

/// It is packed as it is now.
void notePacking(const QString& folder);
/// What has changed in it since it was unpacked is nobody's work.
void noteArrival(const QString& folder);

}
