#pragma once
#include <QImage>

#include <atomic>

namespace tools {

/// Makes the picture of a QR code: through a web service where its address is set, else on this computer.
struct ClsQrCode {
    QString service; ///< a host, or an address that begins with http or https

    static ClsQrCode read(const QString& programFolder);
    void write(const QString& programFolder) const;

    /// May wait for the service. A Failure when there is no picture; nothing is tried twice.
    QImage GetPictureQrCode(const QString& content, int side, const std::atomic<bool>& cancelled) const;
};

}
