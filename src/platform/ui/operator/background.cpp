#include "platform/ui/operator/background.h"

#include "platform/ui/operator/progress_box.h"
#include "platform/ui/windows/placement.h"
#include "platform/ui/windows/window.h"

#include <QElapsedTimer>
#include <QThreadPool>
#include <QTimer>

#include <exception>

namespace platform {

namespace {

constexpr int patience = 300; // milliseconds

/// Quick work is done before anybody sees it, but the window takes no key from the start.
ProgressBox* unseenBox(const QString& title, QWidget* window)
{
    auto* box = new ProgressBox(title, 100, window->window());
    box->setWindowModality(Qt::WindowModal);
    box->setAutoClose(false);
    box->setAutoReset(false);
    box->setAttribute(Qt::WA_DontShowOnScreen);
    box->show();
    return box;
}

void appear(QWidget& dialog)
{
    if (!dialog.testAttribute(Qt::WA_DontShowOnScreen))
        return;
    dialog.hide();
    dialog.setAttribute(Qt::WA_DontShowOnScreen, false);
    dialog.show();
}

void takeAway(ProgressBox& dialog, QWidget* window)
{
    const bool hadFocus = dialog.isVisible() && dialog.isActiveWindow();
    dialog.reset(); // or its own timer would still show it, over whatever comes next
    dialog.hide();
    if (hadFocus)
        returnFocusTo(window);
    dialog.deleteLater();
}

}

void Background::run(
    QWidget* window, const QString& title, std::function<void(Progress&)> work, std::function<void()> done)
{
    struct State {
        Progress progress;
        std::exception_ptr failure;
        std::atomic<bool> finished = false;
    };
    auto state = std::make_shared<State>();

    ProgressBox* dialog = unseenBox(title, window);
    QElapsedTimer running;
    running.start();
    // Also when the window goes away: nobody waits for the result then.
    QObject::connect(dialog, &QObject::destroyed, [state] { state->progress.cancelled_ = true; });
    QObject::connect(dialog, &QProgressDialog::canceled, [state] {
        if (state->progress.percent_ < 100) // else it is being stored, and the window must hear of it
            state->progress.cancelled_ = true;
    });

    auto* look = new QTimer(dialog);
    QObject::connect(look, &QTimer::timeout, dialog, [=] {
        if (!state->finished) {
            if (running.hasExpired(patience))
                appear(*dialog);
            if (!state->progress.cancelled())
                dialog->setValue(state->progress.percent_);
            return;
        }
        look->stop();
        const bool cancelled = state->progress.cancelled();
        takeAway(*dialog, window);
        guarded(window, [&] {
            if (state->failure)
                std::rethrow_exception(state->failure);
            if (!cancelled)
                done();
        });
    });
    look->start(20);

    QThreadPool::globalInstance()->start([state, work = std::move(work)] {
        try {
            work(state->progress);
        } catch (...) {
            state->failure = std::current_exception();
        }
        state->finished = true;
    });
}

}
