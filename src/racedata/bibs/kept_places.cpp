#include "racedata/bibs/kept_places.h"

#include "common/stored_names.h"
#include "platform/files/paths.h"
#include "platform/tables/former_files.h"
#include "platform/text/numbers.h"
#include "racedata/bibs/pass_bibs.h"
#include "racedata/ranking/passes.h"
#include "racedata/ranking/sprint_file.h"
#include "racedata/texts.h"
#include "sprints/texts.h"

#include <algorithm>

namespace racedata {

namespace {

const QString keptPlaces = "llocsGuardats";

struct Returning {
    int sprint;
    size_t place;
    int bib;
};

/// False when somebody else has his place. Who was entered at another one since has that.
template <class Bibs>
bool comesBack(Bibs& bibs, const Returning& rider)
{
    if (std::ranges::find(bibs, rider.bib) != bibs.end())
        return true;
    if (rider.place >= bibs.size() || bibs[rider.place] != 0)
        return false;
    bibs[rider.place] = rider.bib;
    return true;
}

void returnToPass(const QString& path, const std::vector<Returning>& riders, EmptiedPlaces::ByPass& taken)
{
    auto order = PassOrder::read(path);
    if (!order)
        return;
    std::vector<int> bibs;
    for (const PassOrder::Place& place : order->places)
        bibs.push_back(int(platform::leadingNumber(place.dorsal)));
    for (const Returning& rider : riders)
        if (!comesBack(bibs, rider))
            taken[order->title.simplified()].append(QString::number(rider.bib));
    for (size_t place = 0; place < bibs.size(); ++place)
        order->places[place].dorsal = platform::numberOrNothing(bibs[place]);
    order->write(path);
}

void returnToSprints(const QString& path, const std::vector<Returning>& riders, EmptiedPlaces::ByPass& taken)
{
    Sprints sprints = llegeixEsprints(path);
    for (const Returning& rider : riders) {
        if (rider.sprint >= sprints.numEsprints())
            continue; // all of them were deleted since
        auto& sprint = sprints.esprints[size_t(rider.sprint)];
        if (sprint && !comesBack(*sprint, rider))
            taken[text::sprintTitle.with(rider.sprint + 1)].append(QString::number(rider.bib));
    }
    gravaEsprints(path, sprints);
}

}

bool keepsPlaces(const platform::Database& race)
{
    return race.hasTable("sqlite_sequence");
}

void keepPlaces(platform::Transaction& riders, const std::vector<KeptPlace>& places)
{
    if (places.empty() || !keepsPlaces(riders))
        return;
    riders.run("CREATE TABLE IF NOT EXISTS " + keptPlaces
        + " (id INTEGER PRIMARY KEY, fitxer TEXT, esprint INTEGER, lloc INTEGER, corredor INTEGER)");
    for (const KeptPlace& each : places)
        riders.run("INSERT INTO " + keptPlaces + " (fitxer,esprint,lloc,corredor) VALUES (?,?,?,?)",
            {each.file, each.sprint, each.place, each.rider});
}

QString returnPlaces(platform::Transaction& riders)
{
    if (!riders.database().hasTable(keptPlaces))
        return {};
    std::map<QString, std::vector<Returning>> byFile;
    // Of several who had one place, one after the other, it is the last one's, whether he comes back or not.
    riders.database().each("SELECT fitxer,esprint,lloc,dorsal FROM " + keptPlaces + " AS kept JOIN " + tables::riders
            + " AS rider ON rider.id=corredor WHERE dorsal>0 AND kept.id IN (SELECT max(id) FROM " + keptPlaces
            + " GROUP BY fitxer,esprint,lloc) ORDER BY kept.id",
        {}, [&](const platform::Row& row) {
            byFile[row.text(0)].push_back({row.number(1), size_t(row.number(2)), row.number(3)});
        });
    EmptiedPlaces::ByPass taken;
    for (const auto& [file, returning] : byFile) {
        const QString path = platform::joined(platform::folderOf(riders.database().path()), file);
        if (!platform::exists(path))
            continue;
        platform::changeTogether(riders, {file});
        (file.endsWith(".pas", Qt::CaseInsensitive) ? returnToPass : returnToSprints)(path, returning, taken);
    }
    riders.run(
        "DELETE FROM " + keptPlaces + " WHERE corredor IN (SELECT id FROM " + tables::riders + " WHERE dorsal>0)");
    return taken.empty() ? QString() : text::placesAreTaken.with(listed(taken));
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

}
