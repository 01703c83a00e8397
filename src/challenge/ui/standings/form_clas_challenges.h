#pragma once
#include "challenge/standings_desk.h"
#include "common/ui/job_window.h"
#include "platform/ui/grids/grid.h"

class QStackedWidget;

namespace common {
class RaceButtons;
}

namespace platform {
class ChoiceBox;
class EntryBox;
}

namespace challenge {

/// The standings of a race's series, as last computed: from here they are looked at, printed and exported.
class FormClasChallenges : public common::JobWindow {
public:
    /// Throws a Failure when there are no standings to show.
    FormClasChallenges(std::shared_ptr<common::Race> race, platform::Reply<common::NextJob> closed, QWidget* opener);

protected:
    void refresh(common::Changes what) override;

private:
    /// What the standings are made of.
    struct RaceContent {
        std::vector<racedata::Rider> riders;
        std::vector<racedata::Team> teams;

        static RaceContent of(const common::Race& race);
        bool operator==(const RaceContent&) const = default;
    };

    std::vector<platform::Command> listCommands();
    platform::Command reportMenu(printing::Output output, const QString& name);
    platform::Command exportMenu(const QString& name);
    std::vector<platform::Command> menus();
    void layOutChoices();
    void layOutGrids();
    void layOutButtons();

    /// Shows what `change` makes the desk show.
    void present(const std::function<void()>& change);
    void display();
    /// In the band: whether the standings are provisional, or others have been made since.
    void showState();
    void togglePrizes();
    void findBib();
    void openRiderSheet(const Placed<RiderStanding>& rider);
    void findClub();
    void makeProvisional();

    std::unique_ptr<StandingsDesk> desk_;
    const RaceContent whenOpened_;
    bool hasRaceChanged_ = false; ///< since then
    bool withPrizes_ = false;
    platform::Rows<Placed<RiderStanding>> riders_{{}};
    platform::Rows<Placed<TeamStanding>> teams_{{}};
    platform::Grid* riderGrid_;
    platform::Grid* teamGrid_;
    QStackedWidget* grids_;
    platform::ChoiceBox* entryBox_;
    common::RaceButtons* raceButtons_;
    QWidget* teamHint_;
    platform::EntryBox* bibBox_;
};

}
