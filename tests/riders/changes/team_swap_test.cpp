#include "platform/files/paths.h"
#include "racedata/backups.h"
#include "racedata/clubs/clubs.h"
#include "racedata/masters/licence_files.h"
#include "riders/changes/team_swap.h"
#include "riders/exchange/exchange_fixture.h"
#include "riders/texts.h"

#include <QRegularExpression>

namespace riders {

using TeamSwaps = Exchange;

TEST_F(TeamSwaps, TheRealClubsSurviveASecondSwapAndAreInEveryBackup)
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

TEST_F(TeamSwaps, ClubsThatWereGivenSinceTheLastSwapComeBack)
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

TEST_F(TeamSwaps, WhatStandsForTheClubsMayGetAnotherName)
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

TEST_F(TeamSwaps, LicenceHoldersGetTheirOwnClubsBackWhenOneWasDeleted)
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

TEST_F(TeamSwaps, AfterASwapALoadAndARestoredBackupInAnyOrderEachHolderHasHisOwnClub)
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

TEST_F(TeamSwaps, ASwapWithoutEffectKeepsNoClubsThatGrowOld)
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
