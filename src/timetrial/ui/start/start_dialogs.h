#pragma once
#include "platform/ui/commands/handlers.h"
#include "timetrial/timing/trial_clock.h"
#include "timetrial/trial.h"

/// The small side windows in which the starts of a trial are set and changed.
namespace timetrial {

enum class StartChangeKind { delay, intervals };
void openStartChange(
    QWidget* opener, Trial& trial, const Starter& from, StartChangeKind kind, platform::Reply<QString> changed);

/// Puts somebody who is not in the start list at the place of `before`, or at its end. `inserted` hears what the
/// operator must know.
void openInsertion(QWidget* opener, Trial& trial, const Row& before, platform::Reply<QString> inserted);

void openSecondSeries(QWidget* opener, Trial& trial, platform::Reply<> entered);
/// Asks for the drive that is carried to the start clock.
void openStartClockFiles(QWidget* opener, Trial& trial, platform::Reply<QString> written);

/// "Desaparellats primers en sortir", which stores itself; only for trials in groups.
QWidget* leftOverTick(const Trial& trial, int index, QWidget* window);

}
