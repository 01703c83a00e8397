#pragma once
#include "platform/ui/windows/window.h"
#include "track/meeting/groups.h"
#include "track/meeting/meeting.h"
#include "track/meeting/scoring.h"

/// The small windows of the track's results. One that is cancelled answers nothing.
namespace track {

/// How all events of the kind in work are decided.
void askForPointsRules(QWidget* opener, const EventRules& proposed, platform::Reply<racedata::PointsRules> chosen);

/// Which general classification is wanted: a group's, or none for the total of all.
void askForGroup(QWidget* opener, const Group& proposed, platform::Reply<const Group*> chosen);

/// Where the qualifying times of a sprint come from: the key of a flying 200 m, or none for a new series.
void askForQualifying(QWidget* opener, const Meeting& meeting, platform::Reply<QString> chosen);

void showScoringEvents(QWidget* opener, const Meeting& meeting, const Group& group);

}
