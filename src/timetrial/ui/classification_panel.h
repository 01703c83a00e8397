#pragma once
#include "platform/ui/grids/grid.h"
#include "timetrial/classification.h"

class QComboBox;
class QLabel;

namespace platform {
class Commands;
}

namespace timetrial {

/// The live classification, with the choice of what is ranked in its head.
class ClassificationPanel : public QWidget {
    Q_OBJECT

public:
    ClassificationPanel(const Trial& trial, platform::Commands& commands);

    platform::Grid* grid() const { return grid_; }
    View view() const { return view_; }
    void setView(View view);
    /// The narrow one leaves the two runs of a general out.
    void setWide(bool wide);
    bool isWide() const { return wide_; }

    void display();

Q_SIGNALS:
    void displayed(int classified);
    void viewChosen();
    void widthChosen(bool wide);

private:
    const Trial& trial_;
    View view_;
    bool wide_ = false;
    std::optional<std::tuple<racedata::TimingPoint, bool, bool, bool>> columnsOf_; ///< point, general, wide, races
    setup::CategorySelection offered_;
    platform::Rows<Classified> rows_;
    platform::Grid* grid_;
    QLabel* title_;
    QComboBox* sets_;
};

}
