#pragma once
#include <QString>

/// The drive on which the programs work: the folder of the programs there holds the races, licence holders and reports.
namespace common {

inline const QString usualDrive = QStringLiteral("C:");

/// The usual one at each start, until the operator chooses another. Small programs work on that of whoever starts them.
QString workDrive();
void workOn(const QString& drive);

/// A place that is named as on the usual drive, `C:\Brunvel\datos`, on the one in work.
QString onWorkDrive(const QString& path);

/// Whether the programs can work there.
bool hasProgramFolder(const QString& drive);

}
