#include "road/pass_entry.h"

#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/tables/former_files.h"
#include "platform/text/numbers.h"
#include "road/texts.h"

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

}

PassEntry::PassEntry(common::Race& race, const RacePass& pass)
    : race_(&race)
    , pass_(pass)
    , path_(race.file(pass.fileName()))
{
    race.database().each(
        "SELECT dorsal,cognom1,nom,publicitat FROM master WHERE dorsal>0", {}, [&](const platform::Row& row) {
            riders_.try_emplace(row.number(0), Name{row.text(1) + u',' + row.text(2), row.text(3)});
        });
    for (const int points : pass.scale.points)
        places_.push_back({{}, points, {}, {}});
    entered_ = PassOrder::read(path_);
    const auto entered = entered_ ? entered_->places : std::vector<PassOrder::Place>();
    // Without a scale the places are those that somebody has entered.
    if (places_.empty())
        for (const auto& place : entered)
            places_.push_back({{}, place.points, {}, {}});
    for (size_t place = 0; place < std::min(places_.size(), entered.size()); ++place)
        comprobacions(place, entered[place].dorsal);
    begun_ = order();
}

QString PassEntry::comprobacions(size_t place, const QString& dorsal)
{
    Place& row = places_.at(place);
    const QString before = std::exchange(row.dorsal, {});
    row.rider.clear();
    row.sponsor.clear();
    const int number = int(platform::leadingNumber(dorsal));
    if (number <= 0) {
        beforeRefusal_.erase(place);
        return {};
    }
    const auto refused = [&](const platform::Text& what) {
        const QString reason = text::elDorsal.trimmed() + u' ' + dorsal + u' ' + what.trimmed();
        refusals_.append(ordinal(place) + reason);
        refusals_.removeDuplicates();
        if (!before.isEmpty())
            beforeRefusal_[place] = before;
        return reason;
    };
    const auto rider = riders_.find(number);
    if (rider == riders_.end() && !riders_.empty())
        return refused(text::noEstaInscrit);
    for (const Place& other : places_)
        if (int(platform::leadingNumber(other.dorsal)) == number)
            return refused(text::jaEstaEntrat);
    beforeRefusal_.erase(place);
    row.dorsal = dorsal;
    if (rider != riders_.end()) {
        row.rider = rider->second.rider;
        row.sponsor = rider->second.sponsor;
    }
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
        comprobacions(place, dorsal);
    refusals_.clear();
}

PassOrder PassEntry::order() const
{
    PassOrder order;
    order.title = pass_.title;
    for (const Place& place : places_)
        order.places.push_back({place.dorsal, place.points});
    return order;
}

void PassEntry::gravaPas() const
{
    const PassOrder typed = order();
    race_->store(common::Change::finishes, [&](platform::Transaction& transaction) {
        const auto now = PassOrder::read(path_);
        if (now == typed)
            return;
        if (now == entered_) {
            platform::changeTogether(transaction, {platform::nameOf(path_)});
            typed.write(path_);
        } else if (!(typed == begun_)) {
            throw platform::Failure(text::passChangedElsewhere);
        }
    });
}

}
