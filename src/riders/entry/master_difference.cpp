#include "riders/entry/master_difference.h"

#include "platform/failure.h"
#include "riders/other_stages.h"
#include "riders/texts.h"

namespace riders {

using racedata::Rider;

namespace {

/// Two riders may be about to exchange theirs, so that nothing is refused.
QString whoElseHasBib(const RiderTable& table, const Rider& before, const Rider& after)
{
    if (!table.isRace() || after.dorsal == before.dorsal)
        return {};
    const auto other
        = comprovaDorsalEntrat(table.database(), table.name(), after, racedata::EntryRules::of(*table.race()));
    return other ? other->message : QString();
}

std::optional<QString> change(const RiderTable& table, const Rider& before, const Rider& after)
{
    bool changed = false;
    const QString remark = storeWithIdentities(table, [&](platform::Transaction& transaction) {
        if (table.isRace() && after.DNI != before.DNI) {
            if (const auto taken = comprovaDNIRepetit(transaction, table.name(), after))
                throw platform::Failure(taken->message);
        }
        changed = racedata::canviaCorredor(transaction, table.name(), before, after);
    });
    if (!changed)
        return {};
    QStringList remarks = {remark, whoElseHasBib(table, before, after)};
    remarks.removeAll({});
    return remarks.join(u'\n');
}

}

MastersData::MastersData(const RiderTable& inscripcio)
    : admitted_(inscripcio.isRace() ? racedata::EntryRules::of(*inscripcio.race()).admitted : common::CategorySet())
{
}

Rider MastersData::of(const Rider& inscrit, const Rider& delMaster, racedata::TransferOptions options)
{
    if (admitted_.contains(inscrit.categoria) && !admitted_.contains(delMaster.categoria)
        && !options.noCanviarCategoria) {
        options.noCanviarCategoria = true;
        kept_.append(QString("%1 %2 (%3)").arg(inscrit.dorsal).arg(inscrit.cognom1, delMaster.categoria));
    }
    return inscripcioAmbDadesDelMaster(inscrit, delMaster, options);
}

QString MastersData::remark() const
{
    return kept_.isEmpty() ? QString() : text::categoriesOfMasterNotAdmitted.with(kept_.join(", "));
}

std::optional<QString> apply(TransferAnswer answer, const racedata::TransferOptions& options,
    const RiderTable& inscripcio, const MasterDifference& difference)
{
    const auto& [master, delMaster, inscrit] = difference;
    switch (answer) {
    case TransferAnswer::canviarInscripcio:
    case TransferAnswer::automatic: {
        MastersData data(inscripcio);
        const auto remark = change(inscripcio, inscrit, data.of(inscrit, delMaster, options));
        return data.remark().isEmpty() ? remark : QString(remark.value_or(QString()) + u'\n' + data.remark()).trimmed();
    }
    case TransferAnswer::canviarMaster:
        return change(master, delMaster, masterAmbDadesDeLaInscripcio(delMaster, inscrit, options));
    default:
        return {};
    }
}

}
