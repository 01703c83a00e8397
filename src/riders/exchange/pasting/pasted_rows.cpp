#include "riders/exchange/pasting/pasted_rows.h"

#include "platform/failure.h"
#include "racedata/entries/tidied.h"
#include "riders/exchange/identity_numbers.h"
#include "riders/exchange/pasting/repeated_riders.h"
#include "riders/exchange/sheet_categories.h"
#include "riders/texts.h"

#include <algorithm>
#include <ranges>

namespace riders::imports {

using racedata::fillIn;
using racedata::Rider;
using Refusal = Import::Refusal;

namespace {

bool tellsCategories(const Form& form)
{
    return placeOf("categoria", form) || placeOf("codiUCI", form);
}

void completeNumbers(Rider& rider, IdentityNumbers& identities)
{
    if (rider.DNI.isEmpty())
        rider.DNI = identities.placeholderFor(rider);
    fillIn(rider.llicencia, rider.DNI);
    fillIn(rider.codiUCI, rider.DNI);
}

enum class Pasted { all, newcomers };

template <Pasted whom>
void storePastedRows(Import& intake)
{
    const PastedRiders riders(intake.lines, intake.target.numCursa, intake.target.offer.onlyWomenRide());
    nameUnknown(intake, riders.form());
    IdentityNumbers identities(intake);
    const LicenceHolders holders(intake.target.masters);
    const QSet<int> listed = listedRows(intake.transaction.database(), intake.table, intake.lines, riders, holders);
    const QHash<int, int> repeated = repeatedRows(intake.lines, riders);
    SheetCategories categories(intake, holders, tellsCategories(riders.form()));

    intake.each(
        [&](const ImportLine& line) -> Refusal {
            const bool isListed = listed.contains(line.number), isRepeated = repeated.contains(line.number);
            if (isListed && whom == Pasted::newcomers)
                return text::lineIsEntered;
            if (isRepeated && whom == Pasted::newcomers)
                return text::lineRepeats.with(repeated[line.number]);
            if (!hasSoundBib(line, riders.form()))
                return text::lineHasWrongBib;
            if (!riders.hasSoundBirth(line))
                return text::lineHasNoDate;
            Rider rider = riders.riderOf(line);
            const SheetCategories::Given category = categories.giveTo(rider);
            takeMarks(rider);
            takeEndOfChip(intake, line, rider);
            complete(rider);
            completeNumbers(rider, identities);
            const size_t remarks = intake.report().remarks.size();
            const Refusal refusal = identities.add(rider, intake, line);
            if (!refusal.isEmpty())
                return refusal;
            if ((isListed || isRepeated) && intake.report().remarks.size() == remarks) // else his number was named
                intake.remark(line, text::lineIsListedTwice);
            categories.note(line, category);
            return {};
        },
        1);
    categories.tell(intake);
}

/// The headings of columns that we know, and of whose numbers the sheet shows only a part.
QStringList tooNarrow(const ImportLines& lines, const Form& form)
{
    QStringList narrow;
    for (size_t place = 0; place < form.size(); ++place) {
        const auto isCut = [&](const ImportLine& line) { return hasCutNumber(line.fields.value(qsizetype(place))); };
        if (form[place] && std::ranges::any_of(lines, isCut))
            narrow.append(lines.front().fields[qsizetype(place)]);
    }
    return narrow;
}

/// The columns that no heading names and no whole name fills.
QStringList missingNames(const ImportLines& lines, const PastedRiders& riders)
{
    QStringList missing;
    for (const auto& [name, member] : {std::pair("nom", &Rider::nom), std::pair("cognom1", &Rider::cognom1)}) {
        const auto isNamed = [&](const ImportLine& line) { return !(riders.riderOf(line).*member).isEmpty(); };
        if (!placeOf(name, riders.form()) && std::ranges::none_of(lines | std::views::drop(1), isNamed))
            missing.append(name);
    }
    return missing;
}

}

ImportLines rowsToPaste(const QString& copied)
{
    constexpr size_t mostTitles = 5;
    ImportLines lines = linesOf(copied, copied.contains(u'\t') ? u'\t' : separatorOf(copied));
    const auto end = lines.begin() + qsizetype(std::min(lines.size(), mostTitles));
    const auto headings = std::find_if(lines.begin(), end, [](const ImportLine& line) {
        const Form form = PastedHeadings({line}).form;
        return placeOf("nom", form) || placeOf("cognom1", form);
    });
    if (headings == end && !lines.empty())
        throw platform::Failure(text::noHeadingOfNames.with(lines.front().fields.join(", ")));
    lines.erase(lines.begin(), headings);
    return lines;
}

int pastedAgain(const QString& path, const ImportLines& lines, const ImportTarget& target)
{
    if (lines.empty())
        return 0;
    const platform::Database database(path, platform::Database::Mode::readOnly);
    const PastedRiders riders(lines, target.numCursa, target.offer.onlyWomenRide());
    return int(listedRows(database, target.table, lines, riders, LicenceHolders(target.masters)).size());
}

QStringList lostByPasting(const ImportLines& lines, const EntryOffer& offer, int numCursa)
{
    if (lines.empty())
        return {};
    const PastedRiders riders(lines);
    const Form& form = riders.form();
    QStringList lost;
    const auto add = [&lost](const platform::Text& sentence, const QStringList& headings) {
        if (!headings.isEmpty())
            lost.append(sentence.with(u'"' + headings.join("\", \"") + u'"'));
    };
    add(text::pastedColumnsLeftOut, unknownHeadings(lines.front(), form));
    add(text::pastedColumnsTooNarrow, tooNarrow(lines, form));
    add(text::pastedWithoutNames, missingNames(lines, riders));
    if (!tellsCategories(form)) {
        Rider unknown;
        takeCategory(unknown, offer);
        lost.append(text::pastedWithoutCategories.with(unknown.categoria));
    }
    if (!offer.races.isEmpty() && numCursa == 0 && !placeOf("numCursa", form))
        lost.append(text::pastedWithoutRace);
    return lost;
}

// clang-format off
const ImportFormat pastedRows{.store = storePastedRows<Pasted::all>, .separator = u'\t', .question = {{text::ampegarDadesExcel, text::continuesCarregarasDadesAmpegades, {}, toldHeadings()}}};
const ImportFormat pastedNewcomers{.store = storePastedRows<Pasted::newcomers>, .separator = u'\t'};
// clang-format on
}
