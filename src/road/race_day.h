#pragma once
#include "common/race.h"
#include "racedata/classification.h"

/// An event is one race or up to nine that are ridden together and classified apart.
namespace road {

struct RaceOfTheDay {
    int number = 0; ///< 0 when the event is one race
    common::RegistreCursa record; ///< with the type and the order that hold for this race
    common::RaceKind kind;
    racedata::Field field; ///< who rides in it
};

/// In their order.
std::vector<RaceOfTheDay> racesOfTheDay(const common::RegistreCursa& record, const common::Installation& installation);

}
