#pragma once
#include "platform/ui/grids/grid.h"
#include "timetrial/trial.h"

namespace timetrial {

/// The start list with the times of the point in work: green who has his time, amber whose arrival gives none.
class StartListGrid : public platform::Grid {
    Q_OBJECT

public:
    explicit StartListGrid(const Trial& trial);

    /// The selected rider stays so, wherever his row is now.
    void display();
    Row selected() const;
    void select(const Starter& starter);

Q_SIGNALS:
    /// By the operator, with the keys or the left button.
    void picked(const timetrial::Row& starter);

private:
    const Trial& trial_;
    platform::Rows<Row> rows_;
    std::optional<racedata::TimingPoint> columnsOf_;
    int selectedId_ = 0;
    bool isMoving_ = false;
};

}
