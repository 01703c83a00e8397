#pragma once
#include <QString>
#include <QStringList>

#include <functional>

/// Paths are texts such as `C:\Brunvel\datos\tipo.txt`, because files and records hold them so, and the functions of
/// this room take them. `realPath` makes them real: as they are on Windows, elsewhere as a folder for each drive,
/// matched without regard to case. `TASCOR_DRIVES` names the folder that holds the drives. A path picked elsewhere
/// (`/home/...`) is taken as it is.
namespace platform {

QString joined(const QString& folder, const QString& name);
QString folderOf(const QString& path);
/// The last part of a path.
QString nameOf(const QString& path);
/// Whether it begins with a drive, as `C:\...` does.
bool hasDrive(const QString& path);

/// Where the path lies on this computer.
QString realPath(const QString& path);
/// The way back: `C:\...` for what lies on a drive, which is how a path is stored. One from elsewhere stays.
QString storedPath(const QString& real);

bool exists(const QString& path);
bool isFolder(const QString& path);

/// Names in a folder, sorted without regard to case; nothing when there is no such folder. What
/// begins with a dot is being made or removed, and not there yet or any more.
QStringList folderNames(const QString& folder);
QStringList fileNames(const QString& folder, const QString& pattern = "*");

/// These throw a Failure that names the file. A copy is whole or not there; a file that is
/// copied onto itself stays as it is.
void makeFolder(const QString& folder);
/// Makes a folder that is there with all its files or not at all: `fill` works in one aside.
void buildFolder(const QString& folder, const std::function<void(const QString& aside)>& fill);
void copyFile(const QString& from, const QString& to);
void removeFile(const QString& path);
/// Renames a file or a folder; what already stands there is never written over.
void move(const QString& from, const QString& to);
/// In one step a file takes the place of the one at `path`, if there is one.
void replaceFile(const QString& fresh, const QString& path);
/// A folder is moved aside first, so that one with a file in use stays whole.
void removeFolder(const QString& folder);

/// Why a name cannot be a file's or folder's on every computer; empty when it can.
QString faultOfFileName(const QString& name);
/// A title as the name of a file: "-" stands for each character that a name cannot hold.
QString asFileName(QString title);

}
