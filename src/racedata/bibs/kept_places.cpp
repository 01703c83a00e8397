#include "racedata/bibs/kept_places.h"

#include "common/stored_names.h"
#include "platform/files/paths.h"
#include "platform/tables/former_files.h"
#include "platform/text/numbers.h"
#include "racedata/backups.h"
#include "racedata/entries/paired_riders.h"
#include "racedata/ranking/passes.h"
#include "racedata/ranking/sprint_file.h"
#include "racedata/texts.h"

#include <algorithm>

namespace racedata {

namespace {

const QString keptPlaces = "llocsGuardats";

bool hasSprintsOfEvents(const QString& meeting)
{
    return !platform::fileNames(meeting, "Sprints_*.txt").isEmpty();
}

/// A copy that was made before the list was read in again knows its riders by other ids.
std::vector<PairedRiders> pairedWithCopies(const Starters& list, const platform::Database& race)
{
    std::vector<PairedRiders> copies;
    for (const QString& copy : {manualBackup, automaticBackup})
        if (race.hasTable(copy))
            copies.emplace_back(std::vector<KnownRider>(list.begin(), list.end()), KnownRider::allOf(race, copy),
                PairedRiders::Lists::ofOneTable);
    return copies;
}

/// `corredor` holds his id, or with it those that he has in copies.
const QString isBack = "rider.dorsal>0 AND rider.id IN (SELECT value FROM json_each(kept.corredor))";

struct Returning {
    int sprint;
    size_t place;
    bool wasLast; ///< nobody has left this place after him
    int bib;
    QString named; ///< with his bib
};

/// False when his place was somebody else's since. Who was entered at another one has that.
template <class Bibs>
bool comesBack(Bibs& bibs, const Returning& rider)
{
    if (std::ranges::find(bibs, rider.bib) != bibs.end())
        return true;
    if (!rider.wasLast || rider.place >= bibs.size() || bibs[rider.place] != 0)
        return false;
    bibs[rider.place] = rider.bib;
    return true;
}

void returnToPass(const QString& path, const std::vector<Returning>& riders, MovedPlaces::ByPass& taken)
{
    auto order = PassOrder::read(path);
    if (!order)
        return;
    std::vector<int> bibs;
    for (const PassOrder::Place& place : order->places)
        bibs.push_back(int(platform::leadingNumber(place.dorsal)));
    for (const Returning& rider : riders)
        if (!comesBack(bibs, rider))
            taken[order->title.simplified()].append(rider.named);
    for (size_t place = 0; place < bibs.size(); ++place)
        order->places[place].dorsal = platform::numberOrNothing(bibs[place]);
    order->write(path);
}

void returnToSprints(const QString& path, const std::vector<Returning>& riders, MovedPlaces::ByPass& taken)
{
    Sprints sprints = llegeixEsprints(path);
    for (const Returning& rider : riders) {
        if (rider.sprint >= sprints.numEsprints())
            continue; // all of them were deleted since
        auto& sprint = sprints.esprints[size_t(rider.sprint)];
        if (sprint && !comesBack(*sprint, rider))
            taken[text::sprintTitle.with(rider.sprint + 1)].append(rider.named);
    }
    gravaEsprints(path, sprints);
}

}

void keepPlaces(platform::Transaction& riders, const std::vector<KeptPlace>& places, const Starters& list)
{
    if (places.empty())
        return;
    riders.run("CREATE TABLE IF NOT EXISTS " + keptPlaces
        + " (id INTEGER PRIMARY KEY, fitxer TEXT, esprint INTEGER, lloc INTEGER, corredor TEXT)");
    const std::vector<PairedRiders> copies = pairedWithCopies(list, riders);
    for (const KeptPlace& each : places) {
        std::set<int> ids = {each.rider};
        for (const PairedRiders& copy : copies)
            ids.insert(copy.rowOf(each.rider).value_or(each.rider));
        riders.run("INSERT INTO " + keptPlaces + " (fitxer,esprint,lloc,corredor) VALUES (?,?,?,?)",
            {each.file, each.sprint, each.place, QString(u'[' + platform::textsOf(ids).join(u',') + u']')});
    }
}

QString returnPlaces(platform::Transaction& riders, const QStringList& returning)
{
    QStringList remarks;
    if (!returning.isEmpty() && hasSprintsOfEvents(platform::folderOf(riders.database().path())))
        remarks.append(text::bibsAreBack.with(returning.join(", ")));
    if (!riders.database().hasTable(keptPlaces))
        return remarks.join(u'\n');
    std::map<QString, std::vector<Returning>> byFile;
    // Of several who had one place, one after the other, it is the last one's, whether he comes back or not.
    riders.database().each("SELECT fitxer,esprint,lloc,kept.id IN (SELECT max(id) FROM " + keptPlaces
            + " GROUP BY fitxer,esprint,lloc),dorsal,nom,cognom1 FROM " + keptPlaces + " AS kept JOIN " + tables::riders
            + " AS rider ON " + isBack + " ORDER BY kept.id DESC",
        {}, [&](const platform::Row& row) {
            const QString named = QStringList{row.text(4), row.text(5), row.text(6)}.join(u' ').simplified();
            byFile[row.text(0)].push_back(
                {row.number(1), size_t(row.number(2)), row.number(3) != 0, row.number(4), named});
        });
    MovedPlaces::ByPass taken;
    for (const auto& [file, riding] : byFile) {
        const QString path = platform::joined(platform::folderOf(riders.database().path()), file);
        if (!platform::exists(path))
            continue;
        platform::changeTogether(riders, {file});
        (file.endsWith(".pas", Qt::CaseInsensitive) ? returnToPass : returnToSprints)(path, riding, taken);
    }
    riders.run("DELETE FROM " + keptPlaces + " AS kept WHERE EXISTS (SELECT 1 FROM " + tables::riders
        + " AS rider WHERE " + isBack + ")");
    if (!taken.empty())
        remarks.append(text::placesAreTaken.with(listed(taken)));
    return remarks.join(u'\n');
}

void followFiles(platform::Transaction& riders, const std::map<QString, QString>& names)
{
    if (!riders.database().hasTable(keptPlaces))
        return;
    const QString underWay = ">"; // two files may change their names with each other
    for (const auto& [former, now] : names)
        riders.run("UPDATE " + keptPlaces + " SET fitxer=? WHERE fitxer=?", {underWay + now, former});
    riders.run("UPDATE " + keptPlaces + " SET fitxer=substr(fitxer,2) WHERE substr(fitxer,1,1)=?", {underWay});
}

void forgetPlaces(platform::Transaction& riders, const QString& file, int firstSprint)
{
    if (riders.database().hasTable(keptPlaces))
        riders.run("DELETE FROM " + keptPlaces + " WHERE fitxer=? AND esprint>=?", {file, firstSprint});
}

}
