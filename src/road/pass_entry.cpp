#include "road/pass_entry.h"

#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/tables/former_files.h"
#include "platform/text/numbers.h"
#include "road/texts.h"

#include <algorithm>
#include <ranges>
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

QString bibAt(const std::optional<PassOrder>& order, size_t place)
{
    return order && place < order->places.size() ? order->places[place].dorsal : QString();
}

}

PassEntry::PassEntry(common::Race& race, const RacePass& pass)
    : race_(&race)
    , pass_(pass)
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
    for (size_t place = 0; place < std::min(places_.size(), entered.size()); ++place)
        comprobacions(place, entered[place].dorsal);
}

void PassEntry::readRiders()
{
    std::map<int, Name> riders;
    race_->database().each(
        "SELECT dorsal,cognom1,nom,publicitat FROM master WHERE dorsal>0", {}, [&](const platform::Row& row) {
            riders.try_emplace(row.number(0), Name{row.text(1) + u',' + row.text(2), row.text(3)});
        });
    riders_ = std::move(riders);
}

PassEntry::Name PassEntry::nameAt(size_t place) const
{
    const auto rider = riders_.find(int(platform::leadingNumber(places_[place].dorsal)));
    return places_[place].isTyped || rider == riders_.end() ? Name() : rider->second;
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

QString PassEntry::comprobacions(size_t place, const QString& dorsal)
{
    Place& row = places_.at(place);
    const int number = int(platform::leadingNumber(dorsal));
    row.isTyped = false;
    if (std::exchange(row.isTaken, false) && !row.dorsal.isEmpty() && dorsal != row.dorsal)
        return number > 0 ? refuse(place, text::placeTakenElsewhere.with(dorsal, row.dorsal)) : QString();
    const QString before = std::exchange(row.dorsal, {});
    if (number <= 0) {
        beforeRefusal_.erase(place);
        return {};
    }
    const auto refused = [&](const platform::Text& what) {
        if (!before.isEmpty())
            beforeRefusal_[place] = before;
        return refuse(place, text::elDorsal.trimmed() + u' ' + dorsal + u' ' + what.trimmed());
    };
    if (!riders_.empty() && !riders_.contains(number))
        return refused(text::noEstaInscrit);
    for (Place& other : places_)
        if (int(platform::leadingNumber(other.dorsal)) == number) {
            if (!other.isTyped)
                return refused(text::jaEstaEntrat);
            other.dorsal.clear();
        }
    beforeRefusal_.erase(place);
    row.dorsal = dorsal;
    return {};
}

void PassEntry::refuseBehind(const QString& dorsal)
{
    refusals_.append(text::noPlaceForBib.with(dorsal));
    refusals_.removeDuplicates();
}

void PassEntry::settle(size_t place)
{
    const QString behind = text::noPlaceForBib.with(places_[place].dorsal);
    refusals_.removeIf([&](const QString& refusal) { return refusal.startsWith(ordinal(place)) || refusal == behind; });
}

void PassEntry::takeBackRefusals()
{
    for (const auto& [place, dorsal] : std::exchange(beforeRefusal_, {}))
        if (!places_[place].isTyped)
            comprobacions(place, dorsal);
    refusals_.clear();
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
        here.isTaken = here.isTyped;
    }
    entered_ = now;
}

void PassEntry::gravaPas()
{
    race_->store(common::Change::finishes, [&](platform::Transaction& transaction) {
        follow();
        const auto now = PassOrder::read(path_);
        if (now == order())
            return;
        if (now != entered_ || !isOfRace())
            throw platform::Failure(text::passChangedElsewhere);
        platform::changeTogether(transaction, {platform::nameOf(path_)});
        order().write(path_);
    });
    entered_ = order();
}

}
