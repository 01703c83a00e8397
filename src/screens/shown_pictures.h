#pragma once
#include "common/office/installation.h"

#include <QImage>

/// The logo and the photos of the public screens. Each lies under a fixed name, which a chosen picture takes over.
namespace screens {

enum class Imatge { logo, foto };

QString pathOf(const common::Folders& folders, Imatge picture);
/// Where the pictures lie that can be chosen for it.
QString choicesFor(const common::Folders& folders, Imatge picture);
/// As the camera was held, and no larger than a screen; null when it is missing or no picture.
QImage readPicture(const QString& path);
/// Copies the file over the picture. That picture itself and a file that is none are refused with a Failure, and the
/// picture stays.
void posaImatge(const common::Folders& folders, Imatge picture, const QString& file);

/// The photos that are shown in turn, by name; the folder may change at any time.
QStringList fotos(const common::Folders& folders);

}
