#include "racedata/masters/differences.h"

#include "racedata/entries/registration.h"
#include "racedata/entries/transponders.h"

namespace racedata {

namespace {

/// Those whose difference alone asks nobody; of the first name that holds for its capitals.
const QStringList onlyShown = {"dorsal", "nom", "nTransponder", "federacio"};

bool isTransponder(const QString& text)
{
    return !text.trimmed().isEmpty() && text.trimmed() != "0";
}

/// The short number and the end belong to the chip: those of another one don't stay.
void takeTransponder(Rider& into, const Rider& from)
{
    const bool isSame = tidied(into.nTransponder) == tidied(from.nTransponder);
    if (!isSame && !isTransponder(from.nTransponder))
        return;
    into.nTransponder = tidied(from.nTransponder);
    if (!isSame || from.nCurtTransponder != 0)
        into.nCurtTransponder = from.nCurtTransponder;
    if (!isSame || (!from.caducitat.trimmed().isEmpty() && from.caducitat != inactiveTransponder))
        into.caducitat = from.caducitat;
}

/// What nobody sees side by side is only completed or corrected, never emptied.
void takeKnown(Rider& into, const Rider& from, std::initializer_list<QString Rider::*> texts)
{
    for (const auto text : texts)
        if (!(from.*text).trimmed().isEmpty())
            into.*text = from.*text;
}

void take(Rider& into, const Rider& from, const TransferOptions& options)
{
    for (const auto* column : comparedColumns()) {
        const auto* text = std::get_if<QString Rider::*>(&column->member);
        const bool isKept
            = !text || *text == &Rider::nTransponder || (*text == &Rider::categoria && options.noCanviarCategoria);
        if (!isKept)
            into.*(*text) = tidied(from.*(*text));
    }
    if (!options.noMirarTransponder)
        takeTransponder(into, from);
    takeKnown(into, from, {&Rider::sexe, &Rider::mobil});
}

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
    return tidied(master.*(*text)) != tidied(inscrit.*(*text));
}

bool sonDiferents(const Rider& master, const Rider& inscrit)
{
    if (tidied(master.nom).compare(tidied(inscrit.nom), Qt::CaseInsensitive) != 0)
        return true;
    return std::any_of(comparedColumns().begin(), comparedColumns().end(),
        [&](const auto* column) { return !onlyShown.contains(column->name) && differs(master, inscrit, *column); });
}

Rider inscripcioAmbDadesDelMaster(const Rider& inscrit, const Rider& master, const TransferOptions& options)
{
    Rider result = inscrit;
    take(result, master, options);
    if (options.canviarDorsal && master.dorsal > 0)
        result.dorsal = master.dorsal;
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
