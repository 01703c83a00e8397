#pragma once
#include "racedata/bibs/bib_rules.h"
#include "racedata/entries/find_rider.h"

#include <QDate>

/// Entering a rider: may he start with these numbers, and into the table with him.
/// `table` is the registration list `master` of a race or a table of licence holders.
namespace racedata {

enum class Weight {
    warning, ///< the rider can be stored as he is
    refused, ///< what stands in the field cannot stay
};

/// Something wrong or doubtful in an entry, told in full sentences.
struct Finding {
    Field field;
    Weight weight;
    QString title;
    QString message;
    int altre = 0; ///< id of the rider who has it already
    int dorsalLliure = 0; ///< for a taken bib: the one to propose
};
inline bool refuses(const std::optional<Finding>& finding)
{
    return finding && finding->weight == Weight::refused;
}

/// Each looks at one field of the rider, who may be new (id 0) or in the table already.
/// A bib must be free among the riders in view and in the race that he rides in; where the races are timed together, in
/// the whole event.
std::optional<Finding> comprovaDorsalRepetit(
    const platform::Database& database, const QString& table, const Rider& rider, const EntryRules& rules);
/// The same for one that the operator types, unless he has allowed repeated ones. Unless each race has bibs of its own,
/// he may have mistyped one that is worn in another of them: that is a warning.
std::optional<Finding> comprovaDorsalEntrat(
    const platform::Database& database, const QString& table, const Rider& rider, const EntryRules& rules);
/// Whoever takes his bib along into another race of the event must find it free there.
std::optional<Finding> comprovaDorsalCanviCursa(const platform::Database& database, const QString& table,
    const Rider& before, const Rider& after, const EntryRules& rules);
/// The message ends in the question whether the one who is there shall be marked as pre-registered.
std::optional<Finding> comprovaLlicenciaRepetida(
    const platform::Database& database, const QString& table, const Rider& rider);
std::optional<Finding> comprovaDNIRepetit(const platform::Database& database, const QString& table, const Rider& rider);
std::optional<Finding> comprovaUCIRepetit(const platform::Database& database, const QString& table, const Rider& rider);
/// Those who share a bib may share the chip too, and in another race of the event somebody else may carry it.
std::optional<Finding> comprovaTransponderRepetit(const common::Race& event, const Rider& rider);
std::optional<Finding> comprovaMaximEquip(
    const platform::Database& database, const QString& table, const Rider& rider, const EntryRules& rules);
/// `holder` is the rider's row in a master, which keeps the sanctions.
std::optional<Finding> comprovaSancio(const Rider& holder, QDate today = QDate::currentDate());

/// Stores him as a new row, not arrived, and gives him its id. If the table refuses him, he is
/// tried without transponder and federation; then a Failure names who was not stored.
void afegeixCorredor(platform::Transaction& transaction, const QString& table, Rider& rider);
/// Stores in his own row what differs from `before`, as it was read; true when something did.
bool canviaCorredor(platform::Transaction& transaction, const QString& table, const Rider& before, const Rider& after);

}
