#pragma once
#include "racedata/rider.h"

#include <unordered_map>

namespace results {

/// The riders of a race while a run works on them. Lists are taken out, ranked among
/// themselves, and what they bring is kept here.
class RidersAtWork {
public:
    explicit RidersAtWork(std::vector<racedata::Rider> rows)
        : rows_(std::move(rows))
    {
        for (size_t i = 0; i < rows_.size(); ++i)
            places_.emplace(rows_[i].id, i);
    }

    std::vector<racedata::Rider>& all() { return rows_; }
    const std::vector<racedata::Rider>& all() const { return rows_; }
    const racedata::Rider& now(const racedata::Rider& rider) const { return rows_[places_.at(rider.id)]; }

    template <class Wanted>
    std::vector<racedata::Rider> those(Wanted wanted) const
    {
        // Rows are large: a list that grew would move them again and again.
        std::vector<const racedata::Rider*> chosen;
        for (const racedata::Rider& rider : rows_)
            if (wanted(rider))
                chosen.push_back(&rider);
        std::vector<racedata::Rider> list;
        list.reserve(chosen.size());
        for (const racedata::Rider* rider : chosen)
            list.push_back(*rider);
        return list;
    }

    /// Takes over these columns of the list.
    template <class... Columns>
    void keep(const std::vector<racedata::Rider>& list, Columns... columns)
    {
        for (const racedata::Rider& rider : list) {
            racedata::Rider& own = rows_[places_.at(rider.id)];
            ((own.*columns = rider.*columns), ...);
        }
    }

private:
    std::vector<racedata::Rider> rows_;
    std::unordered_map<int, size_t> places_;
};

}
