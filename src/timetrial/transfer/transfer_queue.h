#pragma once
#include "platform/worker.h"
#include "timetrial/transfer/transfer.h"

#include <atomic>

namespace timetrial {

/// Writes transfers one after the other beside the window, so that no key ever waits for one. Plain results that newer
/// ones have overtaken are dropped.
class TransferQueue : public QObject {
    Q_OBJECT

public:
    void send(Transfer transfer);
    /// Waits for the last one.
    void finish() { worker_.finish(); }

Q_SIGNALS:
    /// `failure` is empty when all went well.
    void written(timetrial::Transfer::Extent extent, const QString& failure);

private:
    std::atomic<int> newest_ = 0;
    platform::Worker worker_;
};

}
