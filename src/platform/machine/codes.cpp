#include "platform/machine/codes.h"

#include "platform/failure.h"
#include "platform/texts.h"

#include <ZXing/BitMatrix.h>
#include <ZXing/CharacterSet.h>
#include <ZXing/MultiFormatWriter.h>

namespace platform {

namespace {

QImage dotsOf(const ZXing::MultiFormatWriter& writer, const QString& content)
{
    try {
        const ZXing::BitMatrix dots = writer.encode(content.toStdString(), 0, 0);
        QImage picture(dots.width(), dots.height(), QImage::Format_RGB32);
        for (int y = 0; y < dots.height(); ++y)
            for (int x = 0; x < dots.width(); ++x)
                picture.setPixel(x, y, dots.get(x, y) ? qRgb(0, 0, 0) : qRgb(255, 255, 255));
        return picture;
    } catch (const std::exception&) {
        throw Failure(text::notEncodable);
    }
}

}

QImage qrCode(const QString& content, int side)
{
    constexpr int smallestDot = 3;
    const QImage dots = dotsOf(
        ZXing::MultiFormatWriter(ZXing::BarcodeFormat::QRCode).setEncoding(ZXing::CharacterSet::UTF8).setMargin(4),
        content);
    return dots.scaled(dots.size() * std::max(smallestDot, side / dots.width()));
}

QImage barCode(const QString& content)
{
    return dotsOf(ZXing::MultiFormatWriter(ZXing::BarcodeFormat::Code128).setMargin(20), content);
}

}
