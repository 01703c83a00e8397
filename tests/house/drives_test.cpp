#include "house/walk.h"
#include "platform/files/paths.h"
#include "platform/ui/windows/window.h"
#include "support/desk/hands.h"
#include "support/killed.h"

#include <QComboBox>
#include <QLabel>

namespace house {

/// An official who goes on with the races of another drive.
class OtherDrive : public Walk {
protected:
    static void choose(const char* drive)
    {
        command("Inici", "chooseDrive");
        QWidget& window = test::opened("driveToWorkOn");
        auto& drives = test::control<QComboBox>(window, "Drive3");
        drives.setCurrentIndex(drives.findData(drive));
        test::click(window, "workOnDrive");
    }
    static QString shownFolder() { return test::control<QLabel>(test::opened("Inici"), "StatusBar1(1)").text(); }
};

TEST_F(OtherDrive, IsWorkedOnUntilTheProgramEnds)
{
    platform::makeFolder("E:\\Brunvel");
    platform::makeFolder("F:\\fotos");
    startTheProgram();
    test::press(Qt::Key_Return); // the example race

    choose("F:");
    QWidget& refused = test::opened("driveToWorkOn");
    EXPECT_TRUE(static_cast<platform::Window&>(refused).said().contains(" F: "));
    test::click(refused, "cancelDrive");
    EXPECT_TRUE(shownFolder().startsWith("C:"));
    EXPECT_TRUE(test::find(test::opened("Inici"), "menuCursa")->isEnabled()) << "its race is still in work";

    {
        const test::FullDisk full(1000);
        choose("E:");
    }
    EXPECT_TRUE(static_cast<platform::Window&>(test::opened("Inici")).said().contains(" E:"));
    EXPECT_TRUE(shownFolder().startsWith("C:"));
    EXPECT_EQ(common::Folders::read(platform::language()).unitat, "C:");

    choose("E:");
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    EXPECT_TRUE(shownFolder().startsWith("E:"));
    EXPECT_FALSE(test::find(test::opened("Inici"), "menuCursa")->isEnabled());
    EXPECT_EQ(common::Folders::read(platform::language()).unitat, "E:") << "that of the small programs";
    endTheProgram();

    startTheProgram();
    EXPECT_TRUE(shownFolder().startsWith("C:"));
    endTheProgram();
}

}
