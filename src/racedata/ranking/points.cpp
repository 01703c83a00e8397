#include "racedata/ranking/points.h"

namespace racedata {

double totalWon(const Rider& rider)
{
    double won = 0;
    for (const auto prize : prizesOfRider)
        won += rider.*prize;
    return won;
}

}
