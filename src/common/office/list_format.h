#pragma once
#include "common/office/installation.h"

namespace common {

/// How the lists of riders look on this computer: the four numbers of "Formato_Masters.dat". The
/// colour of their ground goes with the edition.
struct ListFormat {
    int ink = 0xFF0000; ///< blue, green, red
    int identity = -1; ///< place of the number that is shown: licence, identity number, UCI code
    int team = -1; ///< place of the team's columns

    bool operator==(const ListFormat&) const = default;
};

/// What the file lacks has its default.
ListFormat readListFormat(const Folders& folders);
void writeListFormat(const Folders& folders, platform::Language language, const ListFormat& format);

}
