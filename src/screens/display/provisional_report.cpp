#include "screens/display/provisional_report.h"

#include "challenge/texts.h"
#include "printing/classification/classification_blocks.h"
#include "printing/texts.h"

#include <algorithm>

namespace screens {

using racedata::Rider;

printing::Listing provisionalReport(const common::Installation& installation, const QString& folder,
    const ShownRace& race, const Riders& riders, const QString& group, bool isGeneral)
{
    const int course = isGeneral ? race.courseOnShow() : race.race;
    const QString title = QStringList{course > 0 ? nameOfCourse(course) : QString(), group,
        isGeneral ? text::laChallengeProvisional : text::deLaCursaProvisional}
                              .join(u' ')
                              .simplified();
    // The folder holds the record and the database of a race, and so is one.
    printing::ReportSubject subject = printing::ReportSubject::of(common::Race(installation, folder));
    subject.fileName = race.record.titolCursa.trimmed();

    printing::ClassifiedRace classified;
    classified.record = race.record;
    classified.kind = race.kind;
    // A meeting has events of all types.
    if (race.isTrack() && std::ranges::any_of(riders, [](const Rider& rider) { return rider.puntos != 0; }))
        classified.kind.type = common::RaceType::sprintsPerPunts;
    classified.sport = printing::sportOf(race.kind, riders, installation.sport());
    classified.titles = subject.titles;
    classified.riders = riders;
    printing::Classification shown;
    shown.title = title;
    shown.riders = riders;
    return {subject, text::classificacioGeneral.trimmed() + u' ' + title, "Categoria.txt",
        printing::informeCategoria(classified, shown, {.withGeneralTimes = isGeneral}),
        {{.fontSize = 10, .linesPerPage = 61, .leftMargin = 12}}};
}

}
