#pragma once
#include "platform/ui/windows/held_keys.h"

#include <QApplication>
#include <QPointer>

namespace platform {

/// The program itself: the look of all windows, and a net for what no handler caught.
class Application : public QApplication {
public:
    Application(int& argc, char** argv);

    /// One style sheet for all windows, in the colour of the edition, and its language for the
    /// dialogs that Qt brings along.
    void dress(const QString& tint);

    /// Until the last window is closed.
    int run();
    /// For the last line of main(): lets the work beside the windows end, and gives the code back. A drive that hangs
    /// keeps the process only for a moment more: whoever starts the program again would have it twice.
    static int endWith(int code);

    bool notify(QObject* receiver, QEvent* event) override;

private:
    /// Once for each key that is held, unless a text is written with it.
    bool isOneTooMany(const QKeyEvent& key);

    HeldKeys heldKeys_{platformName() == "xcb"};
    QPointer<QWidget> pressedIn_; ///< where the last key was pressed that counts
};

}
