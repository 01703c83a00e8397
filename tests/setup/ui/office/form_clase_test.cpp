#include "setup/ui/office/form_clase.h"

#include "platform/files/paths.h"
#include "support/desk/hands.h"
#include "support/office.h"

namespace setup {

class FormClaseTest : public test::Office {
protected:
    std::vector<RaceClass> classes(const QString& table)
    {
        return carregaClases(
            platform::Database(platform::joined(installation().folders().masters, "masters.mdb")), table);
    }
};

TEST_F(FormClaseTest, AClassIsEditedInItsOwnRegulation)
{
    FormClase window(installation(), {}, nullptr);
    test::show(window);
    test::click(window, "Command2(2)");
    test::type(window, "titulo", "Jocs");
    test::control<platform::Grid>(window, "DataGrid1").goTo(1);
    test::type(window, "clave", "CM1\n");
    window.close();

    const auto uci = classes("Normativa_UCI");
    EXPECT_EQ(uci[0].text(), "JO     / Jocs");
    EXPECT_EQ(uci[1].clave, "CM1");
    EXPECT_EQ(classes("Normativa_Tarvenca")[0].titulo, "Campionat Tarvenca");
    EXPECT_EQ(llegeixNormativa(), "Normativa_Tarvenca");
}

TEST_F(FormClaseTest, TheRegionalRegulationHoldsForAllRaces)
{
    FormClase window(installation(), {}, nullptr);
    test::show(window);
    test::choose(window, "Combo1", "Normativa_Vasca");
    window.close();
    EXPECT_EQ(tablaClases("Autonomica"), "Normativa_Vasca");
}

}
