#pragma once
#include <QWidget>

#include <map>
#include <vector>

class QLabel;
class QPushButton;

namespace common {

/// The row of buttons that chooses one race of an event: "T" (0, all of them), "1", "2" ... It shows
/// nothing while there is no choice, and a click leaves the focus where it is.
class RaceButtons : public QWidget {
    Q_OBJECT

public:
    struct Choice {
        int number;
        QString caption = {}; ///< the number, or "T", when empty
        QString tip = {};
    };

    /// The buttons are named `name(number)`. A caption stands quietly before them.
    explicit RaceButtons(const QString& name, const QString& caption = {});

    /// In the place of those before.
    void offer(const std::vector<Choice>& races);
    /// The races `first` to `last`; `tips` begin with that of the first.
    void offer(int first, int last, const QStringList& tips = {});
    /// Shows this one pressed, none for an unknown number. It does not emit `chosen`.
    void setCurrent(int number);

Q_SIGNALS:
    /// The button stays as it was until the window calls `setCurrent`, so a refused choice needs no undoing.
    void chosen(int number);

private:
    QString name_;
    QLabel* caption_;
    std::map<int, QPushButton*> buttons_; ///< by race; no QButtonGroup, in which Tab reaches only one of them
    int current_ = -1;
};

}
