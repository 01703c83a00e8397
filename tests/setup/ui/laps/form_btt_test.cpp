#include "setup/ui/laps/form_btt.h"

#include "common/texts.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/ui/grids/tick_grid.h"
#include "setup/laps/group_setup.h"
#include "setup/laps/race_choices.h"
#include "setup/texts.h"
#include "setup/ui/race/form_dades_inicials.h"
#include "setup/ui/side_window_fixture.h"
#include "support/desk/clerk.h"
#include "support/killed.h"

#include <QComboBox>
#include <QPointer>
#include <QTabBar>

namespace setup {

using platform::Answer;
using racedata::LapSetup;
using test::click;
using test::type;

class FormBTTTest : public SideWindowTest {
protected:
    QWidget& openWith(const LapSetup& setup)
    {
        storeOwnSetup(*race_, setup, false);
        return openOver<FormBTT>("FormBTT");
    }

    static LapSetup threeGroups(const QString& third = "CADET")
    {
        LapSetup setup;
        setup.groups = {{5, 25, 0, {{"ELITE"}, {"SUB23"}}}, {4, 20, 0, {{"JUNIO"}}}, {3, 15, 0, {{third}}}};
        return setup;
    }

    static void chooseGroup(QWidget& form, int number)
    {
        test::control<QTabBar>(form, "TabStrip1").setCurrentIndex(number - 1);
    }

    static void move(QWidget& form, const QString& category, int from, int to)
    {
        for (const int group : {from, to}) {
            chooseGroup(form, group);
            click(form, "Command2");
            auto& list = test::control<platform::TickGrid>(test::opened("FormTriaCategories"), "ComboCategories");
            const auto isMeant = [&](const platform::TickGrid::Line& line) { return line.cells.front() == category; };
            list.setFocus();
            list.goTo(int(std::ranges::find_if(list.lines(), isMeant) - list.lines().begin()));
            test::press(Qt::Key_Space);
            test::press(Qt::Key_Return);
        }
    }

    LapSetup stored() const { return racedata::readLapSetup(racedata::ownLapSetup(*race_)).value(); }

    test::Clerk clerk_;
};

TEST(RaceChoices, EveryRaceBeginsWithAGroupThatMayRideInIt)
{
    for (int groups = 1; groups <= LapSetup::mostGroups; ++groups) {
        for (int races = 1; races <= std::min(groups, LapSetup::mostRaces); ++races) {
            LapSetup setup = emptyGroups(groups);
            activaOpcionsCursa(setup, races);
            SCOPED_TRACE(setup.codiCombinacio().toStdString());
            for (int group = 1; group <= groups; ++group)
                EXPECT_TRUE(raceChoiceOf(setup, group).offers(setup.group(group).race));
            for (int race = 1; race <= races; ++race)
                EXPECT_TRUE(setup.codiCombinacio().contains(QString::number(race)));
        }
    }
}

TEST(RaceChoices, TellWhichGroupsEachRaceMayHave)
{
    const struct {
        int groups;
        int races;
        const char* open;
    } cases[] = {{7, 2, "1ª (1-3), 2ª (2-7)"}, {4, 3, "1ª (1-3), 2ª (2-3), 3ª (3-4)"}, {2, 2, "1ª (1), 2ª (2)"}};
    for (const auto& each : cases) {
        LapSetup setup = emptyGroups(each.groups);
        setup.races = each.races;
        EXPECT_EQ(groupsOpenToRaces(setup), each.open);
    }
}

TEST(LapGroup, ACategoryThatStaysKeepsItsStart)
{
    racedata::LapGroup group{.interval = 0, .categories = {{"ELITE"}, {"SUB23", 1.5}}};
    giveCategories(group, common::CategorySet({"JUNIO", "SUB23"}));
    EXPECT_EQ(group.categories, (std::vector<racedata::GroupCategory>{{"JUNIO"}, {"SUB23", 1.5}}));
}

TEST_F(FormBTTTest, RacesAndStartsComeBackAsTheyWereChosen)
{
    QWidget& form = openWith(threeGroups());
    click(form, "Option2(1)");
    click(form, "Option1(2)");
    type(form, "Text1(1)", "0\n2");
    click(form, "Option1(2)");
    chooseGroup(form, 3);
    click(form, "Option5(0)");
    type(form, "Text23(1)", "2\n12,5\n");
    click(form, "Command1(0)");
    untilGone();
    EXPECT_EQ(stored().codiCombinacio(), "121000000");
    EXPECT_EQ(stored().group(1).categories[1].minutes, 2);
    EXPECT_EQ(stored().group(3).km, 12.5);

    QWidget& again = openOver<FormBTT>("FormBTT");
    click(again, "Option1(1)");
    chooseGroup(again, 2);
    type(again, "Text42(1)", "0:30");
    click(again, "Command1(0)");
    untilGone();
    EXPECT_EQ(stored().codiCombinacio(), "121000000");
    EXPECT_EQ(stored().group(1).categories[1].minutes, 0);
    EXPECT_EQ(stored().group(2).categories[0].minutes, 0.5);
}

TEST_F(FormBTTTest, StartsAndRacesThatAreChosenBackAreAsTheyWere)
{
    LapSetup byGroups = threeGroups();
    byGroups.start = racedata::StartType::byGroups;
    byGroups.races = 2;
    byGroups.groups[2].race = 2;
    for (size_t group = 1; group < 3; ++group)
        byGroups.groups[group].interval = byGroups.groups[group].categories[0].minutes = 2.0 * double(group);
    LapSetup byCategories = threeGroups();
    byCategories.start = racedata::StartType::byCategories;
    byCategories.groups[0].categories[1].minutes = 1.5;
    for (const LapSetup& setup : {byGroups, byCategories}) {
        QWidget& form = openWith(setup);
        for (const int start : {0, 3, int(setup.start)})
            click(form, platform::indexed("Option1", start));
        for (const int races : {3, setup.races})
            click(form, platform::indexed("Option2", races - 1));
        click(form, "Option1(0)");
        click(form, "Command2");
        click(test::opened("FormTriaCategories"), "BotoAceptar");
        click(form, platform::indexed("Option1", int(setup.start)));
        type(form, "Text2(1)", "7");
        click(form, "Command1(0)");
        untilGone();
        LapSetup expected = setup;
        expected.groups[0].voltes = 7;
        EXPECT_EQ(stored(), expected) << int(setup.start);
    }
}

TEST_F(FormBTTTest, ACategoryTakesItsStartAlongIntoAnotherGroup)
{
    LapSetup setup = threeGroups();
    setup.start = racedata::StartType::byCategories;
    setup.groups[0].categories[1].minutes = 1.5;
    QWidget& form = openWith(setup);
    move(form, "SUB23", 1, 3);
    click(form, "Command1(0)");
    untilGone();
    const LapSetup now = stored();
    EXPECT_FALSE(now.group(1).has("SUB23"));
    ASSERT_TRUE(now.group(3).has("SUB23"));
    for (const racedata::GroupCategory& category : now.group(3).categories)
        EXPECT_EQ(category.minutes, category.code == "SUB23" ? 1.5 : 0);
}

TEST_F(FormBTTTest, TheOnlyCategoryOfAGroupMayLeaveIt)
{
    LapSetup setup = threeGroups();
    setup.groups[0].categories.pop_back();
    setup.groups[1].categories = {{"SUB23"}};
    QWidget& form = openWith(setup);
    move(form, "SUB23", 2, 3);
    clerk_.answers(text::nobodyRidesInGroup, Answer::ok);
    click(form, "Command1(0)");
    untilGone();
    EXPECT_TRUE(stored().group(2).categories.empty());
    EXPECT_TRUE(stored().group(3).has("SUB23"));
}

TEST_F(FormBTTTest, WhatIsRefusedOrGivenUpIsNotStored)
{
    QWidget& form = openWith(threeGroups("ELITE"));
    const auto refusal = [&] {
        click(form, "Command1(0)");
        return static_cast<platform::Window&>(form).said();
    };
    clerk_.answers(text::compteCanviesNumeroTascorBorraraTot, Answer::cancel);
    test::choose(form, "Combo2", "5");
    EXPECT_EQ(test::control<QComboBox>(form, "Combo2").currentText(), "3");
    EXPECT_TRUE(refusal().contains("ELITE"));

    click(form, "Check1");
    type(form, "Text2(1)", "10000");
    chooseGroup(form, 2);
    EXPECT_TRUE(refusal().contains("9999"));
    type(form, "Text2(1)", "0");
    clerk_.answers(text::noEntresNumeroVoltesPorCada, Answer::cancel);
    refusal();
    type(form, "Text2(1)", "3");
    clerk_.answers(text::laterGroupRidesMore, Answer::cancel);
    refusal();

    clerk_.answers(text::leaveUnstored, Answer::no);
    test::press(Qt::Key_Escape);
    click(form, "leave"); // this one says that nothing is stored
    untilGone();
    EXPECT_EQ(stored(), threeGroups("ELITE"));
}

TEST_F(FormBTTTest, LapsThatAnotherComputerHasChangedAreNotPutBack)
{
    QWidget& form = openWith(threeGroups());
    common::Race elsewhere(installation(), race_->folder());
    LapSetup shortened = threeGroups();
    shortened.groups[0].voltes = 4;
    storeOwnSetup(elsewhere, shortened, true);
    type(form, "Text2(1)", "5\n31\n");
    const auto isRefused = [&](const char* button) {
        click(form, button);
        return static_cast<platform::Window&>(form).said() == text::settingsChangedElsewhere && stored() == shortened;
    };
    EXPECT_TRUE(isRefused("Command1(0)"));
    clerk_.enters(text::entraNomFitxerDesa, "copa");
    EXPECT_TRUE(isRefused("Command1(1)"));
    clerk_.answers(text::leaveUnstored, Answer::yes);
    test::press(Qt::Key_Escape);
    untilGone();

    openOver<FormBTT>("FormBTT");
    storeOwnSetup(elsewhere, threeGroups(), false);
    click(test::opened("FormBTT"), "Command1(0)"); // after a mere look
    untilGone();
    EXPECT_EQ(stored(), threeGroups());
    EXPECT_FALSE(race_->record().repeatsCategories());
}

TEST_F(FormBTTTest, OnAFullDiskTheLapsStayUntilThereIsRoomForAllThatIsStored)
{
    race_ = race(200, "Segona"); // whose list outgrows the race's record
    valorsCursaNova(*race_, test::unexpected);
    const QPointer<QWidget> form = &openWith(threeGroups());
    type(*form, "Text2(1)", "6\n");
    for (unsigned long room = 1000; form && room < 500'000; room += 3000) {
        EXPECT_EQ(stored(), threeGroups()) << room;
        const test::FullDisk full(room);
        click(*form, "Command1(0)");
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
    untilGone();
    EXPECT_EQ(stored().group(1).voltes, 6);
}

TEST_F(FormBTTTest, AGroupInWhichNobodyRidesIsStoredOnlyWhenThatIsMeant)
{
    LapSetup setup = threeGroups();
    setup.groups[1].categories.clear();
    QWidget& form = openWith(setup);
    clerk_.answers(text::nobodyRidesInGroup, Answer::cancel);
    click(form, "Command1(0)");
    EXPECT_EQ(test::control<QTabBar>(form, "TabStrip1").currentIndex(), 1);
    clerk_.answers(text::nobodyRidesInGroup, Answer::ok);
    click(form, "Command1(0)");
    untilGone();
}

TEST_F(FormBTTTest, OpensWithThePresetWhenARaceOnACircuitBecomesALapRace)
{
    platform::Window::open(new FormDadesInicials(race_, {}, &opener_));
    QWidget& data = test::opened("FormDadesInicials");
    click(data, "Option1(2)");
    test::choose(data, "ComboCategoria", "MOUNTAIN_BIKE");
    click(test::opened("FormBTT"), "Command1(0)");
    EXPECT_EQ(stored(), racedata::readLapSetup(racedata::standardLapSetup(installation().folders())));
}

TEST_F(FormBTTTest, TheTabOfTheNinthGroupCanBeSeen)
{
    const auto& tabs = test::control<QTabBar>(openWith(emptyGroups(9)), "TabStrip1");
    test::waitUntil([&] { return tabs.rect().contains(tabs.tabRect(8)); });
}

TEST_F(FormBTTTest, ANamedSetUpIsOfferedAfterwards)
{
    QWidget& form = openWith(threeGroups());
    type(form, "Text2(1)", "8");
    for (const char* name : {"..\\copa", "copa"}) {
        clerk_.enters(text::entraNomFitxerDesa, name);
        click(form, "Command1(1)");
    }
    untilGone();
    EXPECT_EQ(stored().group(1).voltes, 8) << "the console must time the laps that the record has";
    EXPECT_EQ(race_->record().grup(1).voltes, 8);

    QWidget& again = openWith(threeGroups());
    click(again, "Command3");
    test::command(again, "copa.TXT");
    again.findChild<QWidget*>("File1")->close();
    click(again, "Command1(0)");
    untilGone();
    EXPECT_EQ(stored().group(1).voltes, 8);
}

TEST_F(FormBTTTest, RidersGetTheirLapsOnlyWhenTheSetUpIsStored)
{
    race_ = race(1);
    LapSetup longer = threeGroups();
    longer.groups[0].voltes = 8;
    platform::writeLines(platform::joined(installation().folders().btt, "copa.TXT"), longer.lines());
    const auto laps = [&] { return race_->database().number("SELECT nVoltes FROM master"); };
    for (const auto& [leave, expected] : {std::pair("leave", 5), std::pair("Command1(0)", 8)}) {
        QWidget& form = openWith(threeGroups());
        click(form, "Command3");
        test::command(form, "copa.TXT");
        form.findChild<QWidget*>("File1")->close();
        EXPECT_EQ(laps(), 5) << "he looks at it";
        click(form, leave);
        untilGone();
        EXPECT_EQ(laps(), expected) << leave;
    }
}

TEST_F(FormBTTTest, StartsThatRidersHaveGotOneByOneAreNotLostWithoutAQuestion)
{
    race_ = race(2);
    LapSetup oneByOne = threeGroups();
    oneByOne.start = racedata::StartType::individual;
    const auto offsets
        = [&] { return race_->database().number("SELECT count(*) FROM master WHERE difTemps<>'0:00:00'"); };
    QWidget& form = openWith(oneByOne);
    race_->store(common::Change::riders,
        [](platform::Transaction& transaction) { transaction.run("UPDATE master SET difTemps='0:00:30'"); });
    click(form, "Option1(0)");
    clerk_.answers(text::ownStartsWillGo, Answer::cancel);
    click(form, "Command1(0)");
    EXPECT_EQ(offsets(), 2);
    clerk_.answers(text::ownStartsWillGo, Answer::ok);
    click(form, "Command1(0)");
    untilGone();
    EXPECT_EQ(offsets(), 0);
}

TEST_F(FormBTTTest, WhatWasOnlyTriedIsNotStored)
{
    QWidget& form = openWith(threeGroups());
    click(form, "Option12(1)");
    click(form, "Command2");
    test::click(test::opened("FormTriaCategories"), "BotoAceptar");
    type(form, "Text2(1)", "9");
    click(form, "leave");
    untilGone();
    EXPECT_EQ(stored(), threeGroups());
    EXPECT_EQ(disciplineOf(*race_), Discipline::crossCountry);
}

}
