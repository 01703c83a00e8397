#include "screens/ui/live_publisher.h"

#include "common/office/print_folder.h"
#include "common/stored_names.h"
#include "platform/files/drives.h"
#include "platform/files/paths.h"
#include "support/desk/desktop.h"
#include "support/desk/hands.h"
#include "support/office.h"

#include <QDateTime>
#include <QFile>

namespace screens {

using LivePages = test::Office;
using printing::LivePage;

TEST_F(LivePages, OfARaceThatWasLeftCanBeUploadedUntilTheNextRaceHasOne)
{
    const test::Desktop desktop;
    const auto lapRace = race(1, "Open"), trial = race(1, "Crono");
    const common::PrintFolder printFolder(installation());
    const QString& folder = installation().folders().impresio;
    platform::Window window("console");
    const auto publish = [&](const common::Race& race, LivePage::File file, const QString& name) {
        LivePublisher publisher(window, race, [file] { return [file] { return LivePage{.file = file}; }; });
        publisher.turnOn();
        test::waitUntil([&] { return platform::exists(platform::joined(folder, name)); });
    };
    publish(*lapRace, LivePage::File::classification, files::livePage);
    printFolder.clearUnlessOf(trial->folder());
    EXPECT_EQ(platform::fileNames(folder), QStringList(files::livePage));
    publish(*trial, LivePage::File::general, files::liveGeneralPage);
    EXPECT_EQ(platform::fileNames(folder), QStringList(files::liveGeneralPage));

    printFolder.clearUnlessOf(lapRace->folder());
    QFile page(platform::realPath(platform::joined(folder, files::liveGeneralPage)));
    ASSERT_TRUE(page.open(QIODevice::ReadWrite)
        && page.setFileTime(QDateTime::currentDateTime().addDays(-2), QFile::FileModificationTime));
    page.close();
    printFolder.clearUnlessOf(trial->folder());
    EXPECT_EQ(platform::fileNames(folder), QStringList()) << "that of last Sunday must not appear on the next site";
}

}
