#include "shell/series.h"

#include "common/series/series_record.h"
#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "shell/texts.h"

namespace shell {

void demandSeries(const QString& folder)
{
    if (!platform::exists(platform::joined(folder, files::seriesRecord)))
        throw platform::Failure(text::noSeriesInFolder.with(platform::nameOf(folder)));
}

void nameSeries(const QString& folder, const QString& name)
{
    common::changeSeriesRecord(folder, [&](common::RegistreChallenge& settings) { settings.nomChallenge = name; });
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
