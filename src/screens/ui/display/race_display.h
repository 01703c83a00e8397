#pragma once
#include "screens/display/looks.h"
#include "screens/ui/frame/type.h"

class QBoxLayout;
class QWidget;

namespace screens {

class ArrivalPanel;
class ScreenList;
class ScreenPicture;
class Stage;

/// A race as it was read, with its lists.
struct RankedRace {
    ShownRace race;
    RankedLists lists;
};

/// What the public sees of a race on the display screen: lists, panels and pictures, put in place as the look asks.
class RaceDisplay {
public:
    /// Fills this layout of the stage.
    RaceDisplay(Stage& stage, QBoxLayout& contents, const common::Folders& folders);

    enum class Rows { inTurn, first, last };
    struct Choices {
        int layout = 0;
        int colours = 0;
        bool withArrivals = false;
        bool withLeaders = true;
        bool withPhoto = false;
        Rows rows = Rows::inTurn; ///< of race and general
        QString event = {}; ///< title of an event of a track meeting
    };

    /// The race shown next has its first group and its first pages on show, and nobody marked.
    void begin();
    /// What is there stays in its place, unless another look is asked for.
    void show(std::shared_ptr<const RankedRace> race, const Choices& choices);
    /// Nothing while the clock stands.
    void showRunningTimes(std::optional<common::RaceTime> clock);

    /// The lists go through their own pages; a race or group that has shown all of its makes way for the next one.
    void turnPage();
    /// Null for a race without category groups.
    const ShownGroup* group() const { return shown(groups_); }
    void showGroup(int group) { show(groups_, group); }
    /// Marks the rider in every list that has him, and shows his race and group. False when none has him.
    bool find(int bib);

    /// Whether it has a place in the present look.
    bool shows(ListId id) const;
    const Riders& ridersOf(ListId id) const;
    /// Of its group, or of its race where an event has several.
    QString titleOf(ListId id) const;
    QString headingOf(ListId id) const;
    /// Double-clicked by the operator to change it.
    ScreenPicture& logo() { return *logo_; }

private:
    /// Races or groups that take their turn in two lists, the second one for the general.
    struct Turn {
        ListId race;
        ListId general;
        std::vector<ShownGroup> RankedLists::*all;
        int current = 0;
    };
    const ShownGroup* shown(const Turn& turn) const;
    const ShownGroup* shownIn(ListId id) const;
    void show(Turn& turn, int next);
    void turnPage(Turn& turn);
    /// Where the operator wants the first rows or the last ones of race and general.
    void showWantedRows();

    void arrange();
    /// Lists beside each other; the leaders stand under that of the group.
    void addRow(const std::vector<ListId>& row);
    void addArrivals();
    void add(QBoxLayout& layout, QWidget* part, int stretch = 0);
    void fillList(ListId id);
    void fillLeaders();
    void fillArrived();
    ScreenList& list(ListId id) const { return *lists_.at(size_t(id)); }

    Stage& stage_;
    QBoxLayout& contents_;
    const common::Folders& folders_;
    std::shared_ptr<const RankedRace> race_;
    Choices choices_;
    Look look_;
    Turn races_{ListId::race, ListId::general, &RankedLists::races};
    Turn groups_{ListId::groupRace, ListId::groupGeneral, &RankedLists::groups};
    int found_ = 0; ///< the bib that was looked up

    std::array<ScreenList*, 4> lists_;
    ScreenList* leaders_;
    ArrivalPanel* arrived_;
    ArrivalPanel* expected_;
    ScreenPicture* logo_;
    ScreenPicture* photo_;
};

}
