#pragma once
#include "common/registre_challenge.h"

#include <functional>

/// The settings of a challenge or stage race, in its own folder. Folders without readable
/// settings are a Failure that says so.
namespace shell {

/// Reads them afresh, lets `change` set what it is about, and stores them when they differ.
void changeSeries(const QString& folder, const std::function<void(common::RegistreChallenge&)>& change);
/// Those of a new one.
void storeNewSeries(const QString& folder, const QString& name);

/// "005 Copa d´Hivern": three digits, a blank and the name.
QString seriesFolderName(int number, const QString& name);
bool isNumbered(const QString& folderName);
QString nameOfSeries(const QString& folderName);

}
