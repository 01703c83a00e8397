#pragma once
#include "racedata/conditions.h"
#include "racedata/rider.h"

/// Who is meant by what was typed or scanned. `table` is the registration list `master` of a race or a table of licence
/// holders; riders come as they were entered, without results.
namespace racedata {

/// The first five are the keys by which riders are sought.
enum class Field { dorsal, llicencia, DNI, codiUCI, nTransponder, club, sancio };
QString columnOf(Field field);

/// The first of these rows.
std::optional<Rider> findRider(const platform::Database& database, const QString& table, const Condition& who);
/// The first row whose column holds this very text (capitals or not); nobody for an empty one.
std::optional<Rider> findRider(
    const platform::Database& database, const QString& table, Field key, const QString& text);
std::optional<Rider> findRider(const platform::Database& database, const QString& table, int id);
/// Whose identity number is the same but for dots, blanks and hyphens, and a letter behind it that one of the two
/// lacks.
std::optional<Rider> findByOtherWriting(const platform::Database& database, const QString& table, const QString& DNI,
    const common::CategorySet& categories = {});
/// All who carry the bib: in relays more than one.
std::vector<Rider> ridersWithBib(const platform::Database& database, const QString& table, int dorsal);

/// His own row, and the others of one who was entered twice, as for two races of a day: same licence, same name.
Condition rowsOf(const Rider& rider);

/// Whatever was typed or scanned: sought as a bib (digits below 10000), then as a licence,
/// identity number, UCI code and transponder, at last as an identity number in its other writing.
/// The first that is found decides; a row without a licence counts as not found. A UCI code, which is only nation and
/// birth date, names nobody where several have it. Bibs and numbers are those of the given categories; none: of all.
std::optional<Rider> buscaCorredorInscripcio(const platform::Database& database, const QString& table,
    const QString& typed, const common::CategorySet& categories = {});

}
