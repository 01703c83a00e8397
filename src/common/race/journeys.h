#pragma once
#include <QByteArray>
#include <QStringList>

/// Races travel between computers, and may be worked on here and there meanwhile. A file in their folder, which travels
/// with them, names each time that they were packed: so every copy tells whether it has grown out of another one.
/// Clocks, of which each computer has its own, are not asked. A series and each of its races have files of their own.
namespace common {

inline const QString journeysName = QStringLiteral("viatges.txt");

struct Journeys {
    QString untouched; ///< the state in which it was packed or unpacked here, with results worked out since
    QStringList packings; ///< the latest one last

    static Journeys read(const QByteArray& file);
    /// Of what lies in this folder.
    static Journeys of(const QString& folder);
};

/// Whether anybody has worked on a race, or on what its series has beside the races, since it was packed or unpacked
/// here. So it is as long as it has never been.
bool wasWorkedOn(const QString& folder);

/// It is packed as it is now. A series knows the packings of its races too, which may get other names, or be deleted.
void notePacking(const QString& folder, const QStringList& ofRaces = {});
/// What has changed in it since it was packed or unpacked here is nobody's work.
void noteAsUntouched(const QString& folder);

/// Results are worked out anew on every computer, by whoever looks at them: what changes in a race meanwhile is
/// nobody's work.
class NobodysWork {
public:
    /// Before any of it is stored.
    explicit NobodysWork(const QString& folder);
    /// Once all of it is.
    void end() const;

private:
    QString folder_;
    bool wasWorkedOn_; ///< before, which stays so
};

}
