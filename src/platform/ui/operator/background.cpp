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

void appear(QWidget& dialog)
{
    if (!dialog.testAttribute(Qt::WA_DontShowOnScreen))
        return;
    dialog.hide();
    dialog.setAttribute(Qt::WA_DontShowOnScreen, false);
    dialog.show();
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

    auto* dialog = new ProgressBox(title, 100, window->window());
    dialog->setWindowModality(Qt::WindowModal);
    dialog->setAutoClose(false);
    dialog->setAutoReset(false);
    // Quick work is done before anybody sees it, but the window takes no key from the start.
    dialog->setAttribute(Qt::WA_DontShowOnScreen);
    dialog->show();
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
        const bool hadFocus = dialog->isVisible() && dialog->isActiveWindow();
        dialog->reset(); // or its own timer would still show it, over whatever `done` asks
        dialog->hide();
        if (hadFocus)
            returnFocusTo(window);
        dialog->deleteLater();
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
