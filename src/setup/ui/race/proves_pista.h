#pragma once
#include "common/ui/settings_window.h"
#include "common/values/loss.h"
#include "platform/ui/boxes/number_box.h"
#include "platform/ui/controls/options.h"
#include "platform/ui/grids/grid.h"
#include "setup/race/track_meeting.h"

class QCheckBox;
class QPushButton;

namespace platform {
class EntryBox;
}

namespace setup {

/// The events of a track meeting: how many of each kind, their titles, and for which of the
/// meeting's classifications each one scores.
class ProvesPista : public common::SettingsWindow<TrackMeeting> {
public:
    ProvesPista(std::shared_ptr<common::Race> race, platform::Reply<> done, QWidget* opener);

protected:
    TrackMeeting stored() override;
    TrackMeeting entered() override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    struct Kind {
        QCheckBox* held;
        platform::NumberBox* count;
        QPushButton* less;
        QPushButton* more;
        int whenHeld = 1; ///< so many begin once it is ticked
    };

    void addKinds(QBoxLayout* into);
    void addEvents(QBoxLayout* into);
    void addScoring(QBoxLayout* into);

    void changeCount(size_t kind, int count);
    racedata::TrackEventCounts counts() const;
    /// Brings the list into line with the counts; false, with the reason at the box, when they don't fit.
    bool takeCounts();
    /// The one whose title and groups are shown: the first until another is chosen.
    int currentEvent() const;
    void edit(int row);
    void change(const std::function<void(racedata::TrackEvent&)>& change);
    /// Events that have results and are not held any more.
    common::Loss lossWith(const racedata::TrackEvents& held);
    void store();

    racedata::TrackEvents known_; ///< events taken away here come back as they were
    platform::Rows<racedata::TrackEvent> events_;
    std::vector<Kind> kinds_;
    platform::Grid* grid_;
    platform::EntryBox* title_;
    std::array<QCheckBox*, 4> groups_;
    platform::Options* whoScores_;
};

}
