#include "shell/ui/program.h"

#include "common/office/first_start.h"
#include "platform/ui/windows/application.h"
#include "shell/example_race.h"
#include "shell/ui/aa_form3.h"
#include "shell/ui/main/inici.h"

namespace shell {

void open(const common::Edition& edition, std::optional<common::Installation>& installation)
{
    const bool isNewcomer = !common::isInstalled();
    installation = common::Installation::open(edition);
    if (isNewcomer)
        platform::guarded(nullptr, [&] { addExampleRace(*installation); });
    auto* start = new AAForm3(*installation, [&] {
        // The sport may be another one now.
        installation = common::Installation::open(edition);
        (new Inici(*installation))->show();
    });
    start->show();
}

int run(const common::Edition& edition, int argc, char** argv)
{
    platform::Application application(argc, argv);
    platform::setLanguage(edition.language);
    application.dress(edition.tint);

    std::optional<common::Installation> installation;
    const bool isOpen = platform::guarded(nullptr, [&] { open(edition, installation); });
    return isOpen ? application.run() : 1;
}

}
