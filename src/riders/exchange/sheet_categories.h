#pragma once
#include "racedata/categories/category_of_rider.h"
#include "riders/exchange/import.h"
#include "riders/exchange/licence_holders.h"

#include <map>

namespace riders::imports {

/// The one of his row, else the one of his age that rides here. False when there is none, and he gets the usual one.
/// Whose sex is not known gets a women's category only where no other rides.
bool takeCategory(racedata::Rider& rider, const EntryOffer& offer);

/// Which categories the riders of a sheet get: that of their row, else that of the master, else that of their age and
/// sex. Women go to the women's one beside it where the race has it. The operator reads of whom this is doubtful.
class SheetCategories {
public:
    /// `areTold`: the sheet has a column for them, or for the birth dates. Else the operator has read before the import
    /// which one all of them get, and no rider is named for it.
    SheetCategories(const Import& intake, const LicenceHolders& holders, bool areTold);

    /// They are told in this order. The first two are riders of whom nothing decides, who are named one by one. Of the
    /// others there may be many.
    enum class Doubt { none, isUnknown, hasNoCategoryHere, isWomanOfMens, isOfOtherCategory, mayBeWoman };
    struct Given {
        Doubt doubt = Doubt::none;
        QString remark = {}; ///< of who is named
    };
    Given giveTo(racedata::Rider& rider) const;
    /// He is entered with it.
    void note(const ImportLine& line, const Given& category);
    /// When all are entered.
    void tell(Import& intake) const;

private:
    const EntryOffer& offer_;
    racedata::CategoryNames names_;
    std::vector<racedata::Category> all_; ///< also those that do not ride here
    const LicenceHolders& holders_;
    bool isAnyKnown_;
    std::map<Doubt, std::vector<std::pair<ImportLine, QString>>> remarks_;
};

}
