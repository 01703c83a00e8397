#include "challenge/ui/standings/form_clas_challenges.h"
#include "house/every_window.h"
#include "support/series/small_series.h"

namespace house {

namespace {

const Listed windows = {
    {"FormClasChallenges",
        [](const Desk& desk) {
            Window::open(
                new challenge::FormClasChallenges(test::smallStageRace(desk.installation).race(2), {}, desk.opener));
        }},
};

}

}
