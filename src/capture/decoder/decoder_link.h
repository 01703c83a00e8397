#pragma once
#include "capture/decoder/decoder_records.h"

#include <QObject>
#include <QTimer>

namespace capture {

/// Where a decoder is: on a serial port if one is named, else on the network.
struct DecoderAddress {
    QString host = {};
    int port = 0;
    QString serialPort = {};
};

/// The connection to a decoder. While there is none it tries again and again.
class DecoderLink : public QObject {
    Q_OBJECT

public:
    /// Connects as soon as the event loop runs.
    explicit DecoderLink(DecoderAddress address, std::chrono::milliseconds pause = std::chrono::seconds(1));
    ~DecoderLink() override;

Q_SIGNALS:
    void connected();
    /// After every attempt that fails, too.
    void lost(const QString& reason);
    /// For any bytes; they may have completed no passing.
    void received(const std::vector<capture::DecodedPassing>& passings);

private:
    void conecta();
    void capturaSerie();
    void attempt();
    void loseLine(const QString& reason);

    DecoderAddress address_;
    DecoderRecords records_;
    QObject* line_ = nullptr; ///< the socket or the serial line
    QTimer again_;
};

}
