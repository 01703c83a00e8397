#pragma once
#include <QStringList>

#include <vector>

namespace platform {

/// A table that another program fills, in a file of SQLite or of Access. It is only read, and opened anew each time:
/// its owner may lock the file, or put another one in its place.
class ForeignTable {
public:
    ForeignTable(QString path, QString table, QStringList columns);

    /// How many rows it has. While nobody adds any, that costs the same for few and for many.
    int count();
    /// The rows behind the first `skipped`, in the table's own order, as texts.
    std::vector<QStringList> rowsBehind(int skipped) const;

private:
    QString path_;
    QString table_;
    QStringList columns_;
    QByteArray countedAt_; ///< the file's head when the rows were counted
    int count_ = 0;
};

}
