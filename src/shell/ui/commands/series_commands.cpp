#include "shell/ui/commands/series_commands.h"

#include "challenge/sheets/season_reports.h"
#include "challenge/texts.h"
#include "challenge/update/series_update.h"
#include "platform/files/paths.h"
#include "platform/ui/operator/background.h"
#include "printing/ui/send_listing.h"
#include "shell/series.h"
#include "shell/texts.h"
#include "shell/ui/tools/pick_one.h"

namespace shell {

namespace {

void showStandings(MainDesk& desk, const Place& series, const challenge::Updated& updated)
{
    desk.showPlace(series);
    desk.choose(platform::nameOf(updated.lastRace));
    if (!updated.remarks.isEmpty())
        platform::tell(&desk.frame(), updated.remarks.join(u'\n'));
    desk.begin(common::Job::viewStandings);
}

void recalculate(MainDesk& desk, const Place& series)
{
    // The reports in the print folder are about to be another race's.
    desk.showPlace(series);
    const auto work = [&installation = desk.installation(), folder = series.folder](platform::Progress& progress) {
        return challenge::recalculaChallenge(installation, folder, platform::watchedBy(progress));
    };
    const QString title
        = text::recalcularTotaLaChallenge.trimmed() + u'\n' + nameOfSeries(platform::nameOf(series.folder));
    platform::inBackground(
        &desk.frame(), title, work, [&desk, series](const std::optional<challenge::Updated>& updated) {
            if (updated)
                showStandings(desk, series, *updated);
        });
}

using SeasonReport = std::function<QStringList(const common::Series&, const platform::Reached&)>;

/// It is left in the series' folder, and opened in the editor.
void showSeasonReport(
    MainDesk& desk, const Place& series, const QString& title, const QString& file, SeasonReport report)
{
    const auto work
        = [&installation = desk.installation(), folder = series.folder, report](platform::Progress& progress) {
              return report(common::Series(installation, folder), platform::watchedBy(progress));
          };
    platform::inBackground(&desk.frame(), title, work, [=, &desk](const QStringList& lines) {
        printing::sendListing(&desk.frame(), printing::Output::edit,
            {{nameOfSeries(platform::nameOf(series.folder))}, title, platform::joined(series.folder, file), lines});
    });
}

/// Two letters at least; nothing when the operator gives up.
QString askForSurname(QWidget* window)
{
    QString surname;
    do
        surname = platform::askForText(
            window, {text::posarCognomPartSortiraLlistatTotes, surname, text::busquedaEnTascorUnaChallenge})
                      .value_or(QString())
                      .trimmed();
    while (surname.size() == 1);
    return surname;
}

/// Lets the operator choose one of the list's series, and hands back the place inside it.
void pickSeries(MainDesk& desk, List list, platform::Reply<Place> picked)
{
    const Place place = Place::of(desk.installation(), list);
    const QString& open = desk.place().folder;
    pickOne(&desk.frame(), place.nomCarpetaLlista(), list == List::voltes ? text::whichStageRace : text::whichChallenge,
        seriesIn(place), {&desk.frame(), [=](const QString& name) { picked(place.inside(name)); }},
        platform::folderOf(open) == place.folder ? platform::nameOf(open) : QString());
}

void pickChallenge(MainDesk& desk, const std::function<void(const Place&)>& picked)
{
    const bool onTrack = desk.place().list == List::challengesPista || desk.place().list == List::pista;
    pickSeries(desk, onTrack ? List::challengesPista : List::challenges, {&desk.frame(), picked});
}

}

void recalculateSeries(MainDesk& desk, List list)
{
    const bool isTour = list == List::voltes;
    seriesIn(Place::of(desk.installation(), list));
    if (platform::confirms(&desk.frame(),
            isTour ? text::opcioRecalcularaTotaVoltaEtapaPor : text::opcioRecalcularaTotaChallengeCursaCursa,
            isTour ? text::recalcularUnaVolta : text::recalcularUnaChallenge))
        pickSeries(desk, list, {&desk.frame(), [&desk](const Place& series) { recalculate(desk, series); }});
}

void trobarCorredor(MainDesk& desk)
{
    pickChallenge(desk, [&desk](const Place& series) {
        const QString surname = askForSurname(&desk.frame());
        if (!surname.isEmpty())
            showSeasonReport(desk, series, text::estadistiquesDelCognom.trimmed() + u' ' + surname, "nom_Corredors.txt",
                [surname](const auto& opened, const auto& goOn) {
                    return challenge::buscarCorredorCognom(opened, surname, goOn);
                });
    });
}

void trobarAsterisc(MainDesk& desk)
{
    pickChallenge(desk, [&desk](const Place& series) {
        showSeasonReport(desk, series, text::controlCorredorsMarcatsPuntuarChallenge.trimmed(), "Asterisc.txt",
            challenge::historialCorredor);
    });
}

}
