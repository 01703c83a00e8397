#pragma once
#include "platform/tables/database.h"

/// Files that bring an order from another race: a line for each rider or team, the order first, values parted by
/// commas, semicolons or tabs.
namespace racedata {

enum class OrderFile {
    riders, ///< ".cri": order, place, tie, bib, category, identity number, surname
    teams, ///< order, place, tie, club
    classification, ///< CSV: place, bib, identity number
};

struct OrderLine {
    int line = 0; ///< from 1
    int order = 0;
    QString key; ///< identity number or club
    QString surname = {}; ///< of a rider, where the file has it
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
    QString remark = {}; ///< on the order itself

    /// There is something to look at.
    bool isDoubtful() const { return !leftOut.empty() || !remark.isEmpty(); }
    /// For the operator: how many were taken, and which lines were not.
    QString outcome() const;
};

/// Throws the Failure of a file that names nobody.
void demandRiders(const OrderImport& import);

}
