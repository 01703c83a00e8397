#pragma once
#include "mtb/passes/pass_list.h"
#include "mtb/ui/console/desk.h"
#include "mtb/ui/panels/bib_box.h"
#include "platform/ui/grids/grid.h"

namespace platform {
class ChoiceBox;
class Figure;
}

namespace mtb {

/// The passes of the lap that is viewed. Bib and time are put right in their cells.
class PassPanel : public QWidget {
public:
    explicit PassPanel(Desk& desk);

    platform::Grid* grid() const { return grid_; }

    bool eventFilter(QObject* watched, QEvent* event) override;

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    std::vector<platform::Column<PassRow>> columns();
    platform::CellEditor<PassRow> editor(int column);
    void storeEdited(int column, Place place, const QString& typed);
    bool leadsToNext(int column, Place place, const QString& typed) const;
    bool ridersArrive() const;
    std::optional<int> arrivingBib(const QString& typed) const;
    void editNext();
    bool takesKey(QObject* watched, int key);

    void layOutColumns();
    int lapToShow() const;
    void omplirPassosVolta();
    void showHead();
    void viewLap(int lap);
    void select(Place place);
    void search();

    Desk& desk_;
    platform::Rows<PassRow> rows_{{}};
    QLabel* heading_;
    platform::ChoiceBox* laps_;
    platform::Figure* passed_;
    platform::Figure* registered_;
    BibBox* sought_;
    platform::Grid* grid_;
    int shownLap_ = 0;
    std::optional<bool> shownThousandths_;
    int editedColumn_ = 0;
    bool editsOnePlace_ = false; ///< one that was just opened
    bool staysInColumn_ = false; ///< an arrow key leads from cell to cell
    std::optional<int> nextEditedRow_;
    std::optional<int> arriving_; ///< a bib that was typed among the times
};

}
