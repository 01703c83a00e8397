#include "timetrial/leaving.h"

#include "common/stored_names.h"
#include "racedata/entries/rider_counts.h"
#include "racedata/ranking/resets.h"
#include "racedata/track/entrant.h"

namespace timetrial {

namespace {

void numeraArribadesPerTemps(platform::Transaction& transaction, const common::RegistreCursa& record)
{
    const Starters before = racedata::readStarters(transaction, tables::riders);
    Starters riders = before;
    racedata::renumeraArribades(riders, record);
    racedata::storeStarters(transaction, tables::riders, before, riders);
}

/// The track's windows read a time with its thousandths from one text, and list the riders as they started.
void handOverToTrack(Starters& starters, const TrackEvent& event)
{
    for (Starter& starter : starters) {
        const auto time = starter.time({});
        if (event.hasOnlyStartOrder() || time)
            starter.arribada = starter.orden;
        // A new draw has taken the times away; a look at the start order must not.
        if (event.isPursuit() && !time)
            starter.temps = racedata::noTrackTime;
        else if (time && !event.hasOnlyStartOrder())
            starter.temps = time->textWithThousandths();
    }
}

}

void handOverResults(Trial& trial, common::Job next)
{
    // The order of arrival follows the places, which the first change brings up to date.
    trial.reset([&](platform::Transaction& transaction) {
        racedata::marcaArribatsAmbTemps(transaction, trial.table());
        if (next == common::Job::classifications)
            racedata::marcaNoArribatsSenseTemps(transaction, trial.table());
    });
    trial.change([&](Starters& starters, platform::Transaction& transaction) {
        for (Starter& starter : starters)
            starter.arribada = starter.clasificacio;
        if (trial.track())
            handOverToTrack(starters, *trial.track());
        if (trial.isOfTeams() && !trial.startList().empty())
            numeraArribadesPerTemps(transaction, trial.race().record());
    });
    if (!trial.track())
        racedata::countRiders(trial.race());
}

}
