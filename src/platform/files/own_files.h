#pragma once
#include <QString>
#include <QStringList>

/// A folder that the programs fill and clear, and where an operator may keep files too, has a list of what the programs
/// have written there: only that may go when it is cleared.
namespace platform {

/// Begins the list, and the folder if it is missing. What stood in an older list is forgotten.
void beginOwnFiles(const QString& folder);
bool hasOwnFiles(const QString& folder);
/// The paths of those that are there.
QStringList ownFiles(const QString& folder);

/// The operator has named the file himself: whoever writes it, it stays.
void leaveToOperator(const QString& path);

/// For the functions that write files. `real` is the path on this computer.
void noteOwnFile(const QString& real);

}
