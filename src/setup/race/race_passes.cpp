#include "setup/race/race_passes.h"

#include "common/series/series_record.h"
#include "common/values/scales.h"
#include "setup/race/pass_orders.h"
#include "setup/texts.h"
#include "stored/texts.h"

namespace setup {

using common::PassList;
using common::RegistreChallenge;
using common::RegistreCursa;

namespace {

PassList::Kind kindOf(const PassClassification& classification)
{
    return classification.isMountain() ? PassList::Kind::mountain : PassList::Kind::plain;
}

}

const std::array<PassClassification, 5>& passClassifications()
{
    using S = RegistreChallenge;
    using racedata::passFields;
    static const std::array<PassClassification, 5> all = {{
        {text::premiDeLaMuntanya, text::numeroDePassos, text::nomDelPort, passFields[0], &S::bonifMuntanya},
        {text::metesVolants556, text::numeroDeMetesVolants, text::nomDeLaMetaVolant, passFields[1],
            &S::bonifMetesVolants},
        {text::esprintsEspecials557, text::numeroEsprintsEspecials, text::nomDeEsprintEspecial, passFields[2],
            &S::bonifEsprints},
        {text::interVolta534, text::numeroDePasosInterVolta, text::nomDeLaInterVolta, passFields[3], nullptr},
        {text::classificacioEspecial, text::numeroDePassosDelPremi, text::nomDelPremi, passFields[4], nullptr},
    }};
    return all;
}

const QStringList& climbCategories()
{
    static const QStringList all = {"FC", "1ª", "2ª", "3ª", "4ª"};
    return all;
}

std::vector<PassSetting> readPasses(const RegistreCursa& record, const PassClassification& classification)
{
    std::vector<PassSetting> entries;
    for (const auto& pass : PassList::parse(record.*classification.fields.passes, kindOf(classification)).passes) {
        const qsizetype place = qsizetype(entries.size());
        // Only an "N" says that there are no seconds.
        const bool seconds
            = classification.fields.bonuses && (record.*classification.fields.bonuses).mid(place, 1) != "N";
        entries.push_back({pass.name, pass.climb, seconds});
    }
    return entries;
}

void storePasses(common::Race& race, const PassClassification& classification, const std::vector<PassSetting>& passes)
{
    PassList list;
    QString seconds;
    for (const PassSetting& pass : passes) {
        list.passes.push_back({pass.nom, classification.isMountain() ? pass.port : QString()});
        seconds += pass.bonifica ? u'S' : u'N';
    }
    changePasses(race, [&](RegistreCursa& record) {
        record.*classification.fields.passes = list.text(kindOf(classification));
        if (classification.fields.bonuses)
            record.*classification.fields.bonuses = seconds;
    });
}

bool givesSeconds(const common::Race& race, const PassClassification& classification)
{
    if (!classification.segons || !race.record().isInSeries())
        return false;
    const RegistreChallenge series = common::readSeriesRecord(race.folderAround());
    return !(series.*classification.segons).trimmed().isEmpty();
}

}
