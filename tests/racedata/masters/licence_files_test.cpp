#include "racedata/masters/licence_files.h"

#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/codepage.h"
#include "racedata/backups.h"
#include "racedata/entries/registration.h"
#include "support/killed.h"
#include "support/office.h"

#include <QDate>
#include <QStringEncoder>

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
        hasCategoriesByYear = file.hasCategoriesByYear();
        EXPECT_EQ(file.doubtful(), 0) << "a right file must not be refused";
        return carregaFitxerLlicencies(masters(), file).riders;
    }

    QString loadDate(const QString& column) const
    {
        return *platform::Database(masters()).readOne(
            "SELECT " + column + " FROM comprobacion", {}, [](const platform::Row& row) { return row.text(0); });
    }

    int notUnderstood = 0;
    bool hasCategoriesByYear = false;
};

/// A line of the national file.
QByteArray national(const QByteArray& name, const QByteArray& category = "2", const QByteArray& DNI = "1234")
{
    return "C,*,X,123, " + name + ",O'BRIEN,," + category + ",esp,," + DNI + ",08,777,,,,,,,,15012004\r\n";
}

QByteArray nationals(int count)
{
    QByteArray lines;
    for (int i = 0; i < count; ++i)
        lines += national("ROC", "2", QByteArray::number(i + 1));
    return lines;
}

}

TEST_F(LicenceFiles, ANationalLicenceBecomesARider)
{
    EXPECT_EQ(load("MasterTORV", national("MARI\xa0", "4")), 1);
    Rider expected;
    expected.id = 1;
    expected.copa = "*";
    expected.retirat = racedata::Status::notArrived;
    expected.dorsal = 123;
    expected.nom = "MARIá";
    expected.cognom1 = "O´BRIEN";
    expected.categoria = "JUNIO";
    expected.nacio = "ESP";
    expected.DNI = expected.copiaDNI = "1234";
    expected.llicencia = "777";
    expected.codiUCI = "ESP20040115";
    expected.club = expected.publicitat = "NO CLUB";
    expected.abrClub = "NO";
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
        bool byYear = false;
    } cases[] = {
        {"MasterTarvenca", "C;x;CHIP;;ANNA;;PUIG;;16;43;555;;C.C. REUS;;;ESP20100305;;a@b.cat;600;1",
            {"0", "PUIG", "F-CAD", "555", "555", "ESP20100305", "C.C. REUS", "TARRAGONA"}, true},
        {"MasterBalear", "C,*,A,12,PEP,MAS,,CS-A,98,43X,\"PALMA\" C.C.,,,",
            {"12", "MAS", "SENIO", "43X", "98", "43X", "\"PALMA\" C.C.", "BALEAR"}},
        {"MasterBalear", "C,*,A,12,PEP,MAS,,CS-A,98,43X,\"C.C. PALMA, S.L.\",,,",
            {"12", "MAS", "SENIO", "43X", "98", "43X", "C.C. PALMA. S.L.", "BALEAR"}},
        {"MasterMadrileña", "C,,A,7,LUIS,GIL,,4,esp,20090101,321,,,",
            {"7", "GIL", "JUNIO", "321", "321", "ESP20090101", "NO CLUB", "MADRID"}, true},
        {"masterGenerico", "C15,XAN,REI,,0,CADET,88,ESP20110101,,",
            {"15", "REI", "CADET", "88", "88", "ESP20110101", "NO CLUB", ""}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.table);
        EXPECT_EQ(load(c.table, c.line), 1);
        EXPECT_EQ(hasCategoriesByYear, c.byYear);
        const Rider r = holders(c.table).at(0);
        EXPECT_EQ(QStringList({QString::number(r.dorsal), r.cognom1, r.categoria, r.DNI, r.llicencia, r.codiUCI, r.club,
                      r.federacio}),
            c.expected);
    }
    const QString folder = installation().folders().masters;
    EXPECT_EQ(platform::readLines(platform::joined(folder, "Dorsals carretera Balears.dor")), QStringList("12,43X"));
    EXPECT_EQ(load("masterGenerico", "C1,XAN,REI,,0,NO,88,,,\r\nC2,XAN,REI,,0,CADET,89,,,\r\n"), 1);
    EXPECT_EQ(notUnderstood, 0);
}

TEST_F(LicenceFiles, TheFileOfAnotherFederationIsTold)
{
    const std::pair<const char*, const char*> files[] = {
        {"MasterTORV", "C,*,,123, ANNA,MAS,ROCA,4,esp,,11111111H,08,777,C.C. REUS,,,,,,,15012008"},
        {"MasterTarvenca", "C;;TX-1;;ANNA;;MAS;;2;43;T1;11111111H;C.C. REUS;;;ESP19900315;;a@b.cat;600;1"},
        {"MasterTarvenca", "C;;;;ANNA;MAS;ROCA;;2;TARVENCA;1;11111111H;C.C. REUS;;;ESP19900315;;a@b.cat;600;1"},
        {"MasterBalear", "C,,,1,ANNA,MAS,,CS-A,98,11111111H,C.C. PALMA,,,"},
        {"MasterBalear", "C,,,1,ANNA,\"MAS, ROCA\",,CS-A,98,11111111H,C.C. PALMA,,,"},
        {"MasterMadrileña", "C,*,,12,ANNA,MAS,,2,esp,19900315,11111111H,C.C. PALMA,PAL,MOBLES"},
        {"MasterMadrileña", "C,,,2,ANNA,MAS,ROCA,3,esp,20060204,11111111H,C.C. PALMA,,"},
        {"masterGenerico", "C12,ANNA,MAS,,2,,11111111H,ESP19900101,C.C. VIGO,"},
        {"", ",A, 0, 1,ANNA,MAS,,SUB23,ESP,10000000000,11111111H,ESP19900101,REU,C.C. REUS,MOBLES,,,,,0,0,F,C,,"},
    };
    const QString path = platform::joined(installation().folders().masters, "master.txt");
    for (const auto& [owner, line] : files) {
        platform::writeBytes(path, QByteArray(line) + "\r\n");
        for (const char* table :
            {"MasterTORV", "MasterTarvenca", "MasterBalear", "MasterMadrileña", "masterGenerico"}) {
            const auto file = LicenceFile::read(path, *licenceSource(table), {2026});
            EXPECT_EQ(file.riders() - file.doubtful(), int(QString(owner) == table)) << line << " in " << table;
        }
    }
    for (const QByteArray federation : {"Tarragona", "TAR", "CATALUNYA"}) {
        platform::writeBytes(
            path, "C,*,,123, ANNA,MAS,ROCA,4,esp,,11111111H," + federation + ",777,C.C. REUS,,,,,,,15012008\r\n");
        EXPECT_EQ(LicenceFile::read(path, *licenceSource("MasterTORV"), {2026}).doubtful(), 0) << federation.data();
    }
}

TEST_F(LicenceFiles, AHeadingAndALineThatLacksAValueAreNamed)
{
    const QString path = platform::joined(installation().folders().masters, "master.txt");
    platform::writeLines(path,
        {"T,C,R,Dorsal,Nom,Cognom1,Cognom2,Cat,Llicencia,DNI,Club,Publicitat,,", "",
            "C,,A,1,PEP,MAS,ELITE,98,43X,PALMA,,,", "C,,A,2,PAU,ROS,,ELITE,99,44X,PALMA,,,"});
    const auto file = LicenceFile::read(path, *licenceSource("MasterBalear"), {2026});
    ASSERT_EQ(file.leftOut().size(), 2u);
    EXPECT_EQ(file.leftOut()[1].number, 3);
    EXPECT_EQ(carregaFitxerLlicencies(masters(), file).riders, 1);
    EXPECT_EQ(holders("MasterBalear").at(0).nom, "PAU");

    const QString whole = "C;;TX;;ANNA;MAS;ROCA;;2;43;1;11111111H;C.C. REUS;;;ESP19900315;;a@b.cat;600;1";
    platform::writeLines(path, {whole, QString(whole).replace("A;M", "AM"), whole.chopped(6)});
    const auto regional = LicenceFile::read(path, *licenceSource("MasterTarvenca"), {2026});
    ASSERT_EQ(regional.leftOut().size(), 1u) << "who only lacks the last fields is right";
    EXPECT_EQ(regional.leftOut()[0].number, 2);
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
        {"half a birth date", national("JOAN") + national("PAU").chopped(5), 1, 1},
        {"half of the only line", half, 0, 1},
        {"half a line among titles", "Llicencies\r\n" + national("JOAN") + "Cadets\r\n" + half, 1, 3},
        {"short lines throughout", half + "\r\n" + half, 2, 0},
        {"the line ends of another system", nationals(2).replace("\n", ""), 2, 0},
        {"the last sign of MS-DOS", national("JOAN") + "\x1A", 1, 0},
        {"no text at all", national("P\x03\x04K"), 0, 1},
        {"absurd numbers", national("JOAN", "1e300").replace("123,", "1e300,"), 1, 0},
        {"a last line without its end", national("JOAN") + national("PAU").chopped(2), 2, 0},
        {"a licence without its kind", national("JOAN").replace(0, 1, " "), 1, 0},
        {"empty lines", "\r\n" + national("JOAN") + "\r\n   \r\n", 1, 0},
        {"missing fields", national("JOAN") + "C,\r\nC,*,A,1,PAU,GIL\r\n", 1, 2},
        {"no licences at all", "<html>\r\n<body>\r\n", 0, 2},
        {"an empty file", "", 0, 0},
    };
    load("MasterTORV", national("MARC"));
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        EXPECT_EQ(load("MasterTORV", c.content), c.riders);
        EXPECT_EQ(notUnderstood, c.notUnderstood);
        EXPECT_GE(holders("MasterTORV").size(), 1) << "a file without riders changes nothing";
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

    platform::writeBytes(licences, nationals(1000));
    const auto file = LicenceFile::read(licences, *licenceSource("MasterTORV"), {2026, 0});
    EXPECT_EQ(carregaFitxerLlicencies(masters(), file, [](qint64, qint64) { return false; }).riders, 0);
    const auto atTheVeryEnd = [](qint64 done, qint64 whole) { return done < whole; };
    EXPECT_EQ(carregaFitxerLlicencies(masters(), file, atTheVeryEnd).riders, 0);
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
    replaceByBackup(transaction, "MasterTORV", automaticBackup);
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

TEST_F(LicenceFiles, NamesComeWholeInWhateverCodeTheyWereWritten)
{
    using Code = QStringConverter;
    const QString name = "Mañà Güell";
    const auto in = [](Code::Encoding code, const QString& nom, Code::Flag flag = Code::Flag::Default) -> QByteArray {
        return QStringEncoder(code, flag).encode(QString::fromUtf8(national(nom.toUtf8())));
    };
    const struct {
        const char* what;
        QByteArray content;
        QString nom;
        int notUnderstood = 0;
    } cases[] = {
        {"Windows-1252", national(platform::toWindows1252(name)), name},
        {"MS-DOS",
            national("Ma\xA4\x85 G\x81"
                     "ell"),
            name},
        {"UTF-8", in(Code::Utf8, name), name},
        {"UTF-8, marked", in(Code::Utf8, name, Code::Flag::WriteBom), name},
        {"UTF-8, accents apart", in(Code::Utf8, name.normalized(QString::NormalizationForm_D)), name},
        {"UTF-8, letters that MS-DOS reads as others", in(Code::Utf8, "Šimon Mašek"), "Šimon Mašek"},
        {"UTF-8, one line damaged", in(Code::Utf8, name) + national("JO\xC9"), name, 1},
        {"UTF-8, cut within a letter", in(Code::Utf8, name) + "C,*,X,1,Ma\xC3", name, 1},
        {"UTF-16, marked", in(Code::Utf16LE, name, Code::Flag::WriteBom), name},
        {"UTF-16", in(Code::Utf16LE, name), name},
        {"UTF-16, the other way round", in(Code::Utf16BE, name), name},
        {"UTF-16, cut within a letter", in(Code::Utf16LE, name) + in(Code::Utf16LE, name).left(41), name, 1},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        EXPECT_EQ(load("MasterTORV", c.content), 1);
        EXPECT_EQ(notUnderstood, c.notUnderstood);
        EXPECT_EQ(holders("MasterTORV").at(0).nom, c.nom);
        EXPECT_EQ(holders("MasterTORV").at(0).copa, "*");
    }
}

TEST_F(LicenceFiles, AHolderEqualsHimselfInARace)
{
    load("MasterTORV", "C,,A,0,JOAN,PUIG,,2,,,1234,08,777,CLUB CICLISTA DE LA VALL D'ARAN,,UC VIELHA,,,,,\r\n");
    const Rider holder = holders("MasterTORV").at(0);
    EXPECT_EQ(QStringList({holder.club, holder.abrClub, holder.codiUCI}),
        QStringList({"CLUB CICLISTA DE LA VALL", "UC", ""}));
    const auto race = this->race(0);
    Rider entered = holder;
    race->store(common::Change::riders,
        [&](platform::Transaction& transaction) { afegeixCorredor(transaction, "master", entered); });
    EXPECT_EQ(findRider(race->database(), "master", entered.id), holder);
}

TEST_F(LicenceFiles, TheSameCodeMeansAnotherThingInTheRegionalFile)
{
    const struct {
        const char* code;
        QStringList expected; // category, sex, kind, identity number, its copy
    } cases[] = {
        {"80", {"SUB23", "M", "C", "43X", "43X"}},
        {"207", {"FCLTU", "F", "P", "43X", "43X"}},
        {"12", {"ALEVI", "M", "C", "43X", "43X"}},
        {"54", {"X-54", "F", "", "43X", "43X"}},
        {"50", {"RAVOD", "M", "P", "43X.", "43X"}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.code);
        load("MasterTarvenca", "C;x;;;ANNA;PUIG;;;" + QByteArray(c.code) + ";43;555;43X;;;;ESP20140305;;;;1\r\n");
        const Rider r = holders("MasterTarvenca").at(0);
        EXPECT_EQ(QStringList({r.categoria, r.sexe, r.competicion, r.DNI, r.copiaDNI}), c.expected);
        EXPECT_EQ(r.tarvenca, 3);
    }
}

TEST_F(LicenceFiles, ALoadLeavesAloneWhatIsNotItsOwn)
{
    const QString folder = installation().folders().masters;
    const QString bibs = platform::joined(folder, "Dorsals BTT Balears.dor");
    const QString history = platform::joined(folder, "versio.txt");
    platform::writeLines(bibs, {"7,43X"});
    platform::writeBytes(history, "");
    load("MasterTORV", "<html>\r\n");
    EXPECT_EQ(loadDate("fechaCargaTORV"), "");
    EXPECT_EQ(platform::readLines(history), QStringList());

    load("MasterTORV", national("JOAN") + national("PAU"));
    load("MasterTORV", national("MARC"));
    load("MasterMadrileña", "C,,A,7,LUIS,GIL,,4,esp,20090101,321,,,\r\n");
    EXPECT_EQ(holders(automaticBackup).size(), 2) << "an empty master is not worth a backup";
    EXPECT_EQ(platform::readLines(bibs), QStringList("7,43X"));
    EXPECT_EQ(platform::readLines(history)->size(), 3);
    EXPECT_EQ(loadDate("fecfaActualizacionTarvenca"), "");
}

TEST_F(LicenceFiles, AKilledLoadLeavesTheOldMasterOrTheNewOne)
{
    platform::writeBytes(licences, nationals(3000));
    const auto file = LicenceFile::read(licences, *licenceSource("MasterTORV"), {2026, 0});
    for (const int moment : {3, 10, 20, 40, 80}) {
        SCOPED_TRACE(moment);
        load("MasterTORV", national("JOAN"));
        test::killedDuring([&] { carregaFitxerLlicencies(masters(), file); }, moment);
        const size_t there = holders("MasterTORV").size();
        EXPECT_TRUE(there == 1 || there == 3000) << there;
        EXPECT_EQ(platform::Database(masters()).number(
                      "SELECT count(*) FROM sqlite_master WHERE type='index' AND tbl_name='MasterTORV'"),
            5);
    }
}

TEST_F(LicenceFiles, OnAFullDiskTheOldMasterStays)
{
    load("MasterTORV", national("JOAN"));
    platform::writeBytes(licences, nationals(5000));
    const auto file = LicenceFile::read(licences, *licenceSource("MasterTORV"), {2026, 0});
    {
        const test::FullDisk full(static_cast<unsigned long>(platform::readBytes(masters())->size()));
        EXPECT_THROW(carregaFitxerLlicencies(masters(), file), platform::Failure);
    }
    EXPECT_EQ(holders("MasterTORV").size(), 1);
    EXPECT_EQ(carregaFitxerLlicencies(masters(), file).riders, 5000);
    EXPECT_EQ(holders("MasterTORV").size(), 5000);
    EXPECT_EQ(holders("MasterTORV").back().DNI, "5000");
}

}
