#pragma once
#include "common/series/registre_challenge.h"
#include "racedata/rider.h"

#include <array>

namespace challenge {

/// A classification of the riders who are marked for it; a series may hold two. The members name where its values
/// stand.
struct MarkedClassification {
    QString common::RegistreChallenge::*marca; ///< "S" when it is held
    QString common::RegistreChallenge::*nom; ///< behind "*"
    QString common::RegistreChallenge::*maillot;
    QString racedata::Rider::*mark; ///< "*" for those who take part
    double racedata::Rider::*premi;

    bool isHeld(const common::RegistreChallenge& settings) const { return settings.*marca == u"S"; }
    QString name(const common::RegistreChallenge& settings) const { return (settings.*nom).mid(1); }
    bool has(const racedata::Rider& rider) const { return rider.*mark == u"*"; }
};

inline constexpr std::array<MarkedClassification, 2> markedClassifications = {{
    {&common::RegistreChallenge::marcaPrimer1, &common::RegistreChallenge::nomPrimer1,
        &common::RegistreChallenge::maillotPrimer1, &racedata::Rider::clas1, &racedata::Rider::premiClas1},
    {&common::RegistreChallenge::marcaPrimer2, &common::RegistreChallenge::nomPrimer2,
        &common::RegistreChallenge::maillotPrimer2, &racedata::Rider::clas2, &racedata::Rider::premiClas2},
}};

}
