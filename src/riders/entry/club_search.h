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
    QString text = {}; ///< stands somewhere in the name; case and accents do not count, N finds Ñ, and dots count when
                       ///< it has some
    common::CategorySet categories = {}; ///< of the riders; none: all
    bool inAnySpelling = false; ///< also the clubs that are the same as one that is found, as "CC Vic" and "C.C. Vic"
};

struct FoundClub {
    QString club;
    QString publicitat;
    int corredors = 0;
    bool deMasterGeneral = false; ///< picked from the principal master
};

/// In the order of the names sought; first those that are spelt as typed.
std::vector<FoundClub> cercaClubs(const RiderTable& table, const ClubSearch& search);

/// Every rider of the club gets another one, whatever his category; what a race knows of the club stays with it. The
/// number of riders.
int canviaClub(platform::Transaction& transaction, const RiderTable& table, const QString& from, const QString& to);
/// Of riders whose sponsor is still called as their club was: a remark, or nothing.
QString whoseSponsorStays(const RiderTable& table, const QString& from, const QString& to);
int fusionaClubs(platform::Transaction& transaction, const RiderTable& table, const std::vector<FoundClub>& clubs,
    const QString& into);

}
