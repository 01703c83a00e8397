#include "timetrial/transfer/transfer_queue.h"

namespace timetrial {

void TransferQueue::send(Transfer transfer)
{
    const Transfer::Extent extent = transfer.extent();
    const auto write = [this, number = ++newest_, transfer = std::move(transfer)] {
        if (number == newest_ || transfer.extent() != Transfer::Extent::results)
            transfer.write();
    };
    worker_.run(write, [this, extent](const QString& failure) { Q_EMIT written(extent, failure); });
}

}
