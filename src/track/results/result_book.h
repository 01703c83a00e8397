#pragma once
#include "racedata/ranking/sprint_file.h"
#include "track/meeting/meeting.h"
#include "track/meeting/scoring.h"

namespace track {

/// The results of the event in work, for the group in work. Whatever changes them is stored together with the places
/// and points that follow from it.
class ResultBook {
public:
    /// Stores nothing yet: `chooseEvent` begins the work.
    explicit ResultBook(Meeting& meeting);

    const Meeting& meeting() const { return meeting_; }
    const EventRules& rules() const { return rules_; }
    const Scorers& scorers() const { return scorers_; }
    const Group& group() const { return *group_; }

    /// The group becomes the first one for which the event scores.
    void chooseEvent(int index);
    void chooseGroup(const Group& group);
    void scoreByCategory(bool on);
    /// After another window has changed the event, its scale or its tie-break.
    void classify();
    /// All events of the kind in work. Answers by event the points that were those of another scale.
    QStringList decideBy(const racedata::PointsRules& rules);

    void read();
    const Entrants& entrants() const { return entrants_; }
    /// In the meeting, if not in this event.
    bool isRegistered(int dorsal) const;
    /// As they are stored now, by whichever computer.
    racedata::Sprints sprints() const;
    Entrants inOrderOfArrival() const;
    Entrants classified() const;

    /// `work(all, rider)` changes the rider with this id in the event.
    void change(int id, const std::function<void(Entrants&, Entrant&)>& work);

    /// In place of those that the bib had before.
    void giveAdditionalPoints(int id, double points);
    void clearAdditionalPoints();
    /// They come back when the event is classified again.
    void clearPoints();
    /// All results, rounds and sprints of the event go; its entries stay.
    void clearEvent();
    /// Whether the sprint in work has results, or riders entered who are not those of this flying 200 m.
    bool losesField(const QString& flyingEvent) const;
    /// The sprint in work gets the riders and times of a flying 200 m in place of its own.
    void copiaResultats(const QString& flyingEvent);

private:
    void store(const std::function<void(Entrants&)>& work);
    void storeAndScore(const std::function<void(Entrants&)>& work);
    /// One of the events that `decideBy` is about.
    QStringList scoreBy(platform::Transaction& transaction, const TrackEvent& event,
        const racedata::PointsRules& before, const racedata::PointsRules& rules) const;

    Meeting& meeting_;
    EventRules rules_;
    Scorers scorers_;
    const Group* group_ = &groups().front();
    Entrants entrants_;
};

}
