#include "screens/hand_off.h"

#include "challenge/lists/rider_lists.h"
#include "common/series/series_record.h"
#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/backups.h"
#include "racedata/bibs/bib_rules.h"
#include "racedata/copies.h"
#include "racedata/event_race.h"
#include "racedata/ranking/ranking.h"
#include "racedata/timing/start_offsets.h"
#include "results/run/classification_run.h"
#include "screens/kind_rules.h"
#include "screens/texts.h"

namespace screens {

using platform::joined;
using platform::Transaction;
using racedata::columnsNamed;
using racedata::Rider;

namespace {

racedata::Columns<Rider> generalColumns()
{
    auto columns = racedata::standingsColumns();
    for (const auto* column : columnsNamed<Rider>({"numCursa", "temps", "centesimes", "puntometroEta", "ultimaClas",
             "tempsGen", "centesimesGen", "puntometroGen"}))
        columns.push_back(column);
    return columns;
}

/// The standings before this race, and this race.
Rider shownStanding(const challenge::RiderStanding& standing)
{
    const challenge::RiderResult& today = standing.results.back();
    const common::RaceTime time = today.time + today.penalty - today.bonus;
    Rider rider = standing;
    rider.temps = time.text();
    rider.centesimes = today.thousandths;
    rider.puntometroEta = today.placeValue;
    rider.tempsTotal = (common::RaceTime::storedOrZero(standing.tempsTotal) - time).text();
    rider.centesimesTotals -= today.thousandths;
    rider.puntometro = standing.puntometre - today.placeValue;
    return rider;
}

/// The screens find the race itself by `camiCursa`. Its new record tells them to take all the rest anew.
void copyRecords(const HandOff& race, const QString& folder)
{
    common::RegistreCursa record = race.record;
    record.camiCursa = race.raceFolder;
    // `arribada` holds the places there: the last one to arrive, who wins an elimination, has the lowest.
    record.ordreGeneral.replace("[arribada] DESC", "clasificacio", Qt::CaseInsensitive);
    if (const QString series = joined(platform::folderOf(race.raceFolder), files::seriesRecord);
        record.isInSeries() && platform::exists(series))
        platform::copyFile(series, joined(folder, files::seriesRecord));
    const auto stored = platform::readBytes(joined(race.raceFolder, files::raceRecord));
    platform::writeBytes(
        joined(folder, files::raceRecord), record.writtenInto(stored.value_or(common::RegistreCursa::empty())));
}

void writeOneByOne(const HandOff& race, const QString& folder)
{
    race.oneByOne->riders.write(folder, race.at);
    const QString clock = joined(folder, clockFile(race.at.serie));
    if (race.oneByOne->clock)
        race.oneByOne->clock->write(clock);
    else
        common::ClockStart::writeStopped(clock, 5);
}

/// The screens then show it as if it were the whole event.
void narrowTo(const racedata::EventRace& race, common::RegistreCursa& record)
{
    constexpr int longestTitle = 66;
    const QString which = " · " + racedata::nameOfRace(race.number, false);
    record.titolCursa = record.titolCursa.trimmed().left(longestTitle - which.size()) + which;
    record.categoriesProva = race.categories.text();
    record.numGrups = 0;
}

/// The screens then show one race after the other.
void splitInto(int races, const common::Race& event, common::RegistreCursa& record)
{
    record.numGrups = record.particioProves = races;
    for (int number = 1; number <= races; ++number)
        record.grup(number).categories = racedata::EventRace::of(event, number).categories.text();
}

/// A relay team is shown in the race and in the group of its first leg, whoever of it has come in.
void followFirstLegs(Transaction& screens, const common::Race& race)
{
    const auto columns = columnsNamed<Rider>({"dorsal", "copa", "categoria", "numCursa"});
    const auto members = racedata::readRows<Rider>(screens, shownRace, columns);
    auto teams = members;
    racedata::takeFromFirstLeg(teams, racedata::EntryRules::of(race));
    racedata::changeRows(screens, shownRace, members, teams, columns);
}

void setScreenUp(const HandOff& race, const QString& folder)
{
    ScreenSettings settings = ScreenSettings::read(folder, race.at.point).value_or(ScreenSettings());
    if (race.at.point == 0 && rules::beginInFirstLayout.holdsFor(race.kind))
        settings.layout = 0;
    if (race.at.point == 0 && rules::beginInSecondLayout.holdsFor(race.kind))
        settings.layout = 1;
    settings.showsArrivals = race.showsArrivals;
    settings.write(folder, race.at.point);
}

}

Results asOnPaper(const common::Race& race)
{
    return
        [&installation = race.installation(), folder = race.folder()](const platform::Database&, Transaction& screens) {
            const common::Race own(installation, folder);
            placedAs(results::ClassificationRun(own).asItStands(own.database()))(own.database(), screens);
        };
}

Results placedBy(std::function<bool(Rider&)> place, int point)
{
    return [place = std::move(place), point](const platform::Database& race, Transaction& screens) {
        racedata::buidarTaula(screens, shownRace);
        racedata::copiaInscripcioBase(race, tables::riders, screens, shownRace, point, place);
    };
}

Results placedAs(std::vector<Rider> ranked)
{
    QHash<int, Rider> byId;
    for (Rider& rider : ranked)
        byId.insert(rider.id, std::move(rider));
    return placedBy([byId = std::move(byId)](Rider& rider) {
        if (const auto placed = byId.find(rider.id); placed != byId.end())
            rider = *placed;
        else
            rider.clasificacio = rider.ClasCat = 0;
        return true;
    });
}

Results asStored()
{
    return placedBy([](Rider&) { return true; });
}

Results ofTrackEvent(const QString& table, const racedata::PointsRules& rules, racedata::TrackScreen when)
{
    return [table, rules, when](const platform::Database& race, Transaction& screens) {
        racedata::copiaResultatsPista(race, table, screens, rules, when);
    };
}

HandOff HandOff::of(const common::Race& race, Results results, std::optional<int> raceOfEvent)
{
    HandOff handOff;
    handOff.installation = &race.installation();
    handOff.raceFolder = race.folder();
    handOff.record = race.record();
    handOff.kind = race.kind();
    handOff.results = std::move(results);
    handOff.hasGeneral = handOff.record.numEtapa > 1 && common::isOfSeriesByTime(race);
    if (!raceOfEvent)
        return handOff;
    // One list can't show races of several types.
    const bool haveOwnTypes = rules::racesHaveOwnTypes.holdsFor(handOff.kind.category);
    const int number = haveOwnTypes ? std::max(*raceOfEvent, 1) : *raceOfEvent;
    if (haveOwnTypes)
        racedata::posaTipusCursa(handOff.record, race.installation(), number);
    const int races = racedata::racesOf(handOff.record, handOff.kind);
    // Where categories ride in several races, the screen itself offers them.
    if (races < 2 || handOff.record.repeatsCategories())
        return handOff;
    if (number > 0)
        narrowTo(racedata::EventRace::of(race, number), handOff.record);
    else
        splitInto(races, race, handOff.record);
    return handOff;
}

/// As on paper, but for those who are still on the road.
std::vector<Rider> HandOff::general(const Transaction& screens, Earlier& earlier) const
{
    const auto columns = columnsNamed<Rider>(
        {"DNI", "retirat", "tempsTotal", "centesimesTotals", "bonifTemps", "puntometro", "clasificacio"});
    const common::Series series(*installation, platform::folderOf(raceFolder));
    if (!earlier)
        earlier.emplace(series, record.numEtapa);
    const auto [standings, divided]
        = earlier->with(series, raceFolder, racedata::readRows<Rider>(screens, shownRace, columns));
    std::vector<Rider> riders;
    for (const challenge::Course course : challenge::coursesOf(divided))
        for (const auto& placed : challenge::classificacioGeneral(standings, course))
            if (placed->results.back().outcome != challenge::Outcome::notArrived) {
                riders.push_back(shownStanding(*placed.entry));
                riders.back().numCursa = int(course);
            }
    racedata::acumulaGeneral(riders);
    return riders;
}

QStringList HandOff::write(Extent extent) const
{
    Earlier earlier;
    return write(extent, earlier);
}

std::optional<platform::Failure> HandOff::fillTables(const QString& folder, Extent extent, Earlier& earlier) const
{
    platform::Database screens(joined(folder, files::raceDatabase));
    const platform::Database race(joined(raceFolder, files::raceDatabase), platform::Database::Mode::readOnly);
    Transaction transaction(screens);
    results(race, transaction);
    if (rules::isRelay.holdsFor(kind))
        followFirstLegs(transaction, common::Race(*installation, raceFolder));
    std::vector<Rider> standings;
    std::optional<platform::Failure> withoutGeneral;
    try {
        if (extent != Extent::results)
            earlier.reset();
        if (hasGeneral)
            standings = general(transaction, earlier);
    } catch (const platform::Failure& failure) {
        withoutGeneral = failure;
    }
    racedata::buidarTaula(transaction, shownGeneral);
    const auto columns = generalColumns();
    for (Rider& rider : standings)
        racedata::addRow(transaction, shownGeneral, rider, columns);
    transaction.commit();
    return withoutGeneral;
}

QStringList HandOff::write(Extent extent, Earlier& earlier) const
{
    const QString folder = installation->folders().transferencia;
    if (!platform::isFolder(folder))
        throw platform::Failure(text::displayFolderMissing.with(folder));
    const auto withoutGeneral = fillTables(folder, extent, earlier);
    if (oneByOne)
        writeOneByOne(*this, folder);
    if (extent == Extent::opening)
        setScreenUp(*this, folder);
    if (extent != Extent::results)
        copyRecords(*this, folder);
    ScreenState{true, at.serie > 0 ? at.serie : at.point, extent != Extent::results}.write(folder);
    if (withoutGeneral)
        throw *withoutGeneral;
    return extent != Extent::results && earlier ? earlier->remarks() : QStringList();
}

void Feed::send(HandOff handOff, Extent extent)
{
    if (extent == Extent::results && handOff.hasGeneral && !hasGeneral_)
        extent = Extent::withGeneral;
    hasGeneral_ = true;
    const auto remarks = std::make_shared<QStringList>();
    const auto write = [this, extent, remarks, number = ++newest_, handOff = std::move(handOff)] {
        if (number == newest_ || extent != Extent::results)
            *remarks = handOff.write(extent, earlier_);
    };
    worker_.run(write, [this, extent, remarks](const QString& failure) {
        if (!failure.isEmpty() && extent != Extent::results)
            hasGeneral_ = false;
        Q_EMIT written(extent, failure, *remarks);
    });
}

}
