#pragma once
#include "platform/text/text.h"
#include "riders/list/list_setting.h"
#include "riders/list/listed_rider.h"

/// The columns that the rider list can show, and the sets in which they are chosen.
namespace riders {

enum class Col {
    copa,
    orden,
    dorsal,
    nomCognom,
    categoria,
    nacio,
    llicencia,
    DNI,
    codiUCI,
    abrClub,
    club,
    publicitat,
    clubPubli,
    clas1,
    clas2,
    clas3,
    clas4,
    fecha,
    hora,
    nTransponder,
    nCurtTransponder,
    federado,
    competicion,
    preinscrito,
    federacio,
    eMail,
    mobil,
    caducitat,
    sexe,
    pagat,
    talla,
    puntsUCI,
    puntsUCIM,
    numCursa,
    copiaDNI,
    puntsTORV,
    puntsVK,
    difTemps,
    idOCI,
    codiPagament,
};

enum class ColumnSet {
    format, ///< what registering needs, with the two columns of the operator's choice
    transponders,
    all,
    punts, ///< the rankings
    sancions,
};

struct ListColumn {
    Col column;
    platform::Text title;
    int width; ///< as grids have it
    Qt::Alignment side;
    unsigned sets; ///< a bit for each set that shows it
    When when; ///< it is shown only then
    When inFormat; ///< and in the set `format` only then
    const char* field; ///< of the table, whose value is shown
    QString (*text)(const ListedRider&) = nullptr; ///< or what is made of several
};
const std::vector<ListColumn>& listColumns();

/// One number says who a rider is, and one or two columns for whom he rides: the operator
/// chooses them for the set `format`.
struct ColumnChoice {
    platform::Text caption;
    std::vector<Col> columns;
};
const std::vector<ColumnChoice>& identityChoices();
const std::vector<ColumnChoice>& teamChoices();

struct ColumnView {
    ColumnSet set = ColumnSet::format;
    int identity = 0; ///< place among the choices
    int team = 1;

    bool operator==(const ColumnView&) const = default;
};
/// With the two choices that are kept for this computer.
ColumnView savedView(const common::Folders& folders);

/// From left to right.
std::vector<const ListColumn*> columnsShown(const ColumnView& view, const ListSetting& setting);

/// What stands in the cell.
QString cellText(const ListedRider& rider, const ListColumn& column);
/// What stands above it: a special classification has the first letter of its name there.
QString titleOf(const ListColumn& column, const ListSetting& setting);
/// Explains a title of a letter or three; empty for the others.
QString tipOf(const ListColumn& column, const ListSetting& setting);

}
