#include "platform/ui/boxes/choice_box.h"
#include "setup/scales/prize_sets.h"
#include "setup/texts.h"
#include "setup/ui/scales/datos_premios.h"
#include "setup/ui/scales/premis_cursa.h"
#include "setup/ui/side_window_fixture.h"
#include "stored/texts.h"
#include "support/desk/clerk.h"

#include <QLabel>

namespace setup {

using platform::Answer;

class PremisTest : public SideWindowTest {
protected:
    /// One prize in the scale window that is open, and on to the next one.
    static void pay(const QString& amount)
    {
        test::type(test::opened("Datos_Puntos"), "Text1", "1\n" + amount + "\n\n");
    }
    static void leaveTable()
    {
        test::opened("Datos_Puntos");
        test::press(Qt::Key_Escape);
    }
};

TEST_F(PremisTest, TablesArePaidOneAfterTheOtherUntilTheOperatorLeaves)
{
    platform::Window::open(new PremisCursa(race_, {}, &opener_));
    QWidget& window = test::opened("PremisCursa");
    test::click(window, "editAll");
    pay("300");
    pay("60,5");
    leaveTable();
    test::opened("PremisCursa");
    EXPECT_EQ(test::control<QLabel>(window, "bandNote").text(), "360,5 €");
    EXPECT_EQ(calculaTotalPremis(race_->folder()), 360.5);
}

TEST_F(PremisTest, SaysWhatEachRaceOfTheEventPays)
{
    Scale scale;
    scale.places = {50};
    scale.write(race_->file("Equipos.prm"), Scale::Layout::prizes);
    const auto note = [&] {
        platform::Window::open(new PremisCursa(race_, {}, &opener_));
        QWidget& window = test::opened("PremisCursa");
        const QString shown = test::control<QLabel>(window, "bandNote").text();
        test::click(window, "Command5");
        return shown;
    };
    EXPECT_EQ(note(), "50 €");
    race_->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    EXPECT_EQ(note(), text::prizesInEachRace.with("50 €", "Equipos"));
    race_->changeRecord([](common::RegistreCursa& record) { record.clasMuntanya = "S"; });
    for (const QString& table : {text::muntanya.trimmed(), generalIndividual})
        scale.write(race_->file(table + ".prm"), Scale::Layout::prizes);
    EXPECT_EQ(note(), text::prizesInEachRace.with("150 €", "Equipos, " + text::muntanya.trimmed()));
}

TEST_F(PremisTest, SaysAtOnceThatASchoolsEventPaysItsTeamsOnly)
{
    race_->changeRecord([](common::RegistreCursa& record) { record.categoriaCursa = "ESCUELAS"; });
    platform::Window::open(new PremisCursa(race_, {}, &opener_));
    auto& window = dynamic_cast<platform::Window&>(test::opened("PremisCursa"));
    EXPECT_EQ(window.said(), "");
    test::click(window, "editAll");
    pay("20"); // the general
    pay("50"); // the teams
    leaveTable();
    test::opened("PremisCursa");
    EXPECT_EQ(window.said(), text::prizesNotPaid.with(generalIndividual));
}

TEST_F(PremisTest, AFreeTableTakesTheNameOfItsCategoriesAndPaysNobodyWithoutThem)
{
    Scale former;
    former.places = {60};
    former.write(race_->file("Categories 1.prm"), Scale::Layout::prizes);
    platform::Window::open(new PremisCursa(race_, {}, &opener_));
    QWidget& window = test::opened("PremisCursa");
    auto& tables = test::control<platform::Grid>(window, "Combo3");
    tables.setFocus();
    tables.goTo(4);
    test::press(Qt::Key_Return);
    auto& table = dynamic_cast<platform::Window&>(test::opened("Datos_Puntos"));
    test::click(table, "Command1");
    EXPECT_EQ(table.said(), text::prizesWantCategories);
    test::click(table, "Command4");
    QWidget& picker = test::opened("FormTriaCategories");
    test::press(Qt::Key_Down);
    test::press(Qt::Key_Space);
    test::click(picker, "BotoAceptar");
    test::opened("Datos_Puntos");
    test::typeOn("1\n50\n\n");
    test::opened("PremisCursa");
    EXPECT_EQ(PrizeList::read(race_->folder())->taules[4], PrizeTable::of(common::CategorySet({"SUB23"})));
    EXPECT_EQ(calculaTotalPremis(race_->folder()), 50);

    tables.setFocus();
    tables.goTo(4);
    test::press(Qt::Key_Return);
    test::click(test::opened("Datos_Puntos"), "Command4");
    QWidget& pickedAnew = test::opened("FormTriaCategories");
    test::press(Qt::Key_Space);
    test::click(pickedAnew, "BotoAceptar");
    test::click(test::opened("Datos_Puntos"), "Command1");
    test::opened("PremisCursa");
    EXPECT_EQ(PrizeList::read(race_->folder())->taules[4], PrizeTable::of(common::CategorySet({"ELITE", "SUB23"})));
    EXPECT_EQ(calculaTotalPremis(race_->folder()), 50);
}

TEST_F(PremisTest, ASetIsSavedUnderANameThatIsAskedForTwiceWhenItIsTaken)
{
    test::Clerk clerk;
    platform::Window::open(new PremisCursa(race_, {}, &opener_));
    QWidget& window = test::opened("PremisCursa");
    clerk.enters(text::entraNomDirectoriOnGuardaranPremis, "Copa");
    test::click(window, "Command4");
    clerk.enters(text::entraNomDirectoriOnGuardaranPremis, "Copa");
    clerk.answers(text::prizeSetExists, Answer::cancel);
    test::click(window, "Command4");
    EXPECT_EQ(prizeSets(installation()), QStringList("Copa"));

    clerk.answers(text::copiaDePremios, Answer::ok);
    test::click(window, "Command2");
    test::opened("Datos_Premios");
    test::press(Qt::Key_Return);
    test::opened("PremisCursa");
}

TEST_F(PremisTest, SetsAreMadeRenamedAndRemovedWithoutARace)
{
    test::Clerk clerk;
    platform::Window::open(new Datos_Premios(installation(), {}, &opener_));
    QWidget& window = test::opened("Datos_Premios");
    clerk.enters(text::entraNomFitxerOnVolsDesar, "Cadets");
    auto& categories = test::control<platform::ChoiceBox>(window, "ComboCategoria");
    categories.setText("CADETES");
    Q_EMIT categories.activated(categories.currentIndex());
    pay("40");
    leaveTable();
    test::opened("Datos_Premios");
    EXPECT_EQ(calculaTotalPremis(prizeSetFolder(installation(), "Cadets")), 40);

    clerk.enters(text::entraNomQueVols, "Cadets 2026");
    test::click(window, "menu1(2)");
    EXPECT_EQ(prizeSets(installation()), QStringList("Cadets 2026"));
    clerk.answers(text::estaSegurEliminarElsPremis, Answer::ok);
    test::click(window, "menu1(1)");
    EXPECT_TRUE(prizeSets(installation()).isEmpty());
}

}
