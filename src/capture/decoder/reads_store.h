#pragma once
#include "common/values/times.h"
#include "platform/machine/worker.h"

#include <QTimer>

#include <vector>

namespace capture {

/// "lecturasTRANS.mdb", which the decoder link fills while the lap race reads it.
QString readsDatabase(const QString& programFolder);

struct TransponderRead {
    QString trans;
    common::RaceTime tiempo; ///< of the day
};

/// Appends reads to the table `lecturas` in their order, beside the windows. Those that come while
/// others are being stored go in together; what cannot be stored is kept and tried again.
class ReadsStore : public QObject {
    Q_OBJECT

public:
    explicit ReadsStore(QString database, std::chrono::milliseconds pause = std::chrono::milliseconds(500));

    void entraCorredorNou(const TransponderRead& read);

    int waiting() const { return int(waiting_.size()); }
    /// Why the last attempt failed; empty when it did not.
    const QString& failure() const { return failure_; }

    /// Before the program ends: waits for one more attempt. True when nothing is left.
    bool finish();

Q_SIGNALS:
    /// After every attempt.
    void changed();

private:
    void storeWaiting();

    QString database_;
    std::vector<TransponderRead> waiting_;
    bool isStoring_ = false;
    QString failure_;
    QTimer again_;
    platform::Worker worker_;
};

}
