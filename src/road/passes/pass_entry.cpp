#include "road/passes/pass_entry.h"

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
#include <set>
#include <utility>

namespace road {

using racedata::PassOrder;
using racedata::RacePass;

namespace {

/// What a refusal begins with.
QString ordinal(size_t place)
{
    return QString("%1º: ").arg(place + 1);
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
}

void PassEntry::fill(const QStringList& bibs)
{
    for (Place& place : places_)
        place = {{}, place.points};
    for (size_t place = 0; place < std::min(places_.size(), size_t(bibs.size())); ++place)
        comprobacions(place, bibs[qsizetype(place)]);
}

QStringList PassEntry::bibs() const
{
    return bibsOf(places_);
}

QStringList PassEntry::without(QStringList bibs, const QStringList& others)
{
    bibs.removeIf([&](const QString& bib) { return bib.isEmpty() || others.contains(bib); });
    return bibs;
}

void PassEntry::readRiders()
{
    std::map<int, Name> riders;
    race_->database().each(
        "SELECT dorsal,cognom1,nom,publicitat FROM master WHERE dorsal>0", {}, [&](const platform::Row& row) {
            riders.try_emplace(row.number(0), Name{row.text(1) + u',' + row.text(2), row.text(3)});
        });
    for (const racedata::EventRace& each : racedata::racesToClassify(*race_)) {
        const racedata::Condition field = racedata::Condition{"dorsal>0", {}} && each.condition();
        race_->database().each("SELECT dorsal FROM master" + field.where(), field.values,
            [&](const platform::Row& row) { riders[row.number(0)].race = each.number; });
    }
    const racedata::Condition absent = racedata::Condition{"dorsal>0", {}} && racedata::Condition::didNotStart();
    race_->database().each("SELECT dorsal FROM master" + absent.where(), absent.values,
        [&](const platform::Row& row) { riders[row.number(0)].didNotStart = true; });
    riders_ = std::move(riders);
}

PassEntry::Name PassEntry::nameAt(size_t place) const
{
    const auto rider = riders_.find(int(platform::leadingNumber(places_[place].dorsal)));
    return places_[place].isTyped || rider == riders_.end() ? Name() : rider->second;
}

bool PassEntry::servesSeveralRaces() const
{
    std::set<int> races;
    for (const Place& place : places_)
        if (const auto rider = riders_.find(int(platform::leadingNumber(place.dorsal))); rider != riders_.end())
            races.insert(rider->second.race);
    return races.size() > 1;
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
    if (chosen_ == 0)
        return servesSeveralRaces() ? ridersByRace() : QStringList();
    QStringList told;
    int other = 0;
    for (size_t place = 0; place < places_.size(); ++place)
        if (const int race = nameAt(place).race; race > 0 && race != chosen_) {
            told.append(racedata::ridesInRace(*race_, int(platform::leadingNumber(places_[place].dorsal)), race));
            other = race;
        }
    if (told.isEmpty() || servesSeveralRaces() || bibs() != found_)
        return told;
    const auto name = [this](int number) { return racedata::nameOfRace(race_->record(), race_->kind(), number); };
    return {text::passOfOtherRace.with(name(other), name(chosen_))};
}

void PassEntry::type(size_t place, const QString& text)
{
    places_[place].isTyped = text != places_[place].dorsal;
}

QString PassEntry::refuse(size_t place, const QString& reason)
{
    refusals_.append(ordinal(place) + reason);
    refusals_.removeDuplicates();
    return reason;
}

QString PassEntry::refuse(size_t place, const QString& dorsal, const platform::Text& why)
{
    return refuse(place, text::elDorsal.trimmed() + u' ' + dorsal + u' ' + why.trimmed());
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
    row.isTyped = false;
    if (std::exchange(row.isTaken, false) && dorsal != row.dorsal)
        return number > 0 ? refuse(place, text::placeTakenElsewhere.with(dorsal, row.dorsal)) : QString();
    if (number > 0 && !riders_.empty() && !riders_.contains(number))
        return refuse(place, dorsal, text::noEstaInscrit);
    if (const auto other = otherPlaceOf(dorsal, place)) {
        if (!places_[*other].isTyped) {
            if (*other < place)
                return refuse(place, dorsal, text::jaEstaEntrat);
            refuse(*other, text::bibHasMovedUp.with(dorsal, int(place) + 1));
        }
        places_[*other].dorsal.clear();
    }
    row.dorsal = number > 0 ? dorsal : QString();
    return {};
}

void PassEntry::refuseBehind(const QString& dorsal)
{
    refusals_.append(text::noPlaceForBib.with(dorsal));
    refusals_.removeDuplicates();
}

void PassEntry::takeBack()
{
    for (const QString& dorsal : added())
        refuseBehind(dorsal);
    fill(found_);
}

void PassEntry::settle(size_t place)
{
    const QString behind = text::noPlaceForBib.with(places_[place].dorsal);
    refusals_.removeIf([&](const QString& refusal) { return refusal.startsWith(ordinal(place)) || refusal == behind; });
}

PassOrder PassEntry::order() const
{
    PassOrder order;
    order.title = pass_.title;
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
    const auto now = PassOrder::read(path_);
    if (!now || now == entered_ || !isOfRace())
        return;
    for (size_t place = 0; place < places_.size(); ++place) {
        Place& here = places_[place];
        const QString before = bibAt(entered_, place);
        const QString there = bibAt(now, place);
        const bool isUnstored = here.dorsal != before && !here.dorsal.isEmpty();
        if (there == before || there == here.dorsal || (isUnstored && there.isEmpty()))
            continue;
        if (isUnstored)
            refuse(place, text::placeTakenElsewhere.with(here.dorsal, there));
        here.dorsal = there;
        found_[qsizetype(place)] = there;
        here.isTaken = !there.isEmpty();
    }
    // A rider whom both have entered stays where he was stored first.
    for (size_t place = 0; place < places_.size(); ++place) {
        QString& dorsal = places_[place].dorsal;
        if (dorsal != bibAt(now, place) && otherPlaceOf(dorsal, place)) {
            refuse(place, dorsal, text::jaEstaEntrat);
            dorsal = bibAt(now, place);
        }
    }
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
