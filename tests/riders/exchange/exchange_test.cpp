#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/tables/workbook.h"
#include "platform/text/codepage.h"
#include "racedata/backups.h"
#include "racedata/bibs/bibs.h"
#include "racedata/masters/licence_files.h"
#include "racedata/masters/merging.h"
#include "racedata/ranking/sprint_file.h"
#include "racedata/texts.h"
#include "riders/changes/recovery.h"
#include "riders/changes/rewrites.h"
#include "riders/exchange/export_files.h"
#include "riders/exchange/keyed_files.h"
#include "riders/exchange/master_comparison.h"
#include "riders/exchange/rider_files.h"
#include "riders/listings/registration_list.h"
#include "riders/texts.h"
#include "support/office.h"

#include <QRegularExpression>

namespace riders {

using platform::Transaction;
using racedata::Rider;

class ExchangeTest : public test::Office {
protected:
    void SetUp() override
    {
        Office::SetUp();
        race_ = race(3);
        run("INSERT INTO categorias (orden,categoria,Edad_Inicial,Edad_Final,ELITES_SUB23)"
            " VALUES (1,'ELITE',23,99,'*'),(2,'SUB23',19,22,'*')");
    }

    void run(const QString& statement)
    {
        race_->store(common::Change::riders, [&](Transaction& transaction) { transaction.run(statement); });
    }

    QString shown(const QString& columns, const platform::Database* database = nullptr, const QString& table = "master")
    {
        QStringList rows;
        (database ? *database : race_->database())
            .each("SELECT " + QString(columns).replace(",", "||'|'||") + " FROM " + table + " ORDER BY id", {},
                [&](const platform::Row& row) { rows.append(row.text(0)); });
        return rows.join("; ");
    }

    QString file() const { return race_->file("in.csv"); }

    ImportReport take(const ImportFormat& format, const QString& path, const platform::Reached& reached = {})
    {
        ImportTarget target{"master"};
        target.rules = racedata::EntryRules::of(*race_);
        target.masters = {master()};
        target.offer = EntryOffer::of(RiderTable(race_), installation());
        return runImport(race_->database().path(), format, format.read(path), target, reached);
    }

    ImportReport takeText(const ImportFormat& format, const QByteArray& content)
    {
        platform::writeBytes(file(), content);
        return take(format, file());
    }

    racedata::MasterChoice master() const { return racedata::masterOf(*race_); }
    ListRows rows() const { return readByNames(race_->database(), "master"); }

    void addHolders(const QString& table, const std::vector<Rider>& holders)
    {
        racedata::Masters(installation()).store([&](Transaction& transaction) {
            for (Rider holder : holders)
                afegeixCorredor(transaction, table, holder);
        });
    }

    std::shared_ptr<common::Race> race_;
};

TEST_F(ExchangeTest, AFileOfAnotherKindChangesNothing)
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

TEST_F(ExchangeTest, KeyedLinesReachTheirOwnRidersAndTheOthersAreNamed)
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

TEST_F(ExchangeTest, TranspondersAreGivenByBibOrIdentityNumberWithinTheCategories)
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

TEST_F(ExchangeTest, BibsTravelToAnotherRaceByIdentityNumber)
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

TEST_F(ExchangeTest, TeamMarksTravelWithClubsThatHoldAComma)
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

TEST_F(ExchangeTest, PreregisteredRidersAreFoundWithAndWithoutTheirLetter)
{
    run("UPDATE master SET DNI='1234X' WHERE id=1");
    run("UPDATE master SET DNI='99123456' WHERE id=2");
    const ImportReport report = takeText(imports::preRegisteredList, "   1234\n\n123456\n40000003z\n1234Z\n");
    EXPECT_EQ(shown("preinscrito"), "X; ; X");
    ASSERT_EQ(report.leftOut.size(), 2);
    EXPECT_EQ(report.leftOut[0].line, 3);
    EXPECT_EQ(report.leftOut[1].text, "1234Z") << "another person";
}

TEST_F(ExchangeTest, ListsByIdentityNumberReachRidersWithAndWithoutTheirLetter)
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

TEST_F(ExchangeTest, TwinsWhoseNumbersDifferByALetterKeepTheirOwnBibs)
{
    run("UPDATE master SET DNI='40000001A' WHERE id=2");
    takeText(imports::bibs, "11,40000001\n12,40000001A\n");
    EXPECT_EQ(shown("dorsal"), "11; 12; 3");
    run("UPDATE master SET DNI='40000001B' WHERE id=1");
    EXPECT_EQ(takeText(imports::bibs, "21,40000001\n22,40000001A\n").leftOut.size(), 1u) << "of which one?";
    EXPECT_EQ(shown("dorsal"), "11; 22; 3");
}

TEST_F(ExchangeTest, ClubsWrittenBesideTheMastersStopNoImportIntoThem)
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

TEST_F(ExchangeTest, WhoSharesATransponderIsNamed)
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

TEST_F(ExchangeTest, AStartOrderByMakeshiftIdentityNamesWhoGetsIt)
{
    run("UPDATE master SET DNI='000000002' WHERE dorsal=2");
    const ImportReport report = takeText(imports::startOrders[1], "1,40000001,ELITE\n2,000000002,SUB23\n");
    EXPECT_EQ(shown("orden"), "1; 2; 9999");
    ASSERT_EQ(report.remarks.size(), 1u);
    EXPECT_TRUE(report.remarks[0].why.contains("Roca, Marc"));
}

TEST_F(ExchangeTest, WhoRidesTwoRacesOfAnEventGetsTheBibOfEach)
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

TEST_F(ExchangeTest, NumbersAndAddressesAreWholeOrNamed)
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

TEST_F(ExchangeTest, ASanctionReachesNobodyElse)
{
    run("UPDATE master SET DNI=CASE id WHEN 1 THEN '87654321B' WHEN 2 THEN 'FRA123A' ELSE '87654321' END");
    EXPECT_EQ(takeText(imports::sanctions, "87654321X,31/12/2027\nFRA123,31/12/2027\n").leftOut.size(), 1u);
    EXPECT_EQ(shown("hora='31/12/2027'"), "0; 0; 1");
}

TEST_F(ExchangeTest, NewIdentityNumbersReachTheEventsOfAMeeting)
{
    run("CREATE TABLE scratch AS SELECT id,DNI FROM master");
    ImportTarget target{"master"};
    target.elsewhere.events = {"scratch"};
    const ImportLines lines = linesOf("7,10000001\n40000001,10000002\n", u',');
    runImport(race_->database().path(), imports::rankings[5], lines, target);
    EXPECT_EQ(shown("DNI"), "7; 40000001; 40000003");
    EXPECT_EQ(shown("DNI", nullptr, "scratch"), shown("DNI"));
}

TEST_F(ExchangeTest, CopiesAndWorkbooksBringTheSameRidersBack)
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
    platform::writeWorkbook(file(), {"riders", {"Cognom1", "Nom"}, {{"Mas", "Pau"}}});
    try {
        take(imports::workbook, file());
        FAIL() << "a list without bibs";
    } catch (const platform::Failure& failure) {
        expectNamed(failure.message(), "Dorsal");
    }
}

TEST_F(ExchangeTest, ACopyLeavesTheStartTimeOnlyToWhoHasHisPlaceInTheOrder)
{
    run("UPDATE master SET orden=dorsal,tempsSortida='00:0'||dorsal||':00:000'");
    const QStringList copy = exportarCorredorsCSV(rows());
    run("UPDATE master SET orden=4-orden");
    takeText(imports::textCopy, platform::bytesOf(copy));
    EXPECT_EQ(shown("tempsSortida"), "; 00:02:00:000; ");
}

TEST_F(ExchangeTest, ACopyFindsWhoHasNoNumbersAndKeepsWhatItCouldNotHold)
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

TEST_F(ExchangeTest, RidersWhoArePastedAgainAreCounted)
{
    const ImportLines rows = linesOf("Cognoms\tNom\tDNI-lletra\nMas Puig\tPau\t12345678Z\nRoca\tOna\t\n", u'\t');
    const auto again = [&] { return imports::pastedAgain(race_->database(), "master", rows); };
    EXPECT_EQ(again(), 0);
    runImport(race_->database().path(), imports::pastedRows, rows, {"master"});
    EXPECT_EQ(again(), 2);
}

TEST_F(ExchangeTest, WhatPastedRowsWouldLoseIsSaidBefore)
{
    const struct {
        const char* headings;
        QStringList named; ///< in each sentence
    } cases[] = {{"Nom\tCognoms\tCategoria", {}}, {"Nom\tCognoms\tData", {}}, {"Nom\tCognoms\tDNI", {"ELITE"}},
        {"Nom\tcognom1\tEquip\tData", {"\"Equip\""}}, {"Nom\tcognom1\tData\tDNI\tUCI-ID", {"\"UCI-ID\""}},
        {"Nom\tPrimer cognom\tSegon cognom\tData", {"\"Primer cognom\", \"Segon cognom\"", "\"cognom1\""}}};
    for (const auto& [headings, named] : cases) {
        const QStringList lost
            = imports::lostByPasting(linesOf(headings + QString("\nPau\tMas\t1\t1\t1,00482E+10\n"), u'\t'));
        ASSERT_EQ(lost.size(), named.size()) << headings;
        for (qsizetype i = 0; i < lost.size(); ++i)
            EXPECT_TRUE(lost[i].contains(": " + named[i])) << lost[i].toStdString();
    }
}

TEST_F(ExchangeTest, HeadingsAreKnownHoweverASheetWritesThem)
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
    takeText(imports::pastedRows, "Fecha\tNom\tFecha de nacimiento\n28/12/2026\tPau\t3/4/1990\n");
    EXPECT_EQ(shown("nom,codiUCI"), "Pau|ESP19900403") << "the other one is the day of his entry";
}

TEST_F(ExchangeTest, TheEndOfAChipIsReadAsASheetWritesIt)
{
    const struct {
        const char* written;
        const char* stored;
        bool isNamed;
    } cases[] = {{"31/12/2020", "2020-12-31|N", false}, {"1/2/99", "2099-02-01|S", false},
        {"2099-12-31", "2099-12-31|S", false}, {"TRUE", "2117-01-01|S", false}, {"46752", "2027-12-31|S", false},
        {"4675", "2017-01-01|N", true}, {"", "2017-01-01|N", false}};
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

TEST_F(ExchangeTest, ACellWithALineBreakIsOneCell)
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

TEST_F(ExchangeTest, RowsWithoutAKnownHeadingForTheNamesAreRefusedAtOnce)
{
    try {
        takeText(imports::pastedRows, "Nombre\tApellido1\tDNI\nPau\tMas\t555\n");
        FAIL();
    } catch (const platform::Failure& failure) {
        EXPECT_TRUE(failure.message().contains("Nombre, Apellido1") && failure.message().contains("cognom1"));
    }
}

TEST_F(ExchangeTest, PastedTeamsThatAreOneClubAsItIsStoredAreNamed)
{
    const auto report = takeText(imports::pastedRows,
        "Dorsal\tNom\tClub\n1\tPau\tUnió Esportiva Riudelles A\n2\tOna\tUnió Esportiva Riudelles B\n"
        "3\tJan\tUNIO ESPORTIVA RIUDELLES A\n6\tMar\tUnió Esportiva Riudelles B\n4\tPol\tVic\n5\tIu\tVIC \n");
    ASSERT_EQ(report.remarks.size(), 1u);
    EXPECT_EQ(report.remarks[0].why,
        text::clubsAreOneNow.with("Unió Esportiva Riudelles A", "Unió Esportiva Riudelles B", 25));
}

TEST_F(ExchangeTest, ARepeatedIdentityAndAWrongBibAreNamed)
{
    const ImportReport report
        = takeText(imports::pastedRows, "Dorsal\tNom\tDNI\n7\tPau\t555\n8\tOna\t555\n9a\tJan\t556\n");
    EXPECT_EQ(report.taken, 2);
    ASSERT_EQ(report.remarks.size(), 1u);
    EXPECT_EQ(report.remarks[0].line, 3);
    ASSERT_EQ(report.leftOut.size(), 1u);
    EXPECT_EQ(report.leftOut[0].line, 4);
}

TEST_F(ExchangeTest, AnIdentityOrLicenceThatARiderOfTheListHasIsNamed)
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
    EXPECT_EQ(imports::pastedAgain(race_->database(), "master", linesOf("Nom\tDNI\nPau\t40000001T\n", u'\t')), 1);

    run("UPDATE master SET llicencia='L7' WHERE id=1");
    const ImportReport licences
        = takeText(imports::registration, "titles\n1;8;Pere;Mas;;;ELITE;;;L7;50000001;;FRA19900102\n");
    ASSERT_EQ(licences.remarks.size(), 1u);
    EXPECT_TRUE(licences.remarks[0].why.contains("L7"));
}

TEST_F(ExchangeTest, TheSexIsReadHoweverASheetTellsIt)
{
    const struct {
        const char* man;
        const char* woman;
    } sheets[] = {{"Home", "Dona"}, {"HOMBRE", "mujer"}, {"h", "d"}, {"M", "F"}, {"H", "M"}, {"Masculí", "Femení"}};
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

TEST_F(ExchangeTest, WhoeverComesInHasTheSexOfHisCategoryAndIsFederatedUnlessHeSaysNo)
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

TEST_F(ExchangeTest, ACategoryMayStandInWords)
{
    const struct {
        const char* written;
        const char* code;
    } categories[] = {{"Junior", "JUNIO"}, {"Júnior fémina", "F-JUN"}, {"Cadete Fem.", "F-CAD"}, {"Aleví", "ALEVI"},
        {"Femenina Sub-23", "F-S23"}, {"Fémina Sub 23", "F-S23"}, {"Màster 40", "MA-40"},
        {"Máster 40 femenino", "F-M40"}, {"DONES", "DONES"}, {"F-ELI", "F-ELI"}, {"M40", "MA-40"}, {"M-50", "MA-50"},
        {"Masters - 30", "MA-30"}, {"M40 Fem.", "F-M40"}, {"Máster 50 Masculino", "MA-50"}, {"Féminas", "F-ELI"},
        {"Cadete F", "F-CAD"}, {"Féminas Máster", "F-MAS"}, {"Elit", "ELITE"}, {"Fèmines Elit", "F-ELI"},
        {"Veteranos", "VETER"}, {"Mecha", "Mecha"}};
    run("INSERT INTO categorias (categoria,titulo) VALUES ('VETER','Veteranos'),('F-MAS','Feminas Master')");
    for (const auto& [written, code] : categories) {
        run("DELETE FROM master");
        takeText(imports::pastedRows, QByteArray("Nom\tCategoria\nOna\t") + written + "\n");
        EXPECT_EQ(shown("categoria"), code) << written;
    }
}

TEST_F(ExchangeTest, WhoIsTickedInASheetIsMarked)
{
    run("DELETE FROM master");
    takeText(imports::pastedRows,
        "Nom\tCopa\tClas1\tClas4\tFederado\tCompeticion\tPreinscrito\tPagat\nOna\tx\tX\tSí\tF\tpopular\tSí\tx\n"
        "Pau\tb\t*\tno\tno\t\tNo\tno\nJan\t\t\t1\t\tP\tx\tTRUE\nBlai\tCERT\tVERDADERO\tFALSE\tx\n");
    EXPECT_EQ(shown("nom,copa,clas1,clas4"), "Ona|*|*|*; Pau|b|*|; Jan|||*; Blai|*|*|");
    EXPECT_EQ(shown("federado,competicion"), "F|P; N|P; F|P; F|C");
    EXPECT_EQ(shown("preinscrito,pagat"), "X|S; |; X|S; |");
}

TEST_F(ExchangeTest, WhoeverIsPastedWithoutACategoryGetsThatOfHisAge)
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

TEST_F(ExchangeTest, TwoSurnamesInOneCellAreDividedBehindTheFirst)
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

TEST_F(ExchangeTest, BirthDatesMayBeginWithTheYear)
{
    run("DELETE FROM master");
    const ImportReport pasted = takeText(imports::pastedRows,
        "Nom\tData naixement\nOna\t1993-01-03\nPau\t1993/1/31\nJan\t3/1/93\nBlai\t1993-31-01\nNil\t93-01-03\n");
    EXPECT_EQ(shown("nom,codiUCI"), "Ona|ESP19930103; Pau|ESP19930131; Jan|ESP19930103");
    ASSERT_EQ(pasted.leftOut.size(), 2u);
    EXPECT_TRUE(pasted.leftOut[0].why.contains("31/12/2008"));
}

TEST_F(ExchangeTest, RidersFromOutsideAreCompleted)
{
    run("DELETE FROM master");
    const ImportReport pasted = takeText(imports::pastedRows,
        "Dorsal\tNom\tCognoms\tdata\tDNI-lletra\tEquip\n12\tANNA\tPUIG DE LA "
        "SERRA\t15/03/1990\t12345678Z\n\t\t\n12\tÈric\tD'Or\t\t\n12\tPau\tMas\t\t");
    ASSERT_EQ(pasted.remarks.size(), 3u) << "two have neither a category nor a birth date";
    EXPECT_TRUE(pasted.remarks[0].why.contains("Equip"));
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

TEST_F(ExchangeTest, AListOfNumbersEntersLicenceHolders)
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

TEST_F(ExchangeTest, ABibThatAListRepeatsTakesNobodyElseHis)
{
    run("UPDATE categorias SET Edad_Final=99");
    addHolders("master", test::someRiders(7));
    const ImportReport report = takeText(imports::identityLists[1], ",40000005\n4,40000004\n4,40000007\n5,40000006\n");
    EXPECT_EQ(shown("dorsal"), "1; 2; 3; 6; 4; 7; 5") << "5 was his own until now";
    EXPECT_EQ(report.remarks.size(), 2u);
}

TEST_F(ExchangeTest, ABibWithALetterIsNamedWithTheOneThatItsRiderGets)
{
    run("UPDATE categorias SET Edad_Final=99");
    addHolders("master", test::someRiders(6));
    const ImportReport report = takeText(imports::identityLists[1], "8O,40000004\n,40000005\n90,40000006\n");
    EXPECT_EQ(shown("dorsal"), "1; 2; 3; 4; 5; 90");
    ASSERT_EQ(report.remarks.size(), 1u);
    EXPECT_EQ(report.remarks[0].why, text::importOtherBib.with("8O", 4));
}

TEST_F(ExchangeTest, ANumberOfTheListFillsTheGapInARelayTeam)
{
    race_->changeRecord(
        [&](common::RegistreCursa& record) { record.modalitat = installation().word(common::RaceType::teamRelay); });
    run("UPDATE master SET dorsal=2,copa=substr('acd',id,1)");
    addHolders("master", {test::someRiders(4).back()});
    takeText(imports::identityLists[1], "2,40000004\n");
    EXPECT_EQ(shown("dorsal||copa"), "2a; 2c; 2d; 2b");
}

TEST_F(ExchangeTest, TheLegsOfARelayCanComeInCapitals)
{
    race_->changeRecord(
        [&](common::RegistreCursa& record) { record.modalitat = installation().word(common::RaceType::teamRelay); });
    platform::writeWorkbook(
        file(), {"riders", {"Copa", "Dorsal", "Cognom1"}, {{"A", "1", "Mas"}, {"b", "1", "Pi"}, {"D", "1", "Roca"}}});
    take(imports::workbook, file());
    EXPECT_EQ(shown("copa"), "a; b; d");
}

TEST_F(ExchangeTest, AnotherRaceMergedKeepsTheResults)
{
    const auto other = race(4, "Altra");
    run("UPDATE master SET temps='01:00:00',nom='old',preinscrito='X',nTransponder='AB1',caducitat='2030-01-01'");
    take(imports::otherRaceMerged, other->database().path());
    EXPECT_EQ(shown("nom,(temps='01:00:00')"), "Oriol|1; Marc|1; Pau|1; Iván|0");
    EXPECT_EQ(shown("preinscrito,nTransponder,caducitat").split("; ").first(), "X|AB1|2030-01-01");
    run("UPDATE master SET dorsal=332,club='C.C. MAS' WHERE id=2"); // corrected here since
    const auto remarks = take(imports::otherRaceMerged, other->database().path()).remarks;
    ASSERT_EQ(remarks.size(), 1u);
    EXPECT_EQ(remarks[0].why, "Dorsal: 332 -> 2; Club: C.C. MAS -> U.C. Riudecols");
    take(imports::otherRaceAsNew, other->database().path());
    EXPECT_EQ(shown("temps='01:00:00'"), "0; 0; 0; 0");

    // An older race stood in for numbers that are known now.
    run("UPDATE master SET llicencia='1000000004'||id");
    other->store(common::Change::riders, [](Transaction& transaction) {
        transaction.run("UPDATE master SET llicencia=CASE id WHEN 1 THEN '000000007' ELSE '' END");
    });
    take(imports::otherRaceMerged, other->database().path());
    EXPECT_EQ(shown("llicencia"), "10000000041; 10000000042; 10000000043; 10000000044");

    // Who was entered before his number was known gets it.
    run("UPDATE master SET DNI='',llicencia='' WHERE id=2");
    take(imports::otherRaceMerged, other->database().path());
    EXPECT_EQ(shown("DNI"), "40000001; 40000002; 40000003; 40000004");

    // Nobody takes the row of another one whose number is missing too.
    run("UPDATE master SET DNI='PENDENT',temps=nom");
    other->store(common::Change::riders,
        [](Transaction& transaction) { transaction.run("UPDATE master SET DNI='PENDENT',id=-id"); });
    take(imports::otherRaceMerged, other->database().path());
    EXPECT_EQ(shown("nom,(temps=nom)"), "Oriol|1; Marc|1; Pau|1; Iván|1");
}

TEST_F(ExchangeTest, WhoHasOutgrownHisCategorySinceAnotherRaceIsNamed)
{
    const auto other = race(3, "Altra");
    const int year = race_->record().day().year();
    other->store(common::Change::riders, [&](Transaction& transaction) {
        transaction.run("UPDATE master SET categoria='SUB23',codiUCI='ESP'||(?-21-id)||'1231'", {year});
        transaction.run("UPDATE master SET codiUCI='' WHERE id=3");
    });
    for (const ImportFormat* format : {&imports::otherRaceAsNew, &imports::otherRaceMerged}) {
        run("DELETE FROM master");
        const auto remarks = take(*format, other->database().path()).remarks;
        ASSERT_EQ(remarks.size(), 1u);
        EXPECT_EQ(remarks[0].line, 2);
        EXPECT_EQ(shown("categoria"), "SUB23; SUB23; SUB23") << "which an official decides";
    }
}

TEST_F(ExchangeTest, WhoRidesTwoRacesOfTheDayInAnotherListGetsBothEntries)
{
    const auto other = race(1, "Altra");
    run("UPDATE master SET numCursa=2,dorsal=dorsal+50,temps='01:00:00'");
    other->store(common::Change::riders, [](Transaction& transaction) {
        transaction.run("UPDATE master SET numCursa=1");
        for (Rider rider : racedata::readRows<Rider>(transaction, "master")) {
            rider.numCursa = 2;
            rider.dorsal = 101;
            addRow(transaction, "master", rider);
        }
    });
    for (int merged = 0; merged < 2; ++merged) {
        EXPECT_TRUE(take(imports::otherRaceMerged, other->database().path()).leftOut.empty());
        EXPECT_EQ(shown("numCursa,dorsal,(temps='01:00:00')"), "2|101|1; 2|52|1; 2|53|1; 1|1|0");
    }
}

TEST_F(ExchangeTest, WhoHasEndedOneRaceOfTheDayKeepsItWhenAnotherListHasHimInTheNext)
{
    const auto other = race(3, "Altra");
    run("UPDATE master SET numCursa=1,temps='01:00:00',retirat=CASE id WHEN 3 THEN 'A' ELSE '' END");
    other->store(common::Change::riders, [](Transaction& transaction) {
        transaction.run("UPDATE master SET numCursa=2,dorsal=CASE id WHEN 2 THEN 2 ELSE dorsal+100 END");
    });
    for (const size_t remarks : {2, 0}) {
        const ImportReport report = take(imports::otherRaceMerged, other->database().path());
        EXPECT_EQ(shown("numCursa,dorsal,(temps='01:00:00')"), "1|1|1; 2|2|1; 2|103|1; 2|101|0")
            << "under the same bib his race was put right";
        EXPECT_EQ(report.remarks.size(), remarks) << "which is said, and that the third has another bib";
    }
}

TEST_F(ExchangeTest, WhoHasLeftAStageRaceComesInAsWithdrawn)
{
    const auto series = race(3, "Volta");
    series->store({}, [](Transaction& transaction) {
        transaction.run("UPDATE master SET retirat=CASE id WHEN 1 THEN 'R' WHEN 2 THEN '' ELSE 'A' END");
        transaction.run("UPDATE master SET DNI='000000024' WHERE id>1"); // the bib of both, in different stages
    });
    ImportTarget target{"master"};
    target.resets.isStageRace = true;
    const ImportFormat& format = imports::seriesMaster;
    runImport(race_->database().path(), format, format.read(series->database().path()), target);
    EXPECT_EQ(shown("retirat"), "R; A; A");
    EXPECT_EQ(shown("DNI"), "40000001; 000000024; 000010000");
}

TEST_F(ExchangeTest, MastersMergeByWhatTellsRidersApartAndKeepTheirOwnBackups)
{
    auto holders = test::someRiders(4);
    holders[1].DNI = holders[2].DNI = holders[3].DNI = holders[2].llicencia = holders[3].llicencia = "";
    holders[0].eMail = "kept";
    addHolders("master", {holders[0], holders[1], holders[2]});
    for (Rider& holder : holders) {
        holder.club = "New";
        holder.eMail = "";
    }
    addHolders("MasterTORV", holders);
    racedata::Masters masters(installation());

    racedata::fusionaMasters(masters.path(), {"MasterTORV", "master"}, [](qint64 done, qint64) { return done < 2; });
    EXPECT_EQ(shown("club='New'", &masters.database()), "0; 0; 0");
    EXPECT_EQ(shown("fechaActualizacionTORV", &masters.database(), "comprobacion"), "");
    racedata::fusionaMasters(masters.path(), {"MasterTORV", "master"});
    EXPECT_EQ(shown("club,eMail", &masters.database()), "New|kept; New|; New|; New|");
    EXPECT_NE(shown("fechaActualizacionTORV", &masters.database(), "comprobacion"), "");
    for (Rider& holder : holders) {
        holder.club = "Newer";
        holder.dorsal = 0;
    }
    holders[3].club = holders[3].publicitat = "NO CLUB";
    holders[2].DNI = "40000003";
    addHolders("MasterBalear", holders);
    racedata::fusionaMasters(masters.path(), {"MasterBalear", "master"});
    EXPECT_EQ(shown("club,eMail,dorsal", &masters.database()), "Newer|kept|1; Newer||2; Newer||3; NO CLUB||4");
    EXPECT_EQ(shown("DNI", &masters.database()), "40000001; ; 40000003; ");
    Rider son = holders[0];
    son.DNI = "";
    son.llicencia = "20000001";
    son.codiUCI = "ESP20150101";
    addHolders("MasterMadrileña", {son});
    racedata::fusionaMasters(masters.path(), {"MasterMadrileña", "master"});
    EXPECT_EQ(shown("llicencia", &masters.database()), "10000001; 10000002; ; ; 20000001");
    racedata::fusionaMasters(masters.path(), {"master", "Master_Elites", false, QSet<int>{1, 4}});
    EXPECT_EQ(shown("dorsal", &masters.database(), "Master_Elites"), "1; 4");

    masters.store([](Transaction& t) { racedata::buidarTaula(t, "MasterTORV", racedata::automaticBackup); });
    EXPECT_THROW(
        masters.store([](Transaction& t) { racedata::replaceByBackup(t, "master", racedata::automaticBackup); }),
        platform::Failure);
}

TEST_F(ExchangeTest, TheComparisonStopsAtDifferencesUntilItGoesOnByItself)
{
    addHolders("master", test::someRiders(3));
    run("UPDATE master SET club='Other'");
    run("UPDATE master SET DNI='' WHERE id=1");
    const auto compared = [&] {
        return MasterComparison(RiderTable(race_), rows(),
            RiderTable(std::make_shared<racedata::Masters>(installation())), MasterComparison::Of::data);
    };
    MasterComparison comparison = compared();
    ASSERT_TRUE(comparison.next());
    MasterComparison(comparison).changeTheRest([](qint64 done, qint64 whole) { return done < whole; });
    EXPECT_EQ(shown("club='Other'"), "1; 1; 1") << "cancelled";
    comparison.changeTheRest();
    EXPECT_EQ(comparison.differences(), 2);
    EXPECT_FALSE(comparison.next());
    EXPECT_EQ(shown("club='Other'"), "1; 0; 0");

    // A word in place of the number is nobody's.
    run("UPDATE master SET DNI='PENDENT'");
    racedata::Masters(installation()).store([](Transaction& t) { t.run("UPDATE master SET DNI='PENDENT'"); });
    MasterComparison withoutNumbers = compared();
    ASSERT_TRUE(withoutNumbers.next());
    withoutNumbers.changeTheRest();
    EXPECT_EQ(shown("nom"), "Oriol; Marc; Pau");
}

TEST_F(ExchangeTest, WhatAnImportOrAComparisonEmptiesAtSprintsIsTold)
{
    const QString file = race_->file(racedata::sprintFileOf(1));
    racedata::gravaEsprints(file, {{racedata::Sprint{5, 1}}, 1}); // nobody carries 5 yet
    EXPECT_TRUE(takeText(imports::bibs, "5,40000002\n6,40000003\n").toCheck.contains(": 5"));

    racedata::gravaEsprints(file, {{racedata::Sprint{8, 1}}, 1});
    std::vector<Rider> holders = test::someRiders(3);
    for (Rider& holder : holders)
        holder.dorsal += 6;
    addHolders("master", holders);
    MasterComparison comparison(RiderTable(race_), rows(),
        RiderTable(std::make_shared<racedata::Masters>(installation())), MasterComparison::Of::bibs);
    ASSERT_TRUE(comparison.next());
    EXPECT_TRUE(comparison.changeTheRest().contains(": 8"));
}

TEST_F(ExchangeTest, OfBibsOnlyThoseThatTheMasterHasAreComparedAndOneThatIsTakenIsNamed)
{
    std::vector<Rider> holders = test::someRiders(3);
    holders[0].dorsal = 0;
    holders[1].dorsal = 3;
    addHolders("master", holders);
    const RiderTable list(race_), masters(std::make_shared<racedata::Masters>(installation()));
    MasterComparison comparison(list, rows(), masters, MasterComparison::Of::bibs);
    const MasterComparison::Pair pair = comparison.next().value();
    EXPECT_EQ(pair.inscrit.dorsal, 2);
    const auto remark
        = apply(TransferAnswer::canviarInscripcio, comparison.options, list, {masters, pair.delMaster, pair.inscrit});
    EXPECT_TRUE(remark->contains(holders[2].cognom1)) << qPrintable(*remark);
    EXPECT_FALSE(comparison.next());

    racedata::Masters(installation()).store([](Transaction& t) { t.run("UPDATE master SET dorsal=1+(id=1)"); });
    MasterComparison byItself(list, rows(), masters, MasterComparison::Of::bibs);
    ASSERT_TRUE(byItself.next());
    EXPECT_EQ(byItself.changeTheRest(), text::repeatedBibs.with(1, "1"));
    EXPECT_EQ(shown("dorsal"), "2; 1; 1");
}

TEST_F(ExchangeTest, OfWhomTheMasterKnowsLessTheComparisonDoesNotAsk)
{
    std::vector<Rider> holders = ridersOf(*race_);
    holders[0].llicencia = holders[0].categoria = holders[0].club = holders[0].publicitat = "";
    holders[1].codiUCI = holders[1].DNI;
    run("UPDATE master SET club='',nTransponder='AB1' WHERE id=3");
    addHolders("master", holders);
    MasterComparison comparison(RiderTable(race_), rows(),
        RiderTable(std::make_shared<racedata::Masters>(installation())), MasterComparison::Of::data);
    EXPECT_EQ(comparison.next().value().inscrit.id, 3);
    EXPECT_FALSE(comparison.next());
}

TEST_F(ExchangeTest, AWrongLicenceIsPutRightWhereTheIdentityNumberIsTheLicence)
{
    run("UPDATE master SET llicencia=DNI");
    const QByteArray copy = platform::bytesOf(exportarCorredorsCSV(rows()));
    addHolders("master", ridersOf(*race_));
    const RiderTable list(race_), masters(std::make_shared<racedata::Masters>(installation()));
    const auto enter
        = [this](const QString& licence) { run("UPDATE master SET llicencia='" + licence + "' WHERE dorsal=2"); };
    const auto licence
        = [this] { return findRider(race_->database(), "master", racedata::Field::dorsal, "2")->llicencia; };
    const QString right = licence();

    enter("3003");
    MasterComparison comparison(list, rows(), masters, MasterComparison::Of::data);
    const MasterComparison::Pair pair = comparison.next().value();
    apply(TransferAnswer::canviarInscripcio, {}, list, {masters, pair.delMaster, pair.inscrit});
    EXPECT_EQ(licence(), right);

    enter("3003");
    MasterComparison byItself(list, rows(), masters, MasterComparison::Of::data);
    ASSERT_TRUE(byItself.next());
    byItself.changeTheRest();
    EXPECT_EQ(licence(), "3003") << "the other one may have been filled in, and nobody has looked";

    takeText(imports::textCopy, copy);
    EXPECT_EQ(licence(), right);
    enter("10099988877");
    takeText(imports::textCopy, copy);
    EXPECT_EQ(licence(), "10099988877");

    run("UPDATE master SET llicencia=DNI,DNI=DNI||'X'"); // the letter was added later
    const QByteArray lettered = platform::bytesOf(exportarCorredorsCSV(rows()));
    enter("10099988877");
    takeText(imports::textCopy, lettered);
    EXPECT_EQ(licence(), "10099988877");
}

TEST_F(ExchangeTest, ACategoryOfTheMasterThatTheRaceDoesNotAdmitStaysThere)
{
    race_->changeRecord([](common::RegistreCursa& record) { record.categoriaCursa = "ELITES_SUB23"; });
    run("INSERT INTO categorias(categoria,ELITES_SUB23) VALUES('ELITE','*'),('JUNIO','')");
    run("UPDATE master SET categoria='ELITE'");
    std::vector<Rider> holders = ridersOf(*race_);
    for (Rider& holder : holders)
        holder.categoria = "JUNIO", holder.club = "C.C. Nou";
    addHolders("master", holders);
    const RiderTable list(race_), masters(std::make_shared<racedata::Masters>(installation()));
    MasterComparison comparison(list, rows(), masters, MasterComparison::Of::data);
    const MasterComparison::Pair pair = comparison.next().value();
    const auto remark
        = apply(TransferAnswer::canviarInscripcio, {}, list, {masters, pair.delMaster, pair.inscrit}).value();
    EXPECT_TRUE(remark.contains(pair.inscrit.cognom1 + " (JUNIO)")) << qPrintable(remark);
    ASSERT_TRUE(comparison.next());
    EXPECT_TRUE(comparison.changeTheRest().contains("(JUNIO), "));
    EXPECT_EQ(shown("categoria,club"), "ELITE|C.C. Nou; ELITE|C.C. Nou; ELITE|C.C. Nou");
}

TEST_F(ExchangeTest, AFinisherWhomOthersGiveACategoryOfAnotherRaceComesInThereAndABackupStaysAsItWas)
{
    race_->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    run("UPDATE master SET temps='01:00:00',retirat='',arribada=max(1,id-1),"
        "categoria=CASE id WHEN 1 THEN 'ELITE' ELSE 'SUB23' END");
    const RiderTable list(race_), masters(std::make_shared<racedata::Masters>(installation()));
    list.store([](Transaction& t) { racedata::copiaSeguretatTaula(t, "master", racedata::manualBackup); });

    const auto other = race(3, "Altra");
    std::vector<Rider> holders = ridersOf(*other);
    for (Rider& holder : holders)
        holder.categoria = "SUB23";
    addHolders("master", holders);
    other->store({}, [](Transaction& t) { t.run("UPDATE master SET categoria='SUB23'"); });

    const auto compared = [&](const auto& answer) {
        MasterComparison comparison(list, rows(), masters, MasterComparison::Of::data);
        return answer(comparison, comparison.next().value());
    };
    const std::function<QString()> ways[] = {
        [&] { return compared([](MasterComparison& walk, const auto&) { return walk.changeTheRest(); }); },
        [&] {
            return compared([&](const MasterComparison&, const MasterComparison::Pair& pair) {
                return apply(TransferAnswer::canviarInscripcio, {}, list, {masters, pair.delMaster, pair.inscrit})
                    .value();
            });
        },
        [&] {
            ImportTarget target{"master"};
            target.event = list.eventPlan();
            const ImportFormat& format = imports::otherRaceMerged;
            return runImport(race_->database().path(), format, format.read(other->database().path()), target).toCheck;
        },
    };
    const QString told
        = text::timeOfOtherRace.with("1 Vidal, Oriol (01:00:00)") + u'\n' + text::orderOfArrivalGuessed.with(1);
    for (const auto& change : ways) {
        EXPECT_EQ(change(), told);
        EXPECT_EQ(shown("categoria,arribada"), "SUB23|3; SUB23|1; SUB23|2");
        EXPECT_EQ(recuperaCopiaSeguretat(list, racedata::manualBackup), QString());
        EXPECT_EQ(shown("categoria,arribada"), "ELITE|1; SUB23|1; SUB23|2");
    }
}

TEST_F(ExchangeTest, WhatOthersReadIsExact)
{
    run("UPDATE master SET competicion='P' WHERE id>1");
    run("UPDATE master SET codiUCI='XYZ19900115',sexe='F',federado='N',publicitat='A, "
        "B',categoria='JUNIO',llocsUCI=999,llocsUCIM=12,difTemps='0:05:00' WHERE id=1");
    common::RegistreCursa record;
    record.categoriaCursa = "OPENS";
    const auto linesOfFile = [&](RegistrationFile file) {
        return *platform::readLines(writeRegistrationFile(file, rows(), record, installation().folders()).source);
    };
    EXPECT_EQ(linesOfFile(RegistrationFile::federation),
        QStringList{"1,40000001,Oriol,Vidal Vidal,15/01/1990,JUNIOR,NO,\"A, B\",XYZ,M,,,OPENS,"});
    EXPECT_EQ(linesOfFile(RegistrationFile::uci), QStringList{"3,1,10000001,Vidal Vidal,Oriol,ESP,\"A, B\",W,"});
    EXPECT_EQ(linesOfFile(RegistrationFile::uciWithPoints),
        QStringList{"3,1,10000001,Vidal Vidal,Oriol,JUNIO,ESP,\"A, B\",W,0,0,12,0, 0, 0, 00:05:00"});
    run("UPDATE master SET difTemps='00:05:00' WHERE id=1");
    EXPECT_TRUE(linesOfFile(RegistrationFile::uciWithPoints).at(0).endsWith(", 00:05:00"));
    const QStringList participants = linesOfFile(RegistrationFile::participants);
    EXPECT_EQ(platform::csvFields(participants.at(0)).size(), 72);
    EXPECT_EQ(platform::csvFields(participants.at(1)).size(), 73);

    ListingSource list = ListingSource::of(RiderList(race_, master()), installation());
    list.riders = {rows().back()};
    EXPECT_EQ(registrationList(list, ListVariant::federated).at(7),
        "   1  Vidal Vidal,Oriol                 JUNIO  10000001      ESP  A, B                       -");
    run("UPDATE master SET cognom2='' WHERE id=1");
    list.riders = {rows().back()};
    EXPECT_TRUE(registrationList(list, ListVariant::federated).at(7).startsWith("   1  Vidal,Oriol "));
}

TEST_F(ExchangeTest, FederationsLearnTheSexOfWhoWasGivenNoneFromHisCategory)
{
    const struct {
        RegistrationFile file;
        int field;
        const char* man;
        const char* woman;
    } cases[] = {{RegistrationFile::federation, 9, "H", "M"}, {RegistrationFile::uci, 7, "M", "W"},
        {RegistrationFile::uciWithPoints, 8, "M", "W"}, {RegistrationFile::participants, 6, "M", "F"}};
    run("UPDATE master SET sexe=''");
    for (const bool isWoman : {false, true}) {
        run(isWoman ? "UPDATE master SET categoria='F-ELI'" : "UPDATE master SET categoria='ELITE'");
        for (const auto& c : cases) {
            const auto order = writeRegistrationFile(c.file, rows(), {}, installation().folders());
            const QStringList fields = platform::csvFields(platform::readLines(order.source)->last());
            EXPECT_EQ(fields.at(c.field), isWoman ? c.woman : c.man) << int(c.file);
        }
    }
}

TEST_F(ExchangeTest, FederationsGetNoHalfABirthDate)
{
    run("UPDATE master SET codiUCI='ESP19900000'");
    const auto lastRow = [&](RegistrationFile file) {
        const auto order = writeRegistrationFile(file, rows(), {}, installation().folders());
        return platform::csvFields(platform::readLines(order.source)->last());
    };
    EXPECT_EQ(lastRow(RegistrationFile::federation).at(4), "");
    EXPECT_EQ(lastRow(RegistrationFile::participants).at(5), "1990");
}

TEST_F(ExchangeTest, MailsHaveNinetyRealAddresses)
{
    race_ = race(200, "Gran");
    run("UPDATE master SET eMail=CASE WHEN id>182 THEN ' ' ELSE id||'@example.org' END");
    const auto batches = llistesCorreu(race_->database());
    ASSERT_EQ(batches.size(), 3);
    EXPECT_EQ(batches[2], QStringList({"181@example.org", "182@example.org"}));
}

TEST_F(ExchangeTest, TheRealClubsSurviveASecondSwapAndAreInEveryBackup)
{
    const QString before = shown("club");
    for (const TeamSwap swap : {TeamSwap::nation, TeamSwap::federation, TeamSwap::restore}) {
        swapTeams(RiderTable(race_), racedata::TeamText::club, swap, installation().folders());
        EXPECT_EQ(shown("club") == before, swap == TeamSwap::restore);
        if (swap == TeamSwap::nation)
            RiderTable(race_).store(
                [](Transaction& t) { racedata::copiaSeguretatTaula(t, "master", racedata::manualBackup); });
    }
    RiderTable(race_).store([](Transaction& t) { racedata::replaceByBackup(t, "master", racedata::manualBackup); });
    EXPECT_EQ(shown("club"), before);
}

TEST_F(ExchangeTest, ClubsThatWereGivenSinceTheLastSwapComeBack)
{
    const auto swap
        = [&](TeamSwap how) { swapTeams(RiderTable(race_), racedata::TeamText::club, how, installation().folders()); };
    run("UPDATE master SET federacio='CATALUNA'");
    const QString others = shown("club").section("; ", 1);
    swap(TeamSwap::federation);
    run("UPDATE master SET federacio='CATALUNYA'");
    run("UPDATE master SET club='CLUB NOU' WHERE id=1");
    swap(TeamSwap::federation);
    EXPECT_EQ(shown("DISTINCT club"), "CATALUNYA");
    for (const char* bibs : {"dorsal=4-dorsal", "dorsal=0", "dorsal=10+id"})
        RiderTable(race_).store([&](platform::Transaction& t) { t.run(QString("UPDATE master SET ") + bibs); });
    swap(TeamSwap::restore);
    EXPECT_EQ(shown("club"), "CLUB NOU; " + others);
}

TEST_F(ExchangeTest, WhatStandsForTheClubsMayGetAnotherName)
{
    const auto swap
        = [&](TeamSwap how) { swapTeams(RiderTable(race_), racedata::TeamText::club, how, installation().folders()); };
    const QString before = shown("club");
    run("UPDATE master SET federacio='CATALUNYA'");
    swap(TeamSwap::federation);
    RiderTable(race_).store([](Transaction& t) { racedata::canviaClub(t, "master", "Catalunya", "CAT"); });
    EXPECT_EQ(shown("DISTINCT club"), "CAT");
    swap(TeamSwap::restore);
    EXPECT_EQ(shown("club"), before);
}

TEST_F(ExchangeTest, LicenceHoldersGetTheirOwnClubsBackWhenOneWasDeleted)
{
    addHolders("master", ridersOf(*race_));
    const auto masters = std::make_shared<racedata::Masters>(installation());
    const RiderTable table(masters);
    const auto run = [&](const QString& sql) { table.store([&](Transaction& t) { t.run(sql); }); };
    const auto swap = [&](TeamSwap how) { swapTeams(table, racedata::TeamText::club, how, installation().folders()); };
    const auto clubs = [&] { return shown("club", &masters->database()); };
    run("UPDATE master SET dorsal=0,club='CLUB '||id,federacio='CATALUNYA'");
    const QString others = clubs().section("; ", 1);
    swap(TeamSwap::federation);
    run("DELETE FROM master WHERE id=(SELECT min(id) FROM master)");
    swap(TeamSwap::restore);
    EXPECT_EQ(clubs(), others);

    swap(TeamSwap::federation);
    for (const char* name : {"master clubs.txt", "master clubs canviats.txt"}) {
        const QString path = platform::joined(platform::folderOf(masters->path()), name);
        QStringList lines = *platform::readLines(path);
        platform::writeLines(path, lines.replaceInStrings(QRegularExpression("^[^,]*"), "0"));
    }
    swap(TeamSwap::restore);
    EXPECT_EQ(clubs(), others) << "older files name them by their bibs";
}

TEST_F(ExchangeTest, AfterASwapALoadAndARestoredBackupInAnyOrderEachHolderHasHisOwnClub)
{
    const QString name = "MasterTarvenca";
    const auto masters = std::make_shared<racedata::Masters>(installation());
    const RiderTable table(masters, name, name);
    const auto swap = [&](TeamSwap how) { swapTeams(table, racedata::TeamText::club, how, installation().folders()); };
    const auto load = [&](const QStringList& names) {
        QStringList lines;
        for (const QString& each : names)
            lines.append(QString("C;x;CHIP;;%1;;PUIG;;16;43;4%1;;C.C. %1;;;ESP20100305;;a@b.cat;600;1").arg(each));
        platform::writeLines(file(), lines);
        const auto& source = *racedata::licenceSource(name);
        carregaFitxerLlicencies(masters->path(), racedata::LicenceFile::read(file(), source, {2026}));
    };
    QString steps = "blsu"; // u: back to the real clubs
    do {
        SCOPED_TRACE(steps.toStdString());
        load({"ANNA", "JOAN", "PERE"});
        load({"MARC", "NURIA"});
        for (const QChar step : steps + u'u') {
            if (step == u'b')
                table.store([&](Transaction& t) { racedata::replaceByBackup(t, name, racedata::automaticBackup); });
            else if (step == u'l')
                load({"PAU", "QUIM", "ROSA", "TONI"});
            else if (step == u's')
                swap(TeamSwap::federation);
            else if (platform::exists(platform::joined(platform::folderOf(masters->path()), name + " clubs.txt")))
                swap(TeamSwap::restore);
        }
        EXPECT_EQ(shown("club<>'C.C. '||nom", &masters->database(), name).remove("0").remove("; "), "");
    } while (std::next_permutation(steps.begin(), steps.end()));
}

TEST_F(ExchangeTest, ASwapWithoutEffectKeepsNoClubsThatGrowOld)
{
    const auto swap
        = [&](TeamSwap how) { swapTeams(RiderTable(race_), racedata::TeamText::club, how, installation().folders()); };
    run("UPDATE master SET nacio=''");
    swap(TeamSwap::nation);
    run("UPDATE master SET club='NEW'");
    const QString before = shown("club");
    swap(TeamSwap::federation);
    swap(TeamSwap::restore);
    EXPECT_EQ(shown("club"), before);
}

}
