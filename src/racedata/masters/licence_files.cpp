#include "racedata/masters/licence_files.h"

#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/codepage.h"
#include "racedata/backups.h"
#include "racedata/entries/tidied.h"
#include "racedata/masters/licence_lines.h"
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

/// Calls `take(line, number)` for each line that is not empty.
template <class Take>
void eachLine(QStringView text, Take take)
{
    int number = 1;
    for (qsizetype start = 0; start < text.size(); ++number) {
        qsizetype end = text.indexOf(u'\n', start);
        if (end < 0)
            end = text.size();
        const QStringView line = text.sliced(start, end - start); // blanks in front count
        if (!line.trimmed().isEmpty() && !take(line, number))
            return;
        start = end + 1;
    }
}

/// Every line ends with "\n", whatever system wrote it, and MS-DOS's last character is gone.
QString withPlainLineEnds(QString text)
{
    constexpr QChar endOfFile = u'\x1A';
    while (text.endsWith(endOfFile))
        text.chop(1);
    if (!text.contains(u'\n'))
        text.replace(u'\r', u'\n');
    return text;
}

/// How many fields its fullest line has: some files leave their last fields out in every line.
size_t usualFields(QStringView text, const LicenceForm& form)
{
    size_t usual = text.isEmpty() ? form.fields.size() : 0;
    eachLine(text, [&](QStringView line, int) {
        usual = std::max(usual, LicenceLine(line, form).fields());
        return usual < form.fields.size();
    });
    return usual;
}

/// The riders into the empty master; false when `reached` has stopped it.
bool fill(Transaction& transaction, const LicenceFile& file, const platform::Reached& reached)
{
    constexpr int step = 500;
    const QString& table = file.source().table;
    const QStringList indexes = treuIndexs(transaction, table);
    const qint64 ofIndex = file.riders() / 10; // it takes as long as so many riders
    const qint64 whole = file.riders() + ofIndex * indexes.size();
    qint64 done = 0;
    const auto goesOn = [&] { return !platform::isGivenUp(reached, done, whole); };

    const QString insert = insertStatement(table, licenceColumns());
    bool stopped = false;
    file.each([&](const Licence& licence) {
        transaction.run(insert, valuesOf(licence.rider, licenceColumns()));
        stopped = ++done % step == 0 && !goesOn();
        return !stopped;
    });
    for (qsizetype i = 0; !stopped && i < indexes.size(); ++i) {
        transaction.run(indexes[i]);
        done += ofIndex;
        stopped = !goesOn();
    }
    return !stopped;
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
            "fechaCargaTORV", &formaTORV},
        {"MasterTarvenca", text::adjuntarDadesFitxerTxtEnviatFederacio, "master.txt", "Carrerge el Master de la ZKR - ",
            "fechaCargaTarvenca", &formaTarvenca},
        {"MasterBalear", text::adjuntanDadesFitxerTxtBalear, "master.txt", "Carrerge el Master de la Master Bal - ", "",
            &formaBalear},
        {"MasterMadrileña", text::adjuntanDadesFitxerTxtMadrilena, "master.txt",
            "Carrerge el Master de la Master Mad - ", "", &formaMadrid},
        {"masterGenerico", text::adjuntanDadesFitxerTxtEnviatTeva, "master.txt", "Carrerge el Master Generic - ", "",
            &formaGenerica},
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
    file.text_ = withPlainLineEnds(platform::fromForeignOrMsDos(*bytes));
    const QStringView endedLines = QStringView(file.text_).first(file.text_.lastIndexOf(u'\n') + 1);
    const size_t usual = usualFields(endedLines, *source.form);
    eachLine(file.text_, [&](QStringView text, int number) {
        const LicenceLine line(text, *source.form);
        const bool lacksEnd = text.data() == endedLines.data() + endedLines.size();
        // Where a separator is missing, the others stand in wrong places.
        const bool isShort = (line.fields() < usual && (lacksEnd || source.form->needsAllFields || !line.fitsForm()))
            || (lacksEnd && line.endsWithinDate());
        if (isShort || !line.namesSomebody()) {
            file.leftOut_.push_back({number, text.left(200).toString(), isShort});
        } else if (!line.isUnwanted()) {
            ++file.riders_;
            file.doubtful_ += !line.fitsForm();
            file.hasCategoriesByYear_ |= line.hasCategoryCode();
        }
        return true;
    });
    return file;
}

void LicenceFile::each(const std::function<bool(const Licence&)>& take) const
{
    eachLine(text_, [&](QStringView text, int number) {
        const LicenceLine line(text, *source_->form);
        if (std::ranges::binary_search(leftOut_, number, {}, &LeftOut::number) || line.isUnwanted())
            return true;
        Licence licence = line.licence(context_);
        tidy(licence.rider, licenceColumns());
        return take(licence);
    });
}

LoadedMaster carregaFitxerLlicencies(const QString& masters, const LicenceFile& file, const platform::Reached& reached)
{
    if (file.riders() == 0)
        return {};
    const LicenceSource& source = file.source();
    platform::Database database(masters);
    // Nothing goes to the file before the commit, so that windows can read it meanwhile.
    database.number("PRAGMA cache_spill=OFF");
    database.number("PRAGMA secure_delete=FAST"); // the old backup's pages are filled again at once
    Transaction transaction(database);
    if (!database.isEmpty(source.table))
        buidarTaula(transaction, source.table, automaticBackup);
    if (!fill(transaction, file, reached))
        return {};
    anotaData(transaction, source.columnaData);
    transaction.commit();

    LoadedMaster loaded{file.riders(), {}};
    try {
        anotaHistorial(masters, source.historial);
        if (source.form == &formaBalear)
            desaDorsalsBalears(platform::folderOf(masters), file);
    } catch (const platform::Failure& failure) {
        loaded.avisos.append(failure.message()); // the riders are stored all the same
    }
    return loaded;
}

void anotaData(Transaction& transaction, const QString& columna)
{
    if (!columna.isEmpty())
        transaction.run("UPDATE comprobacion SET " + columna + "=?", {QDate::currentDate().toString(dayFormat)});
}

void anotaHistorial(const QString& masters, const QString& message)
{
    constexpr qsizetype most = 2000;
    const QString path = platform::joined(platform::folderOf(masters), files::loadHistory);
    QStringList lines = platform::linesIn(path);
    lines.append(message + QDateTime::currentDateTime().toString(dayFormat + " - HH:mm"));
    platform::writeLines(path, lines.mid(std::max<qsizetype>(lines.size() - most, 0)));
}

}
