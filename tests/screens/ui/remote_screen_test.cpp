#include "screens/texts.h"
#include "screens/ui/console_keys.h"
#include "screens/ui/frame/screen_list.h"
#include "screens/ui/remote/form_control_pantalla.h"
#include "screens/ui/remote/form_medidas.h"
#include "screens/ui/remote/form_pantalla_remota_peque.h"
#include "support/desk/hands.h"
#include "support/office.h"

#include <QAbstractItemView>
#include <QColorDialog>
#include <QComboBox>
#include <QLineEdit>

namespace screens {

namespace {

using namespace test;
using RemoteScreen = Office;

TEST_F(RemoteScreen, ShowsWhatThePanelPublishesOnceItIsPublished)
{
    const std::shared_ptr<common::Race> event = race(30);
    event->changeRecord([](common::RegistreCursa& record) { record.grup(2).categories = "'SUB23')"; });
    const auto classify = [&] { return ridersOf(*event); };
    QWidget console;
    console.show();
    auto* screen = new FormPantallaRemotaPeque(installation(), &console);
    PublicScreen::present(screen);
    auto& list = control<ScreenList>(*screen, "MSFlexGrid1");
    EXPECT_TRUE(list.shown().isEmpty());

    FormControlPantalla panel(event, classify, &console);
    show(panel);
    click(panel, "Command1(2)");
    EXPECT_TRUE(list.shown().isEmpty());
    click(panel, "Command1(6)");
    waitUntil([&] { return !list.shown().isEmpty(); });
    for (const ScreenRow& row : list.table().rows)
        EXPECT_EQ(row.cells[4], "SUB23");

    click(panel, "Command1(0)");
    click(panel, "Command1(6)");
    waitUntil([&] { return list.table().rows.size() == 30; });
    EXPECT_TRUE(list.shown().last().startsWith("30 ")) << "the last rows stay in view";
}

TEST_F(RemoteScreen, ThePanelNeverHasTheKeysOfTheConsole)
{
    QWidget console;
    QLineEdit bibs(&console);
    show(console);
    bibs.setFocus();
    const ConsoleKeys keys(console);
    auto* panel = new FormControlPantalla(
        race(1), [] { return std::vector<racedata::Rider>(); }, &console);
    platform::Window::openBeside(panel);
    EXPECT_TRUE(panel->windowFlags() & Qt::WindowDoesNotAcceptFocus);

    auto& categories = control<QComboBox>(*panel, "Combo1");
    categories.addItem("ELITE");
    categories.showPopup();
    QTest::keyClick(categories.view(), '1');
    QTest::keyClick(categories.view(), Qt::Key_Return);
    EXPECT_EQ(bibs.text(), "1");
    EXPECT_TRUE(categories.view()->isVisible());
    EXPECT_EQ(categories.currentIndex(), -1);
    const QSignalBlocker unanswered(categories); // this race has no such list
    QTest::keyClick(categories.view(), Qt::Key_Down);
    QTest::keyClick(categories.view(), Qt::Key_Return);
    EXPECT_GE(categories.currentIndex(), 0) << "an arrow has led to it";
    EXPECT_EQ(bibs.text(), "1");

    click(*panel, "Command2");
    const auto* colours = panel->findChild<QColorDialog*>();
    EXPECT_TRUE(colours->isVisible() && colours->windowFlags() & Qt::WindowDoesNotAcceptFocus);
    EXPECT_FALSE(colours->isModal());
}

TEST_F(RemoteScreen, ACancelledColourStays)
{
    FormControlPantalla panel(
        race(1), [] { return std::vector<racedata::Rider>(); }, nullptr);
    show(panel);
    const QString before = control<QPushButton>(panel, "Command2").styleSheet();
    click(panel, "Command2");
    panel.findChild<QColorDialog*>()->reject();
    EXPECT_EQ(control<QPushButton>(panel, "Command2").styleSheet(), before);
}

TEST_F(RemoteScreen, SizesAreKeptWithEitherDecimalMarkAndNeverNothing)
{
    QWidget opener;
    bool goesOn = false;
    QPointer<FormMedidas> sizes = new FormMedidas(installation(), {&opener, [&] { goesOn = true; }}, &opener);
    show(*sizes);
    type(*sizes, "Text1(0)", "0");
    click(*sizes, "Command1");
    EXPECT_EQ(sizes->said(), QString(text::ratioAboveZero));
    type(*sizes, "Text1(0)", "1,25");
    type(*sizes, "Text1(1)", "0.5");
    click(*sizes, "Command1");
    EXPECT_TRUE(goesOn);
    const ScreenSizes stored = ScreenSizes::read(installation());
    EXPECT_EQ(stored.relacioLletres, 1.25);
    EXPECT_EQ(stored.relacioMida, 0.5);
    EXPECT_EQ(stored.folder(installation()), installation().folders().dades);
}

}

}
