#pragma once
#include <QString>

#include <memory>

namespace SQLite {
class Database;
}

namespace platform {

/// Tells other programs and computers that somebody works in a folder, as long as it lives. It holds a lock of the
/// system, which goes with a program or computer that breaks down, so none outlives its owner. Where nobody may write
/// nobody is told.
class Presence {
public:
    explicit Presence(const QString& folder);
    ~Presence();

    /// Whether somebody else works there too.
    bool isShared();

private:
    void hold();
    bool takeAlone();

    std::string file_;
    std::unique_ptr<SQLite::Database> lock_; ///< it stays empty, and is there for its locks alone
};

}
