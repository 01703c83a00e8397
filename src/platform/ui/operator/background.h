#pragma once
#include "platform/reached.h"

#include <QString>

#include <atomic>
#include <functional>
#include <memory>

class QWidget;

namespace platform {

/// How far long work has come, and whether the operator has had enough of it.
class Progress {
public:
    void reached(qint64 done, qint64 whole) { percent_ = whole > 0 ? int(done * 100 / whole) : 0; }
    bool cancelled() const { return cancelled_; }

private:
    friend class Background;
    std::atomic<int> percent_ = 0;
    std::atomic<bool> cancelled_ = false;
};

/// Once the work has reached the whole and was told to go on, it may store what it has done: the operator can no longer
/// cancel it.
inline Reached watchedBy(Progress& progress)
{
    return [&progress](qint64 done, qint64 whole) {
        progress.reached(done, whole);
        return !progress.cancelled();
    };
}

/// The untyped half of inBackground.
class Background {
public:
    static void run(
        QWidget* window, const QString& title, std::function<void(Progress&)> work, std::function<void()> done);
};

/// Runs `work(progress)` beside the windows, shows how far it is, and then `done(result)` in
/// the windows' thread; not when the operator cancelled or closed the window. `work` gets
/// values or opens a connection of its own, never the Race. Its failures are shown.
template <class Work, class Done>
void inBackground(QWidget* window, const QString& title, Work work, Done done)
{
    using Result = std::invoke_result_t<Work, Progress&>;
    if constexpr (std::is_void_v<Result>) {
        Background::run(window, title, std::move(work), std::move(done));
    } else {
        auto result = std::make_shared<std::optional<Result>>();
        Background::run(
            window, title, [work = std::move(work), result](Progress& progress) mutable { *result = work(progress); },
            [done = std::move(done), result]() mutable { done(std::move(**result)); });
    }
}

}
