#pragma once
#include "platform/database.h"

/// Files that bring an order from another race: a line for each rider or team, the order first, values parted by
/// commas.
namespace racedata {

enum class OrderFile {
    riders, ///< ".cri": order, place, tie, bib, category, identity number, surname
    teams, ///< order, place, tie, club
    classification, ///< CSV: place, bib, identity number
    identities, ///< order, identity number, and a third value
};

struct OrderLine {
    int line = 0; ///< from 1
    int order = 0;
    QString key; ///< identity number or club
    QString third; ///< of `identities`: a licence, or a category
};

struct OrderLines {
    std::vector<OrderLine> lines;
    std::vector<int> leftOut; ///< numbers of the lines that do not fit; blank ones are not among them

    /// A Failure when the file is missing.
    static OrderLines read(const QString& path, OrderFile kind);
    static OrderLines of(const QStringList& lines, OrderFile kind);
};

/// What an import did.
struct OrderImport {
    int taken = 0; ///< lines
    std::vector<int> leftOut;

    /// For the operator: how many were taken, and which lines were not.
    QString outcome() const;
};

/// For the rider list: those whom the file names get its order, and who has none then stands behind all. With
/// `alsoByLicence` the third value of a line finds riders as well. A Failure when no line names anybody.
struct OrderRules {
    bool alsoByLicence = false;
    bool isStageRace = false; ///< withdrawn riders get no order
};
OrderImport importaOrdreSortidaDNI(
    platform::Transaction& transaction, const QString& table, const OrderLines& file, OrderRules rules);

/// Throws the Failure of a file that names nobody.
void demandRiders(const OrderImport& import);

}
