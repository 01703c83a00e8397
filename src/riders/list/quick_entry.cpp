#include "riders/list/quick_entry.h"

#include "common/values/names.h"
#include "platform/text/numbers.h"
#include "racedata/entries/paired_riders.h"
#include "racedata/entries/tidied.h"
#include "riders/entry/category_choice.h"
#include "riders/entry/entered_already.h"
#include "riders/entry/entry_fields.h"
#include "riders/kind_rules.h"
#include "riders/texts.h"
#include "setup/texts.h"

namespace riders {

using racedata::Finding;
using Next = EntryStep::Next;

namespace {

/// Characters that have always stood around what is sought, as on other keyboards and scanners.
QString cleaned(QString text)
{
    text = text.trimmed();
    if (text.startsWith(u'%') && text.size() > 1)
        text = text.mid(1);
    if (text.size() > 1 && (text.endsWith(u'?') || text.endsWith(u'_')))
        text.chop(1);
    return text.trimmed();
}

bool isNumber(const QString& text)
{
    return !text.isEmpty() && text[0].isDigit();
}

std::optional<int> bibIn(const QString& text)
{
    const auto number = platform::parseWhole(text);
    return number && *number <= racedata::highestBib ? number : std::nullopt;
}

}

QuickEntry::QuickEntry(std::shared_ptr<common::Race> race, RiderTable master, RiderTable general)
    : race_(std::move(race))
    , list_(race_, RiderTable::OtherStages::getTheWholeList)
    , master_(std::move(master))
    , general_(std::move(general))
    , rules_(racedata::EntryRules::of(*race_))
{
    // Where riders share bibs, and in stage races, the organiser gives them.
    if (rules::bibsAreShared.holdsFor(rules_.kind) || race_->record().isStageRace())
        source_ = BibSource::organiser;
    master_.prepareSurnames();
    if (!master_.isSameAs(general_))
        general_.prepareSurnames();
}

void QuickEntry::setPart(const common::CategorySet& categories, std::optional<int> numCursa)
{
    rules_ = racedata::EntryRules::of(*race_);
    rules_.categories = categories;
    numCursa_ = numCursa;
}

std::optional<RiderTable> QuickEntry::bringBibs() const
{
    const bool isOfSeries = master_.database().path() != general_.database().path();
    return isOfSeries && source_ == BibSource::master ? std::optional(master_) : std::nullopt;
}

EntryStep QuickEntry::submit(EntryBy by, const QString& typed)
{
    typed_ = racedata::withoutGroups(cleaned(typed));
    by_ = isNumber(typed_) ? EntryBy::corredor : by; // no club has one
    entered_ = 0;
    inGeneral_ = false;
    if (by_ == EntryBy::corredor)
        return typed_.isEmpty() ? notFound() : lookUp(false);
    EntryStep step;
    step.next = Next::pickClub;
    step.clubs = {by == EntryBy::club ? ClubSearch::By::club : ClubSearch::By::publicitat, typed_, rules_.categories};
    return step;
}

common::CategorySet QuickEntry::riding() const
{
    return rules_.categories.isEmpty() ? rules_.raced() : rules_.categories;
}

std::optional<racedata::Rider> QuickEntry::awaitedWith(int bib) const
{
    if (source_ == BibSource::master)
        for (const FoundRider& found :
            cercaCorredors(master_, {RiderSearch::By::dorsal, QString::number(bib), riding()})) {
            auto holder = racedata::findRider(master_.database(), master_.name(), found.id);
            if (!holder)
                continue;
            holder->id = 0; // that of the master
            if (!repeated(*holder))
                return holder;
        }
    return {};
}

EntryStep QuickEntry::lookUp(bool inGeneral)
{
    const RiderTable& master = inGeneral ? general_ : master_;
    const auto pick = [&](const RiderSearch& riders) {
        EntryStep step;
        step.next = Next::pickRider;
        step.riders = riders;
        step.inGeneral = inGeneral;
        return step;
    };
    // In a series riders of several races may wear one bib: whoever can ride here comes first, and of several the one
    // whom the operator has before him.
    const RiderSearch byBib{RiderSearch::By::dorsal, typed_, riding()};
    if (bibIn(typed_) > 0)
        if (const auto holders = cercaCorredors(master, byBib); holders.size() > 1) {
            const auto wearer = wearerAmong(holders, master);
            return wearer ? enter(*wearer) : pick(byBib);
        }
    const RiderSearch byCode{RiderSearch::By::codiUCI, typed_, riding()};
    if (!racedata::yearOfBirth(typed_).isEmpty() && cercaCorredors(master, byCode).size() > 1)
        return pick(byCode);
    for (const common::CategorySet& categories : {riding(), rules_.categories})
        if (const auto holder = racedata::buscaCorredorInscripcio(master.database(), master.name(), typed_, categories))
            return enter(*holder);
    const RiderSearch bySurname{RiderSearch::By::cognom, typed_, rules_.categories};
    if (!isNumber(typed_) && !cercaCorredors(master, bySurname).empty())
        return pick(bySurname);
    return inGeneral || master_.isSameAs(general_) ? notFound() : lookUp(true);
}

std::optional<racedata::Rider> QuickEntry::wearerAmong(
    const std::vector<FoundRider>& holders, const RiderTable& master) const
{
    if (rules_.mayRepeat || rules_.ridersPerBib() > 1)
        return {};
    auto wearers = racedata::ridersWithBib(list_.database(), list_.name(), *bibIn(typed_));
    for (const FoundRider& each : holders) {
        racedata::Rider holder;
        holder.categoria = each.categoria;
        std::erase_if(wearers, [&](const auto& wearer) { return rules_.raceOf(wearer) != rules_.raceOf(holder); });
    }
    if (wearers.size() != 1)
        return {};
    auto holder
        = racedata::findRider(master.database(), master.name(), racedata::Field::llicencia, wearers.front().llicencia);
    return holder && holder->dorsal == wearers.front().dorsal ? holder : std::nullopt;
}

EntryStep QuickEntry::notFound() const
{
    EntryStep step;
    if (const auto bib = bibIn(typed_)) {
        racedata::Rider rider;
        rider.dorsal = *bib;
        if (const auto taken = comprovaDorsalEntrat(list_.database(), list_.name(), rider, rules_); refuses(taken)) {
            step.rider = taken->altre;
            step.findings.push_back(*taken);
            return step;
        }
        // Perhaps he is sought, and the list shows another race.
        if (const auto wearers = racedata::ridersWithBib(list_.database(), list_.name(), *bib); !wearers.empty())
            step.rider = wearers.front().id;
        step.dorsal = *bib;
    } else if (const auto entered = enteredByHand()) {
        return *entered;
    }
    if (const QString why = whyNotFound(); !why.isEmpty())
        step.findings.push_back({racedata::Field::llicencia, racedata::Weight::warning, {}, why});
    step.next = Next::newRider;
    step.sought = typed_;
    return step;
}

QString QuickEntry::whyNotFound() const
{
    for (const RiderTable* master : {&master_, &general_})
        if (const auto holder = racedata::buscaCorredorInscripcio(master->database(), master->name(), typed_))
            return whyNotRiding(*holder);
    if (const auto holder = onlyHolderOfSurname())
        return whyNotRiding(*holder);
    if (bibIn(typed_)) // nobody here wears the bibs of the other masters
        return {};
    for (const racedata::MasterTable& master : racedata::masterTables())
        if (const auto holder = racedata::buscaCorredorInscripcio(general_.database(), master.table, typed_))
            return text::holderInAnotherMaster.with(common::shownName(*holder), master.title.trimmed());
    return {};
}

/// Of any category.
std::optional<racedata::Rider> QuickEntry::onlyHolderOfSurname() const
{
    for (const RiderTable* master : {&master_, &general_})
        if (const auto found = cercaCorredors(*master, {.text = typed_}); !typed_.isEmpty() && found.size() == 1)
            return racedata::findRider(master->database(), master->name(), found.front().id);
    return {};
}

QString QuickEntry::whyNotRiding(const racedata::Rider& holder) const
{
    if (riding().isEmpty() || riding().contains(holder.categoria))
        return {}; // he was offered, and not picked
    const QString why = text::holderOfAnotherCategory.with(common::shownName(holder), holder.categoria);
    const bool isAdmitted = rules_.admitted.isEmpty() || rules_.admitted.contains(holder.categoria);
    return isAdmitted
        ? why
        : why + u' ' + text::admittedAreChosenThere.with(text::raceSettings, text::categoriesQueParticiparan);
}

std::optional<EntryStep> QuickEntry::enteredByHand() const
{
    using racedata::Field;
    std::optional<racedata::Rider> rider;
    for (const Field key : {Field::llicencia, Field::DNI, Field::codiUCI, Field::nTransponder})
        if (!rider)
            rider = racedata::findRider(list_.database(), list_.name(), key, typed_);
    if (!rider)
        rider = racedata::findByOtherWriting(list_.database(), list_.name(), typed_);
    if (!rider)
        return {};
    // As if he came to be entered once more.
    const int id = std::exchange(rider->id, 0);
    return repeated(*rider).value_or(EntryStep{.rider = id});
}

std::optional<EntryStep> QuickEntry::repeated(const racedata::Rider& rider) const
{
    for (const auto check : {racedata::comprovaLlicenciaRepetida, racedata::comprovaDNIRepetit})
        if (const auto finding = check(list_.database(), list_.name(), rider))
            return EntryStep{finding->altre, {*finding}, finding->field == racedata::Field::llicencia};
    if (const auto other = enteredUnderAnotherKey(list_, rider))
        return EntryStep{other->id, {{racedata::Field::DNI, racedata::Weight::refused, {}, whoIsEntered(*other)}}};
    return {};
}

void QuickEntry::giveBib(racedata::Rider& rider, EntryStep& step) const
{
    const bool isRelay = rules::isRelay.holdsFor(rules_.kind);
    racedata::EntryRules among = rules_;
    if (const auto series = bringBibs(); series && haveRacesOwnBibs(series->database(), series->name(), rules_))
        among.categories = {}; // those of his race, though the whole event is in view
    std::optional<Finding> taken;
    if (source_ == BibSource::master && !isRelay)
        taken = comprovaDorsalRepetit(list_.database(), list_.name(), rider, among);
    if (taken) {
        step.takenBib = rider.dorsal;
        const auto wearer = racedata::findRider(list_.database(), list_.name(), taken->altre);
        step.whoHasBib = text::bibIsWorn.with(
            common::shownName(rider), rider.dorsal, common::shownName(wearer.value_or(racedata::Rider())));
    }
    if (taken || isRelay || source_ == BibSource::organiser || rider.dorsal <= 0
        || rider.dorsal > racedata::highestBib) {
        rider.dorsal = 0; // another table may be handing out the next one
        if (isRelay) {
            const racedata::NextPlace place = nextPlace(list_.database(), list_.name(), rules_);
            rider.dorsal = place.dorsal > racedata::highestBib ? 0 : place.dorsal;
            rider.copa = place.copa;
        }
        step.asksForBib = true;
    }
}

EntryStep QuickEntry::enter(const racedata::Rider& holder)
{
    racedata::Rider rider;
    takeHolder(rider, holder);
    rider.numCursa = numCursa_.value_or(0);

    auto there = repeated(rider);
    EntryStep step;
    QString remark;
    if (!there)
        remark = list_.store([&](platform::Transaction& transaction) {
            there = repeated(rider); // another computer may just have entered him
            if (there)
                return;
            if (const auto sameCode = comprovaUCIRepetit(list_.database(), list_.name(), rider))
                step.findings.push_back(*sameCode);
            giveBib(rider, step); // until he is stored, no other computer can give it away
            list_.enter(transaction, rider);
        });
    if (there)
        return by_ == EntryBy::club ? goOn(*there) : *there;
    step.rider = entered_ = rider.id;
    if (!remark.isEmpty())
        step.findings.push_back({racedata::Field::llicencia, racedata::Weight::warning, {}, remark});
    if (const auto full = comprovaMaximEquip(list_.database(), list_.name(), rider, rules_))
        step.findings.push_back(*full);
    const auto categories = racedata::categoriesOpenTo(list_.database(), {});
    if (hasOutgrownCategory(rider, categories, list_.season()))
        step.findings.push_back({racedata::Field::codiUCI, racedata::Weight::warning, {},
            common::shownName(rider) + ": " + text::categoryOutgrown.with(rider.categoria)});
    warnings_.insert(warnings_.end(), step.findings.begin(), step.findings.end());
    if (const auto sanction = racedata::comprovaSancio(holder))
        step.findings.push_back(*sanction);
    return goOn(step);
}

EntryStep& QuickEntry::goOn(EntryStep& step) const
{
    if (by_ == EntryBy::corredor)
        return step;
    step.next = Next::pickRider;
    step.inGeneral = inGeneral_;
    step.offersGeneral = race_->record().isInSeries();
    step.riders = by_ == EntryBy::club ? RiderSearch{RiderSearch::By::club, club_.club, rules_.categories}
                                       : RiderSearch{RiderSearch::By::publicitat, club_.publicitat, rules_.categories};
    step.riders.last = picked_;
    return step;
}

EntryStep QuickEntry::enterClub(EntryBy by, const FoundClub& club)
{
    by_ = by;
    club_ = club;
    entered_ = picked_ = 0;
    inGeneral_ = club.deMasterGeneral;
    warnings_.clear();
    EntryStep step;
    return (by == EntryBy::club ? club.club : club.publicitat).isEmpty() ? step : goOn(step);
}

EntryStep QuickEntry::pickedClub(const std::optional<FoundClub>& club)
{
    return club ? enterClub(by_, *club) : EntryStep();
}

EntryStep QuickEntry::picked(const std::optional<racedata::Rider>& holder, bool inGeneral)
{
    inGeneral_ = inGeneral_ || inGeneral;
    picked_ = holder ? holder->id : 0;
    if (holder)
        return enter(*holder);
    if (by_ == EntryBy::corredor)
        return notFound();
    EntryStep step;
    step.rider = entered_;
    step.findings = std::exchange(warnings_, {});
    return step;
}

}
