#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "setup/texts.h"
#include "setup/ui/office/form_cabezal.h"
#include "setup/ui/office/page_headers.h"
#include "support/desk/clerk.h"
#include "support/desk/hands.h"
#include "support/office.h"

#include <QLabel>
#include <QListWidget>

namespace setup {

class PagePictures : public test::Office {
protected:
    static void pick(QWidget& window, const QString& list, const QString& file)
    {
        auto& files = test::control<QListWidget>(window, list);
        files.setCurrentItem(files.findItems(file, Qt::MatchFixedString).value(0));
    }
    QByteArray picture(const QString& name) const
    {
        return platform::readBytes(platform::joined(installation().folders().dades, name)).value_or(QByteArray());
    }
};

TEST_F(PagePictures, APickedPictureIsStoredForTheChosenPlaceOnly)
{
    FormCabezal window(installation(), nullptr);
    test::show(window);
    const QByteArray logo = picture("cabezales\\logo.jpg");
    const QByteArray header = picture("cabezales\\cabezal.jpg");
    test::click(window, "Option1(3)");
    EXPECT_EQ(test::control<QLabel>(window, "Label4").text(), QString(text::peuPaginaCollocaraPartInferior));
    pick(window, "File1", "logo.jpg");
    test::click(window, "Command7");
    EXPECT_EQ(picture("cabezales\\cabezal bajo.jpg"), logo);
    EXPECT_EQ(picture("cabezales\\cabezal.jpg"), header);

    pick(window, "File1", "cabezal bajo.jpg");
    test::click(window, "Command7");
    EXPECT_EQ(picture("cabezales\\cabezal bajo.jpg"), logo);
}

TEST_F(PagePictures, OnlyPicturesBecomeHeadersOrShields)
{
    platform::writeBytes(platform::joined(installation().folders().dades, "cabezales\\text.jpg"), "text");
    const QByteArray header = picture("cabezales\\cabezal3.jpg");
    QWidget opener;
    int told = 0;
    PageHeaders panel(installation().folders(), {&opener, [&] { ++told; }});
    test::show(panel);
    test::click(panel, "Command9");
    test::click(panel, "Option1(2)");
    pick(panel, "File1", "text.jpg");
    test::Clerk clerk;
    clerk.reads("text.jpg");
    test::click(panel, "Command7");
    EXPECT_EQ(picture("cabezales\\cabezal3.jpg"), header);

    EXPECT_EQ(told, 0);
    pick(panel, "File2", "escudo-Muntanya.jpg");
    test::click(panel, "Command9");
    EXPECT_EQ(picture("escudos\\escudo-elegido.jpg"), picture("escudos\\escudo-Muntanya.jpg"));
    EXPECT_EQ(told, 1);
}

}
