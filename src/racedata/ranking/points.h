#pragma once
#include "racedata/rider.h"

#include <array>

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

/// What a rider can win in one race, in euros: prizes and allowances.
inline constexpr std::array prizesOfRider
    = {&Rider::premiGeneral, &Rider::premiCategoria, &Rider::premiMuntaya, &Rider::premiMetesVolants,
        &Rider::premiEsprintEspecial, &Rider::premiInterVolta, &Rider::premiClasEspecial, &Rider::premiClas1,
        &Rider::premiClas2, &Rider::premiClas3, &Rider::premiClas4, &Rider::premiDieta, &Rider::premiDieta2};
double totalWon(const Rider& rider);

}
