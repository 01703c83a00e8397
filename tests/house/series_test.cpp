#include "challenge/texts.h"
#include "house/walk.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/ui/grids/grid.h"
#include "platform/ui/windows/window.h"
#include "setup/texts.h"
#include "shell/race_lists.h"
#include "shell/texts.h"
#include "support/desk/hands.h"
#include "timetrial/texts.h"

#include <QLabel>
#include <QPlainTextEdit>
#include <QTabBar>

namespace house {

using test::click;
using test::opened;
using test::type;

namespace {

constexpr Entrant riders[] = {
    {"1", "biel", "soler", "2001"},
    {"2", "nil", "costa", "2002"},
    {"3", "oriol", "vidal", "2003"},
    {"4", "marc", "roca", "2004"},
};

constexpr auto kmOfStage = "Text1(9)", kmOfRace = "Text1(7)";

}

/// A series from its creation to its printed general.
class Series : public Walk {
protected:
    void createSeries(shell::List list, const QString& name)
    {
        test::control<QTabBar>(opened("Inici"), "TabStrip1").setCurrentIndex(int(list));
        click(opened("Inici"), "Command2");
        type(opened("Inici"), "Text7", name + '\n');
        click(opened("Inici"), "Command27(0)");
    }

    void createRace(const QString& title)
    {
        click(opened("Inici"), "Command2");
        type(opened("Inici"), "Text7", title + "\n\n");
    }

    void setUpRace(const char* distanceBox, std::optional<common::RaceType> raceType = {})
    {
        click(opened("DatosDesempates"), "Command1");
        QWidget& data = opened("FormDadesInicials");
        type(data, "Text1(1)", "c.c. vallverd\n");
        type(data, "Text1(4)", "vallverd\n");
        type(data, distanceBox, "120\n");
        if (raceType) {
            clerk_.answers(text::compteCanviarModalitatCursaCarreguen, platform::Answer::ok);
            test::choose(data, "ComboModalitat", installation().word(*raceType));
        }
        click(data, "Command5");
    }

    void chooseRace(int number)
    {
        auto& list = test::control<platform::Grid>(opened("Inici"), "Dir1");
        list.setFocus();
        list.goTo(number - 1);
        test::press(Qt::Key_Return);
    }

    /// Those whom the series knows need only their bib. Leaves the list for the finish.
    void registerRiders(std::initializer_list<int> bibs, int known = 0)
    {
        click(opened("Inici"), "CommandTria(1)");
        for (const int bib : bibs) {
            type(opened("formLlistatMaster"), "TexteEntrada", QString::number(bib) + '\n');
            if (bib > known)
                fillInTheForm(riders[bib - 1]);
        }
        click(opened("formLlistatMaster"), "Command2(1)");
    }

    void leaveTheClassification()
    {
        listOf("FormClassificacions", {0});
        click(opened("FormClassificacions"), "Command2(4)");
    }

    /// Place, bib, and time or points, once this job of the main window has shown them.
    QStringList standingsBy(const char* job)
    {
        click(opened("Inici"), job);
        return listOf("FormClasChallenges", {1, 2, 7});
    }

    void leaveTheStandings() { click(opened("FormClasChallenges"), "Command2(4)"); }

    /// The rows of the general on paper, without their blanks.
    QStringList printedGeneral(int rows)
    {
        command("FormClasChallenges", "subimpres(6)");
        print();
        const QString file = platform::joined(installation().folders().impresio, "Clasificacion-Challenge-Puntos.txt");
        QStringList lines = platform::readLines(file)->filter(".- ").mid(0, rows);
        for (QString& line : lines)
            line = line.simplified();
        return lines;
    }
};

TEST_F(Series, ThreeStagesWithAWithdrawalBonusesAndACorrectedFirstStage)
{
    startTheProgram();
    createSeries(shell::List::voltes, "Volta a la Vall");
    createRace("Etapa 1");
    QWidget& settings = opened("Datoschallenges");
    test::choose(settings, "ComboCategoria", "ELITES_SUB23");
    click(settings, "Check1(0)");
    type(settings, "Text2(0)", "10\n6\n4");
    click(settings, "Command2");
    setUpRace(kmOfStage);
    registerRiders({1, 2, 3, 4});
    type(opened("FormEntrada"), "Text1(0)", "1\n030000\n2\n030005\n3\n030030\n4\n030200\n");
    click(opened("FormEntrada"), "Command2(3)");
    leaveTheClassification();
    EXPECT_EQ(
        standingsBy("CommandTria(10)"), (QStringList{"1 1 02:59:50", "2 2 02:59:59", "3 3 03:00:26", "4 4 03:02:00"}));
    leaveTheStandings();

    createRace("Etapa 2");
    setUpRace(kmOfStage);
    click(opened("Inici"), "CommandTria(2)");
    type(opened("FormEntrada"), "Text1(0)", "2\n040000\n3\n040000\n1\n040010\n");
    click(opened("FormEntrada"), "Toolbar1(10)"); // withdrawn
    type(opened("FormEntrada"), "Text1(0)", "4\n");
    click(opened("FormEntrada"), "Command2(3)");
    leaveTheClassification();
    EXPECT_EQ(standingsBy("CommandTria(10)"), (QStringList{"1 2 06:59:49", "2 1 06:59:56", "3 3 07:00:20"}));
    leaveTheStandings();

    createRace("Etapa 3");
    setUpRace(kmOfStage);
    click(opened("Inici"), "CommandTria(2)");
    EXPECT_EQ(test::control<QLabel>(opened("FormEntrada"), "StatusBar1(3)").text(), "Retirats 1");
    type(opened("FormEntrada"), "Text1(0)", "3\n020000\n1\n020003\n2\n020003\n");
    click(opened("FormEntrada"), "Command2(3)");
    leaveTheClassification();
    EXPECT_EQ(standingsBy("CommandTria(10)"), (QStringList{"1 2 08:59:48", "2 1 08:59:53", "3 3 09:00:10"}));
    leaveTheStandings();

    // The jury finds that bib 2 lost twenty seconds more on the first day.
    chooseRace(1);
    click(opened("Inici"), "CommandTria(2)");
    test::control<platform::Grid>(opened("FormEntrada"), "DataGrid1").goTo(1);
    command("FormEntrada", "submodificar(7)");
    test::typeOn("030025\n");
    click(opened("FormEntrada"), "Command2(3)");
    leaveTheClassification();
    chooseRace(3);
    click(opened("Inici"), "CommandTria(3)");
    leaveTheClassification();
    EXPECT_EQ(standingsBy("CommandTria(12)"), (QStringList{"1 1 08:59:53", "2 2 09:00:08", "3 3 09:00:10"}));

    EXPECT_EQ(printedGeneral(3),
        (QStringList{"1.- 1 SOLER,Biel ELITE C.C. VALLVERD 08:59:53-000",
            "2.- 2 COSTA,Nil ELITE C.C. VALLVERD 09:00:08-000 a 15",
            "3.- 3 VIDAL,Oriol ELITE C.C. VALLVERD 09:00:10-000 a 17"}));
    leaveTheStandings();
    const QString tour = platform::joined(installation().folders().volta, "001 Volta a la Vall");
    const QString lastStage = platform::joined(tour, platform::folderNames(tour).last());
    QStringList starters;
    const QStringList order = platform::readLines(platform::joined(lastStage, "Orden CRI general.cri")).value();
    for (const QString& line : order)
        starters << line.section(u',', 3, 3);
    EXPECT_EQ(starters, (QStringList{"3", "2", "1"}));
    endTheProgram();
}

TEST_F(Series, ATimeTrialAndATeamTimeTrialAsStages)
{
    startTheProgram();
    createSeries(shell::List::voltes, "Volta a la Vall");
    createRace("Etapa 1");
    test::choose(opened("Datoschallenges"), "ComboCategoria", "ELITES_SUB23");
    click(opened("Datoschallenges"), "Command2");
    setUpRace(kmOfStage);
    registerRiders({1, 2, 3, 4});
    type(opened("FormEntrada"), "Text1(0)", "1\n030000\n2\n030005\n3\n030030\n4\n030200\n");
    click(opened("FormEntrada"), "Command2(3)");
    leaveTheClassification();
    standingsBy("CommandTria(10)");
    leaveTheStandings();

    const auto makeOrder = [&](const char* way) {
        click(opened("Inici"), "CommandTria(6)");
        opened("Frame2");
        test::typeOn("1000\n000100\n\n");
        command("FormRavod", "Command1");
        click(opened("Frame1"), way);
        click(opened("Frame1"), "Command4(0)");
    };

    // They start a minute apart, the leader last; bib 4 never arrives.
    const QString tour = platform::joined(installation().folders().volta, "001 Volta a la Vall");
    const QString firstStage = platform::joined(tour, platform::folderNames(tour).last());
    createRace("Etapa 2");
    setUpRace(kmOfStage, common::RaceType::contrarrellotgeIndividual);
    clerk_.chooses(text::ordreSegonsUnaCursaDeterminada,
        platform::realPath(platform::joined(firstStage, "Orden CRI general.cri")));
    makeOrder("Option1(3)");
    type(opened("FormRavod"), "Text3", "3\n00210050\n2\n00224025\n1\n00235000\n");
    command("FormRavod", "Command6");
    leaveTheClassification();
    EXPECT_EQ(standingsBy("CommandTria(10)"), (QStringList{"1 3 03:20:30", "2 2 03:20:45", "3 1 03:20:50"}));
    leaveTheStandings();

    createRace("Etapa 3");
    setUpRace(kmOfStage, common::RaceType::contrarrellotgeEquips);
    makeOrder("Option1(0)");
    click(opened("Frame14"), "Option5(1)");
    click(opened("Frame14"), "Command30");
    type(opened("FormRavod"), "Text3", "1\n00300000\n");
    auto& team = test::control<platform::Grid>(opened("FormCorredorsEquip"), "MSFlexGrid3");
    ASSERT_EQ(team.model()->rowCount(), 3);
    ASSERT_EQ(team.model()->index(2, 1).data().toString(), "3");
    team.editCell(2, 4);
    test::typeOn("00310000\n");
    click(opened("FormCorredorsEquip"), "Command30");
    command("FormRavod", "Command6");
    leaveTheClassification();
    EXPECT_EQ(standingsBy("CommandTria(10)"), (QStringList{"1 2 03:50:45", "2 1 03:50:50", "3 3 03:51:30"}));
    leaveTheStandings();
    endTheProgram();
}

TEST_F(Series, ACupByPointsWithALateJoiner)
{
    startTheProgram();
    createSeries(shell::List::challenges, "Copa de la Vall");
    createRace("Cursa 1");
    test::choose(opened("Datoschallenges"), "ComboCategoria", "ELITES_SUB23");
    clerk_.enters(text::entraTitolFitxerPuntsIndividualSegons, "Copa");
    test::choose(opened("Datoschallenges"), "Combo1", text::entrarPuntuacionsNoves);
    type(opened("Datos_Puntos"), "Text1", "3\n25\n20\n16\n\n");
    click(opened("Datoschallenges"), "Command2");

    const auto ride = [&](const QString& finish) {
        type(opened("FormEntrada"), "Text1(0)", finish);
        click(opened("FormEntrada"), "Command2(3)");
        test::choose(opened("FormDatosChallenge"), "Combo1", "Copa");
        click(opened("FormDatosChallenge"), "Command1(0)");
        leaveTheClassification();
    };
    setUpRace(kmOfRace);
    registerRiders({1, 2, 3});
    ride("1\n030000\n2\n030005\n3\n030030\n");
    click(opened("Inici"), "CommandTria(10)");
    const auto& remarks = test::control<QPlainTextEdit>(opened("FormFerClasChallenge"), "remarks");
    test::waitUntil([&] { return remarks.toPlainText().contains(text::teamsNeedScale); });
    click(opened("FormFerClasChallenge"), "continue");
    EXPECT_EQ(listOf("FormClasChallenges", {1, 2, 7}), (QStringList{"1 1 25", "2 2 20", "3 3 16"}));
    leaveTheStandings();

    createRace("Cursa 2");
    setUpRace(kmOfRace);
    registerRiders({2, 3, 4}, 3);
    ride("4\n020000\n3\n020005\n2\n020030\n");
    // Of two with the same points and the same best places, the better one in the last race goes first.
    EXPECT_EQ(standingsBy("CommandTria(10)"), (QStringList{"1 3 36", "2 2 36", "3 4 25", "4 1 25"}));
    EXPECT_EQ(printedGeneral(4).mid(2),
        (QStringList{
            "3.- 4 ROCA,Marc ELITE C.C. VALLVERD 25 - 000 025", "4.- 1 SOLER,Biel ELITE C.C. VALLVERD 25 - 025 000"}));
    leaveTheStandings();

    command("Inici", "subopes2(3)");
    clerk_.enters(text::posarCognomPartSortiraLlistatTotes, "roc");
    click(opened("Frame6"), "BotoAceptar");
    opened("formRichText").close();
    const QString cup = platform::joined(installation().folders().challenge, "001 Copa de la Vall");
    EXPECT_EQ(platform::readLines(platform::joined(cup, "nom_Corredors.txt"))->filter("ROCA").size(), 1);
    endTheProgram();
}

}
