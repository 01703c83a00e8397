#include "racedata/entries/registration.h"

#include "common/stored_names.h"
#include "common/values/names.h"
#include "platform/failure.h"
#include "racedata/categories/admitted_categories.h"
#include "racedata/entries/identities.h"
#include "racedata/entries/sanctions.h"
#include "racedata/entries/tidied.h"
#include "racedata/kind_rules.h"
#include "racedata/masters/ranking_points.h"
#include "racedata/texts.h"

namespace racedata {

using platform::Database;

namespace {

/// "El corredor amb dorsal 12 - VIDAL,Oriol"
QString named(const Rider& rider)
{
    return QString("%1 %2 - %3,%4")
        .arg(text::elCorredorAmbDorsal.trimmed())
        .arg(rider.dorsal)
        .arg(rider.cognom1, rider.nom);
}

/// The same with category and sponsor, and what is wrong with it.
QString told(const Rider& rider, const QString& fault)
{
    return QStringList{named(rider), text::deLaCategoria.trimmed(), rider.categoria, text::deEquip.trimmed(),
        rider.publicitat, fault.trimmed()}
        .join(u' ');
}

Finding about(const Rider& other, Finding fault)
{
    fault.message = told(other, fault.message);
    fault.altre = other.id;
    return fault;
}

/// The fault, told of somebody else who has the same text in the field's column; nothing when nobody has.
std::optional<Finding> repeated(
    const Database& database, const QString& table, const Rider& rider, const QString& text, const Finding& fault)
{
    if (text.trimmed().isEmpty())
        return {};
    const auto others = readRows<Rider>(database, table, entryColumns(),
        "WHERE " + columnOf(fault.field) + "=? AND id<>? ORDER BY id LIMIT 1", {tidied(text), rider.id});
    return others.empty() ? std::nullopt : std::optional(about(others.front(), fault));
}

/// A bib that is typed must be free among the riders in view and in the race that he rides in.
EntryRules withHisRace(EntryRules inView, const Rider& rider)
{
    if (const EventRace* race = inView.raceOf(rider))
        inView.categories = inView.categories.with(race->categories);
    return inView;
}

/// Everybody in his race of the event; for who rides in none, all riders.
Condition ridingWith(const common::Race& event, const Rider& rider)
{
    const auto admitted = zuzazivCategories(event.database(), event.record().categoriaCursa);
    for (const EventRace& race : racesToRegister(event, admitted).races)
        if ((race.numCursa || !race.categories.isEmpty()) && race.has(rider))
            return race.condition();
    return {};
}

/// Somebody among these wears the rider's bib.
std::optional<Finding> wornAmong(const Database& database, const QString& table, const Rider& rider,
    const EntryRules& rules, const Condition& riders, Weight weight)
{
    if (rider.dorsal <= 0 || rules::bibsAreNotChecked.holdsFor(rules.kind))
        return {};
    const Condition among = riders && Condition{"dorsal=? AND id<>?", {rider.dorsal, rider.id}};
    const auto carriers
        = readRows<Rider>(database, table, entryColumns(), among.where() + " ORDER BY id", among.values);
    if (int(carriers.size()) < rules.ridersPerBib())
        return {};
    // The list may show another race than his.
    const EventRace *race = rules.raceOf(carriers.front()), *his = rules.raceOf(rider);
    const QString where = race && race != his ? " (" + nameOfRace(race->number, false) + ')' : QString();
    const bool isRefused = weight == Weight::refused;
    const platform::Text& fault = isRefused ? text::teMateixDorsalCanviaDosNo : text::sameBibInOtherRace;
    QString message = isRefused && rules.ridersPerBib() > 1
        ? text::existeixenJaCorredorsDorsal.with(rules.ridersPerBib())
        : named(carriers.front()) + where + u' ' + fault.trimmed();
    const auto ridesElsewhere
        = [&](const Rider& carrier) { return rules.raceOf(carrier) && rules.raceOf(carrier) != his; };
    if (isRefused && his && !rules.areRacesTimedTogether && std::ranges::all_of(carriers, ridesElsewhere))
        message += u' ' + text::chooseHisRaceBefore.with(nameOfRace(his->number, false));
    return Finding{Field::dorsal, weight, text::dorsalRepetit, message, carriers.front().id,
        buscaDorsalLliure(database, table, rider.dorsal, rules)};
}

void addWithSecondTry(platform::Transaction& transaction, const QString& table, Rider& rider)
{
    try {
        addRow(transaction, table, rider, entryColumns());
    } catch (const platform::Failure&) {
        // A full disk ends the transaction; a second row would be stored outside of it.
        if (rider.nTransponder.isEmpty() || !transaction.database().inTransaction())
            throw;
        Rider plain = rider;
        plain.nTransponder.clear();
        plain.nCurtTransponder = 0;
        plain.federacio.clear();
        addRow(transaction, table, plain, entryColumns());
        rider = plain;
    }
}

}

std::optional<Finding> comprovaDorsalRepetit(
    const Database& database, const QString& table, const Rider& rider, const EntryRules& inView)
{
    const EntryRules rules = withHisRace(inView, rider);
    return wornAmong(database, table, rider, rules, rules.sharingBibs(), Weight::refused);
}

std::optional<Finding> comprovaDorsalEntrat(
    const Database& database, const QString& table, const Rider& rider, const EntryRules& inView)
{
    if (inView.mayRepeat)
        return {};
    if (auto taken = comprovaDorsalRepetit(database, table, rider, inView))
        return taken;
    const EntryRules rules = withHisRace(inView, rider);
    return wornAmong(database, table, rider, rules, sharingNewBibs(database, table, rules), Weight::warning);
}

std::optional<Finding> comprovaDorsalCanviCursa(
    const Database& database, const QString& table, const Rider& before, const Rider& after, const EntryRules& rules)
{
    const EventRace* race = rules.raceOf(after);
    if (!race || race == rules.raceOf(before) || rules.mayRepeat || rules.ridersPerBib() > 1)
        return {};
    EntryRules there = rules;
    there.categories = race->categories;
    auto taken = comprovaDorsalRepetit(database, table, after, there);
    if (taken) { // a new one must also be free among those in view
        taken->dorsalLliure = buscaDorsalLliure(database, table, after.dorsal, withHisRace(rules, after));
        taken->message += u' ' + text::bibIsFree.with(taken->dorsalLliure);
    }
    return taken;
}

std::optional<Finding> comprovaLlicenciaRepetida(const Database& database, const QString& table, const Rider& rider)
{
    return repeated(database, table, rider, rider.llicencia,
        {Field::llicencia, Weight::refused, text::llicenciaRepetida, text::jaEstaInscritVolsMarcarCom});
}

std::optional<Finding> comprovaDNIRepetit(const Database& database, const QString& table, const Rider& rider)
{
    const Finding fault{
        Field::DNI, Weight::refused, text::documentNacionalDeIdentitatRepetit, text::tenenMateixDniCanviaDosNo};
    if (auto same = repeated(database, table, rider, rider.DNI, fault))
        return same;
    const QList<int> alike = ridersByIdentity(database, table, rider.DNI);
    // Whoever only gets the letter that he lacked may stand there once for each race.
    const auto other = alike.contains(rider.id) ? std::nullopt : findRider(database, table, Condition::riders(alike));
    return other ? std::optional(about(*other, fault)) : std::nullopt;
}

std::optional<Finding> comprovaUCIRepetit(const Database& database, const QString& table, const Rider& rider)
{
    return repeated(database, table, rider, rider.codiUCI,
        {Field::codiUCI, Weight::warning, text::codiUciRepetit, text::tenenMateixCodiUciNomesAvis});
}

std::optional<Finding> comprovaTransponderRepetit(const common::Race& event, const Rider& rider)
{
    const QString code = tidied(rider.nTransponder).trimmed();
    if (code.isEmpty() || code == u"0")
        return {};
    const auto other = findRider(event.database(), tables::riders,
        ridingWith(event, rider)
            && Condition{"nTransponder=? AND id<>? AND dorsal<>?", {code, rider.id, rider.dorsal}});
    return other ? std::optional(about(
               *other, {Field::nTransponder, Weight::warning, text::transponderRepetit, text::tenenMateixTransponder}))
                 : std::nullopt;
}

std::optional<Finding> comprovaMaximEquip(
    const Database& database, const QString& table, const Rider& rider, const EntryRules& rules)
{
    const QString club = tidied(rider.club);
    if (rules.maximCorredorsEquip <= 0 || club.isEmpty())
        return {};
    const Condition mates = Condition::club(club) && Condition{"id<>?", {rider.id}};
    const int others = countRows(database, table, mates);
    if (others < rules.maximCorredorsEquip)
        return {};
    return Finding{Field::club, Weight::warning,
        text::nombreMaximCorredorsInscritsEquips.trimmed() + " - " + QString::number(rules.maximCorredorsEquip),
        QString("%1 - (%2,%3) %4 %5")
            .arg(text::compteInscriuEsteCorredorSobrepasara.trimmed(), club, rider.publicitat)
            .arg(others)
            .arg(text::corredorsInscrits.trimmed())};
}

std::optional<Finding> comprovaSancio(const Rider& holder, QDate today)
{
    const auto end = fiSancio(holder.hora);
    if (!end || *end < today)
        return {};
    const QString message = QStringList{text::compteElCorredor.trimmed(), common::printedName(holder),
        text::del.trimmed(), holder.publicitat, text::estaMarcatMasterComSancionatFins1993.trimmed(), holder.hora,
        text::comprovahoCalBorraLInscripcio1994.trimmed()}
                                .join(u' ');
    return Finding{Field::sancio, Weight::warning, text::controlDeCorredorsSancionats, message};
}

void afegeixCorredor(platform::Transaction& transaction, const QString& table, Rider& rider)
{
    rider = tidied(rider);
    rider.retirat = Status::notArrived;
    for (int Rider::*place : {&Rider::llocsUCI, &Rider::llocsUCIM})
        if (rider.*place == 0)
            rider.*place = withoutPlace;
    try {
        addWithSecondTry(transaction, table, rider);
    } catch (const platform::Failure& failure) {
        throw platform::Failure(text::riderNotStored.with(rider.dorsal, common::printedName(rider), failure.message()));
    }
}

bool canviaCorredor(platform::Transaction& transaction, const QString& table, const Rider& before, const Rider& after)
{
    return changeRow(transaction, table, before, tidied(after), entryColumns());
}

}
