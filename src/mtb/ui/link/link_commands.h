#pragma once
#include "mtb/ui/link/link_desk.h"

/// What the operator asks of other computers. Each command asks first, reads there beside the window, and changes the
/// race here when all has been read.
namespace mtb {

void linkSecondComputer(LinkDesk& link);
/// The computer at the point of the course that is shown.
void linkPoint(LinkDesk& link);
void linkMsdos(LinkDesk& link);

// ---- What the other computer has

void importEntries(LinkDesk& link);
/// The lap that is shown, with the withdrawals there.
void replaceLap(LinkDesk& link, const OtherComputer& other);
void appendMissing(LinkDesk& link);
void takeWholeRace(LinkDesk& link);

// ---- What it gets

void exportRace(LinkDesk& link);
/// The selected pass, at a place in the list there.
void insereixCorredorRemot(LinkDesk& link);
/// What is selected in the comparison.
void esborraEntradaRemota(LinkDesk& link);
void writeLapForMsdos(LinkDesk& link);

/// The lap that is shown travels by mail or on a drive.
void exchangeLap(LinkDesk& link);

}
