#pragma once
#include "riders/entry/master_difference.h"
#include "riders/list/listed_rider.h"

namespace riders {

/// A walk through a list, in the order of its names, that stops at every rider of whom a master tells other things.
/// Who is not in the master is passed over.
class MasterComparison {
public:
    enum class Of {
        data, ///< found by the identity number
        bibs, ///< found by the licence
    };
    MasterComparison(RiderTable list, ListRows riders, RiderTable master, Of what);

    /// As both rows are now; nothing at the end.
    std::optional<MasterDifference> next();
    /// Stores the answer on what `next` gave. `automatic` also changes all who are left, in one step.
    void answer(const MasterDifference& difference, TransferAnswer answer, const racedata::TransferOptions& options);

    const racedata::TransferOptions& options() const { return options_; }
    int differences() const { return differences_; }

private:
    bool differ(const racedata::Rider& holder, const racedata::Rider& rider) const;

    RiderTable list_;
    ListRows riders_;
    RiderTable master_;
    Of what_;
    racedata::TransferOptions options_;
    size_t place_ = 0;
    int differences_ = 0;
};

/// Marks as federated those whose identity number the master has; the number of riders.
int marcaFederatsMaster(const RiderTable& list, const ListRows& riders, const RiderTable& master);

/// How much of a rider has to agree besides his first name and first surname.
enum class NameMatch { wholeNameAndCategory, category, firstSurname };
std::optional<racedata::Rider> holderNamed(const RiderTable& master, const racedata::Rider& rider, NameMatch match);

}
