#pragma once
#include "common/series/series.h"
#include "platform/reached.h"

/// Two reports that look into the registration lists of all races of a series. They only read; a race that cannot be
/// read is named, and the next one follows.
namespace challenge {

/// Race by race, the riders whose first surname holds this text, whatever its case and accents.
QStringList buscarCorredorCognom(
    const common::Series& series, const QString& sought, const platform::Reached& goOn = {});

/// For each rider of the standings and each race: whether he took part, whether he had the cup mark, what he scored.
QStringList historialCorredor(const common::Series& series, const platform::Reached& goOn = {});

}
