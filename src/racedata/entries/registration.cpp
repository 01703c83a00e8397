#include "racedata/entries/registration.h"

#include "common/stored_names.h"
#include "common/values/names.h"
#include "platform/failure.h"
#include "platform/text/codepage.h"
#include "platform/text/numbers.h"
#include "racedata/categories/admitted_categories.h"
#include "racedata/categories/category_of_rider.h"
#include "racedata/entries/identities.h"
#include "racedata/kind_rules.h"
#include "racedata/laps/lap_setup.h"
#include "racedata/masters/ranking_points.h"
#include "racedata/texts.h"

#include <QRegularExpression>

namespace racedata {

using platform::Database;

namespace {

std::optional<Rider> firstRider(const Database& database, const QString& table, const Condition& condition)
{
    auto found = readRows<Rider>(
        database, table, entryColumns(), condition.where() + " ORDER BY id LIMIT 1", condition.values);
    if (found.empty())
        return {};
    return std::move(found.front());
}

/// Nothing for a text that finds nobody.
std::optional<Condition> keyCondition(Field key, const QString& text)
{
    if (key == Field::dorsal) {
        const auto bib = platform::parseWhole(text);
        return bib && *bib > 0 ? std::optional(Condition{"dorsal=?", {*bib}}) : std::nullopt;
    }
    const QString sought = tidied(text).trimmed();
    return sought.isEmpty() ? std::nullopt : std::optional(Condition{columnOf(key) + "=?", {sought}});
}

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

QString columnOf(Field field)
{
    static const std::array names = {"dorsal", "llicencia", "DNI", "codiUCI", "nTransponder", "club", "hora"};
    return names.at(size_t(field));
}

std::optional<Rider> findRider(const Database& database, const QString& table, Field key, const QString& text)
{
    const auto sought = keyCondition(key, text);
    return sought ? firstRider(database, table, *sought) : std::nullopt;
}

std::optional<Rider> findRider(const Database& database, const QString& table, int id)
{
    return firstRider(database, table, Condition::rider(id));
}

std::optional<Rider> findByOtherWriting(
    const Database& database, const QString& table, const QString& DNI, const common::CategorySet& categories)
{
    return firstRider(database, table,
        Condition::riders(ridersByIdentity(database, table, DNI)) && Condition::categories(categories));
}

std::vector<Rider> ridersWithBib(const Database& database, const QString& table, int dorsal)
{
    if (dorsal <= 0)
        return {};
    return readRows<Rider>(database, table, entryColumns(), "WHERE dorsal=? ORDER BY copa,id", {dorsal});
}

std::optional<Rider> buscaCorredorInscripcio(
    const Database& database, const QString& table, const QString& typed, const common::CategorySet& categories)
{
    constexpr int aboveBibs = 10000;
    const auto number = platform::parseWhole(typed);
    for (const Field key : {Field::dorsal, Field::llicencia, Field::DNI, Field::codiUCI, Field::nTransponder}) {
        if (key == Field::dorsal && (!number || *number >= aboveBibs))
            continue;
        const auto sought = keyCondition(key, typed);
        if (!sought)
            continue;
        if (auto found = firstRider(database, table, *sought && Condition::categories(categories)))
            return found->llicencia.trimmed().isEmpty() ? std::nullopt : found;
    }
    auto found = findByOtherWriting(database, table, typed, categories);
    return found && found->llicencia.trimmed().isEmpty() ? std::nullopt : found;
}

EntryRules EntryRules::of(const common::Race& race)
{
    const common::RegistreCursa& record = race.record();
    EntryRules entry{
        race.kind(), record.maximCorredorsEquip, {}, zuzazivCategories(race.database(), record.categoriaCursa)};
    auto [by, races] = racesToRegister(race, entry.admitted);
    if (by != RacesToRegister::By::number)
        entry.races = std::move(races);
    std::erase_if(entry.races, [](const EventRace& each) { return each.categories.isEmpty(); });
    entry.mayRepeat = rules::mayRepeatBibs.holdsFor(race.kind()) && record.dorsalsRepetits == 1;
    const auto isTimeTrial = [&](const EventRace& each) {
        const common::RaceKind its = kindOfRace(race, each.number);
        return rules::startsApart.holdsFor(its) && !rules::withoutTiming.holdsFor(its);
    };
    const bool areGroupsOfOneRace = usesLapSetup(race) && record.particioProves < 2;
    entry.areRacesTimedTogether = areGroupsOfOneRace || std::ranges::any_of(entry.races, isTimeTrial);
    return entry;
}

const EventRace* EntryRules::raceOf(const Rider& rider) const
{
    const auto race = std::ranges::find_if(races, [&](const EventRace& each) { return each.has(rider); });
    return race == races.end() ? nullptr : &*race;
}

Condition EntryRules::sharingBibs() const
{
    return areRacesTimedTogether ? Condition() : Condition::categories(categories) || withoutRace();
}

common::CategorySet EntryRules::raced() const
{
    common::CategorySet raced;
    if (!rules::bibsReturnInOtherRaces.holdsFor(kind))
        for (const EventRace& race : races)
            raced = raced.with(race.categories);
    return raced.isEmpty() ? admitted : raced;
}

Condition EntryRules::withoutRace() const
{
    return !Condition::categories(raced());
}

int EntryRules::ridersPerBib() const
{
    return common::ridersPerBib(kind);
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
    const auto other = alike.contains(rider.id) ? std::nullopt : firstRider(database, table, Condition::riders(alike));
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
    const auto other = firstRider(event.database(), tables::riders,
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

std::optional<QDate> fiSancio(const QString& hora)
{
    const QDate end = QDate::fromString(hora.trimmed(), "dd/MM/yyyy");
    return end.isValid() ? std::optional(end) : std::nullopt;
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

int buscaUltimDorsal(const Database& database, const QString& table, const common::CategorySet& categories)
{
    const Condition among = Condition::categories(categories);
    return database.number("SELECT max(dorsal) FROM " + platform::quotedName(table) + among.where(), among.values);
}

bool haveRacesOwnBibs(const Database& database, const QString& table, const EntryRules& rules)
{
    if (rules.areRacesTimedTogether || rules.races.size() < 2)
        return false;
    std::vector<QSet<int>> ofRaces;
    QHash<int, int> races; // in which a bib is worn
    for (const EventRace& race : rules.races) {
        ofRaces.push_back(dorsals(database, table, race.condition() && Condition{"dorsal>0", {}}));
        for (const int bib : ofRaces.back())
            ++races[bib];
    }
    int racesThatTell = 0;
    for (const QSet<int>& worn : ofRaces) {
        const auto common = std::ranges::count_if(worn, [&](int bib) { return races[bib] > 1; });
        if (common == worn.size() && common < 2) // none yet, or a single one, which may be mistyped
            continue;
        if (2 * common > worn.size())
            return true;
        ++racesThatTell;
    }
    return racesThatTell < 2 && rules::bibsReturnInOtherRaces.holdsFor(rules.kind);
}

Condition sharingNewBibs(const Database& database, const QString& table, const EntryRules& rules)
{
    return haveRacesOwnBibs(database, table, rules) ? rules.sharingBibs() : Condition();
}

QSet<int> dorsals(const Database& database, const QString& table, const Condition& riders)
{
    const auto worn = database.read("SELECT DISTINCT dorsal FROM " + platform::quotedName(table) + riders.where(),
        riders.values, [](const platform::Row& row) { return row.number(0); });
    return {worn.begin(), worn.end()};
}

int buscaDorsalLliure(const Database& database, const QString& table, int above, const EntryRules& rules)
{
    const Condition among = sharingNewBibs(database, table, rules) && Condition{"dorsal>?", {above}};
    const QSet<int> taken = dorsals(database, table, among) + rules.bibsToCome;
    int free = above + 1;
    while (taken.contains(free))
        ++free;
    return free;
}

std::vector<int> dorsalsRepetits(const Database& database, const QString& table, const EntryRules& rules)
{
    const Condition among = rules.sharingBibs() && Condition{"dorsal>0", {}};
    platform::Values values = among.values;
    values.push_back(rules.ridersPerBib());
    return database.read("SELECT dorsal FROM " + platform::quotedName(table) + among.where()
            + " GROUP BY dorsal HAVING count(*)>? ORDER BY dorsal",
        values, [](const platform::Row& row) { return row.number(0); });
}

QString freeLeg(const std::vector<Rider>& team)
{
    for (char16_t leg = u'a';; ++leg)
        if (std::ranges::find(team, QString(leg), &Rider::copa) == team.end())
            return QString(leg);
}

NextPlace nextPlace(const Database& database, const QString& table, const EntryRules& rules)
{
    const int last = buscaUltimDorsal(database, table, rules.categories);
    const int next = buscaDorsalLliure(database, table, last, rules);
    if (!rules::isRelay.holdsFor(rules.kind))
        return {next, {}};
    const auto team = ridersWithBib(database, table, last);
    if (team.empty() || int(team.size()) >= rules.ridersPerBib())
        return {next, "a"};
    return {last, freeLeg(team)};
}

QString withoutGroups(const QString& text)
{
    static const QRegularExpression inGroups(R"(^\s*(\+?[0-9]+|\(\+[0-9]+\))(\s+[0-9]+)+\s*$)");
    const QString number = inGroups.match(text).hasMatch() ? QString(text).remove(QRegularExpression("\\s")) : text;
    return number.size() > longestBib ? number : text; // else they are bibs
}

QString tidied(const QString& text)
{
    QString result = platform::withoutApostrophes(text);
    while (result.endsWith(u' '))
        result.chop(1);
    return result;
}

void fillIn(QString& text, const QString& otherwise)
{
    if (text.trimmed().isEmpty())
        text = otherwise;
}

void tidy(Rider& rider, const Columns<Rider>& columns)
{
    for (const auto* column : columns) {
        const auto* member = std::get_if<QString Rider::*>(&column->member);
        if (!member)
            continue;
        QString& text = rider.*(*member);
        if (text.size() > column->width)
            text = withoutGroups(text);
        // Cut first: the last character that fits may be a blank.
        if (text.size() > column->width || text.endsWith(u' ') || text.contains(u'\''))
            text = tidied(text.left(column->width));
    }
    takeSexFromCategory(rider);
}

Rider tidied(Rider rider)
{
    tidy(rider, entryColumns());
    return rider;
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
