#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "shell/club_list.h"
#include "shell/kept_files.h"
#include "support/drives.h"

#include <gtest/gtest.h>

namespace shell {

TEST(KeptFiles, KeepTheirEndingAndNobodyElsesName)
{
    test::Drives::clear();
    const QString folder = "C:\\copies";
    platform::makeFolder(folder);
    for (const char* const name : {"Llista d´equips.docx", "Altra.docx", "sense"})
        platform::writeBytes(platform::joined(folder, name), name);
    EXPECT_EQ(renameFile(folder, "Llista d´equips.docx", "Etapa 2"), "Etapa_2.docx");
    EXPECT_EQ(renameFile(folder, "sense", "nom"), "nom");
    for (const char* const wanted : {"Altra", "a:b", "..\\fora"})
        EXPECT_THROW(renameFile(folder, "Etapa_2.docx", wanted), platform::Failure) << wanted;
    EXPECT_EQ(platform::readBytes("C:\\copies\\Altra.docx"), "Altra.docx");
}

TEST(KeptFiles, OneThatFailsIsNamedAndTheOthersAreDone)
{
    test::Drives::clear();
    platform::makeFolder("C:\\copies");
    platform::writeBytes("C:\\copies\\b.pdf", "b");
    try {
        copyFiles("C:\\copies", {"a.pdf", "b.pdf"}, "E:\\Trofeu");
        ADD_FAILURE() << "a.pdf is missing";
    } catch (const platform::Failure& failure) {
        EXPECT_TRUE(failure.message().contains("a.pdf"));
        EXPECT_FALSE(failure.message().contains("b.pdf"));
    }
    EXPECT_EQ(platform::readBytes("E:\\Trofeu\\b.pdf"), "b");
}

TEST(ClubList, OnlyWhatWasChangedIsWrittenAnew)
{
    test::Drives::clear();
    platform::makeFolder("C:\\");
    const QStringList lines = {"Penya Ciclista de Sant Martí de Tous,Taller, 12", "\"Vall, Verda\",Forn", "Sola", ""};
    platform::writeLines("C:\\equips.csv", lines);
    std::vector<ListedClub> clubs = readClubList("C:\\equips.csv");
    ASSERT_EQ(clubs.size(), 4U);
    EXPECT_EQ(clubs[1].club, "Vall, Verda");
    writeClubList("C:\\equips.csv", clubs);
    EXPECT_EQ(platform::readLines("C:\\equips.csv"), lines);

    clubs[1] = changed(clubs[1], clubs[1].club, "Forn d'en Pau, el de la plaça");
    clubs[0] = changed(clubs[0], clubs[0].club, "Bar");
    writeClubList("C:\\equips.csv", clubs);
    EXPECT_EQ(platform::readLines("C:\\equips.csv")->mid(0, 2),
        QStringList({"Penya Ciclista de Sant Martí de Tous,Bar,12", "\"Vall, Verda\",\"Forn d´en Pau, el de la p\""}));
}

TEST(ClubList, OneOfTheRiderListStaysAsThatReadsIt)
{
    test::Drives::clear();
    platform::makeFolder("C:\\");
    platform::writeLines("C:\\Trofeu.pbl", {"3", "Vall, Verda", "Forn", "Sola", "", "Penya", "Taller"});
    EXPECT_EQ(clubListsIn("C:\\"), QStringList("Trofeu.pbl"));
    std::vector<ListedClub> clubs = readClubList("C:\\Trofeu.pbl");
    ASSERT_EQ(clubs.size(), 3U);
    clubs[1] = changed(clubs[1], "Sola", "Bar");
    clubs.pop_back();
    writeClubList("C:\\Trofeu.pbl", clubs);
    EXPECT_EQ(platform::readLines("C:\\Trofeu.pbl"), QStringList({"2", "Vall, Verda", "Forn", "Sola", "Bar"}));
}

}
