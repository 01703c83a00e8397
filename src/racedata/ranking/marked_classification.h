#pragma once
#include "common/race/registre_cursa.h"
#include "racedata/rider.h"

#include <array>

namespace racedata {

/// A classification of the riders who are marked for it; a race may hold four. The members name where its values stand.
struct MarkedClassification {
    QString common::RegistreCursa::*stored; ///< "*" and the name when it is held
    QString Rider::*mark; ///< "*" for those who take part
    double Rider::*premi;

    bool isHeld(const common::RegistreCursa& record) const { return (record.*stored).startsWith(u'*'); }
    QString name(const common::RegistreCursa& record) const { return (record.*stored).mid(1).trimmed(); }
    bool has(const Rider& rider) const { return rider.*mark == u"*"; }
};

inline constexpr std::array<MarkedClassification, 4> markedClassifications = {{
    {&common::RegistreCursa::nomClas1, &Rider::clas1, &Rider::premiClas1},
    {&common::RegistreCursa::nomClas2, &Rider::clas2, &Rider::premiClas2},
    {&common::RegistreCursa::nomClas3, &Rider::clas3, &Rider::premiClas3},
    {&common::RegistreCursa::nomClas4, &Rider::clas4, &Rider::premiClas4},
}};

}
