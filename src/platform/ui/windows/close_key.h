#pragma once
#include <QObject>
#include <QPointer>
#include <QWidget>

#include <vector>

namespace platform {

/// Alt+F4 reaches the window that has the keys, here the opener of some that never have them. It closes the one that
/// the operator has used or pointed at last, and the opener with its race only when that is the opener.
class CloseKey : public QObject {
    Q_OBJECT

public:
    /// The window is on the screen, and so is its opener.
    static void reaches(QWidget& window);

    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    explicit CloseKey(QWidget& opener);

    void add(QWidget& window);
    void noteUse(const QObject* used, const QEvent& event);
    QWidget* windowPointedAt() const;
    QWidget* meantWindow() const;

    QWidget& opener_;
    std::vector<QPointer<QWidget>> beside_;
    QPointer<QWidget> used_; ///< last, of those beside the opener; nothing when that was used since
};

}
