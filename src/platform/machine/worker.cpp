#include "platform/machine/worker.h"

#include <QCoreApplication>

namespace platform {

Worker::Worker()
{
    thread_.setMaxThreadCount(1);
}

Worker::~Worker()
{
    thread_.clear();
    thread_.waitForDone();
}

void Worker::run(std::function<void()> work, std::function<void(const QString&)> done)
{
    thread_.start([this, work = std::move(work), done = std::move(done)] {
        QString failure;
        try {
            work();
        } catch (const std::exception& fault) {
            failure = QString::fromUtf8(fault.what());
        }
        QMetaObject::invokeMethod(
            &home_, [done, failure] { done(failure); }, Qt::QueuedConnection);
    });
}

void Worker::finish()
{
    thread_.waitForDone();
    QCoreApplication::sendPostedEvents(&home_);
}

}
