#pragma once
#include "track/ui/tournament/round_panel.h"

namespace common {
class TimeBox;
}

namespace track {

/// The matches of a round: for each rider three race boxes, in a pursuit his time and the winner's tick.
class MatchPanel : public RoundPanel {
public:
    /// `showStandings`: the times of a closed qualifying change them at once.
    MatchPanel(platform::Window& window, Tournament& tournament, std::function<void()> showStandings);

    void display() override;
    void refuse(size_t row, const QString& problem) override;

private:
    struct Line {
        QLabel* bib = nullptr;
        QLabel* name = nullptr;
        std::vector<QPushButton*> ticks;
        common::TimeBox* time = nullptr;
    };
    struct Row {
        QFrame* frame = nullptr;
        std::array<Line, 2> lines;
        QLabel* winner = nullptr;
    };

    QWidget* head() const;
    QWidget* addRow(size_t row);
    void addTick(QBoxLayout* into, size_t row, Side side, const QString& name, std::function<void(Match&)> change);
    void addTime(QBoxLayout* into, size_t row, Side side);
    bool storeTime(size_t row, Side side);
    /// A whole time that was typed needs no Enter: the next figure begins that of the next rider.
    bool eventFilter(QObject* box, QEvent* event) override;

    std::vector<Row> rows_;
    std::function<void()> showStandings_;
};

}
