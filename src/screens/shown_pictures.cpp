#include "screens/shown_pictures.h"

#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "printing/print_settings.h"
#include "screens/texts.h"

#include <QBuffer>
#include <QImageReader>

namespace screens {

using platform::joined;

QString pathOf(const common::Folders& folders, Imatge picture)
{
    return picture == Imatge::logo ? joined(choicesFor(folders, picture), "logo.jpg")
                                   : joined(folders.dades, "foto.jpg");
}

QString choicesFor(const common::Folders& folders, Imatge picture)
{
    return picture == Imatge::logo ? printing::pagePictureFolder(folders) : joined(folders.dades, "fotos");
}

QImage readPicture(const QString& path)
{
    constexpr QSize largestScreen(3840, 3840);
    QByteArray bytes = platform::readBytes(path).value_or(QByteArray());
    QBuffer buffer(&bytes);
    QImageReader reader(&buffer);
    reader.setAutoTransform(true);
    if (const QSize size = reader.size();
        size.width() > largestScreen.width() || size.height() > largestScreen.height())
        reader.setScaledSize(size.scaled(largestScreen, Qt::KeepAspectRatio));
    return reader.read();
}

void posaImatge(const common::Folders& folders, Imatge picture, const QString& file)
{
    const QString shown = pathOf(folders, picture);
    if (platform::realPath(file) == platform::realPath(shown))
        throw platform::Failure(text::fileIsPictureAlready.with(platform::nameOf(file)));
    if (readPicture(file).isNull())
        throw platform::Failure(text::fileIsNoPicture.with(platform::nameOf(file)));
    platform::copyFile(file, shown);
}

QStringList fotos(const common::Folders& folders)
{
    const QString folder = choicesFor(folders, Imatge::foto);
    QStringList paths;
    for (const QString& name : platform::fileNames(folder, "*.jpg"))
        paths.append(joined(folder, name));
    return paths;
}

}
