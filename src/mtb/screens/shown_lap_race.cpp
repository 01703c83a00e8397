#include "mtb/screens/shown_lap_race.h"

#include "common/stored_names.h"
#include "common/values/ordering.h"
#include "mtb/screens/shown_lists.h"
#include "mtb/screens/waiting_races.h"
#include "mtb/texts.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/files/record.h"
#include "platform/text/numbers.h"
#include "printing/print_language.h"
#include "racedata/bibs/bib_rules.h"
#include "racedata/timing/start_offsets.h"

#include <QFileInfo>

namespace mtb {

using platform::joined;

namespace {

/// What the lists show and are ranked by.
racedata::Columns<Rider> shownColumns(const common::RegistreCursa& record)
{
    auto columns = racedata::columnsNamed<Rider>({"retirat", "dorsal", "copa", "nom", "cognom1", "categoria", "club",
        "abrClub", "publicitat", "numCursa", "temps", "centesimes", "tempsTotal", "centesimesTotals", "arribada",
        "voltes", "nVoltes", "puntos", "Pllocs", "Sllocs", "noms", "difTemps"});
    for (const auto& key : common::Ordering::parse(record.ordreGeneral).keys)
        if (const auto* column = racedata::findColumn<Rider>(key.column);
            column && !std::ranges::count(columns, column))
            columns.push_back(column);
    return columns;
}

/// Without a selection each category is a page of its own.
setup::CategorySelection selectionOf(const QString& folder, const common::RegistreCursa& record)
{
    return setup::readSelection(joined(folder, files::categorySelection))
        .value_or(setup::eachCategoryAlone(common::CategorySet::parse(record.categoriesProva)));
}

/// None where the categories don't tell who rides in which.
setup::CategorySelection racesOf(const ShownLapRace& race)
{
    setup::CategorySelection races;
    if (!race.record.repeatsCategories())
        for (int number = 1; number <= race.setup.races; ++number)
            races.push_back({text::raceOfSplitEvent.with(number),
                racedata::categoriesCursa(race.record, race.setup.codiCombinacio(), number)});
    return races;
}

/// A relay team rides in the race of its first leg, whoever of it is on his lap.
void followFirstLegs(std::vector<Rider>& riders, const ShownLapRace& race)
{
    racedata::EntryRules event{.kind = race.kind, .areRacesTimedTogether = race.setup.races < 2};
    for (int number = 1; number <= race.setup.races; ++number)
        event.races.push_back({.number = number,
            .categories = racedata::categoriesCursa(race.record, race.setup.codiCombinacio(), number)});
    racedata::takeFromFirstLeg(riders, event);
}

QString fileOfScreen(const common::Folders& folders)
{
    return joined(folders.programa, "zuzazivRemota.txt");
}

}

RaceReader::RaceReader(const common::Installation& installation, QString folder)
    : installation_(installation)
    , folder_(std::move(folder))
{
}

std::optional<ShownLapRace> RaceReader::news()
{
    const QDateTime stored = QFileInfo(platform::realPath(joined(folder_, files::raceDatabase))).lastModified();
    const bool isFlagged = takeFlag();
    if (!isFlagged && stored_.isValid() && stored == stored_)
        return {};
    ShownLapRace race = read();
    stored_ = stored;
    return race;
}

/// It is taken back before the race is read, so that one which the console raises meanwhile still stands.
bool RaceReader::takeFlag()
{
    const QString path = joined(folder_, files::screenState);
    QStringList lines = platform::linesIn(path);
    if (lines.size() < 3)
        return false;
    voltaVista_ = int(platform::leadingNumber(lines[2]));
    expected_.clear();
    for (const QString& id : lines.sliced(3))
        expected_.insert(int(platform::leadingNumber(id)));
    if (platform::leadingNumber(lines[0]) != 1)
        return false;
    lines[0] = platform::numberLine(0);
    try {
        platform::writeRenewable(path, platform::bytesOf(lines));
    } catch (const platform::Failure&) {
        // A folder that may only be read has its flag up all the time, and is read each time.
    }
    return true;
}

ShownLapRace RaceReader::read() const
{
    const QString recordPath = joined(folder_, files::raceRecord);
    const QByteArray bytes = platform::readBytes(recordPath).value_or(QByteArray());
    platform::record::demandLength(recordPath, bytes, common::RegistreCursa::length);

    ShownLapRace race{.folder = folder_, .record = common::RegistreCursa::read(bytes)};
    race.kind = installation_.kindOf(race.record);
    race.titles = common::PrintTitles::read(printing::directoriIdioma(race.record, installation_.folders()));
    race.setup = racedata::readLapSetup(racedata::ownLapSetup(folder_))
                     .value_or(racedata::LapSetup::ofKidsEvent(race.record, race.kind));
    race.categories = setup::dividedByRaces(selectionOf(folder_, race.record), racesOf(race));
    race.voltaVista = voltaVista_;
    const platform::Database database(joined(folder_, files::raceDatabase), platform::Database::Mode::readOnly);
    race.riders = racedata::readRows<Rider>(database, tables::riders, shownColumns(race.record), " WHERE dorsal>0");
    followFirstLegs(race.riders, race);
    std::erase_if(race.riders, [](const Rider& rider) { return rider.retirat == racedata::Status::withdrawn; });
    const auto onTheirWay = std::ranges::stable_partition(race.riders, [](const Rider& r) { return r.arribada > 0; });
    std::ranges::copy_if(
        onTheirWay, std::back_inserter(race.expected), [&](const Rider& r) { return expected_.contains(r.id); });
    race.riders.erase(onTheirWay.begin(), onTheirWay.end());
    const WaitingRaces waiting(folder_, race.setup, race.record.repeatsCategories());
    std::erase_if(race.riders, [&](const Rider& rider) { return waiting.have(rider); });
    posaLlocsCategories(race);
    return race;
}

QString llegeixCursaPantalla(const common::Folders& folders)
{
    return platform::linesIn(fileOfScreen(folders)).value(0);
}

void desaCursaPantalla(const common::Folders& folders, const QString& raceFolder)
{
    platform::writeLines(fileOfScreen(folders), {raceFolder});
}

}
