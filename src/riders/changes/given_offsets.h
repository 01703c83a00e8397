#pragma once
#include "racedata/timing/start_offsets.h"
#include "riders/list/rider_list.h"

namespace riders {

/// What the operator should read after riders have got start offsets.
struct OffsetsGiven {
    QString outcome; ///< "30 riders: 0:05:00"
    QString remark; ///< who had one of his own until now
};
/// For the riders shown, in their order.
OffsetsGiven giveStartOffsets(const RiderList& list, const racedata::StartOffsets& offsets);
/// Everybody's start in a time trial becomes his offset.
OffsetsGiven copiaDifTempsSortida(const RiderTable& table);

}
