#include "results/season_teams.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "support/drives.h"

#include <gtest/gtest.h>

namespace results {

TEST(SeasonTeams, ATeamThatNeitherScoresNorEntersEnoughRidersPays)
{
    test::Drives::clear();
    const QString folder = "C:\\equips";
    const auto write = [&](const QString& name, const QStringList& lines) {
        platform::writeLines(platform::joined(folder, name), lines);
    };
    platform::makeFolder(folder);
    write("Equips_04-19-26_Primera, de dia.txt",
        {"1,Penya Rodamón,Taller,03:01:02,1045", "2,\"C.C. Vall, Verda\",,03:02:00,030"});
    write("Inscrits_Equips_04-19-26_Primera, de dia.txt", {"Penya Rodamón , 12", "Altres ,  3"});
    write("Equips_05-03-26_Segona.txt", {"1,Altres,,00:00:00,050"});
    write("Inscrits_Equips_05-03-26_Segona.txt", {"PENYA RODAMON ,  2", "C.C. Vall, Verda ,  3"});
    write("Equips_06-01-26_Tercera.txt", {"1,ALTRÉS,,00:00:00,7.5"});
    write("Clas Equips2.txt", {"antic"});

    const SeasonTeams made = classificacioEquipsVaries(folder, {3, 20});
    EXPECT_EQ(made.races, 3);
    const auto team = [](const char* name) { return QString(name).leftJustified(25); };
    EXPECT_EQ(platform::readLines(made.file),
        QStringList({
            ",Primera  de dia,Segona,Tercera,",
            team("Penya Rodamón") + ",1045,-20,000, - ,1025",
            team("C.C. Vall  Verda") + ",030,000,000, - ,30",
            team("Altres") + ",000,050,7.5, - ,57.5",
        }));

    EXPECT_EQ(made.withoutPoints, QStringList());
    write("Equips_07-01-26_Sense challenge.txt", {"1,Altres,,03:00:00,000"});
    EXPECT_EQ(classificacioEquipsVaries(folder, {}).withoutPoints, QStringList("Sense challenge"));

    platform::makeFolder("C:\\buida");
    EXPECT_EQ(classificacioEquipsVaries("C:\\buida", {}).races, 0);
    EXPECT_EQ(platform::fileNames("C:\\buida"), QStringList());
}

}
