#pragma once
#include "riders/listings/listing_source.h"

/// What the three menus of the rider list send to printer, editor and word processor.
namespace riders {

/// By their places in those menus; the listings of the teams stand between them.
enum class RiderListing {
    registration = 0,
    compact = 1,
    byTeams = 2,
    byTeamsWithDirectors = 3,
    transponders = 7,
    federated = 8,
    preRegistered = 9,
    uciPoints = 10,
    sizeAndPaid = 11,
    scoring = 12,
    categories = 13,
    uciNames = 14,
};
printing::Listing listingOf(RiderListing which, const ListingSource& list, printing::Output output, const QString& name,
    const common::Folders& folders);

/// In any of its variants. The narrow list is written along with it.
bool isRegistrationList(RiderListing which);

/// What stands on its sheets: the caption of a menu entry without the way in which it goes out.
QString listingName(const QString& caption);

/// The printouts for the signing-on table, by their places in their menu.
enum class Printout { registration = 1, compact, byTeams, bibGrid, signatures, signaturesWithBarCodes };
struct SheetListing {
    printing::Listing listing;
    QHash<QString, QString> barCodes; ///< what stands as a code beside a line, by that line
};
SheetListing sheetOf(Printout which, const ListingSource& list, const QString& name);

}
