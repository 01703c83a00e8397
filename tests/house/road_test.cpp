#include "house/walk.h"
#include "support/desk/hands.h"

#include <QLabel>

namespace house {

namespace {

constexpr Entrant licenceHolders[] = {
    {"1", "biel", "soler", "2001"},
    {"2", "nil", "costa", "2002"},
};
constexpr Entrant newcomers[] = {
    {"3", "oriol", "vidal", "1001"},
    {"4", "marc", "roca", "1002"},
    {"5", "pau", "güell", "1003"},
    {"6", "iván", "muñoz", "1004"},
    {"7", "àlex", "serra", "1005"},
};

}

/// A road race as its officials live it, from the first start of the program to the sheet on
/// the wall, with their keys and in their windows.
class Road : public Walk {
protected:
    void enterTheLicenceHolders()
    {
        command("Inici", "subMaster2(1)");
        for (const Entrant& rider : licenceHolders) {
            test::click(test::opened("formLlistatMaster"), "Toolbar1(7)");
            fillInTheForm(rider);
        }
        test::click(test::opened("formLlistatMaster"), "Command2(3)");
    }

    void createTheRace()
    {
        test::click(test::opened("Inici"), "Command2");
        test::type(test::opened("Inici"), "Text7", "Trofeu de Vallverd\n\n");

        QWidget& data = test::opened("FormDadesInicials");
        test::type(data, "Text1(1)", "c.c. vallverd\n");
        test::type(data, "Text1(4)", "vallverd\n");
        test::type(data, "Text1(7)", "120\n");
        test::choose(data, "ComboCategoria", "ELITES_SUB23");
        test::click(data, "Command5");
        test::click(test::opened("DatosDesempates"), "Command1");
        test::click(test::opened("FormDadesInicials"), "Command5");
    }

    void registerTheRiders()
    {
        test::click(test::opened("Inici"), "CommandTria(1)");
        const auto enter
            = [](const QString& bib) { test::type(test::opened("formLlistatMaster"), "TexteEntrada", bib + '\n'); };
        for (const Entrant& rider : licenceHolders)
            enter(rider.bib);
        for (const Entrant& rider : newcomers) {
            enter(rider.bib);
            fillInTheForm(rider);
        }
    }

    void enterTheFinish()
    {
        test::click(test::opened("formLlistatMaster"), "Command2(1)");
        QWidget& finish = test::opened("FormEntrada");
        test::type(finish, "Text1(0)", "3\n030010\n6\n030012\n");
        test::click(finish, "Option2(1)"); // who cannot be told apart
        test::type(finish, "Text1(0)", "2\n1\n");
        test::click(finish, "Option2(0)");
        test::type(finish, "Text1(0)", "7\n030145\n4\n031500\n");
        test::click(finish, "Toolbar1(10)"); // withdrawn
        test::type(finish, "Text1(0)", "5\n");
        EXPECT_EQ(test::control<QLabel>(finish, "StatusBar1(3)").text(), "Retirats 1");
    }

    /// Place, bib and time of everybody who is listed.
    static QStringList classification() { return listOf("FormClassificacions", {3, 4, 10}); }
};

TEST_F(Road, FromTheFirstStartToTheSheetOnTheWall)
{
    startTheProgram();
    enterTheLicenceHolders();
    createTheRace();
    registerTheRiders();
    enterTheFinish();
    test::click(test::opened("FormEntrada"), "Command2(3)");
    const QStringList expected
        = {"1 3 03:00:10", "2 6 03:00:12", "3 1 03:00:12", "3 2 03:00:12", "5 7 03:01:45", "6 4 03:15:00"};
    EXPECT_EQ(classification(), expected);

    command("FormClassificacions", "subimpresionn(3)");
    print();

    test::click(test::opened("FormClassificacions"), "Command2(4)");
    endTheProgram();
    startTheProgram();
    QWidget& office = test::opened("Inici");
    test::press(Qt::Key_Down);
    test::press(Qt::Key_Return);
    EXPECT_EQ(test::control<QLabel>(office, "Label5").text(), "Trofeu de Vallverd");
    test::click(office, "CommandTria(3)");
    EXPECT_EQ(classification(), expected);
    test::click(test::opened("FormClassificacions"), "Command2(4)");
    endTheProgram();
}

}
