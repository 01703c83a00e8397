#pragma once
#include <QString>

/// Challenges and stage races as folders: three digits, a blank and the name, "005 Copa d´Hivern".
namespace shell {

QString seriesFolderName(int number, const QString& name);
bool isNumbered(const QString& folderName);
QString nameOfSeries(const QString& folderName);

/// A Failure when the folder does not hold the settings of a series.
void demandSeries(const QString& folder);

/// Stores the name in the settings when they hold another one.
void nameSeries(const QString& folder, const QString& name);

}
