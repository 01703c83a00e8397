#pragma once
#include <QObject>
#include <QPointer>
#include <QWidget>

#include <functional>
#include <type_traits>

namespace platform {

/// Runs `work` and shows the operator what fails in it. True when nothing did.
bool guarded(QWidget* window, const std::function<void()>& work);

template <class Handler, class... Values>
void callWithWhatItTakes(Handler& handler, const Values&... values)
{
    if constexpr (std::is_invocable_v<Handler&, const Values&...>)
        handler(values...);
    else
        handler();
}

/// Connects every handler of the windows: `on(button, &QPushButton::clicked, this, [this] { store(); })`.
/// What fails in it is shown, never swallowed. The handler takes as many of the signal's
/// values as it wants, and dies with the window.
template <class Sender, class Signal, class Handler>
QMetaObject::Connection on(const Sender* sender, Signal signal, QWidget* window, Handler handler)
{
    return QObject::connect(sender, signal, window, [window, handler](const auto&... values) mutable {
        guarded(window, [&] { callWithWhatItTakes(handler, values...); });
    });
}

/// What one window hands back to its opener: nothing happens when the opener is gone.
template <class... Values>
class Reply {
public:
    Reply() = default;
    template <class Handler>
    Reply(QWidget* opener, Handler handler)
        : opener_(opener)
        , handler_(std::move(handler))
    {
    }
    void operator()(const Values&... values) const
    {
        if (opener_ && handler_)
            guarded(opener_, [&] { handler_(values...); });
    }

private:
    QPointer<QWidget> opener_;
    std::function<void(const Values&...)> handler_;
};

}
