#pragma once
#include "challenge/shared_prizes/prize_totals.h"
#include "common/race/race.h"
#include "platform/reached.h"

/// The prizes of several races and series are shared out together: the office adds them one after the other, on one day
/// or on many, and then prints who gets what. Needs no window; races and series are classified again before they count.
namespace challenge {

/// Only the races of a series within it are added.
struct Period {
    QDate first;
    QDate last;

    /// As typed. Without a first day from 1 January on, without a last one until today; a Failure for what is no date.
    static Period parse(const QString& first, const QString& last);
};

class SharedPrizes {
public:
    explicit SharedPrizes(const common::Installation& installation);

    /// Begins anew: nobody has won anything yet. Of this club, if any, all prizes are listed race by race.
    void calcula(const QString& club) const;

    /// Gives what the operator should know; nothing when given up. A failure adds nothing.
    std::optional<QStringList> addRace(const QString& folder, const platform::Reached& goOn) const;
    std::optional<QStringList> addSeries(
        const QString& folder, const Period& period, const platform::Reached& goOn) const;

    /// The titles of the races that were added.
    QStringList races() const;
    /// It would count twice.
    bool hasRace(const QString& folder) const;
    /// Its races that were added already, with it or alone.
    QStringList sharedRacesOf(const QString& seriesFolder) const;
    QString club() const;
    PrizeTotals totals() const;
    /// The races' prizes, one list after the other: its file.
    QString prizeList() const;
    /// What the club has won, race by race, with the total.
    QStringList clubList() const;

private:
    struct Addition;
    Addition soFar() const;
    void add(common::Race& race, Addition& addition) const;
    void store(const Addition& addition) const;
    QString file(const QString& name) const;

    const common::Installation& installation_;
};

}
