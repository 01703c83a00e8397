#pragma once
#include "common/race/race.h"
#include "racedata/conditions.h"

/// Puts riders back into the state from which results are entered or computed again.
namespace racedata {

/// What kind of race a reset has to respect.
struct ResetRules {
    common::RaceKind kind = {};
    bool isTrackMeeting = false;
    bool isStageRace = false; ///< whoever has withdrawn stays so, and places come from the times

    static ResetRules of(const common::Race& race);
};

/// Columns as they are before anybody has started: "A" for `retirat`, else 0 or empty.
void reinicia(
    platform::Transaction& transaction, const QString& table, const QStringList& columns, const Condition& rows = {});

/// Places, ties, gaps, prizes and pass points, before a classification.
void esborraClassificacio(platform::Transaction& transaction, const QString& table, const ResetRules& rules);
/// All that the finish has brought.
void esborraResultats(platform::Transaction& transaction, const QString& table, const ResetRules& rules);
/// Everybody is still on the road; in a stage race only those who had arrived.
void tornaNoArribats(platform::Transaction& transaction, const QString& table, const ResetRules& rules);
/// Times, places and order; of one club, or of all when it is empty.
void esborraTemps(platform::Transaction& transaction, const QString& table, const QString& club = {});
/// Lapped riders, before the laps are counted again.
void esborraCorredorsDoblats(platform::Transaction& transaction, const QString& table);
/// One rider's whole result, his withdrawal too.
void esborraCorredor(platform::Transaction& transaction, const QString& table, const Condition& rider);
/// After riders have come in from another race: everybody starts, also in a stage race, whose list is that of its first
/// stage.
void inicialitzaResultats(platform::Transaction& transaction, const QString& table);

/// Whoever has a total time has arrived, whoever has none has not; withdrawn riders stay so.
void marcaArribatsAmbTemps(platform::Transaction& transaction, const QString& table, const Condition& riders = {});
void marcaNoArribatsSenseTemps(platform::Transaction& transaction, const QString& table, const Condition& riders = {});

/// The second run of a downhill: its start order and all that was timed in it.
void esborraSegonaManga(platform::Transaction& transaction, const QString& table);

}
