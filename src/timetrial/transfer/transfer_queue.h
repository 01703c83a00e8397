#pragma once
#include "timetrial/transfer/transfer.h"

#include <QThreadPool>

#include <atomic>

namespace timetrial {

/// Writes transfers one after the other beside the window, so that no key ever waits for one. Plain results that newer
/// ones have overtaken are dropped. Its end waits for the last.
class TransferQueue : public QObject {
    Q_OBJECT

public:
    TransferQueue() { pool_.setMaxThreadCount(1); }

    void send(Transfer transfer);

Q_SIGNALS:
    /// `failure` is empty when all went well.
    void written(timetrial::Transfer::Extent extent, const QString& failure);

private:
    std::atomic<int> newest_ = 0;
    QThreadPool pool_;
};

}
