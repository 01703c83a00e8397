#pragma once
#include "setup/scales/prize_list.h"
#include "setup/scales/special_scales.h"

#include <functional>

namespace setup {

/// Everything that the scale window can change.
struct ScaleSheet {
    Scale scale;
    bool totsInscrits = false; ///< every rider on the list scores, not only the classified
    Allowances dietas;
    PrizeTable taula; ///< its name follows the categories picked for it

    bool operator==(const ScaleSheet&) const = default;
};

/// A scale to edit: what it is called, which parts it has, where it comes from and goes to.
/// The window knows no more of races and files than this.
struct ScaleTask {
    QString finestra; ///< whose scale it is: the race, the set, the event
    QString titol;
    QString pregunta; ///< for the number of places
    int mostPlaces = Scale::mostPlaces;
    double mostValue = 999999;
    bool sencers = false; ///< whole values only

    bool trams = false; ///< ranges behind the single places
    bool mides = false; ///< points by the size of a team
    bool factor = false;
    bool quiPuntua = false; ///< classified riders or all on the list
    QString perClassificat; ///< captions of the further points; empty: there are none
    QString perInscrit;
    bool dietas = false; ///< allowances of the riders
    bool fonsEquips = false; ///< allowance fund of a challenge's teams
    QString categories; ///< the database whose categories the operator can pick for the table
    QString raceCategory; ///< for which kind of race, where the database is that of a series
    bool euros = false;
    bool buidable = false; ///< all places can be emptied at once

    std::function<ScaleSheet()> llegeix;
    std::function<ScaleSheet()> habitual; ///< the usual scale, where there is one
    std::function<QString(const ScaleSheet&)> desa; ///< answers what the operator should know of it
};

/// The usual scale of a special classification, for races to come.
ScaleTask usualScaleTask(const common::Installation& installation, const SpecialScale& scale);
/// That with which the events of track meetings begin.
ScaleTask usualTrackScaleTask(const common::Installation& installation);

using SharedRace = std::shared_ptr<common::Race>;

/// The race's own scale of a special classification.
ScaleTask raceScaleTask(const SharedRace& race, const SpecialScale& scale);

/// The scale of this meeting's events, but for those that have been given another; the meetings of a challenge share
/// it.
ScaleTask meetingScaleTask(const SharedRace& race);
Scale meetingScale(const common::Race& race);
/// That of one event, by its key.
ScaleTask eventScaleTask(const common::Race& race, const QString& event, const QString& title);

/// What a prize table in a folder pays. `ofChallenge`: those of the challenge itself.
/// The tables that are free to be given categories take them from the database `categories`.
ScaleTask prizeTask(const QString& folder, const PrizeTable& table, const QString& whose, const QString& categories,
    bool ofChallenge = false);

/// Points of a race's riders or teams towards its challenge or stage race, by the scale's name.
ScaleTask challengeScaleTask(const SharedRace& race, const QString& name, bool ofTeams, bool ofSchools = false);
/// Points of the teams in the race itself: the groups of teams count places only, schools also the number of riders.
ScaleTask teamScaleTask(const SharedRace& race);
ScaleTask schoolTeamScaleTask(const SharedRace& race);

/// The file of the scale with which the events of a meeting or of a track challenge begin, whichever edition wrote it.
QString trackScaleFile(const QString& folder);

}
