#include "racedata/entries/rider_counts.h"

#include "common/stored_names.h"
#include "racedata/arrivals/arrivals.h"
#include "racedata/kind_rules.h"

namespace racedata {

namespace {

std::map<Status, int> ridersByStatus(const common::Race& event)
{
    std::map<Status, int> riders;
    if (!rules::isRelay.holdsFor(event.kind())) {
        for (const Rider& rider : readRows<Rider>(event.database(), tables::riders, columnsNamed<Rider>({"retirat"})))
            ++riders[rider.retirat];
        return riders;
    }
    std::vector<EventRace> races = racesIn(event);
    if (races.empty())
        races.emplace_back();
    for (const EventRace& each : races) {
        const auto race = Arrivals::read(event.database(), each, event.kind(), tiedPoints(event.record()));
        for (const auto& rider : race.riders())
            ++riders[race.statusOf(*rider)];
    }
    return riders;
}

}

void countRiders(common::Race& race)
{
    auto riders = ridersByStatus(race);
    const int registered = countRows(race.database(), tables::riders);
    race.changeRecord([&](common::RegistreCursa& record) {
        record.inscrits = registered;
        record.classificats = riders[Status::arrived];
        record.foraControl = riders[Status::outsideLimit];
        record.retirats = registered - record.classificats - record.foraControl;
    });
}

bool anybodyHasArrived(const common::Race& race)
{
    return race.database().number("SELECT count(*) FROM master WHERE retirat=''") > 0;
}

}
