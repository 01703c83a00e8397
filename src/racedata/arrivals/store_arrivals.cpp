// How a changed list of arrivals reaches the database.
#include "common/stored_names.h"
#include "racedata/arrivals/arrivals.h"

#include <map>

namespace racedata {

namespace {

/// Arrivals that move up or down together, as an insertion makes them.
struct Block {
    int places = 0;
    int first = 0;
    int last = 0;
    int riders = 0;

    bool holds(const Finisher& rider) const
    {
        return places && rider.hasArrived() && rider.arribada >= first && rider.arribada <= last;
    }
    void move(Finisher& rider) const
    {
        rider.arribada += places;
        rider.puntometro += places;
    }
    void moveStored(platform::Transaction& transaction, const Condition& race) const
    {
        const Condition moving
            = race && Condition::hasCrossedTheLine() && Condition{"arribada BETWEEN ? AND ?", {first, last}};
        transaction.run("UPDATE master SET arribada=arribada+?,puntometro=puntometro+?" + moving.where(),
            moving.valuesBehind({places, places}));
    }
};

/// The largest one, when it is worth a statement of its own.
Block largestBlock(const Arrivals::Rows& before, const Arrivals::Rows& after)
{
    constexpr int worthIt = 50;
    std::map<int, Block> blocks;
    for (size_t i = 0; i < after.size(); ++i) {
        const int place = before[i]->arribada;
        const int places = after[i]->arribada - place;
        if (!places || !before[i]->hasArrived() || !after[i]->hasArrived())
            continue;
        Block& block = blocks.try_emplace(places, Block{places, place, place, 0}).first->second;
        block.first = std::min(block.first, place);
        block.last = std::max(block.last, place);
        ++block.riders;
    }
    Block largest;
    for (const auto& [places, block] : blocks)
        if (block.riders > largest.riders)
            largest = block;
    return largest.riders >= worthIt ? largest : Block();
}

}

void Arrivals::store(platform::Transaction& transaction, const Arrivals& before, const Arrivals& after)
{
    const Block block = largestBlock(before.riders_, after.riders_);
    if (block.places)
        block.moveStored(transaction, before.race_.condition());
    // Whoever is to have something else than the block gave him follows by himself.
    for (size_t i = 0; i < after.riders_.size(); ++i) {
        const bool moved = block.holds(*before.riders_[i]);
        if (after.riders_[i] == before.riders_[i] && !moved)
            continue;
        Finisher known = *before.riders_[i];
        if (moved)
            block.move(known);
        if (!(known == *after.riders_[i]))
            changeRow(transaction, tables::riders, known, *after.riders_[i]);
    }
}

}
