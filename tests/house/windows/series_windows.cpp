#include "challenge/ui/computing/form_fer_clas_challenge.h"
#include "house/every_window.h"
#include "setup/ui/series/datoschallenges.h"
#include "support/desk/hands.h"
#include "support/series/season.h"

#include <QPlainTextEdit>
#include <QTabWidget>

namespace house {

namespace {

using test::Season;

/// The one race of a series, whose winner has no identity number.
std::shared_ptr<common::Race> raceOfSeries(const Desk& desk, Season::Kind kind)
{
    static int made = 0;
    Season season(desk.installation, kind, QString::number(100 + ++made) + " Copa de la Serralada");
    racedata::Rider winner = test::scored(1, 1, 10);
    winner.DNI.clear();
    season.addRace({winner, test::scored(2, 2, 5)});
    return season.race(1);
}

WindowOfTheHouse settings(Season::Kind kind, int page)
{
    return {"Datoschallenges", [=](const Desk& desk) {
                auto* window = new setup::Datoschallenges(raceOfSeries(desk, kind), {}, desk.opener);
                test::control<QTabWidget>(*window, "tabs").setCurrentIndex(page);
                Window::open(window);
            }};
}

const Listed windows = {
    settings(Season::Kind::points, 0),
    settings(Season::Kind::track, 0),
    settings(Season::Kind::stages, 0),
    settings(Season::Kind::stages, 1),
    settings(Season::Kind::stages, 2),
    {"FormFerClasChallenge",
        [](const Desk& desk) {
            auto* window = new challenge::FormFerClasChallenge(raceOfSeries(desk, Season::Kind::points), {},
                desk.opener, challenge::FormFerClasChallenge::Request::addRace);
            Window::open(window);
            test::waitUntil(
                [window] { return !test::control<QPlainTextEdit>(*window, "remarks").document()->isEmpty(); });
            test::opened("FormFerClasChallenge"); // on a slow computer its progress was in front
        }},
};

}

}
