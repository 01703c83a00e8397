#pragma once
#include <QString>
#include <QStringList>

#include <functional>
#include <memory>
#include <optional>
#include <variant>
#include <vector>

namespace SQLite {
class Database;
class Exception;
class Statement;
}

namespace platform {

/// A value bound to a "?" of a statement.
using Value = std::variant<std::nullptr_t, int, qint64, double, QString>;
using Values = std::vector<Value>;

/// One row while it is being read. Columns are named as in the statement; a NULL reads as
/// an empty text or 0.
class Row {
public:
    QString text(const char* column) const;
    int number(const char* column) const;

    /// By the column's place in the statement, from 0: for rows with very many columns.
    QString text(int column) const;
    int number(int column) const;
    double decimal(int column) const;

private:
    friend class Database;
    explicit Row(SQLite::Statement& statement)
        : statement_(statement)
    {
    }
    int indexOf(const char* column) const;

    SQLite::Statement& statement_;
    mutable std::vector<std::pair<const char*, int>> indexes_;
};

/// One SQLite file. Every read takes all its rows at once; every change goes through a
/// Transaction. Failures carry what the operator needs to know: who holds the file, or
/// that the disk is full.
class Database {
public:
    enum class Mode { readWrite, readOnly };

    /// Opens what is there; a missing file is a Failure, never a new one.
    explicit Database(const QString& path, Mode mode = Mode::readWrite);
    ~Database();
    Database(Database&&) noexcept;

    /// Makes a new file from `data/schemas/SCHEMA.sql`; it is there whole or not at all.
    static void create(const QString& path, const QString& schema);

    const QString& path() const { return path_; }

    /// The rows as `make(row)` gives them.
    template <class Make>
    auto read(const QString& sql, const Values& values, Make make) const
    {
        std::vector<std::decay_t<decltype(make(std::declval<const Row&>()))>> rows;
        each(sql, values, [&](const Row& row) { rows.push_back(make(row)); });
        return rows;
    }

    /// The first row, if there is one.
    template <class Make>
    auto readOne(const QString& sql, const Values& values, Make make) const
        -> std::optional<std::decay_t<decltype(make(std::declval<const Row&>()))>>
    {
        auto rows = read(sql, values, make);
        if (rows.empty())
            return {};
        return std::move(rows.front());
    }

    void each(const QString& sql, const Values& values, const std::function<void(const Row&)>& take) const;

    /// The first column of the first row, such as a count; 0 without a row.
    int number(const QString& sql, const Values& values = {}) const;

    bool isEmpty(const QString& table) const;
    bool hasTable(const QString& table) const;
    QStringList columns(const QString& table) const;

    bool inTransaction() const;

    /// Changes whenever somebody else has stored something in the file, and where that may have been while its drive
    /// was away.
    int foreignVersion() const;
    /// The same without waiting, for polls: nothing while somebody else holds the file.
    std::optional<int> foreignVersionUnlessLocked() const;

    /// Its drive does not answer, or has not once: then only `reconnect` leads to the file again.
    bool isCutOff() const;
    /// A Failure where the file lacks what was stored here, as an older copy on another drive does.
    void reconnect();
    /// Itself, for whoever has nothing to do but `reconnect` once the drive is back.
    Database& connected();

private:
    friend class Transaction;
    friend class CheckedChanges;
    /// Runs `work` and turns the library's exceptions into words for the operator.
    template <class Work>
    auto explaining(Work work) const;
    bool hasLostDrive(const SQLite::Exception& fault) const;
    quint32 changesInFile() const;
    std::shared_ptr<SQLite::Statement> prepared(const QString& sql, const Values& values) const;

    QString path_;
    std::unique_ptr<SQLite::Database> connection_;
    struct Statements;
    std::unique_ptr<Statements> statements_;
    mutable std::weak_ptr<const std::function<void()>> check_;
    mutable bool isCutOff_ = false;
    mutable int version_ = 0;
    int versionWhenCutOff_ = 0; ///< from there it goes on: each connection counts from 1
    quint32 changes_ = 0; ///< in the file since it was made, when something was stored here last
};

/// While it stands, every Transaction of this connection begins with `check`, when nobody else can store anything any
/// more. What that throws ends the Transaction before it has changed anything.
class CheckedChanges {
public:
    CheckedChanges(const Database& database, std::function<void()> check)
        : check_(std::make_shared<const std::function<void()>>(std::move(check)))
    {
        database.check_ = check_;
    }

private:
    std::shared_ptr<const std::function<void()>> check_;
};

/// All that one command stores, or nothing of it: leaving the scope without `commit()`
/// takes everything back. Waits three seconds for a second computer.
class Transaction {
public:
    explicit Transaction(Database& database);
    ~Transaction();
    Transaction(const Transaction&) = delete;
    Transaction& operator=(const Transaction&) = delete;

    /// The number of rows changed.
    int run(const QString& sql, const Values& values = {});
    /// The id of the row inserted last.
    qint64 lastId() const;
    void commit();

    Database& database() { return database_; }
    operator const Database&() const { return database_; }

private:
    Database& database_;
    bool open_ = true;
};

/// A table's or column's name as a part of a statement.
QString quotedName(const QString& name);
/// "?,?,?" for so many values.
QString placeholders(qsizetype values);
/// Adds a row. A column whose name needs quotes comes with them.
QString insertStatement(const QString& table, const QStringList& columns);

}
