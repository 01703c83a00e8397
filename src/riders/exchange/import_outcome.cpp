#include "riders/exchange/import_outcome.h"

#include "riders/changes/repeated_bibs.h"
#include "riders/list/list_remarks.h"
#include "riders/texts.h"

namespace riders {

RidersElsewhere RidersElsewhere::of(const RiderList& list)
{
    const int all = racedata::countRows(list.table().database(), list.table().name());
    return {all - int(list.rows().size()), list.notAdmitted()};
}

QStringList outcomeOf(const ImportReport& report, const RiderList& list, const RidersElsewhere& before)
{
    QStringList outcome = {report.outcome()};
    if (report.changed > 0)
        outcome.append(text::importChanged.with(report.changed));
    const RidersElsewhere now = RidersElsewhere::of(list);
    const bool areUnlisted = now.unlisted > before.unlisted, areNotAdmitted = now.notAdmitted > before.notAdmitted;
    if (areUnlisted)
        outcome.append(text::importNotListed.with(now.unlisted - before.unlisted));
    else if (areNotAdmitted)
        outcome.append(text::notAdmitted + QString(": %1.").arg(now.notAdmitted - before.notAdmitted));
    const auto& race = list.table().race();
    if (race && (areUnlisted || areNotAdmitted) && now.notAdmitted > 0)
        outcome.append(whatToDoWithNotAdmitted(list));
    if (race && race->record().takesDayLicences() && report.takenAsFederated > 0)
        outcome.append(text::takenAsFederated.with(
            report.takenAsFederated, text::marcarFederads.caption(), text::marcarCompeticio.caption()));
    outcome.append(report.toCheck);
    if (race && report.taken > 0)
        outcome.append(comprovaDorsalsRepetits(*race));
    outcome.removeAll({});
    return outcome;
}

}
