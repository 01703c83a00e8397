#pragma once
#include <QString>

namespace racedata {

/// Where a rider or a team stands in the race. Each is the letter that the column `retirat` holds, so they sort as the
/// column does.
enum class Status : char16_t {
    arrived = 0, ///< classified; the column is empty
    notArrived = u'A', ///< entered, or still on the road
    outsideLimit = u'F', ///< arrived after the time limit
    withdrawn = u'R',
};

/// In time or not.
constexpr bool hasCrossedTheLine(Status status)
{
    return status == Status::arrived || status == Status::outsideLimit;
}

/// As columns, files and lists write it: "", "A", "F", "R".
inline QString letterOf(Status status)
{
    return status == Status::arrived ? QString() : QString(QChar(char16_t(status)));
}

/// A letter that has no name here is kept, and stored again as it was.
inline Status statusOf(const QString& letter)
{
    return letter.isEmpty() ? Status::arrived : Status(letter.front().unicode());
}

}
