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
    EXPECT_EQ(inscripcioAmbDadesDe(inscrit, master, {}), expected);

    expected.dorsal = 500;
    expected.categoria = "ELITE";
    EXPECT_EQ(inscripcioAmbDadesDe(inscrit, master, {.canviarDorsal = true, .noCanviarCategoria = true}), expected);

    expected = master;
    expected.categoria = "ELITE";
    expected.nTransponder = "AB1";
    EXPECT_EQ(masterAmbDadesDeLaInscripcio(master, inscrit, {}), expected);
}

TEST(Differences, WhatOneRowDoesNotKnowStaysInTheOther)
{
    Rider known = rider();
    known.nacio = "ESP";
    known.DNI = "99077577V";
    known.llicencia = "99914118961";
    known.codiUCI = "ESP20040627";
    known.club = "E.C. Serrabruna";
    known.publicitat = "Fustes";
    known.abrClub = "FST";
    Rider blank;
    blank.DNI = known.DNI;
    Rider filledIn = blank; // as lists are left
    filledIn.llicencia = filledIn.codiUCI = blank.DNI;
    filledIn.club = filledIn.publicitat = "NO CLUB";
    filledIn.abrClub = "***";
    for (const Rider& other : {blank, filledIn}) {
        EXPECT_EQ(inscripcioAmbDadesDe(known, other, {}), known);
        EXPECT_EQ(masterAmbDadesDeLaInscripcio(known, other, {}), known);
        EXPECT_FALSE(sonDiferents(known, inscripcioAmbDadesDe(other, known, {})));
    }
    EXPECT_FALSE(differs(blank, filledIn, *findColumn<Rider>("club")));

    Rider elsewhere = known;
    elsewhere.publicitat = "Forn";
    elsewhere.abrClub = "";
    EXPECT_EQ(inscripcioAmbDadesDe(known, elsewhere, {}), elsewhere) << "the abbreviation was of the other one";
}

TEST(Differences, NoNumberIsLostToOneOfAnotherKind)
{
    // Identity number and licence.
    const struct {
        const char* before;
        const char* other;
        const char* unseen;
        const char* seen;
    } cases[] = {
        {"2003 3003", "2003 2003", "2003 3003", "2003 2003"}, // filled in, or the right one
        {"2003 3003", "2003 99914118961", "2003 99914118961", "2003 99914118961"},
        {"2003 99914118961", "2003 2003", "2003 99914118961", "2003 99914118961"},
        {"2003X 99914118961", "2003X 2003", "2003X 99914118961", "2003X 99914118961"},
        {"2003 99914118961", "2003 00000000000", "2003 99914118961", "2003 99914118961"},
        {"2003 99914118961", "2003 3003", "2003 99914118961", "2003 99914118961"},
        {"2003 99914118961", "2003 99914118916", "2003 99914118916", "2003 99914118916"},
        {"2003X 2003X", "99914118961 99914118961", "2003X 99914118961", "2003X 99914118961"},
        {"99914118961 99914118961", "2003 2003", "2003 99914118961", "2003 99914118961"},
        {"99914118916 99914118961", "99914118916 99914118916", "99914118916 99914118916", "99914118916 99914118916"},
        {"2003X 3003", "2003 3003", "2003X 3003", "2003X 3003"},
        {"2003 3003", "2004 3003", "2004 3003", "2004 3003"},
    };
    const auto numbered = [](const char* numbers) {
        const QStringList words = QString(numbers).split(u' ');
        Rider numbered = rider();
        std::tie(numbered.DNI, numbered.llicencia) = std::tie(words[0], words[1]);
        return numbered;
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(QString("%1 - %2").arg(c.before, c.other).toStdString());
        const Rider before = numbered(c.before), other = numbered(c.other);
        EXPECT_EQ(inscripcioAmbDadesDe(before, other, {}), numbered(c.unseen));
        EXPECT_EQ(masterAmbDadesDeLaInscripcio(before, other, {.isSeen = true}), numbered(c.seen));
    }
}

TEST(Differences, ANameStaysWholeHoweverItsSurnamesAreSplit)
{
    const struct {
        const char* before; ///< first name, surname and second surname
        const char* other;
        const char* after;
    } cases[] = {
        {"Pau,VIDAL,ROCA", "Pau,VIDAL ROCA,", "Pau,VIDAL ROCA,"},
        {"Pau,VIDAL ROCA,", "Pau,VIDAL,ROCA", "Pau,VIDAL,ROCA"},
        {"Pau,VIDL,ROCA", "Pau,VIDAL,", "Pau,VIDAL,ROCA"},
        {"Pau,VIDLA,ROCA", "Pau,VIDAL,", "Pau,VIDAL,ROCA"},
        {"Jan,MAS,PUIG", "Pau,VIDAL,", "Pau,VIDAL,"},
        {"Pau,VIDAL,ROCA", "Desconocido,Corredor,", "Pau,VIDAL,ROCA"},
    };
    const auto named = [](const char* name) {
        const QStringList words = QString(name).split(u',');
        Rider named = rider();
        std::tie(named.nom, named.cognom1, named.cognom2) = std::tie(words[0], words[1], words[2]);
        return named;
    };
    for (const auto& c : cases)
        EXPECT_EQ(inscripcioAmbDadesDe(named(c.before), named(c.other), {}), named(c.after)) << c.before << c.other;
}

TEST(Differences, WhoHasNoSponsorButHisClubGoesOnToTheNewOne)
{
    Rider master = rider(), inscrit = rider();
    master.club = "U.C. NOVA";
    inscrit.club = inscrit.publicitat = "C.C. VALLVERD";
    EXPECT_EQ(inscripcioAmbDadesDe(inscrit, master, {}).publicitat, "U.C. NOVA");
    inscrit.publicitat = "FORN";
    EXPECT_EQ(inscripcioAmbDadesDe(inscrit, master, {}).publicitat, "FORN");
}

TEST(Differences, WhatTheWindowDoesNotShowGoesAlongWhereItIsKnown)
{
    Rider master = rider(), inscrit = rider();
    master.mobil = "600000001";
    master.eMail = "old@example.org";
    master.federado = "F";
    inscrit.mobil = "600000002";
    inscrit.sexe = "F";
    inscrit.competicion = "P";

    Rider expected = master;
    expected.mobil = "600000002";
    expected.sexe = "F";
    expected.competicion = "P";
    EXPECT_EQ(masterAmbDadesDeLaInscripcio(master, inscrit, {}), expected);

    expected = inscrit;
    expected.mobil = "600000001";
    EXPECT_EQ(inscripcioAmbDadesDe(inscrit, master, {}), expected);
}

TEST(Differences, AChipBringsItsShortNumberAndItsEnd)
{
    struct Chip {
        const char* nTransponder;
        int nCurtTransponder;
        const char* caducitat;
    };
    const struct {
        Chip before;
        Chip taken;
        Chip after;
        bool noMirarTransponder = false;
    } cases[] = {
        {{"ZZ1", 5, "2027-01-01"}, {"AB1", 0, ""}, {"AB1", 0, ""}},
        {{"ZZ1", 5, "2027-01-01"}, {"AB1", 7, "2028-01-01"}, {"AB1", 7, "2028-01-01"}},
        {{"ZZ1", 5, "2027-01-01"}, {"AB1", 7, "2028-01-01"}, {"ZZ1", 5, "2027-01-01"}, true},
        {{"ZZ1", 5, "2027-01-01"}, {"0", 7, "2028-01-01"}, {"ZZ1", 5, "2027-01-01"}},
        {{"ZZ1", 5, "2027-01-01"}, {"ZZ1 ", 0, "2017-01-01"}, {"ZZ1", 5, "2027-01-01"}},
        {{"ZZ1", 0, "2017-01-01"}, {"ZZ1", 7, "2028-01-01"}, {"ZZ1", 7, "2028-01-01"}},
    };
    const auto with = [](const Chip& chip) {
        Rider wearer = rider();
        wearer.nTransponder = chip.nTransponder;
        wearer.nCurtTransponder = chip.nCurtTransponder;
        wearer.caducitat = chip.caducitat;
        return wearer;
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        const TransferOptions options{.noMirarTransponder = c.noMirarTransponder};
        EXPECT_EQ(inscripcioAmbDadesDe(with(c.before), with(c.taken), options), with(c.after));
        EXPECT_EQ(masterAmbDadesDeLaInscripcio(with(c.before), with(c.taken), options), with(c.after));
    }
}

}
