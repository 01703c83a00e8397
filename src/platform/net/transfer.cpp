#include "platform/net/transfer.h"

#ifndef Q_OS_WIN
#include <csignal>
#include <unistd.h>
#endif

namespace platform {

namespace {

size_t keep(char* bytes, size_t, size_t count, void* received)
{
    static_cast<QByteArray*>(received)->append(bytes, qsizetype(count));
    return count;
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
    curl_easy_cleanup(handle_);
}

int Transfer::noteSocket(void* transfer, curl_socket_t socket, curlsocktype)
{
    auto& self = *static_cast<Transfer*>(transfer);
    const std::lock_guard lock(self.socketsLock_);
    self.sockets_.insert(socket);
    return CURL_SOCKOPT_OK;
}

int Transfer::closeSocket(void* transfer, curl_socket_t socket)
{
    auto& self = *static_cast<Transfer*>(transfer);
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

CURLcode Transfer::perform()
{
    return cancelled_ ? CURLE_ABORTED_BY_CALLBACK : curl_easy_perform(handle_);
}

QString Transfer::reason(CURLcode code) const
{
    return QString::fromUtf8(reason_[0] ? reason_ : curl_easy_strerror(code));
}

}
