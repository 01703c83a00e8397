#pragma once
#include <QByteArray>

#include <atomic>

namespace platform {

/// The body of a GET by http or https; it waits, so call it in the background. Anything but the
/// status 200 is a Failure, a redirection too.
QByteArray download(const QByteArray& address, const std::atomic<bool>& cancelled);

}
