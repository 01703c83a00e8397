#pragma once
#include "common/race/race.h"
#include "common/values/category_set.h"
#include "racedata/conditions.h"
#include "racedata/event_race.h"
#include "racedata/rider.h"

#include <QDate>
#include <QSet>

/// Entering a rider: who is he, may he start with these numbers, and into the table with him.
/// `table` is the registration list `master` of a race or a table of licence holders.
namespace racedata {

inline constexpr qsizetype longestBib = 4; ///< in figures

/// What a finding is about. The first five are also the keys by which riders are sought.
enum class Field { dorsal, llicencia, DNI, codiUCI, nTransponder, club, sancio };
QString columnOf(Field field);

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

/// Whatever was typed or scanned: sought as a bib (digits below 10000), then as a licence,
/// identity number, UCI code and transponder, at last as an identity number in its other writing.
/// The first that is found decides; a row without a licence counts as not found. Bibs and numbers
/// are those of the given categories; none: of all.
std::optional<Rider> buscaCorredorInscripcio(const platform::Database& database, const QString& table,
    const QString& typed, const common::CategorySet& categories = {});

/// How a race treats its entries.
struct EntryRules {
    common::RaceKind kind;
    int maximCorredorsEquip = 0; ///< 0 without a limit
    /// Those in view, among whom a bib is unique though each race has its own; none: those of the rider's race.
    common::CategorySet categories;
    /// All that the race is open to. Another of its races may repeat a bib; whoever has a category that
    /// is not open, is misspelt, or rides in none of them still wears his.
    common::CategorySet admitted = {};
    /// Those of the event that are told apart by their categories.
    std::vector<EventRace> races = {};
    /// The operator has chosen that riders of a team time trial may wear the same bib.
    bool mayRepeat = false;
    /// One window times all races of the event, and knows the riders by their bibs alone.
    bool areRacesTimedTogether = false;
    /// Of riders who may still come and bring theirs along: nobody else is offered one of these.
    QSet<int> bibsToCome = {};

    static EntryRules of(const common::Race& race);
    /// Nothing for who rides in none of `races`.
    const EventRace* raceOf(const Rider& rider) const;
    /// Those among whom a bib is unique.
    Condition sharingBibs() const;
    /// The categories that race; at a schools event all that are open, as nobody knows for which race a bib is.
    common::CategorySet raced() const;
    /// Those of other categories; nobody in a table of licence holders.
    Condition withoutRace() const;
    /// Riders who may share a bib: 1, or a team of 3 or 4.
    int ridersPerBib() const;
};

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

/// The last day of a sanction as `hora` holds it, "dd/mm/yyyy"; nothing for "00:00:0000".
std::optional<QDate> fiSancio(const QString& hora);

/// The highest bib; 0 in an empty table.
int buscaUltimDorsal(
    const platform::Database& database, const QString& table, const common::CategorySet& categories = {});
/// Each race of the event has numbers of its own, instead of going on from the others: most bibs of one of them are
/// worn in others too. A single bib tells nothing then, as it may be mistyped. As long as no two races tell, only those
/// of a schools event have their own.
bool haveRacesOwnBibs(const platform::Database& database, const QString& table, const EntryRules& rules);
/// Those among whom a new bib must be free: also the riders of the other races, unless these have their own.
Condition sharingNewBibs(const platform::Database& database, const QString& table, const EntryRules& rules);
/// The bibs of these riders.
QSet<int> dorsals(const platform::Database& database, const QString& table, const Condition& riders);
/// The lowest bib above the given one that none of them carries, and nobody is going to bring along.
int buscaDorsalLliure(const platform::Database& database, const QString& table, int above, const EntryRules& rules);

/// Bibs that more riders carry than may share one, lowest first.
std::vector<int> dorsalsRepetits(const platform::Database& database, const QString& table, const EntryRules& rules);

/// The first leg of a relay, 'a' to 'd', that nobody in the team rides.
QString freeLeg(const std::vector<Rider>& team);

/// The place of a new rider behind all others: the bib after the last one, in relays the first
/// free leg of the last team.
struct NextPlace {
    int dorsal = 1;
    QString copa; ///< the leg, 'a' to 'd'; empty outside relays
};
NextPlace nextPlace(const platform::Database& database, const QString& table, const EntryRules& rules);

/// "100 777 888 12", as licences print it, is one number, and so is "+34 600 12 34 56".
QString withoutGroups(const QString& text);
/// As tables hold texts: no blanks at the end, "´" for an apostrophe.
QString tidied(const QString& text);
/// An empty text takes the other one.
void fillIn(QString& text, const QString& otherwise);
/// His texts also as short as their columns, and his sex as his category tells it.
Rider tidied(Rider rider);
void tidy(Rider& rider, const Columns<Rider>& columns);

/// Stores him as a new row, not arrived, and gives him its id. If the table refuses him, he is
/// tried without transponder and federation; then a Failure names who was not stored.
void afegeixCorredor(platform::Transaction& transaction, const QString& table, Rider& rider);
/// Stores in his own row what differs from `before`, as it was read; true when something did.
bool canviaCorredor(platform::Transaction& transaction, const QString& table, const Rider& before, const Rider& after);

}
