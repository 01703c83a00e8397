#pragma once
#include "platform/ui/grids/grid.h"
#include "timetrial/timing/timekeeper.h"

class QLabel;

namespace timetrial {

/// The times that were captured at the point in work; amber those that no rider has. A double click gives one its bib.
class CapturedPanel : public QWidget {
public:
    /// `give(numEntrada, dorsal)` throws a Failure to refuse the bib.
    CapturedPanel(const Trial& trial, const Timekeeper& timekeeper, std::function<void(int, int)> give);

    platform::Grid* grid() const { return grid_; }
    void display();

protected:
    void showEvent(QShowEvent* event) override;

private:
    const Timekeeper& timekeeper_;
    platform::Rows<RegistreArribada> rows_;
    platform::Grid* grid_;
    QLabel* count_;
};

}
