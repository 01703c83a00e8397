#include "setup/ui/race/formescuelas.h"

#include "common/texts.h"
#include "platform/ui/boxes/choice_box.h"
#include "setup/texts.h"
#include "setup/ui/side_window_fixture.h"

#include <QLabel>

namespace setup {

using common::RaceType;

class FormescuelasTest : public SideWindowTest {
protected:
    QWidget& open() { return openOver<Formescuelas>("formescuelas"); }
};

TEST_F(FormescuelasTest, RacesAreStoredAndFoundAgainAndFewerLeaveNothingBehind)
{
    QWidget& window = open();
    test::control<platform::ChoiceBox>(window, "Combo1").setText("3");
    test::type(window, "Text1(2)", "3\n2,5\n");
    EXPECT_EQ(test::control<QLabel>(window, "Label5(2)").text(), "7,5 Kms");
    test::click(window, "Option1(8)");
    const auto pick = [&](const char* race, std::initializer_list<int> steps) {
        test::click(window, race);
        QWidget& picker = test::opened("FormTriaCategories");
        for (const int step : steps) {
            for (int down = 0; down < step; ++down)
                test::press(Qt::Key_Down);
            test::press(Qt::Key_Space);
        }
        test::click(picker, "BotoAceptar");
    };
    const auto said = [&] { return dynamic_cast<platform::Window&>(window).said(); };
    pick("Command2(3)", {1});
    pick("Command2(1)", {0});
    test::click(window, "Command1");
    EXPECT_EQ(said(), text::schoolRaceWithoutCategories.with(2));
    pick("Command2(2)", {1});
    test::click(window, "Command1");
    EXPECT_EQ(said(), text::categoryInTwoRaces.with("SUB23"));
    pick("Command2(2)", {1, 1}); // another one in its place
    test::click(window, "Command1");
    untilGone();

    const SchoolsEvent stored = SchoolsEvent::read(*race_);
    ASSERT_EQ(stored.curses.size(), 3u);
    EXPECT_EQ(stored.curses[1],
        (SchoolRace{RaceType::contrarrellotgeIndividual, common::CategorySet({"SUB21"}), 3, 2.5, 7.5}));
    EXPECT_EQ(race_->record().grup(3).categories, "'SUB23')");
    EXPECT_EQ(race_->record().numGrups, 3);

    test::click(open(), "Command1");
    untilGone();
    EXPECT_EQ(SchoolsEvent::read(*race_), stored);

    test::control<platform::ChoiceBox>(open(), "Combo1").setText("1");
    test::click(test::opened("formescuelas"), "Command1");
    untilGone();
    EXPECT_EQ(race_->record().grup(2), common::Grup());
}

TEST_F(FormescuelasTest, ADistanceThatWasStoredStaysWhenItsCourseIsNotTouched)
{
    race_->changeRecord([](common::RegistreCursa& record) {
        record.grup(1).voltes = 3;
        record.grup(1).kmVolta = 1;
        record.grup(1).km = 3.4;
        record.grup(1).titol = "Contrarreloj por Grupos";
    });
    test::click(open(), "Command1");
    untilGone();
    EXPECT_FLOAT_EQ(float(race_->record().grup(1).km), 3.4f);
    EXPECT_EQ(race_->record().grup(1).titol, "Contrarreloj Individual");
}

TEST_F(FormescuelasTest, RacesThatAnotherComputerHasChangedAreNotPutBack)
{
    QWidget& window = open();
    common::Race elsewhere(installation(), race_->folder());
    SchoolsEvent event;
    event.curses = {{RaceType::linea, common::CategorySet({"ELITE"}), 2, 1, 2}};
    event.store(elsewhere);
    test::type(window, "Text1(1)", "3\n1\n");
    test::click(window, "Command1");
    EXPECT_EQ(dynamic_cast<platform::Window&>(window).said(), text::settingsChangedElsewhere);
    EXPECT_EQ(SchoolsEvent::read(*race_), event);
}

TEST_F(FormescuelasTest, LapsBeyondReasonAreRefusedAtTheirBox)
{
    QWidget& window = open();
    test::type(window, "Text1(1)", "12000");
    test::click(window, "Command1");
    EXPECT_TRUE(test::find(window, "Text1(1)")->hasFocus());
    EXPECT_EQ(race_->record().numGrups, 0);
}

}
