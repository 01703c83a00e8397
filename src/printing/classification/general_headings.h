#pragma once
#include "printing/classification/classified_race.h"

/// What stands above the general classification in each of its reports.
namespace printing {

/// Title, place, date and class of the race.
QStringList raceHeading(const ClassifiedRace& race);
/// The events that count in a track meeting; nothing in other races.
QStringList countedEventLines(const ClassifiedRace& race);
/// Distance and winner's average speed; nothing for a race without a distance.
QStringList distanceLine(const ClassifiedRace& race);

/// The same in narrow reports, with any distance and speed.
QString distanceAndSpeed(const ClassifiedRace& race, double km, double speed);

/// Riders with a licence for the day stand in no official report.
bool hasLicence(const racedata::Rider& rider);
enum class Counted { all, withLicence };

/// The official report: the race in full, and its event or the counts alone. A head counts the riders that stand below
/// it.
QStringList officialHeading(const ClassifiedRace& race);
QStringList officialEvent(const ClassifiedRace& race);
QStringList officialCounts(const ClassifiedRace& race, Counted counted);
/// In a relay all riders of a team, as in the head.
int classifiedWithLicence(const ClassifiedRace& race);

/// The results sheet for the federation.
QStringList federationHeading(const ClassifiedRace& race);
QStringList podiumHeading(const ClassifiedRace& race);
QStringList descentHeading(const ClassifiedRace& race);
/// Title, date and distance in the stage summary, without border.
QStringList summaryHeading(const ClassifiedRace& race);

}
