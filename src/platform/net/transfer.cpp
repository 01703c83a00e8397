#include "platform/net/transfer.h"

#include "platform/texts.h"

#ifndef Q_OS_WIN
#include <csignal>
#include <poll.h>
#include <unistd.h>
#endif

namespace platform {

namespace {

size_t keep(char* bytes, size_t, size_t count, void* received)
{
    static_cast<QByteArray*>(received)->append(bytes, qsizetype(count));
    return count;
}

size_t give(char* room, size_t size, size_t count, void* source)
{
    return size_t(static_cast<QIODevice*>(source)->read(room, qint64(size * count)));
}

int isCancelled(void* cancelled, curl_off_t, curl_off_t, curl_off_t, curl_off_t)
{
    return *static_cast<const std::atomic<bool>*>(cancelled);
}

}

Transfer::Transfer(std::chrono::seconds patience, const std::atomic<bool>& cancelled)
    : handle_(curl_easy_init())
    , patience_(long(patience.count()))
    , cancelled_(cancelled)
{
    if (!handle_)
        throw std::bad_alloc();
#ifndef Q_OS_WIN
    std::signal(SIGPIPE, SIG_IGN); // encrypted writing to a peer that is gone would end the program
#endif
}

Transfer::~Transfer()
{
    // Taking leave of a silent server must not hold up the program's end.
    set(CURLOPT_SERVER_RESPONSE_TIMEOUT, 1L);
    uploads_ = false;
    curl_easy_cleanup(handle_);
}

int Transfer::noteSocket(void* transfer, curl_socket_t socket, curlsocktype)
{
    auto& self = *static_cast<Transfer*>(transfer);
    const std::lock_guard lock(self.socketsLock_);
    self.sockets_.insert(socket);
    return CURL_SOCKOPT_OK;
}

/// Closing on something unread, as on a session ticket of TLS 1.3, would take back what is still on its way
/// to the server, and it would have half a file. False for a server that stays silent.
bool Transfer::hearOut(curl_socket_t socket) const
{
    constexpr int sending = 1;
    shutdown(socket, sending);
    pollfd end{socket, POLLIN, 0};
#ifdef Q_OS_WIN
    const auto poll = WSAPoll;
#endif
    char rest[1024];
    while (poll(&end, 1, int(patience_) * 1000) > 0)
        if (recv(socket, rest, sizeof rest, 0) <= 0)
            return true;
    return false;
}

int Transfer::closeSocket(void* transfer, curl_socket_t socket)
{
    auto& self = *static_cast<Transfer*>(transfer);
    if (self.uploads_)
        self.uploads_ = self.hearOut(socket);
    const std::lock_guard lock(self.socketsLock_);
    self.sockets_.erase(socket);
#ifdef Q_OS_WIN
    return closesocket(socket);
#else
    return close(socket);
#endif
}

void Transfer::cutConnections()
{
    constexpr int bothWays = 2;
    const std::lock_guard lock(socketsLock_);
    for (const curl_socket_t socket : sockets_)
        shutdown(socket, bothWays);
}

void Transfer::begin(const QByteArray& address, const char* protocols)
{
    curl_easy_reset(handle_);
    received_.clear();
    reason_[0] = '\0';
    uploads_ = false;
    set(CURLOPT_URL, address.constData());
    set(CURLOPT_PROTOCOLS_STR, protocols);
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_ERRORBUFFER, reason_);
    set(CURLOPT_CONNECTTIMEOUT, patience_);
    set(CURLOPT_SERVER_RESPONSE_TIMEOUT, patience_);
    set(CURLOPT_LOW_SPEED_LIMIT, 1L);
    set(CURLOPT_LOW_SPEED_TIME, patience_);
    set(CURLOPT_WRITEFUNCTION, keep);
    set(CURLOPT_WRITEDATA, &received_);
    set(CURLOPT_SOCKOPTFUNCTION, noteSocket);
    set(CURLOPT_SOCKOPTDATA, this);
    set(CURLOPT_CLOSESOCKETFUNCTION, closeSocket);
    set(CURLOPT_CLOSESOCKETDATA, this);
    set(CURLOPT_NOPROGRESS, 0L);
    set(CURLOPT_XFERINFOFUNCTION, isCancelled);
    set(CURLOPT_XFERINFODATA, &cancelled_);
}

void Transfer::upload(QIODevice& source)
{
    uploads_ = true;
    set(CURLOPT_UPLOAD, 1L);
    set(CURLOPT_READFUNCTION, give);
    set(CURLOPT_READDATA, &source);
    set(CURLOPT_INFILESIZE_LARGE, curl_off_t(source.size()));
}

CURLcode Transfer::perform()
{
    return cancelled_ ? CURLE_ABORTED_BY_CALLBACK : curl_easy_perform(handle_);
}

QString Transfer::reason(CURLcode code) const
{
    switch (code) {
    case CURLE_COULDNT_RESOLVE_HOST:
        return text::serverNotFound;
    case CURLE_COULDNT_CONNECT:
    case CURLE_OPERATION_TIMEDOUT:
        return text::serverSilent;
    case CURLE_LOGIN_DENIED:
        return text::serverRefusesAccount;
    case CURLE_PEER_FAILED_VERIFICATION:
        return text::serverNotTrusted;
    case CURLE_USE_SSL_FAILED:
    case CURLE_SSL_CONNECT_ERROR:
        return text::serverNotEncrypted;
    case CURLE_SEND_ERROR:
    case CURLE_RECV_ERROR:
    case CURLE_GOT_NOTHING:
    case CURLE_PARTIAL_FILE:
        return text::connectionCut;
    case CURLE_REMOTE_ACCESS_DENIED:
        return text::serverFolderClosed;
    case CURLE_REMOTE_DISK_FULL:
        return text::serverDiskFull;
    case CURLE_UPLOAD_FAILED:
        return text::serverRefusesFile;
    default:
        return QString::fromUtf8(reason_[0] ? reason_ : curl_easy_strerror(code));
    }
}

}
