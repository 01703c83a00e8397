#include "platform/failure.h"
#include "platform/tables/workbook.h"
#include "racedata/texts.h"
#include "riders/exchange/exchange_fixture.h"
#include "riders/exchange/export_files.h"
#include "riders/texts.h"

namespace riders {

TEST_F(Exchange, WhoeverIsLeftOutForAReasonIsNamedBeforeThoseWhoAreListed)
{
    takeText(imports::pastedRows, "Nom\tCognoms\nPau\tMas\n");
    const QStringList details
        = takeText(imports::pastedNewcomers, "Nom\tCognoms\tDorsal\nPau\tMas\t\nOna\tMas\t1b\nOna\tVila\t1\n")
              .details();
    ASSERT_EQ(details.size(), 2);
    EXPECT_TRUE(details.front().contains(text::lineHasWrongBib));
    EXPECT_TRUE(details.back().contains(text::lineIsEntered));
}

TEST_F(Exchange, WomenWhoseSheetTellsTheirSexBesideTheCategoryRideAmongTheWomenIfTheEventHasThem)
{
    const QByteArray rows = "Nom\tCategoria\tSexe\nPau\tCadete\tHombre\nOna\tCadete\tMujer\nMar\tCadete\tMujer\n";
    run("DELETE FROM master");
    EXPECT_TRUE(takeText(imports::pastedRows, rows).remarks.empty());
    EXPECT_EQ(shown("nom,categoria"), "Pau|CADET; Ona|CADET; Mar|CADET");

    run("DELETE FROM master");
    run("INSERT INTO categorias (categoria,ELITES_SUB23) VALUES ('F-CAD','*')");
    const ImportReport report = takeText(imports::pastedRows, rows);
    EXPECT_EQ(shown("nom,categoria"), "Pau|CADET; Ona|F-CAD; Mar|F-CAD");
    ASSERT_EQ(report.remarks.size(), 1u);
    EXPECT_EQ(report.remarks[0].why, text::womenOfMensCategories.with(2));
}

TEST_F(Exchange, WhatPastedRowsWouldLoseIsSaidBefore)
{
    const struct {
        const char* headings;
        QStringList named; ///< in each sentence
    } cases[] = {{"Nom\tCognoms\tCategoria", {}}, {"Nom\tCognoms\tData", {}}, {"Nom\tCognoms\tDNI", {"ELITE"}},
        {"Nom\tcognom1\tPatinet\tData", {"\"Patinet\""}}, {"Nom\tcognom1\tData\tDNI\tUCI-ID", {"\"UCI-ID\""}},
        {"Nom\tcognom1\tData\tDNI\tPatinet", {"\"Patinet\""}},
        {"Nom\tPare\tMare\tData", {"\"Pare\", \"Mare\"", "\"cognom1\""}}};
    for (const auto& [headings, named] : cases) {
        const QStringList lost
            = imports::lostByPasting(linesOf(headings + QString("\nPau\tMas\t1\t1\t1,00482E+10\n"), u'\t'), {});
        ASSERT_EQ(lost.size(), named.size()) << headings;
        for (qsizetype i = 0; i < lost.size(); ++i)
            EXPECT_TRUE(lost[i].contains(": " + named[i])) << lost[i].toStdString();
    }
}

TEST_F(Exchange, TheEndOfAChipIsReadAsASheetWritesIt)
{
    const struct {
        const char* written;
        const char* stored;
        bool isNamed;
    } cases[] = {{"31/12/2020", "2020-12-31|N", false}, {"1/2/99", "2099-02-01|S", false},
        {"2099-12-31", "2099-12-31|S", false}, {"TRUE", "2117-01-01|S", false}, {"VERDADERO", "2117-01-01|S", false},
        {"FALSO", "2017-01-01|N", false}, {"46752", "2027-12-31|S", false}, {"4675", "2017-01-01|N", true},
        {"", "2017-01-01|N", false}};
    for (const auto& [written, stored, isNamed] : cases) {
        run("DELETE FROM master");
        const ImportReport report = takeText(imports::pastedRows,
            QByteArray("Nom\tDNI\tcategoria\tnTransponder\tcaducitat\nPau\t555\tELITE\tAB1\t") + written + "\n");
        EXPECT_EQ(shown("caducitat,pasat"), stored) << written;
        EXPECT_EQ(report.remarks.size(), isNamed) << written;
    }
    platform::writeWorkbook(file(), {"riders", {"Dorsal", "Cognom1", "caducitat"}, {{"1", "Vila", "31/12/2020"}}});
    take(imports::workbook, file());
    EXPECT_EQ(shown("caducitat,pasat"), "2020-12-31|N");
}

TEST_F(Exchange, ACellWithALineBreakIsOneCell)
{
    run("DELETE FROM master");
    const ImportReport report = takeText(imports::pastedRows,
        "Nom\t\"Data\nnaixement\"\tClub\tDNI\tcategoria\r\nPau\t1990\t\"C.C. Vic\nTaller\"\t555\tSUB23\r\n"
        "Ona\t1991\t\"La Roda\t556\tSUB23\r\nJan\tmai\tVic\t557\t\"ELITE\n\"\r\n");
    EXPECT_EQ(shown("nom,codiUCI,club,DNI,categoria"),
        "Pau|ESP19900000|C.C. Vic Taller|555|SUB23; Ona|ESP19910000|\"La Roda|556|SUB23");
    ASSERT_EQ(report.leftOut.size(), 1u);
    EXPECT_EQ(report.leftOut[0].line, 4) << "as the sheet counts its rows";

    run("DELETE FROM master");
    takeText(imports::pastedRows,
        "Nom\tClub\tDNI\tcategoria\nPau\tVic\t555\tELITE\nOna\t\"\t556\t\"\n\"\t\"\t557\tSUB23\nJan\t\"\t558\t\"\n");
    EXPECT_EQ(shown("nom,DNI"), "Pau|555; Ona|556; \"|557; Jan|558") << "each row has its rider, ditto marks or not";

    run("DELETE FROM master");
    takeText(imports::pastedRows, "Nom\tClub\tDNI\nPau\t\"\nVic\"\t555\nOna\tVic\t556\n");
    EXPECT_EQ(shown("nom,club,DNI"), "Pau|Vic|555; Ona|Vic|556");
}

TEST_F(Exchange, RowsWithoutAKnownHeadingForTheNamesAreRefusedAtOnce)
{
    EXPECT_EQ(imports::rowsToPaste("Inscrits 2026\t\n\nNom\tDNI\nPau\t555\n").front().number, 3) << "under a title";
    try {
        imports::rowsToPaste("Prénom\tNom de famille\tDNI\nPau\tMas\t555\n");
        FAIL();
    } catch (const platform::Failure& failure) {
        EXPECT_TRUE(failure.message().contains("Prénom, Nom de famille") && failure.message().contains("cognom1"));
    }
}

TEST_F(Exchange, PastedTeamsThatAreOneClubAsItIsStoredAreNamed)
{
    const auto report = takeText(imports::pastedRows,
        "Dorsal\tNom\tClub\n1\tPau\tUnió Esportiva Riudelles A\n2\tOna\tUnió Esportiva Riudelles B\n"
        "3\tJan\tUNIO ESPORTIVA RIUDELLES A\n6\tMar\tUnió Esportiva Riudelles B\n4\tPol\tVic\n5\tIu\tVIC \n");
    ASSERT_EQ(report.remarks.size(), 1u);
    EXPECT_EQ(report.remarks[0].why,
        text::clubsAreOneNow.with("Unió Esportiva Riudelles A", "Unió Esportiva Riudelles B", 25));
}

TEST_F(Exchange, ARepeatedIdentityAndAWrongBibAreNamed)
{
    const ImportReport report
        = takeText(imports::pastedRows, "Dorsal\tNom\tDNI\n7\tPau\t555\n8\tOna\t555\n9a\tJan\t556\n");
    EXPECT_EQ(report.taken, 2);
    ASSERT_EQ(report.remarks.size(), 1u);
    EXPECT_EQ(report.remarks[0].line, 3);
    ASSERT_EQ(report.leftOut.size(), 1u);
    EXPECT_EQ(report.leftOut[0].line, 4);
}

TEST_F(Exchange, WhoStandsInASheetOnceWithAndOnceWithoutHisNumberIsNamed)
{
    const ImportReport report = takeText(imports::pastedRows,
        "Nom\tCognoms\tDNI\tData naixement\tClub\nPau\tArgüelles\t40001111A\t13/12/1994\tReus\n"
        "PAU\tArguelles\t\t13/12/1994\tC.N. Reus\nNil\tArgüelles\t\t13/12/1994\tReus\n");
    ASSERT_EQ(report.remarks.size(), 1u);
    EXPECT_EQ(report.remarks[0].line, 3);
    EXPECT_EQ(report.remarks[0].why, text::lineRepeatsBirth);
}

TEST_F(Exchange, AnIdentityOrLicenceThatARiderOfTheListHasIsNamed)
{
    const QStringList copy = exportarCorredorsCSV(rows()).filter("40000002").replaceInStrings("40000002", "40000001");
    const struct {
        const ImportFormat& format;
        QByteArray content;
    } cases[] = {{imports::pastedRows, "Dorsal\tNom\tDNI\n7\tPau\t40000001T\n"},
        {imports::registration, "titles\n1;7;Pau;Mas;;;ELITE;;;L1;40000001;;FRA19900101\n"},
        {imports::textCopy, platform::bytesOf(copy)}};
    for (const char* identity : {"40000001", "40000001T"})
        for (const auto& each : cases) {
            run("DELETE FROM master WHERE id>3");
            run(QString("UPDATE master SET categoria='CADET',DNI='%1' WHERE id=1").arg(identity));
            const ImportReport report
                = takeText(each.format, QByteArray(each.content).replace("40000001,", identity + QByteArray(",")));
            EXPECT_EQ(report.taken, 1);
            EXPECT_EQ(report.remarks.size(), 1u) << identity << each.content.constData();
        }

    run("UPDATE master SET llicencia='L7' WHERE id=1");
    const ImportReport licences
        = takeText(imports::registration, "titles\n1;8;Pere;Mas;;;ELITE;;;L7;50000001;;FRA19900102\n");
    ASSERT_EQ(licences.remarks.size(), 1u);
    EXPECT_TRUE(licences.remarks[0].why.contains("L7"));
}

TEST_F(Exchange, WhoeverComesInHasTheSexOfHisCategoryAndIsFederatedUnlessHeSaysNo)
{
    const auto other = race(4, "Altra");
    other->store(common::Change::riders, [](Transaction& transaction) {
        transaction.run("UPDATE master SET categoria='F-ELI',sexe='',federado='',competicion='',dorsal=id+10");
    });
    addHolders(master().table, {{.nom = "Ona", .categoria = "F-JUN", .llicencia = "L9", .DNI = "9"}});
    const struct {
        const char* way;
        std::function<void()> take;
    } ways[] = {
        {"pasted", [&] { takeText(imports::pastedRows, "Nom\tCategoria\nOna\tF-ELI\n"); }},
        {"registration", [&] { takeText(imports::registration, "titles\n1;7;Ona;Mas;;;F-ELI;;;L1;4;;FRA19900101\n"); }},
        {"list of numbers", [&] { takeText(imports::identityLists[0], "9,9\n"); }},
        {"another race", [&] { take(imports::otherRaceMerged, other->database().path()); }},
        {"another race, into riders who are there",
            [&] {
                take(imports::otherRaceMerged, other->database().path());
                run("UPDATE master SET sexe='',federado='',competicion=''");
                take(imports::otherRaceAsNew, other->database().path());
            }},
    };
    for (const auto& [way, take] : ways) {
        run("DELETE FROM master");
        take();
        EXPECT_EQ(shown("sexe,federado,competicion").split("; ").first(), "F|F|C") << way;
    }
}

TEST_F(Exchange, ACategoryMayStandInWords)
{
    const struct {
        const char* written;
        const char* code;
    } categories[] = {{"Junior", "JUNIO"}, {"Júnior fémina", "F-JUN"}, {"Cadete Fem.", "F-CAD"}, {"Aleví", "ALEVI"},
        {"Femenina Sub-23", "F-S23"}, {"Fémina Sub 23", "F-S23"}, {"Màster 40", "MA-40"},
        {"Máster 40 femenino", "F-M40"}, {"DONES", "DONES"}, {"F-ELI", "F-ELI"}, {"M40", "MA-40"}, {"M-50", "MA-50"},
        {"Masters - 30", "MA-30"}, {"M40 Fem.", "F-M40"}, {"Máster 50 Masculino", "MA-50"}, {"Féminas", "F-ELI"},
        {"Cadete F", "F-CAD"}, {"Féminas Máster", "F-MAS"}, {"Elit", "ELITE"}, {"Fèmines Elit", "F-ELI"},
        {"Veteranos", "VETER"}, {"Mecha", "Mecha"}, {"Veterano", "VETER"}, {"Sènior", "SENIO"}, {"Prebenjamí", "PRBEN"},
        {"Prebenjamín fem.", "FPRBE"}, {"F. Elite", "F-ELI"}};
    run("INSERT INTO categorias (categoria,titulo)"
        " VALUES ('VETER','Veteranos'),('F-MAS','Feminas Master'),('SENIO','Seniors')");
    for (const auto& [written, code] : categories) {
        run("DELETE FROM master");
        takeText(imports::pastedRows, QByteArray("Nom\tCategoria\nOna\t") + written + "\n");
        EXPECT_EQ(shown("categoria"), code) << written;
    }
}

TEST_F(Exchange, WhoIsTickedInASheetIsMarked)
{
    run("DELETE FROM master");
    takeText(imports::pastedRows,
        "Nom\tCopa\tClas1\tClas4\tFederado\tCompeticion\tPreinscrito\tPagat\nOna\tx\tX\tSí\tF\tpopular\tSí\tx\n"
        "Pau\tb\t*\tno\tno\t\tNo\tno\nJan\t\t\t1\t\tP\tx\tTRUE\nBlai\tCERT\tVERDADERO\tFALSE\tx\n");
    EXPECT_EQ(shown("nom,copa,clas1,clas4"), "Ona|*|*|*; Pau|b|*|; Jan|||*; Blai|*|*|");
    EXPECT_EQ(shown("federado,competicion"), "F|P; N|P; F|P; F|C");
    EXPECT_EQ(shown("preinscrito,pagat"), "X|S; |; X|S; |");
}

TEST_F(Exchange, WhoeverIsPastedWithoutACategoryGetsThatOfHisAge)
{
    run("DELETE FROM master");
    const QByteArray born = QByteArray::number(EntryOffer::of(RiderTable(race_), installation()).season - 21);
    const ImportReport report = takeText(imports::pastedRows,
        "Nom\tCategoria\tData\nOna\t\t15/03/" + born + "\nPau\tElite\t15/03/" + born + "\nJan\t\t\nNil\t\t1890\n");
    EXPECT_EQ(shown("nom,categoria"), "Ona|SUB23; Pau|ELITE; Jan|ELITE; Nil|ELITE");
    QStringList named;
    for (const ImportNote& remark : report.remarks)
        named.append(remark.text.left(3));
    EXPECT_EQ(named, QStringList({"Jan", "Nil"}));
}

TEST_F(Exchange, WhoeverIsPastedWithoutACategoryHasThatOfTheMasterAndWhoMayBeAWomanAmongMenIsNamed)
{
    run("DELETE FROM master");
    run("INSERT INTO categorias (orden,categoria,Edad_Inicial,Edad_Final,ELITES_SUB23)"
        " VALUES (3,'F-ELI',19,99,'*'),(4,'F-JUN',17,18,'*')");
    addHolders(master().table,
        {{.nom = "Laia", .cognom1 = "Sanz", .categoria = "F-ELI", .llicencia = "25100001", .DNI = "53658549D"},
            {.nom = "Ona", .cognom1 = "Vila", .categoria = "F-JUN", .llicencia = "10010124390", .DNI = "53658550X"},
            {.nom = "Pere", .cognom1 = "Mas", .categoria = "ELITE", .llicencia = "25100003", .DNI = "53658551B"}});
    const ImportReport report = takeText(imports::pastedRows,
        "Nom\tCognoms\tDNI\tLlicència\tData naixement\n"
        "Laia\tSanz\t53658549\t\t4/1/1994\n"
        "Ona\tVila\t\t100 101\u00A0243 90\t4/1/1995\n" // no junior any more
        "Mar\tMas\t53658551B\t\t4/1/1996\n" // by the number of her father
        "Pere\tMas\t53658551B\t\t4/1/1966\n");
    EXPECT_EQ(shown("nom,categoria,sexe"), "Laia|F-ELI|F; Ona|F-ELI|F; Mar|ELITE|; Pere|ELITE|");
    QStringList remarks;
    for (const ImportNote& remark : report.remarks)
        remarks.append(remark.why);
    EXPECT_EQ(remarks, QStringList({text::lineRepeatsIdentity.with("53658551"), text::ridersOfUnknownSex.with(1)}));
}

TEST_F(Exchange, ASheetOfNumbersGetsTheCategoriesOfThisSeasonAndNamesWhoIsNotInTheMaster)
{
    run("DELETE FROM master");
    run("INSERT INTO categorias (orden,categoria,Edad_Inicial,Edad_Final,ELITES_SUB23)"
        " VALUES (3,'MA-30',30,39,'*'),(4,'MA-40',40,49,'*')");
    run("UPDATE categorias SET Edad_Inicial=23,Edad_Final=29 WHERE categoria='ELITE'");
    const int season = race_->record().day().year();
    addHolders(master().table,
        {{.nom = "Pere",
            .cognom1 = "Mas",
            .categoria = "MA-30",
            .llicencia = "25100003",
            .DNI = "53658551B",
            .codiUCI = "ESP" + QString::number(season - 40) + "0105"}});
    const ImportReport report
        = takeText(imports::pastedRows, "Nom\tCognoms\tDNI\nPere\tMas\t53658551B\nMar\tForana\t40000001T\n");
    EXPECT_EQ(shown("nom,categoria"), "Pere|MA-40; Mar|ELITE");
    ASSERT_EQ(report.remarks.size(), 1u);
    EXPECT_EQ(report.remarks.front().why, text::enteredWithoutCategory.with("ELITE"));
}

TEST_F(Exchange, WhoeverRidesInNoCategoryOfThisRaceByTheMasterIsNamedWithTheOneThatHeGets)
{
    run("INSERT INTO categorias (orden,categoria,Edad_Inicial,Edad_Final)"
        " VALUES (3,'CADET',15,16),(4,'F-CAD',15,16),(5,'MA-30',30,39),(6,'F-ELI',23,99)");
    const auto born
        = [season = race_->record().season()](int age) { return "ESP" + QString::number(season - age) + "0105"; };
    addHolders(master().table,
        {{.nom = "Pare", .cognom1 = "Vila", .categoria = "ELITE", .llicencia = "1", .DNI = "00658551B"},
            {.nom = "Ona", .cognom1 = "Vila", .categoria = "F-CAD", .llicencia = "2", .DNI = "00658551B"},
            {.nom = "Pau", .cognom1 = "Mas", .categoria = "CADET", .llicencia = "3", .DNI = "53658552X"},
            {.nom = "Pere", .cognom1 = "Mas", .categoria = "MA-30", .DNI = "53658553X", .codiUCI = born(35)},
            {.nom = "Nil", .cognom1 = "Mas", .categoria = "CADET", .DNI = "53658554X", .codiUCI = born(19)}});
    const QByteArray sheet = "Nom\tCognoms\tDNI\nOna\tVila\t658551\nPau\tMas\t53658552X\nPere\tMas\t53658553\n"
                             "Nil\tMas\t53658554X\n";
    for (const QString girls : {"ELITE", "F-ELI"}) {
        run("DELETE FROM master");
        run("UPDATE categorias SET ELITES_SUB23='*' WHERE categoria='" + girls + u'\'');
        const ImportReport report = takeText(imports::pastedRows, sheet);
        EXPECT_EQ(shown("nom,categoria,sexe"), "Ona|" + girls + "|F; Pau|ELITE|; Pere|ELITE|; Nil|SUB23|");
        QStringList remarks;
        for (const ImportNote& remark : report.remarks)
            remarks.append(remark.why);
        EXPECT_EQ(remarks,
            QStringList({text::enteredInOtherCategory.with("F-CAD", girls),
                text::enteredInOtherCategory.with("CADET", "ELITE"), text::ridersOfOtherCategories.with(1)}))
            << "whose age is known may be one of many";
    }
}

TEST_F(Exchange, OnlyWomenArePastedIntoAWomensCategoryAndTheyAlsoFromTheMensOneOfTheMaster)
{
    run("DELETE FROM master");
    run("INSERT INTO categorias (orden,categoria,Edad_Inicial,Edad_Final,ELITES_SUB23)"
        " VALUES (3,'F-ELI',19,99,'*'),(4,'F-JUN',17,18,'*'),(5,'CADET',15,16,'')");
    const auto born = [season = race_->record().season()](int age) { return QByteArray::number(season - age); };
    addHolders(master().table,
        {{.nom = "Pau",
             .cognom1 = "Mas",
             .categoria = "CADET",
             .DNI = "53658551B",
             .codiUCI = "ESP" + born(17) + "0105"},
            {.nom = "Ona",
                .cognom1 = "Vila",
                .categoria = "ELITE",
                .llicencia = "CT5004",
                .DNI = "53658552B",
                .sexe = "F"}});
    const ImportReport report = takeText(imports::pastedRows,
        "Nom\tCognoms\tDNI\tCategoria\tData naixement\nJoan\tGran\t\t\t" + born(17)
            + "\nPau\tMas\t53658551B\t-\t\nOna\tVila\t53658552B\t\t\nOna\tVila\t53658552B\tElite\t\n");
    EXPECT_EQ(shown("nom,categoria,sexe"), "Joan|ELITE|; Pau|ELITE|; Ona|F-ELI|F; Ona|F-ELI|F");
    EXPECT_EQ(shown("llicencia").section("; ", 2), "CT5004; CT5004") << "cups know her by it";
    QStringList remarks;
    for (const ImportNote& remark : report.remarks)
        remarks.append(remark.why);
    EXPECT_EQ(remarks,
        QStringList({text::lineRepeatsIdentity.with("53658552"), text::enteredInOtherAge.with("ELITE"),
            text::enteredInOtherAge.with("ELITE"), text::womenOfMensCategories.with(2)}));
}

TEST_F(Exchange, WhereOnlyWomenRideWhoeverIsPastedIsAWomanUnlessTheSheetTellsMen)
{
    run("UPDATE categorias SET ELITES_SUB23=''");
    run("INSERT INTO categorias (orden,categoria,Edad_Inicial,Edad_Final,ELITES_SUB23)"
        " VALUES (3,'F-CAD',15,16,'*'),(4,'F-ELI',19,99,'*')");
    const QByteArray born = QByteArray::number(race_->record().season() - 20);
    const std::pair<QByteArray, const char*> sheets[]
        = {{"Nom\tSexo\tData\nOna\tM\t" + born + "\nMar\tM\t" + born, "Ona|F-ELI|F; Mar|F-ELI|F"},
            {"Nom\tCategoria\nOna\tElite\nMar\tCadete", "Ona|F-ELI|F; Mar|F-CAD|F"},
            {"Nom\tCategoria\tSexe\nOna\tElite\tF\nPau\tElite\tM", "Ona|F-ELI|F; Pau|ELITE|M"}};
    for (const auto& [sheet, riders] : sheets) {
        run("DELETE FROM master");
        takeText(imports::pastedRows, sheet);
        EXPECT_EQ(shown("nom,categoria,sexe"), riders) << sheet.constData();
    }
}

TEST_F(Exchange, ARelativeWithTheSameNumberGivesNobodyHisCategory)
{
    run("DELETE FROM master");
    addHolders(master().table,
        {{.nom = "Marc", .cognom1 = "Riu", .categoria = "ELITE", .DNI = "53658551B", .codiUCI = "ESP19900105"},
            {.nom = "Mar", .cognom1 = "Riu", .categoria = "SUB23", .DNI = "53658551B"},
            {.nom = "Pere", .cognom1 = "Foix", .categoria = "ELITE", .DNI = "53658552B", .codiUCI = "ESP19700105"}});
    const QByteArray young = QByteArray::number(race_->record().season() - 20);
    takeText(imports::pastedRows,
        "Nom\tCognoms\tDNI\tData naixement\nMar\tRiu\t53658551B\t\nPere\tFoix\t53658552B\t" + young + "\n");
    EXPECT_EQ(shown("nom,categoria"), "Mar|SUB23; Pere|SUB23");
}

TEST_F(Exchange, WhoeverIsPastedWithoutACategoryIsNoEliteRiderWhereNoneIsAdmitted)
{
    run("DELETE FROM master");
    race_->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'SUB23')", "'SUB21')"); });
    takeText(imports::pastedRows, "Nom\tCategoria\nOna\t\n");
    EXPECT_EQ(shown("nom,categoria"), "Ona|SUB23") << "no race of the event has elite riders";

    run("DELETE FROM master");
    run("INSERT INTO categorias (orden,categoria,ACREDITADOS) VALUES (3,'MECAN','*'),(4,'MEDIC','*')");
    race_->changeRecord([](common::RegistreCursa& record) {
        record.categoriaCursa = "ACREDITADOS";
        record.numGrups = 0;
    });
    const ImportReport report = takeText(imports::pastedRows, "Nom\tCategoria\nOna\t\nPau\tMEDIC\n");
    EXPECT_EQ(shown("nom,categoria"), "Ona|MECAN; Pau|MEDIC");
    ASSERT_EQ(report.remarks.size(), 1);
    EXPECT_EQ(report.remarks.front().why, text::enteredWithoutCategory.with("MECAN"));
}

TEST_F(Exchange, PastedRidersAlsoGetCategoriesThatWerePickedThoughTheyAreNotUsualInThisKindOfRace)
{
    run("DELETE FROM master");
    run("INSERT INTO categorias (orden,categoria,Edad_Inicial,Edad_Final) VALUES (3,'CADET',15,16),(4,'F-CAD',15,16)");
    race_->changeRecord(
        [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'CADET','F-CAD')"); });
    const QByteArray born = QByteArray::number(race_->record().season() - 15);
    takeText(imports::pastedRows,
        "Nom\tSexe\tData\tCategoria\nPau\tH\t" + born + "\t\nOna\tD\t" + born + "\t\nMar\tD\t\tCadet\n");
    EXPECT_EQ(shown("nom,categoria"), "Pau|CADET; Ona|F-CAD; Mar|F-CAD");
}

TEST_F(Exchange, WhoeverIsPastedRidesInTheRaceInViewUnlessHisRowNamesAnother)
{
    run("DELETE FROM master");
    platform::writeBytes(
        file(), "Nom\tDNI\tnumCursa\nOna\t40001111\t\nPau\t40002222\t1\nPau\t40002222\t\nOna\t40001111\t\n");
    ImportTarget target{"master"};
    target.numCursa = 2;
    const ImportReport report
        = runImport(race_->database().path(), imports::pastedRows, imports::pastedRows.read(file()), target);
    EXPECT_EQ(shown("nom,numCursa"), "Ona|2; Pau|1; Pau|2; Ona|2");
    ASSERT_EQ(report.remarks.size(), 1u) << "twice in one race";
    EXPECT_TRUE(report.remarks[0].text.contains("40001111"));
}

}
