#include "setup/series/scale_titles.h"

#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "setup/scales/scale.h"
#include "setup/texts.h"
#include "stored/texts.h"

namespace setup {

namespace {

QString listFile(const QString& folder, ScalesOf whom)
{
    return platform::joined(folder, whom == ScalesOf::riders ? "Puntos Challenge.txt" : "Puntos Challenge Equipos.txt");
}

}

/// The last item of the file is no scale: it is the caption of the entry that makes a new one.
QStringList scaleTitles(const QString& seriesFolder, ScalesOf whom)
{
    const QStringList items = platform::readItems(listFile(seriesFolder, whom)).value_or(QStringList());
    return items.mid(0, std::max<qsizetype>(items.size() - 1, 0));
}

QString usualScaleTitle(ScalesOf whom, bool ofSchools)
{
    if (whom == ScalesOf::riders)
        return text::puntsPerATascor;
    return ofSchools ? QString("Puntos Equipos Escuelas") : text::puntsPerATascorPerEquips;
}

QString shownScaleTitle(const QString& seriesFolder, ScalesOf whom, const QString& title, bool ofSchools)
{
    const bool isOffered = title != usualPointsScale || scaleTitles(seriesFolder, whom).contains(title);
    return isOffered ? title : usualScaleTitle(whom, ofSchools);
}

void addScaleTitle(const QString& seriesFolder, ScalesOf whom, const QString& title)
{
    if (const QString fault = platform::faultOfFileName(title); !fault.isEmpty())
        throw platform::Failure(fault);
    QStringList titles = scaleTitles(seriesFolder, whom);
    if (!titles.contains(title, Qt::CaseInsensitive))
        platform::writeItems(listFile(seriesFolder, whom), titles << title << text::entrarPuntuacionsNoves);
}

}
