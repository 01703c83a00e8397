#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "screens/shown_pictures.h"
#include "support/office.h"

#include <QImageWriter>

namespace screens {

using ScreenPictures = test::Office;

TEST_F(ScreenPictures, OnlyAPictureTakesThePlaceOfTheLogo)
{
    const common::Folders& folders = installation().folders();
    const QString logo = pathOf(folders, Imatge::logo);
    const QByteArray before = platform::readBytes(logo).value();
    const QString notes = platform::joined(folders.dades, "notes.jpg");
    platform::writeLines(notes, {"Patrocinadors"});
    EXPECT_THROW(posaImatge(folders, Imatge::logo, notes), platform::Failure);
    EXPECT_THROW(posaImatge(folders, Imatge::logo, logo), platform::Failure);
    EXPECT_EQ(platform::readBytes(logo), before);

    const QString sponsor = platform::joined(folders.dades, "sponsor.jpg");
    QImage picture(40, 10, QImage::Format_RGB32);
    picture.fill(Qt::red);
    ASSERT_TRUE(picture.save(platform::realPath(sponsor)));
    posaImatge(folders, Imatge::logo, sponsor);
    EXPECT_EQ(platform::readBytes(logo), platform::readBytes(sponsor));
}

TEST_F(ScreenPictures, APhotoStandsAsTheCameraWasHeld)
{
    const QString photo = platform::joined(installation().folders().dades, "arribada.jpg");
    QImageWriter writer(platform::realPath(photo));
    writer.setTransformation(QImageIOHandler::TransformationRotate90);
    ASSERT_TRUE(writer.write(QImage(40, 10, QImage::Format_RGB32)));
    EXPECT_EQ(readPicture(photo).size(), QSize(10, 40));
}

}
