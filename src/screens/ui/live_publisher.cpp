#include "screens/ui/live_publisher.h"

#include "common/race/race.h"
#include "common/stored_names.h"
#include "common/ui/small_programs.h"
#include "platform/files/drives.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "screens/texts.h"

#include <QFileInfo>

namespace screens {

using common::SmallProgram;

namespace {

QString fileOfPage(const common::Folders& folders)
{
    return platform::joined(folders.programa, files::raceOfLivePage);
}

/// The time of the file tells when the page was last renewed.
void noteRenewal(const common::Folders& folders)
{
    QFile file(platform::realPath(fileOfPage(folders)));
    if (file.open(QIODevice::ReadWrite | QIODevice::ExistingOnly))
        file.setFileTime(QDateTime::currentDateTime(), QFile::FileModificationTime);
}

/// Those of another race: one that writes only one of the two must not have the other beside it.
void removePages(const common::Folders& folders)
{
    for (const QString& page : {files::livePage, files::liveGeneralPage})
        platform::removeFile(platform::joined(folders.impresio, page));
}

/// Its day has gone by, and it is none that lasts through the night or until the next day.
bool isOver(const common::Race& race)
{
    constexpr qint64 wholeDay = 24 * 60 * 60;
    const QDateTime now = QDateTime::currentDateTime();
    const QFileInfo renewed(platform::realPath(fileOfPage(race.installation().folders())));
    return race.record().day() != now.date() && renewed.exists() && renewed.lastModified().secsTo(now) > wholeDay;
}

}

LivePublisher::LivePublisher(platform::Window& window, const common::Race& race, std::function<Page()> page)
    : window_(window)
    , race_(race)
    , page_(std::move(page))
    , isOver_(isOver(race))
{
}

bool LivePublisher::isOn() const
{
    const QString shown = platform::linesIn(fileOfPage(race_.installation().folders())).value(0);
    return !isOver_ && platform::onDrive(race_.folder(), shown) == race_.folder();
}

void LivePublisher::turnOn()
{
    const common::Folders& folders = race_.installation().folders();
    removePages(folders);
    platform::writeLines(fileOfPage(folders), {race_.folder()});
    isOver_ = false;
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
    noteRenewal(race_.installation().folders());
    writing_.run(
        [folders = race_.installation().folders(), page = page_()] { printing::writeLivePage(folders, page(), true); },
        [this](const QString& failure) {
            if (!failure.isEmpty())
                window_.say(text::livePageNotWritten.with(failure));
            else if (!window_.complains() && std::exchange(looksForUpload_, false)
                && !common::isOpen(SmallProgram::upload, race_.installation().folders()))
                window_.say(text::livePageNotUploaded);
        });
}

}
