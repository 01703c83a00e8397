#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/texts.h"
#include "platform/ui/boxes/choice_box.h"
#include "platform/ui/operator/background.h"
#include "platform/ui/windows/window.h"
#include "support/desk/hands.h"

#include <QAbstractEventDispatcher>
#include <QAbstractItemView>
#include <QApplication>
#include <QBoxLayout>
#include <QCloseEvent>
#include <QInputMethodEvent>
#include <QLineEdit>
#include <QProgressDialog>
#include <QTimer>
#include <QWindow>

namespace platform {

TEST(Dialogs, StandOverTheirOpenerAndGiveTheFocusBack)
{
    Window opener("FormProva");
    auto* bib = new QLineEdit;
    opener.body()->addWidget(bib);
    opener.setGeometry(100, 100, 600, 400);
    test::show(opener);

    auto* dialog = new Window("FormFilla", &opener);
    auto* second = new QLineEdit;
    dialog->body()->addWidget(new QLineEdit);
    dialog->body()->addWidget(second);
    second->setFocus();
    Window::open(dialog);
    test::opened("FormFilla");
    EXPECT_EQ(dialog->windowType(), Qt::Dialog);
    EXPECT_LT((dialog->geometry().center() - opener.geometry().center()).manhattanLength(), 8);
    EXPECT_TRUE(second->hasFocus());

    test::press(Qt::Key_Escape);
    test::waitUntil([&] { return bib->hasFocus(); });
}

TEST(Dialogs, AWindowBesideItsOpenerLeavesItTheFocus)
{
    for (const auto kind : {Window::Beside::panel, Window::Beside::screen}) {
        Window opener("FormProva");
        auto* bib = new QLineEdit;
        opener.body()->addWidget(bib);
        opener.setGeometry(20, 40, 300, 200);
        test::show(opener);

        auto* clock = new Window("FormRellotge", &opener);
        clock->body()->addWidget(new QLineEdit);
        Window::openBeside(clock, kind);
        ASSERT_TRUE(QTest::qWaitForWindowExposed(clock));
        QCoreApplication::processEvents();
        EXPECT_TRUE(bib->hasFocus());
        EXPECT_FALSE(clock->geometry().intersects(opener.geometry()));
    }
}

TEST(Dialogs, AltF4RemembersTheScreenThatWasPointedAtLast)
{
    const auto pressAltF4 = [](const QWidget& window) {
        QCloseEvent close;
        QCoreApplication::sendEvent(window.windowHandle(), &close);
    };
    constexpr QPoint inOpener(50, 90), onItsButton(310, 39), onScreensTitle(150, 101);
    const struct {
        const char* what;
        bool goesOnTyping;
        std::vector<QPoint> pointer;
        bool closesScreen;
        QPoint place = {100, 100};
    } cases[] = {
        {"it has just opened", false, {inOpener}, true},
        {"it has just opened beside its opener", false, {inOpener}, true, {400, 100}},
        {"bibs were typed since", true, {inOpener}, false},
        {"then its title was clicked", true, {onScreensTitle}, true},
        {"and the mouse moved on", true, {onScreensTitle, inOpener}, true},
        {"the opener's own button was pressed", false, {onItsButton}, false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        Window opener("FormProva");
        opener.body()->addWidget(new QLineEdit);
        opener.setGeometry(20, 40, 300, 200);
        test::show(opener);
        auto* screen = new Window("FormPantalla", &opener);
        screen->setGeometry({c.place, QSize(300, 200)});
        Window::openBeside(screen, Window::Beside::screen);
        if (c.goesOnTyping)
            QTest::keyClick(opener.windowHandle(), '7');
        for (const QPoint& pointer : c.pointer) {
            QCursor::setPos(pointer);
            QEvent leave(QEvent::Leave);
            QCoreApplication::sendEvent(opener.windowHandle(), &leave);
        }

        pressAltF4(opener);
        EXPECT_EQ(opener.isVisible(), c.closesScreen);
        if (c.closesScreen) {
            EXPECT_FALSE(screen->isVisible());
            pressAltF4(opener);
            EXPECT_FALSE(opener.isVisible());
        }
    }
}

TEST(Dialogs, EnterCancelsAConfirmationAndAcceptsATypedAnswer)
{
    Window window("FormProva");
    test::show(window);
    const auto types = [](const QString& keys) {
        QTimer::singleShot(0, [keys] {
            test::opened("question");
            test::typeOn(keys);
        });
    };
    types("\n");
    EXPECT_FALSE(confirmsLoss(&window, text::working));
    types("\t\n");
    EXPECT_TRUE(confirms(&window, text::working));
    QTimer::singleShot(0, [] {
        test::opened("question");
        for (const Qt::Key key : {Qt::Key_Down, Qt::Key_Return})
            test::press(key);
    });
    EXPECT_FALSE(confirms(&window, text::working)) << "somebody has expected a list";
    const Question either{.text = text::working, .answers = {Answer::ok, Answer::cancel}, .needsChoice = true};
    types("\n\t\t\n");
    EXPECT_EQ(ask(&window, either), Answer::ok) << "the first Enter has answered nothing";
    for (const auto& [arrow, answer] : {std::pair(Qt::Key_Left, Answer::cancel), {Qt::Key_Right, Answer::ok}}) {
        QTimer::singleShot(0, [arrow = arrow] {
            test::opened("question");
            for (const Qt::Key key : {Qt::Key_Return, arrow, arrow, Qt::Key_Return})
                test::press(key);
        });
        EXPECT_EQ(ask(&window, either), answer) << "as they stand side by side";
    }
    types("5\t7\n"); // with a slip to the Tab key
    EXPECT_EQ(askForText(&window, {text::working, "12"}), "57");
    types("1234\n");
    EXPECT_EQ(askForText(&window, {.text = text::working, .longest = 3}), "123");
}

TEST(Dialogs, AFileIsChosenByItsWholePathToo)
{
    Window window("FormProva");
    test::show(window);
    makeFolder("C:\\copies");
    writeBytes("C:\\copies\\arribada.csv", "x");
    const QString onDrive = "C:\\copies\\arribada.csv";
    const auto chosenByTyping = [&](const QString& folder, const QString& path) {
        QTimer::singleShot(0, [&] {
            QWidget* dialog = QApplication::activeModalWidget();
            test::waitUntil([&] { return dialog->isActiveWindow(); });
            test::type(*dialog, "fileNameEdit", path + u'\n');
            dialog->close(); // where it was refused
        });
        return askForFile(&window, {text::working, folder, "Excel (*.csv);;Texto (*.txt)"});
    };
    makeFolder("C:\\altres");
    for (const char* folder : {"C:\\copies", "C:\\altres"})
        for (const QString& path : {realPath(onDrive), onDrive, QString("../copies/arribada.csv")})
            EXPECT_EQ(chosenByTyping(folder, path), onDrive) << folder << " " << path.toStdString();

    QTimer::singleShot(0, [] {
        QWidget* dialog = QApplication::activeModalWidget();
        test::waitUntil([&] { return dialog->isActiveWindow(); });
        test::type(*dialog, "fileNameEdit", "C:\nnova\n");
    });
    EXPECT_EQ(askForFile(&window, {.text = text::working, .folder = "C:\\copies", .toWrite = true}), "C:\\nova");
}

TEST(Dialogs, AWindowThatClosesBelowItsQuestionOutlivesTheHandlerThatAsked)
{
    const QPointer<Window> window = new Window("FormProva");
    window->show();
    std::optional<bool> confirmed;
    bool livedOn = false;
    QTimer::singleShot(0, [&] {
        QTimer::singleShot(0, [&] { window->close(); });
        confirmed = confirms(window, text::working);
        livedOn = !window.isNull();
    });
    test::waitUntil([&] { return confirmed && !window; });
    EXPECT_EQ(confirmed, false);
    EXPECT_TRUE(livedOn);
}

TEST(Dialogs, ProgressDoesNotAppearOverAQuestionThatFollowsQuickWork)
{
    Window window("FormProva");
    test::show(window);
    std::optional<bool> appeared;
    inBackground(
        &window, "Llicències", [](Progress&) {},
        [&] {
            const QPointer<QWidget> progress = window.findChild<QProgressDialog*>();
            // Its own timer, as if the operator took his time.
            for (const QTimer* timer : progress->findChildren<QTimer*>())
                EXPECT_FALSE(timer->isActive());
            appeared = progress->isVisible();
        });
    test::waitUntil([&] { return appeared.has_value(); });
    EXPECT_EQ(appeared, false);
}

TEST(Dialogs, TakeTheKeysThatTheDesktopStillSendsToTheirOpener)
{
    Window opener("FormProva");
    test::show(opener);
    auto* dialog = new Window("FormFilla", &opener);
    auto* bib = new QLineEdit;
    dialog->body()->addWidget(bib);
    Window::open(dialog);
    QTest::keyClick(opener.windowHandle(), '1');
    QTest::keyClick(dialog->windowHandle(), '2');
    test::waitUntil([&] { return bib->text() == "12"; });
}

/// As X sends it.
static void pressAt(quint32 time)
{
    quint32 key[] = {2, time, 0, 0};
    QAbstractEventDispatcher::instance()->filterNativeEvent("xcb_generic_event_t", key, nullptr);
}

TEST(Dialogs, LettersWithAccentsDoNotOvertakeTheKeysBeforeThem)
{
    Window window("FormProva");
    auto* name = new QLineEdit;
    window.body()->addWidget(name);
    test::show(window);
    pressAt(std::numeric_limits<quint32>::max());
    QInputMethodEvent composed;
    composed.setCommitString("é");
    QCoreApplication::sendEvent(name, &composed);
    QTest::keyClick(window.windowHandle(), 'p');
    test::waitUntil([&] { return name->text() == "pé"; });
    pressAt(0);
}

TEST(Dialogs, ALetterWithItsAccentStaysBehindTheTabThatTheDesktopStillSendsToTheOpener)
{
    Window opener("FormProva");
    opener.body()->addWidget(new QLineEdit);
    test::show(opener);
    QTest::keyClick(opener.windowHandle(), '7');
    auto* dialog = new Window("FormFilla", &opener);
    auto* name = new QLineEdit;
    dialog->body()->addWidget(new QLineEdit);
    dialog->body()->addWidget(name);
    Window::open(dialog);
    constexpr quint32 tab = 4'000'000'000;
    for (const quint32 time : {tab, tab + 1, tab + 2}) // the accent and its letter are one
        pressAt(time);
    QInputMethodEvent composed;
    composed.setCommitString("é");
    QCoreApplication::sendEvent(QGuiApplication::focusObject(), &composed);
    pressAt(tab + 3); // and the next letter has been read as well
    QTest::keyClick(opener.windowHandle(), Qt::Key_Tab);
    test::waitUntil([&] { return name->text() == "é"; });
    pressAt(0);
}

TEST(Dialogs, AnOpenListTakesLettersWithAccentsAndTheKeysBehindThemAtOnce)
{
    Window window("FormProva");
    auto* list = new ChoiceBox("Combo1", {"Gava", "Güdar", "Güell"});
    window.body()->addWidget(list);
    window.setWindowModality(Qt::ApplicationModal);
    test::show(window);
    list->showPopup();
    QInputMethodEvent composed;
    composed.setCommitString("ü");
    QElapsedTimer time;
    time.start();
    QTest::keyClick(list->view()->window()->windowHandle(), 'g');
    QCoreApplication::sendEvent(QGuiApplication::focusObject(), &composed);
    QTest::keyClick(list->view()->window()->windowHandle(), 'e');
    test::waitUntil([&] { return list->view()->currentIndex().row() == 2; });
    EXPECT_LT(time.elapsed(), 1000);
    list->hidePopup();
}

TEST(Dialogs, HandOnTheKeysThatTheDesktopStillSendsThemWhenTheyHaveClosed)
{
    Window opener("FormProva");
    auto* bib = new QLineEdit;
    opener.body()->addWidget(bib);
    test::show(opener);
    const QPointer<Window> dialog = new Window("FormFilla", &opener);
    dialog->body()->addWidget(new QLineEdit);
    Window::open(dialog);
    test::opened("FormFilla");
    const auto closed = quint32(dialog->winId());
    dialog->close();
    QTest::keyClick(dialog->windowHandle(), '7');
    test::waitUntil([&] { return bib->text() == "7"; });

    test::waitUntil([&] { return !dialog; });
    quint32 key[] = {2, 0, 0, closed}; // as X sends it
    QAbstractEventDispatcher::instance()->filterNativeEvent("xcb_generic_event_t", key, nullptr);
    EXPECT_EQ(key[3], opener.winId());
}

TEST(Dialogs, AWindowOfWhoseKeysTheDesktopHasNotToldWaitsForThemOnlyOnce)
{
    Window window("FormProva");
    auto* licence = new QLineEdit;
    window.body()->addWidget(licence);
    test::show(window);
    {
        QWidget other;
        test::show(other); // and gone with the keys
    }
    ASSERT_EQ(QGuiApplication::focusWindow(), nullptr);
    const QString typed = "10000570168 10000578087";
    for (const QChar key : typed)
        QTest::keyClick(window.windowHandle(), key.toLatin1());
    test::waitUntil([&] { return licence->text() == typed; });
}

TEST(Dialogs, WhatIsTypedBehindAnAnswerWaitsUntilTheAnswerIsTaken)
{
    Window window("FormProva");
    auto* bib = new QLineEdit;
    window.body()->addWidget(bib);
    test::show(window);
    QObject::connect(bib, &QLineEdit::returnPressed, &window, [&] {
        QTimer::singleShot(0, [&] {
            QWindow* question = test::opened("question").windowHandle();
            for (const Qt::Key key : {Qt::Key_Return, Qt::Key_5, Qt::Key_7})
                QTest::keyClick(question, key);
        });
        confirms(&window, text::working);
        bib->clear(); // for the next rider
    });
    test::press(Qt::Key_Return);
    test::waitUntil([&] { return bib->text() == "57"; });
}

TEST(Dialogs, EscClosesAnOpenListAndNotItsWindow)
{
    Window window("FormProva");
    auto* list = new ChoiceBox("Combo1", {"10", "20"});
    window.body()->addWidget(list);
    test::show(window);
    for (const bool isTypedBeforeItOpens : {false, true}) {
        SCOPED_TRACE(isTypedBeforeItOpens);
        list->showPopup();
        const QWidget* typedInto = isTypedBeforeItOpens ? &window : list->view()->window();
        QTest::keyClick(typedInto->windowHandle(), Qt::Key_Escape);
        EXPECT_FALSE(list->view()->isVisible());
        QTest::keyClick(window.windowHandle(), Qt::Key_Down);
        test::waitUntil([&] { return list->view()->isVisible(); }); // the window is still there
    }
}

TEST(Dialogs, TheEnterThatChoosesFromAListReachesNeitherTheDialogThatOpensWithItNorTheWindowBehind)
{
    for (const bool isAskedBefore : {false, true}) {
        SCOPED_TRACE(isAskedBefore);
        Window window("FormProva");
        auto* list = new ChoiceBox("Combo1", {"Punts", "Premis"});
        auto* behind = new QLineEdit;
        window.body()->addWidget(list);
        window.body()->addWidget(behind);
        test::show(window);
        QLineEdit* count = nullptr;
        int enters = 0;
        const auto countEnters
            = [&](QLineEdit* box) { QObject::connect(box, &QLineEdit::returnPressed, &window, [&] { ++enters; }); };
        countEnters(behind);
        on(list, &QComboBox::activated, &window, [&] {
            behind->setFocus();
            if (isAskedBefore) {
                QTimer::singleShot(
                    50, [] { QTest::keyClick(test::opened("question").windowHandle(), Qt::Key_Return); });
                confirms(&window, text::working);
            }
            auto* dialog = new Window("FormFilla", &window);
            count = new QLineEdit;
            countEnters(count);
            dialog->body()->addWidget(count);
            Window::open(dialog);
        });
        list->showPopup();
        QTest::keyClick(list->view()->window()->windowHandle(), Qt::Key_Return);
        QTest::keyClick(test::opened("FormFilla").windowHandle(), Qt::Key_5);
        test::waitUntil([&] { return count->text() == "5"; });
        EXPECT_EQ(enters, 0);
    }
}

TEST(Dialogs, KeysTypedWhileWorkIsUnderWayNeitherReachItsWindowNorStopIt)
{
    Window window("FormProva");
    auto* box = new QLineEdit;
    window.body()->addWidget(box);
    test::show(window);
    box->setFocus();
    const auto typeOn = [](QWidget& into) {
        for (const Qt::Key key : {Qt::Key_7, Qt::Key_Space, Qt::Key_Return})
            QTest::keyClick(into.windowHandle(), key);
    };
    std::atomic<bool> ends = false;
    bool done = false;
    inBackground(
        &window, "Llicències",
        [&](Progress&) {
            while (!ends)
                QThread::msleep(1);
        },
        [&] { done = true; });
    typeOn(window);
    auto* progress = window.findChild<QProgressDialog*>();
    test::waitUntil([&] { return !progress->testAttribute(Qt::WA_DontShowOnScreen); });
    typeOn(window);
    typeOn(*progress);
    ends = true;
    test::waitUntil([&] { return done; });
    EXPECT_EQ(box->text(), "");
    QTest::keyClick(window.windowHandle(), Qt::Key_7);
    test::waitUntil([&] { return box->text() == "7"; });
}

TEST(Labels, ShowStoredTextAsItIs)
{
    Window window("FormProva");
    auto* club = new QLabel("<b>C.C. Vic</b>");
    window.body()->addWidget(club);
    test::show(window);
    EXPECT_EQ(club->textFormat(), Qt::PlainText);
}

}
