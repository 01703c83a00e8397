#include "setup/scales/special_scales.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/row_of.h"
#include "setup/scales/scale.h"
#include "setup/texts.h"
#include "stored/texts.h"

#include <algorithm>
#include <cmath>

namespace setup {

namespace {

using common::RegistreCursa;

constexpr auto handedDown = "puntuacions especials.dat";

std::optional<QStringList> scalesOfSeries(const common::Race& race)
{
    const QString series = race.folderAround();
    // The new race's day, and so its number, may not be the right one yet.
    if (!race.record().isInSeries() || platform::folderNames(series).size() <= 1)
        return {};
    const auto lines = platform::readLines(platform::joined(series, handedDown));
    return lines && lines->size() >= qsizetype(specialScales().size()) ? lines : std::nullopt;
}

}

const std::array<SpecialScale, 10>& specialScales()
{
    using R = RegistreCursa;
    static const std::array<SpecialScale, 10> all = {{
        {text::muntanyaPortsFc, text::puntsRepartirPassosMuntanyaForaCategoria,
            text::entraNumeroCorredorsPuntuaranPortsFc, &R::puntsMuntanyaFC, 25},
        {text::muntanyaPortsDe1, text::puntsRepartirPassosMuntanya1Categoria, text::entraNumeroCorredorsPuntuaranPorts1,
            &R::puntsMuntanya1, 25},
        {text::muntanyaPortsDe2, text::puntsRepartirPassosMuntanya2Categoria, text::entraNumeroCorredorsPuntuaranPorts2,
            &R::puntsMuntanya2, 25},
        {text::muntanyaPortsDe3, text::puntsRepartirPassosMuntanya3Categoria, text::entraNumeroCorredorsPuntuaranPorts3,
            &R::puntsMuntanya3, 25},
        {text::muntanyaPortsDe4, text::puntsRepartirPassosMuntanya4Categoria, text::entraNumeroCorredorsPuntuaranPorts4,
            &R::puntsMuntanya4, 25},
        {text::metesVolants, text::puntsRepartirPassosMetesVolants, text::entraNumeroCorredorsPuntuaran,
            &R::puntsMetesVolants, 25},
        {text::esprintsEspecials, text::puntsRepartirPassosEsprintsEspecials, text::entraNumeroCorredorsPuntuaran,
            &R::puntsSprintsEspecials, 25},
        {text::regularitatEtapa, text::puntsRepartirClassificacioEtapa, text::entraNumeroCorredorsPuntuaran,
            &R::puntsRegularitatEtapa, 50},
        {text::regularitatSector, text::puntsRepartirClassificacioSector, text::entraNumeroCorredorsPuntuaran,
            &R::puntsRegularitatSector, 50},
        {text::sprintsPerPunts, text::puntsRepartirHaClassificacioSprintsPunts, text::entraNumeroCorredorsPuntuaran,
            &R::puntsSprints, 25},
    }};
    return all;
}

common::PointsScale usualScale(const common::Installation& installation, const SpecialScale& scale)
{
    const QString path = platform::joined(installation.folders().punts, scale.nom + ".pts");
    common::PointsScale result;
    for (const double points : Scale::read(path).value_or(Scale()).places)
        if (result.points.size() < size_t(scale.places))
            result.points.push_back(std::clamp(int(std::lround(points)), 0, 99));
    return result;
}

common::PointsScale sprintScale(const common::Installation& installation)
{
    return usualScale(installation, platform::rowOf(specialScales(), text::sprintsPerPunts, &SpecialScale::nom));
}

void carregaPuntsNova(common::Race& race)
{
    const auto lines = scalesOfSeries(race);
    race.changeRecord([&](RegistreCursa& record) {
        for (qsizetype line = 0; const SpecialScale& scale : specialScales())
            record.*scale.camp = lines ? lines->at(line++).trimmed() : usualScale(race.installation(), scale).text();
    });
}

void handDownScales(const RegistreCursa& record, const QString& seriesFolder)
{
    QStringList lines;
    for (const SpecialScale& scale : specialScales())
        lines.append((record.*scale.camp).leftJustified(3 + 2 * scale.places, u' ', true));
    platform::writeLines(platform::joined(seriesFolder, handedDown), lines);
}

}
