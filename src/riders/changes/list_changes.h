#pragma once
#include "platform/text/text.h"
#include "racedata/conditions.h"
#include "racedata/rider.h"
#include "riders/list/rider_list.h"

/// Changes of single riders of a list. They reach who was picked and nobody else, whoever carries the same numbers.
namespace riders {

/// Deletes them, in a track meeting from its events too, and in a stage race from all stages and
/// its master. Says what could not be reached there, and which places at passes are nobody's now.
QStringList esborraCorredors(const RiderTable& table, const std::vector<racedata::Rider>& riders);

/// The same for all whom a command finds, as the list stands when they go. Nobody has picked them one by one: the
/// automatic copy has them, and whoever has a result in another stage only leaves this one. `whom` gives the ids.
QStringList deleteMany(const RiderTable& table, const std::function<QList<int>()>& whom);

/// The whole list and the teams of the race go, into the automatic copy. From the first stage it reaches the
/// others, where they stay who have a result, a start or a bonus. What was entered under their bibs stays, and so do
/// the events of a meeting.
QStringList emptyList(const RiderTable& table);

/// What a double click on a rider marks, while the operator has chosen it.
struct ListMark {
    platform::Text caption;
    When when;
    const char* column;
    std::optional<ColumnSet> columns = {}; ///< in which it is seen, where the usual ones lack it
};
const std::vector<ListMark>& listMarks();
/// A special classification under its name.
QString captionOf(const ListMark& mark, const ListSetting& setting);

/// Turns his mark over, or puts him into the next of `races` races. Gives what the operator should look at.
QString commuta(const RiderTable& table, const ListMark& mark, int id, int races);

struct BibAnswer {
    QString refusal; ///< why he cannot have the bib that was typed; empty when he has it
    std::optional<int> instead = {}; ///< which one to propose then
    QString remark = {}; ///< what the operator should look at when he has it
};
/// In a relay, of whoever gets the bib of another team.
enum class Leg {
    asBefore, ///< unless that team has somebody for it
    firstFree, ///< he has just been entered, and his letter was only proposed
};
/// Gives him that bib, unless it is none or taken.
BibAnswer cambiaDorsal(
    const RiderList& list, const racedata::Rider& rider, const QString& typed, Leg leg = Leg::asBefore);

/// The last day of his sanction; none lifts it.
void sanciona(const RiderTable& table, const racedata::Rider& rider, std::optional<QDate> end);

/// Empty for whoever carries none, also where a file has said "0".
QString chipOf(const racedata::Rider& rider);
void cambiaXip(const RiderTable& table, const racedata::Rider& rider, const QString& nTransponder);

/// A Failure when it takes him into a race of the event where somebody wears his bib. Gives what the operator should
/// look at.
QString canviaCategoria(const RiderList& list, const racedata::Rider& rider, const QString& categoria);

/// All riders of a category get another one. Gives what the operator should look at, such as bibs that this has brought
/// together in one race.
QString changeWholeCategory(const RiderTable& table, const QString& from, const QString& to);

/// Another value for him. Gives what the operator should look at.
QString posa(
    const RiderTable& table, const racedata::Rider& rider, const QString& column, const platform::Value& value);

}
