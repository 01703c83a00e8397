#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/tables/workbook.h"
#include "racedata/backups.h"
#include "racedata/bibs/bibs.h"
#include "racedata/texts.h"
#include "riders/exchange/exchange_fixture.h"
#include "riders/exchange/export_files.h"
#include "riders/texts.h"

#include <QRegularExpression>

namespace riders {

TEST_F(Exchange, AFileOfAnotherKindChangesNothing)
{
    run("UPDATE master SET puntsUCI=5,puntsTORV=5,hora='01/02/2030'");
    const auto before = ridersOf(*race_);
    using namespace imports;
    int number = 0;
    for (const ImportFormat* format : {&registration, &pastedRows, &textCopy, &workbook, &oldFile, &otherRaceAsNew,
             &seriesMaster, &identityLists[0], &sanctions, &rankings[0], &rankings[2], &rankings[5], &transpondersByBib,
             &transponderCredits, &startOrders[0], &bibs, &teamMarks, &sponsorsOfClubs, &scoringClubs}) {
        SCOPED_TRACE(number++);
        for (const QByteArray& content : {QByteArray(), QByteArray("Dear all,\r\nthe race is off.\r\n"),
                 QByteArray("\x01\x02,\x03;\n").repeated(200)}) {
            try {
                EXPECT_EQ(takeText(*format, content).taken, 0);
            } catch (const platform::Failure&) { // told to the operator
            }
            EXPECT_TRUE(ridersOf(*race_) == before);
        }
    }
}

TEST_F(Exchange, KeyedLinesReachTheirOwnRidersAndTheOthersAreNamed)
{
    const struct {
        const ImportFormat& format;
        const char* content;
        const char* columns;
        const char* expected;
        int lineLeftOut;
    } cases[] = {
        {imports::rankings[0], "Rank,ID,Name,a,b,c,Points\n4,\"10000002\",\"ROCA, M\",,,,120", "puntsUCI,llocsUCI",
            "0|999; 120|4; 0|999", 1},
        {imports::rankings[0], "Rank;ID;Name;a;b;c;Points\n4;10000002;ROCA, M;;;;120", "puntsUCI,llocsUCI",
            "0|999; 120|4; 0|999", 1},
        {imports::rankings[0], "x\n4;10000002;;;;;1.234\n5;10000003;;;;;\"1.234,56\"\n6;10000001;;;;;12.4", "puntsUCI",
            "12; 1234; 1235", 1},
        {imports::rankings[3], "1,40000003,,,,,7\n2,,,,,,9\n", "puntsVK", "0; 0; 7", 2},
        {imports::rankings[5], "777,10000001\n777,10000002\n40000001,10000001\n", "DNI", "40000001; 40000002; 40000003",
            2},
        {imports::sanctions, "40000001Z,1/2/2025\r\n40000002,never\r\n", "hora", "01/02/2025; 00:00:0000; 00:00:0000",
            2},
        {imports::transpondersByBib, "2;AB1;45\n9;AB2;46\n", "nCurtTransponder", "0; 45; 0", 2},
        {imports::transponderCredits, "chip;credits;end\nAB1;3;31/12/99;\nZZ;1;31/12/2099\n", "caducitat='2099-12-31'",
            "0; 1; 0", 3},
        {imports::startOrders[0], "Ordre,DNI\n2,,10000003\n1,40000001\n", "orden", "1; 9999; 2", 1},
        {imports::startOrders[1], "1,nobody\n5,40000003,ELITE\n0,40000001,ELITE\n", "orden", "9999; 9999; 5", 1},
        {imports::preRegisteredList, "40000002X\n\n5\n", "preinscrito='X'", "0; 1; 0", 3},
        {imports::bibs, "17,40000001\n12345,40000002\n", "dorsal", "17; 2; 3", 2},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.content);
        const ImportReport report = takeText(c.format, c.content);
        EXPECT_EQ(shown(c.columns), c.expected);
        ASSERT_EQ(report.leftOut.size(), 1u);
        EXPECT_EQ(report.leftOut[0].line, c.lineLeftOut);
    }
}

TEST_F(Exchange, WhoseLettersAreDamagedIsShownWithThem)
{
    const ImportReport report = takeText(imports::preRegisteredList, "MA\xC3\x91\xC3\x80\nROCA\xC9\n40000002\n");
    EXPECT_EQ(report.taken, 1);
    ASSERT_EQ(report.leftOut.size(), 2u);
    EXPECT_EQ(report.leftOut[1].why, text::lettersAreDamaged);
    EXPECT_TRUE(report.leftOut[1].text.startsWith("ROCA"));
}

TEST_F(Exchange, TranspondersAreGivenByBibOrIdentityNumberWithinTheCategories)
{
    ImportTarget target{"master"};
    target.rules.categories = common::CategorySet({"ELITE", "SUB23"});
    const struct {
        const ImportFormat& format;
        const char* content;
        const char* expected;
        std::vector<int> leftOut;
    } cases[] = {
        {imports::transpondersByBib, "dorsal;xip;num\n1;ABC123;7\n3;ABC3;8\n2;X\n0;ABC;1\n", "ABC123|7|; |0|; |0|",
            {1, 3, 4, 5}},
        {imports::transpondersByIdentity, "40000002,DNI2,5\n,NOBODY,5\n", "ABC123|7|; DNI2|5|; |0|", {2}},
        {imports::activeTransponders, "ABC123,True\nDNI2,2026-04-18\nDNI2,maybe\n,true\n",
            "ABC123|7|2117-01-01; DNI2|5|2026-04-18; |0|", {3, 4}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.content);
        platform::writeBytes(file(), c.content);
        const ImportReport report = runImport(race_->database().path(), c.format, c.format.read(file()), target);
        EXPECT_EQ(shown("nTransponder,nCurtTransponder,caducitat"), c.expected);
        EXPECT_TRUE(std::ranges::equal(report.leftOut, c.leftOut, {}, &ImportNote::line));
    }
}

TEST_F(Exchange, WhoGetsASecondChipInOneFileIsNamed)
{
    const ImportReport report = takeText(imports::transpondersByBib, "2;AB1;45\n3;AB2;46\n02;AB3;47\n3;AB2;46\n");
    EXPECT_EQ(shown("nTransponder"), "; AB3; AB2");
    ASSERT_EQ(report.remarks.size(), 1u);
    EXPECT_EQ(report.remarks[0].why, text::lineRepeats.with(1));
}

TEST_F(Exchange, BibsTravelToAnotherRaceByIdentityNumber)
{
    racedata::desaDorsalsDNI(ridersOf(*race_, "ORDER BY dorsal DESC"), file());
    platform::writeLines(file(), *platform::readLines(file()) + QStringList{"x,40000001", "9,", "12"});
    run("UPDATE master SET dorsal=0");
    ImportTarget target{"master"};
    target.rules.categories = common::CategorySet({"ELITE", "SUB23"});
    const auto report = runImport(race_->database().path(), imports::bibs, imports::bibs.read(file()), target);
    EXPECT_EQ(shown("dorsal"), "1; 2; 0");
    EXPECT_EQ(report.leftOut.size(), 4);
}

TEST_F(Exchange, TeamMarksTravelWithClubsThatHoldAComma)
{
    run("UPDATE master SET fecha='*',club='Vallverd, S.L.' WHERE id=1");
    run("UPDATE master SET fecha='*',publicitat='' WHERE id=2");
    const QString columns = "fecha,club,publicitat", before = shown(columns);
    racedata::desaMarquesEquips(ridersOf(*race_), file());
    platform::writeLines(file(), *platform::readLines(file()) + QStringList{"*,,A,B", "*,40000003,A"});
    run("UPDATE master SET fecha='?',club='?',publicitat='?' WHERE id<3");
    const ImportReport report = take(imports::teamMarks, file());
    EXPECT_EQ(report.taken, 2);
    EXPECT_EQ(report.leftOut.size(), 2);
    EXPECT_EQ(shown(columns), before);
}

TEST_F(Exchange, PreregisteredRidersAreFoundWithAndWithoutTheirLetter)
{
    run("UPDATE master SET DNI='1234X' WHERE id=1");
    run("UPDATE master SET DNI='99123456' WHERE id=2");
    const ImportReport report = takeText(imports::preRegisteredList, "   1234\n\n123456\n40000003z\n1234Z\n");
    EXPECT_EQ(shown("preinscrito"), "X; ; X");
    ASSERT_EQ(report.leftOut.size(), 2);
    EXPECT_EQ(report.leftOut[0].line, 3);
    EXPECT_EQ(report.leftOut[1].text, "1234Z") << "another person";
}

TEST_F(Exchange, ListsByIdentityNumberReachWhoHasItWithItsFirstZeros)
{
    run("UPDATE master SET DNI=CASE id WHEN 1 THEN '06111222F' WHEN 2 THEN '6111222F' ELSE '000000012' END");
    takeText(imports::preRegisteredList, "6111222\n12\n");
    takeText(imports::sanctions, "6111222,31/12/2027\n12,31/12/2027\n");
    takeText(imports::transpondersByIdentity, "6111222,AB1,5\n12,AB2,6\n");
    EXPECT_EQ(shown("preinscrito,hora,nTransponder"), "X|31/12/2027|AB1; X|31/12/2027|AB1; |00:00:0000|")
        << "one person twice, and a number that stands in for one";
}

TEST_F(Exchange, ListsByIdentityNumberReachRidersWithAndWithoutTheirLetter)
{
    run("UPDATE master SET DNI='40000002W' WHERE id=2");
    const struct {
        const ImportFormat& format;
        const char* content;
        const char* columns;
        const char* expected;
    } cases[] = {
        {imports::bibs, "11,40000001T\n12,40000002\n13,40000002X\n", "dorsal", "11; 12; 3"},
        {imports::transpondersByIdentity, "40000001T,AB1,5\n40000002,AB2,6\n40000002X,AB3,7\n", "nTransponder",
            "AB1; AB2; "},
        {imports::teamMarks, "*,40000001T,Vila,Vila\n*,40000002,Roda,Roda\n*,40000002X,Mar,Mar\n", "fecha", "*; *; "},
        {imports::startOrders[1], "5,40000001T\n6,40000002\n7,40000002X\n", "orden", "5; 6; 9999"},
        {imports::rankings[4], "40000001T,10000000011\n40000002,10000000022\n40000002X,10000000033\n", "llicencia",
            "10000000011; 10000000022; 10000003"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.content);
        const ImportReport report = takeText(c.format, c.content);
        EXPECT_EQ(shown(c.columns), c.expected);
        ASSERT_EQ(report.leftOut.size(), 1u) << "another person";
        EXPECT_EQ(report.leftOut[0].line, 3);
    }
}

TEST_F(Exchange, TwinsWhoseNumbersDifferByALetterKeepTheirOwnBibs)
{
    run("UPDATE master SET DNI='40000001A' WHERE id=2");
    takeText(imports::bibs, "11,40000001\n12,40000001A\n");
    EXPECT_EQ(shown("dorsal"), "11; 12; 3");
    run("UPDATE master SET DNI='40000001B' WHERE id=1");
    EXPECT_EQ(takeText(imports::bibs, "21,40000001\n22,40000001A\n").leftOut.size(), 1u) << "of which one?";
    EXPECT_EQ(shown("dorsal"), "11; 22; 3");
}

TEST_F(Exchange, ClubsWrittenBesideTheMastersStopNoImportIntoThem)
{
    Rider holder;
    holder.cognom1 = "VIDAL";
    holder.DNI = "40000001";
    addHolders("master", {holder});
    const QString masters = racedata::Masters(installation()).path();
    platform::writeLines(platform::joined(platform::folderOf(masters), "clubs.txt"), {"1", "Club Vila", "Taller"});
    EXPECT_EQ(
        runImport(masters, imports::transpondersByIdentity, linesOf("40000001,AB1,1", u','), {"master"}).taken, 1);
}

TEST_F(Exchange, WhoSharesATransponderIsNamed)
{
    run("UPDATE master SET nTransponder='AB'||dorsal");
    const struct {
        const char* content;
        QStringList bibs; ///< of each remark
    } cases[] = {
        {"1,AB2,1\n2,AB1,2\n", {}}, // they have changed theirs
        {"1,AB3,1\n2,0,2\n3,0,3\n", {}}, {"1,AB7,1\n2,AB7,2\n3,AB8,3\n", {"1 2"}},
        {"1,AB8,1\n", {"1 3"}}, // the other is not in the file
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.content);
        QStringList bibs;
        for (const ImportNote& remark : takeText(imports::transpondersByBib, c.content).remarks)
            bibs.append(remark.why.section(": ", 1).replace(QRegularExpression("[^0-9]+"), " ").trimmed());
        EXPECT_EQ(bibs, c.bibs);
    }
    run("UPDATE master SET dorsal=5");
    EXPECT_TRUE(takeText(imports::transpondersByBib, "5,AB9,1\n").remarks.empty()) << "a team hands it on";
}

TEST_F(Exchange, AStartOrderByMakeshiftIdentityNamesWhoGetsIt)
{
    run("UPDATE master SET DNI='000000002' WHERE dorsal=2");
    const ImportReport report = takeText(imports::startOrders[1], "1,40000001,ELITE\n2,000000002,SUB23\n");
    EXPECT_EQ(shown("orden"), "1; 2; 9999");
    ASSERT_EQ(report.remarks.size(), 1u);
    EXPECT_TRUE(report.remarks[0].why.contains("Roca, Marc"));
}

TEST_F(Exchange, WhoRidesTwoRacesOfAnEventGetsTheBibOfEach)
{
    const struct {
        const char* bibs; ///< before
        const char* file;
        const char* given;
        size_t remarks;
    } cases[] = {
        {"dorsal=CASE id WHEN 1 THEN 205 ELSE id END", "1,40000001\n101,40000001\n3,40000003\n", "101; 1; 3", 0},
        {"dorsal=0", "101,40000001\n1,40000001\n", "1; 101; 0", 2}, // which race is which?
        {"dorsal=id", "11,40000003\n101,40000003\n", "1; 2; 101", 2}, // he rides only one of them here
        {"dorsal=id", "7,40000001\n", "7; 7; 3", 0},
    };
    run("UPDATE master SET DNI='40000001' WHERE id=2");
    for (const auto& c : cases) {
        run(QString("UPDATE master SET ") + c.bibs);
        EXPECT_EQ(takeText(imports::bibs, c.file).remarks.size(), c.remarks) << c.file;
        EXPECT_EQ(shown("dorsal"), c.given);
    }
    run("UPDATE master SET dorsal=id,categoria=CASE id WHEN 1 THEN 'ELITE' ELSE 'SUB23' END");
    ImportTarget firstRace{"master"};
    firstRace.rules.categories = common::CategorySet({"ELITE"});
    runImport(race_->database().path(), imports::bibs, linesOf("11,40000001\n12,40000001\n", u','), firstRace);
    EXPECT_EQ(shown("dorsal"), "11; 2; 3");
}

TEST_F(Exchange, NumbersAndAddressesAreWholeOrNamed)
{
    run("DELETE FROM master");
    const QByteArray mail = QByteArray(40, 'a') + "@example.org";
    const ImportReport report = takeText(imports::pastedRows,
        "Nom\tDNI\tUCI-ID\tmobil\teMail\nPau\t1\t1,00482E+10\t+34 600 12 34 56\t" + mail
            + "\nOna\t2\t###\t(+34) 600 12 34 56\t\n");
    EXPECT_EQ(shown("llicencia,mobil"), "1|+34600123456; 2|(+34)600123456");
    ASSERT_EQ(report.remarks.size(), 1u);
    EXPECT_TRUE(report.remarks[0].why.contains(mail));
}

TEST_F(Exchange, ASanctionReachesNobodyElse)
{
    run("UPDATE master SET DNI=CASE id WHEN 1 THEN '87654321B' WHEN 2 THEN 'FRA123A' ELSE '87654321' END");
    EXPECT_EQ(takeText(imports::sanctions, "87654321X,31/12/2027\nFRA123,31/12/2027\n").leftOut.size(), 1u);
    EXPECT_EQ(shown("hora='31/12/2027'"), "0; 0; 1");
}

TEST_F(Exchange, NewIdentityNumbersReachTheEventsOfAMeeting)
{
    run("CREATE TABLE scratch AS SELECT id,DNI FROM master");
    ImportTarget target{"master"};
    target.elsewhere.events = {"scratch"};
    const ImportLines lines = linesOf("7,10000001\n40000001,10000002\n", u',');
    runImport(race_->database().path(), imports::rankings[5], lines, target);
    EXPECT_EQ(shown("DNI"), "7; 40000001; 40000003");
    EXPECT_EQ(shown("DNI", nullptr, "scratch"), shown("DNI"));
}

TEST_F(Exchange, CopiesAndWorkbooksBringTheSameRidersBack)
{
    run("UPDATE master SET club='C.C. \"Àlber\", Sud',DNI='00'||DNI,mobil='0034600',orden=dorsal");
    run("UPDATE master SET llicencia='' WHERE id>1");
    run("UPDATE master SET "
        "nTransponder='AB1',caducitat='2117-01-01',pasat='S',fecha='*',difTemps='0:0'||dorsal||':00'");
    run("UPDATE master SET tempsSortida='00:0'||dorsal||':00:000'");
    const auto withTheRest = [&] { // what these files do not hold
        return race_->database().number(
            "SELECT count(*) FROM master WHERE pasat='S' AND fecha='*' AND difTemps='0:0'||dorsal||':00'"
            " AND tempsSortida='00:0'||dorsal||':00:000'");
    };
    const QStringList copy = exportarCorredorsCSV(rows());
    EXPECT_EQ(takeText(imports::textCopy, platform::bytesOf(copy + copy.mid(0, 1))).leftOut.size(), 1u);
    EXPECT_EQ(exportarCorredorsCSV(rows()), copy);
    EXPECT_EQ(withTheRest(), 3);

    platform::Sheet sheet{"riders", csvTitles(textCopyColumns())[0].split(u','), {}};
    for (const QString& line : copy)
        sheet.rows.push_back(platform::csvFields(line));
    platform::writeWorkbook(file(), sheet);
    run("UPDATE master SET nom='other'");
    EXPECT_EQ(take(imports::workbook, file()).taken, 3);
    EXPECT_EQ(exportarCorredorsCSV(rows()), copy);
    EXPECT_EQ(withTheRest(), 3);
    EXPECT_EQ(shown("nom", nullptr, racedata::automaticBackup), "other; other; other");

    for (QStringList& rider : sheet.rows)
        rider.replaceInStrings(QRegularExpression("^(004000000.)$"), "\\1X");
    platform::writeWorkbook(file(), sheet);
    take(imports::workbook, file());
    EXPECT_EQ(shown("DNI LIKE '%X'"), "1; 1; 1");
    EXPECT_EQ(withTheRest(), 3) << "the letters were added in the workbook";

    run("UPDATE master SET nom='kept'");
    take(imports::workbook, file(), [](qint64 done, qint64) { return done < 2; });
    EXPECT_EQ(shown("nom"), "kept; kept; kept") << "cancelled";

    run("UPDATE master SET DNI='PENDENT',nom='N'||dorsal");
    sheet.rows.clear();
    for (const QString& line : exportarCorredorsCSV(rows()))
        sheet.rows.push_back(platform::csvFields(line));
    platform::writeWorkbook(file(), sheet);
    take(imports::workbook, file());
    EXPECT_EQ(withTheRest(), 3) << "nobody gets the start of another one whose number is missing too";
    run("UPDATE master SET llicencia='PENDENT'");
    takeText(imports::textCopy, platform::bytesOf(exportarCorredorsCSV(rows())));
    EXPECT_EQ(withTheRest(), 3);

    const auto expectNamed
        = [&](const QString& told, const char* column) { EXPECT_TRUE(told.contains(column)) << qPrintable(told); };
    platform::writeWorkbook(
        file(), {"riders", {"Dorsal", "Cognom1", "Club", "data"}, {{"901", "Bosch", "C.C. Vic", "15/03/1990"}}});
    expectNamed(take(imports::workbook, file()).remarks.at(0).why, "data");
    for (int time = 0; time < 2; ++time) {
        EXPECT_EQ(shown("publicitat,(DNI<>'')"), "C.C. Vic|1")
            << "paper names the sponsor, and track events want a number";
        take(imports::workbook, file());
    }
    platform::writeWorkbook(
        file(), {"riders", {"Dorsal", "Cognom1", "Nom"}, {{"901", "Vila", "Ona"}, {"903", "Bosch", ""}}});
    take(imports::workbook, file());
    EXPECT_EQ(shown("count(DISTINCT DNI)"), "2") << "not the one that Bosch had got with this bib";
    platform::writeWorkbook(file(),
        {"riders", {"Dorsal", "Cognom1", "clas1", "preinscrito", "pagat"}, {{"901", "Vila", "x", "Sí", "TRUE"}}});
    take(imports::workbook, file());
    EXPECT_EQ(shown("clas1,preinscrito,pagat"), "*|X|S");
    run("INSERT INTO categorias(categoria,ELITES_SUB23,Edad_Inicial,Edad_Final) VALUES('JUNIO','*',17,18)");
    const QString birth = QString("ESP%1").arg((race_->record().day().year() - 17) * 10000 + 315);
    platform::writeWorkbook(
        file(), {"riders", {"Dorsal", "Cognom1", "codiUCI"}, {{"901", "Vila", birth}, {"902", "Mas", ""}}});
    EXPECT_EQ(take(imports::workbook, file()).remarks.size(), 1u) << "nothing tells the category of the second one";
    EXPECT_EQ(shown("categoria"), "JUNIO; ELITE");
    platform::writeWorkbook(file(), {"riders", {"Cognom1", "Nom"}, {{"Mas", "Pau"}}});
    try {
        take(imports::workbook, file());
        FAIL() << "a list without bibs";
    } catch (const platform::Failure& failure) {
        expectNamed(failure.message(), "Dorsal");
    }
}

TEST_F(Exchange, AWorkbookFilledElsewhereTellsSexesAndCategoriesAsPastedRowsDo)
{
    run("DELETE FROM master");
    run("INSERT INTO categorias(categoria,ELITES_SUB23,Edad_Inicial,Edad_Final) VALUES"
        "('JUNIO','*',17,18),('F-JUN','*',17,18)");
    const QString birth = QString("ESP%1").arg((race_->record().day().year() - 17) * 10000 + 315);
    const auto takeRows = [&](const std::vector<QStringList>& rows) {
        platform::writeWorkbook(file(), {"riders", {"Dorsal", "Nom", "Cognom1", "codiUCI", "sexe", "Categoria"}, rows});
        return take(imports::workbook, file());
    };
    takeRows({{"1", "Ona", "Mas", birth, "M", ""}, {"2", "Pau", "Pi", birth, "H", ""},
        {"3", "Eva", "Gil", birth, "M", "Júnior"}});
    EXPECT_EQ(shown("nom,sexe,categoria"), "Ona|F|F-JUN; Pau|M|JUNIO; Eva|F|F-JUN");

    // Our own list, into which somebody has typed two more.
    takeRows({{"2", "Pau", "Pi", birth, "M", "JUNIO"}, {"4", "Jan", "Pol", birth, "H", ""},
        {"5", "Ada", "Roc", birth, "M", ""}});
    EXPECT_EQ(shown("nom,sexe,categoria"), "Pau|M|JUNIO; Jan|M|JUNIO; Ada|F|F-JUN");
}

TEST_F(Exchange, ACopyLeavesTheStartTimeOnlyToWhoHasHisPlaceInTheOrder)
{
    run("UPDATE master SET orden=dorsal,tempsSortida='00:0'||dorsal||':00:000'");
    const QStringList copy = exportarCorredorsCSV(rows());
    run("UPDATE master SET orden=4-orden");
    takeText(imports::textCopy, platform::bytesOf(copy));
    EXPECT_EQ(shown("tempsSortida"), "; 00:02:00:000; ");
}

TEST_F(Exchange, WhoBringsACopyHearsHowManyRidersHadOtherData)
{
    const QByteArray copy = platform::bytesOf(exportarCorredorsCSV(rows()));
    run("UPDATE master SET DNI='0'||DNI||'X'"); // known better since
    EXPECT_EQ(takeText(imports::textCopy, copy).changed, 0);
    EXPECT_EQ(shown("DNI LIKE '0%X'"), "1; 1; 1");
    run("UPDATE master SET club='C.C. Nou' WHERE dorsal<3");
    EXPECT_EQ(takeText(imports::textCopy, copy).changed, 2);
    run("UPDATE master SET dorsal=17 WHERE dorsal=1");
    EXPECT_EQ(takeText(imports::textCopy, copy).changed, 1) << "the numbers may be pinned on already";
}

TEST_F(Exchange, ACopyFindsWhoHasNoNumbersAndKeepsWhatItCouldNotHold)
{
    // 1 and 2 are namesakes without numbers; 3 gets his after the copy was made.
    run("UPDATE master SET nom='Łukasz',cognom1='Świątek',cognom2=''");
    run("UPDATE master SET DNI='',llicencia=''");
    const QByteArray copy = platform::bytesOf(exportarCorredorsCSV(rows()));
    EXPECT_TRUE(copy.contains(",Lukasz,Swiatek,"));
    run("UPDATE master SET DNI='40000003',llicencia='10000003' WHERE dorsal=3");
    const QString before = shown("dorsal,nom,cognom1,DNI,llicencia");
    EXPECT_EQ(takeText(imports::textCopy, copy).taken, 3);
    EXPECT_EQ(shown("dorsal,nom,cognom1,DNI,llicencia"), before);
}

TEST_F(Exchange, AListOfAnotherFormIsNoRegistrationOfTheFederation)
{
    const auto before = ridersOf(*race_);
    const char* lists[] = {
        "Pos;Dorsal;Cognoms;Nom;Club;Sexe;Cat;UCI ID;Data;Xip;Poble;Pagat\n1;7;Mas;Pau;CC Vic;M;ELITE;10012345678;"
        "1/2/1990;AB1;Vic;S\n2;8;Font;Ona;CC Vic;F;F-ELI;;;;;\n3;9;Roca;Jan;CC Olot;M;SUB23;10012345679;;;;\n",
        "Id;Dorsal;Nom;Cognom;Llicencia;Xip;Cat;Pais;Sexe;Club;Equip;Mail\n1;7;Pau;Mas;L1234;A;ELITE;ESP;M;CC "
        "Vic;Vic;\n",
    };
    for (const char* list : lists) {
        EXPECT_THROW(takeText(imports::registration, list), platform::Failure) << list;
        EXPECT_TRUE(ridersOf(*race_) == before);
    }
    const char* registered = "titles\n1;7;Pau;Mas;;;ELITE;ESP;;L1;PENDENT;;ESP19900101\n";
    EXPECT_EQ(takeText(imports::registration, registered).taken, 1) << "his number is still to come";
}

TEST_F(Exchange, ListsOfNumbersMayHaveSemicolons)
{
    const struct {
        const ImportFormat& format;
        const char* line;
        const char* column;
        const char* stored;
    } lists[] = {{imports::bibs, "17;40000001", "dorsal", "17"},
        {imports::preRegisteredList, "40000001;Vidal", "preinscrito", "X"},
        {imports::activeTransponders, "AB1;2099-12-31", "caducitat", "2099-12-31"},
        {imports::sanctions, "40000001;31/12/2099", "hora", "31/12/2099"},
        {imports::scoringClubs, "C.C. Vallverd;", "fecha", "*"}};
    run("DELETE FROM master WHERE id>1");
    run("UPDATE master SET nTransponder='AB1'");
    for (const auto& [format, line, column, stored] : lists) {
        EXPECT_EQ(takeText(format, line).taken, 1) << line;
        EXPECT_EQ(shown(column), stored);
    }
}

TEST_F(Exchange, RidersFromOutsideAreCompleted)
{
    run("DELETE FROM master");
    const ImportReport pasted = takeText(imports::pastedRows,
        "Dorsal\tNom\tCognoms\tdata\tDNI-lletra\tPatinet\n12\tANNA\tPUIG DE LA "
        "SERRA\t15/03/1990\t12345678Z\n\t\t\n12\tÈric\tD'Or\t\t\n12\tPau\tMas\t\t");
    ASSERT_EQ(pasted.remarks.size(), 3u) << "two have neither a category nor a birth date";
    EXPECT_TRUE(pasted.remarks[0].why.contains("Patinet"));
    EXPECT_EQ(shown("cognom1,cognom2,DNI,llicencia,codiUCI,club"),
        "PUIG|DE LA SERRA|12345678|12345678Z|ESP19900315|NO CLUB; D´Or||000000012|000000012|000000012|NO CLUB; "
        "Mas||000010001|000010001|000010001|NO CLUB");

    run("DELETE FROM master");
    const ImportReport report = takeText(imports::registration,
        "titles\r\n\"1\";\"007\";\"Pau\";\"Mas\";;;\"ELITE\";;;\"L1\";\"D1\";;\"FRA19900101\";;;;;\"A;B\"\r\n\r\n\"2\";"
        "\"8\";\"Ja");
    EXPECT_EQ(shown("dorsal,nacio,club,abrClub,retirat"), "7|FRA|A;B|A;B|A");
    EXPECT_EQ(report.leftOut.at(0).line, 4);

    run("DELETE FROM master");
    QByteArray record(347, '\0');
    record.replace(3, 5, QByteArray("\x2c\x01Jan", 5)).replace(17, 6, "Pe\xa4\x61l\xa0").replace(39, 2, "CT");
    takeText(imports::oldFile, record + "rest");
    EXPECT_EQ(shown("dorsal,nom,cognom1,cognom2,categoria"), "300|Jan|Peñalá||CLTUR");

    const QString child = QString::number(QDate::currentDate().year() - 12).right(2);
    platform::writeLines(
        race_->file("old.txt"), {"C,,,4,Pau,Mas", "C,,,5,Ona,Font,,FA-" + child + ",,L,D,FRA1,Club,,,,,,,"});
    EXPECT_EQ(take(imports::oldFile, race_->file("old.txt")).leftOut.at(0).line, 1);
    EXPECT_EQ(shown("dorsal,categoria,sexe,nacio,publicitat"), "5|FAL-2|F|FRA|Club");
}

TEST_F(Exchange, AListOfNumbersEntersLicenceHolders)
{
    std::vector<Rider> holders = test::someRiders(5);
    holders[4].DNI += 'K'; // the letter is missing in the list, and the other way round
    addHolders("master", {holders.begin() + 1, holders.end()});
    const ImportReport report = takeText(imports::identityLists[0], "40000004Z,70\n40000001\n40000005,2\n99999999\n");
    EXPECT_EQ(shown("dorsal"), "1; 2; 3; 70; 71");
    ASSERT_EQ(report.leftOut.size(), 2u);
    EXPECT_EQ(report.leftOut[0].why, text::lineIsEntered) << "though no master knows him";
    ASSERT_EQ(report.remarks.size(), 2u);
    EXPECT_EQ(report.remarks[0].why, text::importOtherBib.with("2", 71));
    EXPECT_EQ(report.remarks[1].why, text::categoryOutgrown.with("SUB23")) << "he was born in 1989";

    run("DELETE FROM master WHERE dorsal=70");
    takeText(imports::identityLists[4], "15,40000004,M,204, A\"B\",C\n");
    EXPECT_EQ(ridersOf(*race_).back().codiPagament, "A\"B\",C");
}

TEST_F(Exchange, AListOfNumbersFindsThoseInGroupsAndEntersSiblingsWithOneNumber)
{
    run("DELETE FROM master");
    addHolders("master",
        {{.nom = "Pau", .cognom1 = "Mas", .categoria = "ELITE", .llicencia = "10010124390", .DNI = "53658550X"},
            {.nom = "Ona", .cognom1 = "Vila", .categoria = "ELITE", .llicencia = "10010124391", .DNI = "53658551B"},
            {.nom = "Jan", .cognom1 = "Vila", .categoria = "ELITE", .llicencia = "10010124392", .DNI = "53658551B"}});
    const ImportReport report = takeText(imports::identityLists[0], "100 101 243 90\n53658551B\n53658551\n53658551B\n");
    EXPECT_EQ(shown("nom"), "Pau; Ona; Jan");
    ASSERT_EQ(report.leftOut.size(), 1u);
    EXPECT_EQ(report.leftOut[0].line, 4);
    ASSERT_EQ(report.remarks.size(), 2u);
    EXPECT_EQ(report.remarks[1].why, text::numberOfSeveral.with(2, "Vila, Jan"));
}

TEST_F(Exchange, AListOfNumbersEntersEachPersonOnceWhoeverSharesHisNumber)
{
    addHolders(master().table,
        {{.nom = "Pere", .cognom1 = "Mas", .categoria = "MA-40", .llicencia = "25100001", .DNI = "40001111A"},
            {.nom = "Pere",
                .cognom1 = "Mas",
                .cognom2 = "Roca",
                .categoria = "DNACI",
                .llicencia = "25900001",
                .DNI = "40001111A"},
            {.nom = "Joan",
                .cognom1 = "Riu",
                .categoria = "CADET",
                .llicencia = "10010124391",
                .DNI = "40003333A",
                .sexe = "M"},
            {.nom = "Joana", .cognom1 = "Riu", .categoria = "F-CAD", .llicencia = "10010124392", .DNI = "40003333A"},
            {.nom = "Leo", .cognom1 = "Vila", .categoria = "CADET", .llicencia = "10010124393", .DNI = "40005555A"},
            {.nom = "Teo", .cognom1 = "Vila", .categoria = "CADET", .llicencia = "10010124394", .DNI = "40005555A"},
            {.nom = "Francesc", .cognom1 = "Pi", .categoria = "MA-40", .llicencia = "25100002", .DNI = "40004444A"}});
    const struct {
        const char* pasted;
        const char* numbers;
        const char* riders;
    } cases[] = {
        {"", "40001111A\n40001111A\n25900001\n", "Pere"}, // by another licence he is the same, too
        {"", "10010124391\n10010124392\n40003333\n", "Joan; Joana"},
        {"", "10010124394\n40005555\n40005555\n", "Teo; Leo"}, // twins
        {"Joana\tRiu\t40003333\t\n", "10010124392\n10010124391\n", "Joana; Joan"},
        {"Xesc\tPi\t40004444\t\n", "40004444A\n", "Xesc"},
        {"Ona\tPi\t40004444\tCADET\n", "40004444A\n", "Ona; Francesc"}, // his daughter has no licence
    };
    for (const auto& [pasted, numbers, riders] : cases) {
        run("DELETE FROM master");
        takeText(imports::pastedRows, QByteArray("Nom\tCognoms\tDNI\tCategoria\n") + pasted);
        const ImportReport report = takeText(imports::identityLists[0], numbers);
        EXPECT_EQ(shown("nom"), riders) << numbers;
        for (const ImportNote& line : report.leftOut)
            EXPECT_EQ(line.why, text::lineIsEntered);
    }
}

TEST_F(Exchange, AListOfNumbersEntersNobodyAgainWhoseNumberWasPutRightSinceAndWhoIsHisLicenceToo)
{
    const auto holder = [](const char* name, const char* number, const char* code) {
        return Rider{
            .nom = name, .cognom1 = "Mas", .categoria = "ELITE", .llicencia = number, .DNI = number, .codiUCI = code};
    };
    addHolders("master",
        {holder("Pere", "40001111A", "ESP19900405"), holder("Pere", "40002222B", "ESP19900406"),
            holder("Pau", "40003333C", "ESP19900405")});
    run("DELETE FROM master");
    takeText(imports::identityLists[0], "40001111A\n");
    run("UPDATE master SET DNI='40001112B',llicencia='40001112B'");
    takeText(imports::identityLists[0], "40001111A\n40002222B\n40003333C\n");
    EXPECT_EQ(shown("DNI"), "40001112B; 40002222B; 40003333C") << "his namesake and his twin are others";
}

TEST_F(Exchange, NumbersThatASheetHasCutAndExchangedColumnsMeanNobody)
{
    addHolders("master", test::someRiders(5));
    const QString before = shown("dorsal,llicencia,nTransponder");
    const struct {
        const ImportFormat& format;
        const char* line;
        const platform::Text& why;
    } lists[] = {{imports::identityLists[0], "4,00482E+10", text::numberIsCut},
        {imports::identityLists[0], "4,40000005", text::lineHasOtherForm},
        {imports::identityLists[0], "4,40000005H", text::lineHasOtherForm},
        {imports::identityLists[1], "40000005;4", text::lineHasOtherForm},
        {imports::rankings[4], "40000001;1,00482E+10", text::numberIsCut},
        {imports::rankings[4], "40000001;#######", text::numberIsCut},
        {imports::transpondersByBib, "1;5,80012E+11;", text::numberIsCut}};
    for (const auto& [format, line, why] : lists) {
        const ImportReport report = takeText(format, line);
        ASSERT_EQ(report.leftOut.size(), 1u) << line;
        EXPECT_EQ(report.leftOut[0].why, why) << line;
    }
    EXPECT_EQ(shown("dorsal,llicencia,nTransponder"), before);
}

TEST_F(Exchange, AUciCodeThatSeveralHoldersHaveEntersNoneOfThem)
{
    run("DELETE FROM master");
    std::vector<Rider> holders = test::someRiders(3);
    holders[0].codiUCI = holders[1].codiUCI = "ESP19790128";
    holders[2].codiUCI = "ESP19790129";
    addHolders("master", holders);
    const ImportReport report = takeText(imports::identityLists[0], "ESP19790128\nESP19790129\n");
    EXPECT_EQ(shown("codiUCI"), "ESP19790129");
    ASSERT_EQ(report.leftOut.size(), 1u);
    EXPECT_EQ(report.leftOut[0].text, "ESP19790128");
}

TEST_F(Exchange, ABibThatAListRepeatsTakesNobodyElseHis)
{
    run("UPDATE categorias SET Edad_Final=99");
    addHolders("master", test::someRiders(7));
    const ImportReport report = takeText(imports::identityLists[1], ",40000005\n4,40000004\n4,40000007\n5,40000006\n");
    EXPECT_EQ(shown("dorsal"), "1; 2; 3; 6; 4; 7; 5") << "5 was his own until now";
    EXPECT_EQ(report.remarks.size(), 2u);
}

TEST_F(Exchange, AListGivesATeamItsBibWhereRidersMayWearTheSame)
{
    run("UPDATE categorias SET Edad_Final=99");
    race_->changeRecord([&](common::RegistreCursa& record) {
        record.modalitat = installation().word(common::RaceType::contrarrellotgeEquips);
        record.dorsalsRepetits = 1;
    });
    addHolders("master", test::someRiders(5));
    takeText(imports::identityLists[1], "7,40000004\n7,40000005\n");
    EXPECT_EQ(shown("dorsal"), "1; 2; 3; 7; 7");
}

TEST_F(Exchange, AListKeepsItsBibsWhereEachRaceHasItsOwnThoughTheWholeEventIsInView)
{
    race_->changeRecord(
        [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23','SUB21')"); });
    run("UPDATE categorias SET Edad_Final=99");
    addHolders("master", test::someRiders(5)); // 4 is ELITE as 1 is, 5 is SUB23 as 2 is
    ImportTarget target{"master", racedata::EntryRules::of(*race_)};
    target.rules.categories = target.rules.admitted;
    target.masters = {master()};
    platform::writeBytes(file(), "2,40000004\n2,40000005\n");
    const ImportFormat& list = imports::identityLists[1];
    runImport(race_->database().path(), list, list.read(file()), target);
    EXPECT_EQ(shown("dorsal"), "1; 2; 3; 2; 4");
}

TEST_F(Exchange, ABibWithALetterIsNamedWithTheOneThatItsRiderGets)
{
    run("UPDATE categorias SET Edad_Final=99");
    addHolders("master", test::someRiders(6));
    const ImportReport report = takeText(imports::identityLists[1], "8O,40000004\n,40000005\n90,40000006\n");
    EXPECT_EQ(shown("dorsal"), "1; 2; 3; 4; 5; 90");
    ASSERT_EQ(report.remarks.size(), 1u);
    EXPECT_EQ(report.remarks[0].why, text::importOtherBib.with("8O", 4));
}

TEST_F(Exchange, ANumberOfTheListFillsTheGapInARelayTeam)
{
    race_->changeRecord(
        [&](common::RegistreCursa& record) { record.modalitat = installation().word(common::RaceType::teamRelay); });
    run("UPDATE master SET dorsal=2,copa=substr('acd',id,1)");
    addHolders("master", {test::someRiders(4).back()});
    takeText(imports::identityLists[1], "2,40000004\n");
    EXPECT_EQ(shown("dorsal||copa"), "2a; 2c; 2d; 2b");
}

TEST_F(Exchange, TheLegsOfARelayCanComeInCapitals)
{
    race_->changeRecord(
        [&](common::RegistreCursa& record) { record.modalitat = installation().word(common::RaceType::teamRelay); });
    platform::writeWorkbook(
        file(), {"riders", {"Copa", "Dorsal", "Cognom1"}, {{"A", "1", "Mas"}, {"b", "1", "Pi"}, {"D", "1", "Roca"}}});
    take(imports::workbook, file());
    EXPECT_EQ(shown("copa"), "a; b; d");
}

TEST_F(Exchange, RelayTeamsRideInTheOrderOfTheirRowsWhereTheseNameNoLegs)
{
    race_->changeRecord(
        [&](common::RegistreCursa& record) { record.modalitat = installation().word(common::RaceType::teamRelay); });
    run("DELETE FROM master");
    takeText(imports::pastedRows, "Dorsal\tCopa\tNom\n1\t\tPau\n2\t\tOna\n1\t\tPol\n1\tA\tIu\n\t\tNil\n");
    EXPECT_EQ(shown("dorsal||copa"), "1b; 2a; 1c; 1a; 0");
}

}
