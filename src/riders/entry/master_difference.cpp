#include "riders/entry/master_difference.h"

#include "platform/failure.h"
#include "platform/text/numbers.h"
#include "racedata/entries/registration.h"
#include "riders/other_stages.h"
#include "riders/texts.h"

namespace riders {

using racedata::Rider;

namespace {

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
    return changed ? std::optional(remark) : std::nullopt;
}

}

MastersData::MastersData(const RiderTable& inscripcio)
{
    if (inscripcio.isRace())
        entry_ = racedata::EntryRules::of(*inscripcio.race());
}

Rider MastersData::of(const Rider& inscrit, const Rider& delMaster, const racedata::TransferOptions& options)
{
    Rider after = inscripcioAmbDadesDe(inscrit, delMaster, options);
    if (entry_ && entry_->admitted.contains(inscrit.categoria) && !entry_->admitted.contains(after.categoria)) {
        kept_.append(QString("%1 %2 (%3)").arg(inscrit.dorsal).arg(inscrit.cognom1, after.categoria));
        after.categoria = inscrit.categoria;
    }
    if (after.dorsal != inscrit.dorsal)
        renumbered_.push_back(after);
    return after;
}

QString MastersData::remark(const platform::Database& database, const QString& table) const
{
    QStringList remarks;
    if (!kept_.isEmpty())
        remarks.append(text::categoriesOfMasterNotAdmitted.with(kept_.join(", ")));
    QMap<int, QString> repeated; // who else has the bib
    for (const Rider& rider : renumbered_)
        if (const auto other = entry_ ? comprovaDorsalEntrat(database, table, rider, *entry_) : std::nullopt)
            repeated.insert(rider.dorsal, other->message);
    if (renumbered_.size() == 1)
        remarks.append(repeated.values());
    else if (!repeated.isEmpty())
        remarks.append(text::repeatedBibs.with(int(repeated.size()), platform::textsOf(repeated.keys()).join(", ")));
    return remarks.join(u'\n');
}

std::optional<QString> apply(TransferAnswer answer, racedata::TransferOptions options, const RiderTable& inscripcio,
    const MasterDifference& difference)
{
    options.isSeen = answer != TransferAnswer::automatic;
    const auto& [master, delMaster, inscrit] = difference;
    switch (answer) {
    case TransferAnswer::canviarInscripcio:
    case TransferAnswer::automatic: {
        MastersData data(inscripcio);
        const auto changed = change(inscripcio, inscrit, data.of(inscrit, delMaster, options));
        const QString remark = data.remark(inscripcio.database(), inscripcio.name());
        return remark.isEmpty() ? changed : QString(changed.value_or(QString()) + u'\n' + remark).trimmed();
    }
    case TransferAnswer::canviarMaster:
        return change(master, delMaster, masterAmbDadesDeLaInscripcio(delMaster, inscrit, options))
            .value_or(text::masterKnowsMore);
    default:
        return {};
    }
}

}
