#include "riders/list/bulk_changes.h"

#include "racedata/categories/category_of_rider.h"
#include "racedata/entries/identities.h"
#include "racedata/entries/letters.h"
#include "racedata/entries/marks.h"
#include "racedata/texts.h"
#include "riders/texts.h"

#include <algorithm>

namespace riders {

using platform::Transaction;
using racedata::Condition;
using racedata::Letters;

namespace {

using Target = BulkTarget;

template <Letters form>
void letters(Transaction& transaction, const Target& target)
{
    racedata::formataLletres(transaction, target.table, form);
}

template <int race>
void deleteRace(Transaction& transaction, const Target& target)
{
    racedata::esborra(transaction, target.table, {"numCursa=?", {race}});
}

void deleteCategory(Transaction& transaction, const Target& target)
{
    racedata::esborra(transaction, target.table, {"categoria=?", {target.rider.categoria}});
}

/// The regional cup keeps elite and junior riders only.
void keepCupCategories(Transaction& transaction, const Target& target)
{
    racedata::esborra(transaction, target.table,
        Condition::categories(common::CategorySet(
            {"CADET", "MA-30", "MA-40", "MA-50", "MA-60", "F-CAD", "F-M30", "F-M40", "F-M50", "F-M60"})));
}

/// The regional federation does not part the children's categories by years.
void joinChildren(Transaction& transaction, const Target& target)
{
    struct Join {
        const char* first;
        const char* second;
        const char* both;
    };
    static constexpr Join joins[] = {{"PROM1", "PROM2", "PRBEN"}, {"BENJ1", "BENJ2", "BENJA"},
        {"PRIN1", "PRIN2", "PRINC"}, {"ALE-1", "ALE-2", "ALEVI"}, {"INF-1", "INF-2", "INFAN"},
        {"FPRO1", "FPRO2", "FPRBE"}, {"FBEN1", "FBEN2", "FBENJ"}, {"FPRI1", "FPRI2", "FPRIN"},
        {"FAL-1", "FAL-2", "FALEV"}, {"FIN-1", "FIN-2", "FINFA"}};
    for (const Join& join : joins)
        for (const char* code : {join.first, join.second})
            racedata::canviaCategoria(transaction, target.table, code, join.both);
}

}

void BulkChange::run(Transaction& transaction, const BulkTarget& target) const
{
    if (work)
        work(transaction, target);
    else
        racedata::posaCamp(transaction, target.table, column, value);
}

const BulkChange* bulkChange(const QString& name, int index)
{
    constexpr const char* none = nullptr;
    // clang-format off
    static const std::vector<BulkChange> changes = {
        {"subMenuModif", 7, text::borrarCorredors, text::totsCorredorsCategoria, none, {}, deleteCategory},
        {"BorraNoEqui", -1, text::borratNoPreInscrits, text::compteEstaOpcioBorraraTotsCoredores, none, {}, [](Transaction& t, const Target& target) { racedata::esborra(t, target.table, racedata::noPreinscrits()); }},
        {"menu1", 1, text::borratCorredorsUnaCursa, text::cuidadoOpcioBorraraTotsCorredorsCursa, none, {}, deleteRace<1>},
        {"menu1", 2, text::borratCorredorsUnaCursa, text::cuidadoOpcioBorraraTotsCorredorsCursa, none, {}, deleteRace<2>},
        {"menu1", 3, text::borratCorredorsUnaCursa, text::cuidadoOpcioBorraraTotsCorredorsCursa, none, {}, deleteRace<3>},
        {"Macros1", 0, text::borrarCorredors, text::segonsReglamentCopaBorraran, none, {}, keepCupCategories},

        {"marcar1", 0, text::marcarTotsCorredorsPuntuarEquips, text::compteContinuesPosarasMarcaPuntuarEquips, "fecha", "*"},
        {"marcar1", 1, text::desmarcarTotsMarcatsPuntuarEquips, text::compteContinuaBorrarasMarcaPuntuarEquips, "fecha", ""},
        {"marcar1", 3, text::marcatDeCorredors, text::estaOpcioMarcaraTotsFederats, "federado", "F"},
        {"marcar1", 4, text::marcatDeCorredors, text::estaOpcioMarcaraTotsHaNo, "federado", "N"},
        {"marcar1", 5, text::marcatDeCorredors, text::estaOpcioMarcaraTotsCorredorsFederats, none, {}, [](Transaction& t, const Target& target) { racedata::marcaCompeticioFederats(t, target.table); }},
        {"marcar1", 6, text::marcatDeCorredors, text::estaOpcioMarcaraTotsCompeticio, "competicion", "C"},
        {"marcar1", 7, text::marcatDeCorredors, text::estaOpcioMarcaraTotsPopulars, "competicion", "P"},
        {"marcar1", 8, text::marcatDeCorredors, text::estaOpcioDesmarcaraTotsCorredores, "preinscrito", ""},

        {"menu1", 4, text::cambiarLlocDeCursa, text::cuidadoEstaOpcioPosaraNumeroCursa, "numCursa", 0},
        {"MenuModifordenar2", 2, {}, {}, "orden", 0},
        {"Menu3", -1, text::cambiDeCategoriesInfantils, text::estaOpcioCambiaraTotesCategories, none, {}, joinChildren},
        {"uciDni", -1, text::cambiarDniPerUciId, text::cuidadoContinuesCambiarasTotsDniS, none, {}, [](Transaction& t, const Target& target) { racedata::posaDNIIgualLlicencia(t, target.table); }},
        {"SepMenuSAncio1", -1, text::borrarSancionats, text::opcioBorraraTotsCorredorsMarcatsCom, none, {}, [](Transaction& t, const Target& target) { racedata::posaSancio(t, target.table, {}, {}); }},

        {"SubMenuFormatlLetres", 1, {}, {}, none, {}, letters<Letters::majuscules>},
        {"SubMenuFormatlLetres", 2, {}, {}, none, {}, letters<Letters::minuscules>},
        {"SubMenuFormatlLetres", 3, {}, {}, none, {}, letters<Letters::nomsEnMinuscules>},
        {"SubMenuFormatlLetres", 4, {}, {}, none, {}, letters<Letters::abreviaturaPublicitat>},
        {"SubMenuFormatlLetres", 5, {}, {}, none, {}, letters<Letters::abreviaturaClub>},
    };
    // clang-format on
    const auto found = std::find_if(changes.begin(), changes.end(),
        [&](const BulkChange& change) { return name == change.name && index == change.index; });
    return found == changes.end() ? nullptr : &*found;
}

QString questionText(const BulkChange& change, const BulkTarget& target)
{
    const QString question = change.question->trimmed();
    const QString name = change.name;
    if (name == "subMenuModif")
        return QString("%1 ( %2 ) %3")
            .arg(question, target.rider.categoria, text::borraranDefinitivamentBaseDadesGeneralNo.trimmed());
    if (name == "menu1" && change.index <= 3)
        return question + " - " + QString::number(change.index);
    return question;
}

QString BibNumbering::question(int position, int first) const
{
    QStringList words;
    if (fromCurrent)
        words << text::aPartirDeLaPosicio.trimmed() << QString::number(position);
    if (asksForFirst)
        words << text::posaraAPartir.trimmed() << QString::number(first);
    return (words << effect.trimmed()).join(u' ');
}

const BibNumbering& bibNumbering(int index)
{
    using N = racedata::Numbering;
    static const std::vector<BibNumbering> numberings = {
        {N::consecutive, false, text::opcioPosaraCorrelatiusDesde1Tots},
        {N::consecutive, true, text::totsElsDorsalsCorrelatius, text::opcioPosaraPartirPosicioNoPodra},
        {N::none, true, text::posaraElsDorsalsA0},
        {N::onlyWithout, true, text::totsDorsalsEstiguin0Correlatius, text::opcioPosaraPartirPosicioNomesCanviara},
        {N::none, false, text::opcioPosara0TotsDorsalsNo},
    };
    return numberings.at(size_t(index - 1));
}

}
