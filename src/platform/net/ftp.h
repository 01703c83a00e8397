#pragma once
#include "platform/failure.h"
#include "platform/net/ftp_listing.h"

#include <atomic>
#include <chrono>
#include <memory>

namespace platform {

class Transfer;

struct FtpAccount {
    QString server; ///< name or address, with ":port" unless that is 21
    QString user;
    QString password;
    QString trustedCertificates = {}; ///< a real path; else those that the computer trusts
    std::chrono::seconds patience{20}; ///< with a silent server
};

/// The server cannot be reached or does not let the user in; not one file or folder that it refuses.
struct FtpLinkFailure : Failure {
    using Failure::Failure;
};

/// A passive FTP connection, encrypted whenever the server offers it; one whose certificate is not
/// trusted is never used. Every call waits for the server and connects again if need be. Folders are
/// whole paths such as "/web/2024".
class FtpSession {
public:
    explicit FtpSession(FtpAccount account);
    ~FtpSession();

    /// From any thread: the call under way fails within a second, and so do all later ones.
    void cancel();

    /// Gives the folder in which the user begins.
    QString logIn();
    std::vector<RemoteFile> list(const QString& folder);
    /// After a Failure a part of the file may lie on the server.
    void upload(const QByteArray& content, const QString& folder, const QString& name);

private:
    void begin(const QByteArray& path);
    void check(int code) const;

    FtpAccount account_;
    std::atomic<bool> cancelled_ = false;
    std::unique_ptr<Transfer> transfer_;
    bool knowsMlsd_ = true;
};

}
