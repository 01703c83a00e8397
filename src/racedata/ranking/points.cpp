#include "racedata/ranking/points.h"

namespace racedata {

double totalWon(const Rider& rider)
{
    double won = 0;
    for (const auto prize :
        {&Rider::premiGeneral, &Rider::premiCategoria, &Rider::premiMuntaya, &Rider::premiMetesVolants,
            &Rider::premiEsprintEspecial, &Rider::premiInterVolta, &Rider::premiClasEspecial, &Rider::premiClas1,
            &Rider::premiClas2, &Rider::premiClas3, &Rider::premiClas4, &Rider::premiDieta, &Rider::premiDieta2})
        won += rider.*prize;
    return won;
}

}
