#pragma once
#include "common/race/race.h"

namespace racedata {

/// Bibs that officials note one after the other, at the start or on the course. They are kept in a file of the race,
/// where each change is stored before it is here; what other computers have noted there stays, and is here afterwards.
class NotedBibs {
public:
    /// `annulled` stands in the file for an entry that counts no more.
    NotedBibs(common::Race& race, const QString& file, const QString& annulled);

    /// In the order of noting.
    const QStringList& entries() const { return entries_; }
    void add(const QStringList& bibs);
    /// The entry keeps its place.
    void annul(int place);
    void clear();
    void refresh();

private:
    void change(const std::function<void(QStringList&)>& work);

    common::Race& race_;
    QString path_;
    QString annulled_;
    QStringList entries_;
};

}
