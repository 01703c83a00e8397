#pragma once
#include "timetrial/trial.h"

#include <array>

/// Who has just passed the point in work, and who comes next.
namespace timetrial {

/// Up to five bibs without a time there, in start order. Riders whom ten later starters have passed are left out.
std::vector<int> proposaDorsals(const Trial& trial);

/// Two bibs around the last starter who has a time; 0 for none.
std::array<int, 2> buscaPropersArribar(const Trial& trial);

/// The last two bibs that got a time at a point, and still have it.
struct LastArrivals {
    int penultimArribat = 0;
    int ultimArribat = 0;

    static LastArrivals read(const Trial& trial);
    /// For the screens, with those who are expected.
    void write(const Trial& trial) const;
};

}
