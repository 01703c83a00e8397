#include "timetrial/classification.h"

#include "printing/texts.h"
#include "timetrial/texts.h"

namespace timetrial {

namespace {

QString titleOfAll(racedata::TimingPoint at, bool general)
{
    static constexpr platform::Text ofPoints[] = {text::classificacioCursa, text::classificacio1PasIntermig,
        text::classificacio2PasIntermig, text::classificacio3PasIntermig, text::classificacio4RtPasIntermig};
    static constexpr platform::Text ofRuns[]
        = {text::classificacioGeneralDeLa1Serie, text::classificacioGeneralDeLa2Serie};
    return general ? text::classificacioGeneral : at.serie > 0 ? ofRuns[at.serie - 1] : ofPoints[at.point];
}

QString titleOfSet(int serie, bool general, const QString& set)
{
    static constexpr platform::Text ofRuns[] = {text::classificationOfSet, text::firstRunOfSet, text::secondRunOfSet};
    return (general ? text::generalOfSet : ofRuns[serie]).with(set.trimmed());
}

}

Classification calculaClasificacio(const Trial& trial, View view)
{
    Classification result{{}, trial.at(), view.general && trial.isDownhill(), {}};
    RankedBy by{.total = result.general};
    by.numCursa = view.race;
    if (view.set >= 0 && size_t(view.set) < trial.categorySets().size()) {
        const setup::CategoryEntry& set = trial.categorySets()[size_t(view.set)];
        by.categories = set.categories;
        result.at.point = 0;
        result.title = titleOfSet(result.at.serie, result.general, set.title);
    } else {
        result.title = titleOfAll(result.at, result.general);
    }
    by.at = result.at;
    for (const Place& place : trial.ranking(by))
        result.rows.push_back({place, trial.row(place.row)});
    return result;
}

}
