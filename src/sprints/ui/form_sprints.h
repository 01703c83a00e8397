#pragma once
#include "common/ui/side_window.h"
#include "platform/ui/grids/grid.h"
#include "screens/ui/screen_link.h"
#include "sprints/ui/sprint_desk.h"

class QComboBox;

namespace sprints {

class GroupPanel;
class RiderPanel;
class SprintPanel;

/// A points race while it is being ridden: sprints, laps and withdrawals on the left, the classification on the right.
class FormSprints : public common::SideWindow {
public:
    FormSprints(std::shared_ptr<common::Race> race, Contest contest, platform::Reply<> done, QWidget* opener,
        const platform::Clock& clock = platform::computerClock());
    ~FormSprints() override;

protected:
    bool mayClose() override;
    void leave() override;
    void keyPressEvent(QKeyEvent* event) override;
    /// A bib of a sprint goes on after a touch of the classification.
    bool eventFilter(QObject* list, QEvent* event) override;

private:
    std::vector<platform::Column<racedata::Rider>> columnes() const;
    void layOut();
    QLayout* listChoosers();
    void addButtons();
    void display();
    void displayTitle();
    void select(int dorsal);
    void editTieBreak();
    /// False when the window says nothing.
    bool takesBackMessage();

    PointsRace points_;
    screens::ScreenLink screens_;
    const SprintDesk desk_;
    platform::Rows<racedata::Rider> rows_;
    platform::Grid* grid_;
    QWidget* begun_ = nullptr; ///< where a bib was typed before the list got the keys
    SprintPanel* sprint_;
    RiderPanel* rider_;
    GroupPanel* group_;
    QComboBox* listings_;
    QComboBox* entered_;
};

}
