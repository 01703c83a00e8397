#pragma once
#include "shell/race_lists.h"

#include <QDate>

/// New races and series. Each is there whole or not at all, whatever happens in between; a name
/// that gives no folder, one that exists already and missing empty databases are a Failure
/// before anything is made.
namespace shell {

/// Makes a race at the end of the place's list and gives its folder. A stage takes over the
/// rules, directors and riders of its stage race. `furnish` puts more into the race, which lies
/// aside until then.
QString createRace(const common::Installation& installation, const Place& place, const QString& title, QDate date,
    const std::function<void(const QString& aside)>& furnish = {});

/// Makes a challenge or stage race without races, with the next number, and gives its folder.
QString createSeries(const common::Installation& installation, const Place& place, const QString& name);

/// A Failure when there is no title or its folder cannot have this name.
void demandTitle(const QString& title, const QString& folderName);

}
