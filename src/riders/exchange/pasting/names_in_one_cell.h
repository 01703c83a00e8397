#pragma once
#include "racedata/rider.h"

/// Sheets have several names of a rider in one cell, where our lists have a column for each.
namespace riders::imports {

enum class NamesInOneCell {
    none,
    surnames, ///< "Mas Puig", in `cognom1`
    all, ///< "Pau Mas Puig" or "MAS PUIG Pau", in `cognom1`
};
/// Gives him his first name and his surnames, each in its column. "Mas Puig, Pau" is divided wherever it stands.
/// Without a first name it is a team.
void divideNames(racedata::Rider& rider, NamesInOneCell names);

}
