#include "results/reports/result_lists.h"

#include "common/values/times.h"
#include "racedata/event_race.h"
#include "racedata/ranking/points.h"
#include "results/kind_rules.h"
#include "results/run/run_work.h"
#include "results/texts.h"
#include "setup/texts.h"
#include "stored/texts.h"

#include <algorithm>
#include <cmath>

namespace results {

using printing::ClassifiedRace;
using racedata::Rider;
using racedata::Special;

const std::vector<ResultList>& resultLists()
{
    using K = ResultKind;
    static const std::vector<ResultList> lists = {
        {"Command4", K::general, text::general, text::restauraLaClassificacioInicial, text::classificacioGeneral},
        {"Command2(3)", K::special, text::muntanya, text::llistarLaClassificacioDeLaMuntanya,
            text::classificacioDeLaMuntanya, Special::muntanya},
        {"Command2(8)", K::special, text::metesVolants556, text::llistarClassificacioMetesVolants,
            text::classificacioDeMetesVolants, Special::metesVolants},
        {"Command2(9)", K::special, text::esprintsEspecials557, text::llistarClassificacioEsprintsEspecials,
            text::classificacioDeSprintsEspecials, Special::esprintsEspecials},
        {"Command2(10)", K::special, text::interVolta, text::llistarClassificacioInterVolta,
            text::classificacioInterVolta, Special::interVolta},
        {"Command2(11)", K::special, text::classificacioEspecial, text::llistarClassificacioClassificacio,
            text::classificacioEspecial, Special::especial},
        {"Command2(13)", K::special, text::regularitat, text::llistarLaClassificacioDeLaRegularitat,
            text::classificacioDeLaRegularitat, Special::regularitat},
        {"Command2(1)", K::teams, text::teams, text::llistarLaClassificacioPerEquips, text::classificacioPorEquips},
        {"Command2(14)", K::secondTeams, text::secondTeams, text::secondTeams, text::secondTeamClassification},
        {"Command2(2)", K::retired, text::withdrawnRiders, text::llistarElsRetiratsAEtapa, text::corredorsRetirats},
    };
    return lists;
}

namespace {

const printing::PointsClassification* pointsOf(const ResultList& list, const ClassifiedRace& race)
{
    const auto found = std::find_if(
        race.byPoints.begin(), race.byPoints.end(), [&](const auto& group) { return group.kind == list.special; });
    return found == race.byPoints.end() ? nullptr : &*found;
}

}

bool isHeld(const ResultList& list, const ClassifiedRace& race)
{
    const bool ofTeams = list.kind == ResultKind::teams || list.kind == ResultKind::secondTeams;
    // Riders who share their bibs are not told apart.
    if (!ofTeams && race.record.isOneDay() && race.record.dorsalsRepetits == 1)
        return false;
    // The general of a relay is that of its teams.
    const bool ranksTeams = race.record.senseClasEquips == 0 && !rules::isRelay.holdsFor(race.kind);
    switch (list.kind) {
    case ResultKind::special:
        return pointsOf(list, race);
    case ResultKind::teams:
        return ranksTeams;
    case ResultKind::secondTeams:
        return ranksTeams && race.record.modeClasEquips != 0;
    default:
        return true;
    }
}

std::vector<Rider> ridersOf(const ResultList& list, const ClassifiedRace& race)
{
    if (list.kind == ResultKind::special) {
        const auto* group = pointsOf(list, race);
        return group ? group->riders : std::vector<Rider>();
    }
    if (list.kind != ResultKind::retired)
        return race.riders;
    std::vector<Rider> retired;
    std::copy_if(
        race.notClassified.begin(), race.notClassified.end(), std::back_inserter(retired), [](const Rider& rider) {
            return rider.retirat == racedata::Status::withdrawn || rider.retirat == racedata::Status::notArrived;
        });
    if (rules::oneRowForATeam.holdsFor(race.kind))
        keepOneOfEachBib(retired);
    // Not arrived before withdrawn, each by bib.
    std::stable_sort(retired.begin(), retired.end(),
        [](const Rider& a, const Rider& b) { return std::tie(a.retirat, a.dorsal) < std::tie(b.retirat, b.dorsal); });
    return retired;
}

QString titleOf(const ResultList& list, const ClassifiedRace& race, platform::Language language)
{
    QString title = list.title.in(language).trimmed();
    // The table has one caption for a race of several.
    if (list.kind == ResultKind::general && race.race > 0 && racedata::racesAreGroups(race.record, race.kind))
        title += " (" + racedata::nameOfRace(race.race, true, language) + ')';
    else if (list.kind == ResultKind::general && race.race > 0)
        title = text::classificacioGeneral1Cursa.in(language).trimmed().replace(u'1', QString::number(race.race));
    while (title.endsWith(u':') || title.endsWith(u' '))
        title.chop(1);
    const bool isOfTeams = list.kind == ResultKind::teams || list.kind == ResultKind::secondTeams;
    if (race.race > 0 && list.kind != ResultKind::general && (!isOfTeams || ranksOwnTeams(race)))
        title += " - " + racedata::nameOfRace(race.record, race.kind, race.race, language);
    const QString only = list.kind == ResultKind::special ? QString() : nameOfThoseChosen(race.record, language);
    if (race.record.takesDayLicences())
        title += " - " + (only.isEmpty() ? text::competicioPopulars.in(language) : only);
    return title;
}

QString nameOfThoseChosen(const common::RegistreCursa& record, platform::Language language)
{
    return record.competicio == "C" ? text::competicio.in(language)
        : record.competicio == "P"  ? text::populars.in(language)
                                    : QString();
}

RiderFigures figuresOf(const Rider& rider, const ClassifiedRace& race)
{
    RiderFigures figures;
    figures.prizes = racedata::totalWon(rider);
    const auto time = common::RaceTime::stored(rider.temps);
    if (!time || time->seconds() == 0)
        return figures;
    const common::Grup& group = race.record.grupOfRace(race.race);
    if (!race.kind.circuit) {
        figures.speed = time->speedOver(group.km);
        return figures;
    }
    const double laps = group.voltes - rider.voltes;
    if (group.voltes > 0 && laps > 0) {
        figures.speed = time->speedOver(group.km / group.voltes * laps);
        figures.lapTime = time->scaled(1, laps).text();
    }
    return figures;
}

}
