#include "timetrial/transfer/transfer_queue.h"

namespace timetrial {

void TransferQueue::send(Transfer transfer)
{
    pool_.start([this, number = ++newest_, transfer = std::move(transfer)] {
        if (number != newest_ && transfer.extent() == Transfer::Extent::results)
            return;
        QString failure;
        try {
            transfer.write();
        } catch (const std::exception& fault) {
            failure = QString::fromUtf8(fault.what());
        }
        QMetaObject::invokeMethod(
            this, [this, extent = transfer.extent(), failure] { Q_EMIT written(extent, failure); },
            Qt::QueuedConnection);
    });
}

}
