#include "tools/qr_code/cls_qr_code.h"

#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/machine/codes.h"
#include "platform/net/web.h"
#include "tools/texts.h"

#include <QUrl>

namespace tools {

namespace {

QString settingsIn(const QString& programFolder)
{
    return platform::joined(programFolder, "QR_Code\\servicio.txt");
}

QByteArray requestTo(QString service, const QString& content, int side)
{
    while (service.endsWith(u'/'))
        service.chop(1);
    const QByteArray pixels = QByteArray::number(side);
    return (service.contains("://") ? service : "http://" + service).toUtf8()
        + "/v1/create-qr-code/?data=" + QUrl::toPercentEncoding(content, {}, "-._~") + "&size=" + pixels + 'x' + pixels;
}

}

ClsQrCode ClsQrCode::read(const QString& programFolder)
{
    return {platform::linesIn(settingsIn(programFolder)).value(0).trimmed()};
}

void ClsQrCode::write(const QString& programFolder) const
{
    platform::makeFolder(platform::folderOf(settingsIn(programFolder)));
    platform::writeLines(settingsIn(programFolder), {service});
}

QImage ClsQrCode::GetPictureQrCode(const QString& content, int side, const std::atomic<bool>& cancelled) const
{
    if (service.isEmpty())
        return platform::qrCode(content, side);
    const QImage picture = QImage::fromData(platform::download(requestTo(service, content, side), cancelled));
    if (picture.isNull())
        throw platform::Failure(text::qrAnswerIsNoPicture);
    return picture;
}

}
