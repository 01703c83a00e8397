#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "screens/shown_pictures.h"
#include "support/office.h"

#include <QImage>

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
    posaImatge(folders, Imatge::logo, logo);
    EXPECT_EQ(platform::readBytes(logo), before);

    const QString sponsor = platform::joined(folders.dades, "sponsor.jpg");
    QImage picture(40, 10, QImage::Format_RGB32);
    picture.fill(Qt::red);
    ASSERT_TRUE(picture.save(platform::realPath(sponsor)));
    posaImatge(folders, Imatge::logo, sponsor);
    EXPECT_EQ(platform::readBytes(logo), platform::readBytes(sponsor));
}

}
