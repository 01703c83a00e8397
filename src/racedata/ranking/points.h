#pragma once
#include "racedata/rider.h"

#include <array>
#include <unordered_map>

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

/// A track meeting counts the points of its riders in four groups: all, endurance, sprinters, women.
inline constexpr std::array<double Rider::*, 4> trackGroups
    = {&Rider::puntsTotals, &Rider::puntsFondo, &Rider::puntsVelocidad, &Rider::puntsCategoria};

inline void sumaPuntsPista(std::vector<Rider>& riders)
{
    esborraColumna(riders, &Rider::puntsChallenge);
    for (const auto group : trackGroups)
        sumaColumna(riders, &Rider::puntsChallenge, group);
}

/// What riders won in a group of an event, with their places, to everybody who carries their bibs.
inline void posaPuntsPista(std::vector<Rider>& riders, const std::vector<Rider>& event, double Rider::*group)
{
    std::unordered_map<int, const Rider*> winners;
    for (const Rider& rider : event)
        if (rider.*group > 0)
            winners[rider.dorsal] = &rider;
    for (Rider& rider : riders)
        if (const auto winner = winners.find(rider.dorsal); winner != winners.end()) {
            rider.*group = winner->second->*group;
            rider.clasificacio = winner->second->clasificacio;
        }
}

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
