#include "setup/ui/ties/datos_desempates.h"

#include "common/texts.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "setup/race/new_race.h"
#include "setup/texts.h"
#include "setup/ties/tie_break_preset.h"
#include "setup/ui/ties/team_groups_window.h"
#include "support/desk/clerk.h"
#include "support/desk/hands.h"
#include "support/killed.h"
#include "support/office.h"

#include <QAbstractButton>
#include <QLineEdit>

namespace setup {

class DatosDesempatesTest : public test::Office {
protected:
    void SetUp() override
    {
        Office::SetUp();
        race_ = race(3);
        valorsCursaNova(*race_, test::unexpected);
        test::show(opener_);
    }

    QWidget& open()
    {
        gone_ = false;
        platform::Window::open(new DatosDesempates(race_, {&opener_, [this] { gone_ = true; }}, &opener_));
        return test::opened("DatosDesempates");
    }
    void untilGone()
    {
        test::waitUntil([this] { return gone_; });
    }
    RaceRules stored()
    {
        return RaceRules::read(*race_, [](const QString& word) { ADD_FAILURE() << word.toStdString(); });
    }
    static bool isChosen(QWidget& window, const char* button)
    {
        return test::control<QAbstractButton>(window, button).isChecked();
    }

    std::shared_ptr<common::Race> race_;
    platform::Window opener_{"FormProva"};
    bool gone_ = false;
};

TEST_F(DatosDesempatesTest, WhatIsChosenIsStoredAndShownAgain)
{
    QWidget& window = open();
    test::click(window, "Option4(1)");
    test::click(window, "Check4(1)"); // second places no longer count, nor do third ones
    test::click(window, "Option5(1)");
    test::click(window, "Option1(4)");
    test::type(window, "Text7", "8\n");
    test::click(window, "Command1");
    untilGone();
    EXPECT_EQ(race_->record().codiPassos, "11");
    EXPECT_EQ(race_->record().codiEquips, "32");

    QWidget& again = open();
    for (const char* const button : {"Option2(0)", "Option4(1)", "Check4(0)", "Option5(1)", "Option3(0)", "Option1(4)"})
        EXPECT_TRUE(isChosen(again, button)) << button;
    EXPECT_FALSE(isChosen(again, "Check4(1)"));
    EXPECT_EQ(test::control<QLineEdit>(again, "Text7").text(), "8");
    const RaceRules before = stored();
    test::click(again, "Command1");
    untilGone();
    EXPECT_EQ(stored(), before);
}

TEST_F(DatosDesempatesTest, RulesThatAnotherComputerHasChangedAreNotPutBack)
{
    QWidget& window = open();
    common::Race elsewhere(installation(), race_->folder());
    RaceRules rules = stored();
    rules.teamRule = common::TeamRule::timesOfTwo;
    rules.store(elsewhere);
    test::click(window, "Option3(1)");
    test::Clerk clerk;
    clerk.answers(text::presetReplaced, platform::Answer::ok);
    for (const char* const button : {"Command1", "Command2"}) {
        test::click(window, button);
        EXPECT_EQ(dynamic_cast<platform::Window&>(window).said(), text::settingsChangedElsewhere) << button;
        EXPECT_EQ(stored(), rules) << button;
    }
}

TEST_F(DatosDesempatesTest, GroupsOfTeamsPutNoOtherRuleBack)
{
    RaceRules rules = stored();
    rules.teamRule = common::TeamRule::groupsByPoints;
    rules.store(*race_);
    QWidget& window = open();
    test::click(window, "Command4(0)");
    QWidget& groups = test::opened("GrupsEquips");
    common::Race elsewhere(installation(), race_->folder());
    rules = stored();
    rules.maximCorredors = 7;
    rules.store(elsewhere);
    test::click(groups, "Command6(0)");
    EXPECT_EQ(dynamic_cast<platform::Window&>(window).said(), text::settingsChangedElsewhere);
    EXPECT_EQ(race_->record().maximCorredorsEquip, 7);
}

TEST_F(DatosDesempatesTest, GroupsOfTeamsStoreNothingElse)
{
    for (const bool isGivenUp : {true, false}) {
        QWidget& window = open();
        test::click(window, "Option1(6)");
        test::type(window, "Text7", "8\n");
        test::click(window, "Command4(0)");
        QWidget& groups = test::opened("GrupsEquips");
        test::type(groups, "Text4", isGivenUp ? "2" : "4");
        test::click(groups, "Command6(0)");
        test::opened("DatosDesempates");
        EXPECT_EQ(stored().grups.primera.puntuen, isGivenUp ? 2 : 4);
        EXPECT_EQ(stored().maximCorredors, 0);
        test::Clerk clerk;
        if (isGivenUp) {
            clerk.answers(text::leaveUnstored, platform::Answer::yes);
            test::press(Qt::Key_Escape);
        } else {
            test::click(window, "Command1");
        }
        untilGone();
    }
    EXPECT_EQ(stored().grups.primera.puntuen, 4);
    EXPECT_EQ(stored().maximCorredors, 8);
}

TEST_F(DatosDesempatesTest, ChangesAreDroppedOnlyWhenTheOfficialAgrees)
{
    open();
    test::press(Qt::Key_Escape);
    untilGone();

    const RaceRules before = stored();
    QWidget& window = open();
    test::click(window, "Option3(1)");
    test::Clerk clerk;
    clerk.answers(text::leaveUnstored, platform::Answer::no);
    test::press(Qt::Key_Escape);
    EXPECT_TRUE(window.isVisible());
    clerk.answers(text::leaveUnstored, platform::Answer::yes);
    test::press(Qt::Key_Escape);
    untilGone();
    EXPECT_EQ(stored(), before);
}

TEST_F(DatosDesempatesTest, WhatFoundNoRoomOnTheDiskIsStoredWholeAtTheNextTry)
{
    const auto files = [&] {
        return std::pair(
            platform::readBytes(race_->file("desempates.dat")), platform::readBytes(race_->file("volta.dat")));
    };
    const auto before = files();
    QWidget& window = open();
    test::click(window, "Option3(1)");
    test::Clerk clerk;
    clerk.reads("El que hi havia continua igual");
    {
        const test::FullDisk full(5000); // room for all but the race's record
        test::click(window, "Command1");
    }
    EXPECT_EQ(files(), before);
    test::click(window, "Command1");
    untilGone();
    EXPECT_FALSE(stored().clasEquips);
}

TEST_F(DatosDesempatesTest, ADefaultIsAskedForAndGivenToTheNextRace)
{
    test::Clerk clerk;
    clerk.answers(text::presetReplaced, platform::Answer::ok);
    QWidget& window = open();
    test::click(window, "Option1(5)");
    test::click(window, "Check1");
    test::click(window, "Command2");
    const auto next = race(0, "Segona");
    valorsCursaNova(*next, test::unexpected);
    EXPECT_EQ(next->record().codiEquips, "22");
    EXPECT_EQ(next->record().puntuenMarcats, 1);
    test::click(window, "Command1");
    untilGone();
    EXPECT_TRUE(isChosen(open(), "Option1(5)")) << "the race that it comes from has it too";
}

TEST_F(DatosDesempatesTest, TeamsAreRankedByGroupsOfCategories)
{
    test::Clerk clerk;
    clerk.reads("2");
    QWidget& window = open();
    test::click(window, "Option1(6)");
    test::click(window, "Command4(0)");
    QWidget& groups = test::opened("GrupsEquips");
    const int width = groups.width();
    test::type(groups, "Text1(0)", "13\n");
    EXPECT_FALSE(dynamic_cast<platform::Window&>(groups).said().isEmpty());
    test::type(groups, "Text1(0)", "2\n");
    EXPECT_EQ(groups.width(), width) << "no button moves under the mouse";
    test::click(groups, "Command5(0)");
    QWidget& picker = test::opened("FormTriaCategories");
    test::press(Qt::Key_Down);
    test::press(Qt::Key_Space);
    test::click(picker, "BotoAceptar");
    test::opened("GrupsEquips");
    test::typeOn("2\n");
    test::type(groups, "Text3(0)", "3\n");
    test::click(groups, "Command7");
    QWidget& scale = test::opened("Datos_Puntos");
    for (const char* further : {"Text11(0)", "Text11(1)", "Text7(0)"})
        EXPECT_FALSE(scale.findChild<QWidget*>(further)) << "groups get points for places only";
    scale.close();
    test::opened("GrupsEquips");
    test::click(groups, "Command6(0)");
    test::opened("DatosDesempates");

    const RaceRules rules = stored();
    EXPECT_EQ(rules.teamRule, common::TeamRule::groupsByPoints);
    ASSERT_EQ(rules.grups.primera.grups.size(), 2u);
    EXPECT_EQ(rules.grups.primera.grups[0],
        (TeamGroups::Group{TeamGroups::Points::scratch, 2, 3, common::CategorySet({"SUB23"})}));
    EXPECT_TRUE(rules.grups.primera.grups[1].categories.isEmpty());
}

TEST_F(DatosDesempatesTest, EnterLeadsOnFromTheWindowThatAButtonHasOpened)
{
    race_->changeRecord([&](common::RegistreCursa& record) {
        record.categoriaCursa = installation().word(common::RaceCategory::escoles); // whose teams are by points only
    });
    QWidget& window = open();
    test::click(window, "Command3");
    test::click(test::opened("Datos_Puntos"), "Command1");
    test::opened("DatosDesempates");
    EXPECT_TRUE(test::find(window, "Command1")->hasFocus());
}

TEST_F(DatosDesempatesTest, InAChallengeAGroupWithoutPointsIsToldOf)
{
    race_->changeRecord([](common::RegistreCursa& record) { record.tipusCompeticio = "CHALLENGE"; });
    TeamGroups groups;
    groups.primera.grups = {{TeamGroups::Points::scratch, 1, 1, common::CategorySet({"SUB23"})},
        {TeamGroups::Points::none, 1, 1, common::CategorySet({"ELITE"})}};
    platform::Window::open(new TeamGroupsWindow(
        race_, groups, common::TeamRule::groupsByPoints, {&opener_, [](const auto&) {}}, &opener_));
    test::Clerk clerk;
    clerk.reads(text::groupsWithoutPoints.with("2"));
    test::click(test::opened("GrupsEquips"), "Command6(0)");
}

TEST_F(DatosDesempatesTest, AScaleIsEditedFromItsLine)
{
    test::find(open(), "Combo2")->setFocus();
    test::press(Qt::Key_Return);
    QWidget& points = test::opened("Datos_Puntos");
    test::type(points, "Text1", "1\n12\n\n");
    test::opened("DatosDesempates");
    EXPECT_EQ(race_->record().puntsMuntanyaFC, "00112");
}

}
