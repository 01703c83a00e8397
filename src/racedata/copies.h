#pragma once
#include "racedata/conditions.h"
#include "racedata/rider.h"

/// Rows that go from one database into another. The source is only read.
namespace racedata {

/// Names of the columns that both tables have, but for `id`, as parts of a statement.
QStringList commonColumns(const platform::Database& source, const QString& sourceTable,
    const platform::Database& target, const QString& targetTable);

/// The riders' categories follow the masters or the challenge.
void copiaCategories(const platform::Database& source, platform::Transaction& target);

/// The columns of what is entered for a rider, his status included.
const QStringList& entryNames();
/// Those of his start in a time trial.
const QStringList& startNames();

/// Whether riders bring their starts along. In a stage race each stage has its own.
enum class Starts { copied, left };
/// Riders without their results, on their way into another race.
int copiaCorredorsBase(const platform::Database& source, const QString& sourceTable, platform::Transaction& target,
    const QString& targetTable, Starts starts);

/// The registration list with its results for challenge and screens: as at the finish
/// (`point` 0) or at timing point 1 to 4 of a time trial. `takes` may give a rider other places, or leave him out.
int copiaInscripcioBase(const platform::Database& source, const QString& sourceTable, platform::Transaction& target,
    const QString& targetTable, int point, const std::function<bool(Rider&)>& takes = {});

/// What the screens show of the standings of a challenge.
Columns<Rider> standingsColumns();

}
