#pragma once
#include "screens/ui/frame/public_screen.h"
#include "timetrial/board.h"

namespace platform {
class ChoiceBox;
}

namespace screens {
class ArrivalPanel;
class ScreenList;
}

namespace timetrial {

/// The public's board of a time trial: the general, the categories one after the other, the race clock, who has come in
/// and who comes next. The time-trial window hands it every change.
class FormRavodPantalla : public screens::PublicScreen {
public:
    explicit FormRavodPantalla(QWidget* opener, const platform::Clock& clock = platform::computerClock());

    void show(Board board);

    void tick() override;

protected:
    void turnPage() override;

private:
    void showCategory(int index);
    void displayArrived();
    void displayExpected();

    Board board_;
    int category_ = 0;
    screens::ScreenList* general_;
    QWidget* categories_; ///< beside the general; without a selection that has the whole width
    screens::ScreenList* ofCategory_;
    screens::ScreenList* firsts_;
    screens::ArrivalPanel* arrived_;
    screens::ArrivalPanel* expected_;
    platform::ChoiceBox* chooser_;
};

}
