#pragma once
#include "platform/files/files.h"
#include "platform/tables/database.h"

namespace test {

/// The empty database of an outside RFID program. Its hours end with "hh:mm:ss".
inline void makeTagReads(const QString& path)
{
    platform::writeBytes(path, {});
    platform::Database database(path);
    platform::Transaction transaction(database);
    transaction.run("CREATE TABLE lecturas (id INTEGER PRIMARY KEY, epc TEXT, horalectura TEXT)");
    transaction.commit();
}

}
