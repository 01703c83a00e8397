#include "shell/ui/commands/archive_commands.h"

#include "capture/texts.h"
#include "common/office/replaced.h"
#include "common/race/race_archive.h"
#include "mtb/texts.h"
#include "platform/failure.h"
#include "platform/files/drives.h"
#include "platform/files/paths.h"
#include "platform/ui/operator/background.h"
#include "platform/ui/operator/documents.h"
#include "screens/texts.h"
#include "shell/homecoming.h"
#include "shell/race_folders.h"
#include "shell/series.h"
#include "shell/texts.h"

#include <QSet>

namespace shell {

using platform::Command;
using platform::joined;

namespace {

const QString floppy = "A:";
const QString flashDrive = "F:";

/// The drives that are on offer. One that was there stays so until the next check: whoever has taken the disk out is
/// asked for it.
class Drives {
public:
    bool offer(const QString& drive)
    {
        if (!known_.contains(drive) && isThere(drive))
            known_.append(drive);
        return known_.contains(drive);
    }
    const QStringList& check()
    {
        known_ = platform::drivesOfComputer();
        known_.removeIf([this](const QString& drive) { return !isThere(drive); });
        return known_;
    }

    /// Some drives are mere folders. But where there has been a disk, a folder is only what it has left behind.
    bool isThere(const QString& drive)
    {
        const QString folder = drive + u'\\';
        if (!platform::isDisk(folder))
            return platform::isFolder(folder) && !disks_.contains(drive);
        disks_.insert(drive);
        return true;
    }

private:
    QStringList known_;
    QSet<QString> disks_; ///< that were found there since the program was started
};

Drives& drives()
{
    static Drives all;
    return all;
}

bool waitsForDisk(MainDesk& desk, const QString& drive)
{
    while (!drives().isThere(drive))
        if (!platform::confirms(&desk.frame(), text::disquettePotSerNoEstiguiPosat, text::errorDeDisquetera))
            return false;
    return true;
}

/// What is sent: the folder of a race or series, and the name of its archive without the ending.
struct Parcel {
    QString folder;
    QString name;
};

Parcel raceParcel(const MainDesk& desk)
{
    const QString& folder = desk.race()->folder();
    return {folder, platform::nameOf(folder)};
}

Parcel seriesParcel(const MainDesk& desk)
{
    const QString& folder = desk.place().folder;
    return {folder, platform::nameOf(folder)};
}

/// Among the copies a stage race has no number.
Parcel seriesCopy(const MainDesk& desk)
{
    Parcel parcel = seriesParcel(desk);
    if (desk.place().list == List::voltes)
        parcel.name = nameOfSeries(parcel.name);
    return parcel;
}

QString timeOf(const common::RaceArchive& archive)
{
    return archive.changed().toString("dd/MM/yyyy HH:mm");
}

/// False when it may hold what was done on another computer, and the official keeps it.
bool mayReplaceArchive(MainDesk& desk, const QString& archive, const QString& folder)
{
    if (!platform::exists(archive))
        return true;
    QString loss;
    try {
        const common::RaceArchive there(archive);
        if (const QStringList goes = there.holdsOtherWorkThan(folder); !goes.isEmpty())
            loss = text::archiveHoldsOtherWork.with(timeOf(there), goes.join("; "));
    } catch (const platform::Failure&) {
        return true; // nothing can be brought back from it
    }
    return loss.isEmpty()
        || platform::confirmsLoss(&desk.frame(), text::archiveHoldsOtherWork, platform::nameOf(archive),
            loss + "\n\n" + text::archiveWillBeReplaced.with(archive));
}

using Sent = std::function<void(const QString& archive)>;

void pack(MainDesk& desk, const Parcel& parcel, const QString& target, const QString& notice, const Sent& sent = {})
{
    const QString archive = joined(target, parcel.name + ".zip");
    if (!mayReplaceArchive(desk, archive, parcel.folder))
        return;
    const auto work = [=](platform::Progress& progress) {
        return common::packRaces(parcel.folder, archive, platform::watchedBy(progress));
    };
    platform::inBackground(&desk.frame(), notice.trimmed(), work, [=, &desk](bool isThere) {
        if (!isThere)
            return;
        desk.frame().report(text::archiveMade.with(archive));
        if (sent)
            sent(archive);
    });
}

void packToDrive(MainDesk& desk, const Parcel& parcel, const QString& drive, const QString& notice)
{
    if (waitsForDisk(desk, drive))
        pack(desk, parcel, drive, notice);
}

void packToChosenDisk(MainDesk& desk, const Parcel& parcel)
{
    if (const auto folder = platform::askForFile(&desk.frame(), {.text = text::seleccioDeDisc, .isFolder = true}))
        pack(desk, parcel, *folder, text::comprimintAArrelDelDisc + "  " + *folder);
}

const QString& copies(const MainDesk& desk)
{
    return desk.installation().folders().copies;
}

void mail(MainDesk& desk, Parcel parcel, const QString& title, const QString& note)
{
    parcel.name = common::nameForMail(parcel.name);
    pack(desk, parcel, copies(desk), text::comprimintIObrintElCorreu, [=](const QString& archive) {
        platform::writeMail({.subject = title, .text = title + note, .attachment = archive});
    });
}

void mailRace(MainDesk& desk)
{
    const QString title = text::cursa + " : " + desk.race()->record().titolCursa;
    mail(desk, raceParcel(desk), title,
        text::descarregarA + u'(' + copies(desk) + ")  " + text::discExtraibleEDisquetteCarregarDes);
}

void mailSeries(MainDesk& desk)
{
    const QString title = text::challenge.trimmed() + " : " + seriesParcel(desk).name;
    mail(desk, seriesCopy(desk), title,
        text::descarregarA + " (" + copies(desk) + text::discExtraibleEDisquetteCarregarDes124);
}

void checkDrives(MainDesk& desk)
{
    desk.frame().report(text::drivesFound.with(drives().check().join(", ")));
}

QString passwordFor(MainDesk& desk)
{
    return platform::askForText(&desk.frame(), {text::archivePassword}).value_or(QString());
}

/// Asked before an archive takes the place of the race or series that is there.
bool mayReplace(MainDesk& desk, const Homecoming& home, const common::RaceArchive& archive)
{
    const platform::Text& loss
        = isOpenElsewhere(home.folder, desk.race()) ? text::replacesWhatIsOpenElsewhere : text::raceIsThereAlready;
    QStringList told = {loss.with(platform::nameOf(home.folder)), text::formerRaceWillBeKept.with(copies(desk))};
    if (home.keepsScoring)
        told.insert(1, text::scoringInSeriesStays);
    const QStringList goes = archive.lacksWorkOn(home.folder);
    if (!goes.isEmpty())
        told.prepend(text::archiveLacksWork.with(timeOf(archive), goes.join("; ")));
    return platform::confirmsLoss(
        &desk.frame(), goes.isEmpty() ? loss : text::archiveLacksWork, text::descompresorDeTascor, told.join("\n\n"));
}

}

std::vector<Command> raceArchiveCommands(MainDesk& desk)
{
    const auto hasRace = [&desk] { return desk.hasRace(); };
    const auto has
        = [&desk](const QString& drive) { return [&desk, drive] { return desk.hasRace() && drives().offer(drive); }; };
    return {
        Command("modif(3)", text::enviarCursaComprimidaZipDisquette,
            [&desk] { packToDrive(desk, raceParcel(desk), floppy, text::comprimintAlDisquette); })
            .when(has(floppy)),
        Command("modif(4)", text::enviarCursaComprimidaZipCorreuElectronic, [&desk] { mailRace(desk); }).when(hasRace),
        Command("modif(5)", text::enviarUnaCursaComprimidaZip + copies(desk),
            [&desk] { pack(desk, raceParcel(desk), copies(desk), text::archiveToFolder.with(copies(desk))); })
            .when(hasRace),
        Command(
            "modif(6)", text::comprimirCursaEnviarlaDiscTriat, [&desk] { packToChosenDisk(desk, raceParcel(desk)); })
            .when(hasRace),
        Command("modif(7)", text::enviarCursaComprimidaZipF,
            [&desk] { packToDrive(desk, raceParcel(desk), flashDrive, text::comprimintAArrelDelDisc); })
            .when(has(flashDrive)),
        Command::separator(),
        Command("modif(9)", text::activarODesactivarDiscs, [&desk] { checkDrives(desk); }).when([&desk] {
            return desk.race() || desk.place().isInSeries();
        }),
    };
}

std::vector<Command> seriesArchiveCommands(MainDesk& desk)
{
    const auto isInSeries = [&desk] { return desk.place().isInSeries(); };
    const auto has = [&desk](const QString& drive) {
        return [&desk, drive] { return desk.place().isInSeries() && drives().offer(drive); };
    };
    return {
        Command("Command6(12)", text::comprimirChallengeEnviarlaDisquette,
            [&desk] { packToDrive(desk, seriesParcel(desk), floppy, text::comprimintAlDisquette127); })
            .when(has(floppy)),
        Command("Command6(11)", text::comprimirChallengeEnviarlaCorreu, [&desk] { mailSeries(desk); }).when(isInSeries),
        Command("Command6(10)",
            QString(text::comprimirChallengeEnviarlaDirectoriC).replace("C:\\BRUNVEL\\COPIA", copies(desk)),
            [&desk] { pack(desk, seriesCopy(desk), copies(desk), text::archiveToFolder.with(copies(desk))); })
            .when(isInSeries),
        Command("Command6(9)", text::comprimirChallengeEnviarlaDisc,
            [&desk] { packToChosenDisk(desk, seriesParcel(desk)); })
            .when(isInSeries),
        Command("Command6(8)", text::comprimirChallengeEnviarlaDiscExtraibleF,
            [&desk] { packToDrive(desk, seriesParcel(desk), flashDrive, text::comprimintAArrelDelDisc); })
            .when(has(flashDrive)),
    };
}

void restoreRaces(MainDesk& desk)
{
    const platform::Text& question = text::triaLaCursaADescomprimir;
    const auto path = platform::askForFile(&desk.frame(),
        {.text = question, .folder = copies(desk), .filter = text::archiveFiles, .shown = question + copies(desk)});
    if (!path)
        return;
    const auto archive = std::make_shared<common::RaceArchive>(*path, [&desk] { return passwordFor(desk); });
    const Homecoming home = homeOf(desk.installation(), *archive, desk.place());
    const QString name = platform::nameOf(home.folder);
    const bool replaces = platform::exists(home.folder);
    if (replaces && !mayReplace(desk, home, *archive))
        return;
    const QString former = common::archiveOfReplaced(desk.installation().folders(), name);
    // It may be the race in work that is replaced.
    desk.showPlace(home.place);
    const auto work = [=, &installation = desk.installation()](platform::Progress& progress) {
        return bringHome(installation, *archive, home, former, platform::watchedBy(progress));
    };
    platform::inBackground(&desk.frame(), text::descompresorDeTascor, work, [=, &desk](bool isThere) {
        if (!isThere)
            return;
        desk.refreshList();
        QStringList told = {text::raceRestored.with(name, platform::nameOf(home.place.folder))};
        if (replaces)
            told << text::formerIsKept.with(former);
        if (!home.namesake.isEmpty())
            told << text::namesakeIsThere.with(home.namesake);
        desk.frame().report(told.join(". "));
        if (!archive->isSeries())
            settleIn(desk.installation(), home);
    });
}

}
