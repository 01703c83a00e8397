#include "racedata/entries/merged_entries.h"

#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "racedata/copies.h"
#include "racedata/entries/handed_entries.h"
#include "racedata/entries/identities.h"
#include "racedata/entries/paired_riders.h"
#include "racedata/entries/registration.h"
#include "racedata/entries/tidied.h"
#include "racedata/masters/differences.h"
#include "racedata/texts.h"
#include "racedata/timing/start_offsets.h"

#include <QHash>

namespace racedata {

using platform::Database;
using platform::Transaction;

namespace {

/// What a registration list takes from another one for riders whom it has.
const QStringList mergedEntry = {"copa", "dorsal", "nom", "cognom1", "cognom2", "categoria", "nacio", "llicencia",
    "codiUCI", "club", "abrClub", "publicitat", "clas1", "clas2", "clas3", "clas4", "fecha", "nTransponder",
    "nCurtTransponder", "federado", "competicion", "federacio", "numCursa", "sexe", "eMail", "mobil"};

/// The same for the master of a stage race.
const QStringList mergedInChallenge = {"copa", "nom", "cognom1", "cognom2", "categoria", "llicencia", "codiUCI",
    "abrClub", "club", "publicitat", "clas1", "clas2", "clas3", "clas4", "nacio"};

/// All but the withdrawals, which are those of each stage.
const Columns<Rider>& columnsOfEntries()
{
    static const auto columns = [] {
        QStringList names = entryNames();
        names.removeOne("retirat");
        return columnsNamed<Rider>(names);
    }();
    return columns;
}

QHash<int, Rider> byId(const std::vector<Rider>& riders)
{
    QHash<int, Rider> known;
    for (const Rider& rider : riders)
        known.insert(rider.id, rider);
    return known;
}

/// The riders, but as they were `before` where that is known. Those who stand among `rows` as they are now, bib and
/// all, have their changes there already.
std::vector<KnownRider> former(
    const std::vector<Rider>& riders, const std::vector<Rider>& before, const std::vector<KnownRider>& rows = {})
{
    const auto entryOf = [](const KnownRider& rider) {
        return QStringList{
            QString::number(rider.numCursa), QString::number(rider.dorsal), rider.DNI, rider.makeshift, rider.name}
            .join(u'\t');
    };
    QSet<QString> there;
    for (const KnownRider& row : rows)
        there.insert(entryOf(row));
    const QHash<int, Rider> known = byId(before);
    std::vector<KnownRider> former;
    for (const Rider& rider : riders) {
        const KnownRider now(rider);
        former.push_back(there.contains(entryOf(now)) ? now : KnownRider(known.value(rider.id, rider)));
    }
    return former;
}

/// The rows that the riders of a list have in another one, which knows them as they were `before`, or has their changes
/// already.
class RowsThere {
public:
    RowsThere(const std::vector<Rider>& riders, const std::vector<Rider>& before, const std::vector<KnownRider>& rows)
        : asTheyWere_(former(riders, before, rows), rows, PairedRiders::Lists::ofOneRace)
        , asTheyAre_({riders.begin(), riders.end()}, rows, PairedRiders::Lists::ofOneRace)
    {
    }

    std::optional<int> of(int rider) const
    {
        if (const auto row = asTheyWere_.rowOf(rider))
            return row;
        const auto row = asTheyAre_.rowOf(rider);
        return row && !asTheyWere_.isSomebodys(*row) ? row : std::nullopt;
    }

private:
    PairedRiders asTheyWere_, asTheyAre_;
};

/// The columns that riders get who are there already.
Columns<Rider> comparedColumns(const QStringList& merged, const std::vector<Rider>& riders)
{
    // A list in which none of its riders has one does not keep them, and says nothing about those of another list.
    static const QStringList notInEachList = startNames() + QStringList{"nTransponder", "nCurtTransponder"};
    auto compared = columnsNamed<Rider>(merged + QStringList{"DNI"});
    std::erase_if(compared, [&riders](const auto* column) {
        const auto isEmpty = [column](const Rider& rider) { return valueOf(rider, *column) == valueOf({}, *column); };
        return notInEachList.contains(column->name) && std::ranges::all_of(riders, isEmpty);
    });
    return compared;
}

/// The row as it is once it has taken what the other list tells of its rider, who was `handedOn` from there before.
Rider updated(const Rider& row, const Rider& rider, const Rider& handedOn)
{
    Rider after = rider;
    after.id = row.id;
    if (!isOwnNumber(rider.DNI))
        after.DNI = row.DNI;
    for (const auto asked : {&Rider::sexe, &Rider::eMail, &Rider::mobil})
        if (row.*asked != handedOn.*asked) // it may be known only there; else it was deleted
            fillIn(after.*asked, row.*asked);
    if (isUnknown(rider) && !isUnknown(row))
        for (const auto known : {&Rider::nom, &Rider::cognom1, &Rider::cognom2, &Rider::categoria, &Rider::nacio,
                 &Rider::llicencia, &Rider::codiUCI, &Rider::club, &Rider::abrClub, &Rider::publicitat})
            after.*known = row.*known;
    return after;
}

/// What is told of an entry only where another one differs in it.
struct Detail {
    const platform::Text& words;
    QString (*of)(const Rider& rider); ///< empty where nothing was entered
};
const Detail details[] = {
    {text::chipInEntry,
        [](const Rider& rider) {
            const QString number = rider.nCurtTransponder > 0 ? QString::number(rider.nCurtTransponder) : QString();
            return QString(rider.nTransponder + u' ' + number).trimmed();
        }},
    {text::startInEntry, [](const Rider& rider) { return rider.tempsSortida; }},
    {text::offsetInEntry,
        [](const Rider& rider) {
            const common::RaceTime offset = offsetOf(rider);
            return offset > common::RaceTime() ? offset.text() : QString();
        }},
};

/// An entry that was still missing is no loss.
bool isReplaced(const Rider& before, const Rider& after)
{
    const auto goes = [&, empty = Rider()](auto... members) {
        return ((before.*members != empty.*members && before.*members != after.*members) || ...);
    };
    return goes(&Rider::dorsal, &Rider::nom, &Rider::cognom1, &Rider::cognom2, &Rider::categoria, &Rider::numCursa)
        || std::ranges::any_of(details, [&](const Detail& detail) {
               return !detail.of(before).isEmpty() && detail.of(before) != detail.of(after);
           });
}

QString wordsOn(const Rider& rider, const Rider& other)
{
    QStringList words = {common::bibAndFullName(rider), rider.categoria};
    if (rider.numCursa > 0)
        words.append(text::raceOfEvent.with(rider.numCursa));
    for (const auto& [told, of] : details)
        if (of(rider) != of(other))
            words.append(told.with(of(rider).isEmpty() ? "-" : of(rider)));
    return words.join(", ");
}

/// The rider as he begins in a list that did not have him.
Rider newcomer(Rider rider, const QSet<QString>& numbers)
{
    // Of those with an identity number the standings say who has left.
    const bool hasLeft
        = rider.DNI.trimmed().isEmpty() && rider.retirat != Status::arrived && rider.retirat != Status::notArrived;
    rider.retirat = hasLeft ? Status::withdrawn : Status::notArrived;
    renewMakeshift(rider, [&](const QString& number) { return numbers.contains(number); });
    return rider;
}

/// The row with what was entered for its rider in a list that lacked him. Whoever was entered there for now brings
/// nothing.
Rider completed(const Rider& row, const Rider& entered)
{
    if (isUnknown(entered))
        return row;
    const Rider empty;
    Rider after = inscripcioAmbDadesDe(row, entered, {.canviarDorsal = true});
    for (const auto* column : columnsOfEntries())
        std::visit(
            [&](auto member) {
                if (after.*member == empty.*member)
                    after.*member = entered.*member;
            },
            column->member);
    return after;
}

/// The row with what has changed of its rider in another list.
Rider withChanges(Rider row, const Rider& before, const Rider& now, const Columns<Rider>& columns)
{
    for (const auto* column : columns)
        std::visit(
            [&](auto member) {
                if (now.*member != before.*member)
                    row.*member = now.*member;
            },
            column->member);
    return row;
}

/// Those who are there already get the columns `merged`; those who are added get `added` too.
int mergeEntries(const Database& source, Transaction& target, const QStringList& merged, const QStringList& added = {})
{
    const QString list = tables::riders;
    const auto written = columnsNamed<Rider>(entryNames() + added);
    const auto riders
        = readRows<Rider>(source, list, written, "WHERE trim(DNI||llicencia||nom||cognom1)<>'' ORDER BY id");
    const auto compared = comparedColumns(merged, riders);
    auto known = compared;
    known.push_back(findColumn<Rider>("retirat"));
    QHash<int, Rider> there;
    QSet<QString> numbers;
    for (const Rider& row : readRows<Rider>(target, list, known)) {
        there.insert(row.id, row);
        numbers.insert(row.DNI);
    }

    const QString stage = platform::nameOf(platform::folderOf(target.database().path()));
    const std::vector<Rider> handedOn = ridersHandedOn(source, stage);
    const QHash<int, Rider> before = byId(handedOn);
    const RowsThere rows(riders, handedOn, KnownRider::allOf(target, list));
    const bool isSameEvent = !added.isEmpty(); // another stage has starts of its own
    int changed = 0;
    for (const Rider& rider : riders) {
        const auto row = rows.of(rider.id);
        const bool ridesBoth
            = row && isSameEvent && there[*row].dorsal != rider.dorsal && hasEndedAnotherRace(there[*row], rider);
        if (row && !ridesBoth) {
            const Rider after = updated(there[*row], rider, before.value(rider.id));
            changed += changeRow(target, list, there[*row], after, compared);
            continue;
        }
        Rider entered = newcomer(rider, numbers);
        addRow(target, list, entered, written);
        numbers.insert(entered.DNI);
        ++changed;
    }
    return changed;
}

/// `columns` are those that riders get who are there already. Returns whoever has another bib there now.
std::vector<Rider> storeChanges(const ChangedEntries& riders, Transaction& target, const Columns<Rider>& columns)
{
    const QString list = tables::riders;
    const std::vector<Rider> entries = readEntries(target);
    const QHash<int, Rider> before = byId(riders.before), there = byId(entries);
    QSet<QString> numbers;
    for (const Rider& row : there)
        numbers.insert(row.DNI);
    // Somebody may be at work on the first list, and has not handed on yet whom he has renamed.
    const RowsThere rows(riders.now, riders.known, former(entries, ridersHandedOn(target)));

    std::vector<Rider> withNewBibs;
    for (const Rider& rider : riders.now) {
        const auto row = rows.of(rider.id);
        const bool isNew = !before.contains(rider.id);
        if (before.value(rider.id) == rider || (!row && !isNew))
            continue;
        const Rider former = row ? there[*row] : Rider();
        Rider after = !row ? newcomer(rider, numbers)
            : isNew        ? completed(former, rider)
                           : withChanges(former, before[rider.id], rider, columns);
        if (row)
            changeRow(target, list, former, after, columns);
        else
            addRow(target, list, after, columnsNamed<Rider>(entryNames()));
        numbers.insert(after.DNI);
        if (after.dorsal != former.dorsal)
            withNewBibs.push_back(after);
    }
    return withNewBibs;
}

}

int sincronitzaInscripcio(const Database& source, Transaction& target)
{
    return mergeEntries(source, target, mergedEntry);
}

int importaInscripcio(const Database& source, Transaction& target)
{
    return mergeEntries(source, target, mergedEntry + startNames(), startNames());
}

QStringList replacedEntries(Database& list, const EntryRules& rules, const std::function<void(Transaction&)>& change)
{
    Transaction tried(list); // never committed
    const auto read = [&] {
        return readRows<Rider>(tried, tables::riders, columnsNamed<Rider>(entryNames() + startNames()), "ORDER BY id");
    };
    const QHash<int, Rider> before = byId(read());
    change(tried);
    QStringList shared, replaced;
    for (const Rider& after : read()) {
        const Rider former = before[after.id];
        if (isReplaced(former, after))
            replaced.append(text::entryIsOtherThere.with(wordsOn(former, after), wordsOn(after, former)));
        if (after.dorsal == former.dorsal || rules.mayRepeat)
            continue;
        if (const auto taken = comprovaDorsalRepetit(tried, tables::riders, after, rules))
            if (const auto other = findRider(tried, tables::riders, taken->altre))
                shared.append(text::bibOfBoth.with(after.dorsal, common::fullName(*other), common::fullName(after)));
    }
    return shared + replaced;
}

int copiaInscripcioChallenge(const Database& source, Transaction& target)
{
    QStringList merged = mergedInChallenge;
    // Once there are standings, they say who is still in the race; the list of its first stage cannot know.
    if (target.database().number("SELECT count(*) FROM master WHERE llocsEtapa<>''") == 0)
        merged.append("retirat");
    return mergeEntries(source, target, merged);
}

std::vector<Rider> readEntries(const Database& race)
{
    return readRows<Rider>(race, tables::riders, columnsOfEntries(), "ORDER BY id");
}

void storeChangedEntries(const ChangedEntries& riders, Transaction& target, const EntryRules& rules)
{
    for (const Rider& rider : storeChanges(riders, target, columnsOfEntries()))
        if (const auto taken = comprovaDorsalEntrat(target, tables::riders, rider, rules); refuses(taken))
            throw platform::Failure(taken->message);
}

void storeChangedEntriesInChallenge(const ChangedEntries& riders, Transaction& target)
{
    storeChanges(riders, target, columnsNamed<Rider>(mergedInChallenge + QStringList{"DNI"}));
}

void noteChangedEntries(const ChangedEntries& riders, Transaction& list)
{
    keepHandedEntries(list);
    const std::vector<Rider> noted = ridersHandedOn(list);
    const RowsThere rows(riders.now, riders.known, {noted.begin(), noted.end()});
    const QHash<int, Rider> before = byId(riders.before), notes = byId(noted);
    std::vector<Rider> changed;
    for (const Rider& rider : riders.now)
        if (const auto row = rows.of(rider.id); row && before.value(rider.id) != rider)
            changed.push_back(withChanges(notes[*row], before.value(rider.id), rider, handedColumns()));
    noteHandedEntries(list, changed);
}

}
