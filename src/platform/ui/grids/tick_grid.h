#pragma once
#include "platform/ui/grids/grid.h"

namespace platform {

/// A grid whose rows are ticked by a click or the space bar. Where one alone can be, the keys that go to a row tick it.
class TickGrid : public Grid {
    Q_OBJECT

public:
    struct Line {
        QStringList cells;
        bool ticked = false;
    };
    enum class Ticks { several, one };

    TickGrid(const QString& name, Ticks ticks, const std::vector<GridRows::Heading>& headings);

    void show(std::vector<Line> lines);
    const std::vector<Line>& lines() const;
    /// The ticked rows, from the top.
    std::vector<int> ticked() const;

Q_SIGNALS:
    void ticksChanged();
    /// By Enter.
    void entered();

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    void toggle(int row);

    class TickRows;
    TickRows* tickRows_;
    Ticks ticks_;
};

}
