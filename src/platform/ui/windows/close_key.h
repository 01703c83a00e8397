#pragma once
#include <QObject>

class QWidget;

namespace platform {

/// Alt+F4 reaches the window that has the keys, here the opener of one that never has them. While the operator looks at
/// that one, because it has just opened over its opener or was clicked into, the key closes it and not the opener with
/// its race.
class CloseKey : public QObject {
public:
    /// Lives as long as the window, which is on the screen with its opener.
    explicit CloseKey(QWidget& window);

    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void noteUse(const QObject* used, const QEvent& event);

    QWidget& window_;
    const QWidget& opener_;
    bool isLookedAt_;
};

}
