#pragma once
#include "platform/ui/grids/grid.h"
#include "shell/race_lists.h"

#include <QWidget>

class QGroupBox;
class QPushButton;

namespace shell {

/// The list of races, challenges or stage races at the left of the main window.
class ListPanel : public QWidget {
    Q_OBJECT

public:
    ListPanel();

    /// `entries` lie in the place. `chosen` is the race in work, which the list marks.
    void show(const Place& place, std::vector<Entry> entries, const QString& chosen);
    const std::vector<Entry>& entries() const { return rows_.entries(); }
    void takeFocus();

    QPushButton* newButton() const { return newButton_; }
    QPushButton* unpackButton() const { return unpackButton_; }

Q_SIGNALS:
    /// A line was clicked, or Enter pressed on it.
    void chosen(const QString& name);
    /// From the races of a series back to the list of series.
    void back();

protected:
    /// A double click is one click: what opens under the pointer is not chosen with it.
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void choose(int row);

    platform::Rows<Entry> rows_;
    platform::Grid* grid_;
    QGroupBox* sheet_ = nullptr;
    QPushButton* backButton_;
    QPushButton* newButton_;
    QPushButton* unpackButton_;
    QString chosen_;
    bool secondClick_ = false;
};

}
