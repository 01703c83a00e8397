#pragma once
#include "printing/listing.h"
#include "riders/list/rider_list.h"

namespace riders {

/// What a listing or a file of the rider list is made of: the riders shown, with all that stands above them.
struct ListingSource {
    RiderTable table;
    ListRows riders;
    ListSetting setting;
    ColumnView view;
    QString filter; ///< what it lets through; empty without one
    printing::ReportSubject subject;

    platform::Reached reached = {}; ///< told for each line that is made of a rider

    /// Whether nobody wants the lines any more.
    bool isStopped() const { return platform::isGivenUp(reached); }

    /// As the list shows them.
    static ListingSource of(const RiderList& list, const common::Installation& installation);

    QString title(common::Title which) const { return subject.titles[which]; }
    /// A column that the list does not hold, by the riders' ids.
    QHash<int, QString> column(const QString& name) const;
    /// By bib, in relays by leg, then by club and name.
    ListRows byBibs() const;

    /// Those who sign on next. Everybody is entered in the first stage of a stage race, so once stages have been ridden
    /// these are the riders who are still in the race, under the name of the next one; until that is created, under
    /// that of the tour.
    ListingSource atNextStart() const;
};

}
