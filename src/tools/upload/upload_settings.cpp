#include "tools/upload/upload_settings.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/net/secret.h"

namespace tools {

namespace {

constexpr auto settingsFile = "nomFTP.txt";
constexpr auto generalMark = "GEN";

}

UploadSettings UploadSettings::read(const QString& programFolder)
{
    const QStringList lines = platform::linesIn(platform::joined(programFolder, settingsFile));
    if (lines.size() < 4)
        return {};
    return {lines[0].trimmed(), lines[1].trimmed(), platform::revealedSecret(lines[2]),
        lines[3].trimmed() == generalMark, lines.value(4)};
}

void UploadSettings::write(const QString& programFolder) const
{
    platform::makeFolder(programFolder);
    platform::writeLines(platform::joined(programFolder, settingsFile),
        {server, user, platform::protectedSecret(password), withGeneral ? generalMark : "", folder});
}

}
