#pragma once
#include "common/values/times.h"

/// What tells a lap from a bib that was read or typed once too often: shares of the time that others need for one, or
/// the rider himself for his others.
namespace mtb {

struct Share {
    qint64 parts;
    qint64 of;

    constexpr common::RaceTime operator*(common::RaceTime whole) const
    {
        return common::RaceTime(whole.thousandths() * parts / of);
    }
    /// `taken` is less than this share of `whole`.
    constexpr bool isMissed(common::RaceTime taken, common::RaceTime whole) const
    {
        return taken.thousandths() * of < whole.thousandths() * parts;
    }
    constexpr explicit operator double() const { return double(parts) / double(of); }
};

namespace shares {
// clang-format off
inline constexpr Share lapOfFast{2, 3}; ///< of a fast lap: whoever passes again sooner has only rolled back over the mat
inline constexpr Share lapOfOwn{4, 5}; ///< of his own fastest: nobody is a fifth faster than he ever was
inline constexpr Share firstLap{1, 2}; ///< of a lap: from the start to the line it may be so short
inline constexpr Share typedAgain{1, 2}; ///< of a fast lap: a bib that opens a list so soon was typed twice, or for another
inline constexpr Share twoLaps{7, 4}; ///< of a fast lap: nobody rides two in less
inline constexpr Share slips{1, 4}; ///< of a first lap: where all others are so short, bibs were typed twice
inline constexpr Share lackingPass{4, 3}; ///< of his shortest lap: at the end of one so long he may have been missed
inline constexpr Share stillRiding{6, 5}; ///< of his laps so far: whoever needs longer may have given up

inline constexpr Share change{1, 10}; ///< of a triathlon: shorter legs are changes of shoes
inline constexpr Share lastLeg{1, 10}; ///< of a rider's time so far: nobody runs home sooner
inline constexpr Share lastLegOfTwo{1, 2}; ///< the same where there are only two
inline constexpr Share lastLegBegins{3, 4}; ///< of the time at which others begin it: nobody is there sooner
// clang-format on
}

}
