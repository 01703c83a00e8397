#pragma once
#include "platform/net/ftp.h"

#include <QProcess>
#include <QTemporaryDir>

namespace test {

/// A real FTP server on this computer, with one user and the folder "web".
class FtpServer {
public:
    enum class Kind {
        plain,
        encrypted, ///< refuses whatever comes in the clear
        withoutMlsd,
        diesInUpload,
        stallsInUpload,
    };

    explicit FtpServer(Kind kind = Kind::plain);
    ~FtpServer() { stop(); }

    void stop();
    /// Again, at the same address and with the same files.
    void start(Kind kind);

    /// It trusts the server's certificate.
    platform::FtpAccount account() const;
    /// The real path of a file on the server.
    QString file(const QString& path) const { return folder_.filePath("site/" + path); }

private:
    QTemporaryDir folder_;
    QProcess process_;
    QString port_ = "0";
};

}
