#pragma once
#include "track/tournament/round.h"

#include <QStringList>

/// The paper of a round: before it with blanks for the commissaires, after it with the results.
namespace track {

enum class RoundSheet { start, results };

/// Of a sprint or pursuit, with matches or heats. `heading` names the event.
QStringList escriuFullDuels(const QString& heading, const Round& round, RoundSheet sheet);
QStringList escriuFullKeirin(const QString& heading, const Round& round, KeirinPhase phase, RoundSheet sheet);

}
