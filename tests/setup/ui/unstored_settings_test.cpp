#include "common/texts.h"
#include "setup/scales/scale_task.h"
#include "setup/ui/categories/form_fer_clas.h"
#include "setup/ui/race/datos_muntanya.h"
#include "setup/ui/race/formescuelas.h"
#include "setup/ui/race/proves_pista.h"
#include "setup/ui/scales/datos_puntos.h"
#include "setup/ui/side_window_fixture.h"
#include "setup/ui/ties/team_groups_window.h"
#include "support/desk/clerk.h"

#include <QPointer>

namespace setup {

using UnstoredSettings = SideWindowTest;

TEST_F(UnstoredSettings, AreDroppedOnlyWhenTheOfficialAgreesAndNobodyAsksWhereNothingHasChanged)
{
    race_->changeRecord([](common::RegistreCursa& record) {
        record.grup(1).voltes = 3;
        record.grup(1).kmVolta = 1.8;
        record.grup(1).km = 5.6;
        record.puntsMetesVolants = "003100604";
    });
    writeSelection(SelectionFiles::ofRace(*race_).own, {{"ELITES", common::CategorySet({"ELITE"})}});
    const auto typed = [](const char* box, const char* changed, const char* before) {
        return [=](QWidget& window, bool back) { test::type(window, box, back ? before : changed); };
    };
    const struct {
        const char* name;
        std::function<platform::Window*()> make;
        std::function<void(QWidget&, bool back)> change;
    } cases[] = {
        {"formescuelas", [&] { return new Formescuelas(race_, {}, &opener_); }, typed("Text1(1)", "4", "3")},
        {"ProvesPista", [&] { return new ProvesPista(race_, {}, &opener_); },
            [](QWidget& window, bool) { test::click(window, "Check1(10)"); }},
        {"Datos_Muntanya", [&] { return new Datos_Muntanya(race_, 0, {}, &opener_); }, typed("Text1", "2", "0")},
        {"Datos_Puntos", [&] { return new Datos_Puntos(raceScaleTask(race_, specialScales()[5]), {}, &opener_); },
            typed("Text2(0)", "9", "10")},
        {"FormFerClas", [&] { return new FormFerClas(race_, {}, &opener_); },
            [](QWidget&, bool) { test::press(Qt::Key_Space); }},
        {"GrupsEquips", [&] { return new TeamGroupsWindow(race_, {}, common::TeamRule::groupsByPoints, {}, &opener_); },
            [](QWidget& window, bool back) { test::click(window, back ? "Option6(0)" : "Option6(1)"); }},
    };
    for (const auto& [name, make, change] : cases) {
        SCOPED_TRACE(name);
        test::Clerk clerk;
        const auto open = [&]() -> QWidget& {
            platform::Window::open(make());
            return test::opened(name);
        };
        open();
        test::press(Qt::Key_Escape);
        QPointer<QWidget> window = &open();
        change(*window, false);
        change(*window, true);
        test::press(Qt::Key_Escape);
        test::waitUntil([&] { return !window; });

        window = &open();
        change(*window, false);
        clerk.answers(text::leaveUnstored, platform::Answer::no);
        test::press(Qt::Key_Escape);
        ASSERT_TRUE(window && window->isVisible());
        clerk.answers(text::leaveUnstored, platform::Answer::yes);
        window->close();
        test::waitUntil([&] { return !window; });
    }
}

}
