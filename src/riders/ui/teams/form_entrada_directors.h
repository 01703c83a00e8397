#pragma once
#include "common/race/race.h"
#include "platform/ui/boxes/choice_box.h"
#include "platform/ui/boxes/entry_box.h"
#include "platform/ui/windows/window.h"
#include "racedata/masters/masters.h"
#include "racedata/team.h"

#include <array>

namespace riders {

struct RiderSearch;

/// The sports director of each team in the race's table of teams. Whatever leads away from a
/// team stores its director; closing writes the listings of the teams and their directors.
class FormEntradaDirectors : public platform::Window {
public:
    FormEntradaDirectors(std::shared_ptr<common::Race> race, platform::Reply<> closed, QWidget* opener);
    ~FormEntradaDirectors() override;

    bool eventFilter(QObject* box, QEvent* event) override;

protected:
    bool mayClose() override;

private:
    void layOut();
    QLayout* stepButtons();
    void display(int team);
    /// False, with the reason in the message line, when the team is no longer there.
    bool store();
    void lookUp(const RiderSearch& search);

    std::shared_ptr<common::Race> race_;
    platform::Reply<> closed_;
    std::shared_ptr<racedata::Masters> masters_;
    std::vector<racedata::Team> teams_;
    int shown_ = -1;
    platform::ChoiceBox* clubs_;
    QLabel* sponsor_;
    QLabel* riders_;
    std::array<platform::EntryBox*, 4> boxes_;
};

}
