#pragma once
#include "common/ui/side_window.h"
#include "common/values/shared_settings.h"
#include "racedata/laps/lap_setup.h"

class QComboBox;
class QStackedWidget;
class QTabBar;

namespace platform {
class Options;
}

namespace setup {

class GroupPanel;

/// The set-up of a lap race: its groups of categories with their laps, distances and starts, and the races in which
/// they ride. A race that has none begins with the preset of its type.
class FormBTT : public common::SideWindow {
public:
    FormBTT(std::shared_ptr<common::Race> race, platform::Reply<> done, QWidget* opener);

protected:
    /// Asks before what was entered is dropped.
    bool mayClose() override;

private:
    struct Entered {
        std::optional<racedata::LapSetup> setup; ///< nothing while the race has none of its own
        bool repeatsCategories = false;

        bool operator==(const Entered&) const = default;
    };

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
    /// False, and said so, when another computer has stored other groups since.
    bool showsWhatIsStored();
    void storeForRace();
    void storeAsPreset();
    void leaveStored(const QString& remark);
    void takeAsStored();
    Entered read() const;
    Entered entered();

    racedata::LapSetup setup_;
    common::SharedSettings<Entered> opened_;
    QComboBox* groupCount_ = nullptr;
    QCheckBox* repeated_ = nullptr;
    platform::Options* races_ = nullptr;
    platform::Options* start_ = nullptr;
    QLabel* code_ = nullptr;
    QTabBar* tabs_ = nullptr;
    QStackedWidget* pages_ = nullptr;
    std::vector<GroupPanel*> panels_;
};

}
