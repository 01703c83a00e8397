#pragma once
#include "common/race/race.h"
#include "common/series/registre_challenge.h"
#include "platform/text/text.h"
#include "racedata/ranking/passes.h"

#include <array>

namespace setup {

/// A classification that is won at passes, as the settings of a race present it.
struct PassClassification {
    platform::Text titol;
    platform::Text pregunta; ///< for the number of passes
    platform::Text nomDelPas;
    racedata::PassFields fields;
    QString common::RegistreChallenge::*segons; ///< what the series gives at its passes

    /// Its passes have a climb category.
    bool isMountain() const { return fields.kind == racedata::Special::muntanya; }
};
/// Mountain, intermediate sprints, special sprints, inter-lap passes, and one that the race names.
const std::array<PassClassification, 5>& passClassifications();

/// One pass as it is edited.
struct PassSetting {
    QString nom;
    QString port = "3ª"; ///< "FC", "1ª" to "4ª"
    bool bonifica = true; ///< seconds for the first, as the series gives them
    bool operator==(const PassSetting&) const = default;
};
const QStringList& climbCategories();

std::vector<PassSetting> readPasses(const common::RegistreCursa& record, const PassClassification& classification);
void storePasses(common::Race& race, const PassClassification& classification, const std::vector<PassSetting>& passes);

/// Whether the race's series gives seconds at these passes.
bool givesSeconds(const common::Race& race, const PassClassification& classification);

}
