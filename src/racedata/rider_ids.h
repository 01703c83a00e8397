#pragma once
#include "platform/tables/database.h"

/// A race remembers by their ids what its riders had.
namespace racedata {

/// In older races whoever is registered next gets the id of a deleted rider.
bool keepsIds(const platform::Database& race);

/// So that nobody gets what the table `kept` has of a deleted one there.
void forgetDeletedRiders(platform::Transaction& riders, const QString& kept);

}
