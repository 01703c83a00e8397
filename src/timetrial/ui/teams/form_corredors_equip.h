#pragma once
#include "platform/ui/grids/grid.h"
#include "platform/ui/windows/window.h"
#include "timetrial/teams/team_arrival.h"

namespace platform {
class Figure;
class NumberBox;
}

namespace timetrial {

/// Opens when a team has its time, for the order of its riders and the times of those who were dropped. Every way of
/// closing it saves.
class FormCorredorsEquip : public platform::Window {
public:
    /// Hears of each bib that is typed: it may be meant for the next team, which crosses the line. Gives the words on
    /// what became of it, mostly none.
    using OtherTeam = std::function<QString(int dorsal)>;

    /// `team` is its row of the teams' table, with start, arrival and time. `otherTeam` is given while the clock runs.
    FormCorredorsEquip(
        std::shared_ptr<common::Race> race, const racedata::Starter& team, QWidget* opener, OtherTeam otherTeam = {});
    /// How many teams have a time since then, and get their window after this one.
    void setTeamsWaiting(int teams);

protected:
    void keyPressEvent(QKeyEvent* event) override;
    bool mayClose() override;

private:
    std::vector<platform::Column<TeamArrival::Member>> columns();
    QString modeInWords() const;
    void display(const std::vector<int>& order);
    std::vector<int> typedOrder() const;

    void takeTime(const TeamArrival::Member& member, const QString& typed);
    void placeNext(int dorsal);
    bool accepts(size_t place);
    void enter(size_t place);
    bool save();
    void withdraw();

    TeamArrival arrival_;
    OtherTeam otherTeam_;
    platform::Rows<TeamArrival::Member> rows_;
    platform::Grid* grid_;
    std::vector<platform::NumberBox*> boxes_;
    std::vector<QLabel*> places_;
    platform::NumberBox* withdrawn_;
    platform::Figure* teamsWaiting_;
    QPushButton* save_;
};

}
