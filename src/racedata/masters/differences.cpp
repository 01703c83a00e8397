#include "racedata/masters/differences.h"

#include "racedata/clubs/same_club.h"
#include "racedata/entries/identities.h"
#include "racedata/entries/paired_riders.h"
#include "racedata/entries/tidied.h"
#include "racedata/entries/transponders.h"

namespace racedata {

namespace {

/// Those whose difference alone asks nobody; of the first name that holds for its capitals.
const QStringList onlyShown = {"dorsal", "nom", "nTransponder", "federacio"};

bool isKnown(const QString& text)
{
    const QString word = text.trimmed();
    return !word.isEmpty() && word != "0" && word != noClub;
}

/// The short number and the end belong to the chip: those of another one don't stay.
void takeTransponder(Rider& into, const Rider& from)
{
    const bool isSame = tidied(into.nTransponder) == tidied(from.nTransponder);
    if (!isSame && !isKnown(from.nTransponder))
        return;
    into.nTransponder = tidied(from.nTransponder);
    if (!isSame || from.nCurtTransponder != 0)
        into.nCurtTransponder = from.nCurtTransponder;
    if (!isSame || (!from.caducitat.trimmed().isEmpty() && from.caducitat != inactiveTransponder))
        into.caducitat = from.caducitat;
}

/// The abbreviation belongs to the sponsor. Who had none but his club has none but the new one.
void takeSponsor(Rider& into, const Rider& from, const QString& clubBefore)
{
    const bool isSame = tidied(into.publicitat) == tidied(from.publicitat);
    if (!isSame && !isKnown(from.publicitat)) {
        if (sameClub(into.publicitat, clubBefore) && !sameClub(into.club, clubBefore)) {
            into.publicitat = into.club;
            into.abrClub = into.club.left(3);
        }
        return;
    }
    into.publicitat = tidied(from.publicitat);
    if (!isSame || isKnown(from.abrClub))
        into.abrClub = tidied(from.abrClub);
}

void takeKnown(Rider& into, const Rider& from, std::initializer_list<QString Rider::*> texts)
{
    for (const auto text : texts)
        if (isKnown(from.*text))
            into.*text = tidied(from.*text);
}

/// A second surname that only one row knows stays with the first, unless that holds both by now.
void takeName(Rider& into, const Rider& from)
{
    const QString surname = common::nameKey(from.cognom1), second = common::nameKey(into.cognom2);
    const bool staysWithIt
        = areLikeSurnames(surname, common::nameKey(into.cognom1)) && !surname.endsWith(u' ' + second);
    takeKnown(into, from, {&Rider::nom, &Rider::cognom1});
    if (isKnown(from.cognom2) || !staysWithIt)
        into.cognom2 = tidied(from.cognom2);
}

/// Only another UCI-ID replaces one. Any other licence that repeats the identity number may have been filled in where
/// nobody knew one, or may be the right one.
bool isLicenceLost(const Rider& before, const Rider& after, bool isSeen)
{
    if (isUciId(before.llicencia) || isUciId(after.llicencia))
        return !isUciId(after.llicencia);
    const bool mayBeFilledIn = repeatsIdentity(after.llicencia, after) && !repeatsIdentity(before.llicencia, before);
    return isOwnNumber(before.llicencia) && (!isOwnNumber(after.llicencia) || (mayBeFilledIn && !isSeen));
}

/// To the UCI-ID, which stands in its place in some lists, or to a shortened number.
bool isIdentityLost(const Rider& before, const Rider& after)
{
    return isOwnNumber(before.DNI) && !isUciId(before.DNI)
        && (isUciId(after.DNI) || isShortened(after.DNI, before.DNI));
}

/// A row is completed or corrected, never emptied.
void take(Rider& into, const Rider& from, const TransferOptions& options)
{
    const Rider before = into;
    const bool isNamed = !isUnknown(from); // else nation and category are guesses too
    if (isNamed) {
        takeName(into, from);
        takeKnown(into, from, {&Rider::nacio});
    }
    takeKnown(into, from,
        {&Rider::llicencia, &Rider::DNI, &Rider::codiUCI, &Rider::club, &Rider::federacio, &Rider::sexe,
            &Rider::mobil});
    keepKnownNumbers(into, before, options.isSeen);
    takeSponsor(into, from, before.club);
    if (isNamed && !options.noCanviarCategoria)
        takeKnown(into, from, {&Rider::categoria});
    if (!options.noMirarTransponder)
        takeTransponder(into, from);
}

}

void keepKnownNumbers(Rider& row, const Rider& before, bool isSeen)
{
    keepNumbers(row, before, {&Rider::DNI, &Rider::codiUCI});
    if (isLicenceLost(before, row, isSeen))
        row.llicencia = before.llicencia;
    if (isIdentityLost(before, row))
        row.DNI = before.DNI;
}

const Columns<Rider>& comparedColumns()
{
    static const auto columns = columnsNamed<Rider>({"dorsal", "nom", "cognom1", "cognom2", "llicencia", "DNI",
        "codiUCI", "categoria", "nacio", "club", "publicitat", "abrClub", "nTransponder", "federacio"});
    return columns;
}

bool differs(const Rider& master, const Rider& inscrit, const ColumnOf<Rider>& column)
{
    const auto* text = std::get_if<QString Rider::*>(&column.member);
    if (!text)
        return valueOf(master, column) != valueOf(inscrit, column);
    return tidied(master.*(*text)) != tidied(inscrit.*(*text))
        && (isKnown(master.*(*text)) || isKnown(inscrit.*(*text)));
}

bool sonDiferents(const Rider& master, const Rider& inscrit)
{
    if (tidied(master.nom).compare(tidied(inscrit.nom), Qt::CaseInsensitive) != 0)
        return true;
    return std::any_of(comparedColumns().begin(), comparedColumns().end(),
        [&](const auto* column) { return !onlyShown.contains(column->name) && differs(master, inscrit, *column); });
}

Rider inscripcioAmbDadesDe(const Rider& inscrit, const Rider& other, const TransferOptions& options)
{
    Rider result = inscrit;
    take(result, other, options);
    if (options.canviarDorsal && other.dorsal > 0)
        result.dorsal = other.dorsal;
    if (options.marcarPreinscrit)
        result.preinscrito = "X";
    return result;
}

Rider masterAmbDadesDeLaInscripcio(const Rider& master, const Rider& inscrit, const TransferOptions& options)
{
    Rider result = master;
    take(result, inscrit, options);
    takeKnown(result, inscrit, {&Rider::eMail, &Rider::federado, &Rider::competicion});
    return result;
}

}
