#pragma once
#include "common/category_set.h"
#include "platform/database.h"
#include "platform/text.h"
#include "racedata/entries/bibs.h"
#include "riders/list/listed_rider.h"

/// Changes of many riders that need no more than a yes.
namespace riders {

struct BulkTarget {
    QString table;
    ListedRider rider; ///< the current one
};

struct BulkChange {
    const char* name; ///< of its menu entry
    int index;
    std::optional<platform::Text> title; ///< of the question; without one it is done at once
    std::optional<platform::Text> question;
    const char* column; ///< all riders get `value` there
    platform::Value value;
    void (*work)(platform::Transaction& transaction, const BulkTarget& target) = nullptr; ///< what is not that simple

    void run(platform::Transaction& transaction, const BulkTarget& target) const;
};
/// Nothing for an entry that is none of them.
const BulkChange* bulkChange(const QString& name, int index);

/// The question with whom it is about.
QString questionText(const BulkChange& change, const BulkTarget& target);

/// A way to number the listed riders anew, in the order in which they stand.
struct BibNumbering {
    racedata::Numbering numbering;
    bool fromCurrent; ///< from the current rider on, else all
    platform::Text effect;
    std::optional<platform::Text> asksForFirst = {}; ///< else it begins with 1

    /// What the operator has to agree to; positions count from 1.
    QString question(int position, int first) const;
};
/// By the index of its menu entry.
const BibNumbering& bibNumbering(int index);

}
