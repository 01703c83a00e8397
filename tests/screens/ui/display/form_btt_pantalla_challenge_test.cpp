#include "screens/ui/display/form_btt_pantalla_challenge.h"

#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "screens/hand_off.h"
#include "screens/texts.h"
#include "screens/ui/display/arrival_panel.h"
#include "screens/ui/frame/screen_label.h"
#include "screens/ui/frame/screen_list.h"
#include "support/desk/clerk.h"
#include "support/desk/hands.h"
#include "support/office.h"
#include "support/series/season.h"
#include "support/set_clock.h"

#include <QAction>
#include <QLayout>

namespace screens {

namespace {

using namespace std::chrono_literals;
using platform::joined;
using racedata::Rider;

Rider finished(int bib, int place, const QString& time, const QString& category = "ELITE")
{
    Rider rider = test::timed(bib, place, time);
    rider.categoria = category;
    rider.cognom1 = "Corredor";
    rider.nom = QString::number(bib);
    return rider;
}

class DisplayScreen : public test::Office {
protected:
    void SetUp() override
    {
        Office::SetUp();
        tour.emplace(installation(), test::Season::Kind::stages);
        for (const char* const winner : {"03:00:00", "02:00:00"}) {
            const QString folder = tour->addRace({finished(1, 1, winner), finished(2, 2, "03:10:00", "SUB23"),
                finished(3, 3, "03:20:00"), finished(4, 4, "03:30:00", "SUB23")});
            setup::writeSelection(joined(folder, files::categorySelection),
                {{"Elits", common::CategorySet({"ELITE"})}, {"Sub-23", common::CategorySet({"SUB23"})}});
        }
    }
    void TearDown() override { delete screen; }

    QString folder() const { return installation().folders().transferencia; }

    /// As the finish entry does it, with all races of an event in view.
    void handOver(const common::Race& race, Extent extent = Extent::results)
    {
        HandOff::of(race, asOnPaper(race), 0).write(extent);
    }
    void openWith(const common::Race& race)
    {
        handOver(race, Extent::opening);
        screen = new FormBTTPantallaChallenge(installation(), folder(), {}, nullptr, clock);
        screen->resize(1366, 768);
        screen->show();
        screen->finishLook();
        QCoreApplication::processEvents();
    }
    /// With the look that the screen takes by itself.
    void pass(std::chrono::milliseconds time)
    {
        clock.pass(time);
        screen->tick();
        screen->finishLook();
    }
    void choose(const QString& entry) { test::command(*screen, entry); }
    QStringList shown(const QString& list) const { return test::control<ScreenList>(*screen, list).shown(); }

    std::optional<test::Season> tour;
    test::SetClock clock;
    QPointer<FormBTTPantallaChallenge> screen;
};

TEST_F(DisplayScreen, ShowsANewResultWithinASecondAndTakesTheFlagBack)
{
    const auto race = tour->race(2);
    openWith(*race);
    EXPECT_EQ(shown("DataGrid1").front(), "1 1 Corredor, 1 ELITE 02:00:00");
    EXPECT_EQ(shown("DataGrid3").front(), "1 1 Corredor, 1 ELITE 05:00:00");

    race->store(common::Change::places, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET temps='01:59:00',tempsTotal='01:59:00',arribada=1 WHERE dorsal=3");
        transaction.run("UPDATE master SET arribada=3 WHERE dorsal=1");
    });
    handOver(*race);
    pass(1s);
    EXPECT_EQ(shown("DataGrid1").front(), "1 3 Corredor, 3 ELITE 01:59:00");
    EXPECT_EQ(ScreenState::read(folder()), (ScreenState{false, 0, false}));
}

TEST_F(DisplayScreen, SaysWhereItIsTurnedOnUntilThereIsARace)
{
    const auto headline = [this] { return test::control<ScreenLabel>(*screen, "headline").text(); };
    screen = new FormBTTPantallaChallenge(installation(), folder(), {}, nullptr, clock);
    screen->show();
    screen->finishLook();
    EXPECT_EQ(headline(), text::raceIsAwaited.with(text::activarPantalla));
    const auto race = tour->race(1);
    handOver(*race, Extent::opening);
    pass(1s);
    EXPECT_EQ(headline(), race->record().titolCursa.trimmed());
}

TEST_F(DisplayScreen, IsSetUpAnewThoughAnotherScreenHasTakenTheFlagBack)
{
    const auto race = tour->race(2);
    openWith(*race);
    choose("Command6(2)");
    ScreenSettings{0, 0, 1, 0}.write(folder(), 0);
    handOver(*race, Extent::opening);
    ScreenState{}.write(folder());
    pass(1s);
    EXPECT_FALSE(screen->findChild<QAction*>("Command6(2)")->isChecked());
    EXPECT_TRUE(screen->findChild<QAction*>("Command6(4)")->isChecked());
}

TEST_F(DisplayScreen, PublishesTheGeneralOnTheWebWhileItsOpenerDoesSo)
{
    const QString page = joined(installation().folders().impresio, "GeneralWEB.htm");
    openWith(*tour->race(2));
    bool isPublished = false;
    screen->publishGeneralWhile([&isPublished] { return isPublished; });
    for (const bool publishes : {false, true}) {
        isPublished = publishes;
        test::click(*screen, "Command5");
        screen->finishLook(); // which begins the page
        screen->finishLook();
        EXPECT_EQ(platform::exists(page), publishes);
    }
    const QString lines = platform::linesIn(page).join(u'\n');
    EXPECT_TRUE(lines.contains("05:00:00"));
    EXPECT_FALSE(lines.contains("FINAL CURSA"));
}

TEST_F(DisplayScreen, KeepsTheLastGoodPictureAndGoesOnByItself)
{
    const auto race = tour->race(1);
    openWith(*race);
    const QStringList before = shown("DataGrid1");

    platform::writeBytes(joined(folder(), files::raceRecord), "half of it");
    pass(1s);
    EXPECT_EQ(shown("DataGrid1"), before);
    platform::move(folder(), folder() + " 2");
    pass(1s);
    EXPECT_EQ(shown("DataGrid1"), before);
    platform::move(folder() + " 2", folder());
    race->store(common::Change::places,
        [](platform::Transaction& transaction) { transaction.run("UPDATE master SET nom='Nou' WHERE dorsal=1"); });
    handOver(*race, Extent::opening);
    pass(1s);
    EXPECT_EQ(shown("DataGrid1").front(), "1 1 Corredor, Nou ELITE 03:00:00");
    EXPECT_EQ(screen->said(), "");
}

TEST_F(DisplayScreen, TurnsTheCategoriesPageByPageAlsoOverMidnight)
{
    openWith(*tour->race(1));
    clock.setHour(QTime(23, 59, 55));
    const auto group = [this] { return test::control<ScreenList>(*screen, "DataGrid2").heading(); };
    EXPECT_EQ(group(), "Elits");
    pass(12s);
    EXPECT_EQ(group(), "Sub-23");
    EXPECT_EQ(shown("DataGrid2").front(), "1 2 Corredor, 2 SUB23 03:10:00");
    pass(12s);
    EXPECT_EQ(group(), "Elits");
    test::click(*screen, "Command3");
    pass(60s);
    EXPECT_EQ(group(), "Elits") << "paused";
}

TEST_F(DisplayScreen, BeginsAgainBehindTheLastPageOfTheOnlyCategory)
{
    std::vector<Rider> riders;
    for (int bib = 1; bib <= 60; ++bib)
        riders.push_back(finished(bib, bib, "01:00:00"));
    const QString folder = test::Season(installation(), test::Season::Kind::stages, "002 Volta").addRace(riders);
    setup::writeSelection(joined(folder, files::categorySelection), {{"Elits", common::CategorySet({"ELITE"})}});
    openWith(common::Race(installation(), folder));
    const auto& list = test::control<ScreenList>(*screen, "DataGrid2");
    ASSERT_GT(list.pages(), 1);
    for (int page = 1; page < list.pages(); ++page)
        pass(12s);
    EXPECT_EQ(list.page(), list.pages() - 1);
    pass(12s);
    EXPECT_EQ(list.page(), 0);
}

TEST_F(DisplayScreen, ShowsTheRacesOfAnEventOneAfterTheOtherEachWithItsGeneral)
{
    const auto race = tour->race(2);
    race->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    const auto setSecondRace = [&](const QString& result) {
        race->store(common::Change::places, [&](platform::Transaction& transaction) {
            transaction.run("UPDATE master SET " + result + " WHERE categoria='SUB23'");
        });
    };
    const auto headings = [this] {
        return test::control<ScreenList>(*screen, "DataGrid1").heading() + ", "
            + test::control<ScreenList>(*screen, "DataGrid3").heading();
    };
    const QString general = text::classificacioGeneral2171 + " · ";
    setSecondRace("retirat='A',arribada=0");
    openWith(*race);
    EXPECT_EQ(headings(), "Cursa 1, " + general + "Cursa 1");
    pass(12s);
    EXPECT_EQ(headings(), "Cursa 1, " + general + "Cursa 1") << "nobody of the other one has arrived";
    setSecondRace("retirat='',arribada=dorsal");
    handOver(*race);
    pass(1s);
    pass(12s);
    EXPECT_EQ(headings(), "Cursa 2, " + general + "Cursa 2");
    EXPECT_EQ(shown("DataGrid1").front(), "1 2 Corredor, 2 SUB23 03:10:00");
    EXPECT_EQ(shown("DataGrid3").front(), "1 2 Corredor, 2 SUB23 06:20:00");
    test::type(*screen, "Text1", "3\n");
    EXPECT_EQ(headings(), "Cursa 1, " + general + "Cursa 1");
}

TEST_F(DisplayScreen, StaysWithItsGroupWhenAnotherOneGetsItsFirstRider)
{
    const auto race = tour->race(1);
    const auto set = [&](const QString& status, const QString& arrival) {
        race->store(common::Change::places, [&](platform::Transaction& transaction) {
            transaction.run(
                "UPDATE master SET retirat='" + status + "',arribada=" + arrival + " WHERE categoria='ELITE'");
        });
    };
    set("A", "0");
    openWith(*race);
    const auto group = [this] { return test::control<ScreenList>(*screen, "DataGrid2").heading(); };
    EXPECT_EQ(group(), "Sub-23");
    set("", "dorsal");
    handOver(*race);
    pass(1s);
    EXPECT_EQ(group(), "Sub-23");
    pass(12s);
    EXPECT_EQ(group(), "Elits");
}

TEST_F(DisplayScreen, PagesNewResultsAndOtherLooksLeaveNothingBehind)
{
    openWith(*tour->race(2));
    const auto hours = [this](int count) {
        for (int hour = 0; hour < count; ++hour) {
            ScreenState{true, 0, false}.write(folder());
            pass(1h);
            choose(hour % 2 ? "Command6(0)" : "Command6(2)");
            QCoreApplication::processEvents();
        }
        return screen->findChildren<QWidget*>().size() + screen->findChildren<QLayout*>().size();
    };
    const auto before = hours(4);
    EXPECT_EQ(hours(24), before);
}

TEST_F(DisplayScreen, FindsARiderInEveryListThatHasHim)
{
    openWith(*tour->race(1));
    test::type(*screen, "Text1", "4\n");
    const auto marked = [this](const QString& name) {
        int bib = 0;
        for (const ScreenRow& row : test::control<ScreenList>(*screen, name).table().rows)
            if (row.mark == ScreenRow::Mark::found)
                bib = row.cells[1].toInt();
        return bib;
    };
    EXPECT_EQ(test::control<ScreenList>(*screen, "DataGrid2").heading(), "Sub-23");
    EXPECT_EQ(marked("DataGrid1"), 4);
    EXPECT_EQ(marked("DataGrid2"), 4);
    test::type(*screen, "Text1", "99\n");
    EXPECT_EQ(marked("DataGrid1"), 0);
}

TEST_F(DisplayScreen, KeepsTheKeysUntilASearchHasFoundSomebody)
{
    openWith(*tour->race(1));
    const auto takesKeys = [this] { return !(screen->windowHandle()->flags() & Qt::WindowDoesNotAcceptFocus); };
    ASSERT_TRUE(QTest::qWaitForWindowActive(screen));
    test::click(*screen, "Text1");
    test::typeOn("99\n");
    EXPECT_TRUE(takesKeys()) << "the next bib would be a finish";
    EXPECT_NE(screen->said(), "");
    pass(12s);
    EXPECT_EQ(screen->said(), "") << "the public reads on";
    EXPECT_TRUE(takesKeys());
    test::typeOn("4\n");
    EXPECT_FALSE(takesKeys());
}

TEST_F(DisplayScreen, BeginsAnewWithAnotherRace)
{
    openWith(*tour->race(1));
    test::type(*screen, "Text1", "4\n");
    ASSERT_EQ(test::control<ScreenList>(*screen, "DataGrid2").heading(), "Sub-23");
    tour->addRace({finished(1, 1, "01:00:00"), finished(4, 2, "01:10:00", "SUB23")});
    const auto next = tour->race(3);
    setup::writeSelection(next->file(files::categorySelection),
        {{"Elits", common::CategorySet({"ELITE"})}, {"Sub-23", common::CategorySet({"SUB23"})}});
    handOver(*next, Extent::opening);
    pass(1s);
    EXPECT_EQ(shown("DataGrid1").front(), "1 1 Corredor, 1 ELITE 01:00:00");
    for (const ScreenRow& row : test::control<ScreenList>(*screen, "DataGrid1").table().rows)
        EXPECT_NE(row.mark, ScreenRow::Mark::found);
}

TEST_F(DisplayScreen, StoresTheOperatorsLookAndLeavesARacesOwnFolderAlone)
{
    openWith(*tour->race(2));
    choose("Command6(2)");
    choose("Command6(4)");
    EXPECT_EQ(ScreenSettings::read(folder(), 0), (ScreenSettings{2, 0, 1, 0}));

    const auto first = tour->race(1);
    test::Clerk clerk;
    clerk.chooses(text::seleccionaQuinaCursaVolsConectarTe, platform::realPath(first->folder()));
    platform::writeLines(first->file("actual.dat"), {" 1 ", " 0 ", " 1 "}); // a lap race keeps its lap in line 3
    choose("Command15(1)");
    pass(1s);
    EXPECT_EQ(shown("DataGrid1").front(), "1 1 Corredor, 1 ELITE 03:00:00");
    choose("Command6(3)");
    EXPECT_EQ(platform::readLines(first->file("actual.dat")), QStringList({" 1 ", " 0 ", " 1 "}));
    EXPECT_FALSE(platform::exists(first->file("configuracio Normal.dat")));
}

}

}
