#pragma once
#include "platform/ui/boxes/number_box.h"
#include "platform/ui/windows/window.h"
#include "track/tournament/tournament.h"

class QGridLayout;

namespace track {

/// Lays out the next round of a keirin: how many heats, of how many riders, and which phase it is.
class KeirinPanel : public QWidget {
public:
    /// `composed` runs when the round has been made.
    KeirinPanel(platform::Window& window, Tournament& tournament, std::function<void()> composed);

    /// Empty, for another round, with the focus in the first box.
    void begin();

private:
    void addPhases(QGridLayout* grid);
    platform::Command phaseTick(const QString& name, const QString& caption, KeirinPhase phase);
    void setPhase(KeirinPhase phase);
    bool isFirstRound() const { return tournament_.state().codiRonda.number <= 1; }
    void proposeRiders();
    /// Otherwise it says at the box what is wrong.
    bool isFilled(platform::NumberBox* box);
    bool compose();

    platform::Window& window_;
    Tournament& tournament_;
    KeirinPhase phase_ = KeirinPhase::normal;
    platform::NumberBox* groups_;
    platform::NumberBox* riders_;
    platform::NumberBox* first_;
};

}
