#include "common/office/installation.h"

#include "common/office/first_start.h"
#include "common/office/work_drive.h"
#include "common/race/registre_cursa.h"
#include "common/texts.h"
#include "platform/failure.h"
#include "platform/files/drives.h"
#include "platform/files/files.h"
#include "platform/files/leftovers.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"

#include <QRegularExpression>

namespace common {

namespace {

constexpr auto identityFile = "tipoDNI.dat";
constexpr std::array sportWords = {"", "TRI", "DUA", "MUN"};

/// Position of the word in the list, from 1; 0 when it is not there.
int positionOf(const QString& word, const QStringList& list)
{
    return int(list.indexOf(word)) + 1;
}

QStringList requiredList(const QString& path, qsizetype length)
{
    const auto items = platform::readItems(path);
    if (!items || items->size() < length)
        throw platform::Failure(text::listIncomplete.with(path));
    return items->first(length);
}

/// As the drive's own table names them. That of the usual one may lead to another drive.
Folders foldersOn(const QString& drive, platform::Language language)
{
    const QString table = platform::onDrive(drive,
        language == platform::Language::spanish ? "C:\\Brunvel\\datos_Directorios_Castella.txt"
                                                : "C:\\Brunvel\\datos_Directorios_Catala.txt");
    const auto items = platform::readItems(table);
    constexpr qsizetype lines = 28;
    if (!items || items->size() < lines)
        throw platform::Failure(text::folderTableMissing.with(table));

    // An empty name would mean the folder around it, and some of these folders get emptied. Line 3 is not used.
    static const QRegularExpression name(R"([^\s.\\/])");
    for (qsizetype line = 0; line < lines; ++line)
        if (line != 2 && !items->at(line).contains(name))
            throw platform::Failure(text::folderLineEmpty.with(int(line) + 1, table));

    Folders folders;
    folders.unitat = drive == usualDrive ? items->at(0) : drive;
    folders.programa = platform::joined(folders.unitat, items->at(1));
    QString* const inOrder[] = {&folders.cursa, &folders.challenge, &folders.cursa2, &folders.challengePista,
        &folders.pista, &folders.volta, &folders.ajuda, &folders.dades, &folders.punts, &folders.seleccions,
        &folders.btt, &folders.seleccionsChallenge, &folders.desempats, &folders.imatges, &folders.castella,
        &folders.catala, &folders.angles, &folders.frances, &folders.copies, &folders.masters, &folders.premis,
        &folders.plantilles, &folders.impresio, &folders.reglaments, &folders.transferencia};
    qsizetype line = 3;
    for (QString* const folder : inOrder)
        *folder = platform::joined(folders.programa, items->at(line++));
    folders.euskera = platform::joined(folders.dades, "euskera");
    folders.galego = platform::joined(folders.dades, "galego");
    return folders;
}

}

Folders Folders::read(platform::Language language)
{
    Folders folders = foldersOn(workDrive(), language);
    folders.lectures = workDrive() == usualDrive ? folders.programa : foldersOn(usualDrive, language).programa;
    return folders;
}

Installation Installation::open(const Edition& edition)
{
    installMissing(edition.language);

    Installation installation;
    installation.edition_ = edition;
    installation.folders_ = Folders::read(edition.language);
    const QString& program = installation.folders_.programa;
    for (const QString& name : QStringList("") + platform::folderNames(program))
        platform::removeLeftovers(platform::joined(program, name));
    const QString& data = installation.folders_.dades;
    installation.raceTypes_ = requiredList(platform::joined(data, "tipos Carrera.dat"), 12);
    installation.raceCategories_ = requiredList(platform::joined(data, "Categoria Carrera.dat"), 24);

    // It was chosen at the start, for whatever drive.
    const QString sport = platform::joined(foldersOn(usualDrive, edition.language).dades, "tipo.txt");
    const QString word = platform::Items(platform::readItems(sport).value_or(QStringList())).text(0);
    for (size_t i = 0; i < sportWords.size(); ++i)
        if (word == sportWords[i])
            installation.sport_ = Sport(i);
    installation.tipusDNI_ = storedTipusDNI(installation.folders_);
    return installation;
}

RaceType Installation::raceType(const QString& word) const
{
    return word.isEmpty() ? RaceType::linea : RaceType(positionOf(word, raceTypes_));
}

RaceCategory Installation::raceCategory(const QString& word) const
{
    return RaceCategory(positionOf(word, raceCategories_));
}

RaceKind Installation::kindOf(const RegistreCursa& record) const
{
    return {raceType(record.modalitat), raceCategory(record.categoriaCursa), record.tipusEscenari == "Circuito"};
}

QString Installation::helpFile(const QString& name) const
{
    const QString catalan = platform::joined(platform::joined(folders_.ajuda, "catala"), name);
    const bool isCatalan = edition_.language == platform::Language::catalan && platform::exists(catalan);
    return isCatalan ? catalan : platform::joined(folders_.ajuda, name);
}

int Installation::storedTipusDNI(const Folders& folders)
{
    return platform::Items(
        platform::readItems(platform::joined(folders.programa, identityFile)).value_or(QStringList()))
        .number(0);
}

void Installation::storeTipusDNI(const Folders& folders, int kind)
{
    platform::writeLines(platform::joined(folders.programa, identityFile), {platform::numberLine(kind)});
}

void Installation::storeSport(const Folders& folders, Sport sport)
{
    platform::writeLines(platform::joined(folders.dades, "tipo.txt"), {sportWords[size_t(sport)]});
}

}
