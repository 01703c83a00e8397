#include "racedata/entries/marks.h"

#include "racedata/clubs/same_club.h"
#include "racedata/entries/find_rider.h"
#include "racedata/texts.h"

#include <set>

namespace racedata {

namespace {

const QStringList competitionCategories = {"ELITE", "SUB23", "SUB21", "SENIO", "JUNIO", "CADET", "F-ELI", "F-S23",
    "F-JUN", "F-CAD", "F-M30", "F-M40", "F-M50", "F-M60", "MA-40", "MA-30"};

constexpr auto ofRegionalFederation = "federacio IN ('BARCELONA','TARRAGONA','LLEIDA','GIRONA','TARVENCA')";

Condition listed(const MarkChoice& choice, const QString&)
{
    return Condition::categories(choice.categories);
}

Condition byLicence(const MarkChoice& choice, const QString& column)
{
    return listed(choice, column) && Condition::contains("llicencia", choice.text);
}

Condition byClub(const MarkChoice& choice, const QString& column)
{
    Condition ofThem{"club IN (" + platform::placeholders(choice.named.size()) + u')', {}};
    for (const QString& club : choice.named)
        ofThem.values.push_back(club);
    return listed(choice, column) && ofThem;
}

bool isForCups(const QString& column)
{
    return column.compare("copa", Qt::CaseInsensitive) == 0;
}

/// Of the regional federation for cups, of Tarragona for the special classifications.
Condition ofTheRegion(const MarkChoice& choice, const QString& column)
{
    if (!isForCups(column))
        return listed(choice, column) && Condition::equal("federacio", "TARRAGONA");
    return listed(choice, column) && Condition{ofRegionalFederation, {}};
}

/// Licences that begin with a province are older than those of figures.
Condition ofTheRegionInAnyWay(const MarkChoice& choice, const QString& column)
{
    return listed(choice, column)
        && (Condition::beginsWith("llicencia", {"B", "T", "L", "GI"}) || Condition{ofRegionalFederation, {}});
}

Condition withBasqueLicence(const MarkChoice& choice, const QString& column)
{
    return listed(choice, column) && Condition::beginsWith("llicencia", {"BI", "VI", "SS", "NA"});
}

Condition theSelected(const MarkChoice& choice, const QString&)
{
    return rowsOf(choice.selected);
}

Condition ofHisCategory(const MarkChoice& choice, const QString&)
{
    // Riders without a category are a group like any other.
    return choice.selected.id == 0 ? Condition::nobody() : Condition{"categoria=?", {choice.selected.categoria}};
}

Condition inCompetition(const MarkChoice&, const QString&)
{
    return Condition::categories(common::CategorySet(competitionCategories));
}

Condition betweenBibs(const MarkChoice& choice, const QString&)
{
    return {"dorsal>0 AND dorsal BETWEEN ? AND ?", {choice.primerDorsal, choice.ultimDorsal}};
}

Condition guests(const MarkChoice&, const QString&)
{
    return {"dorsal>=800", {}};
}

Condition nobody(const MarkChoice&, const QString&)
{
    return Condition::nobody();
}

}

Condition noPreinscrits()
{
    return {"trim(preinscrito)=''", {}};
}

QString commutada(const QString& column, const QString& value)
{
    struct Pair {
        const char* column;
        const char* marked;
        const char* unmarked;
    };
    static constexpr Pair pairs[] = {{"federado", "F", "N"}, {"competicion", "C", "P"}, {"preinscrito", "X", ""}};
    for (const Pair& pair : pairs)
        if (column.compare(QLatin1String(pair.column), Qt::CaseInsensitive) == 0)
            return value == pair.marked ? pair.unmarked : pair.marked;
    return value == "*" ? " " : "*";
}

std::vector<BulkMark> bulkMarks(const QString& column)
{
    using Q = MarkQuestion;
    std::vector<BulkMark> marks = {
        {1, text::marcarTotsElsCorredors, "*", Q::none, listed},
        {2, text::desmarcarTotsElsCorredors, " ", Q::none, listed},
        {3, text::marcarElsCorredorsSegonsLaLlicencia, "*", Q::lletres, byLicence},
        {4, text::desmarcarElsCorredorsSegonsLaLlicencia, " ", Q::lletres, byLicence},
        {5, text::marcarElsCorredorsSegonsEquip, "*", Q::club, byClub},
        {6, text::desmarcarElsCorredorsSegonsEquip, " ", Q::club, byClub},
        {7, text::marcarTotsCorredorsCatalansPertanyin, "*", Q::none, ofTheRegion},
        {8, text::desmarcarTotsElsCorredorsCatalans, " ", Q::none, ofTheRegionInAnyWay},
        {9, text::marcarManualmentElCorredorSelecionat, "*", Q::none, theSelected},
        {10, text::desmarcarManualmentElCorredorSeleccionat, " ", Q::none, theSelected},
        {13, text::marcarElsCorredorsSegonsLaCategoria, "*", Q::none, ofHisCategory},
        {14, text::desmarcarElsCorredorsSegonsLaCategoria, "", Q::none, ofHisCategory},
        {15, text::desmarcarElsCorredorsSegonsLaCategoria, " ", Q::none, ofHisCategory},
        {16, text::marcarCorredorsPerUnLlistatEquips, "*", Q::equips, nobody},
        {17, text::marcarTotsCorredorsCatalansPertanyin, "*", Q::equips, ofTheRegion},
        {18, text::marcarTotsCorredorsVascoNavarrosPertanyn, "*", Q::equips, withBasqueLicence},
        {19, text::marcarTotsElsCorredorsDeCompeticio, "*", Q::none, inCompetition},
        {20, text::marcarCorredorsInclososEntreDosDorsals, "*", Q::dorsals, betweenBibs},
        {21, text::desmarcarCorredorsDorsalSuperior800, "", Q::none, guests},
    };
    if (isForCups(column))
        return marks;
    constexpr int last = 13;
    std::erase_if(marks, [](const BulkMark& mark) { return mark.index > last; });
    BulkMark& ofRegion
        = *std::find_if(marks.begin(), marks.end(), [](const BulkMark& mark) { return mark.index == 7; });
    ofRegion.caption = text::marcarTotsCorredorsTarragonaPertanyin;
    if (column.compare("clas1", Qt::CaseInsensitive) == 0)
        ofRegion.question = Q::equips;
    return marks;
}

int marcarCorredors(platform::Transaction& transaction, const QString& table, const QString& column,
    const BulkMark& mark, const MarkChoice& choice)
{
    if (mark.question == MarkQuestion::lletres && choice.text.trimmed().isEmpty())
        return 0;
    return posaCamp(transaction, table, column, mark.value, mark.riders(choice, column))
        + marcaClubs(transaction, table, column, mark.value, choice.clubs);
}

int marcaClubs(platform::Transaction& transaction, const QString& table, const QString& column, const QString& value,
    const QStringList& clubs)
{
    int marked = 0;
    for (const QString& club : clubs)
        marked += posaCamp(transaction, table, column, value, Condition::club(club));
    return marked;
}

QStringList clubsOfNobody(const platform::Database& database, const QString& table, const QStringList& clubs)
{
    std::set<QString> known = {clubKey({})};
    database.each("SELECT DISTINCT club FROM " + platform::quotedName(table), {},
        [&](const platform::Row& row) { known.insert(clubKey(row.text(0))); });
    QStringList ofNobody;
    for (const QString& club : clubs)
        if (!known.contains(clubKey(club)))
            ofNobody.append(club.trimmed());
    return ofNobody;
}

void marcaCompeticioFederats(platform::Transaction& transaction, const QString& table)
{
    posaCamp(transaction, table, "competicion", "C", {"federado='F'", {}});
    posaCamp(transaction, table, "competicion", "P", {"federado IN ('N','')", {}});
}

}
