#include "shell/series.h"

#include "platform/failure.h"
#include "platform/files.h"
#include "platform/paths.h"
#include "platform/record.h"
#include "shell/texts.h"

namespace shell {

namespace {

constexpr auto settingsName = "Datos de la Challenge.txt";

QByteArray readSettings(const QString& folder)
{
    const QString path = platform::joined(folder, settingsName);
    const auto bytes = platform::readBytes(path);
    if (!bytes)
        throw platform::Failure(text::noSeriesInFolder.with(platform::nameOf(folder)));
    platform::record::demandLength(path, *bytes, common::RegistreChallenge::length);
    return *bytes;
}

}

void changeSeries(const QString& folder, const std::function<void(common::RegistreChallenge&)>& change)
{
    const QByteArray before = readSettings(folder);
    auto settings = common::RegistreChallenge::read(before);
    change(settings);
    const QByteArray after = settings.writtenInto(before);
    if (after != before)
        platform::writeBytes(platform::joined(folder, settingsName), after);
}

void storeNewSeries(const QString& folder, const QString& name)
{
    common::RegistreChallenge settings;
    settings.nomChallenge = name;
    platform::writeBytes(
        platform::joined(folder, settingsName), settings.writtenInto(common::RegistreChallenge::empty()));
}

QString seriesFolderName(int number, const QString& name)
{
    return QString("%1 %2").arg(number % 1000, 3, 10, QChar(u'0')).arg(name);
}

bool isNumbered(const QString& folderName)
{
    return folderName.size() > 4 && folderName[0].isDigit() && folderName[1].isDigit() && folderName[2].isDigit()
        && folderName[3] == u' ';
}

QString nameOfSeries(const QString& folderName)
{
    return folderName.mid(4);
}

}
