#include "racedata/masters/differences.h"

#include <gtest/gtest.h>

namespace racedata {

namespace {

Rider rider()
{
    Rider rider;
    rider.dorsal = 12;
    rider.nom = "Joan";
    rider.cognom1 = "PUIG";
    rider.categoria = "ELITE";
    rider.nTransponder = "AB1";
    return rider;
}

}

TEST(Differences, OnlyWhatSaysWhoHeIsAsksTheOperator)
{
    const struct {
        QString Rider::*column;
        const char* text;
        bool different;
    } cases[] = {
        {&Rider::nom, "JOAN", false},
        {&Rider::cognom1, "PUIG  ", false},
        {&Rider::cognom1, "Puig", true},
        {&Rider::categoria, "SUB23", true},
        {&Rider::nTransponder, "AB2", false},
        {&Rider::talla, "XL", false},
        {&Rider::llicencia, "7", true},
    };
    for (const auto& c : cases) {
        Rider master = rider();
        master.*c.column = c.text;
        EXPECT_EQ(sonDiferents(master, rider()), c.different) << c.text;
    }
}

TEST(Differences, EachSideKeepsWhatIsItsOwn)
{
    Rider master = rider(), inscrit = rider();
    master.id = 1;
    master.dorsal = 500;
    master.categoria = "SUB23";
    master.club = "C.C. REUS";
    master.nTransponder = "0";
    inscrit.id = 2;
    inscrit.pagat = "S";
    inscrit.talla = "XL";
    inscrit.preinscrito = "X";
    inscrit.temps = "01:02:03";

    Rider expected = inscrit;
    expected.categoria = "SUB23";
    expected.club = "C.C. REUS";
    EXPECT_EQ(inscripcioAmbDadesDelMaster(inscrit, master, {}), expected);

    expected.dorsal = 500;
    expected.categoria = "ELITE";
    EXPECT_EQ(
        inscripcioAmbDadesDelMaster(inscrit, master, {.canviarDorsal = true, .noCanviarCategoria = true}), expected);

    expected = master;
    expected.categoria = "ELITE";
    expected.club = "";
    expected.nTransponder = "AB1";
    EXPECT_EQ(masterAmbDadesDeLaInscripcio(master, inscrit, {}), expected);
}

}
