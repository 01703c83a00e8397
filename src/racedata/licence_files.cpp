#include "racedata/licence_files.h"

#include "platform/codepage.h"
#include "platform/failure.h"
#include "platform/files.h"
#include "platform/paths.h"
#include "racedata/backups.h"
#include "racedata/licence_lines.h"
#include "racedata/texts.h"

#include <QDateTime>

namespace racedata {

using platform::Transaction;

namespace {

const QString dayFormat = "dd/MM/yyyy";

/// The columns that licence files fill; the others keep their defaults.
const Columns<Rider>& licenceColumns()
{
    static const auto columns
        = columnsNamed<Rider>({"copa", "retirat", "dorsal", "nom", "cognom1", "cognom2", "nacio", "categoria",
            "llicencia", "DNI", "copiaDNI", "codiUCI", "club", "abrClub", "publicitat", "nTransponder", "federado",
            "competicion", "sexe", "eMail", "mobil", "caducitat", "federacio", "tarvenca", "llocsUCI", "llocsUCIM"});
    return columns;
}

/// Calls `take(line)` for each line that is not empty.
template <class Take>
void eachLine(const QString& text, Take take)
{
    for (qsizetype start = 0; start < text.size();) {
        qsizetype end = text.indexOf(u'\n', start);
        if (end < 0)
            end = text.size();
        const QStringView line = QStringView(text).sliced(start, end - start); // blanks in front count
        if (!line.trimmed().isEmpty() && !take(line))
            return;
        start = end + 1;
    }
}

/// A last line without its end that has fewer fields than the first one was cut off.
void dropHalfLine(QString& text, QChar separator, int& notUnderstood)
{
    const qsizetype last = text.lastIndexOf(u'\n') + 1;
    const QStringView half = QStringView(text).sliced(last);
    if (last == 0 || half.trimmed().isEmpty())
        return;
    if (half.count(separator) < QStringView(text).left(text.indexOf(u'\n')).count(separator)) {
        text.truncate(last);
        ++notUnderstood;
    }
}

/// The riders' bibs, one file for the road and one for mountain bikes.
void desaDorsalsBalears(const QString& folder, const LicenceFile& file)
{
    QStringList road, mountain;
    file.each([&](const Licence& licence) {
        const QString line = QString::number(licence.rider.dorsal) + u',' + licence.rider.DNI;
        if (licence.tipus == u'C')
            road.append(line);
        else if (licence.tipus == u'B')
            mountain.append(line);
        return true;
    });
    platform::writeLines(platform::joined(folder, "Dorsals carretera Balears.dor"), road);
    platform::writeLines(platform::joined(folder, "Dorsals BTT Balears.dor"), mountain);
}

}

const LicenceSource* licenceSource(const QString& table)
{
    static const std::vector<LicenceSource> sources = {
        {"MasterTORV", text::adjuntarDadesFitxerTxtEnviatTorv, "torv.txt", "Carrerge el Master de la Master TORV - ",
            "fechaCargaTORV", u',', liniaTORV},
        {"MasterTarvenca", text::adjuntarDadesFitxerTxtEnviatFederacio, "master.txt", "Carrerge el Master de la ZKR - ",
            "fechaCargaTarvenca", u';', liniaTarvenca},
        {"MasterBalear", text::adjuntanDadesFitxerTxtBalear, "master.txt", "Carrerge el Master de la Master Bal - ", "",
            u',', liniaBalear},
        {"MasterMadrileña", text::adjuntanDadesFitxerTxtMadrilena, "master.txt",
            "Carrerge el Master de la Master Mad - ", "", u',', liniaMadrid},
        {"masterGenerico", text::adjuntanDadesFitxerTxtEnviatTeva, "master.txt", "Carrerge el Master Generic - ", "",
            u',', liniaGenerica},
    };
    for (const LicenceSource& source : sources)
        if (source.table.compare(table, Qt::CaseInsensitive) == 0)
            return &source;
    return nullptr;
}

LicenceFile LicenceFile::read(const QString& path, const LicenceSource& source, const LicenceContext& context)
{
    const auto bytes = platform::readBytes(path);
    if (!bytes)
        throw platform::Failure(text::fitxerNoTrobat.trimmed() + ": " + path);
    LicenceFile file(source, context);
    file.text_ = platform::withoutApostrophes(platform::fromForeignCode(*bytes));
    dropHalfLine(file.text_, source.separator, file.notUnderstood_);
    eachLine(file.text_, [&](QStringView line) {
        ++(source.parse(line, context, nullptr) ? file.riders_ : file.notUnderstood_);
        return true;
    });
    return file;
}

void LicenceFile::each(const std::function<bool(const Licence&)>& take) const
{
    eachLine(text_, [&](QStringView line) {
        Licence licence;
        const bool wanted = source_->parse(line, context_, &licence) && licence.rider.categoria != "NO";
        return !wanted || take(licence);
    });
}

LoadedMaster carregaFitxerLlicencies(const QString& masters, const LicenceFile& file, const Reached& reached)
{
    if (file.riders() == 0)
        return {};
    const LicenceSource& source = file.source();
    platform::Database database(masters);
    Transaction transaction(database);
    buidarTaula(transaction, source.table, automaticBackup);
    const QStringList indexes = treuIndexs(transaction, source.table);
    const QString insert = insertStatement(source.table, licenceColumns());
    int stored = 0;
    bool stopped = false;
    file.each([&](const Licence& licence) {
        transaction.run(insert, valuesOf(licence.rider, licenceColumns()));
        constexpr int step = 500;
        stopped = ++stored % step == 0 && reached && !reached(stored, file.riders());
        return !stopped;
    });
    if (stopped || stored == 0)
        return {};
    for (const QString& index : indexes)
        transaction.run(index);
    if (!source.columnaData.isEmpty())
        transaction.run(
            "UPDATE comprobacion SET " + source.columnaData + "=?", {QDate::currentDate().toString(dayFormat)});
    transaction.commit();

    LoadedMaster loaded{stored, {}};
    try {
        anotaHistorial(masters, source.historial);
        if (source.parse == liniaBalear)
            desaDorsalsBalears(platform::folderOf(masters), file);
    } catch (const platform::Failure& failure) {
        loaded.avisos.append(failure.message()); // the riders are stored all the same
    }
    return loaded;
}

void anotaHistorial(const QString& masters, const QString& message)
{
    constexpr qsizetype most = 2000;
    const QString path = platform::joined(platform::folderOf(masters), "versio.txt");
    QStringList lines = platform::readLines(path).value_or(QStringList());
    lines.append(message + QDateTime::currentDateTime().toString(dayFormat + " - HH:mm"));
    platform::writeLines(path, lines.mid(std::max<qsizetype>(lines.size() - most, 0)));
}

}
