#include "common/race/race.h"
#include "house/walk.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "results/texts.h"
#include "setup/texts.h"
#include "shell/race_lists.h"
#include "support/desk/hands.h"

#include <QLabel>
#include <QTabBar>

namespace house {

using test::click;
using test::opened;
using test::type;
using test::typeOn;

namespace {

constexpr Entrant riders[] = {
    {"1", "biel", "soler", "2001"},
    {"2", "nil", "costa", "2002"},
    {"3", "oriol", "vidal", "2003"},
    {"4", "marc", "roca", "2004"},
    {"5", "jan", "puig", "2005"},
    {"6", "pau", "font", "2006"},
    {"7", "pol", "riera", "2007"},
    {"8", "iker", "mas", "2008"},
};

constexpr auto results = "FormPistaEntrada";

}

/// A track meeting from its creation to its printed report.
class TrackMeeting : public Walk {
protected:
    void createMeeting()
    {
        test::control<QTabBar>(opened("Inici"), "TabStrip1").setCurrentIndex(int(shell::List::pista));
        click(opened("Inici"), "Command2");
        type(opened("Inici"), "Text7", "Tarda de pista\n\n");
        QWidget& data = opened("FormDadesInicials");
        type(data, "Text1(1)", "c.c. vallverd\n");
        type(data, "Text1(4)", "vallverd\n");
        click(data, "events");
        for (const char* sprintPointsScratch : {"Check1(0)", "Check1(7)", "Check1(12)"})
            click(opened("ProvesPista"), sprintPointsScratch);
        click(opened("ProvesPista"), "Command17");
        click(opened("FormDadesInicials"), "Command5");
    }

    void registerRiders()
    {
        click(opened("Inici"), "CommandTria(1)");
        for (const Entrant& rider : riders) {
            type(opened("formLlistatMaster"), "TexteEntrada", QString(rider.bib) + '\n');
            fillInTheForm(rider);
        }
        click(opened("formLlistatMaster"), "Command2(3)");
    }

    void enter(const char* event, const QString& bibs)
    {
        test::choose(opened("FormPista"), "Combo1", event);
        type(opened("FormPista"), "Text1", bibs);
    }

    void enterResults(const char* event, const QString& keys)
    {
        click(opened(results), "Command5(2)");
        test::choose(opened(results), "Combo1", event);
        type(opened(results), "Text1(0)", keys);
    }

    /// The first of each match wins both races, but in the match `upset`.
    void rideRound(int matches, int upset = -1)
    {
        QWidget& rounds = opened("FormVelocidad");
        for (int match = 0; match < matches; ++match)
            for (const int race : {1, 3})
                click(rounds, QString("Check%1(%2)").arg(race + (match == upset)).arg(match));
        click(rounds, "Command2(0)");
    }

    /// Each event of the report with its bibs, from the winner's on.
    QStringList printedReport()
    {
        command(results, "subimp1(4)");
        print();
        const auto report = platform::readLines(platform::joined(installation().folders().impresio, "Acta_Pista.txt"));
        QStringList lines;
        for (const QString& line : report.value()) {
            const QStringList words = line.simplified().split(' ');
            if (line.startsWith("  Prova ") && words.size() == 2)
                lines << words[1] + ':';
            else if (words[0].toInt() > 0)
                lines.last() += ' ' + words[1];
        }
        return lines;
    }
};

TEST_F(TrackMeeting, APointsRaceAScratchAndASprintOfEight)
{
    startTheProgram();
    createMeeting();
    registerRiders();

    EXPECT_EQ(test::control<QLabel>(opened("Inici"), "Label9").text(), text::reunioDePista);
    click(opened("Inici"), "CommandTria(13)");
    enter("Puntuacion_1", "1\n2\n3\n4\n");
    enter("Scratch_1", "3\n4\n5\n");
    enter("Velocidad_1", "1\n2\n3\n4\n5\n6\n7\n8\n");
    click(opened("FormPista"), "Command3");

    // Two sprints of 5, 3, 2 and 1 points; bib 1 wins the first and the finish, and loses a lap.
    enterResults("Puntuacion_1", "1\n\n\n2\n\n\n3\n\n\n4\n\n\n");
    click(opened(results), "Command8");
    opened("FormSprints");
    typeOn("2\n1\n3\n4\n2\n\n3\n4\n1\n2\n\n");
    type(opened("FormSprints"), "Text3", "1");
    click(opened("FormSprints"), "Command3(0)");
    click(opened("FormSprints"), "Command1(0)");
    click(opened(results), "Command5(1)");
    EXPECT_EQ(listOf(results, {1, 2, 6, 7}), (QStringList{"1 3 0 8", "2 4 0 5", "3 2 0 2", "4 1 1 -13"}));

    enterResults("Scratch_1", "4\n001230\n\n5\n\n1\n3\n001231\n\n");

    QString flyingLaps;
    for (int bib = 1; bib <= 8; ++bib)
        flyingLaps += QString("%1\n000011%2%2%2\n").arg(bib).arg(bib);
    enterResults("Velocidad_1", flyingLaps);
    click(opened(results), "Command7");
    click(opened("FormVelocidad"), "Option1(4)");
    rideRound(4, 3); // bib 5 beats bib 4
    rideRound(2);
    rideRound(2, 0); // bib 2 beats bib 1
    click(opened("FormVelocidad"), "Command1");
    test::waitUntil([] { return test::control<QLabel>(opened(results), "Label8").text() == "CLASSIFICACIO"; });

    EXPECT_EQ(
        printedReport(), (QStringList{"Velocidad_1: 2 1 3 5 4 6 7 8", "Puntuacion_1: 3 4 2 1", "Scratch_1: 4 3 5"}));
    click(opened(results), "Command1");

    // Nobody has asked for the general classification.
    click(opened("Inici"), "CommandTria(3)");
    test::waitUntil([] { return !listOf("FormClassificacions", {3}).isEmpty(); });
    EXPECT_EQ(listOf("FormClassificacions", {3, 4, 10}),
        QStringList({"1 3 37", "2 4 34", "3 2 25", "4 1 20", "5 5 18", "6 6 6", "7 7 5", "8 8 4"}));
    const auto list
        = platform::readLines(platform::joined(installation().folders().impresio, "Clasificacion-General-UCI.txt"));
    EXPECT_TRUE(list->filter("VIDAL").first().endsWith(" 37")) << list->join('\n').toStdString();
    EXPECT_TRUE(list->contains(" TODOS: Velocidad_1, Puntuacion_1, Scratch_1")) << list->join('\n').toStdString();
    EXPECT_TRUE(test::control<QLabel>(opened("FormClassificacions"), "bandDetail")
                    .text()
                    .endsWith(" - TODOS: Velocidad_1, Puntuacion_1, Scratch_1"));

    const QString& meetings = installation().folders().pista;
    common::Race elsewhere(installation(), platform::joined(meetings, platform::folderNames(meetings).first()));
    elsewhere.store({},
        [](platform::Transaction& transaction) { transaction.run("UPDATE Scratch_1 SET retirat='R' WHERE dorsal=4"); });
    const auto& message = test::control<QLabel>(opened("FormClassificacions"), "message");
    test::waitUntil([&] { return message.text().contains(text::resultsAreOld); }); // lacking what was put right there
    click(opened("FormClassificacions"), "Command2(4)");
    endTheProgram();
}

}
