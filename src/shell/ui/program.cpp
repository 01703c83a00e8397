#include "shell/ui/program.h"

#include "common/office/first_start.h"
#include "common/office/work_drive.h"
#include "platform/ui/windows/application.h"
#include "shell/example_race.h"
#include "shell/ui/aa_form3.h"
#include "shell/ui/main/inici.h"

#include <QScopeGuard>

namespace shell {

namespace {

Inici* mainWindow(const common::Edition& edition, Installations& installations)
{
    installations.push_back(common::Installation::open(edition));
    return new Inici(installations.back(), jobWindows(), [&](const QString& drive) {
        auto staysAfterFailure = qScopeGuard([before = common::workDrive()] { common::workOn(before); });
        common::workOn(drive);
        Inici* const window = mainWindow(edition, installations);
        staysAfterFailure.dismiss();
        return window;
    });
}

}

void open(const common::Edition& edition, Installations& installations)
{
    common::workOn(common::usualDrive);
    const bool isNewcomer = !common::isInstalled();
    installations.push_back(common::Installation::open(edition));
    if (isNewcomer)
        platform::guarded(nullptr, [&] { addExampleRace(installations.back()); });
    // The sport may be another one by the time that the main window opens.
    (new AAForm3(installations.back(), [&] { mainWindow(edition, installations)->show(); }))->show();
}

int run(const common::Edition& edition, int argc, char** argv)
{
    platform::Application application(argc, argv);
    platform::setLanguage(edition.language);
    application.dress(edition.tint);

    Installations installations;
    const bool isOpen = platform::guarded(nullptr, [&] { open(edition, installations); });
    return isOpen ? application.run() : 1;
}

}
