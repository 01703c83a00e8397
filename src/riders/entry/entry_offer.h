#pragma once
#include "racedata/categories/category_table.h"
#include "riders/rider_table.h"

#include <QDate>

#include <array>

namespace riders {

/// What the registration form has to offer for a table of riders, and what is closed there.
struct EntryOffer {
    std::vector<racedata::Category> categories;
    common::CategorySet raced; ///< those of the event's races, where it is divided by them
    QStringList nacions; ///< "ESP - España"
    QStringList federacions;

    bool copa = false; ///< riders can be marked for a cup
    bool equips = false; ///< only marked riders score for their team
    std::array<QString, 4> classificacions; ///< special ones for which riders are marked; empty: not held
    QString relay; ///< what a race with legs is called
    int legs = 0;

    bool onlyFederated = false; ///< nobody enters without a licence
    bool inSeries = false; ///< there is a challenge's master
    QStringList races; ///< of a day on which a category rides in several: "2 - 45 Kms"
    bool proposesBib = true; ///< not in track meetings
    QDate day = QDate::currentDate(); ///< of the race
    int season = day.year(); ///< in which it counts how old riders become
    std::optional<QDate> chipDay; ///< on which a transponder is shown as expired; none on the track

    static EntryOffer of(const RiderTable& table, const common::Installation& installation);

    /// One of the race in view, if any is offered, and there one for riders of this sex.
    QString firstCategory(const common::CategorySet& inView, const QString& sexe) const;
    bool onlyWomenRide() const;
    /// "JUNIO  /  ( 2008 - 2007 )", by birth years; the bare code of one that is not offered.
    QString categoryText(const QString& code) const;
    static QString categoryCode(const QString& text);
    bool hasNation(const QString& code) const { return nationText(code) != code; }
    /// "ESP - España" for "ESP"; the bare code of one that is not offered.
    QString nationText(const QString& code) const;
};

}
