#pragma once
#include <QByteArray>
#include <QIODevice>
#include <QString>

#include <atomic>
#include <chrono>
#include <curl/curl.h>
#include <mutex>
#include <set>

namespace platform {

/// One libcurl handle, which keeps its connection from one request to the next. For this folder only.
class Transfer {
public:
    /// A peer that is silent for `patience` is given up, and every request as soon as `cancelled` is set.
    Transfer(std::chrono::seconds patience, const std::atomic<bool>& cancelled);
    ~Transfer();
    Transfer(const Transfer&) = delete;
    Transfer& operator=(const Transfer&) = delete;

    /// From any thread. libcurl does not look at `cancelled` while it waits for the answer to an upload.
    void cutConnections();

    /// Forgets the options of the request before.
    void begin(const QByteArray& address, const char* protocols);
    template <class Value>
    void set(CURLoption option, Value value)
    {
        curl_easy_setopt(handle_, option, value);
    }
    /// The request sends `source`, which must live until it is over.
    void upload(QIODevice& source);
    CURLcode perform();

    template <class Value>
    Value info(CURLINFO what) const
    {
        Value value{};
        curl_easy_getinfo(handle_, what, &value);
        return value;
    }
    const QByteArray& received() const { return received_; }
    /// For the operator; in libcurl's own words only what hardly happens.
    QString reason(CURLcode code) const;

private:
    static int noteSocket(void* transfer, curl_socket_t socket, curlsocktype);
    static int closeSocket(void* transfer, curl_socket_t socket);
    bool hearOut(curl_socket_t socket) const;

    CURL* handle_;
    long patience_;
    const std::atomic<bool>& cancelled_;
    bool uploads_ = false;
    std::mutex socketsLock_;
    std::set<curl_socket_t> sockets_;
    QByteArray received_;
    char reason_[CURL_ERROR_SIZE] = {};
};

}
