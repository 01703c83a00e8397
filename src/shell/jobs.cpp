#include "shell/jobs.h"

#include "challenge/texts.h"
#include "platform/row_of.h"
#include "results/texts.h"
#include "riders/texts.h"
#include "setup/texts.h"
#include "shell/texts.h"
#include "timetrial/texts.h"
#include "track/texts.h"

namespace shell {

using common::Job;

// clang-format off
const std::vector<JobRules>& jobs()
{
    using J = Job;
    using enum JobRules::Races;
    using enum JobRules::Needs;
    using enum JobRules::Reports;
    static const std::vector<JobRules> table = {
        {J::raceData, 0, text::dadesDeLaCursa1937, text::formulariEntradaDadesDeLaCursa, all, nothing, becomeOld},
        {J::registrations, 1, text::inscripcions, text::inscripcionsDeLaCursa, all, nothing, becomeOld},
        {J::trackEntries, 13, text::trackEntries, text::trackEntriesTip, onTrack, nothing, becomeOld},
        {J::trackResults, 14, text::trackResults, text::trackResultsTip, onTrack, nothing, becomeOld},
        {J::finishEntry, 2, text::entradaDadesArribada, text::ordreArribadaDeLaCursa, notOnTrack, nothing, becomeOld},
        {J::classifications, 3, text::classificacions, text::ferLesClassificacionsDeLaCursa},
        {J::viewClassifications, 4, text::viewClassifications, text::mirarLasClassificacionsDeLaCursa, all, reports},
        {J::lapTiming, 5, text::lapTiming, text::programaEntradaTempsEnDirecteBtt, all, lapTiming, becomeOld},
        {J::timeTrialTiming, 6, text::timeTrialTiming, text::programaEntradaTempsCriYDescens, all, timeTrialTiming, becomeOld},
        {J::officialReport, 7, text::officialReport, text::entradaComissarisIncidenciesCursa},
        {J::rankingExport, 16, text::rankingExport, text::opcioCreeExcelFerRankingsTorv, all, reports},

        {J::challengeSettings, 8, text::dadesDeLaChallenge, text::formulariEntradaDadesDeLaChallenge, inSeries},
        {J::addToStandings, 10, text::addToStandings, text::ferClassificacioChallengeUltimaCursa, inSeries, classification},
        {J::viewStandings, 9, text::viewStandings, text::mirarLasClassificacionsDeLaChallenge, inSeries, standings},
        {J::recomputeStandings, 12, text::recomputeStandings, text::recalculaTotaChallengeTascorShan, inSeries, classification},
        {J::standingsReport, 11, text::standingsReport, text::entradaComissarisIncidenciesChallenge, inSeries, reports},
    };
    return table;
}
// clang-format on

const JobRules& rulesOf(Job job)
{
    return platform::rowOf(jobs(), job, &JobRules::job);
}

const std::vector<MenuJob>& menuJobs()
{
    static const std::vector<MenuJob> all = {
        {Job::raceData, text::dadesDeLaCursa},
        {Job::registrations, text::inscripcions},
        {Job::finishEntry, text::entradaDadesArribada},
        {Job::classifications, text::classificacions},
        {Job::viewClassifications, text::actaDeLaCursa},
    };
    return all;
}

bool isOffered(const JobRules& job, const Place& place)
{
    switch (job.races) {
    case JobRules::Races::all:
        return true;
    case JobRules::Races::notOnTrack:
        return place.list != List::pista;
    case JobRules::Races::onTrack:
        return place.list == List::pista;
    case JobRules::Races::inSeries:
        return place.isInSeries();
    }
    return false;
}

bool isOpen(const JobRules& job, const RaceState& race)
{
    if (!isOffered(job, race.place))
        return false;
    switch (job.needs) {
    case JobRules::Needs::nothing:
        return true;
    case JobRules::Needs::lapTiming:
        return !common::rules::withoutTiming.holdsFor(race.kind);
    case JobRules::Needs::timeTrialTiming:
        return common::rules::startsApart.holdsFor(race.kind) && !common::rules::withoutTiming.holdsFor(race.kind);
    case JobRules::Needs::reports:
        return race.hasReports || (job.isOfSeries() && race.hasStandings);
    case JobRules::Needs::classification:
        return race.hasReports || race.canBeClassifiedAgain;
    case JobRules::Needs::standings:
        return race.hasStandings;
    }
    return false;
}

QString tipOf(const JobRules& job, const RaceState& race)
{
    if (isOpen(job, race))
        return job.tip;
    if (job.needs == JobRules::Needs::standings)
        return text::addRaceFirst.with(text::addToStandings);
    const bool needsResults = job.needs == JobRules::Needs::reports || job.needs == JobRules::Needs::classification;
    return needsResults ? text::classifyRaceFirst : job.tip;
}

QString refusal(Job job, const RaceState& race)
{
    const bool isLaterStage = race.place.list == List::voltes && race.position > 1;
    if (job != Job::registrations || !isLaterStage)
        return {};
    return text::entrarInscripcioShaAnarPrimeraEtapa + ". " + text::signingSheetsOfNextStage;
}

}
