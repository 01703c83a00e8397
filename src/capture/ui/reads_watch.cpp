#include "capture/ui/reads_watch.h"

#include "platform/ui/windows/window.h"

#include <QTimer>

namespace capture {

using namespace std::chrono_literals;

ReadsWatch::ReadsWatch(platform::Window& window, std::function<void()> look, std::function<void()> take)
    : window_(window)
    , looking_(window.every(1s, std::move(look)))
    , taking_(window.every(0s, std::move(take)))
{
    taking_->setSingleShot(true);
    stop();
}

ReadsWatch::~ReadsWatch()
{
    stop();
}

void ReadsWatch::start()
{
    looking_->start();
}

void ReadsWatch::pause()
{
    looking_->stop();
}

void ReadsWatch::stop()
{
    looking_->stop();
    taking_->stop();
}

void ReadsWatch::look(ReadsPoll& poll, std::chrono::milliseconds now)
{
    poll.look(now);
    // Those that had to wait, for an answer, the clock or the disk.
    if (!poll.waiting().empty())
        takeSoon();
}

void ReadsWatch::takeSoon()
{
    taking_->start();
}

void ReadsWatch::say(const QString& problem)
{
    const QString before = std::exchange(problem_, problem);
    if (!problem.isEmpty())
        window_.say(problem);
    else if (!before.isEmpty())
        window_.takeBack(before);
}

}
