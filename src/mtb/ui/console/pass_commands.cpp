#include "mtb/ui/console/pass_commands.h"

#include "mtb/passes/corrections.h"
#include "mtb/passes/pass_list.h"
#include "mtb/race/rider_changes.h"
#include "mtb/texts.h"
#include "mtb/timekeepers/loaded_passes.h"
#include "mtb/ui/console/pack_dialog.h"
#include "mtb/ui/console/report_commands.h"
#include "platform/text/listed.h"
#include "racedata/bibs/bib_rules.h"
#include "racedata/entries/find_rider.h"
#include "results/ui/diploma/diploma_window.h"
#include "riders/texts.h"
#include "riders/ui/entry/form_entrada_dades.h"
#include "setup/ui/categories/pick_categories.h"

namespace mtb {

using platform::Command;
using platform::confirms;
using platform::confirmsLoss;
using Kind = DadesPas::Kind;

namespace {

ChosenPass selectedPass(const Desk& desk)
{
    return {desk.selected, desk.race.book().at(desk.selected)};
}

std::vector<int> bibsNotPassed(Desk& desk)
{
    std::vector<int> dorsals;
    for (const Rider& rider : desk.classification.standingsOf({View::Kind::notPassed}).riders)
        if (std::ranges::count(dorsals, rider.dorsal) == 0)
            dorsals.push_back(rider.dorsal);
    return dorsals;
}

void insertPackOfRiders(Desk& desk)
{
    const auto insert = [&desk, chosen = selectedPass(desk)](const std::vector<int>& dorsals) {
        desk.window.attempt([&] {
            insertPack(desk.race, chosen.in(desk.race.book()), dorsals);
            desk.refresh();
        });
    };
    platform::Window::open(new PackDialog(desk.selected, bibsNotPassed(desk), {&desk.window, insert}, &desk.window));
}

/// The selection stays with the pass, so that it can be moved on.
void movePlace(Desk& desk, int step)
{
    (step < 0 ? pujaLloc : baixaLloc)(desk.race, desk.selected);
    const Place place = desk.selected;
    desk.classify();
    const int upper = std::min(place.number, place.number - step);
    const DadesPas* ahead = desk.race.book().at({place.lap, upper});
    const DadesPas* behind = desk.race.book().at({place.lap, upper + 1});
    if (ahead && behind && isOutOfOrder(*ahead, *behind))
        desk.window.say(text::timeDecidesNotPlace);
}

void chooseCategory(Desk& desk)
{
    const Rider rider = *riderOfPass(desk.race, desk.selected);
    const auto change = [&desk, rider](const racedata::Category& picked) {
        Rider changed = rider;
        changed.categoria = picked.categoria;
        const TimedRace& timed = desk.race.timed();
        if (timed.has(rider) && !timed.has(changed)
            && !desk.confirms(text::categoryRidesElsewhere, text::cambiarCategoria,
                text::categoryRidesElsewhere.with(rider.dorsal, picked.categoria), confirmsLoss))
            return;
        desk.window.attempt([&] {
            const QStringList remarks = changeCategory(desk.race, rider, picked.categoria);
            desk.refresh();
            desk.window.say(remarks.join(u'\n'));
        });
    };
    setup::pickCategory(&desk.window, desk.event->database(),
        {text::cambiarCategoria,
            QString("(  %1  -  %2 , %3 )").arg(QString::number(rider.dorsal), rider.cognom1, rider.nom),
            rider.categoria},
        {&desk.window, change});
}

/// The question, and whose passes it is about.
QString withBibs(const QString& question, std::span<const DadesPas> passes)
{
    std::vector<int> dorsals;
    for (const DadesPas& pass : passes)
        if (pass.Dorsal > 0 && std::ranges::count(dorsals, pass.Dorsal) == 0)
            dorsals.push_back(pass.Dorsal);
    return dorsals.empty() ? question : question + "\n\n" + text::bibsConcerned.with(platform::listed(dorsals));
}

/// Asks before those passes go. Whoever has come in between question and answer was not named, so it asks again.
void deleteThose(Desk& desk, const platform::Text& question, const platform::Text& title,
    const std::function<LapPasses()>& those, const std::function<void()>& deleteThem)
{
    const int lap = desk.race.voltaActual();
    const LapPasses asked = those();
    bool areOthers = false;
    const auto unlessOthers = [&] {
        const auto turn = desk.event->turn();
        desk.race.readPassesAgain();
        areOthers = desk.race.voltaActual() != lap || !std::ranges::equal(those(), asked, isSamePass);
        if (!areOthers)
            deleteThem();
    };
    desk.correct(question, title, withBibs(question, asked), unlessOthers, confirmsLoss);
    if (areOthers)
        deleteThose(desk, question, title, those, deleteThem);
}

void toPreviousLap(Desk& desk)
{
    const ChosenPass chosen = selectedPass(desk);
    const DadesPas pass = *desk.race.book().at(desk.selected);
    const bool repeated = pass.kind() == Kind::repeated;
    const platform::Text& question
        = repeated ? text::continuesPasarasEsteCorredorAguiPasat : text::continuesPasarasEsteCorredorHaguiPasat;
    desk.correct(question, repeated ? text::cambiVoltaCuanPasaDosVegades : text::canviDeVolta,
        QString("Dorsal ---  %1  --- %2").arg(pass.Dorsal).arg(question),
        [&] { moveToPreviousLap(desk.race, chosen.in(desk.race.book())); });
}

void earlierToPreviousLap(Desk& desk)
{
    const Place place = desk.selected;
    const ChosenPass chosen = selectedPass(desk);
    const std::span ahead = std::span(desk.race.book().lap(place.lap)).first(size_t(place.number - 1));
    desk.correct(text::cuidadoContinuesPasarasTotsCorredors, text::canviIniciDeVolta,
        withBibs(text::cuidadoContinuesPasarasTotsCorredors, ahead),
        [&] { moveEarlierToPreviousLap(desk.race, chosen.in(desk.race.book())); });
}

void toNextLap(Desk& desk)
{
    const Place place = desk.selected;
    const ChosenPass chosen = selectedPass(desk);
    const std::span moving = std::span(desk.race.book().lap(place.lap)).subspan(size_t(place.number - 1));
    const bool moved = desk.correct(text::cuidadoContinuesPosarasCorredor, text::canviIniciDeVolta,
        withBibs(text::cuidadoContinuesPosarasCorredor, moving), [&] {
            moveToNextLap(desk.race, chosen.in(desk.race.book()));
            desk.openNextLap();
        });
    if (moved && place.lap == desk.race.voltaActual())
        desk.window.report(text::passesWaitInNextLap.with(place.lap + 1));
    else if (moved && desk.event->record().passosIntermedis > 0)
        desk.window.say(text::placesLeftAtPoint.with(place.lap));
}

void deleteAllUnregistered(Desk& desk)
{
    const int lap = desk.selected.lap;
    const auto unregistered = [&] {
        LapPasses passes = desk.race.book().lap(lap);
        std::erase_if(passes, [](const DadesPas& pass) { return pass.kind() != Kind::unregistered; });
        return passes;
    };
    deleteThose(desk, text::cuidadoContinuesBorrarasTotsCorredorsNo, text::borraEntradaCorredor, unregistered,
        [&] { deleteUnregistered(desk.race, lap); });
}

void toOtherRace(Desk& desk)
{
    const ChosenPass chosen = selectedPass(desk);
    const DadesPas pass = *desk.race.book().at(desk.selected);
    MovedToRace moved;
    desk.correct(text::continuesCambiarasCorredorCursa, text::cambiarCorredorDeCursa,
        withBibs(text::continuesCambiarasCorredorCursa, {&pass, 1}),
        [&] { moved = changeRaceOfRider(desk.race, chosen.in(desk.race.book())); });
    if (moved.number > 0)
        desk.window.report(text::bibRidesNowInRace.with(pass.Dorsal, moved.number), moved.remarks);
}

void deleteLap(Desk& desk)
{
    deleteThose(
        desk, text::cuidadoEstaOpcioPasaraVoltaAnterior, text::eliminatVolta,
        [&] { return desk.race.book().lap(desk.race.voltaActual()); }, [&] { desk.race.deleteLapInWork(); });
}

void explainDoubleClicks(Desk& desk)
{
    const QStringList lines = {text::dobleclickSobreOrPotTreureDiploma, text::dobleclickSobreDorsalSediteDorsal,
        text::dobleclickSobreCognomNomVeiemEstadistica, text::dobleclickDemuntNoInscritVuitPot,
        text::dobleclickSobreTempsSediteTemps};
    desk.tell(lines.join("\n\n"));
}

/// Whose pass stays unregistered, though he is entered now.
void sayWhyStillUnregistered(Desk& desk, int id)
{
    const auto entered = racedata::findRider(desk.event->database(), tables::riders, id);
    if (entered && entered->dorsal > 0 && !desk.race.field().withId(id))
        desk.window.say(whyAbsent(desk.race, entered->dorsal));
}

/// Who is registered already, though this race has him only once his category is put right. 0 when the pass needs a new
/// rider: where races have bibs of their own, the one who wears it in another race is somebody else.
int registeredRiderOf(const LapRace& race, const DadesPas& pass)
{
    const auto rider = riderElsewhere(race, pass);
    if (!rider)
        return 0;
    const bool isSomebodyElse = pass.Dorsal > 0 && otherRaceWithBib(race, pass.Dorsal) > 0
        && racedata::haveRacesOwnBibs(race.race().database(), tables::riders, racedata::EntryRules::of(race.race()));
    return isSomebodyElse ? 0 : rider->id;
}

void inscriuCorredorPas(Desk& desk, Place place)
{
    const DadesPas pass = *desk.race.book().at(place);
    riders::EntryRequest request;
    request.id = registeredRiderOf(desk.race, pass);
    request.dorsal = pass.Dorsal;
    request.nTransponder = pass.kind() == Kind::unknownChip ? pass.Nom : QString();
    request.numCursa = desk.classification.filters().grupClassificacio;
    request.categories = desk.race.timed().categories;
    // While riders arrive, another bib that is typed there is that of the next one.
    const bool keepsBib = pass.Dorsal > 0 && pass.Dorsal <= racedata::highestBib && desk.race.clock().isRunning();
    if (keepsBib)
        request.sought = QString::number(pass.Dorsal);
    const auto registered = [&desk, place, pass](int id) {
        desk.window.attempt([&] {
            desk.race.catchUp();
            const Place now = placeNow(desk.race.book(), place, pass);
            const DadesPas* there = desk.race.book().at(now);
            if (const Rider* rider = desk.race.field().withId(id); rider && there && there->Dorsal == 0)
                setBib(desk.race, now, rider->dorsal);
            desk.refresh();
            sayWhyStillUnregistered(desk, id);
        });
    };
    auto* form = new riders::FormEntradaDades(
        riders::RiderTable(desk.event), desk.event->installation(), request, {&desk.window, registered}, &desk.window);
    if (keepsBib)
        form->nextRider = [&desk, form](const QString& typed) {
            if (!riders::isNoBib(typed))
                desk.await(*form, typed);
        };
    platform::Window::open(form);
}

/// None was taken, as the clock of their file may go otherwise.
bool agreesToClock(Desk& desk, const PassesTaken& taken)
{
    const auto& [line, seenHere] = taken.unconfirmed;
    QStringList here;
    for (const common::RaceTime time : seenHere)
        here.append(time.text());
    return desk.confirms(text::clockOfFileIsUnknown, text::entradaDeDorsals,
        text::clockOfFileIsUnknown.with(
            line.dorsal, line.given->text(), here.isEmpty() ? QString(text::noTimeHere) : here.join(", ")));
}

void reportTaken(Desk& desk, const PassesTaken& taken)
{
    desk.refresh();
    QString outcome = taken.skipped > 0 ? text::passesLoadedBehindOthers.with(taken.count, taken.skipped)
                                        : text::passesLoaded.with(taken.count);
    const bool isOfOtherClock = taken.count > 0 && taken.clockGap != common::RaceTime();
    if (isOfOtherClock)
        outcome = text::passesLoadedFromOtherClock.with(outcome, taken.clockGap->magnitude().text());
    if (!taken.ofOtherLaps.empty())
        outcome = text::passesLoadedIntoOtherLaps.with(outcome, platform::listed(taken.ofOtherLaps));
    if (taken.lapBegun > 0)
        outcome = text::passesLoadedAndLapBegun.with(outcome, taken.lapBegun);
    if (!taken.absent.empty())
        outcome = text::passesLoadedButAbsent.with(outcome, platform::listed(taken.absent));
    if (!taken.disputed.isEmpty())
        outcome = text::passesLoadedButDisputed.with(outcome, taken.disputed.join(", "));
    if (!taken.tooLate.isEmpty())
        outcome = text::passesLoadedButTooLate.with(outcome, taken.tooLate.join(", "));
    if (!taken.leftOut.isEmpty())
        outcome = text::passesLoadedButLines.with(outcome, taken.leftOut.join(u'\n'));
    if (!taken.disputed.isEmpty() || !taken.tooLate.isEmpty() || !taken.leftOut.isEmpty())
        desk.tell(outcome);
    else if (taken.skipped > 0 || isOfOtherClock || !taken.ofOtherLaps.empty() || taken.lapBegun > 0
        || !taken.absent.empty())
        desk.window.say(outcome);
    else
        desk.window.report(outcome);
}

}

Command lapCorrections(Desk& desk)
{
    const LapRace& race = desk.race;
    const auto entry = [&desk](const char* name, const platform::Text& caption, void (*work)(Desk&)) {
        return Command(name, caption, [&desk, work] { work(desk); });
    };
    const auto pass = [&desk] { return desk.race.book().at(desk.selected); };
    const auto hasPass = [pass] { return pass() != nullptr; };
    const auto hasPlace = [&race, pass] { return pass() || race.book().lap(race.voltaVista()).empty(); };
    const auto hasRider = [&desk] { return riderOfPass(desk.race, desk.selected).has_value(); };
    const auto hasLapBefore = [&race] { return race.voltaVista() > 1; };
    const auto hasLaps = [&race] { return !race.options().hasOneList(race.timed()); };

    return Command::menu("Va", text::modificarVolta,
        {
            entry("Va6(0)", text::insertarUnLloc, insertPlace).when(hasPlace),
            entry("Va6(2)", text::borrarEntrada, deletePass).when(hasPass),
            entry("Va6(3)", text::pujarUnLlocOrdreArribada, [](Desk& d) { movePlace(d, -1); }).when(hasPass),
            entry("Va6(4)", text::vaixarUnLlocOrdreArribada, [](Desk& d) { movePlace(d, 1); }).when(hasPass),
            Command::separator(),
            entry("va0", text::cambiarCategoria, chooseCategory).when(hasRider),
            entry("va1", text::pasarCorredorVoltaAnterior, toPreviousLap).when(hasLapBefore).when([pass] {
                return pass() && pass()->kind() != Kind::emptyPlace;
            }),
            Command::separator(),
            entry("va11", text::insertarUnPilotDeCarredors, insertPackOfRiders).when(hasPlace),
            entry("va2", text::pasarTotsCorredorsAnteriorsVoltaAnterior, earlierToPreviousLap)
                .when(hasPass)
                .when(hasLaps)
                .when(hasLapBefore),
            entry("va3", text::pasarEsteCorredorComPrimerVolta, toNextLap).when(hasPass).when(hasLaps).when([&race] {
                return race.voltaVista() < race.timed().laps;
            }),
            Command::separator(),
            entry("vaa", text::borrarTotsCorredorsEntratsNoInscrits, deleteAllUnregistered),
            entry("cambi", text::cambiarElCorredorSeleccionatDeCursa, toOtherRace).when(hasRider).shownWhen([&race] {
                return race.timed().repeatedCategories;
            }),
            entry("Command26", text::borraLaVoltaActual, deleteLap).when([&race] { return !race.showsEarlierLap(); }),
            Command::separator(),
            entry("Image1", text::helpOnDoubleClicks, explainDoubleClicks),
        });
}

void insertPlace(Desk& desk)
{
    if (const auto opened = va6Insertar(desk.race, desk.selected)) {
        desk.soon(Desk::Due::classification);
        Q_EMIT desk.placeOpened(*opened);
    }
}

void deletePass(Desk& desk)
{
    const Place place = desk.selected;
    const ChosenPass chosen = selectedPass(desk);
    if (!desk.race.book().at(place))
        return;
    const PassRow row = omplirPassosVolta(desk.race, place.lap).at(size_t(place.number - 1));
    const DadesPas& pass = row.pass;
    if (pass.kind() == Kind::emptyPlace) {
        esborraEntrada(desk.race, place);
        return desk.refresh();
    }
    const QString loss
        = row.furtherLap > 0 ? "\n\n" + text::furtherLapWillBeLost.with(pass.Dorsal, row.furtherLap) : QString();
    desk.correct(
        text::cuidadoContinuesBorrarasSeleccionat, text::borraEntradaCorredor,
        QString("%1\n\n%2  %3  %4")
                .arg(text::cuidadoContinuesBorrarasSeleccionat, QString::number(pass.Dorsal), pass.Nom, pass.Temps)
            + loss,
        [&] { esborraEntrada(desk.race, chosen.in(desk.race.book())); }, confirmsLoss);
}

void openRiderOfPass(Desk& desk)
{
    const DadesPas* pass = desk.race.book().at(desk.selected);
    if (!pass)
        return;
    if (pass->Dorsal == 0 || pass->kind() == Kind::unregistered)
        inscriuCorredorPas(desk, desk.selected);
    else
        showRiderStatistics(desk, pass->Dorsal);
}

void openDiploma(Desk& desk)
{
    const DadesPas* pass = desk.race.book().at(desk.selected);
    if (!pass)
        return;
    // Of a relay team the member who rides the lap in work has its place.
    const mtb::Field& field = desk.race.field();
    const Rider* rider = field.buscaCorredor(pass->Dorsal, desk.race.voltaActual());
    if (!rider)
        return desk.window.say(whyAbsent(desk.race, pass->Dorsal));
    const Rider shown = desk.classification.asOnPaper(*rider);
    platform::Window::open(new results::Diploma(
        *desk.event, results::diplomaOf(desk.race.timed().kind, field.riders(), shown), &desk.window));
}

void enterAllRiders(Desk& desk)
{
    if (!desk.confirms(text::compteContinuaClassificaraVoltaTots, text::entradaTotsElsCorredors))
        return;
    desk.race.viewLap(desk.race.voltaActual());
    enterAll(desk.race, bibsNotPassed(desk));
    desk.refresh();
}

void loadPassesFromFile(Desk& desk)
{
    if (!desk.confirms(text::estaOpcionPotCarregarDorsalsTemps, text::entradaDeDorsals))
        return;
    const auto path = platform::askForFile(&desk.window,
        {text::entradaDeDorsals, desk.event->installation().folders().copies,
            QString(text::fitxerDeTextTxt).section(u'(', 0, 0) + "(*.txt *.TXT)"});
    if (!path)
        return;
    const int lap = desk.race.voltaVista();
    const bool isEarlier = desk.race.showsEarlierLap();
    const auto load = [&](TheirClock clock) {
        const auto asks = [&](int place) { return desk.asksForNewLap(place); };
        return loadBibsAndTimes(desk.race, desk.registration, *path, asks, clock);
    };
    const auto start = desk.race.clock().started();
    PassesTaken taken = load(start && start == desk.sharedStart ? TheirClock::wasEqual : TheirClock::isCompared);
    if (taken.clockGap != common::RaceTime())
        desk.sharedStart.reset();
    if (!taken.clockGap && agreesToClock(desk, taken)) {
        desk.race.viewLap(lap); // another may have begun under the question
        taken = load(TheirClock::isEqual);
        desk.sharedStart = start;
    }
    reportTaken(desk, taken);
    // A file that grows is loaded again, and must find the same lap.
    if (isEarlier) {
        desk.race.viewLap(lap);
        Q_EMIT desk.bibsWanted();
    }
}

void loadListOfBibs(Desk& desk)
{
    if (!desk.confirms(text::listedBibsPassNow, text::entradaDeDorsals))
        return;
    reportTaken(desk, loadBibs(desk.race, desk.registration, [&](int place) { return desk.asksForNewLap(place); }));
}

}
