#include "mtb/ui/console/sprints_command.h"

#include "mtb/kind_rules.h"
#include "mtb/race/sprint_hand_over.h"
#include "sprints/ui/form_sprints.h"

namespace mtb {

platform::Command sprintsCommand(Desk& desk, const QString& name, const QString& caption)
{
    const auto open = [&desk] {
        const platform::Reply<> done(&desk.window, [&desk] { desk.refresh(); });
        desk.doWhatIsDue();
        const sprints::RaceByLaps race{handOverToSprints(desk.race)};
        platform::Window::open(new sprints::FormSprints(desk.event, race, done, &desk.window));
    };
    return platform::Command(name, caption, open).shownWhen([&desk] {
        return rules::withSprintsEntry.holdsFor(desk.race.timed().kind);
    });
}

}
