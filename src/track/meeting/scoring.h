#pragma once
#include "racedata/track/points_rules.h"
#include "setup/scales/scale.h"
#include "track/entrants.h"
#include "track/meeting/groups.h"

/// How the places of an event become points towards the meeting.
namespace track {

/// What was chosen at the results of a meeting. It is chosen again when they are opened.
struct ResultChoices {
    bool byCategory = false; ///< see `Scorers`
    QString group = {}; ///< its word

    static ResultChoices read(const common::Race& race);
    void store(const common::Race& race) const;
};

/// Who takes points, in all events of a meeting.
struct Scorers {
    bool onlyCupRiders = false; ///< they are ranked among themselves, and take the scale from its first place
    bool byCategory = false; ///< so is each category

    static Scorers of(const common::Race& race);
    bool admits(const QString& copa) const { return !onlyCupRiders || copa == u'*'; }
};

/// All that decides one event, read once.
struct EventRules {
    racedata::TrackEvent event;
    racedata::PointsRules points;
    setup::Scale scale; ///< without its file nobody scores

    static EventRules of(const common::Race& race, const racedata::TrackEvent& event);
};

/// Gives the riders with a result their places in the event, and answers them in that order.
std::vector<racedata::Entrant*> classificaProva(Entrants& entrants, const EventRules& rules);

/// Classifies the event and gives everybody his points for the group: those of his place and his additional ones, or
/// none when the event does not score for it. Answers all who have a place, both riders of a Madison pair among them.
std::vector<racedata::Entrant*> puntuaProva(
    Entrants& entrants, const EventRules& rules, const Group& group, const Scorers& scorers);

}
