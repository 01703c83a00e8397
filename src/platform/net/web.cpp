#include "platform/net/web.h"

#include "platform/failure.h"
#include "platform/net/transfer.h"

namespace platform {

QByteArray download(const QByteArray& address, const std::atomic<bool>& cancelled)
{
    Transfer transfer(std::chrono::seconds(10), cancelled);
    transfer.begin(address, "http,https");
    transfer.set(CURLOPT_PROXY, "");
    if (const CURLcode code = transfer.perform())
        throw Failure(transfer.reason(code));
    if (const long status = transfer.info<long>(CURLINFO_RESPONSE_CODE); status != 200)
        throw Failure("HTTP " + QString::number(status));
    return transfer.received();
}

}
