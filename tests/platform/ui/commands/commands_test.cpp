#include "platform/failure.h"
#include "platform/ui/windows/window.h"
#include "support/desk/clerk.h"
#include "support/desk/hands.h"

#include <QMenu>
#include <QTimer>
#include <QToolButton>

namespace platform {

TEST(Commands, MenusToolsAndButtonsFollowTheState)
{
    Window window("FormProva");
    int laps = 0;
    const Command remove = Command("remove", " Borrar ", [&] { --laps; }).when([&] { return laps > 0; });
    window.commands().setMenus(
        {Command::menu("edit", "Modificar", {Command("later", "Enviar"), Command::menu("lap", "Volta", {remove})})});
    window.commands().addToolBar(
        "tools", {Command("add", "Nova", [&] { laps = 1; }).ticked([&] { return laps > 0; }), remove});
    test::show(window);
    const QAction* edit = window.findChild<QMenu*>("edit")->menuAction();
    EXPECT_FALSE(edit->isEnabled());

    test::click(window, "add");
    test::click(window, "add");
    EXPECT_TRUE(test::control<QToolButton>(window, "add").isChecked());
    EXPECT_TRUE(edit->isEnabled());
    EXPECT_EQ(test::control<QToolButton>(window, "remove").text(), "Borrar");

    laps = 0; // and nobody has refreshed
    test::click(window, "remove");
    EXPECT_EQ(laps, 0);
    EXPECT_FALSE(edit->isEnabled());
}

TEST(Commands, AButtonThatTakesThePlaceOfAnotherLeavesTheWindowItsWidth)
{
    Window window("FormProva");
    bool isPaused = false;
    for (const bool pauses : {true, false})
        window.addButton(Command(pauses ? "pause" : "goOn", QString(60, u'M'), [&, pauses] {
            isPaused = pauses;
        }).shownWhen([&, pauses] { return isPaused != pauses; }));
    test::show(window);
    const int width = window.width();
    test::click(window, "pause");
    test::click(window, "goOn");
    EXPECT_EQ(window.width(), width);
}

TEST(Commands, AFailureIsSaidInTheLineUnlessTheWindowHasClosed)
{
    test::Clerk clerk;
    Window window("FormProva");
    window.addButton({"stay", "Desar", [] { throw Failure("disc ple"); }});
    window.addButton({"leave", "Sortir", [&] {
                          window.close();
                          throw Failure("massa tard");
                      }});
    test::show(window);
    test::click(window, "stay");
    EXPECT_EQ(window.said(), "disc ple");
    clerk.reads("massa tard");
    test::click(window, "leave");
}

TEST(Commands, ATimerSaysItsFailureOnceAndTakesItBack)
{
    Window window("FormProva");
    bool fails = true;
    int ticks = 0;
    window.every(std::chrono::milliseconds(1), [&] {
        ++ticks;
        if (fails)
            throw Failure("sense xarxa");
    });
    const auto saidAfterATick = [&] {
        test::waitUntil([&, before = ticks] { return ticks > before; });
        return window.said();
    };
    EXPECT_EQ(saidAfterATick(), "sense xarxa");
    fails = false;
    EXPECT_EQ(saidAfterATick(), "");
    fails = true;
    saidAfterATick();
    window.say("dorsal desconegut");
    EXPECT_EQ(saidAfterATick(), "dorsal desconegut");
}

}
