#pragma once
#include <QDateTime>

#include <vector>

namespace platform {

struct RemoteFile {
    QString name;
    bool isFolder = false;
    qint64 size = 0;
    QDateTime changed = {}; ///< as the server tells it, in no time zone
};

/// What an FTP server answers to MLSD or, in the manner of Unix or of DOS, to LIST. Lines that name
/// no entry, "." and ".." among them, are passed over. Dates without a year lie before `today`.
std::vector<RemoteFile> filesOfListing(const QByteArray& listing, QDate today);

}
