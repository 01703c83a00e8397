#include "racedata/licence_files.h"

#include "platform/codepage.h"
#include "platform/failure.h"
#include "platform/files.h"
#include "platform/paths.h"
#include "racedata/backups.h"
#include "support/office.h"

#include <QDate>

namespace racedata {

namespace {

const QString licences = "C:\\llicencies.txt";

class LicenceFiles : public test::Office {
protected:
    QString masters() const { return platform::joined(installation().folders().masters, "masters.mdb"); }

    std::vector<Rider> holders(const QString& table) const
    {
        return readRows<Rider>(platform::Database(masters()), table, entryColumns(), "ORDER BY id");
    }

    int load(const QString& table, const QByteArray& content, int tipusDNI = 0)
    {
        platform::writeBytes(licences, content);
        const auto file = LicenceFile::read(licences, *licenceSource(table), {2026, tipusDNI});
        notUnderstood = file.notUnderstood();
        return carregaFitxerLlicencies(masters(), file).riders;
    }

    QString loadDate(const QString& column) const
    {
        return *platform::Database(masters()).readOne(
            "SELECT " + column + " FROM comprobacion", {}, [](const platform::Row& row) { return row.text(0); });
    }

    int notUnderstood = 0;
};

/// A line of the national file.
QByteArray national(const QByteArray& name, const QByteArray& category = "2", const QByteArray& DNI = "1234")
{
    return "C,*,X,123, " + name + ",O'BRIEN,," + category + ",esp,," + DNI + ",08,777,,,,,,,,15012004\r\n";
}

}

TEST_F(LicenceFiles, ANationalLicenceBecomesARider)
{
    EXPECT_EQ(load("MasterTORV", national("JOAN", "4")), 1);
    Rider expected;
    expected.id = 1;
    expected.copa = "*";
    expected.retirat = "A";
    expected.dorsal = 123;
    expected.nom = "JOAN";
    expected.cognom1 = "O´BRIEN";
    expected.categoria = "JUNIO";
    expected.nacio = "ESP";
    expected.DNI = expected.copiaDNI = "1234";
    expected.llicencia = "777";
    expected.codiUCI = "ESP20040115";
    expected.club = expected.publicitat = "NO CLUB";
    expected.abrClub = "NO ";
    expected.federacio = "BARCELONA";
    expected.caducitat = "2017-01-01";
    expected.federado = "F";
    expected.competicion = "C";
    expected.sexe = "M";
    expected.tarvenca = 1;
    expected.llocsUCI = expected.llocsUCIM = 999;
    const auto found = holders("MasterTORV");
    ASSERT_EQ(found.size(), 1);
    for (const auto* column : entryColumns())
        EXPECT_EQ(valueOf(found[0], *column), valueOf(expected, *column)) << column->name;

    load("MasterTORV", national("JOAN"), 1);
    EXPECT_EQ(holders("MasterTORV")[0].DNI, "777");
    EXPECT_EQ(holders("MasterTORV")[0].copiaDNI, "1234");
}

TEST_F(LicenceFiles, CategoriesFollowTheCodeAndTheAge)
{
    const struct {
        const char* code;
        int born;
        const char* categoria;
        const char* sexe;
        const char* DNI;
    } cases[] = {
        {"263", 2006, "SUB23", "M", "1234"},
        {"263", 2003, "ELITE", "M", "1234"},
        {"11", 2015, "ALE-1", "M", "1234"},
        {"11", 2014, "ALE-2", "M", "1234"},
        {"13", 2018, "FPRO2", "F", "1234"},
        {"13", 2015, "X-13", "F", "1234"},
        {"205", 1990, "F-ELI", "F", "1234"},
        {"30", 1980, "MECAN", "M", "1234."},
        {"57", 1980, "X-57", "M", "1234."},
        {"", 1980, "X-0", "M", "1234."},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.code);
        load("MasterTORV", national("JOAN", c.code).replace("2004", QByteArray::number(c.born)));
        const Rider rider = holders("MasterTORV")[0];
        EXPECT_EQ(rider.categoria, c.categoria);
        EXPECT_EQ(rider.sexe, c.sexe);
        EXPECT_EQ(rider.DNI, c.DNI);
    }
}

TEST_F(LicenceFiles, EachFederationHasItsOwnForm)
{
    const struct {
        const char* table;
        const char* line;
        QStringList expected; // bib, surname, category, identity number, licence, UCI code, club, federation
    } cases[] = {
        {"MasterTarvenca", "C;x;CHIP;;ANNA;;PUIG;;16;43;555;;C.C. REUS;;;ESP20100305;;a@b.cat;600;1",
            {"0", "PUIG", "F-CAD", "555", "555", "ESP20100305", "C.C. REUS", "TARRAGONA"}},
        {"MasterBalear", "C,*,A,12,PEP,MAS,,CS-A,98,43X,\"C.C. PALMA, S.L.\",,,",
            {"12", "MAS", "SENIO", "43X", "98", "43X", "C.C. PALMA. S.L.", "BALEAR"}},
        {"MasterMadrileña", "C,,A,7,LUIS,GIL,,4,esp,20090101,321,,,",
            {"7", "GIL", "JUNIO", "321", "321", "ESP20090101", "NO CLUB", "MADRID"}},
        {"masterGenerico", "C15,XAN,REI,,0,CADET,88,ESP20110101,,",
            {"15", "REI", "CADET", "88", "88", "ESP20110101", "NO CLUB", ""}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.table);
        EXPECT_EQ(load(c.table, c.line), 1);
        const Rider r = holders(c.table).at(0);
        EXPECT_EQ(QStringList({QString::number(r.dorsal), r.cognom1, r.categoria, r.DNI, r.llicencia, r.codiUCI, r.club,
                      r.federacio}),
            c.expected);
    }
    const QString folder = installation().folders().masters;
    EXPECT_EQ(platform::readLines(platform::joined(folder, "Dorsals carretera Balears.dor")), QStringList("12,43X"));
}

TEST_F(LicenceFiles, WhatIsRightIsTakenAndTheRestIsCounted)
{
    const QByteArray half = national("PAU").left(45);
    const struct {
        const char* what;
        QByteArray content;
        int riders;
        int notUnderstood;
    } cases[] = {
        {"half a last line", national("JOAN") + half, 1, 1},
        {"a last line without its end", national("JOAN") + national("PAU").chopped(2), 2, 0},
        {"a licence without its kind", national("JOAN").replace(0, 1, " "), 1, 0},
        {"empty lines", "\r\n" + national("JOAN") + "\r\n   \r\n", 1, 0},
        {"missing fields", national("JOAN") + "C,\r\nC,*,A,1,PAU,GIL\r\n", 1, 2},
        {"no licences at all", "<html>\r\n<body>\r\n", 0, 2},
        {"an empty file", "", 0, 0},
        {"UTF-8", platform::fromWindows1252(national("JO\xC9")).toUtf8(), 1, 0},
        {"Windows-1252", national("JO\xC9"), 1, 0},
    };
    load("MasterTORV", national("MARC"));
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        EXPECT_EQ(load("MasterTORV", c.content), c.riders);
        EXPECT_EQ(notUnderstood, c.notUnderstood);
        EXPECT_GE(holders("MasterTORV").size(), 1) << "a file without riders changes nothing";
        if (c.content.contains("JO") && !c.content.contains("JOAN")) {
            EXPECT_EQ(holders("MasterTORV")[0].nom, "JOÉ");
        }
    }
    EXPECT_THROW(LicenceFile::read("C:\\missing.txt", *licenceSource("MasterTORV"), {2026, 0}), platform::Failure);
}

TEST_F(LicenceFiles, ALoadReplacesTheMasterWholeOrNotAtAll)
{
    load("MasterTORV", national("JOAN") + national("PAU"));
    const QString history = platform::joined(installation().folders().masters, "versio.txt");
    EXPECT_EQ(platform::readLines(history)->size(), 1);
    EXPECT_EQ(loadDate("fechaCargaTORV"), QDate::currentDate().toString("dd/MM/yyyy"));
    EXPECT_EQ(loadDate("fechaCargaTarvenca"), "");

    QByteArray many;
    for (int i = 0; i < 1000; ++i)
        many += national("ROC", "2", QByteArray::number(i + 1));
    platform::writeBytes(licences, many);
    const auto file = LicenceFile::read(licences, *licenceSource("MasterTORV"), {2026, 0});
    EXPECT_EQ(carregaFitxerLlicencies(masters(), file, [](qint64, qint64) { return false; }).riders, 0);
    EXPECT_EQ(holders("MasterTORV").size(), 2);
    EXPECT_EQ(platform::readLines(history)->size(), 1);

    platform::removeFile(history);
    platform::makeFolder(history); // it cannot be written now
    const LoadedMaster loaded = carregaFitxerLlicencies(masters(), file);
    EXPECT_EQ(loaded.riders, 1000);
    EXPECT_EQ(loaded.avisos.size(), 1);
    platform::Database database(masters());
    EXPECT_EQ(database.number("SELECT count(*) FROM sqlite_master WHERE type='index' AND tbl_name='MasterTORV'"), 5);
    platform::Transaction transaction(database);
    recuperaCopiaSeguretat(transaction, "MasterTORV", automaticBackup);
    transaction.commit();
    EXPECT_EQ(holders("MasterTORV").size(), 2);
    EXPECT_EQ(holders("MasterTORV")[1].nom, "PAU");
}

TEST_F(LicenceFiles, OfAFullHistoryTheOldestLineGoes)
{
    const QString history = platform::joined(installation().folders().masters, "versio.txt");
    QStringList lines;
    for (int i = 0; i < 2000; ++i)
        lines.append(QString::number(i));
    platform::writeLines(history, lines);
    anotaHistorial(masters(), "Mescla - ");
    EXPECT_EQ(platform::readLines(history)->size(), 2000);
    EXPECT_EQ(platform::readLines(history)->first(), "1");
    EXPECT_TRUE(platform::readLines(history)->last().startsWith("Mescla - "));
}

}
