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
    struct Carrier {
        int bib;
        QString DNI;
        QString name;
    };
    using Carriers = std::map<int, Carrier>; ///< by the ids of their rows
    Carriers carriers() const;

    platform::Transaction& riders_;
    QStringList files_; ///< none: nothing to follow
    Carriers before_;
};

}
