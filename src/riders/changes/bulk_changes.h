#pragma once
#include "common/values/category_set.h"
#include "common/values/loss.h"
#include "platform/tables/database.h"
#include "platform/text/text.h"
#include "racedata/bibs/bibs.h"
#include "riders/list/listed_rider.h"
#include "riders/rider_table.h"

/// Changes of many riders that need no more than a yes.
namespace riders {

/// Some are about the rider on whom the list stands, `current`.
struct BulkChange {
    std::optional<platform::Text> title = {}; ///< of the question; without one it is done at once
    std::optional<platform::Text> question = {};
    const char* column = nullptr; ///< all riders get `value` there
    platform::Value value = {};
    void (*work)(platform::Transaction&, const QString& table) = nullptr; ///< what is not that simple
    std::function<QString(const QString& question, const ListedRider& current)> asked = {}; ///< with whom it is about
    std::function<racedata::Condition(const ListedRider& current)> deleted = {}; ///< they go, and nothing else is done

    /// What is no deletion.
    void run(platform::Transaction& transaction, const QString& table) const;
    QString questionAbout(const ListedRider& current) const;
    /// Of a deletion.
    common::Loss lossIn(const RiderTable& list, const ListedRider& current) const;
};

namespace bulk {
extern const BulkChange deleteCategory, deleteNotPreRegistered, keepCupCategories;
BulkChange deleteRace(int number);
extern const BulkChange markForTeams, unmarkForTeams, unmarkPreRegistered;
extern const BulkChange allFederated, noneFederated, federatedCompete, allCompete, allPopular;
extern const BulkChange clearRaceNumbers, clearOrder, clearStartOrder, joinChildren, uciIdAsIdentity, liftSanctions;
extern const BulkChange clearAllPoints, clearCupPoints, clearUciPlaces, nationFromUciCode;
extern const BulkChange allCapitals, allSmallLetters, capitalsButFirstNames, abbreviateSponsors, abbreviateClubs;
}

/// What a command has changed, of riders in view or not.
struct ManyChanged {
    int riders = 0;
    QStringList remarks = {}; ///< what to look at, such as bibs that are repeated now; some may be empty
};
/// `work` gives the number of riders.
ManyChanged storeMany(const RiderTable& list, const std::function<int(platform::Transaction&)>& work);
ManyChanged changeMany(const RiderTable& list, const BulkChange& change, const ListedRider& current);

/// What was entered for bibs and stays with them, whoever carries them later: a warning, or nothing.
QString whatStaysWithBibs(const RiderTable& list);
/// The same of one rider who gets another bib, and what goes with him.
QString whatFollowsNewBib(const RiderTable& list, const racedata::Rider& before, const racedata::Rider& after);
/// Of a rider who gets a chip that was read for others, or may have been in a time trial.
QString whatFollowsNewChip(const RiderTable& list, const racedata::Rider& before, const racedata::Rider& after);
/// Of a rider with laps who goes over to another race of the event.
QString whatCountsInOtherRace(const RiderTable& list, const racedata::EntryRules& rules, const racedata::Rider& before,
    const racedata::Rider& after);

/// Of riders who get starts of their own in a race whose groups have theirs.
QString whatCountsOfOwnStarts(const RiderTable& list);

/// A way to number the listed riders anew, in the order in which they stand.
struct BibNumbering {
    racedata::Numbering numbering;
    bool fromCurrent; ///< from the current rider on, else all
    platform::Text effect;
    std::optional<platform::Text> asksForFirst = {}; ///< else it begins with 1

    /// What the operator has to agree to; positions count from 1.
    QString question(int position, int first) const;
};

/// Of the riders with these ids, in this order.
ManyChanged numberBibs(const RiderTable& list, const std::vector<int>& ids, const BibNumbering& how, int first,
    const racedata::EntryRules& rules);

namespace numberings {
extern const BibNumbering all, fromHere, clearFromHere, fillFromHere, clearAll;
}

}
