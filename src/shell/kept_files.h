#pragma once
#include "common/office/installation.h"

#include <functional>
#include <vector>

/// The folders in which the office keeps files beside its races, and what it does with them.
namespace shell {

struct KeptFolder {
    QString path;
    QString caption;
    platform::Text holds; ///< what kind of files
    QString pattern = "*";
    bool isOfReports = false; ///< texts that the program writes, for the word processor
    bool isCopied = false; ///< to other disks
};

/// Reports, copies, rule books, mails.
std::vector<KeptFolder> keptFolders(const common::Installation& installation);
inline constexpr size_t copiesFolder = 1;

/// Tries all; a Failure then names those that failed.
void withEach(const QStringList& names, const std::function<void(const QString& name)>& work);

/// Removes all its files, also those that the list does not show.
void emptyFolder(const QString& folder);

/// The ending stays, blanks become "_"; gives the new name.
QString renameFile(const QString& folder, const QString& name, const QString& wanted);
/// The name without its ending.
QString bareName(const QString& name);

/// Into a folder that need not be there yet; older copies are replaced.
void copyFiles(const QString& folder, const QStringList& names, const QString& target);

}
