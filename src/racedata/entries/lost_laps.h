#pragma once
#include "common/race/race.h"
#include "racedata/conditions.h"
#include "racedata/rider.h"

/// In a points race, where some have gained a lap, everybody else has lost one; and so has whoever is entered after
/// that.
namespace racedata {

/// The new row gets the laps that most riders of this field have, in all columns that tell them.
void loseLapsOfMost(platform::Transaction& transaction, const QString& table, int id, const QStringList& columns,
    const Condition& field = Condition());
/// The same for somebody who has just been registered. Nothing in races of another kind, and where laps follow from
/// passes.
void loseLapsOfMost(platform::Transaction& transaction, const common::Race& race, const Rider& rider);
/// How many laps most riders of a track event have lost, those who gave up aside.
int lapsLostByMost(const platform::Database& database, const QString& event);
/// For a track event in which laps are worth points from now on: those that most have lost are laps that the others
/// have gained.
void countGainedLaps(platform::Transaction& transaction, const QString& table);

}
