#include "riders/exchange/master_comparison.h"

#include "racedata/entries/registration.h"
#include "riders/other_stages.h"

namespace riders {

using racedata::Condition;
using racedata::Field;
using racedata::Rider;

MasterComparison::MasterComparison(RiderTable list, ListRows riders, RiderTable master, Of what)
    : list_(std::move(list))
    , riders_(std::move(riders))
    , master_(std::move(master))
    , what_(what)
    , options_{.canviarDorsal = what == Of::bibs}
{
    std::ranges::sort(riders_, standsBefore);
}

bool MasterComparison::differ(const Rider& holder, const Rider& rider) const
{
    if (what_ == Of::bibs)
        return holder.dorsal != rider.dorsal;
    const auto chipOf
        = [](const Rider& one) { return one.nTransponder.trimmed() == u'0' ? QString() : one.nTransponder.trimmed(); };
    return sonDiferents(holder, rider) || holder.federacio.trimmed() != rider.federacio.trimmed()
        || (!options_.noMirarTransponder && chipOf(holder) != chipOf(rider));
}

std::optional<MasterDifference> MasterComparison::next()
{
    while (place_ < riders_.size()) {
        const auto rider = racedata::findRider(list_.database(), list_.name(), riders_[place_++]->id);
        if (!rider)
            continue;
        const auto holder = what_ == Of::data
            ? findRider(master_.database(), master_.name(), Field::DNI, rider->DNI)
            : findRider(master_.database(), master_.name(), Field::llicencia, rider->llicencia);
        if (holder && differ(*holder, *rider)) {
            ++differences_;
            return MasterDifference{master_, *holder, *rider};
        }
    }
    return {};
}

void MasterComparison::answer(
    const MasterDifference& difference, TransferAnswer answer, const racedata::TransferOptions& options)
{
    options_ = options;
    if (answer == TransferAnswer::sortir)
        place_ = riders_.size();
    if (answer != TransferAnswer::automatic) {
        apply(answer, options, list_, difference);
        return;
    }

    std::vector<std::pair<Rider, Rider>> changes;
    for (std::optional each = difference; each; each = next()) {
        Rider after = inscripcioAmbDadesDelMaster(each->inscrit, each->delMaster, options);
        if (after.dorsal == 0)
            after.dorsal = each->inscrit.dorsal;
        changes.emplace_back(each->inscrit, after);
    }
    storeWithIdentities(list_, [&](platform::Transaction& transaction) {
        for (auto& [before, after] : changes) {
            if (after.DNI != before.DNI && comprovaDNIRepetit(transaction, list_.name(), after))
                after.DNI = before.DNI;
            if (after.DNI != before.DNI)
                canviaDNIProves(transaction, list_, before.DNI, after.DNI);
            canviaCorredor(transaction, list_.name(), before, after);
        }
    });
}

int marcaFederatsMaster(const RiderTable& list, const ListRows& riders, const RiderTable& master)
{
    std::vector<int> found;
    for (const ListRow& rider : riders)
        if (findRider(master.database(), master.name(), Field::DNI, rider->DNI))
            found.push_back(rider->id);
    list.store([&](platform::Transaction& transaction) {
        for (const int id : found)
            posaCamp(transaction, list.name(), "federado", "F", Condition::rider(id));
    });
    return int(found.size());
}

std::optional<Rider> holderNamed(const RiderTable& master, const Rider& rider, NameMatch match)
{
    Condition named{"cognom1=? AND nom=?", {rider.cognom1, rider.nom}};
    if (match != NameMatch::firstSurname)
        named = named && Condition{"categoria=?", {rider.categoria}};
    if (match == NameMatch::wholeNameAndCategory)
        named = named && Condition{"cognom2=?", {rider.cognom2}};
    const auto found = racedata::readRows<Rider>(master.database(), master.name(), racedata::entryColumns(),
        named.where() + " ORDER BY id LIMIT 1", named.values);
    return found.empty() ? std::nullopt : std::optional(found.front());
}

}
