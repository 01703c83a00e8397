#pragma once
#include "platform/text/text.h"
#include "racedata/conditions.h"
#include "racedata/rider.h"

/// The one-letter marks that decide who counts where: `copa`, `clas1` to `clas4`, `fecha` (for
/// the teams), `federado`, `competicion`, `preinscrito`. Set with `posaCamp`, for one rider in
/// `rowsOf` him; here is what they change to and who gets them in bulk.
namespace racedata {

/// "Not pre-registered" is whoever has no mark, be it empty or blank.
Condition noPreinscrits();

/// What a click turns the mark into. Anything that is not the mark counts as unmarked.
QString commutada(const QString& column, const QString& value);

/// What the operator is asked before many riders are marked.
enum class MarkQuestion {
    none,
    lletres, ///< one or two letters of the licence
    club, ///< a part of the club's name
    dorsals, ///< the first and the last bib
    equips, ///< a file with a club a line
};

struct MarkChoice {
    common::CategorySet categories; ///< of the list
    Rider selected;
    QString text; ///< letters, or the part of a name
    QStringList named = {}; ///< the clubs whose names hold it, as they are spelt
    int primerDorsal = 0;
    int ultimDorsal = 0;
    QStringList clubs; ///< the lines of the file
};

/// An entry of the menus that mark in bulk.
struct BulkMark {
    int index; ///< its place in the menu
    platform::Text caption;
    QString value;
    MarkQuestion question = MarkQuestion::none;
    /// Who gets it, besides the riders of the clubs in the file.
    Condition (*riders)(const MarkChoice& choice, const QString& column);
};
/// The menu of `copa`, or the shorter one of `clas1` to `clas4`.
std::vector<BulkMark> bulkMarks(const QString& column);

/// The number of riders marked or unmarked.
int marcarCorredors(platform::Transaction& transaction, const QString& table, const QString& column,
    const BulkMark& mark, const MarkChoice& choice);

int marcaClubs(platform::Transaction& transaction, const QString& table, const QString& column, const QString& value,
    const QStringList& clubs);
/// Those of the `clubs` that no rider has.
QStringList clubsOfNobody(const platform::Database& database, const QString& table, const QStringList& clubs);
/// Federated riders compete, all others who say so ride for fun.
void marcaCompeticioFederats(platform::Transaction& transaction, const QString& table);

}
