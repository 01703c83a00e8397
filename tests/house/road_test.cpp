#include "platform/ui/grid.h"
#include "shell/ui/program.h"
#include "support/clerk.h"
#include "support/desktop.h"
#include "support/drives.h"
#include "support/hands.h"
#include "support/printed.h"

#include <QAction>
#include <QApplication>
#include <QFile>
#include <QLabel>

namespace house {

namespace {

struct Entrant {
    const char* bib;
    const char* name;
    const char* surname;
    const char* licence;
};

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
class Road : public testing::Test {
protected:
    void SetUp() override { test::Drives::clear(); }

    void startTheProgram()
    {
        shell::open(common::tascor, installation_);
        test::opened("AAForm3");
        test::press(Qt::Key_Return);
        test::opened("Inici");
    }

    void endTheProgram()
    {
        test::opened("Inici").close();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }

    void command(const char* window, const char* name) { test::opened(window).findChild<QAction*>(name)->trigger(); }

    void fillInTheForm(const Entrant& rider)
    {
        QWidget& form = test::opened("FormEntradaDades");
        test::type(form, "Texto(0)",
            QString("%1\n%2\n%3\n\n%4\n\n\n").arg(rider.bib, rider.name, rider.surname, rider.licence));
        test::typeOn("19980312\n\nc.c. vallverd\n\n");
        test::click(form, "botoValidarDades");
    }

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
    QStringList classification()
    {
        auto& riders = test::control<platform::Grid>(test::opened("FormClassificacions"), "DataGrid1");
        test::waitUntil([&] { return riders.model()->rowCount() > 0; });
        QStringList lines;
        for (int row = 0; row < riders.model()->rowCount(); ++row) {
            QStringList cells;
            for (const int column : {3, 4, 10})
                cells << riders.model()->index(row, column).data().toString();
            lines << cells.join(' ');
        }
        return lines;
    }

    std::optional<common::Installation> installation_;
    test::Desktop desktop_;
    test::Clerk clerk_;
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
    test::click(test::opened("FormImpresioGeneral"), "botoImprimir");
    ASSERT_EQ(desktop_.opened.size(), 1);
    QFile sheet(desktop_.opened.front());
    EXPECT_TRUE(sheet.open(QFile::ReadOnly) && sheet.read(4) == "%PDF") << sheet.fileName().toStdString();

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
