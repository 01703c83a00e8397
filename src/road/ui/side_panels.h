#pragma once
#include "platform/ui/grids/grid.h"
#include "road/finish_entry.h"

#include <QGroupBox>

class QLabel;

namespace platform {
class EntryBox;
}

/// What stands beside the arrivals: the time limit, and the riders still on the road.
namespace road {

class LimitPanel : public QGroupBox {
    Q_OBJECT

public:
    LimitPanel();
    void display(const FinishEntry& entry);

Q_SIGNALS:
    /// With Enter, or as the box is left. Nothing when it has no other limit than before.
    void percentEntered(std::optional<double> percent);

private:
    void takePercent();

    QLabel* winner_;
    platform::EntryBox* percent_;
    QLabel* minutes_;
    QLabel* limit_;
};

/// A click proposes the last time for a rider, a double click gives it to him.
class WaitingList : public platform::Grid {
    Q_OBJECT

public:
    WaitingList();
    void display(const FinishEntry& entry);

Q_SIGNALS:
    void picked(int dorsal);
    void pickedTwice();

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;

private:
    void pick(int row);

    platform::Rows<FinishEntry::Row> rows_;
    bool secondClick_ = false;
};

}
