#pragma once
#include "platform/ui/grids/grid.h"
#include "road/finish_entry.h"

namespace road {

/// The arrivals, or the withdrawn riders, with the columns that the race and the mode ask for.
class ArrivalGrid : public platform::Grid {
    Q_OBJECT

public:
    ArrivalGrid();
    void display(const FinishEntry& entry);
    /// Only the bibs, for the strip at the screen's edge.
    void setNarrow(bool narrow) { narrow_ = narrow; }

Q_SIGNALS:
    /// The operator has gone to the row.
    void selected(int row);
    void enterPressed(int row);
    void deletePressed(int row);

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    using Row = FinishEntry::Row;
    /// What the columns hang on.
    struct Layout {
        bool bonuses = false;
        bool penalties = false;
        bool withdrawn = false;
        bool narrow = false;
        common::RaceType type = common::RaceType::none;
        bool operator==(const Layout&) const = default;
    };
    std::vector<platform::Column<Row>> columnes(const FinishEntry& entry, const Layout& layout) const;

    platform::Rows<Row> rows_;
    std::optional<Layout> layout_;
    bool narrow_ = false;
    bool displaying_ = false;
};

}
