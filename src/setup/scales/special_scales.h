#pragma once
#include "common/race/race.h"
#include "common/values/scales.h"
#include "platform/text/text.h"

#include <array>

namespace setup {

/// The points of a special classification. Every installation has a usual scale for each, in a
/// file of its name; a race keeps its own in its record.
struct SpecialScale {
    platform::Text nom;
    platform::Text titol;
    platform::Text pregunta; ///< for the number of places
    QString common::RegistreCursa::*camp;
    int places; ///< as many as the field holds
};
const std::array<SpecialScale, 10>& specialScales();

/// The usual scale; no places without its file.
common::PointsScale usualScale(const common::Installation& installation, const SpecialScale& scale);

/// What the places of a sprint are worth in a points race.
common::PointsScale sprintScale(const common::Installation& installation);

/// Gives a new race its scales: the usual ones, or those that the first race of its series handed down.
void carregaPuntsNova(common::Race& race);
/// Hands the scales of a race down to the later ones of its series.
void handDownScales(const common::RegistreCursa& record, const QString& seriesFolder);

}
