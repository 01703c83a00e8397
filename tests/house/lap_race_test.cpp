#include "challenge/texts.h"
#include "house/walk.h"
#include "mtb/texts.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/ui/grids/grid.h"
#include "platform/ui/grids/tick_grid.h"
#include "setup/texts.h"
#include "shell/race_lists.h"
#include "support/desk/hands.h"

#include <QComboBox>
#include <QPlainTextEdit>
#include <QTabBar>

namespace house {

using platform::Answer;
using test::click;
using test::opened;
using test::type;

/// A lap race from its set-up to the printed lap times and the standings of its challenge: elite riders with three
/// laps, and juniors who start two minutes later for two.
class LapRace : public Walk {
protected:
    static QWidget& console() { return opened("FormRavodBTT"); }
    static platform::Grid& passes() { return test::control<platform::Grid>(console(), "MSFlexGrid1"); }

    void createTheRace()
    {
        test::control<QTabBar>(opened("Inici"), "TabStrip1").setCurrentIndex(int(shell::List::challenges));
        click(opened("Inici"), "Command2");
        type(opened("Inici"), "Text7", "Copa de la Serra\n");
        click(opened("Inici"), "Command27(0)");
        click(opened("Inici"), "Command2");
        type(opened("Inici"), "Text7", "Open de Vallverd\n\n");
        test::choose(opened("Datoschallenges"), "ComboCategoria", "MOUNTAIN_BIKE");
        clerk_.enters(text::entraTitolFitxerPuntsIndividualSegons, "Copa");
        test::choose(opened("Datoschallenges"), "Combo1", text::entrarPuntuacionsNoves);
        type(opened("Datos_Puntos"), "Text1", "5\n25\n20\n16\n13\n11\n\n");
        click(opened("Datoschallenges"), "Command2");
        click(opened("DatosDesempates"), "Command1");
        QWidget& data = opened("FormDadesInicials");
        type(data, "Text1(1)", "c.c. vallverd\n");
        type(data, "Text1(4)", "vallverd\n");
        click(data, "Option1(2)");
        click(data, "Command6");
        setUpTheGroups();
        click(opened("FormDadesInicials"), "Command5");
    }

    static void pickCategory(const QString& code)
    {
        click(opened("FormBTT"), "Command2");
        auto& list = test::control<platform::TickGrid>(opened("FormTriaCategories"), "ComboCategories");
        const auto line
            = std::ranges::find_if(list.lines(), [&](const auto& each) { return each.cells.first() == code; });
        list.setFocus();
        list.goTo(int(line - list.lines().begin()));
        test::press(Qt::Key_Space);
        test::press(Qt::Key_Return);
    }

    void setUpTheGroups()
    {
        clerk_.answers(text::compteCanviesNumeroTascorBorraraTot, Answer::ok);
        test::choose(opened("FormBTT"), "Combo2", "2");
        click(opened("FormBTT"), "Option1(1)");
        type(opened("FormBTT"), "Text2(1)", "3\n15\n");
        pickCategory("ELITE");
        test::control<QTabBar>(opened("FormBTT"), "TabStrip1").setCurrentIndex(1);
        type(opened("FormBTT"), "Text22(1)", "2\n10\n2");
        pickCategory("JUNIO");
        click(opened("FormBTT"), "Command1(0)");
    }

    static void enterRider(const Entrant& rider, const QString& category)
    {
        auto& box = test::control<QComboBox>(opened("FormEntradaDades"), "ComboCategoria");
        const int age = category == u"JUNIO" ? 17 : 26;
        QWidget& form = opened("FormEntradaDades");
        type(form, "Texto(0)",
            QString("%1\n%2\n%3\n\n%4\n\n\n").arg(rider.bib, rider.name, rider.surname, rider.licence));
        test::typeOn(QString::number(QDate::currentDate().year() - age) + "0312\n\nc.c. vallverd\n\n");
        test::choose(form, "ComboCategoria", box.itemText(box.findText(category, Qt::MatchStartsWith)));
        click(form, "botoValidarDades");
    }

    void registerTheRiders()
    {
        click(opened("Inici"), "CommandTria(1)");
        const std::pair<Entrant, QString> riders[]
            = {{{"1", "biel", "soler", "2001"}, "ELITE"}, {{"2", "nil", "costa", "2002"}, "ELITE"},
                {{"3", "oriol", "vidal", "2003"}, "ELITE"}, {{"21", "marc", "roca", "2004"}, "JUNIO"}};
        for (const auto& [rider, category] : riders) {
            type(opened("formLlistatMaster"), "TexteEntrada", QString(rider.bib) + '\n');
            enterRider(rider, category);
        }
        click(opened("formLlistatMaster"), "Command2(3)");
    }

    /// The walk cannot wait for the riders, so the times are typed over those of the clock.
    static void giveTimes(const QStringList& times)
    {
        for (int row = 0; row < times.size(); ++row) {
            passes().editCell(row, 6);
            test::typeOn(times[row] + u'\n');
        }
        test::press(Qt::Key_Escape);
    }

    static void rideLap(const QString& bibs, const QStringList& times)
    {
        type(console(), "Text1", bibs);
        giveTimes(times);
    }

    void changeLap()
    {
        clerk_.answers(text::compteSiContinuaCanviaraDeVolta, Answer::ok);
        click(console(), "Command5(0)");
    }

    /// Of each rider his bib and all that stands behind his team.
    QStringList printedLapTimes()
    {
        command("FormRavodBTT", "subimp(5)");
        print();
        const QString file = platform::joined(installation().folders().impresio, "Total-tiempos-BTT.txt");
        QStringList rows = platform::readLines(file)->filter("  -  00:");
        for (QString& row : rows)
            row = QString(row.mid(6, 4) + row.mid(63)).simplified();
        rows.sort();
        return rows;
    }
};

TEST_F(LapRace, FromTheSetUpToThePrintedLapTimesAndTheStandings)
{
    startTheProgram();
    createTheRace();
    registerTheRiders();
    click(opened("Inici"), "CommandTria(5)");
    console();
    test::press(Qt::Key_Return);

    // Bib 2 is missed, and nobody has registered 22.
    rideLap("1\n21\n22\n3\n", {"001000", "001300", "001330", "001600"});
    changeLap();
    rideLap("1\n2\n22\n21\n", {"002030", "002100", "002400", "002430"});

    passes().setFocus();
    passes().goTo(2);
    test::press(Qt::Key_Return);
    enterRider({"22", "pau", "serra", "2005"}, "JUNIO");

    test::choose(console(), "Combo2", "1");
    passes().setFocus();
    passes().goTo(1);
    test::press(Qt::Key_Insert);
    test::typeOn("2\n");
    giveTimes({"001000", "001020"});
    test::press(Qt::Key_Escape); // back to the lap in work

    changeLap();
    rideLap("2\n1\n3\n", {"003000", "003040", "003300"});
    EXPECT_EQ(printedLapTimes(),
        (QStringList{
            "1 00:10:00 00:10:30 00:10:10 - 00:30:40",
            "2 00:10:20 00:10:40 00:09:00 - 00:30:00",
            "21 00:11:00 00:11:30 --:--:-- - 00:22:30",
            "22 00:11:30 00:10:30 --:--:-- - 00:22:00",
            "3 00:16:00 --:--:-- 00:17:00 - 00:33:00",
        }));

    command("FormRavodBTT", "Command6");
    test::choose(opened("FormDatosChallenge"), "Combo1", "Copa");
    click(opened("FormDatosChallenge"), "Command1(0)");
    EXPECT_EQ(listOf("FormClassificacions", {4, 10}), (QStringList{"2 00:30:00", "1 00:30:40", "3 00:33:00"}));
    click(opened("FormClassificacions"), "Command5(2)");
    test::waitUntil([] { return listOf("FormClassificacions", {4, 10}) == QStringList{"22 00:22:00", "21 00:22:30"}; });
    click(opened("FormClassificacions"), "Command2(4)");
    click(opened("Inici"), "CommandTria(10)");
    const auto& remarks = test::control<QPlainTextEdit>(opened("FormFerClasChallenge"), "remarks");
    test::waitUntil([&] { return remarks.toPlainText().contains(text::generalsOfTheirOwn); });
    click(opened("FormFerClasChallenge"), "continue");
    EXPECT_EQ(listOf("FormClasChallenges", {2, 7}), (QStringList{"2 25", "22 25", "1 20", "21 20", "3 16"}))
        << "each group scores by itself";
    click(opened("FormClasChallenges"), "Command2(4)");
    endTheProgram();
}

}
