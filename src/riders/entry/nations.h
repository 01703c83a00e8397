#pragma once
#include "common/office/installation.h"

#include <QHash>

/// Files of the data folder tell the nations, with the code that begins a UCI code in front of each.
namespace riders {

inline const QString nationsFile = "codigos UCI.csv";
/// By their codes; none when the file is missing.
QHash<QString, QString> nationNames(const common::Folders& folders, const QString& file);
/// "ESP - España", in the order of the file.
QStringList offeredNations(const common::Folders& folders);

}
