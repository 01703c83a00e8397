#pragma once
#include "common/race/race.h"
#include "racedata/bibs/moves_by_race.h"

namespace racedata {

/// Bibs that officials note one after the other, at the start or on the course. They are kept in a file of the race,
/// where each change is stored before it is here; what other computers have noted there stays, and is here afterwards.
/// Only a bib that was typed while the file could not be written waits here, and goes in with the next change.
class NotedBibs {
public:
    /// `annulled` stands in the file for an entry that counts no more.
    NotedBibs(common::Race& race, const QString& file, const QString& annulled);

    /// In the order of noting, with those that wait.
    QStringList entries() const { return entries_ + waiting_; }
    const QStringList& waiting() const { return waiting_; }
    void storeWaiting();
    /// Throws a Failure when the bib has to wait.
    void note(const QString& bib);
    void add(const QStringList& bibs);
    /// The entry keeps its place.
    void annul(int place);
    /// What other computers have noted and nobody has `seen` here stays.
    void clear(const QStringList& seen);
    /// False when other computers have changed nothing.
    bool refresh();

private:
    void change(const std::function<void(QStringList&)>& work);

    common::Race& race_;
    QString path_;
    QString annulled_;
    QStringList entries_;
    QStringList waiting_;
};

/// Of an entry, which may hold anything: 0 for none.
int notedBib(const QString& entry);

/// Who was seen at the start is noted for each race of an event under its number, or under "0" for all of them.
QString startControlFile(const QString& race);
inline const QString annulledStart = QStringLiteral(" 0");
/// They have started under another bib, too. Whoever was deleted, or has no bib, stays noted under his last one.
void moveNotedStarts(platform::Transaction& riders, const MovesByRace& moves);

}
