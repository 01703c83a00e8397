#include "riders/exchange/rider_files.h"

#include "platform/failure.h"
#include "platform/tables/workbook_reader.h"
#include "racedata/backups.h"
#include "racedata/conditions.h"
#include "racedata/entries/find_rider.h"
#include "racedata/entries/handed_entries.h"
#include "racedata/entries/identities.h"
#include "racedata/entries/tidied.h"
#include "riders/exchange/export_files.h"
#include "riders/exchange/identity_numbers.h"
#include "riders/exchange/sex_column.h"
#include "riders/exchange/sheet_categories.h"
#include "riders/texts.h"

#include <QRegularExpression>

#include <algorithm>
#include <ranges>

namespace riders::imports {

using racedata::Condition;
using racedata::fillIn;
using racedata::Rider;
using Refusal = Import::Refusal;

namespace {

// ---- The federation's registration

/// In a list of another form numbers stand where this one has names, and the other way round. One word alone, such as
/// "PENDENT", stands for a number that is missing.
bool hasNamesForNumbers(const Rider& rider)
{
    static const QRegularExpression digit("[0-9]");
    const auto isWord = [](const QString& number) { return !number.isEmpty() && !number.contains(digit); };
    return (isWord(rider.llicencia) && isWord(rider.DNI) && rider.llicencia != rider.DNI)
        || (rider.nom + rider.cognom1 + rider.cognom2 + rider.nacio).contains(digit);
}

void storeRegistration(Import& intake)
{
    static const Form form = formOf({"", "dorsal", "nom", "cognom1", "cognom2", "", "categoria", "nacio", "",
        "llicencia", "DNI", "", "codiUCI", "", "", "", "club", "publicitat", "nTransponder", "", "clas1", "clas2",
        "clas3", "clas4", "federado", "competicion", "preinscrito", "eMail", "mobil", "sexe"});
    constexpr int upToIdentity = 11;
    const auto isForeign = [](const ImportLine& line) { return hasNamesForNumbers(riderOf(line, form)); };
    if (const auto riders = intake.lines | std::views::drop(1);
        std::ranges::count_if(riders, isForeign) * 2 > std::ranges::ssize(riders))
        throw platform::Failure(text::isNoRegistration.with(text::ampegarDadesCopiadesAnteriormentFull));
    const SexColumn sexes(intake.lines, form, intake.target.offer.onlyWomenRide());
    IdentityNumbers identities(intake);
    intake.each(
        [&](const ImportLine& line) -> Refusal {
            if (line.isCut && line.fields.size() < qsizetype(form.size()))
                return text::lineIsCut;
            if (line.fields.size() < upToIdentity)
                return text::lineHasOtherForm;
            if (!hasSoundBib(line, form))
                return text::lineHasWrongBib;
            Rider rider = riderOf(line, form);
            rider.sexe = sexes.letterOf(rider.sexe);
            fillIn(rider.nacio, rider.codiUCI.left(3));
            complete(rider);
            rider.numCursa = intake.target.numCursa;
            return identities.add(rider, intake, line);
        },
        1);
}

// ---- Our own copies

/// The titles of our own files name the columns.
Form formOfTitles(QStringList titles)
{
    for (QString& title : titles)
        if (title == "UCI-ID")
            title = "llicencia";
    return formOf(titles);
}

/// What these files do not hold, and a rider who comes back from them keeps.
const QStringList keptFields = {"fecha", "hora", "difTemps", "copiaDNI", "nomUCI", "llocsUCI", "llocsUCIM", "tarvenca"};

/// "0" is how the files say that there is no transponder.
Rider copiedRider(const ImportLine& line, const Form& form)
{
    Rider rider = riderOf(line, form);
    if (rider.nTransponder == u'0')
        rider.nTransponder.clear();
    return rider;
}

/// `before` is his row as it was, in this table or in its backup.
void keepTheRest(const Import& intake, const Rider& rider, const QString& table, int before)
{
    const QString columns = keptFields.join(u',');
    intake.transaction.run(QString("UPDATE %1 SET (%2)=(SELECT %2 FROM %3 WHERE id=?) WHERE id=?")
                               .arg(platform::quotedName(intake.table), columns, platform::quotedName(table)),
        {before, rider.id});
    // They have his place in the start order. By another one he starts at another time.
    intake.transaction.run(
        QString("UPDATE %1 SET tempsSortida=coalesce((SELECT was.tempsSortida FROM %2 AS was WHERE was.id=? AND "
                "was.orden=%1.orden),'') WHERE id=?")
            .arg(platform::quotedName(intake.table), platform::quotedName(table)),
        {before, rider.id});
    racedata::moveHandedEntry(intake.transaction, before, rider.id);
}

void storeTextCopy(Import& intake)
{
    backUp(intake);
    static const Form form = formOfTitles(platform::csvTitles(textCopyColumns()).front().split(u','));
    constexpr int shortForm = 23, order = 3, bib = 4;

    QHash<QString, int> first;
    ImportLines once;
    for (const ImportLine& line : intake.lines)
        if (!first.contains(line.text)) {
            first.insert(line.text, line.number);
            once.push_back(line);
        }
    const auto riderOfLine = [](const ImportLine& line) { return copiedRider(line, form); };
    const auto pairs
        = pairedWith(intake.transaction, intake.table, once, riderOfLine, racedata::PairedRiders::Lists::ofOneRace);
    const racedata::IdentityIndex before = rowsByIdentity(intake.transaction, intake.table);

    intake.each([&](const ImportLine& line) -> Refusal {
        if (line.isCut)
            return text::lineIsCut;
        if (line.fields.size() < shortForm || line.fields.size() > qsizetype(form.size())
            || !isBibField(line.field(order)) || !isBibField(line.field(bib)))
            return text::lineHasOtherForm;
        if (first[line.text] != line.number)
            return text::lineRepeats.with(first[line.text]);

        Rider rider = riderOfLine(line), listed;
        const auto row = pairs.rowOf(line.number);
        if (row) {
            listed = *racedata::findRider(intake.transaction, intake.table, *row);
            keepNumbers(rider, listed, {&Rider::llicencia, &Rider::DNI});
            if (racedata::isShortened(rider.DNI, listed.DNI))
                rider.DNI = listed.DNI;
            keepLetters(rider, listed);
        }
        if (const Refusal fault = intake.add(rider); !fault.isEmpty())
            return fault;
        if (row) {
            intake.countChange(listed, rider);
            keepTheRest(intake, rider, intake.table, *row);
            racedata::esborra(intake.transaction, intake.table, Condition::rider(*row));
        }
        if (std::ranges::any_of(before.of(rider.DNI), [&](int id) { return !pairs.isSomebodys(id); }))
            intake.remark(line, text::lineRepeatsIdentity.with(rider.DNI));
        return {};
    });
}

ImportLines readSheet(const QString& path)
{
    ImportLines lines;
    for (platform::WorkbookRow& row : platform::readWorkbook(path)) {
        for (QString& cell : row.cells)
            cell = cell.trimmed();
        lines.push_back({row.number, row.cells.join(u',').simplified(), row.cells});
    }
    return lines;
}

void storeWorkbook(Import& intake)
{
    const QStringList& titles = intake.lines.front().fields;
    for (const char* needed : {"Dorsal", "Cognom1"})
        if (!titles.contains(QLatin1String(needed), Qt::CaseInsensitive))
            throw platform::Failure(text::headingMissing.with(needed));
    const Form form = formOfTitles(titles);
    nameUnknown(intake, form);
    const auto riderOfLine = [&](const ImportLine& line) { return copiedRider(line, form); };
    const bool hasBackup = intake.transaction.database().hasTable(racedata::automaticBackup);
    const QString before = hasBackup ? racedata::automaticBackup : intake.table;
    const auto pairs
        = pairedWith(intake.transaction, before, intake.lines, riderOfLine, racedata::PairedRiders::Lists::ofOneRace);
    const auto listed = [&](const ImportLine& line) {
        const auto row = pairs.rowOf(line.number);
        return row ? *racedata::findRider(intake.transaction, before, *row) : Rider();
    };
    // Our own lists, which name everybody's category, have "M" for men, whatever is typed into them.
    const auto hasOurLetter = [&](const ImportLine& line) {
        const Rider rider = riderOfLine(line);
        return !rider.categoria.isEmpty() && rider.sexe == listed(line).sexe;
    };
    ImportLines typed;
    std::ranges::remove_copy_if(intake.lines, std::back_inserter(typed), hasOurLetter);
    const SexColumn sexes(typed, form, intake.target.offer.onlyWomenRide());
    const LicenceHolders holders(intake.target.masters);
    SheetCategories categories(intake, holders, true);
    IdentityNumbers identities(intake);
    identities.reserveThoseOf(intake.transaction.database(), before);
    intake.each(
        [&](const ImportLine& line) -> Refusal {
            Rider rider = riderOfLine(line);
            const Rider asListed = listed(line);
            fillIn(rider.DNI, asListed.DNI);
            if (!hasOurLetter(line))
                rider.sexe = sexes.letterOf(rider.sexe);
            SheetCategories::Given category;
            if (rider.categoria.isEmpty() || rider.categoria != asListed.categoria)
                category = categories.giveTo(rider);
            takeMarks(rider);
            takeEndOfChip(intake, line, rider);
            if (rider.copa == u'*') // the legs of a relay stay
                rider.copa.clear();
            fillIn(rider.publicitat, rider.club);
            if (rider.DNI.isEmpty())
                rider.DNI = identities.placeholderFor(rider);
            const Refusal refusal = identities.add(rider, intake, line);
            if (!refusal.isEmpty())
                return refusal;
            // He was in the list before, and stays there.
            if (!hasSoundBib(line, form))
                intake.remark(line, text::lineHasWrongBib);
            categories.note(line, category);
            if (const auto row = pairs.rowOf(line.number))
                keepTheRest(intake, rider, before, *row);
            return {};
        },
        1);
    categories.tell(intake);
}

}

// clang-format off
const ImportFormat registration{.store = storeRegistration, .separator = u';', .question = {{text::inscripcioDeLaZkr, text::estaOpcioLlegueixFitxerCsvGenerat}}};
const ImportFormat textCopy{.store = storeTextCopy, .filter = "Texto (*.txt *.TXT)", .resetsResults = true};
const ImportFormat workbook{.store = storeWorkbook, .filter = "Excel (*.xlsx *.XLSX)", .fileName = "inscripcio.xlsx", .reader = readSheet, .replaces = true};
// clang-format on
}
