#include "racedata/masters/differences.h"

#include "racedata/entries/registration.h"

namespace racedata {

namespace {

/// Those whose difference alone asks nobody; of the first name that holds for its capitals.
const QStringList onlyShown = {"dorsal", "nom", "nTransponder", "federacio"};

bool isTransponder(const QString& text)
{
    return !text.trimmed().isEmpty() && text.trimmed() != "0";
}

void take(Rider& into, const Rider& from, const TransferOptions& options)
{
    for (const auto* column : comparedColumns()) {
        const auto* text = std::get_if<QString Rider::*>(&column->member);
        if (!text)
            continue;
        const bool kept = (*text == &Rider::categoria && options.noCanviarCategoria)
            || (*text == &Rider::nTransponder && (options.noMirarTransponder || !isTransponder(from.nTransponder)));
        if (!kept)
            into.*(*text) = tidied(from.*(*text));
    }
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
    if (options.canviarDorsal)
        result.dorsal = master.dorsal;
    if (options.marcarPreinscrit)
        result.preinscrito = "X";
    return result;
}

Rider masterAmbDadesDeLaInscripcio(const Rider& master, const Rider& inscrit, const TransferOptions& options)
{
    Rider result = master;
    take(result, inscrit, options);
    return result;
}

}
