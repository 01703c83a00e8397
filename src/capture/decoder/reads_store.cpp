#include "capture/decoder/reads_store.h"

#include "platform/files/paths.h"
#include "platform/tables/database.h"

namespace capture {

namespace {

/// Opened each time: the main program may put an empty one in its place for the next race.
void append(const QString& path, const std::vector<TransponderRead>& reads)
{
    platform::Database database(path);
    platform::Transaction transaction(database);
    for (const TransponderRead& read : reads)
        transaction.run(
            "INSERT INTO lecturas (trans, tiempo) VALUES (?, ?)", {read.trans, read.tiempo.textWithThousandths()});
    transaction.commit();
}

}

QString readsDatabase(const QString& programFolder)
{
    return platform::joined(programFolder, "xipsAMB\\lecturasTRANS.mdb");
}

ReadsStore::ReadsStore(QString database, std::chrono::milliseconds pause)
    : database_(std::move(database))
{
    again_.setSingleShot(true);
    again_.setInterval(pause);
    connect(&again_, &QTimer::timeout, this, &ReadsStore::storeWaiting);
}

void ReadsStore::entraCorredorNou(const TransponderRead& read)
{
    waiting_.push_back(read);
    if (!again_.isActive())
        storeWaiting();
}

void ReadsStore::storeWaiting()
{
    if (isStoring_ || waiting_.empty())
        return;
    isStoring_ = true;
    worker_.run([path = database_, reads = waiting_] { append(path, reads); },
        [this, count = waiting()](const QString& failure) {
            isStoring_ = false;
            failure_ = failure;
            if (failure.isEmpty()) {
                waiting_.erase(waiting_.begin(), waiting_.begin() + count);
                storeWaiting();
            } else {
                again_.start();
            }
            Q_EMIT changed();
        });
}

bool ReadsStore::finish()
{
    storeWaiting();
    while (isStoring_)
        worker_.finish();
    return waiting_.empty();
}

}
