#pragma once
#include "racedata/categories/category_of_rider.h"
#include "riders/exchange/import.h"
#include "riders/exchange/licence_holders.h"

#include <map>

namespace riders::imports {

/// Which categories the riders of a sheet get: that of their row, else that of the master, else that of their age. The
/// operator reads of whom this is doubtful.
class SheetCategories {
public:
    /// `areTold`: the sheet has a column for them, or for the birth dates. Else the operator has read before the import
    /// which one all of them get, and no rider is named for it.
    SheetCategories(const Import& intake, bool areTold);

    /// They are told in this order; many may be women.
    enum class Doubt { none, isWomanOfMens, isUnknown, isNotOfMaster, mayBeWoman };
    struct Given {
        Doubt doubt = Doubt::none;
        QString remark = {};
    };
    Given giveTo(racedata::Rider& rider) const;
    /// He is entered with it.
    void note(const ImportLine& line, const Given& category);
    /// When all are entered.
    void tell(Import& intake) const;

private:
    Given giveByMaster(racedata::Rider& rider, const racedata::Rider& holder) const;

    const EntryOffer& offer_;
    racedata::CategoryNames names_;
    std::vector<racedata::Category> all_; ///< also those that do not ride here
    LicenceHolders holders_;
    bool isAnyKnown_;
    std::map<Doubt, std::vector<std::pair<ImportLine, QString>>> remarks_;
};

}
