#pragma once
#include "platform/ui/commands/handlers.h"
#include "shell/race_lists.h"

namespace shell {

/// Lets the operator choose one of the names, by a tick. `current` has it at first.
void pickOne(QWidget* opener, const QString& title, const QString& question, const QStringList& names,
    const platform::Reply<QString>& picked, const QString& current = {});

/// The names of the list's series. A Failure when there is none to choose.
QStringList seriesIn(const Place& list);

}
