#pragma once
#include <QString>

#include <chrono>
#include <memory>

namespace SQLite {
class Database;
}

namespace platform {

/// Held by one program at a time, here or on another computer. It is a lock of the system, which goes with a program or
/// computer that breaks down; its file alone, left behind or copied, holds nothing.
class SoleLock {
public:
    explicit SoleLock(const QString& path);
    ~SoleLock();

    /// False while somebody else holds it. Where nobody may write, nobody is kept out.
    bool take(std::chrono::milliseconds patience = {});

private:
    QString path_;
    std::unique_ptr<SQLite::Database> file_; ///< it stays empty, and is there for its locks alone
};

}
