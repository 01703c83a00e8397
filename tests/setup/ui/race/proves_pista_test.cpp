#include "setup/ui/race/proves_pista.h"

#include "common/texts.h"
#include "platform/files/paths.h"
#include "platform/ui/grids/grid.h"
#include "setup/scales/scale.h"
#include "setup/texts.h"
#include "setup/ui/side_window_fixture.h"
#include "support/desk/clerk.h"

#include <QCheckBox>
#include <QLineEdit>
#include <QTest>

namespace setup {

class ProvesPistaTest : public SideWindowTest {
protected:
    QWidget& open() { return openOver<ProvesPista>("ProvesPista"); }
    QStringList keys()
    {
        QStringList keys;
        for (const racedata::TrackEvent& event : racedata::TrackEvents::read(race_->folder()).proves)
            keys.append(event.clau);
        return keys;
    }
};

TEST_F(ProvesPistaTest, EventsGetTheirTitlesTablesAndScalesAndAreFoundAgain)
{
    QWidget& window = open();
    test::control<QCheckBox>(window, "Check1(0)").click();
    test::click(window, "Command12(0)");
    test::control<QCheckBox>(window, "Check1(10)").click();
    test::type(window, "Text5", "Final\nPetita final\n");
    test::type(window, "Text5", "Obert\n"); // the last one, behind which Enter goes on
    EXPECT_FALSE(test::control<QLineEdit>(window, "Text5").hasFocus());
    test::control<platform::Grid>(window, "Frame10").goTo(0);
    test::control<QCheckBox>(window, "FEMINAS").click();
    auto& events = test::control<platform::Grid>(window, "Frame10");
    constexpr int velocistas = 4;
    const QPoint tick = events.visualRect(events.model()->index(2, velocistas)).center();
    QTest::mouseClick(events.viewport(), Qt::LeftButton, {}, tick);
    test::click(window, "Command17");
    untilGone();

    EXPECT_EQ(keys(), QStringList({"Velocidad_1", "Velocidad_2", "Keirin_1"}));
    const racedata::TrackEvents stored = racedata::TrackEvents::read(race_->folder());
    EXPECT_EQ(stored.proves[0], (racedata::TrackEvent{"Velocidad_1", "Final", {true, false, true, true}, {}}));
    EXPECT_EQ(stored.proves[1].titol, "Petita final");
    EXPECT_EQ(stored.proves[2].titol, "Obert");
    EXPECT_EQ(stored.proves[2].puntua, (std::array{true, false, false, true}));
    EXPECT_EQ(race_->record().provesVelocitat, 2);
    for (const QString& key : keys()) {
        EXPECT_TRUE(race_->database().hasTable(key));
        EXPECT_FALSE(Scale::read(race_->file(key + ".pts"))->places.empty());
    }

    test::click(open(), "Command17");
    untilGone();
    EXPECT_EQ(racedata::TrackEvents::read(race_->folder()), stored);
}

TEST_F(ProvesPistaTest, AKindThatIsTickedAgainHasTheEventsThatItHad)
{
    const racedata::TrackEventCounts three{3};
    gravaProvesPista(*race_, {racedata::TrackEvents().with(three), three});
    QWidget& window = open();
    for (int click = 0; click < 2; ++click)
        test::click(window, "Check1(0)");
    test::click(window, "Command17");
    untilGone();
    EXPECT_EQ(keys(), QStringList({"Velocidad_1", "Velocidad_2", "Velocidad_3"}));
}

TEST_F(ProvesPistaTest, EventsThatCannotBeChosenSayHowTheyAreHeld)
{
    QWidget& window = open();
    for (int kind = 0; kind < int(racedata::trackEventKinds().size()); ++kind) {
        const auto& box = test::control<QCheckBox>(window, platform::indexed("Check1", kind));
        EXPECT_EQ(box.isEnabled(), box.toolTip().isEmpty()) << box.text().toStdString();
    }
}

TEST_F(ProvesPistaTest, AMissingTableIsMadeAndOneWithRidersStays)
{
    const racedata::TrackEventCounts two{2};
    gravaProvesPista(*race_, {racedata::TrackEvents().with(two), two});
    race_->store(common::Change::riders, [](platform::Transaction& transaction) {
        transaction.run("INSERT INTO Velocidad_1 (dorsal) VALUES (7)");
        transaction.run("DROP TABLE Velocidad_2");
    });
    test::click(open(), "Command17");
    untilGone();
    EXPECT_EQ(race_->database().number("SELECT count(*) FROM Velocidad_1"), 1);
    EXPECT_TRUE(race_->database().hasTable("Velocidad_2"));
}

TEST_F(ProvesPistaTest, AnEventThatHasResultsLeavesTheMeetingOnlyWhenTheOperatorWantsItTo)
{
    const racedata::TrackEventCounts two{2};
    gravaProvesPista(*race_, {racedata::TrackEvents().with(two), two});
    race_->store(common::Change::finishes, [](platform::Transaction& transaction) {
        transaction.run("INSERT INTO Velocidad_2 (dorsal,retirat) VALUES (7,'')");
    });
    test::Clerk clerk;
    QWidget& window = open();
    test::click(window, "Command11(0)");
    clerk.answers(text::eventsWithResultsLeave, platform::Answer::cancel);
    test::click(window, "Command17");
    EXPECT_EQ(keys().size(), 2);
    clerk.answers(text::eventsWithResultsLeave, platform::Answer::ok);
    test::click(window, "Command17");
    untilGone();
    EXPECT_EQ(keys(), QStringList("Velocidad_1"));
}

TEST_F(ProvesPistaTest, WhatAnotherComputerHasChangedIsNotPutBack)
{
    QWidget& window = open();
    common::Race elsewhere(installation(), race_->folder());
    const racedata::TrackEventCounts one{1};
    gravaProvesPista(elsewhere, {racedata::TrackEvents().with(one), one, true});
    test::control<QCheckBox>(window, "Check1(10)").click();
    test::click(window, "Command17");
    EXPECT_EQ(dynamic_cast<platform::Window&>(window).said(), text::settingsChangedElsewhere);
    test::control<QCheckBox>(window, "Check1(10)").click(); // nothing but looked at
    test::click(window, "Command17");
    untilGone();
    EXPECT_EQ(keys(), QStringList("Velocidad_1"));
    EXPECT_EQ(race_->record().repartimentPunts, "sacar");
}

TEST_F(ProvesPistaTest, MoreEventsThanAMeetingHoldsAreRefused)
{
    QWidget& window = open();
    test::control<QCheckBox>(window, "Check1(0)").click();
    test::control<QCheckBox>(window, "Check1(1)").click();
    for (const char* const typed : {"999", "50"}) {
        test::type(window, "Text4(0)", typed);
        test::click(window, "Command17");
        EXPECT_FALSE(dynamic_cast<platform::Window&>(window).said().isEmpty()) << typed;
        EXPECT_TRUE(keys().isEmpty());
    }
}

}
