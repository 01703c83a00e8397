#include "common/ui/job_window.h"

#include "platform/failure.h"

#include <QApplication>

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
    // Once it is gone: the next window opens then, or a box that says what fails, and this one's timers would run on.
    const auto tell = [closed = std::move(closed_), next = std::move(next_)] { closed(next); };
    QMetaObject::invokeMethod(qApp, tell, Qt::QueuedConnection); // before any key that was typed meanwhile
}

void JobWindow::showEvent(QShowEvent* event)
{
    Window::showEvent(event);
    // It listens from its first showing on: a constructor that stores must not have `refresh` called half built.
    if (std::exchange(listens_, true) || !race_)
        return;
    platform::on(race_.get(), &Race::changed, this, [this](Changes what) {
        try {
            refresh(what);
            commands().refresh();
        } catch (const platform::Failure& failure) {
            say(failure.message());
        }
    });
}

platform::Command JobWindow::leadingTo(Job job, const QString& name, const QString& caption)
{
    return platform::Command(name, caption, [this, job] { goOnWith({job}); });
}

void JobWindow::goOnWith(NextJob next)
{
    if (next.job != Job::none && mayBegin_ && !mayBegin_(next.job))
        return;
    next_ = std::move(next);
    // If `mayClose` refuses, a later closing must not lead there.
    if (!close())
        next_ = {};
}

}
