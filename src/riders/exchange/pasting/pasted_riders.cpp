#include "riders/exchange/pasting/pasted_riders.h"

#include "racedata/entries/tidied.h"
#include "riders/exchange/pasting/names_in_one_cell.h"
#include "riders/exchange/pasting/nation_and_birth.h"

namespace riders::imports {

using racedata::fillIn;
using racedata::Rider;

PastedRiders::PastedRiders(const ImportLines& lines, int numCursa, bool onlyWomenRide)
    : headings_(lines)
    , numCursa_(numCursa)
    , sexes_(lines, headings_.form, onlyWomenRide)
{
}

bool PastedRiders::hasSoundBirth(const ImportLine& line) const
{
    const QString birth = line.field(headings_.birth);
    return birth.isEmpty() || !birthDigits(birth).isEmpty();
}

Rider PastedRiders::riderOf(const ImportLine& line) const
{
    Rider rider = imports::riderOf(line, headings_.form);
    const auto has = [&line](int place) { return !line.field(place).isEmpty(); };
    divideNames(rider,
        has(headings_.wholeName)      ? NamesInOneCell::all
            : has(headings_.surnames) ? NamesInOneCell::surnames
                                      : NamesInOneCell::none);
    if (rider.numCursa == 0)
        rider.numCursa = numCursa_;
    rider.sexe = sexes_.letterOf(rider.sexe);
    rider.nacio = nationOf(rider.nacio);
    if (has(headings_.birth))
        rider.codiUCI = rider.nacio + birthDigits(line.field(headings_.birth));
    for (const auto number : {&Rider::DNI, &Rider::llicencia, &Rider::codiUCI, &Rider::mobil})
        if (hasCutNumber(rider.*number))
            (rider.*number).clear();
    if (!racedata::isOwnNumber(rider.DNI) && !racedata::isMakeshift(rider.DNI)) // "PENDENT", "00000000T"
        rider.DNI.clear();
    fillIn(rider.llicencia, rider.DNI);
    rider.DNI = racedata::withoutLastLetters(rider.DNI);
    return rider;
}

}
