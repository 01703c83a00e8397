#include "setup/ui/office/datos_mantenimiento.h"

#include "common/texts.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/ui/grids/grid.h"
#include "racedata/categories/category_table.h"
#include "setup/texts.h"
#include "setup/ui/categories/form_categories.h"
#include "support/desk/clerk.h"
#include "support/desk/hands.h"
#include "support/office.h"

#include <QAbstractButton>
#include <QLineEdit>

namespace setup {

using common::GeneralSettings;

class DatosMantenimientoTest : public test::Office {
protected:
    void SetUp() override
    {
        Office::SetUp();
        test::show(opener_);
    }
    template <class Opened, class Subject>
    QWidget& open(const Subject& subject, const char* name)
    {
        gone_ = false;
        platform::Window::open(new Opened(subject, {&opener_, [this] { gone_ = true; }}, &opener_));
        return test::opened(name);
    }
    QWidget& open() { return open<Datos_Mantenimiento>(installation(), "Datos_Mantenimiento"); }
    void untilGone()
    {
        test::waitUntil([this] { return gone_; });
    }
    GeneralSettings stored() { return GeneralSettings::read(installation().folders()); }
    QString path() { return platform::joined(installation().folders().dades, "datos_Generales.dat"); }

    platform::Window opener_{"FormProva"};
    bool gone_ = false;
};

TEST_F(DatosMantenimientoTest, WhatIsTypedIsStoredAndTheRestOfTheFileStays)
{
    const GeneralSettings before = stored();
    QWidget& window = open();
    test::type(window, "Text1(4)", "Vall, Alta");
    test::click(window, "Option2(2)");
    test::click(window, "Option3(1)");
    test::click(window, "Option4(1)");
    test::click(window, "Command1");
    untilGone();
    GeneralSettings expected = before;
    expected.delegacio = "Vall, Alta";
    expected.idiomaImpresio = "ingles";
    expected.carpetaIdioma = "C:\\Brunvel\\datos\\ingles\\";
    expected.modeImpresioEquip = 1;
    EXPECT_EQ(stored(), expected);
    EXPECT_EQ(platform::readItems(path())->size(), 20);
    EXPECT_EQ(common::Installation::open(common::tascor).tipusDNI(), 1);

    EXPECT_EQ(test::control<QLineEdit>(open(), "Text1(4)").text(), "Vall, Alta");
    test::click(test::opened("Datos_Mantenimiento"), "Command1");
    untilGone();
    EXPECT_EQ(stored(), expected);
}

TEST_F(DatosMantenimientoTest, ALanguageThatIsNotOfferedStaysUntilAnotherIsChosen)
{
    GeneralSettings settings = stored();
    settings.idiomaImpresio = "galego";
    settings.write(installation().folders());
    test::click(open(), "Command1");
    untilGone();
    EXPECT_EQ(stored(), settings);
}

TEST_F(DatosMantenimientoTest, LeftWithEscNothingIsStoredAndACutFileHasItsDefaults)
{
    platform::writeLines(path(), {"Federación", "F"});
    QWidget& window = open();
    EXPECT_TRUE(test::control<QAbstractButton>(window, "Option2(0)").isChecked());
    EXPECT_FALSE(dynamic_cast<platform::Window&>(window).said().isEmpty());
    test::type(window, "Text1(4)", "Vallverd");
    test::Clerk clerk;
    clerk.answers(text::leaveUnstored, platform::Answer::yes);
    test::press(Qt::Key_Escape);
    untilGone();
    EXPECT_EQ(platform::readItems(path()), QStringList({"Federación", "F"}));
}

TEST_F(DatosMantenimientoTest, CategoriesAreChangedAndAddedAndKeepTheirCodesApart)
{
    const QString masters = platform::joined(installation().folders().masters, "masters.mdb");
    const int count = platform::Database(masters).number("SELECT count(*) FROM categorias");
    QWidget& window = open<FormCategories>(masters, "FormCategories");
    test::click(window, "newCategory");
    test::type(window, "categoria", "alevi");
    test::click(window, "Command1");
    EXPECT_FALSE(dynamic_cast<platform::Window&>(window).said().isEmpty());
    test::type(window, "categoria", "e-biķ"); // files of the race will say K
    test::click(window, "MOUNTAIN_BIKE");
    test::click(window, "newCategory"); // left without a code: it is none
    test::click(window, "Command1");
    untilGone();

    const platform::Database database(masters);
    EXPECT_EQ(database.number("SELECT count(*) FROM categorias"), count + 1);
    const auto open = racedata::categoriesOpenTo(database, "MOUNTAIN_BIKE");
    EXPECT_EQ(open.back().categoria, "E-BIK");
}

TEST_F(DatosMantenimientoTest, ACategoryThatAnotherComputerHasDeletedIsNamedWhenItIsChanged)
{
    const QString masters = platform::joined(installation().folders().masters, "masters.mdb");
    QWidget& window = open<FormCategories>(masters, "FormCategories");
    const auto removeFirst = [&] {
        platform::Database database(masters);
        platform::Transaction transaction(database);
        transaction.run("DELETE FROM categorias WHERE id=(SELECT id FROM categorias ORDER BY orden,id LIMIT 1)");
        transaction.commit();
    };
    const auto shown = [&](const char* box) { return test::control<QLineEdit>(window, box).text(); };
    const QString code = shown("categoria");
    test::type(window, "titulo", "Nova");
    removeFirst();
    test::press(Qt::Key_Escape);
    EXPECT_EQ(dynamic_cast<platform::Window&>(window).said(), text::categoryIsGone.with(code));
    EXPECT_NE(shown("categoria"), code);
    auto& grid = test::control<platform::Grid>(window, "DataGrid1");
    EXPECT_EQ(window.focusWidget(), &grid) << "no other category gets the next keys";

    grid.goTo(1);
    test::type(window, "titulo", "Nova");
    removeFirst();
    grid.goTo(0); // it is still listed
    EXPECT_EQ(shown("titulo"), "Nova") << "now the first one";
    test::click(window, "Command1");
    untilGone();
    EXPECT_EQ(platform::Database(masters).number("SELECT count(*) FROM categorias WHERE titulo='Nova'"), 1);
}

}
