#include "riders/exchange/exchange_fixture.h"
#include "riders/exchange/export_files.h"

namespace riders {

TEST_F(Exchange, HeadingsAreKnownHoweverASheetWritesThem)
{
    const char* const sheets[]
        = {"Nom\tDNI\tUCI-ID\tData", "nom\tdni\tUCI ID\tData naixement", "NOM\tDni\tuci_id\tFecha de nacimiento"};
    for (const char* const headings : sheets) {
        run("DELETE FROM master");
        const ImportReport report
            = takeText(imports::pastedRows, headings + QByteArray("\nPau\t40000009\t10000000009\t3/4/1990\n"));
        EXPECT_EQ(shown("nom,DNI,llicencia,codiUCI"), "Pau|40000009|10000000009|ESP19900403") << headings;
        EXPECT_TRUE(report.remarks.empty()) << headings;
    }
    run("DELETE FROM master");
    takeText(imports::pastedRows,
        "Fecha\tNom\tFecha de nacimiento\tDNI\n28/12/2026\tPau\t3/4/1990\t555\n28/12/2026\tOna\t\t556\n");
    EXPECT_EQ(shown("nom,codiUCI"), "Pau|ESP19900403; Ona|556") << "the other one is the day of his entry";
}

TEST_F(Exchange, ColumnsMayHaveTheTitlesOfFederationsAndOnlineRegistrations)
{
    const int year = QDate::currentDate().year();
    const QByteArray season = QByteArray::number(year - 1) + '/' + QByteArray::number(year);
    const struct {
        const char* headings;
        QByteArray row;
    } sheets[] = {
        {"Dorsal\tNombre\tApellidos\tNº Licencia\tFecha nac.\tSexo\tEquipo\tNIF",
            "7\tOna\tMas Puig\t10000000009\t3/4/1990\tMujer\tVic\t40000009"},
        {"Bib\tCognoms, Nom\tLlicència\tAny naix.\tGènere\tEquip\tDNI/NIE",
            "7\tMas Puig, Ona\t10000000009\t3/4/1990\tDona\tVic\t40000009"},
        {"Dorsal\tApellido 1\tApellido 2\tNombre\tLicencia\tUCI ID\tFecha\tDate of birth\tEquipo\tClub\tSex\tDNI",
            "7\tMas\tPuig\tOna\tB-17\t10000000009\t1/2/2026\t3/4/1990\tB\tVic\tF\t40000009"},
        {"Dorsal\tName\tApellido\tNom\tSegundo apellido\tLicence\tNaixement (dd/mm/aaaa)\tTeam\tGender\tDNI/Passaport",
            "7\tOna Mas\tMas\tOna\tPuig\t10000000009\t3/4/1990\tVic\tW\t40000009"},
        {"Nº\tNº dorsal\tNom i cognoms\tLlicència UCI\tAny\tNacionalitat\tSexe\tEquip / Club\tDNI",
            "1\t7\tOna Mas Puig\t10000000009\t3/4/1990\tES\tNoia\tVic\t40000009"},
        {"Núm. dorsal\tCorredor\tID UCI\tFecha\tPaís\tSexo\tClub\tDNI",
            "7\tMas Puig, Ona\t10000000009\t3/4/1990\tEspaña\tHembra\tVic\t40000009"},
        {"Dorsal\tCorredor\tUCI-ID\tD. naixement\tSexe (H/D)\tClub\tDNI",
            "7\tMas Puig, Ona\t100-000-000-09\t3/4/1990\tD.\tVic\t40000009"},
        {"Bib\tName\tSurname\tCódigo UCI\tFecha\tSex\tTeam\tDNI",
            "7\tOna\tMas Puig\t10000000009\t3/4/1990\tF\tVic\t40000009"},
        {"Dorsal\tCorredor\tLicencia\tCódigo UCI\tAño\tSexo\tClub\tDNI",
            "7\tMas Puig, Ona\t10000000009\tESP19900403\t" + season + "\tF\tVic\t40000009"},
    };
    for (const auto& [headings, row] : sheets) {
        run("DELETE FROM master");
        takeText(imports::pastedRows, headings + QByteArray("\n") + row + '\n');
        EXPECT_EQ(shown("dorsal,nom,cognom1,cognom2,llicencia,codiUCI,club,sexe,DNI"),
            "7|Ona|Mas|Puig|10000000009|ESP19900403|Vic|F|40000009")
            << headings;
    }
}

TEST_F(Exchange, OurOwnWorkbooksArePastedWithAllThatTheyTellOfRiders)
{
    run("UPDATE master SET nacio='AND',federacio='LLEIDA',puntsTORV=7,competicion='P' WHERE id=1");
    const QString columns = "DNI,llicencia,codiUCI,nacio,club,publicitat,federacio,puntsTORV,competicion";
    const auto riders = [&] {
        QStringList all = shown(columns).split("; ");
        all.sort();
        return all;
    };
    const QStringList before = riders();
    const ImportLines copy
        = linesOf((csvTitles(textCopyColumns()) + exportarCorredorsCSV(rows())).join(u'\n') + u'\n', u',');
    run("DELETE FROM master");
    EXPECT_EQ(imports::lostByPasting(copy, {}), QStringList());
    runImport(race_->database().path(), imports::pastedRows, copy, {"master"});
    EXPECT_EQ(riders(), before);

    run("DELETE FROM master");
    const ImportReport report = takeText(imports::pastedRows,
        "Dorsal\tNombre\t1er apellido\t2º Apellido\tCategoria\tNación\tLicencia\tDNI\tcodigo UCI\tClub\tAbrClub\t"
        "Publicidad\tFederación\n7\tOna\tMas\tPuig\tF-ELI\tAND\t10000000009\t40000009\tAND19900403\tVic\tTal\tTaller\t"
        "LLEIDA\n");
    EXPECT_TRUE(report.remarks.empty());
    EXPECT_EQ(shown("cognom1,cognom2,nacio,llicencia,codiUCI,publicitat,federacio"),
        "Mas|Puig|AND|10000000009|AND19900403|Taller|LLEIDA");
}

TEST_F(Exchange, ANationMayStandInWords)
{
    const std::pair<const char*, const char*> nations[]
        = {{"Àustria", "AUT"}, {"Austràlia", "AUS"}, {"Itàlia", "ITA"}, {"España", "ESP"}, {"FRA", "FRA"},
            {"AD", "AND"}, {"Alemanya", "GER"}, {"Países Bajos", "NED"}, {"Suïssa", "SUI"}};
    for (const auto& [written, code] : nations) {
        run("DELETE FROM master");
        takeText(imports::pastedRows, QByteArray("Nom\tNacio\nOna\t") + written + "\n");
        EXPECT_EQ(shown("nacio"), code) << written;
    }
}

TEST_F(Exchange, TheSexIsReadHoweverASheetTellsIt)
{
    const struct {
        const char* man;
        const char* woman;
    } sheets[] = {{"Home", "Dona"}, {"HOMBRE", "mujer"}, {"h", "d"}, {"M", "F"}, {"H", "M"}, {"V", "M"}, {"V", "H"},
        {"H.", "M."}, {"Masculí", "Femení"}, {"Nen", "Nena"}, {"Nois", "Noies"}};
    for (const auto& [man, woman] : sheets) {
        run("DELETE FROM master");
        takeText(imports::pastedRows,
            QByteArray("Nom\tSexe\nPau\t") + man + "\nOna\t" + woman + "\nJan\t" + man + "\nBlai\t");
        EXPECT_EQ(shown("nom,sexe"), "Pau|M; Ona|F; Jan|M; Blai|") << man;
    }
    run("DELETE FROM master");
    takeText(imports::pastedRows, "Nom\tSexe\nPau\tM\n");
    EXPECT_EQ(shown("nom,sexe"), "Pau|M");
}

TEST_F(Exchange, TwoSurnamesInOneCellAreDividedBehindTheFirst)
{
    const struct {
        const char* both;
        const char* divided;
    } cells[] = {{"Mas", "Mas|"}, {"Mas Puig", "Mas|Puig"}, {"PUIG DE LA SERRA", "PUIG|DE LA SERRA"},
        {"Gil del Río", "Gil|del Río"}, {"de la Torre Homs", "de la Torre|Homs"}, {"De la Torre", "De la Torre|"},
        {"DEL RIO", "DEL RIO|"}, {"de Haro Mas Puig", "de Haro|Mas Puig"}};
    for (const auto& [both, divided] : cells) {
        run("DELETE FROM master");
        takeText(imports::pastedRows, QByteArray("Nom\tCognoms\nOna\t") + both + "\n");
        EXPECT_EQ(shown("cognom1,cognom2"), divided);
    }
}

TEST_F(Exchange, ATeamWithoutAFirstNameKeepsItsNameWhole)
{
    run("DELETE FROM master");
    takeText(
        imports::pastedRows, "Nom\tCognoms\n\tRELLEU Tri Ebre A\n\tRELLEU Club Triatló Perelló B\n\tMas Puig, Ona\n");
    EXPECT_EQ(shown("nom,cognom1,cognom2"), "|RELLEU Tri Ebre A|; |RELLEU Club Triatló|Perelló B; Ona|Mas|Puig");
}

TEST_F(Exchange, AWholeNameInOneCellIsDivided)
{
    const struct {
        const char* whole;
        const char* divided;
    } cells[]
        = {{"Pau Mas Puig", "Pau|Mas|Puig"}, {"MAS PUIG Pau", "Pau|MAS|PUIG"}, {"Pau de la TORRE", "Pau|de la TORRE|"},
            {"MAS i PUIG Mª Carme", "Mª Carme|MAS|i PUIG"}, {"PAU MAS PUIG", "PAU|MAS|PUIG"}, {"Pau", "Pau||"}};
    for (const auto& [whole, divided] : cells) {
        run("DELETE FROM master");
        takeText(imports::pastedRows, QByteArray("Corredor\tClub\n") + whole + "\tVic\n");
        EXPECT_EQ(shown("nom,cognom1,cognom2"), divided);
    }
}

TEST_F(Exchange, BirthDatesMayBeginWithTheYear)
{
    run("DELETE FROM master");
    const ImportReport pasted = takeText(imports::pastedRows,
        "Nom\tData naixement\nOna\t1993-01-03\nPau\t1993/1/31\nJan\t3/1/93\nBlai\t1993-31-01\nNil\t93-01-03\n"
        "Mar\t1993-01-03 00:00:00\n");
    EXPECT_EQ(shown("nom,codiUCI"), "Ona|ESP19930103; Pau|ESP19930131; Jan|ESP19930103; Mar|ESP19930103");
    ASSERT_EQ(pasted.leftOut.size(), 2u);
    EXPECT_TRUE(pasted.leftOut[0].why.contains("31/12/2008"));
}

}
