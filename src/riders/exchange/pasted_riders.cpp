#include "riders/exchange/pasted_riders.h"

#include "racedata/entries/tidied.h"
#include "riders/exchange/names_in_one_cell.h"
#include "riders/exchange/nation_and_birth.h"

#include <algorithm>

namespace riders::imports {

using racedata::fillIn;
using racedata::Rider;

namespace {

/// By the first letters of "Hombre" or "Varón" and "Mujer". Without an "H" or "V" the "M" is a man's, as in our own
/// lists.
bool tellsWomenByM(const ImportLines& lines, const Form& form)
{
    const int place = placeOf("sexe", form);
    const auto isMan = [place](const ImportLine& line) {
        return line.field(place).toUpper() == u'H' || line.field(place).toUpper() == u'V';
    };
    const auto isWoman = [place](const ImportLine& line) { return letterOfSex(line.field(place)) == u'F'; };
    return std::ranges::any_of(lines, isMan) && std::ranges::none_of(lines, isWoman);
}

}

PastedRiders::PastedRiders(const ImportLines& lines, int numCursa)
    : headings_(lines)
    , numCursa_(numCursa)
    , womenAreM_(tellsWomenByM(lines, headings_.form))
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
    rider.sexe = womenAreM_ && rider.sexe.toUpper() == u'M' ? "F" : letterOfSex(rider.sexe);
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
