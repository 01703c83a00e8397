#include "riders/teams/cup_entries.h"

#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/conditions.h"
#include "support/office.h"
#include "support/reading/sheets.h"

namespace racedata {

namespace {

class Cup : public test::Office {
protected:
    /// 32 riders for each of five clubs; all of one club are marked, and two of another, who spell it differently.
    void SetUp() override
    {
        Office::SetUp();
        race_ = race(160);
        path_ = riders::usualCupEntries(installation());
        race_->store(common::Change::riders, [](platform::Transaction& transaction) {
            posaCamp(transaction, "master", "clas1", "*", Condition::equal("club", "C.C. Vallverd"));
            posaCamp(transaction, "master", "clas1", "*", {"dorsal IN (2,7)", {}});
            posaCamp(transaction, "master", "club", "U.C. RIUDECOLS", {"dorsal=7", {}});
        });
    }

    int rowsOf(const QString& table) const { return platform::Database(path_).number("SELECT count(*) FROM " + table); }

    std::unique_ptr<common::Race> race_;
    QString path_;
};

}

TEST_F(Cup, TeamsWithMarkedRidersAreEnteredAndThoseThatDoNotFitAreNamed)
{
    const QString masters = installation().folders().masters;
    EXPECT_EQ(platform::folderOf(path_), masters);
    platform::removeFile(path_);
    const riders::CupEntries entered = riders::carregaInscripcioEquips(*race_, path_, riders::OldEntries::intoBackup);
    EXPECT_EQ(entered.teams, 2);
    EXPECT_EQ(entered.withMore, QStringList("C.C. Vallverd"));
    EXPECT_EQ(entered.workbook, platform::joined(masters, "Inscripció Equips Copa Tarvenca.xlsx"));
    EXPECT_EQ(platform::readLines(platform::joined(masters, "equips copa tarvenca.txt"))->size(), 5);

    const auto riders = ridersOf(*race_);
    QStringList full = {"C.C. Vallverd", "Taller Vallverd", "Taller Vallverd"};
    for (size_t i = 0; i < 30; ++i)
        full.append(riders[5 * i].llicencia);
    const QStringList two
        = {"U.C. Riudecols", riders[1].publicitat, riders[1].publicitat, riders[1].llicencia, riders[6].llicencia};
    const QStringList headings = platform::Database(path_).columns(riders::cupTable).mid(1);
    EXPECT_EQ(headings[2], "publicitat  Abrebiat");
    EXPECT_EQ(test::rowsOfWorkbook(entered.workbook), std::vector({headings, full, two}));
}

TEST_F(Cup, OldRowsStayOrGoIntoTheBackup)
{
    riders::carregaInscripcioEquips(*race_, path_, riders::OldEntries::kept);
    const QString workbook = riders::carregaInscripcioEquips(*race_, path_, riders::OldEntries::kept).workbook;
    EXPECT_EQ(rowsOf(riders::cupTable), 4);
    EXPECT_EQ(test::rowsOfWorkbook(workbook).size(), 5);

    riders::carregaInscripcioEquips(*race_, path_, riders::OldEntries::intoBackup);
    EXPECT_EQ(rowsOf(riders::cupTable), 2);
    EXPECT_EQ(rowsOf(riders::cupBackup), 4);
    EXPECT_EQ(test::rowsOfWorkbook(workbook).size(), 3);
}

TEST_F(Cup, AFailureEntersNothing)
{
    EXPECT_THROW(riders::carregaInscripcioEquips(*race_, race_->database().path(), riders::OldEntries::intoBackup),
        platform::Failure);

    const QString workbook = riders::carregaInscripcioEquips(*race_, path_, riders::OldEntries::kept).workbook;
    platform::removeFile(workbook);
    platform::makeFolder(workbook);
    EXPECT_THROW(riders::carregaInscripcioEquips(*race_, path_, riders::OldEntries::kept), platform::Failure);
    EXPECT_EQ(rowsOf(riders::cupTable), 2);
}

}
