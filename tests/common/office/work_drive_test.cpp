#include "common/office/work_drive.h"

#include "common/office/chosen_file.h"
#include "common/office/general_settings.h"
#include "common/office/print_folder.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "support/office.h"

#include <QFile>

namespace common {

class WorkDriveTest : public test::Office {
protected:
    void TearDown() override { workOn(usualDrive); }

    static Installation openOn(const QString& drive)
    {
        workOn(drive);
        return Installation::open(tascor);
    }
};

TEST_F(WorkDriveTest, ItsOwnTableNamesTheFoldersAndWhatIsMissingThereIsInstalled)
{
    Installation::storeSport(installation().folders(), Sport::triathlon);
    const QString table = "\\Brunvel\\datos_Directorios_Catala.txt";
    QStringList lines = *platform::readLines("C:" + table);
    lines[3] = "Curses";
    platform::makeFolder("E:\\Brunvel");
    platform::writeLines("E:" + table, lines);

    const Installation there = openOn("E:");
    EXPECT_EQ(there.folders().cursa, "E:\\Brunvel\\Curses");
    EXPECT_EQ(there.sport(), Sport::triathlon) << "as chosen at the start";
    EXPECT_TRUE(platform::exists(platform::joined(there.folders().masters, "masters.mdb")));
    EXPECT_EQ(openOn("C:").folders().cursa, installation().folders().cursa);
}

TEST_F(WorkDriveTest, ADriveThatAnotherComputerKnowsByAnotherLetterIsTheSame)
{
    const Folders& here = installation().folders();
    const QString race = platform::joined(here.cursa, "26-04-19 Trofeu");
    auto settings = GeneralSettings::read(here);
    std::tie(settings.idiomaImpresio, settings.carpetaIdioma) = std::pair("ingles", here.angles + u'\\');
    settings.write(here);
    const QString report = platform::joined(here.impresio, "Categoria.txt");
    platform::writeLines(report, {"x"});
    PrintFolder(installation()).markAsOf(race);
    const auto installed = platform::readBytes("C:\\Brunvel\\instalat.txt");
    QFile::link(platform::realPath("C:"), platform::realPath("Z:"));

    const Installation there = openOn("Z:");
    EXPECT_EQ(platform::readBytes("C:\\Brunvel\\instalat.txt"), installed);
    EXPECT_EQ(GeneralSettings::read(there.folders()).carpetaIdioma, there.folders().angles + u'\\');
    PrintFolder(there).clearUnlessOf("Z:" + race.mid(2));
    EXPECT_TRUE(platform::exists(report)) << "they are that race's";
}

TEST_F(WorkDriveTest, AChosenFileIsFoundWhateverLetterItsDriveHas)
{
    for (const char* file : {"C:\\Brunvel\\datos\\nou.jpg", "E:\\Brunvel\\datos\\vell.jpg", "C:\\llista.csv"}) {
        platform::makeFolder(platform::folderOf(file));
        platform::writeBytes(file, "x");
    }
    const struct {
        QString stored;
        QString found;
    } cases[] = {
        {"E:\\Brunvel\\datos\\nou.jpg", "C:\\Brunvel\\datos\\nou.jpg"},
        {"E:\\Brunvel\\datos\\vell.jpg", "E:\\Brunvel\\datos\\vell.jpg"}, // its race was taken to this drive
        {platform::realPath("E:\\Brunvel\\datos\\nou.jpg"), "C:\\Brunvel\\datos\\nou.jpg"},
        {"F:\\llista.csv", "F:\\llista.csv"}, // of a memory stick
    };
    for (const auto& c : cases)
        EXPECT_EQ(chosenFile(c.stored, installation().folders()), c.found);
}

}
