#include "tools/upload/ftp_client.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/texts.h"
#include "tools/texts.h"

#include <QDir>

namespace tools {

using platform::RemoteFile;

namespace {

struct Listing {
    QString folder;
    std::vector<RemoteFile> files = {};
};

/// Of the folder that was in use before, if the server still has it.
Listing listingOf(platform::FtpSession& session, const QString& before, const QString& first)
{
    try {
        if (!before.isEmpty())
            return {before, session.list(before)};
    } catch (const platform::FtpLinkFailure&) {
        throw;
    } catch (const platform::Failure&) {
    }
    return {first, session.list(first)};
}

}

Class1::~Class1()
{
    if (link_)
        link_->cancel();
}

/// `done` is left out when the operator has disconnected meanwhile.
void Class1::run(std::function<void(platform::FtpSession&)> work, std::function<void(const QString&)> done)
{
    const auto isLost = std::make_shared<bool>(false);
    worker_.run(
        [link = link_, work = std::move(work), isLost] {
            try {
                work(*link);
            } catch (const platform::FtpLinkFailure&) {
                *isLost = true;
                throw;
            }
        },
        [this, link = std::weak_ptr(link_), done = std::move(done), isLost](const QString& failure) {
            if (!link_ || link.lock() != link_)
                return;
            if (failure.isEmpty() || *isLost)
                state_ = *isLost ? State::lost : State::connected;
            done(failure);
        });
}

void Class1::dropLink()
{
    if (link_)
        link_->cancel();
    link_.reset();
    state_ = State::disconnected;
    uploads_ = 0;
    files_.clear();
}

void Class1::ConectarFtp(const platform::FtpAccount& account)
{
    dropLink();
    if (account.server != server_ || account.user != user_)
        folder_.clear();
    const auto listing = std::make_shared<Listing>(Listing{folder_});
    link_ = std::make_shared<platform::FtpSession>(account);
    server_ = account.server;
    user_ = account.user;
    state_ = State::connecting;
    run(
        [listing](platform::FtpSession& session) {
            const QString first = session.logIn();
            *listing = listingOf(session, listing->folder, first);
        },
        [this, listing](const QString& failure) {
            if (failure.isEmpty()) {
                ListarArchivos(listing->folder, listing->files);
                return MostrarEstado(text::ftpConnected.with(server_));
            }
            dropLink();
            MostrarEstado(text::ftpCheckAccount, failure);
            Q_EMIT refused();
        });
    MostrarEstado(text::ftpConnecting.with(server_));
}

void Class1::remember(const platform::FtpAccount& account, const QString& folder)
{
    server_ = account.server;
    user_ = account.user;
    folder_ = folder;
}

void Class1::Desconectar()
{
    const bool breaksOff = isUploading();
    dropLink();
    MostrarEstado(text::ftpDisconnected.with(server_), breaksOff ? QString(text::ftpUploadBrokenOff) : QString());
}

void Class1::CambiarDirectorio(const QString& name)
{
    if (!link_ || (name == ".." && folder_ == "/"))
        return;
    const auto listing = std::make_shared<Listing>(Listing{QDir::cleanPath(folder_ + u'/' + name).replace("//", "/")});
    run([listing](platform::FtpSession& session) { listing->files = session.list(listing->folder); },
        [this, listing](const QString& failure) {
            if (!failure.isEmpty())
                return MostrarEstado(text::ftpFolderNotChanged, failure);
            ListarArchivos(listing->folder, listing->files);
            MostrarEstado(text::ftpConnected.with(server_));
        });
}

void Class1::SubirArchivo(const QString& path)
{
    if (!link_)
        return;
    if (uploads_++ == 0)
        failedUploads_.clear();
    const auto file = std::make_shared<RemoteFile>(RemoteFile{platform::nameOf(path)});
    run(
        [path, file, folder = folder_](platform::FtpSession& session) {
            const auto content = platform::readBytes(path);
            if (!content)
                throw platform::Failure(text::documentMissing.with(path));
            session.upload(*content, folder, file->name);
            file->size = content->size();
            file->changed = QDateTime::currentDateTime();
        },
        [this, file, folder = folder_](const QString& failure) {
            --uploads_;
            if (!failure.isEmpty()) {
                failedUploads_.append(text::ftpNotUploaded.with(file->name) + u'\n' + failure);
            } else if (folder == folder_) {
                std::erase_if(files_, [&](const RemoteFile& each) { return each.name == file->name; });
                files_.push_back(*file);
                ListarArchivos(folder, files_);
            }
            // The success of the second file must not hide the failure of the first.
            hasFailed_ = !failedUploads_.isEmpty();
            status_ = hasFailed_ ? failedUploads_.join(u'\n')
                                 : text::ftpUploaded.with(file->name, file->changed.toString("HH:mm:ss"));
            Q_EMIT changed();
            if (failure.isEmpty())
                Q_EMIT uploaded(file->name);
        });
    Q_EMIT changed();
}

void Class1::ListarArchivos(const QString& folder, std::vector<RemoteFile> files)
{
    std::ranges::sort(files,
        [](const RemoteFile& a, const RemoteFile& b) { return a.name.compare(b.name, Qt::CaseInsensitive) < 0; });
    folder_ = folder;
    files_ = std::move(files);
}

void Class1::MostrarEstado(const QString& status, const QString& failure)
{
    hasFailed_ = !failure.isEmpty();
    status_ = hasFailed_ ? status + u'\n' + failure : status;
    Q_EMIT changed();
}

}
