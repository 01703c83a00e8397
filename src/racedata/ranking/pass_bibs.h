#pragma once
#include "platform/tables/database.h"

#include <map>

namespace racedata {

/// The orders at the passes name riders by their bibs. Notes who carries which before a race's riders change, so
/// that each of them keeps his places under another bib.
class PassBibs {
public:
    explicit PassBibs(platform::Transaction& riders);

    /// After the change, before its commit. A Failure when somebody with a place is left without a bib.
    void follow();

private:
    std::map<int, int> bibsById() const;

    platform::Transaction& riders_;
    QStringList files_; ///< none: nothing to follow
    std::map<int, int> before_;
};

}
