#pragma once
#include "common/values/category_set.h"
#include "riders/rider_table.h"

namespace riders {

/// Clubs and sponsors as the riders of a table have them.
struct ClubSearch {
    enum class By {
        club,
        publicitat,
        onlyClub, ///< whatever their sponsors
    };
    By by = By::club;
    QString text = {}; ///< stands somewhere in the name; letters count without case and accents
    common::CategorySet categories = {}; ///< of the riders; none: all
};

struct FoundClub {
    QString club;
    QString publicitat;
    int corredors = 0;
    bool deMasterGeneral = false; ///< picked from the principal master
};

/// In the order of the names sought.
std::vector<FoundClub> cercaClubs(const RiderTable& table, const ClubSearch& search);

/// Every rider of these clubs gets another club, whatever his category; the number of riders.
int fusionaClubs(
    platform::Transaction& transaction, const QString& table, const std::vector<FoundClub>& clubs, const QString& into);

}
