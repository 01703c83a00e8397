#pragma once
#include "platform/ui/operator/operator.h"

#include <QObject>

class QKeyEvent;

namespace screens {

/// The official types bibs without looking up. While a question, a menu or a list of a screen is open over his timing
/// window, they go on into it, with the Enter behind them.
class ConsoleKeys : public QObject {
public:
    explicit ConsoleKeys(QWidget& console);

    /// A question over the console.
    platform::Answer ask(const platform::Question& question);
    bool confirms(const platform::Text& question, const QString& title, const QString& shown = {},
        decltype(platform::confirms)* asks = platform::confirms);

    void tell(const QString& message);

    bool eventFilter(QObject* receiver, QEvent* event) override;

private:
    bool isOfScreens(const QWidget& front) const;
    bool areOfConsole(const QKeyEvent& key, const QWidget& front);
    void goOnTyping();

    QWidget& console_;
    bool isAsking_ = false;
    bool hasBegun_ = false; ///< to type there; the last bib may still lack its Enter
    bool isChoosing_ = false; ///< with the arrows, in a menu or list of a screen
    bool isPassingOn_ = false;
};

}
