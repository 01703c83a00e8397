#include "racedata/entries/withdrawals.h"

#include "common/race/race_folder.h"
#include "common/stored_names.h"
#include "platform/tables/former_files.h"
#include "racedata/conditions.h"
#include "racedata/ranking/resets.h"

namespace racedata {

namespace {

/// Who was not at the start stays out.
void takeBack(platform::Transaction& transaction, const Condition& left)
{
    const Condition hasLeft = Condition::hasWithdrawn() && !Condition::didNotStart();
    reinicia(transaction, tables::riders, {"retirat", "etapaRet"}, hasLeft && left);
}

}

bool hadLeftBefore(const Rider& rider, int stage)
{
    return rider.retirat == Status::withdrawn && !rider.didNotStart() && rider.etapaRet > 0 && rider.etapaRet != stage;
}

void takePlaceInSeries(common::Race& race)
{
    const int before = race.record().numEtapa, now = common::numberInSeries(race.folder());
    if (before == now)
        return;
    race.store(common::Change::riders, [&](platform::Transaction& transaction) {
        platform::changeTogether(transaction, {files::raceRecord});
        // The numbers change places: who had left a stage that is gone or moved must not get that of this one.
        if (before > 0)
            transaction.run(
                "UPDATE master SET etapaRet=?-etapaRet WHERE etapaRet IN (?,?)", {before + now, before, now});
        race.changeRecord([&](common::RegistreCursa& record) { record.numEtapa = now; });
    });
}

bool hasBeenRidden(const common::Race& stage)
{
    return stage.database().number("SELECT count(*) FROM master WHERE retirat='' OR (retirat='R' AND etapaRet=?)",
               {stage.record().numEtapa})
        > 0;
}

void takeBackWhoHadLeft(common::Race& stage, int first)
{
    stage.store(common::Change::riders, [&](platform::Transaction& transaction) {
        takeBack(transaction, {"etapaRet>=? AND etapaRet NOT IN (0,?)", {first, stage.record().numEtapa}});
    });
}

void takeBackWhoHadLeft(platform::Transaction& standings, int first)
{
    takeBack(standings, {"etapaRet>=?", {first}});
}

}
