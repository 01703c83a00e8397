#include "racedata/backups.h"

#include "platform/failure.h"
#include "racedata/copies.h"
#include "racedata/texts.h"

namespace racedata {

using platform::quotedName;

void copiaSeguretatTaula(platform::Transaction& transaction, const QString& table, const QString& backup)
{
    transaction.run("DROP TABLE IF EXISTS " + quotedName(backup));
    transaction.run("CREATE TABLE " + quotedName(backup) + " AS SELECT * FROM " + quotedName(table));
}

void recuperaCopiaSeguretat(platform::Transaction& transaction, const QString& table, const QString& backup)
{
    if (!transaction.database().hasTable(backup))
        throw platform::Failure(text::noBackup);
    buidarTaula(transaction, table);
    const QString columns = "id," + commonColumns(transaction, backup, transaction, table).join(u',');
    transaction.run(
        "INSERT INTO " + quotedName(table) + " (" + columns + ") SELECT " + columns + " FROM " + quotedName(backup));
}

void buidarTaula(platform::Transaction& transaction, const QString& table, const QString& backup)
{
    if (!backup.isEmpty())
        copiaSeguretatTaula(transaction, table, backup);
    transaction.run("DELETE FROM " + quotedName(table));
}

EmptyingQuestion emptyingQuestion(const QString& shownName, const QString& more)
{
    const QString text = text::opcioCrearaCopiaSeguretatBorraraTotes + u' ' + shownName.trimmed();
    return {
        text::borrarTotesDadesTaula.trimmed() + u' ' + shownName.trimmed(), more.isEmpty() ? text : text + u' ' + more};
}

}
