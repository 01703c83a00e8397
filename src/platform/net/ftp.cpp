#include "platform/net/ftp.h"

#include "platform/net/transfer.h"

#include <QBuffer>
#include <QUrl>

namespace platform {

namespace {

/// From the server's root ("%2F"), as a kept connection stays in its last folder.
QByteArray pathOf(const QString& folder)
{
    QByteArray path = "%2F";
    for (const QString& name : folder.split(u'/', Qt::SkipEmptyParts))
        path += QUrl::toPercentEncoding(name) + '/';
    return path.endsWith('/') ? path : path + '/';
}

}

FtpSession::FtpSession(FtpAccount account)
    : account_(std::move(account))
    , transfer_(std::make_unique<Transfer>(account_.patience, cancelled_))
{
}

FtpSession::~FtpSession() = default;

void FtpSession::cancel()
{
    cancelled_ = true;
    transfer_->cutConnections();
}

void FtpSession::begin(const QByteArray& path)
{
    const QString server = account_.server.trimmed();
    const QUrl typed(server.contains("://") ? server : "ftp://" + server);
    const QString host = typed.adjusted(QUrl::RemoveUserInfo).authority(QUrl::FullyEncoded);
    transfer_->begin("ftp://" + host.toUtf8() + '/' + path, "ftp");
    transfer_->set(CURLOPT_USERNAME, account_.user.toUtf8().constData());
    transfer_->set(CURLOPT_PASSWORD, account_.password.toUtf8().constData());
    // Who types "ftps://" or "sftp://" counts on encryption.
    const bool mustEncrypt = QStringList{"ftps", "ftpes", "sftp"}.contains(typed.scheme());
    transfer_->set(CURLOPT_USE_SSL, long(mustEncrypt ? CURLUSESSL_ALL : CURLUSESSL_TRY));
    transfer_->set(CURLOPT_FTP_FILEMETHOD, long(CURLFTPMETHOD_SINGLECWD));
    // Through a proxy of the web the password would travel in the clear.
    transfer_->set(CURLOPT_PROXY, "");
    if (!account_.trustedCertificates.isEmpty())
        transfer_->set(CURLOPT_CAINFO, account_.trustedCertificates.toUtf8().constData());
}

void FtpSession::check(int code) const
{
    switch (code) {
    case CURLE_OK:
        return;
    case CURLE_REMOTE_ACCESS_DENIED:
    case CURLE_REMOTE_FILE_NOT_FOUND:
    case CURLE_REMOTE_DISK_FULL:
    case CURLE_FTP_COULDNT_RETR_FILE:
    case CURLE_UPLOAD_FAILED:
        throw Failure(transfer_->reason(CURLcode(code)));
    default:
        throw FtpLinkFailure(transfer_->reason(CURLcode(code)));
    }
}

QString FtpSession::logIn()
{
    begin({});
    transfer_->set(CURLOPT_NOBODY, 1L);
    check(transfer_->perform());
    const char* const first = transfer_->info<const char*>(CURLINFO_FTP_ENTRY_PATH);
    return first ? QString::fromUtf8(first) : "/";
}

std::vector<RemoteFile> FtpSession::list(const QString& folder)
{
    begin(pathOf(folder));
    if (knowsMlsd_)
        transfer_->set(CURLOPT_CUSTOMREQUEST, "MLSD");
    const CURLcode code = transfer_->perform();
    if (code == CURLE_FTP_COULDNT_RETR_FILE && std::exchange(knowsMlsd_, false))
        return list(folder);
    check(code);
    return filesOfListing(transfer_->received(), QDate::currentDate());
}

void FtpSession::upload(const QByteArray& content, const QString& folder, const QString& name)
{
    QBuffer source;
    source.setData(content);
    source.open(QIODevice::ReadOnly);
    begin(pathOf(folder) + QUrl::toPercentEncoding(name));
    transfer_->upload(source);
    check(transfer_->perform());
}

}
