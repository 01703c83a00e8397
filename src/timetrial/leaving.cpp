#include "timetrial/leaving.h"

#include "common/stored_names.h"
#include "racedata/conditions.h"

namespace timetrial {

using racedata::Status;

namespace {

/// Team classifications compare it with their least number of riders; a team without a time has none, or it would lead.
constexpr int ridersCountedForATeam = 3;

void markArrivals(Starters& starters, bool othersHaveNotArrived)
{
    for (Starter& starter : starters) {
        if (starter.retirat == Status::withdrawn)
            continue;
        if (starter.total())
            starter.retirat = Status::arrived;
        else if (othersHaveNotArrived)
            starter.retirat = Status::notArrived;
    }
}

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
        if (event.isPursuit())
            starter.temps = "xx:xx:xx:xxx";
        else if (time && !event.hasOnlyStartOrder())
            starter.temps = time->textWithThousandths();
    }
}

}

void handOverResults(Trial& trial, common::Job next)
{
    // The order of arrival follows the places, which the first change brings up to date.
    trial.change([&](Starters& starters, platform::Transaction&) {
        markArrivals(starters, next == common::Job::classifications);
    });
    trial.change([&](Starters& starters, platform::Transaction& transaction) {
        for (Starter& starter : starters)
            starter.arribada = starter.clasificacio;
        if (trial.track())
            handOverToTrack(starters, *trial.track());
        if (trial.isOfTeams()) {
            racedata::posaCamp(transaction, tables::teams, "numeroClas", 0);
            racedata::posaCamp(transaction, tables::teams, "numeroClas", ridersCountedForATeam, {"temps<>''", {}});
            if (!trial.startList().empty())
                numeraArribadesPerTemps(transaction, trial.race().record());
        }
    });
}

}
