#include "common/ui/small_programs.h"

#include "platform/files/paths.h"
#include "support/desk/desktop.h"
#include "support/desk/hands.h"
#include "support/office.h"

#include <QFile>

namespace common {

using SmallPrograms = test::Office;

TEST_F(SmallPrograms, EachIsStartedByANameThatIsBuilt)
{
    const test::Desktop desktop;
    for (int each = 0; each <= int(SmallProgram::timeCalculator); ++each)
        start(SmallProgram(each));
    for (const QString& name : desktop.started)
        EXPECT_TRUE(QFile::exists(TESTS_FOLDER "/../src/programs/" + name + ".cpp")) << name.toStdString();
}

TEST_F(SmallPrograms, ADecoderIsReadByOneProgramWhateverDriveIsInWork)
{
    Folders folders = installation().folders();
    folders.lectures += "\\nova"; // the main program has never run here
    Folders onStick = folders;
    onStick.programa = "E:\\Tascor";
    EXPECT_FALSE(isOpen(SmallProgram::decoderLink, onStick));
    EXPECT_TRUE(runsAlone(SmallProgram::decoderLink, folders));
    EXPECT_TRUE(isOpen(SmallProgram::decoderLink, onStick));

    Folders onReplacement = folders;
    onReplacement.lectures = "E:\\Brunvel";
    platform::makeFolder(onReplacement.lectures);
    for (const QString& name : platform::fileNames(folders.lectures))
        platform::copyFile(platform::joined(folders.lectures, name), platform::joined(onReplacement.lectures, name));
    EXPECT_FALSE(isOpen(SmallProgram::decoderLink, onReplacement));
}

TEST_F(SmallPrograms, ASecondWorkbookIsOrderedOnlyWhenTheFirstOrderHasBeenRead)
{
    const test::Desktop desktop;
    const WorkbookHandOff handOff(installation().folders().programa);
    const WorkbookOrder first{"C:\\a.txt", "C:\\a.csv", "C:\\Valls, Alcover.XLSX", "", 0, "EXCEL_TORV"};
    const WorkbookOrder second{"C:\\b.txt", "", "C:\\b.xls", "25", 4, "Voltes", "12.5"};

    orderWorkbook(nullptr, installation().folders(), first);
    orderWorkbook(nullptr, installation().folders(), second);
    EXPECT_EQ(desktop.started, QStringList{"Excel"});
    EXPECT_EQ(handOff.read(), first);

    handOff.markRead();
    test::waitUntil([&] { return desktop.started.size() == 2; });
    EXPECT_EQ(handOff.read(), second);
}

}
