#include "platform/failure.h"
#include "platform/ui/boxes/entry_box.h"
#include "platform/ui/windows/application.h"
#include "platform/ui/windows/window.h"
#include "support/desk/clerk.h"
#include "support/desk/hands.h"

#include <QCloseEvent>
#include <QGridLayout>
#include <QLabel>
#include <QPushButton>
#include <QThreadPool>

#include <gtest/gtest.h>

namespace platform {

TEST(ApplicationTest, EndsAfterTheWorkBesideItsWindows)
{
    std::atomic<bool> quits = false, ended = false;
    QObject::connect(
        qApp, &QCoreApplication::aboutToQuit, qApp, [&] { quits = true; }, Qt::SingleShotConnection);
    QThreadPool::globalInstance()->start([&] {
        while (!quits)
            QThread::yieldCurrentThread();
        for (int i = 0; i < 10'000; ++i)
            QThread::yieldCurrentThread();
        ended = true;
    });
    QMetaObject::invokeMethod(qApp, &QCoreApplication::quit, Qt::QueuedConnection);
    static_cast<Application*>(qApp)->run();
    EXPECT_TRUE(ended);
}

TEST(WindowTest, EnterLeadsOnWhenTheEntryIsInOrder)
{
    Window window("FormProva");
    auto* laps = new EntryBox("Text1", EntryKind::whole);
    laps->setLimits(1, 99);
    auto* next = new EntryBox("Text2");
    auto* sheet = Window::sheet(window.body(), "Voltes");
    sheet->addWidget(laps, 0, 0);
    sheet->addWidget(next, 1, 0);
    test::show(window);

    test::type(window, "Text1", "1a00\n");
    EXPECT_EQ(laps->text(), "100");
    EXPECT_TRUE(laps->hasFocus());
    EXPECT_FALSE(window.said().isEmpty());

    test::type(window, "Text1", "12\n");
    EXPECT_TRUE(next->hasFocus());
    EXPECT_TRUE(window.said().isEmpty());
}

TEST(WindowTest, EnterInTheLastBoxPassesOverAllButTheMainButton)
{
    for (const Window::Role role : {Window::Role::danger, Window::Role::aside, Window::Role::quiet}) {
        SCOPED_TRACE(int(role));
        Window window("FormProva");
        Window::sheet(window.body(), "Voltes")->addWidget(new EntryBox("Text1"), 0, 0);
        QString pressed;
        window.addButton("Command1", "Esborrar", role, [&] { pressed = "other"; });
        window.addButton("Command2", "Continuar", Window::Role::main, [&] { pressed = "accept"; });
        test::show(window);

        test::type(window, "Text1", "12\n\n");
        EXPECT_EQ(pressed, "accept");
    }
}

TEST(WindowTest, TheFocusIsSeenWhereverEnterLeads)
{
    Window window("FormProva");
    auto* choice = new RadioButton("Tots");
    auto* sheet = Window::sheet(window.body(), "Voltes");
    sheet->addWidget(new EntryBox("Text1"), 0, 0);
    sheet->addWidget(choice, 1, 0);
    test::show(window);
    const QImage without = choice->grab().toImage();
    test::type(window, "Text1", "12\n");
    ASSERT_TRUE(choice->hasFocus());
    EXPECT_NE(choice->grab().toImage(), without);
}

TEST(WindowTest, AChoiceThatComesFirstShowsThatItHasTheFocus)
{
    Window window("FormProva");
    auto* choice = new RadioButton("Tots");
    Window::sheet(window.body(), "Voltes")->addWidget(choice, 0, 0);
    test::show(window);
    ASSERT_TRUE(choice->hasFocus());
    const QImage with = choice->grab().toImage();
    choice->clearFocus();
    EXPECT_NE(choice->grab().toImage(), with);
}

TEST(WindowTest, BoxesAreNeverLowerThanTheirText)
{
    Window window("FormProva");
    auto* sheet = Window::sheet(window.body(), "Dietes");
    auto* label = new QLabel("Dieta adicional per classificar-se a la cursa o per estar-hi inscrit");
    label->setWordWrap(true);
    label->setFixedWidth(60);
    sheet->addWidget(label, 0, 0);
    std::vector<EntryBox*> boxes;
    for (int row = 1; row < 6; ++row) {
        boxes.push_back(new EntryBox(QString("Text1(%1)").arg(row)));
        sheet->addWidget(boxes.back(), row, 0);
    }
    test::show(window);
    window.resize(200, 100);
    window.say("Aquest valor no pot ser superior a 100", boxes.front());
    test::waitUntil([&] { return boxes.back()->height() >= boxes.back()->sizeHint().height(); });
    for (size_t i = 1; i < boxes.size(); ++i)
        EXPECT_GT(boxes[i]->geometry().top(), boxes[i - 1]->geometry().bottom());
}

TEST(WindowTest, WhatIsWrongIsSaidUntilItIsPutRightWhateverElseIsSaid)
{
    Window window("FormProva");
    QString refused = "Dorsal 77";
    window.keepSaying([&] { return refused; });
    test::show(window);
    EXPECT_EQ(window.said(), "Dorsal 77");
    window.report("Fet");
    EXPECT_EQ(window.said(), "Fet\nDorsal 77");
    EXPECT_FALSE(window.complains()) << "so that what fails later finds room";
    window.takeBack("Fet");
    EXPECT_EQ(window.said(), "Dorsal 77");

    window.attempt([&] {
        refused += "\nDorsal 78";
        throw Failure("Dorsal 78");
    });
    EXPECT_EQ(window.said(), "Dorsal 77\nDorsal 78") << "each once";
    window.attempt([&] { refused.clear(); });
    EXPECT_EQ(window.said(), "");

    bool isAway = true;
    window.keepSaying([&] { return isAway ? throw Failure("E: no respon") : QString(); });
    EXPECT_EQ(window.said(), "E: no respon");
    window.attempt([] { throw Failure("E: no respon"); });
    EXPECT_EQ(window.said(), "E: no respon") << "once";
    isAway = false;
    window.renewMessage();
    EXPECT_EQ(window.said(), "E: no respon") << "nobody has seen yet that the command has failed";
    window.attempt([] {});
    EXPECT_EQ(window.said(), "");
}

TEST(WindowTest, TheFirstEscWipesARefusalAndTheWindowIsAsBefore)
{
    Window window("FormProva");
    auto* laps = new EntryBox("Text1", EntryKind::whole);
    laps->setLimits(1, 99);
    laps->setText("12");
    laps->setFixedHeight(300);
    window.body()->addWidget(laps);
    test::show(window);
    window.resize(300, window.minimumSizeHint().height());
    const int height = window.height();

    test::type(window, "Text1", "100\n");
    test::waitUntil([&] { return window.height() > height; });
    test::press(Qt::Key_Escape);
    EXPECT_TRUE(window.isVisible());
    EXPECT_EQ(laps->text(), "12");
    EXPECT_EQ(window.said(), "");
    test::waitUntil([&] { return window.height() == height; });
    test::press(Qt::Key_Escape);
    EXPECT_FALSE(window.isVisible());
}

TEST(WindowTest, EscTakesARemarkAwayAndLeavesTheEntryThatItIsAbout)
{
    Window window("FormProva");
    auto* name = new EntryBox("Text1", EntryKind::name);
    window.body()->addWidget(name);
    test::show(window);
    test::type(window, "Text1", "Anna");
    window.remarkOn(name, "Ja hi ha una Anna");
    test::press(Qt::Key_Escape);
    EXPECT_TRUE(window.isVisible());
    EXPECT_EQ(window.said(), "");
    EXPECT_EQ(name->text(), "Anna");
    window.say("Aquí no hi va cap nom", name);
    test::press(Qt::Key_Escape);
    EXPECT_EQ(name->text(), "");
}

TEST(WindowTest, AWindowThatGoesTakesNoRepliesOfThoseItOpened)
{
    struct Child : Window {
        Child(Reply<> closed, QWidget* opener)
            : Window("FormFilla", opener)
            , closed_(std::move(closed))
        {
        }
        ~Child() override { closed_(); }
        Reply<> closed_;
    };
    int replies = 0;
    auto* opener = new Window("FormProva");
    delete new Child({opener, [&] { ++replies; }}, opener);
    EXPECT_EQ(replies, 1);
    new Child({opener, [&] { ++replies; }}, opener);
    delete opener;
    EXPECT_EQ(replies, 1);
}

TEST(WindowTest, AltF4ClosesTheScreenWhoseTitleIsPointedAtNow)
{
    constexpr QRect place(100, 100, 600, 400);
    const struct {
        const char* what;
        const char* typed;
        QPoint pointer;
        bool closesScreen;
    } cases[] = {
        {"it has just opened over the console", "", place.center(), true},
        {"bibs were typed since", "12", place.center(), false},
        {"the pointer is on its title since", "12", {401, 301}, true},
        {"the console's own button was pressed", "", place.topRight() - QPoint(9, 1), false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        Window console("Console");
        console.body()->addWidget(new EntryBox("Text1"));
        console.setGeometry(place);
        test::show(console);
        QPointer<Window> screen = new Window("Screen", &console);
        screen->setGeometry(400, 300, 250, 150);
        Window::openBeside(screen, Window::Beside::screen);

        for (const char* key = c.typed; *key; ++key)
            QTest::keyClick(console.windowHandle(), *key);
        QCursor::setPos(c.pointer);
        QCloseEvent close;
        QSpontaneKeyEvent::setSpontaneous(&close);
        qApp->notify(&console, &close);
        EXPECT_EQ(close.isAccepted(), !c.closesScreen);
        EXPECT_FALSE(screen->isVisible()) << "it goes before its console";
    }
}

TEST(WindowTest, AFailureInAHandlerReachesTheOperator)
{
    test::Clerk clerk;
    clerk.reads("El disc és ple");
    Window window("FormProva");
    window.setAttribute(Qt::WA_DeleteOnClose, false);
    auto* button = window.addButton("Command1", "Desar", Window::Role::main, [] { throw Failure("El disc és ple"); });
    button->click();
}

}
