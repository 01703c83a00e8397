#pragma once
#include "road/arrivals/arrival_book.h"

namespace road {

/// The arrivals as the official sees them: in a whole event in the order at the line, whichever race they ride in.
/// Ahead stand those who were entered race by race, one race after the other, where nothing tells who crossed first.
/// Inside each race its own order always holds.
class ArrivalList {
public:
    using Arrivals = ArrivalBook::Arrivals;
    using Row = Arrivals::Row;
    using Rows = Arrivals::Rows;

    /// `inOrder` are the ids of those whose order at the line is known.
    ArrivalList(const ArrivalBook& book, const std::vector<int>& inOrder);

    Rows rows() const;
    /// Who crossed right before and after this arrival, of all races; nobody where that is not known.
    Row ahead(int id) const;
    Row behind(int id) const;
    /// He, and all of whom it is known whether they crossed before him.
    Rows inOrderWith(int id) const;
    /// Whoever of `race` stands behind a rider who is put in front of the arrival `before`; none at its end. Where
    /// nobody knows, `before` himself, though he rides in another race; null once he has left the list.
    Rows behindPlace(int before, const Arrivals& race) const;

private:
    struct Line {
        Row rider;
        int race; ///< its number
        size_t crossed; ///< the order at the line; 0 where it is not known
    };
    using Lines = std::vector<Line>;

    static bool areInOrder(const Line& one, const Line& other);
    Lines::const_iterator find(int id) const;

    Lines lines_;
};

}
