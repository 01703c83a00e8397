#include "road/keys/keys_in_work.h"

#include "road/keys/laps_lost.h"

#include <algorithm>

namespace road {

KeysInWork::KeysInWork(const ArrivalBook& book)
    : book_(book)
{
}

Reading KeysInWork::readOn(const Key& key, const std::function<std::optional<Objection>(const Key&)>& objectionTo)
{
    keys_.push_back(key);
    Reading reading = read(keys_, form());
    while (!keys_[reading.last.bib].isChecked) {
        Key& bib = keys_[reading.last.bib];
        bib.objection = objectionTo(bib);
        bib.isChecked = true;
        reading = read(keys_, form());
    }
    return reading;
}

Reading KeysInWork::readToTheEnd() const
{
    constexpr bool goesOn = false;
    return read(keys_, form(), goesOn);
}

void KeysInWork::startAt(size_t place)
{
    keys_.erase(keys_.begin(), keys_.begin() + std::ptrdiff_t(place));
}

void KeysInWork::forget()
{
    before_.insert(before_.end(), keys_.begin(), keys_.end());
    keys_.clear();
}

FinishForm::Laps KeysInWork::likelihoodOf(int laps, int dorsal) const
{
    using Laps = FinishForm::Laps;
    if (!mayHaveRidden(book_, laps, dorsal))
        return Laps::impossible;
    if (!mayHaveLost(book_, laps, dorsal))
        return Laps::ridden;
    const auto isKeyedAgain
        = [&](const Key& bib, const Key& behind) { return bib.number() == dorsal && behind.number() == laps; };
    if (areLikelyLost(book_, laps, dorsal) || !book_.isOnTheRoad(laps)
        || std::ranges::adjacent_find(before_, isKeyedAgain) != before_.end())
        return Laps::usual;
    return laps == dorsal ? Laps::impossible : Laps::doubtful;
}

FinishForm KeysInWork::form() const
{
    return {
        .hasLaps = book_.kind().circuit,
        .hasHundredths = book_.withThousandths(),
        .isOnTheRoad = [this](int dorsal) { return book_.isOnTheRoad(dorsal); },
        .lapsLost = [this](int laps, int dorsal) { return likelihoodOf(laps, dorsal); },
    };
}

}
