#include "riders/entry/rider_entry.h"

#include "common/values/names.h"
#include "common/values/times.h"
#include "common/values/typed_over.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"
#include "racedata/categories/category_of_rider.h"
#include "racedata/entries/identities.h"
#include "racedata/entries/same_club.h"
#include "racedata/entries/same_person.h"
#include "racedata/entries/transponders.h"
#include "riders/changes/bulk_changes.h"
#include "riders/kind_rules.h"
#include "riders/other_stages.h"
#include "riders/texts.h"

#include <QRegularExpression>

#include <algorithm>

namespace riders {

using platform::Transaction;
using racedata::Condition;
using racedata::Field;
using racedata::Finding;
using racedata::Masters;

namespace {

constexpr int highestNumber = racedata::highestBib; ///< also of UCI points

std::optional<EntryProblem> problem(const std::optional<Finding>& finding)
{
    if (!finding)
        return {};
    const bool refused = finding->weight == racedata::Weight::refused;
    return EntryProblem{
        columnOf(finding->field), finding->message, refused, finding->field == Field::llicencia ? finding->altre : 0};
}

/// What the form holds in boxes. The rest follows from it, or has only two values.
const racedata::Columns<Rider>& typedColumns()
{
    static const auto columns = racedata::columnsNamed<Rider>({"dorsal", "nom", "cognom1", "cognom2", "categoria",
        "nacio", "llicencia", "DNI", "codiUCI", "club", "publicitat", "abrClub", "federacio", "eMail", "mobil",
        "difTemps", "idOCI", "codiPagament", "puntsUCI", "nTransponder", "caducitat", "nCurtTransponder"});
    return columns;
}

QString shown(const Rider& rider, const racedata::ColumnOf<Rider>& column)
{
    const auto* number = std::get_if<int Rider::*>(&column.member);
    return number ? platform::numberOrNothing(rider.*(*number)) : std::get<QString>(valueOf(rider, column)).trimmed();
}

/// The masters in which the riders of a table are looked up.
std::vector<RiderTable> mastersFor(const RiderTable& table, const std::shared_ptr<Masters>& general)
{
    std::vector<RiderTable> masters;
    if (!table.isRace()) {
        if (table.database().path() != general->path())
            masters.emplace_back(general);
        return masters;
    }
    if (const auto choice = racedata::masterOf(*table.race()); platform::exists(choice.path))
        masters.emplace_back(choice, general);
    if (const RiderTable principal(general); masters.empty() || !masters.front().isSameAs(principal))
        masters.push_back(principal);
    return masters;
}

}

std::optional<Rider> enteredUnderAnotherKey(const RiderTable& race, const Rider& rider)
{
    // Short numbers are made up at the desk, and meet by chance.
    constexpr qsizetype shortestOfOnePerson = 6;
    const std::pair<const QString&, const char*> keys[]
        = {{rider.llicencia, "DNI"}, {rider.DNI, "llicencia"}, {rider.DNI, "copiaDNI"}, {rider.copiaDNI, "DNI"}};
    for (const auto& [text, column] : keys) {
        if (text.trimmed().size() < shortestOfOnePerson)
            continue;
        const Condition other = Condition::equal(column, text) && Condition{"id<>?", {rider.id}};
        const auto found = racedata::readRows<Rider>(
            race.database(), race.name(), racedata::entryColumns(), other.where() + " LIMIT 1", other.values);
        if (!found.empty())
            return found.front();
    }
    return {};
}

QString whoIsEntered(const Rider& other)
{
    return text::enteredAlready.with(other.dorsal, common::shownName(other), other.club);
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
    if (!table_.isRace() && !request.categories.isEmpty())
        std::erase_if(
            offer_.categories, [&](const auto& each) { return !request.categories.contains(each.categoria); });
    waitingChip_ = request.nTransponder;
    if (request.id > 0)
        return load(request.id);

    stored_ = {};
    restore();
    typed.retirat = racedata::Status::notArrived;
    if (offer_.proposesBib)
        typed.dorsal = request.dorsal;
    typed.caducitat = racedata::inactiveTransponder;
    typed.nTransponder = waitingChip_;
    typed.numCursa = request.numCursa;
    chooseFederated(typed, true);
    placeSought(typed, request.sought);
    begun_ = typed;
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
    begun_ = stored_;
}

bool RiderEntry::isTouched() const
{
    return std::ranges::any_of(racedata::entryColumns(),
        [this](const auto* column) { return valueOf(typed, *column) != valueOf(begun_, *column); });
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
    typed = basis_ = stored_;
    takenFrom_.reset();
    nationIsChosen_ = false;
    noteTeam();
}

std::optional<QDate> RiderEntry::sanctionEnd() const
{
    return racedata::comprovaSancio(basis_) ? racedata::fiSancio(basis_.hora) : std::nullopt;
}

void RiderEntry::chooseNation(const QString& nation)
{
    const QString before = typed.nacio;
    riders::chooseNation(typed, nation);
    nationIsChosen_ = nationIsChosen_ || typed.nacio != before;
}

void RiderEntry::followCode(const QString& codeBefore)
{
    const auto nation = nationIn(typed.codiUCI);
    if (nation && nation != nationIn(codeBefore) && !nationIsChosen_ && offer_.hasNation(*nation))
        typed.nacio = *nation;
}

void RiderEntry::noteTeam()
{
    club_ = typed.club;
    sponsor_ = typed.publicitat;
}

void RiderEntry::followClub()
{
    if (typed.club.trimmed().isEmpty()) // until another one is typed
        return;
    if (typed.club != club_ && !club_.isEmpty() && racedata::sameClub(typed.publicitat, club_))
        typed.publicitat = typed.club;
    followSponsor();
}

void RiderEntry::followSponsor()
{
    const bool isTypedBack = typed.publicitat != sponsor_ && typed.publicitat == basis_.publicitat;
    if (isTypedBack)
        typed.abrClub = basis_.abrClub;
    else
        abbreviateSponsor(typed, sponsor_);
    noteTeam();
}

void RiderEntry::fillForNow(const QString& category)
{
    riders::fillForNow(typed, category);
    club_ = typed.club;
    numberFillers();
}

/// By his bib, unless somebody who has another one now still has the numbers made from it.
void RiderEntry::numberFillers()
{
    const auto isTaken = [this](int number) {
        const QString text = platform::numberOrNothing(number);
        const racedata::Condition others{
            "id<>? AND (llicencia=? OR DNI=?)", {stored_.id, "llicen-" + text, "DNI-" + text}};
        return racedata::countRows(table_.database(), table_.name(), others) > 0;
    };
    int number = typed.dorsal;
    while (isTaken(number))
        number = std::max(number, highestNumber) + 1;
    renumberFillers(typed, number);
}

std::optional<EntryProblem> RiderEntry::checkBib()
{
    if (isNew() && typed.dorsal == 0)
        return {};
    const auto taken = typed.dorsal == stored_.dorsal
        ? comprovaDorsalCanviCursa(table_.database(), table_.name(), stored_, typed, rules_)
        : comprovaDorsalEntrat(table_.database(), table_.name(), typed, rules_);
    if (taken)
        typed.dorsal = taken->dorsalLliure > highestNumber ? 0 : taken->dorsalLliure;
    if (isNew())
        numberFillers();
    return problem(taken);
}

std::optional<EntryProblem> RiderEntry::checkLicence()
{
    if (typed.llicencia == stored_.llicencia)
        return {};
    auto taken = problem(comprovaLlicenciaRepetida(table_.database(), table_.name(), typed));
    if (!taken) {
        Rider keys;
        keys.llicencia = typed.llicencia;
        taken = enteredAlready("llicencia", keys);
    }
    if (taken)
        typed.llicencia.clear();
    return taken;
}

std::optional<EntryProblem> RiderEntry::checkDNI()
{
    if (typed.DNI == stored_.DNI)
        return {};
    auto taken = problem(comprovaDNIRepetit(table_.database(), table_.name(), typed));
    if (!taken) {
        Rider keys;
        keys.DNI = typed.DNI;
        if (typed.DNI == basis_.DNI)
            keys.copiaDNI = typed.copiaDNI;
        taken = enteredAlready("DNI", keys);
    }
    if (taken)
        typed.DNI.clear();
    return taken;
}

std::optional<EntryProblem> RiderEntry::checkName(const QString& column) const
{
    const auto member = std::get<QString Rider::*>(racedata::findColumn<Rider>(column)->member);
    const QString& name = typed.*member;
    // A club may be called "C.C. 1907".
    static const QRegularExpression ofPersons("[0-9]"), ofClubs("[0-9]{5}|^[0-9]+( |$)");
    const bool isClub = column == "club" || column == "publicitat";
    if (name == basis_.*member || !(isClub ? ofClubs : ofPersons).match(name).hasMatch())
        return {};
    return EntryProblem{column, text::figuresInName.with(name)};
}

std::optional<EntryProblem> RiderEntry::enteredAlready(const QString& column, Rider keys) const
{
    keys.id = stored_.id;
    const auto other = table_.isRace() ? enteredUnderAnotherKey(table_, keys) : std::nullopt;
    if (!other)
        return {};
    return EntryProblem{column, whoIsEntered(*other)};
}

std::optional<EntryProblem> RiderEntry::checkUCI() const
{
    const bool onlyNation = typed.codiUCI.trimmed().size() <= 3;
    if (onlyNation || typed.codiUCI == stored_.codiUCI)
        return {};
    return problem(comprovaUCIRepetit(table_.database(), table_.name(), typed));
}

std::optional<EntryProblem> RiderEntry::checkCategory() const
{
    if (!isNew() && typed.categoria != stored_.categoria)
        return {};
    const bool tellsBirth = typed.codiUCI != stored_.codiUCI && nationIn(typed.codiUCI);
    const auto birth = tellsBirth ? racedata::anyNaixement(typed.codiUCI) : std::nullopt;
    std::vector<racedata::Category> possible = offer_.categories;
    // Masters without the sex have women as "M", too.
    const bool isMan = typed.sexe == "M" && !isWomens(typed.categoria);
    std::erase_if(possible, [this, isMan](const auto& each) {
        return isNew() ? isMan && isWomens(each.categoria) : each.categoria != typed.categoria;
    });
    // A race of the next season may be registered in this one, whose birth years the list of categories shows.
    const int born = birth.value_or(0), ageNow = QDate::currentDate().year() - born, ageThen = offer_.season - born;
    const auto takesHim = [ageNow, ageThen](const auto& each) {
        return each.Edad_Final == 0 || isOfAge(each, ageNow) || isOfAge(each, ageThen);
    };
    const bool fitsAge = !birth || possible.empty() || std::ranges::any_of(possible, takesHim);
    const bool fitsSex = isNew() || typed.sexe == stored_.sexe || isWomens(typed.categoria) == (typed.sexe == "F");
    if (fitsAge && fitsSex)
        return {};
    return EntryProblem{"categoria", text::categoryStays.with(typed.categoria), false};
}

std::optional<EntryProblem> RiderEntry::checkLeg() const
{
    if (!table_.isRace() || !rules::isRelay.holdsFor(rules_.kind) || !isLeg(typed.copa))
        return {};
    for (const Rider& mate : racedata::ridersWithBib(table_.database(), table_.name(), typed.dorsal))
        if (mate.id != stored_.id && mate.copa == typed.copa)
            return EntryProblem{
                "dorsal", text::legIsTaken.with(typed.dorsal, typed.copa, common::shownName(mate)), false};
    return {};
}

std::optional<EntryProblem> RiderEntry::checkBirth() const
{
    if (typed.codiUCI == basis_.codiUCI)
        return {};
    if (const auto unreadable = unreadableBirthIn(typed.codiUCI))
        return EntryProblem{"codiUCI", text::noSuchBirthDate.with(*unreadable)};
    const auto birth = birthIn(typed.codiUCI);
    const bool onlyYear = birth && birth->endsWith("0000");
    if (!birth || onlyYear || QDate::fromString(*birth, "yyyyMMdd").isValid())
        return {};
    return EntryProblem{"codiUCI", text::noSuchBirthDate.with(*birth)};
}

std::optional<EntryProblem> RiderEntry::completeIdentifiers()
{
    const bool hasOnlyCode = typed.llicencia.trimmed().isEmpty() && typed.DNI.trimmed().isEmpty();
    if (hasOnlyCode)
        for (const Field key : {Field::llicencia, Field::DNI})
            if (const auto other = findRider(table_.database(), table_.name(), key, typed.codiUCI);
                other && other->id != stored_.id)
                return EntryProblem{"llicencia", text::bornTheSameDay.with(common::shownName(*other))};
    riders::completeIdentifiers(typed);
    return {};
}

void RiderEntry::take(const Rider& holder, const RiderTable& master)
{
    takeHolder(typed, holder);
    basis_ = holder;
    takenFrom_ = master;
    nationIsChosen_ = false;
    if (!waitingChip_.isEmpty())
        typed.nTransponder = waitingChip_;
    noteTeam();
}

bool RiderEntry::takeFromMasters(Field key, const QString& text, bool withBib)
{
    using racedata::withoutLastLetters;
    // A letter that is added or put right brings nobody else.
    const bool isOthers = key == Field::DNI && withoutLastLetters(text) != withoutLastLetters(basis_.DNI);
    for (const RiderTable& master : masters_) {
        auto holder = findRider(master.database(), master.name(), key, text);
        if (!holder && isOthers)
            holder = racedata::findByOtherWriting(master.database(), master.name(), text);
        if (!holder)
            continue;
        const int bib = typed.dorsal;
        take(*holder, master);
        if (!withBib || typed.dorsal == 0)
            typed.dorsal = bib;
        return true;
    }
    return false;
}

bool RiderEntry::takeByLicence()
{
    return typed.llicencia != basis_.llicencia && takeFromMasters(Field::llicencia, typed.llicencia, true);
}

bool RiderEntry::takeByDNI()
{
    return typed.DNI != basis_.DNI && takeFromMasters(Field::DNI, typed.DNI, false);
}

bool RiderEntry::takeByBib(BibMaster which)
{
    RiderTable master(general_);
    if (which == BibMaster::challenge) {
        if (!table_.isRace())
            return false;
        const auto choice = racedata::masterOfSeries(table_.race()->folderAround());
        if (!platform::exists(choice.path))
            return false;
        master = RiderTable(choice, general_);
    }
    for (const Rider& holder : racedata::ridersWithBib(master.database(), master.name(), typed.dorsal))
        if (rules_.categories.isEmpty() || rules_.categories.contains(holder.categoria)) {
            take(holder, master);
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

std::optional<EntryProblem> RiderEntry::aboveHighest() const
{
    for (const auto* column : racedata::columnsNamed<Rider>({"dorsal", "puntsUCI"}))
        if (isChanged(*column) && typed.*std::get<int Rider::*>(column->member) > highestNumber)
            return EntryProblem{column->name, text::numberAboveHighest.with(highestNumber)};
    return {};
}

/// The delay is taken off the rider's time, and "2:30" would be read as hours and minutes.
std::optional<EntryProblem> RiderEntry::unclearStartDelay() const
{
    const auto& column = *racedata::findColumn<Rider>("difTemps");
    if (!isChanged(column) || typed.difTemps.trimmed().isEmpty() || common::RaceTime::parse(typed.difTemps))
        return {};
    return EntryProblem{column.name, text::tempsRetrasSortida.caption() + ": " + text::hMmSs};
}

/// Where somebody else has changed what is typed here, his entry takes its place.
std::optional<EntryProblem> RiderEntry::typedOver()
{
    const auto now = isNew() ? std::nullopt : racedata::findRider(table_.database(), table_.name(), stored_.id);
    const bool isSponsorOfClub = racedata::sameClub(typed.publicitat, typed.club);
    common::TypedOver refused;
    QStringList columns;
    for (const auto* column : now ? typedColumns() : racedata::Columns<Rider>()) {
        const QString there = shown(*now, *column), here = shown(typed, *column);
        if (!isChanged(*column) || there == shown(stored_, *column) || there == here)
            continue;
        refused.add(here, there);
        columns.append(column->name);
        for (Rider* each : {&typed, &stored_, &begun_, &basis_})
            std::visit([&](auto member) { each->*member = (*now).*member; }, column->member);
    }
    if (refused.isEmpty())
        return {};
    if (columns.contains("categoria"))
        typed.sexe = now->sexe; // it had followed the category chosen here
    if (columns.contains("club") && isSponsorOfClub) {
        typed.publicitat = now->publicitat;
        typed.abrClub = now->abrClub;
    }
    noteTeam();
    return EntryProblem{columns.front(), refused.words()};
}

std::optional<EntryProblem> RiderEntry::refusal()
{
    if (auto elsewhere = typedOver())
        return elsewhere;
    if (auto number = aboveHighest())
        return number;
    if (auto delay = unclearStartDelay())
        return delay;
    if (auto bib = checkBib())
        return bib;
    if (auto birth = checkBirth())
        return birth;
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
    add(checkCategory());
    add(checkLeg());
    if (table_.isRace() && typed.nTransponder != stored_.nTransponder)
        add(problem(comprovaTransponderRepetit(table_.database(), table_.name(), typed)));
    if (const QString laps = whatStaysWithBibs(table_, stored_.dorsal);
        !laps.isEmpty() && typed.dorsal != stored_.dorsal)
        add(EntryProblem{"dorsal", laps, false});
    if (const QString laps = isNew() ? QString() : whatCountsInOtherRace(table_, rules_, stored_, typed);
        !laps.isEmpty())
        add(EntryProblem{"categoria", laps, false});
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

std::optional<EntryProblem> RiderEntry::takenElsewhere()
{
    for (const auto check :
        {&RiderEntry::typedOver, &RiderEntry::checkBib, &RiderEntry::checkLicence, &RiderEntry::checkDNI})
        if (auto taken = (this->*check)())
            return taken;
    return {};
}

void RiderEntry::storeChange(Transaction& transaction, const Rider& rider) const
{
    if (!racedata::findRider(transaction, table_.name(), stored_.id))
        throw platform::Failure(text::riderIsGone);
    if (rider.DNI != stored_.DNI && stored_.numCursa > 0) {
        const Condition inOtherRaces = Condition::equal("DNI", stored_.DNI)
            && Condition{
                "numCursa NOT IN (0,?) AND nom=? AND cognom1=?", {stored_.numCursa, stored_.nom, stored_.cognom1}};
        racedata::posaCamp(transaction, table_.name(), "llicencia", rider.llicencia,
            inOtherRaces && Condition::equal("llicencia", stored_.llicencia));
        racedata::posaCamp(transaction, table_.name(), "DNI", rider.DNI, inOtherRaces);
    }
    racedata::canviaCorredor(transaction, table_.name(), stored_, rider);
}

QString RiderEntry::store()
{
    Rider rider = racedata::tidied(typed);
    if (rider.cognom1.isEmpty())
        rider.cognom1 = stored_.cognom1;
    if (rider.caducitat.isEmpty())
        rider.caducitat = stored_.caducitat;
    if (rider.sexe.isEmpty())
        rider.sexe = "M";
    // With both numbers replaced he is somebody else than the licence file spoke of.
    if (rider.llicencia != basis_.llicencia && rider.DNI != basis_.DNI)
        rider.copiaDNI.clear();
    const QString remark = storeWithIdentities(table_, [&](Transaction& transaction) {
        if (const auto taken = RiderEntry(*this).takenElsewhere())
            throw platform::Failure(taken->message);
        if (isNew()) {
            completeSponsor(rider);
            const QString status = letterOf(rider.retirat);
            table_.enter(transaction, rider);
            racedata::posaCamp(transaction, table_.name(), "retirat", status, Condition::rider(rider.id));
        } else {
            storeChange(transaction, rider);
        }
        racedata::actualitzaValidesaTransponders(transaction, table_.name(), offer_.day);
    });
    waitingChip_.clear();
    load(rider.id);
    return remark;
}

void RiderEntry::markPreRegistered(int id) const
{
    table_.store([&](Transaction& transaction) {
        racedata::posaCamp(transaction, table_.name(), "preinscrito", "X", Condition::rider(id));
    });
}

std::optional<MasterDifference> RiderEntry::differenceWithMaster() const
{
    if (!table_.isRace())
        return {};
    for (const RiderTable& master : masters_) {
        if (const auto holder = racedata::findSamePerson(master.database(), master.name(), Field::llicencia, stored_)) {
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
