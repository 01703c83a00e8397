#pragma once
#include "common/race/race.h"
#include "common/series/registre_challenge.h"
#include "platform/text/text.h"

#include <array>

namespace setup {

/// A classification that is won at passes, as the settings of a race present it.
struct PassClassification {
    platform::Text titol;
    platform::Text pregunta; ///< for the number of passes
    platform::Text nomDelPas;
    QString common::RegistreCursa::*passos;
    QString common::RegistreCursa::*bonificacions; ///< a letter for each pass; none: never seconds
    QString common::RegistreChallenge::*segons; ///< what the series gives at its passes
    bool ports = false; ///< passes have a climb category
};
/// Mountain, intermediate sprints, special sprints, inter-lap passes, and one that the race names.
const std::array<PassClassification, 5>& passClassifications();

/// One pass as it is edited.
struct PassEntry {
    QString nom;
    QString port = "3ª"; ///< "FC", "1ª" to "4ª"
    bool bonifica = false; ///< seconds for the first
    bool operator==(const PassEntry&) const = default;
};
const QStringList& climbCategories();

std::vector<PassEntry> readPasses(const common::RegistreCursa& record, const PassClassification& classification);
void storePasses(common::Race& race, const PassClassification& classification, const std::vector<PassEntry>& passes);

/// Whether the race's series gives seconds at these passes.
bool givesSeconds(const common::Race& race, const PassClassification& classification);

}
