#include "common/ui/job_window.h"

#include "platform/failure.h"

#include <QPushButton>

#include <utility>

namespace common {

JobWindow::JobWindow(const QString& name, std::shared_ptr<Race> race, platform::Reply<NextJob> closed, QWidget* opener)
    : Window(name, opener)
    , race_(std::move(race))
    , closed_(std::move(closed))
{
}

JobWindow::~JobWindow()
{
    // The next window may store something before it is there; this one is no more.
    if (race_)
        disconnect(race_.get(), nullptr, this, nullptr);
    closed_(next_);
}

void JobWindow::showEvent(QShowEvent* event)
{
    Window::showEvent(event);
    // Only now is the window whole; while it was built it read everything, and may have stored something.
    if (std::exchange(listens_, true) || !race_)
        return;
    platform::on(race_.get(), &Race::changed, this, [this](Changes what) {
        try {
            refresh(what);
        } catch (const platform::Failure& failure) {
            say(failure.message());
        }
    });
}

void JobWindow::offer(const std::function<bool(Job)>& isThere)
{
    for (const auto& [job, button] : leading_)
        if (job != Job::none && !isThere(job))
            button->setEnabled(false);
}

void JobWindow::goOnWith(NextJob next)
{
    next_ = std::move(next);
    // Whoever keeps the window open also stays with its job.
    if (!close())
        next_ = {};
}

}
