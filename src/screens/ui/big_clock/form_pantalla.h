#pragma once
#include "common/values/times.h"
#include "screens/ui/frame/public_screen.h"

#include <array>

class QGridLayout;

namespace platform {
class FittedLabel;
}

namespace screens {

/// The laps that one group of categories still rides.
struct GroupLaps {
    QString title;
    std::optional<int> laps; ///< nothing when they are not known
};

/// The big clock of a lap race, which riders and spectators see from afar: race time, time since the leader's last pass
/// and the laps still to ride. Whoever times the race tells it all three.
class FormPantalla : public PublicScreen {
public:
    static constexpr int mostGroups = 7;
    enum class Mode { clock, laps, groups };

    FormPantalla(const QString& race, Mode mode, QWidget* opener = nullptr,
        const platform::Clock& clock = platform::computerClock());

    /// Nothing while the race's clock stands still.
    void showTimes(std::optional<common::RaceTime> race, common::RaceTime sinceLeader);
    /// Groups have fixed places, and nothing stands where the race has none.
    void showLaps(int laps, const std::array<std::optional<GroupLaps>, mostGroups>& groups);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    QWidget* lapsPanel();
    QWidget* groupsPanel();
    /// A caption over the figures, where a double click closes the screen.
    QWidget* timePanel(const QString& name, const QString& caption, platform::FittedLabel*& figures);
    platform::Command modeCommand(int index, const QString& caption, Mode mode);
    void arrange();

    Mode mode_;
    int laps_ = 0;
    std::array<QWidget*, mostGroups> rows_{};
    std::array<platform::FittedLabel*, mostGroups> counts_{};
    std::array<platform::FittedLabel*, mostGroups> titles_{};
    platform::FittedLabel* lapCount_ = nullptr;
    platform::FittedLabel* raceTime_ = nullptr;
    platform::FittedLabel* gap_ = nullptr;
    QWidget* lapsPanel_;
    QWidget* groupsPanel_;
    QWidget* timePanel_;
    QWidget* gapPanel_;
    QGridLayout* grid_;
};

}
