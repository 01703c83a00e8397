#include "screens/ui/frame/public_screen.h"
#include "screens/ui/frame/screen_list.h"
#include "screens/ui/frame/stage.h"
#include "support/desk/desktop.h"
#include "support/desk/hands.h"
#include "support/set_clock.h"

#include <QApplication>
#include <QBoxLayout>
#include <QLabel>
#include <QLineEdit>
#include <QMenu>
#include <QPushButton>

namespace {

using namespace screens;
using namespace std::chrono_literals;

ScreenTable places(int count)
{
    ScreenTable table{
        {{"Cls", Part::place}, {"Dorsal", Part::bib}, {"Cognoms / Nom", Part::name}, {"Categoria", Part::detail},
            {"Temps", Part::time}, {"Cent", Part::fraction}, {"Dif.", Part::gap}},
        {}};
    for (int place = 1; place <= count; ++place)
        table.rows.push_back({{QString::number(place), QString::number(100 + place),
                                  place % 3 ? "Basagoitia, Iker" : "Ibargurengoitia Etxeberria, Markel Andoni", "ELITE",
                                  QString("00:%1:31").arg(24 + place), "18", place > 1 ? "+1:07" : ""},
            place == 1 ? ScreenRow::Mark::leader : ScreenRow::Mark::none});
    return table;
}

struct PublicScreenTest : testing::Test {
    test::SetClock clock;
    QWidget opener;
    QPointer<PublicScreen> screen = new PublicScreen("Screen", &opener, clock);
    ScreenList* list = new ScreenList("list");

    PublicScreenTest()
    {
        screen->contents()->addWidget(list);
        list->setHeading("Classificació", "Classificats: 25");
        list->setTable(places(25));
        opener.show();
        screen->resize(1280, 720);
        PublicScreen::present(screen);
        QCoreApplication::processEvents(); // the layout follows the scale
    }
    void pass(std::chrono::seconds time)
    {
        clock.pass(time);
        screen->tick();
    }
};

TEST_F(PublicScreenTest, TakesTheKeysOnlyAtAClickIntoABox)
{
    EXPECT_TRUE(screen->testAttribute(Qt::WA_ShowWithoutActivating));
    const auto takesKeys = [&] { return !(screen->windowHandle()->flags() & Qt::WindowDoesNotAcceptFocus); };
    auto* box = new QLineEdit;
    screen->strip()->addWidget(box);
    screen->takesKeysWhenClicked(box);
    EXPECT_FALSE(takesKeys());
    QTest::mouseClick(box, Qt::LeftButton);
    EXPECT_TRUE(takesKeys());
    QTest::keyClick(box, Qt::Key_Escape);
    EXPECT_FALSE(takesKeys());
    EXPECT_TRUE(screen->isVisible());

    QTest::mouseClick(box, Qt::LeftButton);
    ASSERT_TRUE(QTest::qWaitForWindowActive(screen));
    QTest::mouseClick(screen->windowHandle(), Qt::LeftButton, {}, {20, 20});
    EXPECT_FALSE(takesKeys()) << "nor does any other click leave them here";
}

TEST_F(PublicScreenTest, OnAComputerThatOnlyShowsNoKeyReachesTheHiddenOpener)
{
    auto* alone = new PublicScreen("Screen", &opener, clock);
    auto* box = new QLineEdit;
    alone->strip()->addWidget(box);
    alone->takesKeysWhenClicked(box);
    PublicScreen::present(alone, PublicScreen::Size::whole);
    ASSERT_TRUE(QTest::qWaitForWindowActive(alone));
    EXPECT_FALSE(opener.isVisible());
    for (const char* keys : {"12\n", "3"})
        test::typeOn(keys, alone->focusWidget());
    EXPECT_EQ(box->text(), "123");
    alone->close();
    EXPECT_TRUE(opener.isVisible());
}

TEST_F(PublicScreenTest, SpectatorsSeeTheStripWhileSomebodyTypes)
{
    auto* box = new QLineEdit;
    screen->strip()->addWidget(box);
    screen->takesKeysWhenClicked(box);
    screen->setForSpectators(true);
    pass(10s);
    const auto& strip = test::control<QFrame>(*screen, "screenStrip");
    ASSERT_FALSE(strip.isVisible());
    QTest::keyClicks(box, "6");
    EXPECT_TRUE(strip.isVisible());
}

TEST_F(PublicScreenTest, OnOneMonitorTheKeysAndTheOtherScreensStayInSight)
{
    constexpr int rowOfButtons = 60;
    opener.setGeometry(0, 0, 1280, 720);
    screen->close();
    std::vector<int> tops;
    for (int i = 0; i < 3; ++i) {
        auto* each = new PublicScreen("Screen", &opener, clock);
        PublicScreen::present(each);
        const QRect place = each->frameGeometry();
        EXPECT_GE(place.left(), opener.width() / 2);
        EXPECT_LE(place.bottom(), opener.height() - rowOfButtons);
        tops.push_back(place.top());
    }
    EXPECT_TRUE(tops[0] > tops[1] && tops[1] > tops[2]) << "none hides another";
}

TEST_F(PublicScreenTest, LeavesTheControlsOfItsOpenerFree)
{
    opener.setGeometry(0, 0, 1280, 720);
    screen->close();
    QLineEdit box(&opener);
    box.setGeometry(1100, 400, 100, 30);
    box.show();
    auto* beside = new PublicScreen("Screen", &opener, clock);
    PublicScreen::present(beside);
    EXPECT_FALSE(beside->frameGeometry().intersects({box.mapToGlobal(QPoint()), box.size()}));
}

TEST_F(PublicScreenTest, HidesAnyControlsRatherThanTheBoxThatHasTheKeys)
{
    opener.setGeometry(0, 0, 800, 700);
    screen->close();
    QLineEdit bibs(&opener);
    bibs.setGeometry(30, 120, 700, 40);
    bibs.show();
    opener.activateWindow();
    bibs.setFocus();
    for (int i = 0; i < 4; ++i) {
        auto* button = new QPushButton(&opener);
        button->setGeometry(30 + 180 * i, 660, 160, 30);
        button->show();
    }
    auto* large = new PublicScreen("Screen", &opener, clock);
    large->resize(700, 520);
    PublicScreen::present(large);
    EXPECT_FALSE(large->frameGeometry().intersects({bibs.mapToGlobal(QPoint()), bibs.size()}));
}

TEST_F(PublicScreenTest, FillsTheSecondMonitorWheneverItIsThereAndNeverTheOpeners)
{
    const QRect desk = opener.screen()->geometry();
    const QList<QRect> second = {desk.translated(desk.width(), 0)}, none, mirrored = {desk};
    opener.setGeometry(0, 0, 1280, 720);
    test::Desktop computer;
    for (const auto& monitors : {second, none, second, mirrored, second}) {
        computer.furtherMonitors = monitors;
        screen->tick();
        EXPECT_EQ(screen->isFullScreen(), monitors == second);
        EXPECT_TRUE(screen->isFullScreen() || screen->width() <= opener.width() / 2);
    }
    screen->showNormal(); // as some desktops do
    screen->bringToFront();
    EXPECT_TRUE(screen->isFullScreen());
}

TEST_F(PublicScreenTest, ForSpectatorsItIsNeverNarrowerThanItsStrip)
{
    screen->resize(400, 300);
    screen->setForSpectators(true);
    auto* control = new QPushButton;
    control->setMinimumWidth(600);
    screen->strip()->addWidget(control);
    QTest::keyClick(screen->windowHandle(), Qt::Key_Shift); // the strip shows itself
    QCoreApplication::processEvents();
    EXPECT_GE(screen->width(), 600);
}

TEST_F(PublicScreenTest, TurnsItsPagesByItselfAndBeginsAgain)
{
    const int perPage = list->rowsPerPage();
    screen->setPageTime(10s);
    pass(9s);
    EXPECT_EQ(list->page(), 0);
    pass(1s);
    ASSERT_EQ(list->page(), 1);
    EXPECT_TRUE(list->shown().front().startsWith(QString::number(perPage + 1)));
    for (int page = 2; page <= list->pages(); ++page)
        pass(10s);
    EXPECT_EQ(list->page(), 0);
    screen->pausePages(true);
    pass(60s);
    EXPECT_EQ(list->page(), 0);
}

TEST_F(PublicScreenTest, WaitsWhileTheOperatorChoosesFromItsStrip)
{
    auto* menu = new QMenu(screen);
    menu->addAction("Clas Volta");
    screen->setPageTime(10s);
    menu->popup({0, 0});
    pass(11s);
    EXPECT_EQ(list->page(), 0);
    menu->close();
    pass(10s);
    EXPECT_EQ(list->page(), 1);
}

TEST_F(PublicScreenTest, TheMouseAndARefusalShowTheStripOfSpectatorsForAWhile)
{
    auto* logo = new QLabel("logo");
    screen->contents()->addWidget(logo);
    screen->keepFree(logo);
    screen->strip()->addWidget(new QPushButton("Opcions"));
    screen->setForSpectators(true);
    opener.activateWindow(); // an active screen shows its strip
    ASSERT_TRUE(QTest::qWaitForWindowActive(&opener));
    auto& strip = test::control<QFrame>(*screen, "screenStrip");
    EXPECT_FALSE(strip.isVisible());
    const QPointF overList = list->mapTo(screen, list->rect().center());
    QMouseEvent move(QEvent::MouseMove, overList, overList, Qt::NoButton, Qt::NoButton, Qt::NoModifier);
    QCoreApplication::sendEvent(screen->windowHandle(), &move);
    EXPECT_TRUE(strip.isVisible());

    screen->say("sponsor.jpg no és cap imatge.");
    QCoreApplication::processEvents();
    ASSERT_TRUE(strip.isVisible());
    EXPECT_LE(strip.geometry().bottom(), logo->mapTo(strip.parentWidget(), QPoint()).y()) << "it takes clicks";
    const int height = strip.height();
    screen->say({});
    QCoreApplication::processEvents();
    EXPECT_LT(strip.height(), height);
    screen->say("sponsor.jpg no és cap imatge.");
    pass(11s);
    EXPECT_FALSE(strip.isVisible());
    EXPECT_TRUE(screen->said().isEmpty());
}

TEST_F(PublicScreenTest, TypeGrowsWithTheScreenAndRowsStayWhole)
{
    const double before = screen->stage().scale();
    const int rows = list->rowsPerPage();
    screen->resize(2560, 1440);
    QCoreApplication::processEvents();
    EXPECT_GT(screen->stage().scale(), before * 1.5);
    EXPECT_NEAR(list->rowsPerPage(), rows, 1);
}

}
