#include "shell/ui/commands/masters_commands.h"

#include "mtb/texts.h"
#include "platform/files/paths.h"
#include "platform/ui/operator/background.h"
#include "racedata/masters/masters_copy.h"
#include "shell/texts.h"

namespace shell {

namespace {

void storeCopy(MainDesk& desk)
{
    const common::Folders& folders = desk.installation().folders();
    const auto archive = platform::askForFile(&desk.frame(),
        {.text = text::comprimirGuardarBaseDadesMaster,
            .folder = folders.copies,
            .filter = text::archiveFiles,
            .name = racedata::nameOfMastersCopy(QDate::currentDate()),
            .toWrite = true});
    if (!archive)
        return;
    const auto work = [folders, path = *archive](platform::Progress& progress) {
        return racedata::guardaCopiaMasters(folders, path, platform::watchedBy(progress));
    };
    platform::inBackground(
        &desk.frame(), text::compactantReparantComprimintBaseDades, work, [&desk, path = *archive](bool isThere) {
            if (isThere)
                desk.frame().report(text::archiveMade.with(path));
        });
}

void loadCopy(MainDesk& desk)
{
    const common::Folders& folders = desk.installation().folders();
    const auto path = platform::askForFile(&desk.frame(),
        {.text = text::descomprimirCarregarBaseDadesMaster, .folder = folders.copies, .filter = text::archiveFiles});
    if (!path)
        return;
    if (!racedata::isNamedAsMastersCopy(*path)
        && !platform::confirmsLoss(&desk.frame(), text::compteAsegurisFitxerSeleccionatSiguiBase, text::fitxerDudos))
        return;
    const auto archive = std::make_shared<platform::Archive>(*path);
    const QString packed = racedata::dateOfMastersCopy(*archive).toString("dd/MM/yyyy HH:mm");
    const platform::Text& loss = text::mastersHoldRiders;
    if (racedata::holdRiders(folders)
        && !platform::confirmsLoss(
            &desk.frame(), loss, text::descomprimirCarregarBaseDadesMaster, loss.with(packed, folders.copies)))
        return;
    if (archive->isEncrypted())
        archive->setPassword(platform::askForText(&desk.frame(), {text::archivePassword}).value_or(QString()));
    const auto work
        = [folders, archive](platform::Progress&) { return racedata::carregaCopiaMasters(folders, *archive); };
    platform::inBackground(
        &desk.frame(), text::recuperanCarregantBaseDades, work, [&desk, path](const QString& former) {
            const QString loaded = text::mastersLoaded.with(platform::nameOf(*path));
            desk.frame().report(former.isEmpty() ? loaded : loaded + ". " + text::formerIsKept.with(former));
        });
}

}

std::vector<platform::Command> mastersCopyCommands(MainDesk& desk)
{
    const auto nothingIsOpen = [&desk] { return !desk.hasWorkBegun(); };
    return {
        platform::Command("subArch8", text::crearUnaCopiaComprimidaDelsMasters, [&desk] { storeCopy(desk); })
            .when(nothingIsOpen)
            .withTip(text::mastersAreInUse),
        platform::Command("subArch9", text::recuperarUnaCopiaComprimidaDelsMasters, [&desk] { loadCopy(desk); })
            .when(nothingIsOpen)
            .withTip(text::mastersAreInUse),
    };
}

}
