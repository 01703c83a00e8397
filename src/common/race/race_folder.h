#pragma once
#include "common/race/registre_cursa.h"

#include <QDate>
#include <QStringList>

#include <optional>

/// A race's folder is named by its date and title: "26-04-19 Clàssica dels Ports".
namespace common {

struct Folders;

QString raceFolderName(QDate date, const QString& title);
/// Invalid for folders named otherwise.
QDate dayOfRaceFolder(const QString& name);
/// The name from its tenth character on.
QString titleOfRaceFolder(const QString& name);

/// What the races in this folder are part of: those of a challenge or stage race lie in its own.
Competition competitionIn(const QString& folder, const Folders& folders);

/// The folders of a series' races, in alphabetical order. One that holds nothing of a race is passed over.
QStringList raceFolderNames(const QString& seriesFolder);

/// The folders of the races before this one in its stage race or challenge, the nearest first.
QStringList earlierRaces(const QString& raceFolder);
/// The titles of the races of the same day that stand behind it, as those of one day do by their titles.
QStringList laterOnTheSameDay(const QString& raceFolder);
/// Its number there, from 1.
int numberInSeries(const QString& raceFolder);
/// Only a race in a series notes it.
bool wasClassified(const QString& raceFolder);

/// The record of a race that need not be open. None where it is missing or damaged.
std::optional<RegistreCursa> recordIn(const QString& raceFolder);

/// Each race keeps the path of the folder around it; one that has not noted it yet needs none.
void noteFolderAround(const QString& raceFolder, const QString& around);

}
