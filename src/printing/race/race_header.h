#pragma once
#include "common/office/print_titles.h"
#include "common/race/registre_cursa.h"

#include <QStringList>

namespace printing {

using common::Title;

/// The data sheet of a race: who, where, how far, how fast, how many. It stands in
/// "dadesCursa.txt" of the race's folder and above its results. `race` is the race of a split
/// event, 0 when the event is one race; `premis` the total prize money.
QStringList escriureDadesCursa(
    const common::RegistreCursa& record, int race, double premis, const common::PrintTitles& titles);

}
