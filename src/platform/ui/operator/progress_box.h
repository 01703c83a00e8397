#pragma once
#include <QProgressDialog>

namespace platform {

/// Shows how far work is. It is stopped with Esc or the mouse only: whoever types on without looking up, or presses
/// Enter once too often, must not stop it.
class ProgressBox : public QProgressDialog {
public:
    ProgressBox(const QString& title, int steps, QWidget* window);

    void reject() override { Q_EMIT canceled(); }
};

}
