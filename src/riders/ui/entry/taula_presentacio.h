#pragma once
#include "platform/ui/commands/handlers.h"
#include "riders/entry/master_difference.h"

/// A rider's row in a master beside his entry, for the operator to say which one is right.
namespace riders {

struct ComparisonAnswer {
    TransferAnswer answer = TransferAnswer::sortir;
    racedata::TransferOptions options; ///< the ticks, also for the next rider of the run
};

/// A run through many riders asks one after the other, and can also bring their bibs.
enum class ComparedRiders { one, many };

/// Answers once; closed by its frame or with Esc it answers `sortir`.
void compareRider(QWidget* opener, const MasterDifference& difference, ComparedRiders riders,
    const racedata::TransferOptions& options, platform::Reply<ComparisonAnswer> answered);

}
