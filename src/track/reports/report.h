#pragma once
#include "printing/listing.h"

#include <map>

namespace common {
class Race;
}

namespace track {

/// The UCI layout adds a column that identifies the rider.
enum class Layout { normal, uci };

/// A list of a meeting, with the files that lie beside it in the print folder: the other layout, the single events.
struct Report {
    printing::Listing listing;
    std::map<QString, QStringList> beside = {};

    /// For a list of one event; still without its name and lines.
    static Report of(const common::Race& race, const QString& file);

    platform::Language language() const { return listing.subject.language; }
    /// All files or none. A list without lines writes nothing.
    void write(const common::Folders& folders) const;
};

/// What tells a list from the same one in the other layout.
QString nameIn(Layout layout, const QString& name);

}
