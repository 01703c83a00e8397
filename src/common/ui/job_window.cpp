#include "common/ui/job_window.h"

#include "platform/failure.h"

namespace common {

JobWindow::JobWindow(const QString& name, std::shared_ptr<Race> race, platform::Reply<NextJob> closed, QWidget* opener)
    : Window(name, opener)
    , race_(std::move(race))
    , closed_(std::move(closed))
{
    if (!race_)
        return;
    platform::on(race_.get(), &Race::changed, this, [this](Changes what) {
        try {
            refresh(what);
        } catch (const platform::Failure& failure) {
            say(failure.message());
        }
    });
}

JobWindow::~JobWindow()
{
    closed_(next_);
}

void JobWindow::goOnWith(NextJob next)
{
    next_ = std::move(next);
    // Whoever keeps the window open also stays with its job.
    if (!close())
        next_ = {};
}

}
