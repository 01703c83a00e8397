#pragma once
#include "common/office/installation.h"
#include "common/race/registre_cursa.h"

namespace common {

/// What the words of the record mean.
inline RaceKind kindOf(const RegistreCursa& record, const Installation& installation)
{
    return {installation.raceType(record.modalitat), installation.raceCategory(record.categoriaCursa),
        record.tipusEscenari == "Circuito"};
}

}
