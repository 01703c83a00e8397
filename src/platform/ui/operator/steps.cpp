#include "platform/ui/operator/steps.h"

#include "platform/failure.h"
#include "platform/texts.h"
#include "platform/ui/operator/progress_box.h"
#include "platform/ui/windows/placement.h"

#include <QCoreApplication>

namespace platform {

Steps::Steps(QWidget* window, int steps)
    : window_(window)
    , steps_(steps)
{
    running_.start();
}

Steps::~Steps()
{
    if (!dialog_)
        return;
    delete dialog_;
    returnFocusTo(window_);
}

void Steps::next()
{
    constexpr int patience = 1000; // milliseconds
    ++done_;
    if (!window_ || running_.elapsed() < patience)
        return;
    if (!dialog_) {
        dialog_ = new ProgressBox(text::working, steps_ + 1, window_);
        dialog_->setWindowModality(Qt::ApplicationModal);
        dialog_->show();
    }
    dialog_->setValue(done_);
    QCoreApplication::processEvents();
    if (!dialog_ || dialog_->wasCanceled() || !dialog_->isVisible())
        throw Failure(text::workStopped);
}

}
