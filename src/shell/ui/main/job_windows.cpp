#include "shell/ui/main/job_windows.h"

#include "challenge/ui/computing/form_fer_clas_challenge.h"
#include "challenge/ui/standings/form_clas_challenges.h"
#include "common/series/series.h"
#include "common/ui/small_programs.h"
#include "mtb/leaving.h"
#include "mtb/ui/console/form_ravod_btt.h"
#include "platform/failure.h"
#include "results/exports/result_workbooks.h"
#include "results/ui/form_classificacions.h"
#include "results/ui/official/form_acta.h"
#include "riders/ui/list/form_llistat_master.h"
#include "road/live_page.h"
#include "road/ui/form_entrada.h"
#include "setup/ui/race/form_dades_inicials.h"
#include "setup/ui/series/datoschallenges.h"
#include "timetrial/hand_off.h"
#include "timetrial/ui/form_ravod.h"
#include "track/meeting/general_classification.h"
#include "track/results/what_is_missing.h"
#include "track/ui/entries/form_pista.h"
#include "track/ui/results/form_pista_entrada.h"

namespace shell {

using common::Job;

namespace {

/// What a track meeting is classified by comes from its events, and that of a lap race from its laps.
results::FormClassificacions::Sources sourcesOf(const std::shared_ptr<common::Race>& race)
{
    if (race->isTrackMeeting())
        return {[race] { track::classifyAsRace(track::Meeting(race)); },
            [race](std::vector<racedata::Rider>& riders) { track::countAsRace(track::Meeting(race), riders); },
            [race] { return track::whatIsMissing(track::Meeting(race)); }};
    return {[race] { mtb::followLaterChanges(*race); }, {}, {}};
}

template <results::FormClassificacions::Opens opens>
common::JobWindow* results(std::shared_ptr<common::Race> race, platform::Reply<common::NextJob> closed, QWidget* opener,
    const common::Handover&)
{
    auto sources = sourcesOf(race);
    return new results::FormClassificacions(std::move(race), std::move(closed), opener, opens, std::move(sources));
}

/// What is corrected at the finish changes the live page as if the window that times the race had made it anew.
screens::LivePublisher::Page livePageOf(const common::Race& race)
{
    if (!common::rules::startsApart.holdsFor(race.kind()))
        return road::livePage(race);
    return [&installation = race.installation(), folder = race.folder()] {
        return timetrial::livePage(timetrial::Trial(std::make_shared<common::Race>(installation, folder)));
    };
}

common::JobWindow* finish(std::shared_ptr<common::Race> race, platform::Reply<common::NextJob> closed, QWidget* opener,
    const common::Handover& handed)
{
    const auto countLaps = [race] { mtb::followLaterChanges(*race); };
    return new road::FormEntrada(race, std::move(closed), opener, handed, countLaps, livePageOf(*race));
}

template <results::FormActa::Of whose>
common::JobWindow* official(std::shared_ptr<common::Race> race, platform::Reply<common::NextJob> closed,
    QWidget* opener, const common::Handover&)
{
    return new results::FormActa(std::move(race), std::move(closed), opener, whose);
}

/// The spreadsheet program asks the rest.
common::JobWindow* exportRanking(
    std::shared_ptr<common::Race> race, platform::Reply<common::NextJob>, QWidget* opener, const common::Handover&)
{
    for (const common::WorkbookOrder& order : results::prepareRankingWorkbooks(*race))
        common::orderWorkbook(opener, race->installation().folders(), order);
    return nullptr;
}

/// The console of another race may have been open in a power cut. Until it is left, that race has places by its laps.
void leaveInterruptedConsoles(const common::Race& race)
{
    const common::Series series = common::Series::of(race);
    for (const QString& name : series.raceNames())
        try {
            common::Race other(series.installation(), series.file(name));
            mtb::leaveInterruptedConsole(other);
        } catch (const platform::Failure&) {
            // The computation names a race that cannot be read, or whose places are others than it was classified with.
        }
}

template <challenge::FormFerClasChallenge::Request request>
common::JobWindow* computing(std::shared_ptr<common::Race> race, platform::Reply<common::NextJob> closed,
    QWidget* opener, const common::Handover&)
{
    leaveInterruptedConsoles(*race);
    return new challenge::FormFerClasChallenge(std::move(race), std::move(closed), opener, request);
}

}

const JobWindows& jobWindows()
{
    static const JobWindows all = {
        {Job::raceData, a<setup::FormDadesInicials>},
        {Job::registrations, a<riders::FormLlistatMaster>},
        {Job::finishEntry, finish},
        {Job::lapTiming, a<mtb::FormRavodBTT>},
        {Job::timeTrialTiming, a<timetrial::FormRavod>},
        {Job::trackEntries, a<track::FormPista>},
        {Job::trackResults, a<track::FormPistaEntrada>},
        {Job::classifications, results<results::FormClassificacions::Opens::classifying>},
        {Job::viewClassifications, results<results::FormClassificacions::Opens::asStored>},
        {Job::officialReport, official<results::FormActa::Of::race>},
        {Job::rankingExport, exportRanking},
        {Job::challengeSettings, a<setup::Datoschallenges>},
        {Job::viewStandings, a<challenge::FormClasChallenges>},
        {Job::addToStandings, computing<challenge::FormFerClasChallenge::Request::addRace>},
        {Job::recomputeStandings, computing<challenge::FormFerClasChallenge::Request::allAnew>},
        {Job::standingsReport, official<results::FormActa::Of::series>},
    };
    return all;
}

}
