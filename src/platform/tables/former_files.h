#pragma once
#include "platform/tables/database.h"

namespace platform {

/// The files of these names beside the database change together with it: unless the transaction is committed they come
/// back as they are now, through a power cut too. To be called before the first of them changes.
void changeTogether(Transaction& transaction, const QStringList& names);
/// The same for a file whose records are corrected in their places: what others append meanwhile stays.
void changeRecordsTogether(Transaction& transaction, const QString& name);
/// They go if the transaction is committed.
void removeTogether(Transaction& transaction, const QStringList& names);

/// For `Transaction` alone, which asks at its beginning whether a power cut has left an unfinished one.
namespace former_files {
bool wait(const Database& database);
/// Puts them back, unless what they belonged to was committed.
void settle(const Database& database);
void putBack(const Database& database);
void forget(const Database& database);
}

}
