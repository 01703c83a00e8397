#include "riders/exchange/master_comparison.h"

#include "platform/text/in_lines.h"
#include "racedata/entries/find_rider.h"
#include "racedata/entries/identities.h"
#include "racedata/entries/registration.h"
#include "racedata/entries/same_person.h"
#include "riders/change_of_riders.h"
#include "riders/changes/list_changes.h"

namespace riders {

using platform::Database;
using racedata::Condition;
using racedata::Field;
using racedata::Rider;

MasterComparison::MasterComparison(const RiderTable& list, ListRows riders, const RiderTable& master, Of what)
    : options{.canviarDorsal = what == Of::bibs}
    , list_{list.database().path(), list.name()}
    , master_{master.database().path(), master.name()}
    , elsewhere_(OtherLists::of(list))
    , event_(list.eventPlan())
    , data_(list)
    , what_(what)
{
    std::ranges::sort(riders, standsBefore);
    for (const ListRow& rider : riders)
        ids_.push_back(rider->id);
}

bool MasterComparison::differ(const Rider& holder, const Rider& rider) const
{
    if (what_ == Of::bibs)
        return holder.dorsal > 0 && holder.dorsal != rider.dorsal;
    const Rider after = inscripcioAmbDadesDe(rider, holder, options);
    return sonDiferents(after, rider) || after.federacio.trimmed() != rider.federacio.trimmed()
        || chipOf(after) != chipOf(rider);
}

std::optional<MasterComparison::Pair> MasterComparison::nextIn(
    const Database& list, const Database& master, const platform::Reached& reached)
{
    while (place_ < ids_.size() && !platform::isGivenUp(reached, qint64(place_), qint64(ids_.size()))) {
        const auto rider = racedata::findRider(list, list_.table, ids_[place_++]);
        if (!rider)
            continue;
        const Field key = what_ == Of::data ? Field::DNI : Field::llicencia;
        const auto holder = racedata::findSamePerson(master, master_.table, key, *rider);
        if (holder && differ(*holder, *rider)) {
            ++differences_;
            return Pair{*holder, *rider};
        }
    }
    return {};
}

std::optional<MasterComparison::Pair> MasterComparison::next(const platform::Reached& reached)
{
    if (!listRead_)
        listRead_ = std::make_shared<Database>(list_.path, Database::Mode::readOnly);
    if (!masterRead_)
        masterRead_ = std::make_shared<Database>(master_.path, Database::Mode::readOnly);
    options.isSeen = true;
    return nextIn(*listRead_, *masterRead_, reached);
}

QString MasterComparison::changeTheRest(const platform::Reached& reached)
{
    --place_;
    --differences_;
    options.isSeen = false;
    const Database master(master_.path, Database::Mode::readOnly);
    Database list(list_.path);
    list.number("PRAGMA cache_spill=OFF"); // the master may lie in the same file
    platform::Transaction transaction(list);
    ChangeOfIdentities identities(transaction, elsewhere_);
    ChangeOfRiders change(transaction, event_);
    while (const auto pair = nextIn(list, master, reached)) {
        const Rider& before = pair->inscrit;
        Rider after = data_.of(before, pair->delMaster, options);
        if (after.DNI != before.DNI && comprovaDNIRepetit(transaction, list_.table, after))
            after.DNI = before.DNI;
        canviaCorredor(transaction, list_.table, before, after);
    }
    if (platform::isGivenUp(reached))
        return {};
    QStringList remarks = change.follow() << data_.remark(transaction, list_.table);
    identities.passOn();
    transaction.commit();
    return platform::inLines(remarks);
}

int marcaFederatsMaster(const QString& database, const QString& table, const ListRows& riders,
    const racedata::MasterChoice& master, const platform::Reached& reached)
{
    const platform::Database holders(master.path, platform::Database::Mode::readOnly);
    std::vector<int> found;
    const auto look = [&](const ListedRider& rider) {
        if (racedata::isOwnNumber(rider.DNI) && !racedata::ridersNamedBy(holders, master.table, rider.DNI).isEmpty())
            found.push_back(rider.id);
    };
    if (!walk(riders, reached, look))
        return 0;
    platform::Database list(database);
    list.number("PRAGMA cache_spill=OFF"); // windows can read the file until the commit
    platform::Transaction transaction(list);
    for (const int id : found)
        posaCamp(transaction, table, "federado", "F", Condition::rider(id));
    if (platform::isGivenUp(reached))
        return 0;
    transaction.commit();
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
