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

    bool notify(QObject* receiver, QEvent* event) override;
};

}
