#pragma once
#include <QString>

#include <vector>

namespace common {

/// The order of a classification, as records and tie-break files hold it:
/// `voltes,tempstotal,[Pllocs] DESC ,arribada;`. They keep the text letter by letter; this
/// is what it means.
struct Ordering {
    struct Key {
        QString column;
        bool descending = false;
        bool operator==(const Key&) const = default;
    };
    std::vector<Key> keys;

    static Ordering parse(const QString& text);
    bool operator==(const Ordering&) const = default;
};

}
