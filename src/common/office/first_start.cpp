#include "common/office/first_start.h"

#include "common/office/work_drive.h"
#include "common/stored_names.h"
#include "platform/files/disk.h"
#include "platform/files/files.h"
#include "platform/files/own_files.h"
#include "platform/files/paths.h"
#include "platform/tables/database.h"
#include "platform/text/codepage.h"

#include <QCryptographicHash>
#include <QDateTime>
#include <QDirIterator>
#include <QFile>
#include <QMap>

#include <algorithm>

void useInstalledData();

namespace common {

namespace {

// All places are named as on the usual drive, and so they stand in the record: a shared drive has another letter on
// each computer.
const QString program = "C:\\Brunvel";

QString recordOfInstallation()
{
    return onWorkDrive(program + "\\instalat.txt");
}

/// The databases that lie on every computer. Those for new races are renewed with the program.
struct InstalledDatabase {
    QString path;
    QString schema;
    bool renewed = false;
};

const std::vector<InstalledDatabase>& databases()
{
    static const std::vector<InstalledDatabase> all = {
        {program + "\\Seguro Tablas\\cursa.mdb", "cursa", true},
        {program + "\\Seguro Tablas\\challenges.mdb", "challenges", true},
        {program + "\\pantalla\\cursa.mdb", "cursa"},
        {program + "\\Masters\\masters.mdb", "masters"},
        {program + "\\premios\\premios.mdb", "premios"},
        {program + "\\xipsAMB\\lecturasTRANS.mdb", "lecturasTRANS"},
        {program + "\\xipsAMB\\lecturasAMB.mdb", "lecturasAMB"},
        {program + "\\Masters\\Inscripció Equips Copa Tarvenca.mdb", "Inscripció Equips Copa Tarvenca"},
    };
    return all;
}

QByteArray contentOf(const QString& resource)
{
    QFile file(resource);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

/// Texts lie in the program as UTF-8 with plain line ends, and on the disk as all stored files.
bool isText(const QString& name)
{
    static const QStringList endings = {"txt", "dat", "csv", "pts", "prm"};
    return endings.contains(name.section(u'.', -1).toLower());
}

QByteArray stored(const QByteArray& text)
{
    return platform::toWindows1252(QString::fromUtf8(text)).replace("\n", "\r\n");
}

/// The printed titles: one table with all languages in the program, a file for each language on the disk.
QMap<QString, QByteArray> titleFiles()
{
    QMap<QString, QByteArray> files;
    const QStringList lines = QString::fromUtf8(contentOf(":/titles.tsv")).split(u'\n', Qt::SkipEmptyParts);
    const QStringList header = lines.value(0).split(u'\t');
    for (const QString& line : lines.mid(1)) {
        const QStringList cells = line.split(u'\t');
        constexpr qsizetype number = 0, style = 1, firstLanguage = 2, lastLanguage = 7;
        for (qsizetype language = firstLanguage; language <= lastLanguage; ++language)
            files[program + "\\datos\\" + header.value(language) + "\\impresion General cursa.txt"]
                += cells.value(number).toUtf8() + ",\"" + cells.value(style).toUtf8() + cells.value(language).toUtf8()
                + "\"\n";
    }
    for (QByteArray& content : files)
        content = stored(content);
    return files;
}

/// Everything that is installed as a file, by its place.
QMap<QString, QByteArray> installedFiles(platform::Language language)
{
    QMap<QString, QByteArray> files = titleFiles();
    const QString root = ":/installed/";
    QDirIterator each(root, QDir::Files, QDirIterator::Subdirectories);
    while (each.hasNext()) {
        const QString resource = each.next();
        const QString place = resource.mid(root.size());
        if (place != "folders.txt")
            files["C:\\" + QString(place).replace(u'/', u'\\')]
                = isText(place) ? stored(contentOf(resource)) : contentOf(resource);
    }
    // The settings lie there in Spanish.
    constexpr std::pair<const char*, const char*> inCatalan[] = {{"Federación", "Federació"},
        {"Comité Nacional de Árbitros", "Comitè Nacional d'Àrbitres"}, {"Colegio de Árbitros", "Col.legi d'Àrbitres"}};
    if (language == platform::Language::catalan)
        for (const auto& [spanish, catalan] : inCatalan)
            files[program + "\\datos\\datos_Generales.dat"].replace(stored(spanish), stored(catalan));
    return files;
}

/// Changes with every file that a later version of the program brings.
QString versionOfData()
{
    qint64 newest = QFileInfo(":/titles.tsv").lastModified().toMSecsSinceEpoch();
    int count = 1;
    for (const char* const part : {":/installed", ":/schemas"}) {
        QDirIterator each(part, QDir::Files, QDirIterator::Subdirectories);
        while (each.hasNext()) {
            each.next();
            newest = std::max(newest, each.fileInfo().lastModified().toMSecsSinceEpoch());
            ++count;
        }
    }
    return QString("%1 %2").arg(count).arg(newest);
}

/// The program's own files, which a later version may bring anew; lists and settings are the operator's.
bool isRenewed(const QString& path)
{
    return path.contains("\\ayuda\\") || path.contains("\\imagenes\\") || path.contains("\\impresion General cursa");
}

QString digest(const QByteArray& content)
{
    return QCryptographicHash::hash(content, QCryptographicHash::Sha1).toHex();
}

/// What was installed, by its place: the digest of what it was then.
using Record = QMap<QString, QString>;

/// What a power cut leaves of a file: its beginning, or nothing.
bool isPartOf(const QByteArray& there, const QByteArray& whole)
{
    return there.size() < whole.size() && whole.startsWith(there);
}

void installFiles(Record& installed, platform::Language language)
{
    const bool wasNeverDone = installed.isEmpty(); // afterwards a short list is the operator's
    const auto files = installedFiles(language);
    for (auto file = files.begin(); file != files.end(); ++file) {
        const QString path = onWorkDrive(file.key());
        const QString now = digest(*file);
        const auto there = platform::readBytes(path);
        const bool mayBeCut = wasNeverDone || isRenewed(path);
        if (there && !(mayBeCut && isPartOf(*there, *file))) {
            const bool untouched = digest(*there) == installed.value(file.key());
            if (!isRenewed(path) || !untouched || installed.value(file.key()) == now)
                continue;
        }
        platform::makeFolder(platform::folderOf(path));
        platform::writeRenewable(path, *file);
        installed[file.key()] = now;
    }
}

void installDatabases(Record& installed)
{
    for (const auto& [place, schema, renewed] : databases()) {
        const QString path = onWorkDrive(place);
        const QString now = digest(contentOf(":/schemas/" + schema + ".sql"));
        if (platform::exists(path)) {
            if (!renewed || installed.value(place) == now)
                continue;
            platform::removeFile(path);
        }
        platform::makeFolder(platform::folderOf(path));
        platform::Database::create(path, schema);
        installed[place] = now;
    }
}

bool allThere(const Record& installed)
{
    return !installed.isEmpty() && std::all_of(installed.keyBegin(), installed.keyEnd(), [](const QString& place) {
        return platform::exists(onWorkDrive(place));
    });
}

}

QByteArray installedTitles(const QString& language)
{
    useInstalledData();
    static const QMap<QString, QByteArray> all = titleFiles();
    const auto fileOf = [](const QString& name) { return program + "\\datos\\" + name + u'\\' + files::printTitles; };
    return all.value(fileOf(language.toLower()), all.value(fileOf("castella")));
}

bool isInstalled()
{
    return platform::exists(recordOfInstallation());
}

void installMissing(platform::Language language)
{
    useInstalledData();
    const QString version = versionOfData();
    const QStringList lines = platform::linesIn(recordOfInstallation());
    Record installed;
    for (const QString& line : lines.mid(1))
        installed[line.section(u' ', 1)] = line.section(u' ', 0, 0);
    if (lines.value(0) == version && allThere(installed))
        return;

    for (const QString& folder :
        QString::fromUtf8(contentOf(":/installed/folders.txt")).split(u'\n', Qt::SkipEmptyParts))
        platform::makeFolder(onWorkDrive("C:\\" + QString(folder).replace(u'/', u'\\')));
    if (const QString reports = onWorkDrive(program + "\\impresion"); !platform::hasOwnFiles(reports))
        platform::beginOwnFiles(reports);
    installFiles(installed, language);
    installDatabases(installed);
    platform::settleDisk(onWorkDrive(program));

    QStringList now = {version};
    for (auto file = installed.begin(); file != installed.end(); ++file)
        now.append(*file + u' ' + file.key());
    platform::writeLines(recordOfInstallation(), now);
    platform::writeLines(onWorkDrive(program + "\\Instalacio.txt"), {"S"});
}

}
