#pragma once
#include "riders/list/rider_list.h"

namespace riders {

/// The bibs that a commissaire saw at the start, beside those of the race that the list shows. Every change is stored
/// before it is shown.
class StartControl {
public:
    explicit StartControl(const RiderList& list);

    /// In the order in which they were entered.
    const QStringList& entries() const { return entries_; }
    void add(const QStringList& bibs);
    /// That entry no longer counts.
    void annul(int place);
    void clear() { store({}); }

    QStringList notStarted() const;
    QStringList notEntered() const;
    /// Deletes the listed riders who did not start.
    void deleteNotStarted() const;

private:
    void store(const QStringList& entries);
    ListRows absent() const;

    const RiderList& list_;
    QString file_;
    QStringList entries_;
};

}
