#pragma once
#include <QElapsedTimer>
#include <QPointer>
#include <QProgressDialog>

namespace platform {

/// Long work that has to stay in the windows' thread, such as feeding a printer. After a second it shows how far it is
/// and can be stopped; all windows are locked meanwhile. Other long work goes `inBackground`.
class Steps {
public:
    /// Without a window nothing is shown.
    Steps(QWidget* window, int steps);
    ~Steps();
    Q_DISABLE_COPY_MOVE(Steps)

    /// Before each step. A Failure when the operator has stopped the work.
    void next();

private:
    QWidget* window_;
    int steps_;
    int done_ = 0;
    QElapsedTimer running_;
    QPointer<QProgressDialog> dialog_;
};

}
