#pragma once
#include "common/stored_names.h"
#include "racedata/bibs/bib_moves.h"
#include "racedata/conditions.h"

namespace racedata {

/// How riders have come by their new bibs. Where they were given some, the operator reads what has followed: if two had
/// swapped theirs, it was the other's. A copy of the list only takes back what had followed before.
enum class NewBibs { given, ofCopy };

/// Files beside a race's database name riders by their bibs: the orders at the passes, the sprints of a points race,
/// the rounds of a track tournament, the captured times of a time trial, who was seen at the start, clubs that were
/// swapped. Notes who carries which before the riders change, so that each of them keeps what is his under another bib.
/// The events of a track meeting hear of new bibs here, too.
///
/// The laps of a lap race stay with the bib that was read at the line, and so do its sprints.
class FilesByBib {
public:
    /// Of the registration list, or of an event of the track, where riders have bibs of their own. Licence holders have
    /// no such files, whatever lies beside their database.
    explicit FilesByBib(platform::Transaction& riders, const QString& table = tables::riders);

    /// After the change, before its commit. A Failure when somebody with a place is left without a bib, or has
    /// ridden a round and was deleted. Says which places are nobody's from now on, and what
    /// has followed riders to bibs that they were given.
    QString follow(BibMoves::Missing missing = BibMoves::Missing::mayReturn, NewBibs bibs = NewBibs::given);

private:
    platform::Transaction& riders_;
    QString table_;
    Starters before_; ///< nobody: nothing to follow
};

/// Deletes riders of a race or event. Whoever gets one of their bibs later does not get what was theirs; says which
/// places at passes and sprints these were.
QString esborraInscrits(platform::Transaction& transaction, const QString& table, const Condition& riders);

/// Empties a table of riders into its automatic backup. What stands under the bibs of a registration list stays there,
/// for whoever carries them in the next one.
void buidaInscrits(platform::Transaction& transaction, const QString& table);

}
