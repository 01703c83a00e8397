#include "screens/ui/live_publisher.h"

#include "common/race/race.h"
#include "common/ui/small_programs.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "screens/texts.h"

namespace screens {

using common::SmallProgram;

namespace {

/// Holds the folder of the race whose page it is.
QString fileOfPage(const common::Folders& folders)
{
    return platform::joined(folders.programa, "cursaWEB.txt");
}

}

LivePublisher::LivePublisher(platform::Window& window, const common::Race& race, std::function<Page()> page)
    : window_(window)
    , race_(race)
    , page_(std::move(page))
{
}

bool LivePublisher::isOn() const
{
    return platform::linesIn(fileOfPage(race_.installation().folders())).value(0) == race_.folder();
}

void LivePublisher::turnOn()
{
    const common::Folders& folders = race_.installation().folders();
    platform::writeLines(fileOfPage(folders), {race_.folder()});
    looksForUpload_ = false; // it takes a moment to open
    renew();
    if (!common::isOpen(SmallProgram::upload, folders))
        common::start(SmallProgram::upload);
}

void LivePublisher::turnOff()
{
    if (isOn())
        platform::removeFile(fileOfPage(race_.installation().folders()));
}

void LivePublisher::renew()
{
    if (!isOn())
        return;
    writing_.run(
        [folders = race_.installation().folders(), page = page_()] { printing::writeLivePage(folders, page(), true); },
        [this](const QString& failure) {
            if (!failure.isEmpty())
                window_.say(text::livePageNotWritten.with(failure));
            else if (std::exchange(looksForUpload_, false) && !window_.complains()
                && !common::isOpen(SmallProgram::upload, race_.installation().folders()))
                window_.say(text::livePageNotUploaded);
        });
}

}
