#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/bibs/files_by_bib.h"
#include "racedata/texts.h"
#include "road/passes/pass_entry.h"
#include "road/texts.h"
#include "road/ui/finish_window.h"
#include "screens/texts.h"
#include "support/desk/clerk.h"
#include "support/series/season.h"

namespace road {

class FormEntradaClassTest : public FinishWindow {
protected:
    /// Intermediate sprints, of three places or more.
    void openWithPasses(const std::vector<common::PassList::Pass>& passes, int places = 3)
    {
        open(9, [&](common::RegistreCursa& record) {
            record.clasMetesVolants = "S";
            record.puntsMetesVolants
                = QString::number(places).rightJustified(3, u'0') + "050301" + QString("01").repeated(places - 3);
            record.metesVolants = common::PassList{passes}.text(common::PassList::Kind::plain);
        });
    }
    void openWithPass() { openWithPasses({{"Ombradell", ""}}); }
    QWidget& openPass()
    {
        test::click(*window_, "Toolbar1(21)");
        return test::opened("FormEntradaClass");
    }
    /// The one that another pass leads to.
    static QWidget* openedPass(const char* name)
    {
        QWidget* active = nullptr;
        test::waitUntil([&] {
            active = QApplication::activeWindow();
            return active && active->windowTitle().contains(name);
        });
        return active;
    }
    static QString messageOf(QWidget& pass) { return test::control<QLabel>(pass, "message").text(); }

    QString storedAtPass(const QString& file = "MV1 -  Ombradell.pas") const
    {
        const auto order = racedata::PassOrder::read(race_->file(file));
        QStringList bibs;
        for (const auto& place : order ? order->places : std::vector<racedata::PassOrder::Place>())
            bibs.append(place.dorsal);
        return bibs.join(',');
    }
};

TEST_F(FormEntradaClassTest, AClassificationWhosePassesAreNotSetUpSaysWhereTheyAre)
{
    open(2, [](common::RegistreCursa& record) { record.clasMuntanya = "S"; });
    test::click(*window_, "Toolbar1(20)");
    EXPECT_EQ(messageOf(*window_), text::noPassesSetUp);
}

TEST_F(FormEntradaClassTest, PassesAreEnteredOneAfterTheOther)
{
    openWithPasses({{"Ombradell", ""}, {"Puigdaura", ""}, {"Vallserena", ""}});
    QWidget* pass = &openPass();
    test::type(*pass, "Text1(1)", "4\n7\n4\n5\n\n");
    EXPECT_TRUE(pass->isVisible());
    EXPECT_EQ(messageOf(*pass), "3º: El dorsal 4 ja està entrat  " + text::noPlaceForBib.with(5));
    test::click(*pass, "Text1(3)");
    test::press(Qt::Key_Up);
    test::typeOn("7\n5\n");
    EXPECT_EQ(messageOf(*pass), "") << "nothing refused remains";
    test::type(*pass, "Text1(3)", "77\n");
    test::press(Qt::Key_Escape);
    EXPECT_EQ(pass->focusWidget()->objectName(), "Text1(3)");
    test::press(Qt::Key_Escape);
    EXPECT_EQ(messageOf(*pass), "");
    EXPECT_EQ(test::control<QLineEdit>(*pass, "Text1(3)").text(), "5") << "who stood there";
    test::type(*pass, "Text1(3)", "0\n");
    test::click(*pass, "Command1(1)");
    pass = openedPass("Puigdaura");
    ASSERT_TRUE(pass);
    test::typeOn("2"); // counts without its Enter too
    pass->close();
    const auto order = racedata::PassOrder::read(race_->file("MV1 -  Ombradell.pas"));
    ASSERT_TRUE(order);
    EXPECT_EQ(order->places, (std::vector<racedata::PassOrder::Place>{{"4", 5}, {"7", 3}, {"", 1}}));
    EXPECT_TRUE(racedata::PassOrder::read(race_->file("MV2 -  Puigdaura.pas")));
    EXPECT_FALSE(racedata::PassOrder::read(race_->file("MV3 -  Vallserena.pas")));

    sql("DELETE FROM master WHERE dorsal=7");
    PassEntry again(*race_, racedata::passesOf(race_->record(), racedata::Special::metesVolants).front());
    EXPECT_EQ(again.refusals().filter("2º: El dorsal 7 ").size(), 1) << "he drops out, but not in silence";
    again.comprobacions(1, "5");
    EXPECT_TRUE(again.refusals().isEmpty());
}

TEST_F(FormEntradaClassTest, EachPassIsTypedWhenTheFieldComesToItAndReplacesNone)
{
    openWithPasses({{"Ombradell", ""}, {"Puigdaura", ""}, {"Vallserena", ""}});
    const QStringList files = {"MV1 -  Ombradell.pas", "MV2 -  Puigdaura.pas", "MV3 -  Vallserena.pas"};
    const struct {
        const char* typed;
        QStringList stored;
    } cases[] = {
        {"5\n4\n9\n", {"5,4,9", "", ""}},
        {"7\n8\n2\n", {"5,4,9", "7,8,2", ""}},
        {"5\n", {"5,4,9", "7,8,2", "5,,"}},
        {"1\n3\n6\n", {"5,4,9", "7,8,2", "5,,"}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.typed);
        QPointer<QWidget> pass = &openPass();
        test::typeOn(c.typed);
        pass->close();
        test::waitUntil([&] { return !pass; });
        for (int file = 0; file < files.size(); ++file)
            EXPECT_EQ(storedAtPass(files[file]), c.stored[file]);
    }
    platform::removeFile(race_->file(files[1]));
    EXPECT_EQ(passToType(*race_, racedata::passesOf(race_->record(), racedata::Special::metesVolants)), 1)
        << "the one that was left out";
}

TEST_F(FormEntradaClassTest, AnOrderAtAPassIsTypedAnewFromTheTopAndARefusedBibReplacesNobody)
{
    openWithPass();
    const racedata::RacePass pass = racedata::passesOf(race_->record(), racedata::Special::metesVolants).front();
    const QString leftSecond = "2º: " + text::bibHasMovedUp.with(2, 1);
    const struct {
        const char* typed;
        const char* stored;
        QString message;
        int escapes = 0; ///< to the refused bib, and then away with it
    } cases[] = {
        {"2\n1\n3\n", "2,1,3", ""},
        {"3\n1\n2\n", "3,1,2", ""},
        {"4\n1\n2\n", "4,1,2", text::noPlaceForBib.with(3)},
        {"2\n", "2,,3", leftSecond},
        {"1\n1\n", "1,2,3", "2º: El dorsal 1 ja està entrat", 2},
        {"77\n", "1,2,3", "1º: El dorsal 77 no està inscrit.", 2},
        {"77", "1,2,3", text::refusedBibKeepsPassOpen + QString("\n1º: El dorsal 77 no està inscrit."), 1},
        {"2", "2,,3", text::placeOfPassIsEmpty.with(2) + u'\n' + leftSecond},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.typed);
        racedata::PassOrder{pass.title, {{"1", 5}, {"2", 3}, {"3", 1}}}.write(race_->file(pass.fileName()));
        QPointer<QWidget> window = &openPass();
        test::press(Qt::Key_Down);
        test::typeOn(c.typed);
        if (!QString(c.typed).endsWith(u'\n'))
            EXPECT_FALSE(window->close()) << "nobody has read the message";
        EXPECT_EQ(messageOf(*window), c.message);
        for (int escape = 0; escape < c.escapes; ++escape)
            test::press(Qt::Key_Escape);
        QStringList shown;
        for (const char* place : {"Text1(1)", "Text1(2)", "Text1(3)"})
            shown.append(test::control<QLineEdit>(*window, place).text());
        EXPECT_TRUE(window->close() || window->close()) << "an empty place is asked for once";
        EXPECT_EQ(storedAtPass(), c.stored);
        EXPECT_EQ(shown.join(u','), c.stored);
        test::waitUntil([&] { return !window; });
    }
}

TEST_F(FormEntradaClassTest, ARefusedBibKeepsItsPlaceAndThePassOpen)
{
    openWithPasses({{"Ombradell", ""}}, 4);
    QPointer<QWidget> pass = &openPass();
    const auto shown = [&] {
        QStringList bibs;
        for (const char* place : {"Text1(1)", "Text1(2)", "Text1(3)", "Text1(4)"})
            bibs.append(test::control<QLineEdit>(*pass, place).text());
        return bibs.join(u',');
    };
    test::typeOn("77\n1\n88\n4\n\n");
    EXPECT_EQ(shown(), "77,1,88,4");
    EXPECT_EQ(storedAtPass(), ",1,,4") << "nobody moves up, whatever happens to the computer now";
    EXPECT_FALSE(pass->close());
    test::press(Qt::Key_Escape);
    test::typeOn("2\n3\n");
    EXPECT_EQ(storedAtPass(), "2,1,3,4");
    EXPECT_EQ(messageOf(*pass), "");
    EXPECT_EQ(pass->focusWidget()->objectName(), "Command1(1)") << "where he had come to";
    EXPECT_TRUE(pass->close());
}

TEST_F(FormEntradaClassTest, WhatIsTypedAtAPassStandsInItsPlaceWhateverWasRefusedBefore)
{
    openWithPasses({{"Ombradell", ""}}, 5);
    const QString file = race_->file("MV1 -  Ombradell.pas");
    const auto notRegistered
        = [](int place, int dorsal) { return QString("%1º: El dorsal %2 no està inscrit.").arg(place).arg(dorsal); };
    const auto withoutPlace = [](const std::vector<int>& bibs) {
        QStringList told;
        for (const int dorsal : bibs)
            told.append(text::noPlaceForBib.with(dorsal));
        return text::passIsStored + u'\n' + told.join("  ");
    };
    const struct {
        const char* before; ///< three riders from an earlier visit
        const char* typed; ///< with ^ and v for the arrows, < for Esc, and x for closing the window
        const char* stored;
        QString message;
        std::optional<Answer> toTypingOver = {};
    } cases[] = {
        {"", "5\n4\n99\n<9<", "5,4,9,,", ""},
        {"", "5\n4\n99\n<\b\bx", "5,4,,,", ""},
        {"", "77\n1\n88\n<<2\nx", "2,1,,,", text::refusedBibKeepsPassOpen + u'\n' + notRegistered(3, 88)},
        {"", "4\n7\n4\n^^^5\n", "5,7,4,,", ""},
        {"", "4\n7\n4\n^^^5x", "5,7,4,,", ""},
        {"", "1\n2\n88\n4\n^^^6\n3\n9\n", "1,6,3,4,9", ""},
        {"", "77\n1\n4<2\n6\n", "2,1,4,6,", ""},
        {"", "5\n4\n9\n^^6\n7\n", "5,6,7,,", text::noPlaceForBib.with(9)},
        {"", "5\n4\n9\n^^^4\n5\n7\n", "4,5,9,7,", ""},
        {"", "5\n9\n^4\n9\n7\n", "5,4,9,7,", ""},
        {"", "5\n4\n9\n4\n^^^7\n6\n", "5,7,9,4,6", ""},
        {"", "5\n4\n9\n^^^7\n88\n9\n<6\n", "7,6,9,,", text::noPlaceForBib.with(4)},
        {"", "5\n4\n9\n^^1<", "5,4,9,,", ""},
        {"", "5\n4\n9\n^^^88\n5\n<7\n", "7,5,9,,", text::noPlaceForBib.with(4)},
        {"", "5\n4\n9\n^^^88\n5\n4\n9\n<7\n", "7,5,4,9,", ""},
        {"5,4,9", "v4\n5\n7\n", "4,5,7,,", text::noPlaceForBib.with(9)},
        {"", "5\n4\n9\n^^^9\n5\n4\n", "9,5,4,,", ""},
        {"", "5\n4\n9\n^^^1\n2\n3\n", "1,2,3,,", text::noPlaceForBib.with(4) + "  " + text::noPlaceForBib.with(9)},
        {"5,4,9", "v5\n77\n9\n<4\n3\n", "5,4,9,3,", ""},
        {"5,4,9", "v77\n77\n<<<<x", "5,4,9,,", ""},
        {"5,4,9", "v77\n88\n2\n1\n3\n", "5,4,9,,", withoutPlace({77, 88, 2, 1, 3}), Answer::cancel},
        {"5,4,9", "v77\n88\n2\n1\n3\n", ",,2,1,3",
            notRegistered(1, 77) + "  " + notRegistered(2, 88) + "  " + text::noPlaceForBib.with(9), Answer::ok},
        {"5,4,9", "v77\n8\n2\n", "5,4,9,,", withoutPlace({77, 8, 2}), Answer::cancel},
        {"5,4,9", "v1\n^88\n99\n", "1,,9,,", notRegistered(1, 88) + "  " + notRegistered(2, 99), Answer::ok},
    };
    const std::map<char16_t, Qt::Key> keys
        = {{u'^', Qt::Key_Up}, {u'v', Qt::Key_Down}, {u'<', Qt::Key_Escape}, {u'\b', Qt::Key_Backspace}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.typed);
        racedata::PassOrder before{"", std::vector<racedata::PassOrder::Place>(5)};
        const QStringList bibs = QString(c.before).split(u',');
        for (int place = 0; place < bibs.size(); ++place)
            before.places[size_t(place)].dorsal = bibs[place];
        before.write(file);
        test::Clerk clerk;
        if (c.toTypingOver)
            clerk.answers(text::passIsTypedOver, *c.toTypingOver);
        QPointer<QWidget> pass = &openPass();
        for (const QChar key : QString(c.typed))
            if (const auto special = keys.find(key.unicode()); special != keys.end())
                test::press(special->second);
            else if (key == u'x')
                pass->close();
            else
                test::typeOn(key);
        if (pass && pass->isVisible())
            EXPECT_EQ(messageOf(*pass), c.message);
        EXPECT_EQ(storedAtPass(), c.stored);
        for (int escape = 0; pass && pass->isVisible() && escape < 20; ++escape)
            test::press(Qt::Key_Escape);
        test::waitUntil([&] { return !pass; });
        EXPECT_EQ(storedAtPass(), c.stored) << "Esc wipes only what was refused";
    }
}

TEST_F(FormEntradaClassTest, AnEmptyPlaceInFrontOfOthersIsAskedForOnce)
{
    openWithPass();
    QPointer<QWidget> pass = &openPass();
    test::typeOn("\n4\n5\n6\n");
    EXPECT_EQ(messageOf(*pass), text::noPlaceForBib.with(6));
    test::press(Qt::Key_Up);
    test::typeOn("6\n");
    EXPECT_EQ(messageOf(*pass), "") << "he has a place now";
    EXPECT_FALSE(pass->close());
    EXPECT_TRUE(pass->close());
    EXPECT_EQ(storedAtPass(), ",4,6");
}

TEST_F(FormEntradaClassTest, AnOpenPassHasEachBibOnTheDiskAndFollowsTheRiders)
{
    openWithPass();
    QWidget& pass = openPass();
    const auto box = [&](int place) { return test::control<QLineEdit>(pass, QString("Text1(%1)").arg(place)).text(); };
    test::type(pass, "Text1(1)", "4");
    test::press(Qt::Key_Tab);
    test::typeOn("7\n");
    EXPECT_EQ(storedAtPass(), "4,7,") << "with the first, which was left without Enter";
    test::press(Qt::Key_Up);
    test::press(Qt::Key_Delete);
    test::press(Qt::Key_Up);
    test::typeOn("7\n");
    EXPECT_EQ(storedAtPass(), "7,,") << "a bib that was wiped out is free for another place";

    common::Race elsewhere(installation(), race_->folder());
    elsewhere.store(common::Change::riders, [](platform::Transaction& transaction) {
        racedata::FilesByBib files(transaction);
        transaction.run("UPDATE master SET dorsal=dorsal+20 WHERE dorsal IN (5,7)");
        files.follow();
    });
    test::typeOn("2");
    race_->lookForForeignChanges();
    EXPECT_EQ(box(1), "27");
    test::typeOn("5\n");
    EXPECT_EQ(storedAtPass(), "27,25,") << "the bib that was being typed, of a rider who has just got it";
}

TEST_F(FormEntradaClassTest, WhoGoesBackToAPassCorrectsItButIsAskedBeforeAnotherOrderReplacesIt)
{
    openWithPasses({{"Ombradell", ""}, {"Puigdaura", ""}});
    openPass();
    test::typeOn("5\n4\n9\n\n");
    openedPass("Puigdaura");
    test::press(Qt::Key_PageUp);
    QWidget* pass = openedPass("Ombradell");
    test::press(Qt::Key_Down);
    test::typeOn("7\n");
    EXPECT_EQ(storedAtPass(), "7,4,9");
    test::Clerk clerk;
    clerk.answers(text::passIsTypedOver, Answer::cancel);
    test::typeOn("8\n2\n4\n");
    EXPECT_EQ(storedAtPass(), "5,4,9");
    for (const int refused : {7, 8, 2})
        EXPECT_TRUE(messageOf(*pass).contains(text::noPlaceForBib.with(refused)));
    EXPECT_TRUE(messageOf(*pass).endsWith("El dorsal 4 ja està entrat")) << "he has his place again";
    test::press(Qt::Key_Down);
    clerk.answers(text::passIsTypedOver, Answer::ok);
    test::typeOn("7\n8\n2\n");
    EXPECT_EQ(storedAtPass(), "7,8,2");
    test::typeOn("1");
    EXPECT_FALSE(pass->close()) << "a bib that has no place is told before it is lost";
}

TEST_F(FormEntradaClassTest, APassIsToldToServeTwoRacesOnceItHoldsRidersOfBoth)
{
    openWithPass();
    race_->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    const auto dorsal = [&](const char* category) {
        const QString lowest = QString("SELECT min(dorsal) FROM master WHERE categoria='%1'").arg(category);
        return QString::number(race_->database().number(lowest));
    };
    QWidget& pass = openPass();
    const auto isTold = [&] { return messageOf(pass).contains(text::passOfAllRaces); };
    test::typeOn(dorsal("ELITE") + u'\n');
    EXPECT_FALSE(isTold());
    test::typeOn(dorsal("SUB23") + u'\n');
    EXPECT_TRUE(isTold());
}

TEST_F(FormEntradaClassTest, RidersOfSeveralRacesAreNamedWhicheverRaceIsBeingEntered)
{
    openWithPass();
    race_->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    openWindow();
    const struct {
        const char* chosen;
        const char* typed;
        QString told;
    } cases[] = {
        {"Command5(1)", "2\n5\n", ""},
        {"Command5(1)", "2\n1\n", QString("Cursa 1: 1  Cursa 2: 2\n") + text::passOfAllRaces},
        {"Command5(0)", "2\n1\n", QString("Cursa 1: 1  Cursa 2: 2\n") + text::passOfAllRaces},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.typed);
        platform::removeFile(race_->file("MV1 -  Ombradell.pas"));
        test::click(*window_, c.chosen);
        QPointer<QWidget> pass = &openPass();
        test::typeOn(c.typed);
        EXPECT_EQ(messageOf(*pass), c.told);
        pass->close();
        test::waitUntil([&] { return !pass; });
        EXPECT_EQ(storedAtPass().remove(u','), QString(c.typed).remove(u'\n'));
    }

    racedata::PassOrder{"", {{"1", 5}, {"", 3}}}.write(race_->file("MV1 -  Ombradell.pas"));
    test::click(*window_, "Command5(2)");
    QPointer<QWidget> pass = &openPass();
    EXPECT_EQ(messageOf(*pass), text::passOfOtherRace.with("Cursa 1", "Cursa 2"));
    pass->close();
    test::waitUntil([&] { return !pass; });
    race_->changeRecord([](common::RegistreCursa& record) {
        record.metesVolants
            = common::PassList{{{"Ombradell", ""}, {"Puigdaura", ""}}}.text(common::PassList::Kind::plain);
    });
    racedata::PassOrder{"", {{"2", 5}, {"", 3}}}.write(race_->file("MV2 -  Puigdaura.pas"));
    EXPECT_EQ(messageOf(openPass()), "") << "the other race has one of its own";
}

TEST_F(FormEntradaClassTest, WhereTwoRacesWearTheSameBibsSomebodyTellsWhosePassItIs)
{
    openWithPass();
    race_->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    sql("UPDATE master SET dorsal=1 WHERE dorsal=2"); // SUB23
    const auto nameOf = [&](const char* category) {
        return race_->database()
            .read("SELECT cognom1 || ',' || nom FROM master WHERE dorsal=1 AND categoria=?", {category},
                [](const platform::Row& row) { return row.text(0); })
            .at(0);
    };
    const auto isNamed = [](QWidget& pass, const QString& name) {
        return std::ranges::any_of(
            pass.findChildren<QLabel*>(), [&](const QLabel* label) { return label->text() == name; });
    };
    openWindow();
    test::click(*window_, "Command5(1)");
    QPointer<QWidget> pass = &openPass();
    test::typeOn("1\n");
    EXPECT_EQ(messageOf(*pass), text::racesShareBibs) << "the finish needs a race chosen, whatever pass comes next";
    test::click(*pass, "raceOfPass(2)");
    EXPECT_TRUE(isNamed(*pass, nameOf("SUB23")));
    test::typeOn("4\n");
    EXPECT_EQ(messageOf(*pass), text::bibRidesInOtherRace.with(4, 1));
    pass->close();
    test::waitUntil([&] { return !pass; });
    EXPECT_EQ(racedata::PassOrder::read(race_->file("MV1 -  Ombradell.pas"))->race, 2);

    test::click(*window_, "Command5(1)");
    pass = &openPass();
    EXPECT_TRUE(isNamed(*pass, nameOf("SUB23"))) << "whichever race is being entered";
    test::click(*pass, "raceOfPass(1)");
    EXPECT_TRUE(isNamed(*pass, nameOf("ELITE")));
}

TEST_F(FormEntradaClassTest, WhoDidNotStartIsNamedAtAPass)
{
    openWithPass();
    sql("UPDATE master SET retirat='R',IRM='DNS' WHERE dorsal=5");
    QWidget& pass = openPass();
    test::typeOn("5\n4\n");
    EXPECT_EQ(messageOf(pass), text::bibDidNotStart.with(5));
    EXPECT_EQ(storedAtPass(), "5,4,");
}

TEST_F(FormEntradaClassTest, MessagesHideNoPlaceOfAPassAndOfManyNotTheOneInWork)
{
    const auto isWhole = [](const QWidget& box) { return box.visibleRegion().boundingRect() == box.rect(); };
    for (const int places : {3, 20}) {
        SCOPED_TRACE(places);
        openWithPasses({{"Ombradell", ""}}, places);
        QPointer<QWidget> pass = &openPass();
        test::typeOn("77\n1\n2\n");
        pass->resize(pass->minimumSizeHint());
        const auto isSeen = [&] {
            bool all = isWhole(*pass->focusWidget());
            for (int place = 1; place <= 3 && places == 3; ++place)
                all = all && isWhole(*test::find(*pass, QString("Text1(%1)").arg(place)));
            return all;
        };
        test::waitUntil(isSeen);
        test::press(Qt::Key_Up);
        test::press(Qt::Key_Up);
        test::waitUntil(isSeen);
        pass->close();
        window_->close();
    }
}

TEST_F(FormEntradaClassTest, TheScreenCountsTheBonusOfAPassLikeAFinish)
{
    const test::Season tour = [&] {
        test::Season made(installation(), test::Season::Kind::stages);
        made.set([](common::RegistreChallenge& series) { series.bonifMetesVolants = "03"; });
        made.addRace({test::timed(1, 1, "03:00:00"), test::timed(2, 2, "03:00:10")});
        made.addRace({test::timed(1, 1, "02:00:00"), test::timed(2, 2, "02:00:00")}, {}, [](auto& record) {
            record.clasMetesVolants = record.fitxersMetesVolants = "S";
            record.puntsMetesVolants = "00103";
            record.metesVolants = common::PassList{{{"Ombradell", ""}}}.text(common::PassList::Kind::plain);
        });
        return made;
    }();
    race_ = tour.race(2);
    openWindow();
    const auto general = [&] {
        const platform::Database screens(platform::joined(installation().folders().transferencia, files::raceDatabase));
        const auto times = screens.read("SELECT tempsGen FROM Master_Challenge ORDER BY dorsal", {},
            [](const platform::Row& row) { return row.text(0); });
        return QStringList(times.begin(), times.end()).join(u' ');
    };
    test::Clerk clerk;
    clerk.answers(text::activarPantalla, Answer::second);
    menu("Command4");
    test::waitUntil([&] { return general() == "05:00:00 05:00:10"; });

    QWidget& pass = openPass();
    test::type(pass, "Text1(1)", "2\n");
    pass.close();
    test::waitUntil([&] { return general() == "05:00:00 05:00:07"; });
    EXPECT_EQ(general(), "05:00:00 05:00:07");
    EXPECT_EQ(ridersOf(*race_)[1].bonifTemps, "00:00:03");
}

TEST_F(FormEntradaClassTest, AScreenElsewhereGetsWhatIsPutRightOnceTheWindowHasBeenClosed)
{
    open(9);
    keys("4\n030010\n7\n030020\n");
    const auto winner = [&] {
        const platform::Database screens(platform::joined(installation().folders().transferencia, files::raceDatabase));
        return screens.number("SELECT dorsal FROM masterCRI WHERE clasificacio=1");
    };
    {
        test::Clerk clerk;
        clerk.answers(text::activarPantalla, Answer::second);
        menu("Command4");
    }
    test::waitUntil([&] { return winner() == 4; });
    window_->close();

    openWindow();
    test::click(*window_, "Toolbar1(10)");
    test::Clerk clerk;
    clerk.answers(text::jaHaArribat, Answer::ok);
    keys("4\n");
    test::waitUntil([&] { return winner() == 7; });
    EXPECT_EQ(winner(), 7);
}

}
