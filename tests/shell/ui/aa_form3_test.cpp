#include "shell/ui/aa_form3.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "shell/sport.h"
#include "shell/texts.h"
#include "support/desk/clerk.h"
#include "support/desk/hands.h"
#include "support/office.h"

namespace shell {

class StartTest : public test::Office { };

TEST_F(StartTest, TheChosenSportHoldsFromTheMainWindowOn)
{
    int opened = 0;
    AAForm3 window(installation(), [&] { ++opened; });
    test::show(window);
    test::click(window, "Option1(3)");
    EXPECT_TRUE(window.windowTitle().contains("Tascor Muntanya"));
    test::press(Qt::Key_Return);
    EXPECT_EQ(opened, 1);
    EXPECT_FALSE(window.isVisible());

    const auto again = common::Installation::open(common::tascor);
    EXPECT_EQ(again.sport(), common::Sport::mountain);
    const QString shields = platform::folderOf(shieldInUse(again.folders()));
    EXPECT_EQ(platform::readBytes(shieldInUse(again.folders())),
        platform::readBytes(platform::joined(shields, "escudo-Muntanya.jpg")));
}

TEST_F(StartTest, CancellingEndsTheProgram)
{
    int opened = 0;
    AAForm3 window(installation(), [&] { ++opened; });
    test::show(window);
    test::Clerk clerk;
    clerk.reads(text::tanquemElPrograma);
    test::click(window, "Label6");
    EXPECT_FALSE(window.isVisible());
    EXPECT_EQ(opened, 0);
}

}
