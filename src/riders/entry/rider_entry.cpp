#include "riders/entry/rider_entry.h"

#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/text/in_lines.h"
#include "platform/text/numbers.h"
#include "racedata/clubs/same_club.h"
#include "racedata/entries/identities.h"
#include "racedata/entries/registration.h"
#include "racedata/entries/same_person.h"
#include "racedata/entries/sanctions.h"
#include "racedata/entries/tidied.h"
#include "racedata/entries/transponders.h"
#include "racedata/ranking/classification.h"
#include "riders/entry/entry_fields.h"
#include "riders/entry/uci_code.h"
#include "riders/kind_rules.h"
#include "riders/list/list_remarks.h"
#include "riders/other_stages.h"
#include "riders/texts.h"

#include <algorithm>

namespace riders {

using platform::Transaction;
using racedata::Condition;
using racedata::Field;
using racedata::Masters;

namespace {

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

/// The form writes capitals, and a team is printed as one of its riders has it. So a club and a sponsor that others
/// have already are spelt as theirs, and so is the sponsor's abbreviation.
void spellTeamAsOthersDo(Transaction& transaction, const QString& table, Rider& rider, const Rider& before)
{
    const std::tuple<QString, QString Rider::*, Condition> texts[] = {
        {"club", &Rider::club, Condition::club(rider.club)},
        {"publicitat", &Rider::publicitat, Condition::sponsor(rider.publicitat)},
        {"abrClub", &Rider::abrClub, Condition::sponsor(rider.publicitat)},
    };
    for (const auto& [column, text, named] : texts) {
        if (rider.*text == before.*text)
            continue;
        const Condition others = named && !Condition::rider(before.id) && Condition{column + "<>''", {}};
        const auto first = racedata::readRows<Rider>(transaction, table, racedata::columnsNamed<Rider>({column}),
            others.where() + " ORDER BY id LIMIT 1", others.values);
        if (!first.empty() && (first.front().*text).compare(rider.*text, Qt::CaseInsensitive) == 0)
            rider.*text = first.front().*text;
    }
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
    rules_.bibsToCome = request.bibsToCome;
    if (!table_.isRace() && !request.categories.isEmpty())
        std::erase_if(
            offer_.categories, [&](const auto& each) { return !request.categories.contains(each.categoria); });
    waitingChip_ = request.nTransponder;
    if (request.id > 0) {
        load(request.id);
        if (!request.DNI.isEmpty())
            typed.DNI = request.DNI;
        return;
    }

    stored_ = {};
    restore();
    typed.retirat = racedata::Status::notArrived;
    if (offer_.proposesBib || !request.isNextBib)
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
    stored_ = table_.stored(id);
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

bool RiderEntry::isSought(const QString& text) const
{
    const QString* places[] = {&begun_.cognom1, &begun_.llicencia, &begun_.DNI, &begun_.codiUCI};
    return isNew() && !text.isEmpty()
        && std::ranges::any_of(places, [&](const QString* each) { return *each == text; });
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
    wantedNumber_.reset();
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
    if (typed.codiUCI == codeBefore)
        return;
    typed.codiUCI = withBirthInOrder(withNation(typed.codiUCI, typed.nacio.isEmpty() ? usualNation : typed.nacio));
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

bool RiderEntry::fillForNow(const QString& category)
{
    const bool isChosen = !typed.categoria.isEmpty() && typed.categoria != basis_.categoria;
    riders::fillForNow(typed, isChosen ? typed.categoria : category);
    club_ = typed.club;
    numberFillers();
    return !isChosen;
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
        number = std::max(number, racedata::highestBib) + 1;
    renumberFillers(typed, number);
}

void RiderEntry::take(const Rider& holder, const RiderTable& master)
{
    takeHolder(typed, holder);
    basis_ = holder;
    takenFrom_ = master;
    wantedNumber_.reset();
    nationIsChosen_ = false;
    if (!waitingChip_.isEmpty())
        typed.nTransponder = waitingChip_;
    noteTeam();
}

bool RiderEntry::takeFromMasters(Field key, const QString& text, bool withBib)
{
    const auto figuresOf
        = [](const QString& DNI) { return racedata::withoutLastLetters(racedata::plainIdentity(DNI)); };
    // A letter that is added or put right, or a dot, brings nobody else.
    const bool isOthers = key == Field::DNI && figuresOf(text) != figuresOf(basis_.DNI);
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

void RiderEntry::storeChange(Transaction& transaction, const Rider& rider) const
{
    table_.stored(stored_.id); // he may be gone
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

bool RiderEntry::isOfRelay() const
{
    return table_.isRace() && rules::isRelay.holdsFor(rules_.kind);
}

QString RiderEntry::store()
{
    Rider rider = racedata::tidied(typed);
    if (rider.cognom1.isEmpty())
        rider.cognom1 = stored_.cognom1;
    if (rider.caducitat.isEmpty())
        rider.caducitat = stored_.caducitat;
    const QString written = rider.caducitat;
    const auto endOfChip = racedata::endOfTransponder(written);
    if (!written.isEmpty())
        rider.caducitat = endOfChip.value_or(racedata::inactiveTransponder);
    if (rider.sexe.isEmpty())
        rider.sexe = "M";
    // With both numbers replaced he is somebody else than the licence file spoke of.
    if (rider.llicencia != basis_.llicencia && rider.DNI != basis_.DNI)
        rider.copiaDNI.clear();
    QString sameBib;
    QStringList remarks{storeWithIdentities(table_, [&](Transaction& transaction) {
        if (const auto taken = RiderEntry(*this).takenElsewhere())
            throw platform::Failure(taken->message);
        if (const auto inOtherRace = takenBib())
            sameBib = inOtherRace->message;
        if (isOfRelay() && !isLeg(rider.copa) && rider.dorsal > 0)
            rider.copa = racedata::freeLeg(racedata::ridersWithBib(transaction, table_.name(), rider.dorsal));
        spellTeamAsOthersDo(transaction, table_.name(), rider, stored_);
        if (isNew()) {
            completeSponsor(rider);
            const QString status = letterOf(rider.retirat);
            table_.enter(transaction, rider);
            racedata::posaCamp(transaction, table_.name(), "retirat", status, Condition::rider(rider.id));
        } else {
            storeChange(transaction, rider);
        }
        racedata::actualitzaValidesaTransponders(transaction, table_.name(), offer_.day);
    })};
    remarks.append(sameBib);
    if (!endOfChip && !written.isEmpty())
        remarks.append(text::chipEndIsNoDate.with(written));
    waitingChip_.clear();
    load(rider.id);
    return platform::inLines(remarks);
}

common::Loss RiderEntry::loss() const
{
    const bool isMarkedNow = !isNew() && typed.didNotStart() && !stored_.didNotStart();
    if (!isMarkedNow || !table_.isRace() || table_.race()->isTrackMeeting())
        return {};
    const Rider now = table_.stored(stored_.id);
    if (!racedata::isRanked(now))
        return {};
    QString question = text::absentHasFinish;
    if (table_.race()->record().isStageRace())
        question += u' ' + text::leavesBeforeStage;
    return lossOf(table_, question, {now});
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
