#pragma once
#include <QStringList>

namespace racedata {

/// Bibs that an official notes one after the other, at the start or on the course. They are kept in a file of the race,
/// where each change is stored before it is here.
class NotedBibs {
public:
    /// `annulled` stands in the file for an entry that counts no more.
    NotedBibs(const QString& path, const QString& annulled);

    /// In the order of noting.
    const QStringList& entries() const { return entries_; }
    void add(const QStringList& bibs) { store(entries_ + bibs); }
    /// The entry keeps its place.
    void annul(int place);
    void clear() { store({}); }

private:
    void store(const QStringList& entries);

    QString path_;
    QString annulled_;
    QStringList entries_;
};

}
