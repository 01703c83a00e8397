#include "common/office/general_settings.h"
#include "common/race/race.h"
#include "common/race/race_folder.h"
#include "common/series/series.h"
#include "common/stored_names.h"
#include "common/texts.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/own_files.h"
#include "platform/files/paths.h"
#include "support/killed.h"
#include "support/office.h"
#include "support/older_race.h"

#include "common/office/print_folder.h"
#include "platform/texts.h"
#include <QDir>
#include <gtest/gtest.h>

namespace common {

class Races : public test::Office {
protected:
    Changes heard_;
    void listenTo(const Race& race)
    {
        QObject::connect(&race, &Race::changed, &race, [this](Changes what) { heard_ |= what; });
    }
};

/// "master dorsal INTEGER 0": all that a database can hold.
std::vector<QString> columnsOf(const platform::Database& database)
{
    return database.read("SELECT made.name||' '||field.name||' '||field.type||' '||ifnull(field.dflt_value,'')"
                         " FROM sqlite_master AS made JOIN pragma_table_info(made.name) AS field"
                         " WHERE made.type='table' AND made.name NOT LIKE 'sqlite_%' ORDER BY 1",
        {}, [](const platform::Row& row) { return row.text(0); });
}
constexpr auto lacksStep = "A new column is also a step in race_database.cpp, and is taken away here.";

TEST_F(Races, TheRecordHoldsEachValueAtItsPlace)
{
    const auto race = this->race(0);
    QByteArray foreign = *platform::readBytes(race->file("volta.dat"));
    ASSERT_EQ(foreign.size(), 10615);
    // Bytes that nobody here knows: a field without use, and something behind the record.
    foreign.replace(2604, 13, "d'un altre pr");
    foreign += "cua";
    platform::writeBytes(race->file("volta.dat"), foreign);

    race->changeRecord([](RegistreCursa& record) {
        record.titolCursa = "Muñoz 5 €";
        record.grup(1).km = 142.5;
        record.grup(9).titol = "Novè";
        record.numEtapa = 3;
        record.longitudPista = 250;
        record.disciplinaBTT = "XM";
    });
    const QByteArray bytes = *platform::readBytes(race->file("volta.dat"));
    EXPECT_EQ(bytes.mid(47, 66), QByteArray("Mu\xF1oz 5 \x80").leftJustified(66, ' '));
    EXPECT_EQ(bytes.mid(2511, 4), QByteArray("\x00\x80\x0E\x43", 4));
    EXPECT_EQ(bytes.mid(8416, 30), QByteArray("Nov\xE8").leftJustified(30, ' '));
    EXPECT_EQ(bytes.mid(7028, 2), QByteArray("\x03\x00", 2));
    EXPECT_EQ(bytes.mid(8897, 8), QByteArray("\x00\x00\x00\x00\x00\x40\x6F\x40", 8));
    EXPECT_EQ(bytes.mid(10613), "XMcua");
    EXPECT_EQ(bytes.mid(2604, 13), "d'un altre pr");
}

TEST_F(Races, ADamagedRecordOfAnotherRaceIsNone)
{
    const auto race = this->race(0);
    EXPECT_TRUE(recordIn(race->folder()) == race->record());
    platform::writeBytes(race->file(files::raceRecord), "half of it");
    EXPECT_FALSE(recordIn(race->folder()).has_value());
}

TEST(RaceRecord, KnowsTheSeasonWhoseCategoriesAreRaced)
{
    const struct {
        const char* date;
        const char* category;
        const char* type;
        int season;
    } cases[] = {
        {"06/12/26", "CICLOCROSS", "", 2027},
        {"06/12/26", "ELITES SUB23", "Ciclo Cross", 2027},
        {"31/08/26", "CICLOCROSS", "", 2026},
        {"06/12/26", "MOUNTAIN BIKE", "", 2026},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(QString("%1 %2 %3").arg(c.date, c.category, c.type).toStdString());
        RegistreCursa record;
        record.dataCursa = c.date;
        record.categoriaCursa = c.category;
        record.modalitat = c.type;
        EXPECT_EQ(record.season(), c.season);
    }
}

TEST_F(Races, TwoComputersLoseNothingOfEachOther)
{
    const auto here = this->race(3);
    Race there(installation(), here->folder());
    here->changeRecord([](RegistreCursa& record) { record.llocCelebracio = "Vallverd"; });
    there.changeRecord([](RegistreCursa& record) { record.federacio = "TARVENCA"; });
    listenTo(*here);

    here->lookForForeignChanges();
    EXPECT_EQ(heard_, Changes(Change::settings));
    EXPECT_EQ(here->record().llocCelebracio, "Vallverd");
    EXPECT_EQ(here->record().federacio, "TARVENCA");

    there.store(
        Change::finishes, [](platform::Transaction& t) { t.run("UPDATE master SET arribada=1 WHERE dorsal=2"); });
    heard_ = {};
    here->lookForForeignChanges();
    EXPECT_TRUE(heard_ & Change::finishes);
    heard_ = {};
    here->lookForForeignChanges();
    EXPECT_FALSE(heard_);
}

TEST_F(Races, AFolderWithoutAReadableRaceIsNotOpened)
{
    const auto race = this->race(1);
    const QString record = race->file("volta.dat");
    const QByteArray whole = *platform::readBytes(record);
    platform::writeBytes(record, whole.first(5000));
    EXPECT_THROW(Race(installation(), race->folder()), platform::Failure);
    platform::removeFile(record);
    EXPECT_THROW(Race(installation(), race->folder()), platform::Failure);
    EXPECT_FALSE(platform::exists(record));
}

TEST_F(Races, StayOpenWhenTheirFolderMovesAndWhenItCannot)
{
    const auto race = this->race(2);
    const QString before = race->folder();
    const QString after = before + " 2";
    race->letGoWhile([&] {
        platform::move(before, after);
        return after;
    });
    EXPECT_EQ(race->folder(), after);
    EXPECT_EQ(ridersOf(*race).size(), 2u);
    EXPECT_THROW(race->letGoWhile([]() -> QString { throw platform::Failure("no"); }), platform::Failure);
    EXPECT_EQ(ridersOf(*race).size(), 2u);
}

TEST_F(Races, AreOpenAgainOnceTheFolderThatWentAwayIsBack)
{
    const auto race = this->race(2);
    listenTo(*race);
    const QString folder = race->folder(), elsewhere = folder + " bis";
    const auto moveIt = [&] {
        platform::move(folder, folder + " 2");
        return folder + " 2";
    };
    platform::move(folder, elsewhere);
    EXPECT_THROW(race->letGoWhile(moveIt), platform::Failure);
    EXPECT_EQ(ridersOf(*race).size(), 2u);
    platform::move(elsewhere, folder);

    const auto loseIt = [&]() -> QString {
        platform::move(folder, elsewhere);
        throw platform::Failure("gone");
    };
    EXPECT_THROW(race->letGoWhile(loseIt), platform::Failure);
    EXPECT_THROW(race->lookForForeignChanges(), platform::Failure);
    platform::move(elsewhere, folder);
    race->lookForForeignChanges();
    EXPECT_TRUE(heard_ & Change::riders);
    EXPECT_EQ(ridersOf(*race).size(), 2u);
}

TEST_F(Races, GoOnByThemselvesWhenTheirDriveWasAwayForAMoment)
{
    const auto race = this->race(2);
    listenTo(*race);
    const auto deleteFirst = [&] {
        race->store({}, [](platform::Transaction& transaction) { transaction.run("DELETE FROM master WHERE id=1"); });
    };
    const auto expectFailure = [](const auto& work, const QString& message) {
        try {
            work();
            ADD_FAILURE() << message.toStdString();
        } catch (const platform::Failure& failure) {
            EXPECT_EQ(failure.message(), message);
        }
    };
    const auto look = [&] { race->lookForForeignChanges(); };
    const QString drive = platform::realPath("C:"), away = drive + " bis";
    QDir().rename(drive, away);
    expectFailure(look, text::driveSilent.with("C:"));
    expectFailure(deleteFirst, text::driveSilent.with("C:"));
    QDir().rename(away, drive);
    const QString folder = race->folder(), before = folder + " bis"; // what is mounted anew has other files
    platform::move(folder, before);
    platform::makeFolder(folder);
    for (const QString& name : platform::fileNames(before))
        platform::copyFile(platform::joined(before, name), platform::joined(folder, name));
    look();
    EXPECT_TRUE(heard_ & Change::riders);
    deleteFirst();
    EXPECT_EQ(ridersOf(*race).size(), 1u);

    platform::move(race->folderAround(), race->folderAround() + " bis"); // by another computer
    expectFailure(look, text::noRaceInFolder.with(platform::nameOf(folder)));
}

TEST_F(Races, AnOlderDatabaseGetsWhatANewOneHas)
{
    const auto race = this->race(2);
    const auto columns = columnsOf(race->database());
    race->store({}, [](platform::Transaction& transaction) {
        transaction.run("ALTER TABLE master DROP COLUMN ncursa");
        for (const char* const reads : {"xips%1", "Sortida%1"})
            for (int number = 1; number <= 5; ++number)
                transaction.run("ALTER TABLE " + QString(reads).arg(number) + " DROP COLUMN hora");
        transaction.run("PRAGMA user_version=0");
    });
    EXPECT_EQ(columnsOf(race->database()).size(), 842u) << lacksStep;
    const Race again(installation(), race->folder());
    EXPECT_EQ(columnsOf(again.database()), columns);
    race->store({}, [](platform::Transaction& transaction) { transaction.run("PRAGMA user_version=999"); });
    EXPECT_THROW(Race(installation(), race->folder()), platform::Failure);
}

TEST_F(Races, TheListOfAnOlderRaceGivesNoIdTwiceOnceItIsOpened)
{
    const auto race = this->race(3);
    const auto made = [](const Race& each) {
        return each.database().read("SELECT sql FROM sqlite_master WHERE tbl_name='master' ORDER BY name", {},
            [](const platform::Row& row) { return row.text(0); });
    };
    const auto asMade = made(*race);
    const auto ridersBefore = ridersOf(*race);
    test::giveIdsAgain(*race);
    {
        platform::Database other(race->database().path());
        const platform::Transaction busy(other);
        Race meanwhile(installation(), race->folder());
        EXPECT_EQ(ridersOf(meanwhile), ridersBefore);
    }
    Race again(installation(), race->folder());
    EXPECT_EQ(made(again), asMade);
    EXPECT_EQ(ridersOf(again), ridersBefore);
    again.store(Change::riders, [](platform::Transaction& transaction) {
        transaction.run("DELETE FROM master WHERE id=3");
        transaction.run("INSERT INTO master (dorsal) VALUES (4)");
    });
    EXPECT_GT(again.database().number("SELECT id FROM master WHERE dorsal=4"), 3);
}

TEST_F(Races, ASeriesFromBeforeGetsWhatANewOneHas)
{
    const QString path = "C:\\Brunvel\\Challenges\\001 Copa\\" + files::seriesDatabase;
    platform::makeFolder(platform::folderOf(path));
    platform::Database::create(path, "challenges");
    std::vector<QString> columns;
    {
        platform::Database series(path);
        columns = columnsOf(series);
        platform::Transaction transaction(series);
        for (const char* const teams : {"equips", "equips2"})
            transaction.run(QString("ALTER TABLE %1 DROP COLUMN numeroClas").arg(teams));
        transaction.run("PRAGMA user_version=0");
        transaction.commit();
        EXPECT_EQ(columnsOf(series).size(), 887u) << lacksStep;
    }
    const Series again(installation(), platform::folderOf(path));
    EXPECT_EQ(columnsOf(again.database()), columns);
}

TEST_F(Races, ASeriesGoesOnOnceItsDriveIsBack)
{
    const QString path = "C:\\Brunvel\\Challenges\\001 Copa\\" + files::seriesDatabase;
    platform::makeFolder(platform::folderOf(path));
    platform::Database::create(path, "challenges");
    const Series series(installation(), platform::folderOf(path));
    test::unplugDriveOf(path);
    EXPECT_TRUE(series.database().isEmpty("equips"));
}

TEST_F(Races, ThePollPassesALockByAndAMovedRaceIsCalledSo)
{
    const auto race = this->race(2);
    listenTo(*race);
    {
        platform::Database other(race->database().path());
        platform::Transaction holds(other);
        holds.run("COMMIT");
        holds.run("BEGIN EXCLUSIVE");
        holds.run("DELETE FROM master WHERE dorsal=1");
        EXPECT_NO_THROW(race->lookForForeignChanges());
        EXPECT_FALSE(heard_);
        holds.commit();
    }
    race->lookForForeignChanges();
    EXPECT_TRUE(heard_);

    platform::move(race->folder(), race->folder() + " bis");
    try {
        race->store({}, [](platform::Transaction& transaction) { transaction.run("DELETE FROM master"); });
        FAIL();
    } catch (const platform::Failure& failure) {
        EXPECT_EQ(failure.message(), text::databaseMoved.with(race->database().path()));
    }
}

class FirstStart : public test::Office { };

TEST_F(FirstStart, BringsBackWhatIsMissingAndWritesOverNothing)
{
    const auto& folders = installation().folders();
    const QString types = platform::joined(folders.dades, "tipos Carrera.dat");
    const QString settings = platform::joined(folders.dades, "datos_Generales.dat");
    const QString help = platform::joined(folders.ajuda, "Entrada.rtf");
    platform::removeFile(types);
    platform::writeItems(settings, {"Federació nostra"});
    platform::writeBytes(help, "notes meves");
    platform::writeBytes("C:\\Brunvel\\instalat.txt", "una altra versio\r\n");

    const Installation again = Installation::open(tascor);
    EXPECT_EQ(again.word(RaceType::linea), "Linea");
    EXPECT_EQ(platform::readItems(settings), QStringList("Federació nostra"));
    EXPECT_EQ(platform::readBytes(help), QByteArray("notes meves"));
    EXPECT_TRUE(platform::exists(platform::joined(folders.plantilles, "cursa.mdb")));
}

TEST_F(FirstStart, WhatAPowerCutHasCutShortIsWrittenAgainAndAnOperatorsShortListStays)
{
    const QString scale = platform::joined(installation().folders().punts, "Metes volants.pts");
    const QString types = platform::joined(installation().folders().dades, "tipos Carrera.dat");
    const QByteArray whole = *platform::readBytes(scale);
    platform::writeBytes(scale, whole.chopped(2));
    const QString list = "C:\\Brunvel\\instalat.txt";
    QStringList installed = *platform::readLines(list);
    installed.first() = "una altra versio";
    platform::writeLines(list, installed);
    Installation::open(tascor);
    EXPECT_EQ(platform::readBytes(scale), whole.chopped(2));

    platform::removeFile(list); // it is written last
    platform::writeBytes(types, {});
    Installation::open(tascor);
    EXPECT_EQ(platform::readBytes(scale), whole);
}

TEST_F(FirstStart, ReportsSpeakTheLanguageOfTheEditionUntilTheOperatorChoosesOne)
{
    const auto wordIn = [&](const Edition& edition) {
        platform::setLanguage(edition.language);
        const auto word = GeneralSettings::read(installation().folders()).idiomaImpresio;
        platform::setLanguage(platform::Language::catalan);
        return word;
    };
    Installation::open(tascor);
    Installation::open(brunvel); // on the same drives, while the other is at work
    EXPECT_EQ(wordIn(tascor), "catala");
    EXPECT_EQ(wordIn(brunvel), "castella");
    auto settings = GeneralSettings::read(installation().folders());
    settings.idiomaImpresio = "ingles";
    settings.write(installation().folders());
    EXPECT_EQ(wordIn(tascor), "ingles");
}

TEST_F(FirstStart, OnlyWhatTheProgramHasMadeIsClearedFromThePrintFolder)
{
    const QString folder = installation().folders().impresio;
    platform::writeLines(platform::joined(folder, "Categoria.txt"), {"x"});
    platform::writeRenewable(platform::joined(folder, "pagina.htm"), "x");
    QFile(platform::realPath(platform::joined(folder, "Mi nota.txt"))).open(QIODevice::WriteOnly);
    platform::leaveToOperator(platform::joined(folder, "Desat.txt"));
    platform::writeLines(platform::joined(folder, "Desat.txt"), {"x"});
    platform::writeBytes(platform::joined(folder, "Acta.rtf"), "{\\rtf1{\\*\\generator Other;}}");
    platform::writeBytes(platform::joined(folder, "Equips.rtf"), QByteArray("{\\rtf1") + untouchedDocument + "}");
    platform::writeBytes(platform::joined(folder, "Impresa.pdf"), "%PDF");
    PrintFolder(installation()).clearUnlessOf("una altra cursa");
    EXPECT_EQ(platform::fileNames(folder), QStringList({"Acta.rtf", "Desat.txt", "Impresa.pdf", "Mi nota.txt"}));

    const QString table = "C:\\Brunvel\\datos_Directorios_Catala.txt";
    QStringList lines = *platform::readLines(table);
    for (const char* const name : {"", " \\"}) {
        lines[25] = name;
        platform::writeLines(table, lines);
        EXPECT_THROW(Installation::open(tascor), platform::Failure);
    }
}

}
