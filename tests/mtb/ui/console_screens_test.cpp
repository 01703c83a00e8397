#include "mtb/texts.h"
#include "mtb/ui/console_fixture.h"
#include "screens/ui/frame/screen_list.h"

namespace mtb {

using platform::Answer;

class LapScreens : public LapConsole {
protected:
    /// Never made active: a screen does not take the keys.
    QWidget* screen(const char* name) const { return window_->findChild<QWidget*>(name); }
    /// What a list of the results screen shows now.
    QStringList rows(const char* list) const
    {
        return test::control<screens::ScreenList>(*screen("FormBTTPantalla"), list).shown();
    }
};

TEST_F(LapScreens, APassIsReadOnTheResultsScreen)
{
    start(6, oneGroup(2));
    clerk_.answers(text::volsActivarLaPantallaAquestOrdinador, Answer::ok);
    menu("Command25(1)");
    ride("2@10:00 1@10:07");
    test::waitUntil([this] { return rows("DataGrid1").size() == 2; });
    EXPECT_EQ(
        rows("DataGrid1"), QStringList({"1 2 Roca, Marc 1 SUB23 00:10:00", "2 1 Vidal, Oriol 1 ELITE 00:10:07 +7"}));
    EXPECT_EQ(rows("DataGrid2"), QStringList("1 1 Vidal, Oriol ELITE 00:10:07"));
    EXPECT_EQ(rows("List1"), QStringList({"ELITE 1 Vidal, Oriol 00:10:07", "SUB23 2 Roca, Marc 00:10:00"}));
}

}
