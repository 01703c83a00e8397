#include "road/texts.h"
#include "track/texts.h"
#include "track/ui/entries/form_pista.h"
#include "track/ui/meeting_windows.h"
#include "track/ui/results/form_pista_entrada.h"

#include <QApplication>
#include <QLineEdit>
#include <QPointer>

namespace track {

using EventsRiddenElsewhere = MeetingWindows;

TEST_F(EventsRiddenElsewhere, WhoOpensTheRoundsOfASprintTooEarlyComesBackToTheEntry)
{
    hold({"Velocidad_1"});
    enter("Velocidad_1", {1, 2});
    FormPistaEntrada window(race_, {});
    test::show(window);
    click(window, "Command7");
    const QPointer<QWidget> rounds = &test::opened("FormVelocidad");
    rounds->close();
    test::waitUntil([&] { return !rounds; });
    QCoreApplication::sendPostedEvents(&window);
    test::show(window);
    typeOn("2\n");
    EXPECT_EQ(stored("dorsal", "Velocidad_1 WHERE retirat=''"), "2");
}

TEST_F(EventsRiddenElsewhere, ATimedEventComesBackClassifiedAndKeepsItsCorrections)
{
    hold({"Persecucion_Individual_1", "Kilometre_1"});
    enter("Kilometre_1", {1, 2});
    run("UPDATE Kilometre_1 SET orden=id,tempsSortida='00:00:00:000',tempsArribada='00:01:0'||(5-id)||':120'");
    FormPistaEntrada window(race_, {});
    test::show(window);
    test::choose(window, "Combo1", "Kilometre_1");
    EXPECT_FALSE(test::find(window, "Command13")->isVisible());
    const auto visitTheClock = [&] {
        click(window, "Command9");
        test::opened("FormRavod").close();
        test::waitUntil([&] {
            QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
            return control<QLabel>(window, "Label8").text() == "CLASSIFICACIO";
        });
    };
    visitTheClock();
    EXPECT_EQ(stored("temps,clasificacio,puntsTotals", "Kilometre_1"), "00:01:04:120 2 6, 00:01:03:120 1 10");

    // Bib 1 gets another time, in hundredths, and bib 2 loses his.
    click(window, "Command5(2)");
    click(window, "Option1(1)");
    control<platform::Grid>(window, "DataGrid1").goTo(0);
    click(window, "Command2(1)");
    control<QLineEdit>(window, "Text1(1)").clear();
    typeOn("00010250\n");
    control<platform::Grid>(window, "DataGrid1").goTo(1);
    click(window, "Command2(5)");
    visitTheClock();
    EXPECT_EQ(stored("temps,retirat,puntsTotals", "Kilometre_1"), "00:01:02:500  10, A 0");
}

TEST_F(EventsRiddenElsewhere, TheTimesOfASprintLeadOnToItsRounds)
{
    hold({"Velocidad_1"});
    enter("Velocidad_1", {1, 2});
    FormPistaEntrada window(race_, {});
    test::show(window);
    click(window, "Command3");
    click(test::opened("Frame9"), "Command19");
    test::opened("FormRavod").close();
    test::waitUntil([&] { return window.said() == text::roundsAreRiddenFromEntry.with("Entrada", "Sèries"); });
}

TEST_F(EventsRiddenElsewhere, AFlying200mAsksBeforeItChangesWhoIsEnteredInTheSprint)
{
    hold({"Velocidad_1", "Mts_200_1"});
    finish("Mts_200_1", {1, 2, 3});
    enter("Velocidad_1", {1, 2});
    FormPistaEntrada window(race_, {});
    test::show(window);
    const auto takeOver = [&] {
        click(window, "Command3");
        const QPointer<QWidget> ways = &test::opened("Frame9");
        control<QAbstractButton>(*ways, "Option4(1)").setChecked(true);
        click(*ways, "Command19");
        test::waitUntil([&] { return !ways; });
        QCoreApplication::sendPostedEvents(&window);
    };
    clerk_.answers(text::replaceSprintField, platform::Answer::cancel);
    takeOver();
    EXPECT_EQ(stored("dorsal", "Velocidad_1"), "1, 2");

    enter("Velocidad_1", {3});
    takeOver();
    test::opened("FormRavod").close();
    EXPECT_EQ(stored("dorsal,retirat", "Velocidad_1"), "1, 2, 3");
}

TEST_F(EventsRiddenElsewhere, ALookIntoTheWindowsOfAnEventChangesNoResult)
{
    const struct {
        const char* event;
        const char* command;
        QStringList opens; ///< one after the other
    } looks[] = {
        {"Velocidad_1", "Command7", {"FormVelocidad"}},
        {"Kilometre_1", "Command9", {"FormRavod"}},
        {"Persecucion_Individual_1", "Command10", {"FormRavod", "FormVelocidad"}},
        {"Puntuacion_1", "Command8", {"FormSprints"}},
        {"Madison_1", "Command8", {"FormSprints"}},
        {"Keirin_1", "Command10", {"FormRavod", "FormVelocidad"}},
    };
    QStringList events;
    for (const auto& look : looks)
        events.append(look.event);
    hold(events);
    for (const auto& [event, command, opens] : looks) {
        SCOPED_TRACE(event);
        finish(event, {3, 1, 4, 2});
        run(QString("UPDATE %1 SET temps='00:01:0'||dorsal||':120',voltes=dorsal%2,voltesP=dorsal%2,"
                    "puntos=dorsal-20*(dorsal%2),puntsAdicionals=dorsal")
                .arg(event));
        run(QString("UPDATE %1 SET retirat='R' WHERE dorsal=4").arg(event));
        if (QString(event) == "Madison_1")
            run("UPDATE Madison_1 SET dorsal=dorsal%2+1");
        FormPistaEntrada window(race_, {});
        test::show(window);
        test::choose(window, "Combo1", event);
        const auto results = [&] {
            return stored("dorsal,arribada,exequoArr,temps,centesimes,voltes,voltesG,puntos,VictoriesVelo,"
                          "clasificacio,exequo,puntsTotals",
                QString(event) + " WHERE retirat=''");
        };
        const QString before = results();
        {
            FormPista entries(race_, {});
            test::show(entries);
            test::choose(entries, "Combo1", event);
            EXPECT_TRUE(entries.close());
        }
        EXPECT_EQ(results(), before);
        window.activateWindow();
        click(window, command);
        for (const QString& name : opens) {
            const QPointer<QWidget> look = &test::opened(name);
            look->close();
            test::waitUntil([&] { return !look; });
            QCoreApplication::sendPostedEvents(&window); // it classifies the event, and may open the next one
        }
        EXPECT_EQ(results(), before);
    }
}

}
