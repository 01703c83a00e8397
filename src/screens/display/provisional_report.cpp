#include "screens/display/provisional_report.h"

#include "printing/classification/classification_blocks.h"
#include "results/texts.h"
#include "screens/texts.h"

#include <algorithm>

namespace screens {

using racedata::Rider;

printing::Listing provisionalReport(const common::Installation& installation, const QString& folder,
    const ShownRace& race, const Riders& riders, const QString& group, bool isGeneral)
{
    const int course = isGeneral ? race.courseOnShow() : race.race;
    // The folder holds the record and the database of a race, and so is one.
    const common::Race onShow(installation, folder);
    printing::ReportSubject subject = printing::ReportSubject::of(onShow);
    subject.fileName = race.record.titolCursa.trimmed();

    printing::ClassifiedRace classified;
    classified.record = race.record;
    classified.kind = race.kind;
    // A meeting has events of all types.
    if (race.isTrack() && std::ranges::any_of(riders, [](const Rider& rider) { return rider.puntos != 0; }))
        classified.kind.type = common::RaceType::sprintsPerPunts;
    classified.sport = printing::sportOf(race.kind, riders, installation.sport());
    classified.titles = subject.titles;
    classified.language = subject.language;
    classified.riders = riders;
    printing::Classification shown;
    const platform::Text& whose = isGeneral ? text::laChallengeProvisional : text::deLaCursaProvisional;
    shown.title = QStringList{course > 0 ? nameOfCourse(course, subject.language) : QString(), group,
        whose.in(subject.language)}
                      .join(u' ')
                      .simplified();
    shown.riders = riders;
    return {subject, text::classificacioGeneral.in(subject.language).trimmed() + u' ' + shown.title, "Categoria.txt",
        printing::informeCategoria(classified, shown, {.withGeneralTimes = isGeneral}),
        {{.fontSize = 10, .linesPerPage = 61, .leftMargin = 12}}};
}

}
