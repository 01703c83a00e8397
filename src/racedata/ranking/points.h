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

}
