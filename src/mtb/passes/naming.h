#pragma once
#include "mtb/race/field.h"
#include "mtb/race/lap_book.h"

#include <span>

/// Whose a pass is.
namespace mtb {

/// The place of the bib's pass in the lap, repeated reads aside; 0 when it has none.
int placeOfBib(std::span<const DadesPas> passes, int dorsal);
/// The last one that counts, or nothing.
const DadesPas* lastPassOf(std::span<const DadesPas> passes, int dorsal);

/// "VIDAL,Oriol", as a pass holds it.
QString nameOnPass(const Rider& rider);

/// Gives the pass the name, category and race of whoever carries its bib in that lap, or marks it: nobody does, or he
/// has passed already at `earlierPlace`. With bib 0 it becomes an empty place.
void namePass(DadesPas& pass, const Field& field, int lap, int earlierPlace);

/// Its name and category as they are now. Marks stay, and so does the name of a rider who is no longer registered.
void nameAgain(DadesPas& pass, const Field& field, int lap);

/// After a change of the registration: every pass gets the name and category that its bib or chip has now.
void actualitzaVoltesInscrits(LapBook& book, const Field& field);

/// The same for the reads that these passes were made of. If the chip was another's, they are known when all are
/// offered again, and go along with it.
void giveReadsOfNobody(platform::Transaction& transaction, const TimedRace& timed, const Field& field);

}
