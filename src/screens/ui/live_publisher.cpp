#include "screens/ui/live_publisher.h"

#include "common/race/race.h"
#include "common/ui/small_programs.h"
#include "screens/texts.h"

#include <QSet>

namespace screens {

namespace {

/// The folders of the races.
QSet<QString>& published()
{
    static QSet<QString> races;
    return races;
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
    return published().contains(race_.folder());
}

void LivePublisher::turnOn()
{
    published().insert(race_.folder());
    renew();
    if (!common::isOpen(common::SmallProgram::upload, race_.installation().folders()))
        common::start(common::SmallProgram::upload);
}

void LivePublisher::turnOff()
{
    published().remove(race_.folder());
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
        });
}

}
