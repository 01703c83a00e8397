#pragma once
#include "racedata/entries/identities.h"
#include "racedata/masters/masters.h"

namespace riders::imports {

/// Whom the lines of a file or sheet mean: the licence holders of several masters, who are sought in one after the
/// other.
class LicenceHolders {
public:
    explicit LicenceHolders(const std::vector<racedata::MasterChoice>& masters);

    /// By whichever number a list has of him; without categories in all of them. Siblings may have that of a parent.
    /// Who has several licences is there with the first.
    std::vector<racedata::Rider> withNumber(const QString& written, const common::CategorySet& categories = {}) const;
    /// By the identity number or licence of a row, whose name must be his, and whose age: a child may have been
    /// registered with the number of a parent. Whoever has the very name comes before one who is spelt almost so.
    std::optional<racedata::Rider> namedIn(const racedata::Rider& row) const;
    /// What a sheet may lack of a rider whom they know: birth date, sex and licence. Gives him as they have him.
    std::optional<racedata::Rider> complete(racedata::Rider& row) const;
    /// A row with one of his numbers is this holder's own, and no relative's.
    bool isRowOf(const racedata::Rider& holder, const racedata::Rider& row) const;

private:
    struct Master {
        platform::Database database;
        QString table;
        racedata::IdentityIndex riders;
    };
    std::vector<Master> masters_;
};

}
