#include "platform/tables/foreign_table.h"

#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/tables/database.h"
#include "platform/texts.h"

#include <QFile>

#include <glib.h> // before mdbtools.h, which would give its templates C linkage

#include <mdbtools.h>

#include <memory>

namespace platform {

namespace {

/// SQLite keeps the name of its format there, and a number that every change of the file raises.
constexpr int headLength = 100;

QByteArray headOf(const QString& path)
{
    QFile file(realPath(path));
    if (!file.exists())
        throw Failure(text::databaseMissing.with(path));
    if (!file.open(QIODevice::ReadOnly))
        throw Failure(text::fileNotReadable.with(path, file.errorString()));
    return file.read(headLength);
}

bool isSqlite(const QByteArray& head)
{
    return head.startsWith("SQLite format 3");
}

/// With a write-ahead log, which another program may keep, rows are added and the file's head stays as it is.
bool tellsOfChanges(const QByteArray& head)
{
    constexpr int writeVersion = 18;
    constexpr char rollbackJournal = 1;
    return head.mid(writeVersion, 1) == QByteArray(1, rollbackJournal);
}

/// One table of an Access file while it is open.
class AccessTable {
public:
    AccessTable(const QString& path, const QString& name)
        : file_(mdb_open(QFile::encodeName(realPath(path)).constData(), MDB_NOFLAGS), mdb_close)
    {
        if (file_) {
            mdb_set_date_fmt(file_.get(), dateFormat);
            mdb_set_shortdate_fmt(file_.get(), dateFormat);
            table_ = {mdb_read_table_by_name(file_.get(), name.toUtf8().data(), MDB_TABLE), mdb_free_tabledef};
        }
        if (!table_)
            throw Failure(text::foreignTableNotReadable.with(name, path));
        mdb_read_columns(table_.get());
    }

    int count() const { return int(table_->num_rows); }

    std::vector<QStringList> rowsBehind(int skipped, const QStringList& columns)
    {
        std::vector<QByteArray> values(size_t(columns.size()), QByteArray(MDB_BIND_SIZE, '\0'));
        std::vector<int> lengths(values.size(), 0);
        mdb_rewind_table(table_.get());
        for (size_t place = 0; place < values.size(); ++place)
            if (mdb_bind_column_by_name(
                    table_.get(), columns[qsizetype(place)].toUtf8().data(), values[place].data(), &lengths[place])
                < 0)
                throw Failure(text::foreignColumnMissing.with(columns[qsizetype(place)]));
        std::vector<QStringList> rows;
        for (int number = 0; mdb_fetch_row(table_.get()); ++number) {
            if (number < skipped)
                continue;
            QStringList& row = rows.emplace_back();
            for (size_t place = 0; place < values.size(); ++place)
                row.append(QString::fromUtf8(values[place].constData(), lengths[place]));
        }
        return rows;
    }

private:
    static constexpr auto dateFormat = "%Y-%m-%d %H:%M:%S";

    std::unique_ptr<MdbHandle, void (*)(MdbHandle*)> file_;
    std::unique_ptr<MdbTableDef, void (*)(MdbTableDef*)> table_{nullptr, mdb_free_tabledef};
};

}

ForeignTable::ForeignTable(QString path, QString table, QStringList columns)
    : path_(std::move(path))
    , table_(std::move(table))
    , columns_(std::move(columns))
{
}

int ForeignTable::count()
{
    const QByteArray head = headOf(path_);
    if (!isSqlite(head))
        return AccessTable(path_, table_).count();
    if (head != countedAt_ || !tellsOfChanges(head)) {
        const Database database(path_, Database::Mode::readOnly);
        count_ = database.number("SELECT count(*) FROM " + quotedName(table_));
        countedAt_ = head;
    }
    return count_;
}

std::vector<QStringList> ForeignTable::rowsBehind(int skipped) const
{
    if (!isSqlite(headOf(path_)))
        return AccessTable(path_, table_).rowsBehind(skipped, columns_);
    QStringList names;
    for (const QString& column : columns_)
        names.append(quotedName(column));
    const Database database(path_, Database::Mode::readOnly);
    return database.read("SELECT " + names.join(u',') + " FROM " + quotedName(table_) + " LIMIT -1 OFFSET ?", {skipped},
        [&](const Row& row) {
            QStringList values;
            for (int place = 0; place < columns_.size(); ++place)
                values.append(row.text(place));
            return values;
        });
}

}
