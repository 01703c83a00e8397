#include "mtb/ui/link/remote_menu.h"

#include "mtb/passes/pass_copies.h"
#include "mtb/texts.h"
#include "mtb/ui/link/checkpoint_dialog.h"
#include "mtb/ui/link/link_commands.h"
#include "timetrial/texts.h"

namespace mtb {

using platform::Command;
using platform::indexed;
using Commands = std::vector<Command>;

namespace {

Command pointMenu(LinkDesk& link)
{
    const auto hasLink = [&link] { return link.point().isShown() && !link.point().folder().isEmpty(); };
    const auto import = [&link] { replaceLap(link, link.point().computer()); };
    return Command::menu("Frame23", text::pointsOnTheCourse,
        {
            Command("Command42(0)", text::linkPoint, [&link] { linkPoint(link); }).when([&link] {
                return link.point().isShown();
            }),
            Command("Command43", text::importPoint, import).when(hasLink),
            Command("Command44(0)", text::transferPoint,
                [&link] { link.point().isTransferring() ? link.point().stopTransfer() : link.point().startTransfer(); })
                .when(hasLink)
                .ticked([&link] { return link.point().isTransferring(); }),
        })
        .shownWhen([&link] { return link.desk.event->record().passosIntermedis > 0; });
}

Command checkpointMenu(LinkDesk& link)
{
    const platform::Text* const captions[CheckpointList::mostCheckpoints] = {&text::pasIntermig1, &text::pasIntermig2,
        &text::pasIntermig3, &text::pasIntermig4, &text::pasIntermitg5, &text::pasIntermitg6};
    Commands entries;
    for (int number = 1; number <= CheckpointList::mostCheckpoints; ++number)
        entries.emplace_back(indexed("op11", number - 1), *captions[number - 1],
            [&link, number] { platform::Window::open(new CheckpointDialog(link.desk, number)); });
    return Command::menu("inter", text::entraControlDePasIntermitg, entries);
}

}

Command remoteMenu(LinkDesk& link)
{
    Desk& desk = link.desk;
    const auto isLinked = [&link] { return link.isLinked(); };
    const auto entry = [&link](const char* name, const platform::Text& caption, void (*work)(LinkDesk&)) {
        return Command(name, caption, [&link, work] { work(link); });
    };
    const auto linked = [&](const char* name, const platform::Text& caption, void (*work)(LinkDesk&)) {
        return entry(name, caption, work).when(isLinked);
    };
    const auto hasPass = [&desk] { return desk.race.book().at(desk.selected) != nullptr; };
    const auto isComparedPass = [&link] { return link.selectedThere.number > 0; };
    const auto copyBibs = [&desk] { desk.window.report(text::passedBibsCopied.with(copyPassedBibs(desk.race))); };

    return Command::menu("remot", text::ordinadorRemot,
        {
            entry("Command15(0)", text::linkSecondComputer, linkSecondComputer)
                .withTip(text::conectarRedAltreOrdinadorControlarDades),
            Command::separator(),
            linked("Command14(0)", text::showPassesThere, [](LinkDesk& l) { l.showPasses(); })
                .withTip(text::actualitzarDadesVoltaActualAltre),
            linked("Command16", text::comparaDorsalsEntreDosOrdinadors, [](LinkDesk& l) { l.compare(); }),
            linked("Command14(5)", text::comparaClasOrdinadorActualAmbRemot,
                [](LinkDesk& l) { l.compareClassifications(); }),
            Command::menu("llistaRemota", text::correctListThere,
                {
                    linked("Va6(1)", text::insertarCorredorAOrdinadorRemot, insereixCorredorRemot).when(hasPass),
                    linked("esborraRemot", text::borraEntradaCorredorAlOrdinadorRemot, esborraEntradaRemota)
                        .when(isComparedPass),
                }),
            Command::separator(),
            linked("Command14(1)", text::importEntriesThere, importEntries)
                .withTip(text::importarActualitzacionsInscripcio),
            linked("Command14(2)", text::replaceLapByThatThere, [](LinkDesk& l) { replaceLap(l, l.secondComputer()); })
                .withTip(text::importarTotesDadesVoltaActualAltre),
            linked("Command14(3)", text::appendPassesThere, appendMissing)
                .withTip(text::actualitzaVoltaOrdinadorRemotPartirUltim),
            linked("Command14(4)", text::exportLapAndEntries, exportRace)
                .withTip(text::exportarDadesVoltesInscripcioAltre),
            linked("op1", text::copiaCursaSanceraOrdinadorConectat, takeWholeRace),
            Command("Check12", text::activarTraspasAutomaticAlOrdinadorRemot, [&link] { link.toggleSending(); })
                .withTip(text::pasaDadesVoltaActualCursaConectada)
                .when(isLinked)
                .ticked([&link] { return link.sendsLaps() && link.isLinked(); }),
            Command::separator(),
            pointMenu(link),
            checkpointMenu(link),
            Command::separator(),
            entry("Command5(5)", text::enviarRecuperarFitxerIntermig, exchangeLap)
                .withTip(text::enviarPorCorreuElectronicDesarDades),
            Command("Command46", text::copyPassedBibs, copyBibs),
            entry("Command18(0)", text::conectarProgramaMsdosPassarDadesVolta, linkMsdos),
            entry("Command18(1)", text::writeLapForOldProgram, writeLapForMsdos)
                .withTip(QString("%1 %2").arg(text::programaConectatAlMsdos1340, text::actualitzaDades))
                .when([&link] { return !link.links().carpetaMSDOS.isEmpty(); }),
        });
}

}
