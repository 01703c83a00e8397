#pragma once
#include <QApplication>

namespace platform {

/// The program itself: the look of all windows, and a net for what no handler caught.
class Application : public QApplication {
public:
    Application(int& argc, char** argv);

    /// One style sheet for all windows, in the colour of the edition, and its language for the
    /// dialogs that Qt brings along.
    void dress(const QString& tint);

    /// Until the last window is closed. A drive that hangs keeps the process only for a moment more: whoever starts the
    /// program again would have it twice.
    int run();

    bool notify(QObject* receiver, QEvent* event) override;
};

}
