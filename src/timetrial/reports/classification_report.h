#pragma once
#include "common/office/print_titles.h"
#include "timetrial/classification.h"

namespace timetrial {

/// The points on the way whose times are printed beside the result, 1 to 4.
using Splits = std::vector<int>;
Splits pointsWithTimes(const Trial& trial);

/// One race behind the other, each with its kilometres. No lines when nobody is classified.
QStringList escriureClassificacioCRI(const Trial& trial, const Classification& classification,
    const common::PrintTitles& titles, const Splits& splits = {});

}
