#include "platform/tables/database.h"

#include "platform/failure.h"
#include "platform/files/disk.h"
#include "platform/files/drives.h"
#include "platform/files/leftovers.h"
#include "platform/files/paths.h"
#include "platform/tables/database_fault.h"
#include "platform/tables/former_files.h"
#include "platform/texts.h"

#include <QFile>
#include <QHash>
#include <QStringEncoder>
#include <QtEndian>
#include <SQLiteCpp/SQLiteCpp.h>
#include <sqlite3.h>

#include <array>

void useInstalledData();

namespace platform {

namespace {

constexpr int patienceMs = 3000;

/// SQLite would count the memory it uses, and take a lock for that at every allocation.
[[maybe_unused]] const int withoutMemoryStatistics = sqlite3_config(SQLITE_CONFIG_MEMSTATUS, 0);

/// Binds the values; texts are not copied again, so `bytes` must live until the statement has run.
void bind(SQLite::Statement& statement, const Values& values, QByteArray& bytes)
{
    QStringEncoder encoder(QStringConverter::Utf8, QStringConverter::Flag::Stateless);
    qsizetype room = 0;
    for (const Value& value : values)
        if (const auto* text = std::get_if<QString>(&value))
            room += encoder.requiredSpace(text->size()) + 1;
    bytes.resize(std::max(room, bytes.size()));
    char* next = bytes.data();

    int place = 0;
    for (const Value& value : values) {
        ++place;
        if (const auto* text = std::get_if<QString>(&value)) {
            const char* const begin = next;
            next = encoder.appendToBuffer(next, *text);
            *next++ = '\0';
            statement.bindNoCopy(place, begin);
        } else if (const auto* whole = std::get_if<int>(&value))
            statement.bind(place, *whole);
        else if (const auto* large = std::get_if<qint64>(&value))
            statement.bind(place, int64_t(*large));
        else if (const auto* decimal = std::get_if<double>(&value))
            statement.bind(place, *decimal);
        else
            statement.bind(place);
    }
}

}

Failure notFound(const QString& path)
{
    return isDriveAway(path) ? driveSilent(path) : Failure(text::databaseMissing.with(path));
}

Failure explained(const SQLite::Exception& fault, const QString& path)
{
    switch (fault.getErrorCode()) {
    case SQLITE_IOERR:
        return driveSilent(path);
    case SQLITE_BUSY:
    case SQLITE_LOCKED:
        return Failure(text::databaseBusy);
    case SQLITE_FULL:
        return Failure(text::driveFull.with(driveOf(path)) + (exists(path) ? u' ' + text::databaseStays : QString()));
    case SQLITE_READONLY:
        if (fault.getExtendedErrorCode() == SQLITE_READONLY_DBMOVED || !exists(path))
            return Failure(text::databaseMoved.with(path));
        return Failure(text::databaseReadOnly);
    case SQLITE_CANTOPEN:
        if (!exists(path))
            return notFound(path);
        return mayBeChanged(path) ? driveSilent(path) : Failure(text::databaseReadOnly);
    case SQLITE_NOTADB:
        return Failure(text::databaseOfOtherKind.with(path));
    case SQLITE_CORRUPT:
        return Failure(text::databaseDamaged.with(path, QString::fromUtf8(fault.getErrorStr())));
    default:
        return Failure(text::databaseRefused.with(QString::fromUtf8(fault.what())));
    }
}

template <class Work>
auto Database::explaining(Work work) const
{
    try {
        return work();
    } catch (const SQLite::Exception& fault) {
        if (!hasLostDrive(fault))
            throw explained(fault, path_);
        isCutOff_ = true;
        throw driveSilent(path_);
    }
}

bool Database::hasLostDrive(const SQLite::Exception& fault) const
{
    int error = 0; // of the system, which the library calls a damaged file when a drive is unplugged
    if (fault.getErrorCode() == SQLITE_CORRUPT && connection_)
        sqlite3_file_control(connection_->getHandle(), nullptr, SQLITE_FCNTL_LAST_ERRNO, &error);
    return error != 0 || fault.getErrorCode() == SQLITE_IOERR || isDriveAway(path_);
}

/// Statements that were run once are kept ready for the next time.
struct Database::Statements {
    struct Ready {
        SQLite::Statement statement;
        QByteArray texts;
    };
    QHash<QString, std::shared_ptr<Ready>> ready;
};

int Row::indexOf(const char* column) const
{
    // A column is asked for with the same literal in every row, so its address finds it.
    for (const auto& [name, index] : indexes_)
        if (name == column)
            return index;
    const int index = statement_.getColumnIndex(column);
    indexes_.emplace_back(column, index);
    return index;
}

QString Row::text(int column) const
{
    const SQLite::Column value = statement_.getColumn(column);
    const int size = value.getBytes(); // of most columns 0
    return size > 0 ? QString::fromUtf8(value.getText(), size) : QString();
}

int Row::number(int column) const
{
    return statement_.getColumn(column).getInt();
}

double Row::decimal(int column) const
{
    return statement_.getColumn(column).getDouble();
}

QString Row::text(const char* column) const
{
    return text(indexOf(column));
}

int Row::number(const char* column) const
{
    return number(indexOf(column));
}

Database::Database(const QString& path, Mode mode)
    : path_(path)
    , statements_(std::make_unique<Statements>())
{
    if (!exists(path))
        throw notFound(path);
    explaining([&] {
        // A connection serves one thread, so it needs no lock around every value that is read.
        connection_ = std::make_unique<SQLite::Database>(realPath(path).toStdString(),
            (mode == Mode::readOnly ? SQLite::OPEN_READONLY : SQLite::OPEN_READWRITE) | SQLite::OPEN_NOMUTEX,
            patienceMs);
        // The folder may lie on a shared drive, so no write-ahead log; EXTRA also settles the
        // folder after the journal is gone, which keeps the last finish through a power cut.
        connection_->exec("PRAGMA synchronous=EXTRA; PRAGMA temp_store=MEMORY; PRAGMA foreign_keys=ON");
        // A hundred thousand licence holders fit into 64 MiB; it is taken only as it fills.
        connection_->exec("PRAGMA cache_size=-65536");
        // A file that is no database shows itself only when it is read.
        connection_->execAndGet("SELECT count(*) FROM sqlite_master");
    });
    if (mode == Mode::readWrite && former_files::wait(*this)) {
        try {
            Transaction putsThemBack(*this);
        } catch (const Failure&) {
            // Where nobody may write now, whoever writes next does it.
        }
    }
}

Database::~Database() = default;
Database::Database(Database&&) noexcept = default;

void Database::create(const QString& path, const QString& schema)
{
    useInstalledData();
    QFile source(":/schemas/" + schema + ".sql");
    if (!source.open(QIODevice::ReadOnly))
        throw Failure(text::fileNotReadable.with(source.fileName(), source.errorString()));
    const QString unfinished = unfinishedName(path);
    removeFile(unfinished);
    try {
        SQLite::Database made(realPath(unfinished).toStdString(), SQLite::OPEN_READWRITE | SQLite::OPEN_CREATE);
        made.exec("BEGIN;" + source.readAll().toStdString() + ";COMMIT");
    } catch (const SQLite::Exception& fault) {
        throw explained(fault, path);
    }
    move(unfinished, path);
}

std::shared_ptr<SQLite::Statement> Database::prepared(const QString& sql, const Values& values) const
{
    constexpr qsizetype enough = 200;
    if (statements_->ready.size() > enough)
        statements_->ready.clear();
    std::shared_ptr<Statements::Ready>& ready = statements_->ready[sql];
    if (!ready)
        ready = std::make_shared<Statements::Ready>(SQLite::Statement(*connection_, sql.toStdString()), QByteArray());
    ready->statement.reset();
    ready->statement.clearBindings();
    bind(ready->statement, values, ready->texts);
    return {ready, &ready->statement};
}

void Database::each(const QString& sql, const Values& values, const std::function<void(const Row&)>& take) const
{
    explaining([&] {
        const auto statement = prepared(sql, values);
        // Even when `take` throws, no read may stay open: it would lock out everybody else.
        const auto done = qScopeGuard([&] { statement->tryReset(); });
        const Row row(*statement);
        while (statement->executeStep())
            take(row);
    });
}

int Database::number(const QString& sql, const Values& values) const
{
    return explaining([&] {
        const auto statement = prepared(sql, values);
        const auto done = qScopeGuard([&] { statement->tryReset(); });
        return statement->executeStep() ? statement->getColumn(0).getInt() : 0;
    });
}

bool Database::isEmpty(const QString& table) const
{
    return number("SELECT EXISTS (SELECT 1 FROM " + quotedName(table) + ')') == 0;
}

bool Database::hasTable(const QString& table) const
{
    return number("SELECT count(*) FROM sqlite_master WHERE type='table' AND name=? COLLATE NOCASE", {table}) > 0;
}

QStringList Database::columns(const QString& table) const
{
    QStringList names;
    each("SELECT name FROM pragma_table_info(?)", {table}, [&](const Row& row) { names.append(row.text("name")); });
    return names;
}

bool Database::inTransaction() const
{
    return !sqlite3_get_autocommit(connection_->getHandle());
}

int Database::foreignVersion() const
{
    return version_ = versionWhenCutOff_ + number("PRAGMA data_version");
}

std::optional<int> Database::foreignVersionUnlessLocked() const
{
    return explaining([&]() -> std::optional<int> {
        connection_->setBusyTimeout(0);
        const auto patient = qScopeGuard([&] { connection_->setBusyTimeout(patienceMs); });
        try {
            return version_ = versionWhenCutOff_ + connection_->execAndGet("PRAGMA data_version").getInt();
        } catch (const SQLite::Exception& fault) {
            if (fault.getErrorCode() != SQLITE_BUSY)
                throw;
            return {};
        }
    });
}

bool Database::isCutOff() const
{
    return isCutOff_ = isCutOff_ || isDriveAway(path_);
}

void Database::reconnect()
{
    if (inTransaction() || isDriveAway(path_)) // half a command must not be stored by the new connection
        throw driveSilent(path_);
    if (!exists(path_))
        throw Failure(text::databaseMoved.with(path_));
    Database there(path_);
    if (there.changesInFile() < changes_)
        throw Failure(text::databaseOlder.with(path_));
    connection_.swap(there.connection_);
    statements_.swap(there.statements_);
    versionWhenCutOff_ = version_;
    isCutOff_ = false;
}

Database& Database::connected()
{
    try {
        foreignVersionUnlessLocked(); // a drive that was away and is back shows itself only when it is read
    } catch (const Failure&) {
        if (!isCutOff())
            throw;
    }
    if (isCutOff())
        reconnect();
    return *this;
}

/// SQLite counts them in the file's header.
quint32 Database::changesInFile() const
{
    constexpr int place = 24;
    std::array<uchar, sizeof(quint32)> count{};
    sqlite3_file* file = nullptr; // opened once more, it would lose its locks when it is closed
    sqlite3_file_control(connection_->getHandle(), nullptr, SQLITE_FCNTL_FILE_POINTER, &file);
    file->pMethods->xRead(file, count.data(), int(count.size()), place);
    return qFromBigEndian<quint32>(count.data());
}

Transaction::Transaction(Database& database)
    : database_(database)
{
    database_.explaining([&] { database_.connection_->exec("BEGIN IMMEDIATE"); });
    auto end = qScopeGuard([&] { database_.connection_->tryExec("ROLLBACK"); });
    if (former_files::wait(database))
        former_files::settle(database);
    if (const auto check = database.check_.lock())
        (*check)();
    end.dismiss();
}

Transaction::~Transaction()
{
    if (!open_)
        return;
    try {
        if (former_files::wait(database_))
            former_files::putBack(database_);
    } catch (const Failure&) {
        // They still wait, and the next transaction tries again.
    }
    database_.connection_->tryExec("ROLLBACK");
}

int Transaction::run(const QString& sql, const Values& values)
{
    return database_.explaining([&] {
        const auto statement = database_.prepared(sql, values);
        const auto done = qScopeGuard([&] { statement->tryReset(); });
        return statement->exec();
    });
}

qint64 Transaction::lastId() const
{
    return database_.connection_->getLastInsertRowid();
}

void Transaction::commit()
{
    database_.explaining([&] { database_.connection_->exec("COMMIT"); });
    open_ = false;
    database_.changes_ = database_.changesInFile();
    former_files::forget(database_);
}

QString quotedName(const QString& name)
{
    return u'"' + QString(name).replace(u'"', "\"\"") + u'"';
}

QString placeholders(qsizetype values)
{
    return QStringList(values, "?").join(u',');
}

QString insertStatement(const QString& table, const QStringList& columns)
{
    return "INSERT INTO " + quotedName(table) + " (" + columns.join(u',') + ") VALUES (" + placeholders(columns.size())
        + u')';
}

}
