#include "screens/ui/display/form_btt_pantalla_challenge.h"

#include "common/stored_names.h"
#include "platform/files.h"
#include "platform/paths.h"
#include "screens/hand_off.h"
#include "screens/ui/display/arrival_panel.h"
#include "screens/ui/frame/screen_label.h"
#include "screens/ui/frame/screen_list.h"
#include "support/hands.h"
#include "support/office.h"
#include "support/season.h"
#include "support/set_clock.h"

namespace screens {

namespace {

using namespace std::chrono_literals;
using racedata::Rider;

class DisplayScreen : public test::Office {
protected:
    void TearDown() override { delete screen; }

    QString folder() const { return installation().folders().transferencia; }

    void open(const common::Race& race)
    {
        HandOff::of(race, asOnPaper(race)).write(Extent::opening);
        if (const auto set = ScreenSettings::read(folder(), 0)) {
            ScreenSettings settings = *set;
            settings.layout = layout;
            settings.write(folder(), 0);
        }
        screen = new FormBTTPantallaChallenge(installation(), folder(), {}, nullptr, clock);
        screen->resize(1366, 768);
        screen->show();
        screen->lookNow();
        QCoreApplication::processEvents();
    }
    void pass(std::chrono::milliseconds time)
    {
        clock.pass(time);
        screen->tick();
        screen->lookNow();
    }
    QStringList shown(const QString& list) const { return test::control<ScreenList>(*screen, list).shown(); }

    test::SetClock clock;
    QPointer<FormBTTPantallaChallenge> screen;
    int layout = 0;
};

[[maybe_unused]] Rider finished(int bib, int arrival, const QString& time, const QString& category)
{
    Rider rider = test::timed(bib, 0, time);
    rider.arribada = arrival;
    rider.categoria = category;
    return rider;
}

TEST_F(DisplayScreen, ShowsTheStageBesideTheGeneralWithIt)
{
    test::Season tour(installation(), test::Season::Kind::stages);
    tour.addRace({test::timed(1, 1, "03:00:00"), test::timed(2, 2, "03:00:10"), test::timed(3, 3, "03:00:30")});
    tour.addRace({test::timed(1, 2, "02:00:20"), test::timed(2, 1, "02:00:00"), test::timed(3, 3, "02:01:25")});
    open(*tour.race(2));
    qInfo() << shown("DataGrid1") << shown("DataGrid3");
}

}

}
