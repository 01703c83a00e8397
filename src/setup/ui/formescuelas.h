#pragma once
#include "setup/schools_event.h"
#include "setup/ui/side_window.h"

class QLabel;
class QPushButton;

namespace platform {
class ChoiceBox;
}

namespace setup {

class NumberBox;
class Options;

/// The races of a schools meeting or a children's cup.
class Formescuelas : public SideWindow {
public:
    Formescuelas(std::shared_ptr<common::Race> race, platform::Reply<> done, QWidget* opener);

private:
    struct Row {
        QLabel* title;
        QLabel* categories;
        QPushButton* pick;
        NumberBox* laps;
        NumberBox* lapLength;
        QLabel* distance;
        Options* type;
    };

    void addRow(QGridLayout* into, int number);
    void displayRow(size_t place);
    void showRows();
    void recount(size_t place);
    void store();

    std::vector<SchoolRace> races_; ///< of all rows, those not shown included
    std::vector<Row> rows_;
    platform::ChoiceBox* count_;
};

}
