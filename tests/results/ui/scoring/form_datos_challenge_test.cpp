#include "results/ui/scoring/form_datos_challenge.h"

#include "common/stored_names.h"
#include "common/texts.h"
#include "platform/files/paths.h"
#include "racedata/clubs/team_table.h"
#include "results/texts.h"
#include "results/ui/form_classificacions.h"
#include "setup/scales/scale.h"
#include "support/desk/clerk.h"
#include "support/desk/hands.h"
#include "support/drafts.h"
#include "support/office.h"
#include "support/series/season.h"

#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QRadioButton>

namespace results {

namespace {

using test::click;
using test::timed;

class Scoring : public test::Office {
protected:
    void SetUp() override
    {
        Office::SetUp();
        cup.emplace(installation(), test::Season::Kind::points);
        for (const auto& [title, first] : {std::pair("Curta", 10.0), {"Llarga", 40.0}}) {
            setup::Scale scale;
            scale.places = {first, first / 2};
            scale.write(platform::joined(cup->folder(), title + QString(".pts")), setup::Scale::Layout::challenge);
            for (const auto whom : {setup::ScalesOf::riders, setup::ScalesOf::teams})
                setup::addScaleTitle(cup->folder(), whom, title);
        }
        cup->addRace({});
        // Three of one club, and a fourth who does not arrive.
        cup->addRace({timed(1, 3, "01:00:09"), timed(6, 1, "01:00:00"), timed(11, 2, "01:00:05"),
            test::unplaced(2, racedata::Status::notArrived)});
        race = cup->race(2);
    }
    void TearDown() override { window.reset(); }

    QWidget& openClassification()
    {
        window = std::make_unique<FormClassificacions>(race, platform::Reply<common::NextJob>(), nullptr);
        window->setAttribute(Qt::WA_DeleteOnClose, false);
        window->show();
        return test::opened("FormDatosChallenge");
    }

    /// Once the race is classified, by bib.
    QList<double> points()
    {
        test::waitUntil([&] { return test::control<platform::Grid>(*window, "DataGrid1").model()->rowCount() > 0; });
        QList<double> all;
        for (const racedata::Rider& rider : ridersOf(*race, "ORDER BY dorsal"))
            all.append(rider.puntsChallenge);
        return all;
    }

    test::Clerk clerk;
    std::optional<test::Season> cup;
    std::shared_ptr<common::Race> race;
    std::unique_ptr<FormClassificacions> window;
};

TEST_F(Scoring, WhatIsChosenAndTypedReachesTheRacesPoints)
{
    QWidget& dialog = openClassification();
    test::choose(dialog, "Combo1", "Llarga");
    EXPECT_EQ(test::control<QLabel>(dialog, "Label5(0)").text(), "40");
    click(dialog, "Option1(1)");
    click(dialog, "Command4");
    QWidget& riders = test::opened("Frame2");
    test::typeOn("\n1:5\n1,5\n3\n"); // the first is refused, and written over
    click(riders, "Command3(0)");
    test::press(Qt::Key_F2); // the third
    test::typeOn("4");
    click(riders, "Command3(1)");
    test::press(Qt::Key_F2); // the last, who has not arrived
    test::typeOn("10000");
    click(riders, "Command2");
    EXPECT_TRUE(riders.isVisible()) << "the points were refused";
    test::typeOn("6");
    click(riders, "Command2");
    test::opened("FormDatosChallenge");
    click(dialog, "Option1(5)");
    click(dialog, "Command5");
    QWidget& teams = test::opened("Frame5");
    test::typeOn("\n7\n");
    click(teams, "Command6");
    test::opened("FormDatosChallenge");

    test::type(dialog, "Text1", "1");
    test::type(dialog, "Text2", "101");
    click(dialog, "Command1(0)");
    ASSERT_TRUE(dialog.isVisible());
    test::type(dialog, "Text2", "60");
    click(dialog, "Command1(0)");

    EXPECT_EQ(points(), (QList<double>{3, 6, 40 + 1.5, 20 + 3}));
    EXPECT_EQ(race->database().number("SELECT puntsChallenge FROM equips WHERE clasificacio=1"), 7);
    const common::RegistreCursa& record = race->record();
    EXPECT_EQ(std::tuple(record.provesPuntuables, record.xifraRepte1, record.puntsRepartits), std::tuple(1, 60, 40));
    race->store(common::Change::riders, [&](platform::Transaction& t) { racedata::gravaEquips(t, *race); });
    EXPECT_EQ(race->database().number("SELECT sum(puntsAdicionals) FROM equips"), 7) << "after the table is made anew";
}

TEST_F(Scoring, WhatAnotherComputerHasChosenForTheRaceStays)
{
    QWidget& dialog = openClassification();
    common::Race elsewhere(installation(), race->folder());
    elsewhere.changeRecord([](common::RegistreCursa& record) { record.fitxerPuntsChallenge = "Llarga"; });
    test::type(dialog, "Text2", "50");
    click(dialog, "Command1(0)");
    EXPECT_EQ(dynamic_cast<platform::Window&>(dialog).said(), text::settingsChangedElsewhere);
    test::type(dialog, "Text2", "0");
    click(dialog, "Command1(0)");
    EXPECT_EQ(points(), (QList<double>{0, 0, 40, 20}));
}

TEST_F(Scoring, PointsThatTwoComputersGiveByHandAllCount)
{
    race->changeRecord([](common::RegistreCursa& record) { record.modePuntsIndividuals = int(ByHand::additional); });
    QWidget& dialog = openClassification();
    common::Race elsewhere(installation(), race->folder());
    elsewhere.store(common::Change::places, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET puntsAdicionals=6 WHERE dorsal=2");
    });
    click(dialog, "Command4");
    QWidget& riders = test::opened("Frame2");
    test::typeOn("\n1,5\n");
    click(riders, "Command2");
    test::opened("FormDatosChallenge");
    click(dialog, "Command1(0)");
    EXPECT_EQ(points(), (QList<double>{0, 6, 10 + 1.5, 5}));
}

TEST_F(Scoring, PointsByHandGoOnlyWithAYes)
{
    race->changeRecord([](common::RegistreCursa& record) {
        record.modePuntsIndividuals = record.modePuntsEquips = int(ByHand::additional);
    });
    race->store(common::Change::places, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET puntsAdicionals=6 WHERE dorsal=2");
    });
    QWidget& dialog = openClassification();
    click(dialog, "Option1(0)");
    clerk.answers(text::pointsByHandGo, platform::Answer::cancel);
    click(dialog, "Command1(0)");
    ASSERT_TRUE(dialog.isVisible());
    click(dialog, "Option1(1)");
    click(dialog, "Command1(0)");
    EXPECT_EQ(points(), (QList<double>{0, 6, 10, 5}));
}

TEST_F(Scoring, TheScaleOfARaceComesBackAfterPointsByHandAlone)
{
    QWidget& dialog = openClassification();
    test::choose(dialog, "Combo1", "Llarga");
    click(dialog, "Option1(2)");
    click(dialog, "Command1(0)");
    EXPECT_EQ(points(), (QList<double>{0, 0, 0, 0}));
    QWidget& again = openClassification();
    click(again, "Option1(0)");
    click(again, "Command1(0)");
    EXPECT_EQ(points(), (QList<double>{0, 0, 40, 20}));
}

TEST_F(Scoring, PointsByHandThatWereNotStoredBeforeACrashAreThereAgain)
{
    QWidget& dialog = openClassification();
    click(dialog, "Option1(2)");
    click(dialog, "Command4");
    QWidget& riders = test::opened("Frame2");
    test::typeOn("\n1,5\n");
    test::afterACrash(race->folder(), [&] {
        clerk.answers(text::leaveUnstored, platform::Answer::yes);
        click(riders, "Command2");
        test::opened("FormDatosChallenge").close();
        EXPECT_EQ(points(), (QList<double>{0, 0, 10, 5}));
    });

    QWidget& again = openClassification();
    EXPECT_EQ(dynamic_cast<platform::Window&>(again).said(), text::unstoredPointsAreBack);
    EXPECT_TRUE(test::control<QRadioButton>(again, "Option1(2)").isChecked());
    click(again, "Command1(0)");
    EXPECT_EQ(points(), (QList<double>{0, 0, 1.5, 0})) << "no scale where all points are given by hand";
}

TEST_F(Scoring, LeftWithoutAnswerTheRaceScoresAsUsual)
{
    QWidget& dialog = openClassification();
    test::choose(dialog, "Combo1", "Llarga");
    clerk.answers(text::leaveUnstored, platform::Answer::no);
    test::press(Qt::Key_Escape);
    EXPECT_TRUE(dialog.isVisible());
    clerk.answers(text::leaveUnstored, platform::Answer::yes);
    test::press(Qt::Key_Escape);

    EXPECT_EQ(points(), (QList<double>{0, 0, 10, 5}));
    EXPECT_EQ(race->record().provesPuntuables, 0) << "all count, however many come";

    race->changeRecord([](common::RegistreCursa& record) { record.provesPuntuables = 2; });
    storeUsualScoring(*race);
    EXPECT_EQ(race->record().provesPuntuables, 2) << "an earlier race may come back";
}

TEST_F(Scoring, AsManyRacesAsAreHeldStayChosen)
{
    race->changeRecord([](common::RegistreCursa& record) { record.provesPuntuables = 2; });
    openClassification();
    test::press(Qt::Key_Return);
    points();
    EXPECT_EQ(race->record().provesPuntuables, 2) << "an earlier race may come back";
}

TEST_F(Scoring, WhatCountedBeforeIsProposedUntilSomebodyChangesIt)
{
    cup->race(1)->changeRecord([](common::RegistreCursa& record) { record.provesPuntuables = 1; });
    const auto proposed = [&] { return test::control<QLineEdit>(openClassification(), "Text1").text(); };
    EXPECT_EQ(proposed(), "1");
    test::press(Qt::Key_Return);
    points();
    EXPECT_EQ(race->record().provesPuntuables, 1) << "the race before it may be deleted";

    QWidget& dialog = openClassification();
    test::type(dialog, "Text1", "2");
    click(dialog, "Command1(0)");
    points();
    EXPECT_EQ(race->record().racesThatCount(2), 2);
    EXPECT_EQ(proposed(), "2") << "all, though the race before it says otherwise";
}

TEST_F(Scoring, TheTeamsScaleIsOfferedWhereItCounts)
{
    constexpr int byPlacesOfTwo = 6, byTimesOfGroups = 8;
    for (const int rule : {byPlacesOfTwo, byTimesOfGroups}) {
        race->changeRecord([rule](common::RegistreCursa& record) { record.modeEquips = rule; });
        const FormDatosChallenge dialog(race, {}, nullptr);
        EXPECT_EQ(dialog.findChild<QWidget*>("Combo2") != nullptr, rule == byPlacesOfTwo);
    }
}

TEST_F(Scoring, ARaceThatStoodAloneTakesTheScaleOfItsSeries)
{
    const auto proposed = [&](const QString& chosen) {
        race->changeRecord([&](common::RegistreCursa& record) { record.fitxerPuntsCursa = chosen; });
        return RaceScoring::of(*race).teamScale;
    };
    EXPECT_EQ(proposed("Puntos para Brunvel por equipos"), "Curta");
    EXPECT_EQ(proposed("Llarga"), "Llarga");
}

TEST_F(Scoring, WithoutAScaleForTeamsTheyGetNoPointsWhateverThatOfTheRidersIsCalled)
{
    setup::Scale scale;
    scale.places = {25, 22};
    scale.write(platform::joined(cup->folder(), setup::usualPointsScale + ".pts"), setup::Scale::Layout::challenge);
    setup::addScaleTitle(cup->folder(), setup::ScalesOf::riders, setup::usualPointsScale);
    platform::removeFile(platform::joined(cup->folder(), "Puntos Challenge Equipos.txt"));
    race->changeRecord([](common::RegistreCursa& record) {
        record.fitxerPuntsChallenge = record.fitxerPuntsCursa = setup::usualPointsScale;
    });
    QWidget& dialog = openClassification();
    EXPECT_EQ(test::control<QComboBox>(dialog, "Combo2").currentText(), "");
    EXPECT_EQ(test::control<QLabel>(dialog, "Label5(1)").text(), "0");
    click(dialog, "Command1(0)");
    EXPECT_EQ(points(), (QList<double>{0, 0, 25, 22}));
    EXPECT_EQ(race->database().number("SELECT count(*) FROM equips WHERE clasificacio=1 AND puntsChallenge=0"), 1);
}

TEST_F(Scoring, EachCategoryCanHaveItsOwnScale)
{
    cup->set(
        [](auto& settings) { settings.perGeneral = "no", settings.perGrups = "si", settings.puntsPerCategoria = 1; });
    setup::writeSelection(platform::joined(cup->folder(), files::groupSelection),
        {{"Elit", common::CategorySet({"ELITE"})}, {"Joves", common::CategorySet({"SUB23", "SUB21"})}});
    QWidget& dialog = openClassification();
    EXPECT_FALSE(test::control<QWidget>(dialog, "Option1(2)").isEnabled()) << "groups always get their scale's points";
    test::choose(dialog, "Combo1(1)", "Llarga");
    click(dialog, "Command1(0)");

    EXPECT_EQ(points(), (QList<double>{10, 0, 40, 20}));

    for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Escape}) {
        cup->addRace({timed(1, 2, "01:00:09"), timed(6, 1, "01:00:00")});
        race = cup->race(cup->series().raceNames().size());
        openClassification();
        test::press(key);
        EXPECT_EQ(points(), (QList<double>{10, 40})) << "the next race follows this one";
    }
}

}

}
