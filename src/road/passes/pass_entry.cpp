#include "road/passes/pass_entry.h"

#include "common/race/race_kind.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/tables/former_files.h"
#include "platform/text/numbers.h"
#include "racedata/conditions.h"
#include "racedata/event_race.h"
#include "racedata/ranking/bonuses.h"
#include "road/texts.h"
#include "sprints/texts.h"

#include <algorithm>
#include <ranges>
#include <utility>

namespace road {

using racedata::PassOrder;
using racedata::RacePass;

namespace {

QString wordsOn(const QString& dorsal, const platform::Text& what)
{
    return text::elDorsal.trimmed() + u' ' + dorsal + u' ' + what.trimmed();
}

QStringList bibsOf(const auto& places)
{
    QStringList bibs;
    for (const auto& place : places)
        bibs.append(place.dorsal);
    return bibs;
}

QString bibAt(const std::optional<PassOrder>& order, size_t place)
{
    return order && place < order->places.size() ? order->places[place].dorsal : QString();
}

}

QString ridersAt(const common::Race& race, const RacePass& pass)
{
    const auto order = PassOrder::read(race.file(pass.fileName()));
    QStringList bibs = order ? bibsOf(order->places) : QStringList();
    bibs.removeAll({});
    return bibs.join(", ");
}

size_t passToType(const common::Race& race, const std::vector<RacePass>& passes)
{
    const auto hasRiders = [&](const RacePass& pass) { return !ridersAt(race, pass).isEmpty(); };
    auto next = std::find_if(passes.rbegin(), passes.rend(), hasRiders).base();
    if (next == passes.end())
        next = std::ranges::find_if_not(passes, hasRiders);
    return next == passes.end() ? 0 : size_t(next - passes.begin());
}

PassEntry::PassEntry(common::Race& race, const RacePass& pass, int chosen)
    : race_(&race)
    , pass_(pass)
    , chosen_(chosen)
    , path_(race.file(pass.fileName()))
{
    readRiders();
    for (const int points : pass.scale.points)
        places_.push_back({{}, points});
    entered_ = PassOrder::read(path_);
    const auto entered = entered_ ? entered_->places : std::vector<PassOrder::Place>();
    // Without a scale the places are those that somebody has entered.
    if (places_.empty())
        for (const auto& place : entered)
            places_.push_back({{}, place.points});
    fill(bibsOf(entered));
    found_ = bibs();
    ofRace_ = needsRace() ? entered_->race : 0;
}

void PassEntry::fill(const QStringList& bibs)
{
    for (Place& place : places_)
        place = {{}, place.points};
    for (size_t place = 0; place < std::min(places_.size(), size_t(bibs.size())); ++place)
        comprobacions(place, bibs[qsizetype(place)]);
    for (Place& place : places_) { // nobody has typed it here
        place.typed.reset();
        place.isEntered = false;
    }
}

QStringList PassEntry::bibs() const
{
    QStringList bibs;
    for (const Place& place : places_)
        bibs.append(place.box());
    return bibs;
}

QStringList PassEntry::without(QStringList bibs, const QStringList& others)
{
    bibs.removeIf([&](const QString& bib) { return bib.isEmpty() || others.contains(bib); });
    bibs.removeDuplicates();
    return bibs;
}

void PassEntry::readRiders()
{
    std::map<std::pair<int, int>, Name> riders;
    const auto each = [&](const racedata::Condition& whom, const auto& use) {
        const racedata::Condition withBib = racedata::Condition{"dorsal>0", {}} && whom;
        race_->database().each("SELECT dorsal,id,cognom1,nom,publicitat FROM master" + withBib.where(), withBib.values,
            [&](const platform::Row& row) {
                use(riders[{row.number(0), row.number(1)}], row);
            });
    };
    each({}, [](Name& rider, const platform::Row& row) {
        rider.rider = row.text(2) + u',' + row.text(3);
        rider.sponsor = row.text(4);
    });
    for (const racedata::EventRace& race : racedata::racesToClassify(*race_))
        each(race.condition(), [&](Name& rider, const platform::Row&) { rider.race = race.number; });
    each(racedata::Condition::didNotStart(), [](Name& rider, const platform::Row&) { rider.didNotStart = true; });
    riders_ = std::move(riders);
    racesOf_.clear();
    for (const auto& [bibAndId, rider] : riders_)
        if (rider.race > 0 && !common::rules::bibsAreShared.holdsFor(race_->kind()))
            racesOf_[bibAndId.first].insert(rider.race);
}

bool PassEntry::needsRace() const
{
    return std::ranges::any_of(places_, [this](const Place& place) {
        const auto races = racesOf_.find(int(platform::leadingNumber(place.dorsal)));
        return races != racesOf_.end() && races->second.size() > 1;
    });
}

const PassEntry::Name* PassEntry::riderWith(const QString& dorsal) const
{
    const int number = int(platform::leadingNumber(dorsal));
    const auto first = riders_.lower_bound({number, 0});
    if (first == riders_.end() || first->first.first != number)
        return nullptr;
    for (auto rider = first; rider != riders_.end() && rider->first.first == number; ++rider)
        if (ofRace_ > 0 && rider->second.race == ofRace_)
            return &rider->second;
    return &first->second;
}

PassEntry::Name PassEntry::nameAt(size_t place) const
{
    const Name* rider = riderWith(places_[place].dorsal);
    return places_[place].box() != places_[place].dorsal || !rider ? Name() : *rider;
}

bool PassEntry::servesSeveralRaces() const
{
    std::set<int> races;
    for (const Place& place : places_)
        if (const Name* rider = riderWith(place.dorsal))
            races.insert(rider->race);
    return !needsRace() && races.size() > 1;
}

QStringList PassEntry::ridersByRace() const
{
    std::map<int, QStringList> bibs;
    for (size_t place = 0; place < places_.size(); ++place)
        if (const int race = nameAt(place).race; race > 0)
            bibs[race].append(places_[place].dorsal);
    QStringList told;
    for (const auto& [race, riders] : bibs)
        told.append(racedata::nameOfRace(race_->record(), race_->kind(), race) + ": " + riders.join(", "));
    return told;
}

QStringList PassEntry::absentees() const
{
    QStringList told;
    for (size_t place = 0; place < places_.size(); ++place)
        if (nameAt(place).didNotStart)
            told.append(text::bibDidNotStart.with(places_[place].dorsal));
    return told;
}

QStringList PassEntry::strangers() const
{
    if (needsRace())
        return ofRace_ > 0 ? ridersOfOtherRaces(ofRace_) : QStringList(text::racesShareBibs);
    if (servesSeveralRaces())
        return ridersByRace();
    if (chosen_ == 0 || bibs() != found_ || ridersOfOtherRaces(chosen_).isEmpty() || hasPassFor(chosen_))
        return {};
    const auto name = [this](int number) { return racedata::nameOfRace(race_->record(), race_->kind(), number); };
    const auto first = std::ranges::find_if_not(places_, &QString::isEmpty, &Place::dorsal);
    return {text::passOfOtherRace.with(name(nameAt(size_t(first - places_.begin())).race), name(chosen_))};
}

QStringList PassEntry::ridersOfOtherRaces(int than) const
{
    QStringList told;
    for (size_t place = 0; place < places_.size(); ++place)
        if (const int race = nameAt(place).race; race > 0 && race != than)
            told.append(racedata::ridesInRace(*race_, int(platform::leadingNumber(places_[place].dorsal)), race));
    return told;
}

/// One that nobody has come to may be that of any race.
bool PassEntry::hasPassFor(int race) const
{
    return std::ranges::any_of(racedata::passesOf(race_->record(), pass_.kind), [&](const RacePass& pass) {
        const QString riders = ridersAt(*race_, pass);
        return riders.isEmpty() || std::ranges::any_of(riders.split(", "), [&](const QString& dorsal) {
            const Name* rider = riderWith(dorsal);
            return rider && rider->race == race;
        });
    });
}

void PassEntry::type(size_t place, const QString& text)
{
    places_[place].typed = text;
    places_[place].refusal.clear();
}

bool PassEntry::take()
{
    bool areInOrder = true;
    for (size_t place = 0; place < places_.size(); ++place)
        if (const Place& row = places_[place]; row.typed && !row.isRefused())
            areInOrder = comprobacions(place, row.box()).isEmpty() && areInOrder;
    tryAgain();
    return areInOrder;
}

void PassEntry::tryAgain()
{
    for (size_t place = 0; place < places_.size(); ++place)
        if (places_[place].isRefused())
            comprobacions(place, places_[place].box());
}

std::optional<size_t> PassEntry::otherPlaceOf(const QString& dorsal, size_t place) const
{
    const int number = int(platform::leadingNumber(dorsal));
    for (size_t other = 0; number > 0 && other < places_.size(); ++other)
        if (other != place && int(platform::leadingNumber(places_[other].dorsal)) == number)
            return other;
    return {};
}

QString PassEntry::comprobacions(size_t place, const QString& dorsal)
{
    Place& row = places_.at(place);
    const int number = int(platform::leadingNumber(dorsal));
    const auto refuse = [&](const platform::Text& why) {
        typedOver_.append(row.dorsal);
        row.typed = dorsal;
        return row.refusal = wordsOn(dorsal, why);
    };
    row.typed.reset();
    row.refusal.clear();
    if (std::exchange(row.isTaken, false) && dorsal != row.dorsal)
        return row.refusal = number > 0 ? text::placeTakenElsewhere.with(dorsal, row.dorsal) : QString();
    if (number > 0 && !riders_.empty() && !riderWith(dorsal))
        return refuse(text::noEstaInscrit);
    if (const auto found = otherPlaceOf(dorsal, place)) {
        Place& other = places_[*found];
        if (other.box() == other.dorsal) {
            if (*found < place)
                return refuse(text::jaEstaEntrat);
            other.refusal = text::bibHasMovedUp.with(dorsal, int(place) + 1);
        }
        other.dorsal.clear();
        other.isTaken = false;
    }
    if (row.dorsal.isEmpty())
        typedOver_.clear(); // what was missing is there
    else
        typedOver_.append(row.dorsal);
    row.dorsal = number > 0 ? dorsal : QString();
    row.isEntered = true;
    behind_.removeAll(row.dorsal);
    return {};
}

/// Whoever types a whole order over one that is stored may name riders who stand in it.
QStringList PassEntry::refusals() const
{
    QStringList all;
    for (size_t place = 0; place < places_.size(); ++place)
        if (const QString& refusal = places_[place].refusal; !refusal.isEmpty())
            all.append(QString("%1º: ").arg(place + 1) + refusal);
    for (const QString& dorsal : behind_) {
        const bool hasPlace = otherPlaceOf(dorsal, places_.size()).has_value();
        all.append(hasPlace ? wordsOn(dorsal, text::jaEstaEntrat) : text::noPlaceForBib.with(dorsal));
    }
    all.removeDuplicates();
    return all;
}

std::optional<size_t> PassEntry::refusedPlace() const
{
    const auto refused = std::ranges::find_if(places_, &Place::isRefused);
    return refused == places_.end() ? std::nullopt : std::optional(size_t(refused - places_.begin()));
}

bool PassEntry::isWithoutPlace(const QString& dorsal) const
{
    const auto isHis = [&](const Place& place) { return place.box() == dorsal; };
    return !dorsal.isEmpty() && std::ranges::none_of(places_, isHis);
}

size_t PassEntry::placeBehind(size_t place) const
{
    if (std::ranges::any_of(typedOver_, [&](const QString& dorsal) { return isWithoutPlace(dorsal); }))
        return place + 1;
    const auto isDone = [](const Place& each) { return each.isEntered && !each.dorsal.isEmpty() && !each.isRefused(); };
    return size_t(std::find_if_not(places_.begin() + ptrdiff_t(place) + 1, places_.end(), isDone) - places_.begin());
}

void PassEntry::restore(size_t place)
{
    places_[place].typed.reset();
    places_[place].refusal.clear();
}

void PassEntry::forgetRefusals()
{
    behind_.clear();
    for (Place& place : places_)
        if (!place.isRefused())
            place.refusal.clear();
}

std::optional<size_t> PassEntry::placeToAskFor()
{
    const auto empty = std::ranges::find_if(places_, &QString::isEmpty, &Place::dorsal);
    const bool isInFront
        = std::any_of(empty, places_.end(), [](const Place& place) { return !place.dorsal.isEmpty(); });
    if (!isInFront || bibs() == found_ || std::exchange(hasAskedForPlace_, true))
        return {};
    return size_t(empty - places_.begin());
}

void PassEntry::agreeToTypingOver()
{
    behind_.removeIf([this](const QString& dorsal) { return found_.contains(dorsal); });
    found_.fill({});
    for (Place& place : places_)
        if (place.isRefused() && !place.isEntered)
            place.dorsal.clear();
}

void PassEntry::takeBack()
{
    for (const QString& dorsal : added())
        refuseBehind(dorsal);
    fill(found_);
}

PassOrder PassEntry::order() const
{
    PassOrder order;
    order.title = pass_.title;
    order.race = needsRace() ? ofRace_ : 0;
    for (const Place& place : places_)
        order.places.push_back({place.dorsal, place.points});
    // Whoever stood behind the last place of today waits for a scale that has his again.
    if (entered_ && entered_->places.size() > places_.size())
        std::ranges::copy(entered_->places | std::views::drop(places_.size()), std::back_inserter(order.places));
    return order;
}

bool PassEntry::isOfRace() const
{
    return std::ranges::any_of(racedata::passesOf(race_->record(), pass_.kind), [this](const RacePass& pass) {
        return pass.fileName() == pass_.fileName() && pass.title == pass_.title && pass.scale == pass_.scale;
    });
}

void PassEntry::follow()
{
    readRiders();
    if (const auto now = PassOrder::read(path_); now && now != entered_ && isOfRace())
        takeOver(*now);
    tryAgain();
}

void PassEntry::takeOver(const PassOrder& now)
{
    for (size_t place = 0; place < places_.size(); ++place) {
        Place& here = places_[place];
        const QString before = bibAt(entered_, place);
        const QString there = bibAt(now, place);
        const bool isUnstored = here.dorsal != before && !here.dorsal.isEmpty();
        if (there == before || there == here.dorsal || (isUnstored && there.isEmpty()))
            continue;
        if (here.isRefused() ? !there.isEmpty() : isUnstored && !here.typed) {
            here.refusal = text::placeTakenElsewhere.with(here.box(), there);
            here.typed.reset();
        }
        here.dorsal = there;
        found_[qsizetype(place)] = there;
        here.isTaken = !there.isEmpty();
    }
    // A rider whom both have entered stays where he was stored first.
    for (size_t place = 0; place < places_.size(); ++place) {
        Place& here = places_[place];
        if (here.dorsal != bibAt(now, place) && otherPlaceOf(here.dorsal, place)) {
            here.refusal = wordsOn(here.dorsal, text::jaEstaEntrat);
            here.dorsal = bibAt(now, place);
        }
    }
    if (now.race > 0)
        ofRace_ = now.race;
    entered_ = now;
}

void PassEntry::gravaPas()
{
    std::optional<PassOrder> stored;
    race_->store(common::Change::finishes, [&](platform::Transaction& transaction) {
        follow();
        stored = PassOrder::read(path_);
        const bool isOnlyLookedAt
            = !platform::exists(path_) && std::ranges::all_of(places_, &QString::isEmpty, &Place::dorsal);
        if (stored == order() || isOnlyLookedAt)
            return;
        if (stored != entered_ || !isOfRace())
            throw platform::Failure(text::passChangedElsewhere);
        platform::changeTogether(transaction, {platform::nameOf(path_)});
        order().write(path_);
        stored = order();
        racedata::renewBonuses(transaction, *race_, race_->kind());
    });
    entered_ = stored;
}

}
