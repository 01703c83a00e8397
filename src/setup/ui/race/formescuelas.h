#pragma once
#include "common/ui/settings_window.h"
#include "platform/ui/boxes/number_box.h"
#include "platform/ui/controls/options.h"
#include "setup/race/schools_event.h"

class QLabel;
class QPushButton;

namespace platform {
class ChoiceBox;
}

namespace setup {

/// The races of a schools meeting or a children's cup.
class Formescuelas : public common::SettingsWindow<SchoolsEvent> {
public:
    Formescuelas(std::shared_ptr<common::Race> race, platform::Reply<> done, QWidget* opener);

protected:
    SchoolsEvent stored() override;
    SchoolsEvent entered() override;

private:
    struct Row {
        QLabel* title;
        QLabel* categories;
        QPushButton* pick;
        platform::NumberBox* laps;
        platform::NumberBox* lapLength;
        QLabel* distance;
        platform::Options* type;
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
