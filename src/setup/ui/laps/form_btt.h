#pragma once
#include "common/ui/settings_window.h"
#include "racedata/laps/lap_setup.h"
#include "setup/laps/group_setup.h"

#include <map>

class QComboBox;
class QStackedWidget;
class QTabBar;

namespace platform {
class Options;
}

namespace setup {

class GroupPanel;

struct LapSettings {
    std::optional<racedata::LapSetup> setup; ///< nothing while the race has none of its own
    bool repeatsCategories = false;
    Discipline discipline = Discipline::crossCountry;

    bool operator==(const LapSettings&) const = default;
};

/// The set-up of a lap race: its groups of categories with their laps, distances and starts, and the races in which
/// they ride. A race that has none begins with the preset of its type.
class FormBTT : public common::SettingsWindow<LapSettings> {
public:
    FormBTT(std::shared_ptr<common::Race> race, platform::Reply<> done, QWidget* opener);

protected:
    LapSettings stored() override;
    LapSettings entered() override;

private:
    QLayout* eventColumn(const QString& racesTitle);
    QLayout* groupColumn();
    void addButtons();

    void load(const QString& path);
    void carregaDades(racedata::LapSetup setup);
    void addPanel(int number);
    void carregaVariables();
    void showGroup(int index);

    void changeGroupCount();
    void changeRaces();
    void changeStart();
    void offerPresets();
    void changeCategories();

    /// False when something is refused, which then stands in the message line.
    bool numbersAreSound();
    bool mayBeStored();
    bool mayReplaceOwnStarts();
    void storeForRace();
    void storeAsPreset();

    racedata::LapSetup setup_;
    std::map<int, std::vector<racedata::LapGroup>> divisions_; ///< the groups as they last rode in so many races
    std::vector<racedata::GroupCategory> startsOfAll_; ///< the last one counts; also of who has just left a group
    QComboBox* groupCount_ = nullptr;
    QCheckBox* repeated_ = nullptr;
    platform::Options* races_ = nullptr;
    platform::Options* start_ = nullptr;
    platform::Options* discipline_ = nullptr;
    QLabel* code_ = nullptr;
    QTabBar* tabs_ = nullptr;
    QStackedWidget* pages_ = nullptr;
    std::vector<GroupPanel*> panels_;
};

}
