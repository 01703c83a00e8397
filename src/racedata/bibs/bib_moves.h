#pragma once
#include "racedata/timing/starter.h"

#include <functional>
#include <map>

namespace racedata {

/// Who carries which bib before and after a race's riders change. What names them by their bibs can then follow.
class BibMoves {
public:
    /// Of those whom the list lacks now.
    enum class Missing { mayReturn, deleted };
    BibMoves(const Starters& before, const Starters& now, Missing missing);
    /// For what was entered in one race of an event: nobody else who wore the same bib as one of its riders counts.
    /// `rides` tells these as they were.
    BibMoves preferring(const std::function<bool(const Starter&)>& rides) const;

    /// The new bib of whoever carried this one: 0 when he has none, nothing when all that was his is nobody's now.
    std::optional<int> bibNow(int bib) const;
    /// The id of whoever carried this one, if he has left the list and nothing of his has gone on to others.
    std::optional<int> leaver(int bib) const;

    struct Move {
        const Starter& before;
        std::optional<int> bibNow;
        bool isListed; ///< now, too
    };
    /// Rider by rider, where more than the bib tells whose something is.
    const std::vector<Move>& riders() const { return riders_; }

private:
    BibMoves() = default;
    void followBibs();

    std::vector<Move> riders_;
    bool areDeleted_ = false; ///< those whom the list lacks now
    std::map<int, std::optional<int>> byBib_;
};

}
