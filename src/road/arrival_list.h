#pragma once
#include "road/arrival_book.h"

namespace road {

/// The arrivals as the official sees them. In a whole event, those who have come in since the window was opened stand
/// in the order at the line, whichever race they ride in. Ahead of them stand those who were there before: by
/// their times, or race after race where these do not tell who crossed first. Inside each race its own order always
/// holds.
class ArrivalList {
public:
    using Arrivals = ArrivalBook::Arrivals;
    using Row = Arrivals::Row;
    using Rows = Arrivals::Rows;

    /// `entered` are the ids of those who have come in since, in the order at the line.
    ArrivalList(const ArrivalBook& book, const std::vector<int>& entered);

    Rows rows() const;
    /// Who crossed right before and after this arrival, of all races; nobody where that is not known.
    Row ahead(int id) const;
    Row behind(int id) const;
    /// Whoever of `race` stands behind a rider who is put in front of the arrival `before`; none at its end. Where
    /// nobody knows, `before` himself, though he rides in another race.
    Rows behindPlace(int before, const Arrivals& race) const;

private:
    struct Line {
        Row rider;
        int race; ///< its number
        size_t crossed; ///< the order at the line; 0 for all who were there before
    };
    using Lines = std::vector<Line>;

    static bool areInOrder(const Line& one, const Line& other);
    Lines::const_iterator find(int id) const;

    Lines lines_;
};

}
