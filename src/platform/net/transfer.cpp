#include "platform/net/transfer.h"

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
}

Transfer::~Transfer()
{
    // Taking leave of a silent server must not hold up the program's end.
    set(CURLOPT_SERVER_RESPONSE_TIMEOUT, 1L);
    curl_easy_cleanup(handle_);
}

void Transfer::begin(const QByteArray& address, const char* protocols)
{
    curl_easy_reset(handle_);
    received_.clear();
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
    set(CURLOPT_NOPROGRESS, 0L);
    set(CURLOPT_XFERINFOFUNCTION, isCancelled);
    set(CURLOPT_XFERINFODATA, &cancelled_);
}

CURLcode Transfer::perform()
{
    return curl_easy_perform(handle_);
}

QString Transfer::reason(CURLcode code) const
{
    return QString::fromUtf8(reason_[0] ? reason_ : curl_easy_strerror(code));
}

}
