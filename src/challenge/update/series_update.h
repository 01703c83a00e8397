#pragma once
#include "common/race/race.h"
#include "common/series/series.h"
#include "platform/reached.h"

/// The commands of the main window that bring a series up to date. They need no window and open their own files, so
/// they run in the background. `goOn(done, steps)` may give them up; they then give nothing.
namespace challenge {

struct Updated {
    QString lastRace; ///< the folder of the last one counted
    QStringList remarks; ///< for the operator
    bool leavesOutLater = false; ///< races of later days that have been classified already
    bool leavesOutUnridden = false; ///< one of them was called off, or was classified before it is ridden
};

enum class Counted {
    upToTheRace,
    allClassified, ///< those behind it too
    senseArribada, ///< provisional, from the passes of a race that is still being ridden
};

/// The standings after the race in this folder, with their reports; later stages learn who has left. `tellsAgain`: see
/// `Computation`.
std::optional<Updated> calculaUltimaCursa(const common::Installation& installation, const QString& raceFolder,
    const platform::Reached& goOn, Counted counted = Counted::upToTheRace, bool tellsAgain = false);

/// Of the races that have been classified the last one: this or a later one.
QString lastClassified(const common::Installation& installation, const QString& raceFolder);

/// One race, as it was scored before, with its reports. Gives what the operator should know.
QStringList classifyAgain(common::Race& race);

/// The program was ended in the middle of `recalculaChallenge`: until the standings are made again, they are those from
/// before it.
bool wasRecalculationInterrupted(const QString& seriesFolder);

/// Classifies every race again, up to the last one that has been ridden, each as it was scored before; then the
/// standings after that one. "Datos_Challenge.txt" in the series' folder tells what the races were.
std::optional<Updated> recalculaChallenge(
    const common::Installation& installation, const QString& seriesFolder, const platform::Reached& goOn);

}
