#pragma once
#include "platform/reached.h"
#include "riders/entry/master_difference.h"
#include "riders/list/listed_rider.h"
#include "riders/other_stages.h"

namespace riders {

/// A walk through a list, in the order of its names, that stops at every rider of whom a master tells other things.
/// Who is not in the master is passed over. It has connections of its own, so it can go on in any thread.
class MasterComparison {
public:
    enum class Of {
        data, ///< found by the identity number
        bibs, ///< found by the licence
    };
    MasterComparison(const RiderTable& list, ListRows riders, const RiderTable& master, Of what);

    struct Pair {
        racedata::Rider delMaster;
        racedata::Rider inscrit;
    };
    /// As both rows are now; nothing at the end, or when `reached` stops it.
    std::optional<Pair> next(const platform::Reached& reached = {});
    /// The rider that `next` gave last and all behind him take the master's data: all or, when `reached` stops it,
    /// none. Gives what the operator should look at.
    QString changeTheRest(const platform::Reached& reached = {});

    racedata::TransferOptions options;
    int differences() const { return differences_; }

private:
    struct Place {
        QString path;
        QString table;
    };
    std::optional<Pair> nextIn(
        const platform::Database& list, const platform::Database& master, const platform::Reached& reached);
    bool differ(const racedata::Rider& holder, const racedata::Rider& rider) const;

    Place list_;
    Place master_;
    OtherLists elsewhere_;
    racedata::EventPlan event_;
    MastersData data_;
    Of what_;
    std::shared_ptr<const platform::Database> listRead_, masterRead_; ///< open from the first step on
    std::vector<int> ids_;
    size_t place_ = 0;
    int differences_ = 0;
};

/// Marks as federated those of a table whose identity number the master has; the number of riders. All or, when
/// `reached` stops it, none. It opens its own connections.
int marcaFederatsMaster(const QString& database, const QString& table, const ListRows& riders,
    const racedata::MasterChoice& master, const platform::Reached& reached = {});

/// How much of a rider has to agree besides his first name and first surname.
enum class NameMatch { wholeNameAndCategory, category, firstSurname };
std::optional<racedata::Rider> holderNamed(const RiderTable& master, const racedata::Rider& rider, NameMatch match);

}
