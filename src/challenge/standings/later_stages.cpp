#include "challenge/standings/later_stages.h"

#include "challenge/texts.h"
#include "common/race.h"
#include "common/stored_names.h"
#include "platform/failure.h"
#include "racedata/copies.h"

namespace challenge {

using racedata::Rider;
using racedata::Status;

namespace {

/// While the last stage is being ridden nobody has a place in it, and everybody looks withdrawn.
bool isProvisional(const Standings& standings)
{
    return std::ranges::all_of(
        standings.riders, [](const RiderStanding& rider) { return rider.ultimaClas == noPlace; });
}

/// By identity number: the stage in which a rider left the race, 0 for those who are in it.
QHash<QString, int> stagesOfLeaving(const Standings& standings)
{
    QHash<QString, int> stages;
    for (const RiderStanding& rider : standings.riders)
        stages.insert(rider.DNI.trimmed().toUpper(),
            rider.retirat != Status::withdrawn ? 0
                : rider.etapaRet > 0           ? rider.etapaRet
                                               : int(standings.races.size()));
    return stages;
}

/// `etapaRet` tells a withdrawal that was handed on from one that happened after the stages counted.
void handOnWithdrawals(platform::Transaction& stage, const QHash<QString, int>& left, int stagesCounted)
{
    const auto columns = racedata::columnsNamed<Rider>({"DNI", "retirat", "etapaRet"});
    for (const Rider& before : racedata::readRows<Rider>(stage, tables::riders, columns)) {
        const auto leftIn = left.constFind(before.DNI.trimmed().toUpper());
        const bool wasHandedOn
            = before.retirat == Status::withdrawn && before.etapaRet > 0 && before.etapaRet <= stagesCounted;
        if (leftIn == left.cend() || !(wasHandedOn || (before.retirat == Status::notArrived && *leftIn > 0)))
            continue;
        Rider after = before;
        after.retirat = *leftIn > 0 ? Status::withdrawn : Status::notArrived;
        after.etapaRet = *leftIn;
        racedata::changeRow(stage, tables::riders, before, after, columns);
    }
}

}

QStringList traspassaInscritsEtapes(const common::Series& series, const Standings& standings)
{
    const auto counted = int(standings.races.size());
    const QStringList names = series.raceNames();
    if (counted == 0 || counted >= names.size() || isProvisional(standings))
        return {};
    const common::Race last(series.installation(), series.raceFolder(counted));
    if (!last.record().isStageRace())
        return {};

    const QHash<QString, int> left = stagesOfLeaving(standings);
    QStringList problems;
    for (const QString& name : names.mid(counted)) {
        try {
            common::Race stage(series.installation(), series.file(name));
            stage.store(common::Change::riders, [&](platform::Transaction& transaction) {
                // A stage that has been ridden keeps its riders as they rode it.
                if (stage.database().number("SELECT count(*) FROM master WHERE retirat=''") == 0)
                    racedata::sincronitzaInscripcio(last.database(), transaction);
                handOnWithdrawals(transaction, left, counted);
            });
        } catch (const platform::Failure& failure) {
            problems.append(text::stageWithoutWithdrawals.with(name, failure.message()));
        }
    }
    return problems;
}

}
