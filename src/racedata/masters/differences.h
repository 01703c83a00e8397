#pragma once
#include "racedata/rider.h"

/// A rider stands in the race and in a master, and the two rows can tell different things.
/// Here is what differs, and what either row becomes when it takes the other's data: what that
/// one does not know stays. Both are then stored by their id, the master's in the master in which
/// it was found.
namespace racedata {

/// What is shown of both rows, side by side.
const Columns<Rider>& comparedColumns();

bool differs(const Rider& master, const Rider& inscrit, const ColumnOf<Rider>& column);
/// Whether the operator has to be asked: another bib, chip or federation alone is no reason, nor
/// are capitals in the first name.
bool sonDiferents(const Rider& master, const Rider& inscrit);

struct TransferOptions {
    bool canviarDorsal = false; ///< the race takes the other bib, where he has one
    bool noCanviarCategoria = false;
    bool noMirarTransponder = false;
    bool marcarPreinscrit = false;
    bool isSeen = false; ///< by the official, side by side: a licence that repeats the identity number replaces another
};
/// Where a list knows no licence, identity number or UCI code, another of the rider's numbers stands in for it: that
/// does not replace what the row was known by `before`.
void keepKnownNumbers(Rider& row, const Rider& before, bool isSeen = false);
/// The race's row with what another one knows of him: the master's, or that of another stage.
Rider inscripcioAmbDadesDe(const Rider& inscrit, const Rider& other, const TransferOptions& options);
/// The master's row with the race's data; its bib stays, and what is only about the race stays out.
Rider masterAmbDadesDeLaInscripcio(const Rider& master, const Rider& inscrit, const TransferOptions& options);

}
