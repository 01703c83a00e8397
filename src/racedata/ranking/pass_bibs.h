#pragma once
#include "racedata/conditions.h"

#include <map>

namespace racedata {

/// The orders at the passes name riders by their bibs. Notes who carries which before a race's riders change, so
/// that each of them keeps his places under another bib.
class PassBibs {
public:
    explicit PassBibs(platform::Transaction& riders);

    /// Of those whom the list lacks now.
    enum class Missing { mayReturn, deleted };
    /// After the change, before its commit. A Failure when somebody with a place is left without a bib. Says which
    /// places are nobody's from now on.
    QString follow(Missing missing = Missing::mayReturn);

private:
    struct Carrier {
        int bib;
        QString DNI;
        QString name;
    };
    using Carriers = std::map<int, Carrier>; ///< by the ids of their rows
    Carriers carriers() const;
    /// The new bib of whoever carried this one: 0 when he has none, nothing when his places are nobody's.
    using Moves = std::map<int, std::optional<int>>;
    Moves moves(Missing missing) const;

    platform::Transaction& riders_;
    QStringList files_; ///< none: nothing to follow
    Carriers before_;
};

/// Deletes riders of a race. Whoever gets one of their bibs later does not get their places at the passes; says which
/// ones these were.
QString esborraInscrits(platform::Transaction& transaction, const QString& table, const Condition& riders);

}
