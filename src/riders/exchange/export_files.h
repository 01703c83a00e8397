#pragma once
#include "common/office/installation.h"
#include "common/office/workbook_order.h"
#include "platform/tables/csv.h"
#include "racedata/conditions.h"
#include "riders/list/listed_rider.h"
#include "riders/listings/listing_source.h"

/// The files in which riders go out to other programs, each a table of columns.
namespace riders {

/// The copy that can be read back. Whoever is read back starts anew, so everybody is written as not arrived.
const platform::CsvColumns<ListedRider>& textCopyColumns();
/// Selection 0 is everybody; 1 to 4 the special classifications, then federated, not federated, competition, popular.
QStringList exportarCorredorsCSV(const ListRows& riders, int selection = 0, const platform::Reached& reached = {});
/// For the timing company's program.
QStringList transponderFile(const ListRows& riders, const platform::Reached& reached = {});

/// The registration as federation, UCI and timing services take it. Popular riders are in none of them.
enum class RegistrationFile { federation, uciWithPoints, uci, participants };
inline constexpr RegistrationFile registrationFiles[] = {RegistrationFile::federation, RegistrationFile::uciWithPoints,
    RegistrationFile::uci, RegistrationFile::participants};
/// Into the print folder; gives the order that has it as its source. Nothing is written when `reached` stops it.
common::WorkbookOrder writeRegistrationFile(RegistrationFile file, const ListRows& riders,
    const common::RegistreCursa& record, const common::Folders& folders, const platform::Reached& reached = {});

/// By their places in the menu, and the one that comes back.
enum class ListWorkbook { allFields, formatted, federation, uciWithPoints, uci, participants = 6, roundTrip };
/// Writes the file of the riders shown, and gives what to ask of the spreadsheet program.
common::WorkbookOrder prepareWorkbook(ListWorkbook workbook, const ListingSource& list, const common::Folders& folders);

/// The riders' addresses, each once, ninety to a mail.
QList<QStringList> llistesCorreu(const platform::Database& race, const racedata::Condition& riders = {});

}
