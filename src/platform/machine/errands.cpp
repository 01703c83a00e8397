#include "platform/machine/errands.h"

#include <QCoreApplication>
#include <QThreadPool>

#include <deque>
#include <mutex>

namespace platform {

struct Errands::Queue {
    struct Errand {
        std::function<void()> work;
        std::function<void(const QString&)> done;
    };

    std::mutex lock;
    std::deque<Errand> waiting;
    bool running = false; ///< a thread is at it
    int open = 0; ///< not answered yet; in the caller's thread only
    bool wanted = true; ///< the same

    static void work(const std::shared_ptr<Queue>& queue);
};

namespace {

/// Apart from Qt's own, which drives that hang would use up, and which the end of the program waits for.
QThreadPool& threads()
{
    static QThreadPool* const pool = [] {
        auto* many = new QThreadPool;
        many->setMaxThreadCount(100);
        return many;
    }();
    return *pool;
}

}

void Errands::Queue::work(const std::shared_ptr<Queue>& queue)
{
    for (;;) {
        Errand errand;
        {
            const std::scoped_lock guard(queue->lock);
            queue->running = !queue->waiting.empty();
            if (!queue->running)
                return;
            errand = std::move(queue->waiting.front());
            queue->waiting.pop_front();
        }
        QString failure;
        try {
            errand.work();
        } catch (const std::exception& fault) {
            failure = QString::fromUtf8(fault.what());
        }
        errand.work = {};
        QMetaObject::invokeMethod(
            QCoreApplication::instance(),
            [queue, done = std::move(errand.done), failure] {
                --queue->open;
                if (queue->wanted)
                    done(failure);
            },
            Qt::QueuedConnection);
    }
}

Errands::Errands()
    : queue_(std::make_shared<Queue>())
{
}

Errands::~Errands()
{
    queue_->wanted = false;
    const std::scoped_lock guard(queue_->lock);
    queue_->waiting.clear();
}

bool Errands::finishWithin(std::chrono::milliseconds time)
{
    return threads().waitForDone(int(time.count()));
}

bool Errands::isIdle() const
{
    return queue_->open == 0;
}

void Errands::add(std::function<void()> work, std::function<void(const QString&)> done)
{
    ++queue_->open;
    const std::scoped_lock guard(queue_->lock);
    queue_->waiting.push_back({std::move(work), std::move(done)});
    if (!std::exchange(queue_->running, true))
        threads().start([queue = queue_] { Queue::work(queue); });
}

}
