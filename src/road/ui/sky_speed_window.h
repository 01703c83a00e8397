#pragma once
#include "platform/ui/windows/window.h"
#include "road/sky_speed.h"

namespace road {

/// The places of the two Sky Speed heats, ticked rider by rider. It opens on the first heat.
class SkySpeedWindow : public platform::Window {
public:
    /// `list` gives the arrivals by their places.
    SkySpeedWindow(std::shared_ptr<common::Race> race, std::function<racedata::Arrivals::Rows()> list, QWidget* opener);

protected:
    bool mayClose() override;

private:
    struct Line {
        QLabel* rider;
        std::array<QCheckBox*, ridersOfHeat> ticks;
        QLabel* place;
    };

    void addLine(QGridLayout* grid, int row);
    int placeOf(int column) const { return heat_ * ridersOfHeat + column + 1; }
    void showHeat(int heat);
    void clearTicks();
    /// Whether the riders of the heat are to lose their times, and to share places.
    bool isMeant(const std::array<int, ridersOfHeat>& places);
    void store();

    std::shared_ptr<common::Race> race_;
    std::function<racedata::Arrivals::Rows()> list_;
    int heat_ = 0;
    racedata::Arrivals::Rows riders_;
    std::array<QLabel*, ridersOfHeat> heads_{};
    std::array<Line, ridersOfHeat> lines_{};
};

}
