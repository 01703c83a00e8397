#include "results/scoring/race_of_series.h"

#include "common/race/race_folder.h"
#include "common/series/series_record.h"
#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/clubs/team_table.h"
#include "racedata/conditions.h"
#include "racedata/entries/paired_riders.h"
#include "racedata/entries/withdrawals.h"
#include "results/run/classified_finish.h"
#include "results/scoring/race_scoring.h"
#include "setup/race/new_race.h"

namespace results {

using common::Competition;
using common::RegistreCursa;
using platform::joined;
using racedata::Rider;

namespace {

const QString pointsByHand = "puntsAdicionals";

/// None of a list that cannot be read, for which the race that comes back may be the cure.
std::vector<Rider> ridersWithPoints(const QString& folder)
{
    auto columns = racedata::KnownRider::columns();
    columns.push_back(racedata::findColumn<Rider>(pointsByHand));
    try {
        const platform::Database race(joined(folder, files::raceDatabase), platform::Database::Mode::readOnly);
        return racedata::readRows<Rider>(race, tables::riders, columns);
    } catch (const platform::Failure&) {
        return {};
    }
}

/// Those of the riders; teams have theirs from their file.
void keepPointsByHand(const QString& folder, const QString& returning)
{
    using racedata::KnownRider;
    const std::vector<Rider> riders = ridersWithPoints(folder);
    platform::Database race(joined(returning, files::raceDatabase));
    const racedata::PairedRiders pairs({riders.begin(), riders.end()}, KnownRider::allOf(race, tables::riders),
        racedata::PairedRiders::Lists::ofOneRace);
    platform::Transaction transaction(race);
    for (const Rider& rider : riders)
        if (const auto row = pairs.rowOf(rider.id))
            racedata::posaCamp(
                transaction, tables::riders, pointsByHand, rider.puntsAdicionals, racedata::Condition::rider(*row));
    transaction.commit();
}

}

void joinSeries(common::Race& race)
{
    const Competition competition = common::competitionIn(race.folderAround(), race.installation().folders());
    if (competition == Competition::oneDay)
        return;
    const bool isNew = race.record().competition() != competition;
    if (isNew)
        race.changeRecord([&](RegistreCursa& record) { record.setCompetition(competition); });
    racedata::takePlaceInSeries(race);
    if (!isNew)
        return;
    setup::takeTeamRule(race);
    // In a series by points the operator is told that it has given none.
    const bool hasPlaces = racedata::countRows(race.database(), tables::riders, {"clasificacio>0", {}}) > 0;
    if (hasPlaces && common::isOfSeriesByTime(race) && !common::wasClassified(race.folder()))
        noteClassifiedFinish(race);
}

bool lacksScoring(const RegistreCursa& returning, const QString& folder, const common::Installation& installation)
{
    // Its record may still call it a race of one day, as it came back before and nobody has opened it since.
    const Competition competition = common::competitionIn(platform::folderOf(folder), installation.folders());
    return competition == Competition::challenge && !returning.isChallenge() && common::recordIn(folder);
}

void keepScoring(const QString& folder, const QString& returning)
{
    using R = RegistreCursa;
    const QString path = joined(returning, files::raceRecord);
    const QByteArray bytes = platform::readBytes(path).value();
    const R here = common::recordIn(folder).value();
    R record = R::read(bytes);
    for (const auto scale : {&R::fitxerPuntsChallenge, &R::fitxerPuntsCursa})
        record.*scale = here.*scale;
    for (const auto number : {&R::puntsRepartits, &R::provesPuntuables, &R::modePuntsIndividuals, &R::modePuntsEquips,
             &R::xifraRepte1, &R::xifraRepte2, &R::prioritatPuntuacio})
        record.*number = here.*number;
    platform::writeBytes(path, record.writtenInto(bytes));
    for (const QString& name : {QString(groupScalesName), files::teamPoints})
        if (platform::exists(joined(folder, name)))
            platform::copyFile(joined(folder, name), joined(returning, name));
    keepPointsByHand(folder, returning);
}

}
