#include "riders/rider_entry.h"

#include "platform/failure.h"
#include "platform/numbers.h"
#include "platform/paths.h"
#include "racedata/transponders.h"
#include "riders/texts.h"
#include "riders/track_events.h"

#include <algorithm>

namespace riders {

using platform::Transaction;
using racedata::Condition;
using racedata::Field;
using racedata::Finding;
using racedata::Masters;

namespace {

/// A text typed in vain is an identity number, unless it is a bib or a name.
void placeSought(Rider& rider, const QString& sought)
{
    constexpr int aboveBibs = 10000;
    const QString text = racedata::tidied(sought.trimmed()).toUpper();
    const auto number = platform::parseWhole(text);
    const bool hasDigit = std::any_of(text.begin(), text.end(), [](QChar sign) { return sign.isDigit(); });
    if (!hasDigit)
        rider.cognom1 = text;
    else if (!number || *number >= aboveBibs)
        rider.DNI = text;
}

QString columnOf(Field field)
{
    switch (field) {
    case Field::dorsal:
        return "dorsal";
    case Field::llicencia:
        return "llicencia";
    case Field::DNI:
        return "DNI";
    case Field::club:
        return "club";
    case Field::sancio:
        return "hora";
    default:
        return "codiUCI";
    }
}

std::optional<EntryProblem> problem(const std::optional<Finding>& finding)
{
    if (!finding)
        return {};
    const bool refused = finding->weight == racedata::Weight::refused;
    return EntryProblem{
        columnOf(finding->field), finding->message, refused, finding->field == Field::llicencia ? finding->altre : 0};
}

/// The masters in which the riders of a table are looked up.
std::vector<RiderTable> mastersFor(const RiderTable& table, const std::shared_ptr<Masters>& general)
{
    if (!table.isRace())
        return {};
    std::vector<RiderTable> masters;
    if (const auto choice = racedata::masterOf(*table.race()); platform::exists(choice.path))
        masters.emplace_back(choice, general);
    if (const RiderTable principal(general); masters.empty() || !masters.front().isSameAs(principal))
        masters.push_back(principal);
    return masters;
}

}

RiderEntry::RiderEntry(RiderTable table, const common::Installation& installation)
    : table_(std::move(table))
    , general_(std::make_shared<Masters>(installation))
    , masters_(mastersFor(table_, general_))
    , offer_(EntryOffer::of(table_, installation))
{
    if (table_.isRace())
        rules_ = racedata::EntryRules::of(*table_.race());
}

void RiderEntry::begin(const EntryRequest& request)
{
    rules_.categories = request.categories;
    waitingChip_ = request.nTransponder;
    if (request.id > 0)
        return load(request.id);

    stored_ = typed = {};
    typed.retirat = "A";
    typed.dorsal = request.dorsal;
    typed.caducitat = racedata::inactiveTransponder;
    typed.nTransponder = waitingChip_;
    if (!offer_.races.isEmpty())
        typed.numCursa = request.numCursa;
    chooseFederated(typed, true);
    placeSought(typed, request.sought);
    sponsor_.clear();
}

void RiderEntry::reload()
{
    load(stored_.id);
}

void RiderEntry::load(int id)
{
    const auto found = racedata::findRider(table_.database(), table_.name(), id);
    if (!found)
        throw platform::Failure(text::riderIsGone);
    stored_ = *found;
    restore();
    if (!waitingChip_.isEmpty())
        typed.nTransponder = waitingChip_;
}

bool RiderEntry::isChanged(const racedata::ColumnOf<Rider>& column) const
{
    return valueOf(typed, column) != valueOf(stored_, column);
}

bool RiderEntry::isChanged() const
{
    const auto& columns = racedata::entryColumns();
    return std::any_of(columns.begin(), columns.end(), [this](const auto* column) { return isChanged(*column); });
}

void RiderEntry::restore()
{
    typed = stored_;
    sponsor_ = typed.publicitat;
}

void RiderEntry::followSponsor()
{
    abbreviateSponsor(typed, sponsor_);
    sponsor_ = typed.publicitat;
}

std::optional<EntryProblem> RiderEntry::checkBib()
{
    if (typed.dorsal == stored_.dorsal)
        return {};
    const auto taken = comprovaDorsalRepetit(table_.database(), table_.name(), typed, rules_);
    if (taken)
        typed.dorsal = taken->dorsalLliure;
    return problem(taken);
}

std::optional<EntryProblem> RiderEntry::checkLicence()
{
    if (typed.llicencia == stored_.llicencia)
        return {};
    const auto taken = comprovaLlicenciaRepetida(table_.database(), table_.name(), typed);
    if (taken)
        typed.llicencia.clear();
    return problem(taken);
}

std::optional<EntryProblem> RiderEntry::checkDNI()
{
    if (typed.DNI == stored_.DNI)
        return {};
    const auto taken = comprovaDNIRepetit(table_.database(), table_.name(), typed);
    if (taken)
        typed.DNI.clear();
    return problem(taken);
}

std::optional<EntryProblem> RiderEntry::checkUCI() const
{
    const bool onlyNation = typed.codiUCI.trimmed().size() <= 3;
    if (onlyNation || typed.codiUCI == stored_.codiUCI)
        return {};
    return problem(comprovaUCIRepetit(table_.database(), table_.name(), typed));
}

void RiderEntry::take(const Rider& holder)
{
    takeHolder(typed, holder);
    if (!waitingChip_.isEmpty())
        typed.nTransponder = waitingChip_;
    sponsor_ = typed.publicitat;
}

bool RiderEntry::takeFromMasters(Field key, const QString& text, bool withBib)
{
    for (const RiderTable& master : masters_)
        if (const auto holder = findRider(master.database(), master.name(), key, text)) {
            const int bib = typed.dorsal;
            take(*holder);
            if (!withBib || typed.dorsal == 0)
                typed.dorsal = bib;
            return true;
        }
    return false;
}

bool RiderEntry::takeByLicence()
{
    return typed.llicencia != stored_.llicencia && takeFromMasters(Field::llicencia, typed.llicencia, true);
}

bool RiderEntry::takeByDNI()
{
    return typed.DNI != stored_.DNI && takeFromMasters(Field::DNI, typed.DNI, false);
}

bool RiderEntry::takeByBib(BibMaster which)
{
    RiderTable master(general_);
    if (which == BibMaster::challenge) {
        const auto choice = racedata::masterNamed(*table_.race(), "Master_Challenge");
        if (!platform::exists(choice.path))
            return false;
        master = RiderTable(choice, general_);
    }
    for (const Rider& holder : racedata::ridersWithBib(master.database(), master.name(), typed.dorsal))
        if (rules_.categories.isEmpty() || rules_.categories.contains(holder.categoria)) {
            take(holder);
            return true;
        }
    return false;
}

bool RiderEntry::takeDNI()
{
    const auto holder = general_->find(Field::DNI, typed.llicencia);
    if (!holder || holder->copiaDNI.trimmed().isEmpty())
        return false;
    typed.DNI = holder->copiaDNI;
    return true;
}

std::optional<EntryProblem> RiderEntry::missingField() const
{
    for (const auto* column :
        racedata::columnsNamed<Rider>({"nom", "llicencia", "DNI", "codiUCI", "categoria", "club"}))
        if ((typed.*std::get<QString Rider::*>(column->member)).trimmed().isEmpty())
            return EntryProblem{column->name, text::campsNomLlicenciaDniCodiUci.trimmed()};
    return {};
}

std::optional<EntryProblem> RiderEntry::refusal()
{
    if (auto bib = checkBib())
        return bib;
    if (auto missing = missingField())
        return missing;
    if (auto licence = checkLicence())
        return licence;
    return checkDNI();
}

std::vector<EntryProblem> RiderEntry::warnings() const
{
    std::vector<EntryProblem> all;
    const auto add = [&all](const std::optional<EntryProblem>& found) {
        if (found)
            all.push_back(*found);
    };
    add(checkUCI());
    if (!isNew() || !table_.isRace())
        return all;
    add(problem(comprovaMaximEquip(table_.database(), table_.name(), typed, rules_)));
    for (const RiderTable& master : masters_)
        if (const auto holder = findRider(master.database(), master.name(), Field::llicencia, typed.llicencia)) {
            add(problem(comprovaSancio(*holder)));
            break;
        }
    return all;
}

void RiderEntry::storeChange(Transaction& transaction, const Rider& rider) const
{
    if (!racedata::findRider(transaction, table_.name(), stored_.id))
        throw platform::Failure(text::riderIsGone);
    if (rider.DNI != stored_.DNI) {
        racedata::posaCamp(transaction, table_.name(), "llicencia", rider.llicencia,
            Condition::equal("DNI", stored_.DNI) && Condition::equal("llicencia", stored_.llicencia));
        QStringList tables(table_.name());
        if (table_.isRace())
            tables += eventTables(*table_.race());
        for (const QString& table : tables)
            racedata::posaCamp(transaction, table, "DNI", rider.DNI, Condition::equal("DNI", stored_.DNI));
    }
    racedata::canviaCorredor(transaction, table_.name(), stored_, rider);
}

void RiderEntry::store()
{
    Rider rider = racedata::tidied(typed);
    if (rider.cognom1.isEmpty())
        rider.cognom1 = stored_.cognom1;
    if (rider.caducitat.isEmpty())
        rider.caducitat = stored_.caducitat;
    if (rider.sexe.isEmpty())
        rider.sexe = "M";
    table_.store([&](Transaction& transaction) {
        if (isNew()) {
            completeSponsor(rider);
            const QString status = rider.retirat;
            racedata::afegeixCorredor(transaction, table_.name(), rider);
            racedata::posaCamp(transaction, table_.name(), "retirat", status, Condition::rider(rider.id));
        } else {
            storeChange(transaction, rider);
        }
        if (offer_.chipDay)
            racedata::actualitzaValidesaTransponders(transaction, table_.name(), *offer_.chipDay);
    });
    waitingChip_.clear();
    load(rider.id);
}

void RiderEntry::markPreRegistered(int id) const
{
    table_.store([&](Transaction& transaction) {
        racedata::posaCamp(transaction, table_.name(), "preinscrito", "X", Condition::rider(id));
    });
}

std::optional<MasterDifference> RiderEntry::differenceWithMaster() const
{
    for (const RiderTable& master : masters_) {
        if (const auto holder = findRider(master.database(), master.name(), Field::llicencia, stored_.llicencia)) {
            // An abbreviation that only one of them has is no difference.
            Rider there = *holder, here = stored_;
            completeSponsor(there);
            completeSponsor(here);
            if (!sonDiferents(there, here))
                return {};
            return MasterDifference{master, *holder, stored_};
        }
        // Whom the challenge's own master lacks the principal one may have.
        if (master.database().path() == general_->path())
            break;
    }
    return {};
}

}
