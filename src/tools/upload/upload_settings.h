#pragma once
#include <QString>

namespace tools {

/// "nomFTP.txt" in the program folder; the password stands there protected.
struct UploadSettings {
    QString server;
    QString user;
    QString password;
    bool withGeneral = false; ///< the page of the general classification goes up too
    QString folder = {}; ///< of the server, where the files go

    /// All empty unless the file has its first four lines.
    static UploadSettings read(const QString& programFolder);
    void write(const QString& programFolder) const;

    bool operator==(const UploadSettings&) const = default;
};

}
