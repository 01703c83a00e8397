#pragma once
#include "racedata/rider.h"

/// Sums over whole columns of points and prizes, on riders and on teams alike.
namespace racedata {

/// `sumaColumna(riders, &Rider::puntsRegularitat, &Rider::puntsMV)` adds the second column to the first.
template <class Entry, class Sum, class Other>
void sumaColumna(std::vector<Entry>& rows, Sum Entry::*column, Other Entry::*other)
{
    for (Entry& row : rows)
        row.*column += row.*other;
}

template <class Entry, class Number>
void esborraColumna(std::vector<Entry>& rows, Number Entry::*column)
{
    for (Entry& row : rows)
        row.*column = 0;
}

/// All prizes and allowances of a rider in one race, in euros.
double totalWon(const Rider& rider);

/// Who can still win the regularity: a withdrawn rider counts with what one more stage would
/// have brought him. Marks those who reach the leader's points.
inline void marcaPosiblesGuanyadors(std::vector<Rider>& riders, double oneStage, double leader)
{
    for (Rider& rider : riders) {
        if (rider.retirat == Status::withdrawn)
            rider.maxreg = rider.puntsReg + oneStage;
        if (rider.maxreg >= leader)
            rider.posibleGuanya = "Si";
    }
}

}
