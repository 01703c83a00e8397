#pragma once
#include "platform/ui/boxes/number_box.h"
#include "platform/ui/controls/options.h"
#include "platform/ui/windows/window.h"
#include "setup/ties/team_groups.h"

#include <memory>

class QBoxLayout;
class QCheckBox;
class QLabel;
class QPushButton;

namespace platform {
class ChoiceBox;
}

namespace setup {

/// The groups of categories by which teams are ranked, in one classification or in two. Hands
/// back the groups when the operator accepts them.
class TeamGroupsWindow : public platform::Window {
public:
    TeamGroupsWindow(std::shared_ptr<common::Race> race, const TeamGroups& groups, common::TeamRule rule,
        platform::Reply<TeamGroups> done, QWidget* opener);

protected:
    bool mayClose() override;

private:
    /// The boxes of one group. Those of the second classification follow the first's.
    struct Row {
        QLabel* number;
        QLabel* categories;
        QPushButton* pick;
        platform::NumberBox* divisor;
        platform::NumberBox* riders;
        QCheckBox* scratch;
        QCheckBox* byCategory;
    };
    /// What a classification has beside its groups.
    struct Numbers {
        platform::NumberBox* groups;
        platform::NumberBox* registered;
        platform::NumberBox* scoring;
    };
    enum class Giving { racePoints, seriesPoints, time };

    void addRows(QBoxLayout* into);
    void addNumbers(QBoxLayout* into);
    void addPoints(QBoxLayout* into);
    void addSets(QBoxLayout* into);
    void addCommands();

    void display(const TeamGroups& groups);
    void displayRow(size_t place, const TeamGroups::Group* group);
    /// Takes what stands in the boxes; false, with the reason at its box, when it cannot be stored.
    bool collect();
    void takeBoxes();
    void collectRow(const Row& row, TeamGroups::Group& group) const;
    std::vector<TeamGroups::Group*> all();
    bool takeCounts();
    void switchSecond(bool held);
    void pickFor(size_t place);
    void accept();
    void saveSet();

    std::shared_ptr<common::Race> race_;
    platform::Reply<TeamGroups> done_;
    TeamGroups stored_;
    TeamGroups groups_;
    TeamGroups::Classification second_; ///< kept while only one is held
    Giving giving_;
    const QString mode_;

    std::vector<Row> rows_;
    std::array<Numbers, 2> numbers_{};
    platform::Options* held_ = nullptr;
    platform::Options* points_ = nullptr;
    platform::ChoiceBox* sets_ = nullptr;
};

}
