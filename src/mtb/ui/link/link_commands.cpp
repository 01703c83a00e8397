#include "mtb/ui/link/link_commands.h"

#include "common/race/linked_race.h"
#include "common/ui/exchange_dialog.h"
#include "common/ui/link_dialog.h"
#include "common/ui/take_over.h"
#include "common/values/loss.h"
#include "mtb/link/lap_copies.h"
#include "mtb/passes/pass_list.h"
#include "mtb/texts.h"
#include "platform/files/paths.h"
#include "platform/text/listed.h"
#include "platform/ui/operator/documents.h"
#include "timetrial/texts.h"

namespace mtb {

using platform::confirms;
using platform::confirmsLoss;

namespace {

void openChooser(LinkDesk& link, common::LinkRequest request)
{
    static const common::LinkControls controls
        = {"Frame5", "Drive1", "Command22", {"R", "E", "F", "C"}, "Command17", "Command19", "Command21"};
    request.race = link.desk.event.get();
    platform::Window::open(new common::LinkDialog(
        link.desk.event->installation().folders(), controls, std::move(request), &link.desk.window));
}

QString usualFolder(const LinkDesk& link)
{
    return link.desk.event->installation().folders().programa;
}

/// The passes come as the clock there has timed them.
QString withWordOnClocks(const platform::Text& question)
{
    return QString("%1\n\n%2").arg(question, text::compareClocksFirst);
}

/// What a lap that is taken from there needs to follow the start here. Not at a point of the course: the times there
/// hold, and passes are known again by them.
std::optional<common::ClockStart> clockOfLap(const OtherComputer& other, bool isPoint)
{
    return isPoint ? std::nullopt : other.clockStart();
}

QStringList wordsOn(const WithdrawalsTaken& taken)
{
    QStringList words;
    const auto tell = [&](const platform::Text& text, const std::vector<int>& bibs) {
        if (!bibs.empty())
            words.append(text.with(platform::listed(bibs)));
    };
    tell(text::withdrawnAsThere, taken.withdrawn);
    tell(text::withdrawnOnlyHere, taken.onlyHere);
    return words;
}

/// Passes here take the place of those `read` beside the window, unless the operator keeps what is only here.
template <class Read, class OnlyHere, class Take>
void takeOver(LinkDesk& link, const platform::Text& title, Read read, OnlyHere onlyHere, Take take)
{
    const auto goingFrom = [&link, race = link.desk.race.timed().number(), onlyHere](const auto& there) {
        link.demandRace(race);
        return onlyHere(there);
    };
    common::takeOver(
        link, read, goingFrom,
        [&link, title](const std::vector<int>& bibs) {
            return link.desk.confirms(
                text::passesOnlyHereGo, title, text::passesOnlyHereGo.with(platform::listed(bibs)), confirmsLoss);
        },
        take);
}

}

void linkSecondComputer(LinkDesk& link)
{
    const auto choose = [&link](QWidget*, const QString& folder) {
        link.setLink(Links::secondComputer, folder);
        return true;
    };
    openChooser(link,
        {text::seleccioniAmbQuinaCursaVolConectarse, link.links().carpetaRemota, usualFolder(link), true, choose});
}

void linkPoint(LinkDesk& link)
{
    const int point = link.desk.race.voltaVista();
    const auto choose = [&link, point](QWidget* dialog, const QString& folder) {
        const QString question = QString("%1  ''%2''  %3 %4 %5")
                                     .arg(text::establimConexio, folder, text::talRecuperarDades)
                                     .arg(point)
                                     .arg(text::pasIntermitg);
        if (!folder.isEmpty() && !confirms(dialog, text::establimConexio, text::establirConexio, question))
            return false;
        link.setLink(point, folder);
        return true;
    };
    openChooser(link,
        {text::seleccioniAmbQuinaCursaVolConectarse, link.links().ofPoint(point), usualFolder(link), true, choose});
}

void linkMsdos(LinkDesk& link)
{
    const auto choose = [&link](QWidget*, const QString& folder) {
        link.setLink(Links::msdos, folder);
        return true;
    };
    openChooser(
        link, {text::conectarProgramaMsdosPassarDadesVolta, link.links().carpetaMSDOS, "c:\\Gorven33", false, choose});
}

// ---- What comes from the second computer

void importEntries(LinkDesk& link)
{
    const QString folder = link.secondComputer().folder();
    if (!link.desk.confirms(text::compteContinuaPassaraTotesDades, text::importacioDeDades))
        return;
    using Copy = std::shared_ptr<const common::TemporaryCopy>;
    common::takeOver(
        link, [folder] { return common::TemporaryCopy::ofDatabase(folder); },
        [&link](const Copy& copy) { return replacedByImport(link.desk.race, copy->path()); },
        [&link](const QStringList& replaced) {
            return link.desk.confirms(text::entriesHereGo, text::importacioDeDades,
                text::entriesHereGo + "\n\n" + common::firstOf(replaced).join(u'\n'), confirmsLoss);
        },
        [&link](const Copy& copy) {
            const ImportedEntries imported = importRegistrations(link.desk.race, copy->path());
            link.desk.refresh();
            const QString outcome = imported.abandoned.empty()
                ? text::registrationsImported.with(imported.changed)
                : text::passesWithoutRider.with(platform::listed(imported.abandoned));
            if (imported.abandoned.empty() && imported.remark.isEmpty())
                link.desk.window.report(outcome);
            else
                link.desk.window.say(QString(outcome + u'\n' + imported.remark).trimmed());
        });
}

void replaceLap(LinkDesk& link, const OtherComputer& other)
{
    const int lap = link.desk.race.voltaVista();
    if (!link.desk.confirms(text::compteContinuaImportaraTotesDadesVolta, text::importacioDeVoltes,
            withWordOnClocks(text::compteContinuaImportaraTotesDadesVolta), confirmsLoss))
        return;
    struct Read {
        LapPasses passes;
        Withdrawals withdrawn;
        std::optional<common::ClockStart> clock;
    };
    takeOver(
        link, text::importacioDeVoltes,
        [other, lap, isPoint = link.point().isShown()] {
            return Read{other.wholeLap(lap), other.withdrawn(), clockOfLap(other, isPoint)};
        },
        [&link, lap](const Read& there) { return bibsOnlyHere(link.desk.race.book().lap(lap), there.passes); },
        [&link, lap](const Read& there) {
            const WithdrawalsTaken taken = takeOverLap(link.desk.race, lap, there.passes, there.withdrawn, there.clock);
            link.desk.refresh();
            link.desk.window.report(text::lapWasTaken.with(lap, int(there.passes.size())), wordsOn(taken));
        });
}

void appendMissing(LinkDesk& link)
{
    const OtherComputer other = link.secondComputer();
    const int lap = link.desk.race.voltaVista();
    if (!link.desk.confirms(text::compteContinuesActualitzarasCorredors, text::importacioDeVoltes,
            withWordOnClocks(text::compteContinuesActualitzarasCorredors)))
        return;
    using Read = std::pair<LapPasses, std::optional<common::ClockStart>>;
    link.fetch(
        [other, lap, isPoint = link.point().isShown()] {
            return Read{other.wholeLap(lap), clockOfLap(other, isPoint)};
        },
        [&link, lap](const Read& read) {
            const auto& [there, clock] = read;
            const int added = appendPasses(link.desk.race, lap, there, clock);
            link.desk.refresh();
            const LapPasses& here = link.desk.race.book().lap(lap);
            if (added > 0)
                link.desk.window.report(text::passesWereAdded.with(added));
            else if (placesUpToLast(here, there))
                link.desk.window.report(text::nothingToAdd);
            else
                link.desk.window.say(text::lastBibIsNotThere.with(
                    here[size_t(lastRealPass(here) - 1)].Dorsal, text::comparePasses, text::insertBibs));
        });
}

void exportRace(LinkDesk& link)
{
    const OtherComputer other = link.secondComputer();
    const LapRace& race = link.desk.race;
    const int lap = race.voltaVista();
    if (!link.desk.confirms(text::compteContinuesExportarasTotesDadesVolta, text::exportarVolta, {}, confirmsLoss))
        return;
    const LapPasses passes = race.book().lap(lap);
    link.fetch(
        [other, lap, passes, database = race.race().database().path()] { other.takeRace(lap, passes, database); },
        [&link, lap, passes] {
            link.sent[link.desk.race.timed().files.calculaFitxerVolta(lap)] = passes;
            link.desk.window.report(text::raceWasExported.with(lap));
        });
}

void takeWholeRace(LinkDesk& link)
{
    const QString folder = link.secondComputer().folder();
    common::Race& event = *link.desk.event;
    common::demandOtherFolder(event, folder);
    if (!link.desk.confirms(
            text::compteContinuesCopiarasTotesDadesCursa, text::substituirTotaLaCursa, {}, confirmsLoss))
        return;
    using Copy = std::shared_ptr<common::RaceCopy>;
    takeOver(
        link, text::substituirTotaLaCursa,
        [folder, here = event.folder(), timing = filesOfTiming(link.desk.race)] {
            return common::RaceCopy::readWhole(folder, here, Links::files(), timing);
        },
        [&link](const Copy& copy) { return bibsOnlyHere(link.desk.race, *copy); },
        [&link, &event](const Copy& copy) {
            copy->putInPlace(event);
            link.point().stopTransfer();
            link.desk.race.reopen();
            Q_EMIT link.desk.leaving(common::Job::lapTiming); // a new console, which knows nothing of the race before
        });
}

// ---- Corrections in the list there

void insereixCorredorRemot(LinkDesk& link)
{
    const Place place = link.desk.selected; // under the question a chip may begin the next lap
    const DadesPas pass = *link.desk.race.book().at(place);
    const auto typed = platform::askForText(&link.desk.window,
        {text::confirmaLlocOrdinadorRemotOnSinsertara, QString::number(place.number),
            text::insercioDeDorsalOrdinadorRemot});
    const int number = typed.value_or(QString()).trimmed().toInt();
    if (number > 0)
        link.correctThere([lap = place.lap, number, pass, isTimed = !link.desk.race.options().withoutTimes](
                              const OtherComputer& other) { other.insert(lap, number, pass, isTimed); });
}

void esborraEntradaRemota(LinkDesk& link)
{
    const ComparedPass pass = link.selectedThere;
    const int lap = link.desk.race.voltaVista(); // a bib that is typed may open the next one
    if (link.desk.confirms(text::cuidadoContinuesBorrarasOrdinadorRemot, text::borraEntradaCorredorAlOrdinadorRemot,
            QString("%1\n\n%2 - %3")
                .arg(text::cuidadoContinuesBorrarasOrdinadorRemot)
                .arg(pass.number)
                .arg(pass.dorsal),
            confirmsLoss))
        link.correctThere([lap, pass](const OtherComputer& other) { other.remove(lap, pass.number, pass.dorsal); });
}

// ---- The old program

void writeLapForMsdos(LinkDesk& link)
{
    const int lap = link.desk.race.voltaVista();
    const LapPasses passes = link.desk.race.book().lap(lap);
    link.fetch([folder = link.links().carpetaMSDOS, lap, passes] { writeForMsdos(folder, lap, passes); },
        [&link, lap] { link.desk.window.report(text::lapWasWritten.with(lap, link.links().carpetaMSDOS)); });
}

// ---- A lap that travels by hand

namespace {

void mailLap(const QString& file, int lap)
{
    platform::writeMail({
        .subject = QString("%1 %2 %3").arg(text::fitxerDe).arg(lap).arg(text::volta),
        .text = QString("%1 %2 %3").arg(text::fitxerConteDades).arg(lap).arg(text::voltaHasCarregarloDirectoriCursaTeu),
        .attachment = file,
    });
}

/// The console shows the lap that came, whichever is in work.
void showRecovered(LinkDesk& link, int lap, const LapPasses& passes)
{
    Desk& desk = link.desk;
    recoverLap(desk.race, lap, passes);
    desk.race.viewLap(lap);
    desk.window.attempt([&] {
        desk.classify();
        desk.window.report(text::lapWasTaken.with(lap, int(passes.size())));
    });
}

}

void exchangeLap(LinkDesk& link)
{
    const racedata::LapFiles files = link.desk.race.timed().files;
    const int lap = link.desk.race.voltaVista();
    const QString file = files.calculaFitxerVolta(lap);
    common::ExchangeRequest request;
    request.title = text::enviarRecuperarFitxerIntermig;
    request.detail = QString("%1 %2").arg(text::volta).arg(lap);
    request.mail = [file, lap] { mailLap(file, lap); };
    request.send = [file](const QString& folder) {
        return [file, folder] { platform::copyFile(file, platform::joined(folder, platform::nameOf(file))); };
    };
    request.recover = [&link, files, lap](const QString& folder) {
        return [&link, files, lap, folder]() -> common::ExchangeRequest::Apply {
            return [&link, race = files.race(), lap, passes = wholeLap(files, lap, folder)](QWidget* dialog) {
                link.demandRace(race);
                const std::vector<int> going = bibsOnlyHere(link.desk.race.book().lap(lap), passes);
                if (!going.empty()
                    && !confirmsLoss(dialog, text::passesOnlyHereGo, text::importacioArxiuDeVolta,
                        text::passesOnlyHereGo.with(platform::listed(going))))
                    return false;
                showRecovered(link, lap, passes);
                return true;
            };
        };
    };
    request.recovering = text::importacioArxiuDeVolta;
    request.fromCopies = text::compteContinuaReemplacaraFitxerCBrunvel;
    request.fromA = text::compteContinuaReemplacaraFitxerVoltaDisc;
    request.fromF = request.fromDrive = text::compteContinuaReemplacaraSeleccionatDalt;
    platform::Window::open(
        new common::ExchangeDialog(link.desk.event->installation().folders(), std::move(request), link.desk.window));
}

}
