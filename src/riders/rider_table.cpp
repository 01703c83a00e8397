#include "riders/rider_table.h"

#include "common/stored_names.h"
#include "racedata/backups.h"
#include "racedata/bibs/kept_places.h"
#include "racedata/entries/lost_laps.h"
#include "racedata/entries/paired_riders.h"
#include "racedata/entries/registration.h"
#include "racedata/ranking/sprints_by_race.h"
#include "riders/texts.h"
#include "setup/scales/special_scales.h"

namespace riders {

using racedata::KnownRider;
using racedata::Masters;

namespace {

/// Whoever was entered since the copy goes without what he won, where the copy has somebody else under his bib.
QString leaveBibsToCopy(platform::Transaction& transaction, const RiderTable& list, const QString& backup)
{
    if (!transaction.database().hasTable(backup))
        return {};
    const racedata::PairedRiders pairs(KnownRider::allOf(transaction, list.name()),
        KnownRider::allOf(transaction, backup), racedata::PairedRiders::Lists::ofOneRace);
    QList<int> leaving;
    transaction.database().each(QString("SELECT id FROM %1 WHERE id NOT IN (SELECT id FROM %2) AND dorsal>0 AND dorsal "
                                        "IN (SELECT dorsal FROM %2)")
                                    .arg(platform::quotedName(list.name()), platform::quotedName(backup)),
        {}, [&](const platform::Row& row) {
            if (!pairs.rowOf(row.number(0)))
                leaving.append(row.number(0));
        });
    return racedata::esborraInscrits(transaction, list.name(), racedata::Condition::riders(leaving));
}

}

QString titleOfMaster(const QString& nom)
{
    for (const auto& master : racedata::masterTables())
        if (master.nom == nom)
            return master.title.trimmed();
    return text::masterChallenge.trimmed();
}

RiderTable::RiderTable(std::shared_ptr<common::Race> race)
    : race_(std::move(race))
    , name_(tables::riders)
    , title_(text::inscripcioCursa.trimmed())
{
}

RiderTable::RiderTable(std::shared_ptr<Masters> masters, const QString& name, const QString& title)
    : masters_(std::move(masters))
    , name_(name)
    , title_(title)
{
}

RiderTable::RiderTable(std::shared_ptr<Masters> masters)
    : RiderTable(std::move(masters), racedata::principalMaster, racedata::masterTables().front().title.trimmed())
{
}

RiderTable::RiderTable(const racedata::MasterChoice& choice, std::shared_ptr<Masters> general)
    : RiderTable(choice.path == general->path() ? std::move(general) : std::make_shared<Masters>(choice.path),
        choice.table, titleOfMaster(choice.nom))
{
}

bool RiderTable::isSameAs(const RiderTable& other) const
{
    return database().path() == other.database().path() && name_ == other.name_;
}

void RiderTable::enter(platform::Transaction& transaction, racedata::Rider& rider) const
{
    racedata::afegeixCorredor(transaction, name_, rider);
    if (race_)
        racedata::loseLapsOfMost(transaction, *race_, rider);
}

QString RiderTable::recuperaCopiaSeguretat(const QString& backup) const
{
    QStringList remarks;
    const auto restore = [&](platform::Transaction& transaction) {
        remarks.append(racedata::recuperaCopiaSeguretat(transaction, name_, backup));
    };
    if (race_) {
        using common::Change;
        race_->store(Change::riders | Change::finishes | Change::places, [&](platform::Transaction& transaction) {
            remarks.append(leaveBibsToCopy(transaction, *this, backup));
            racedata::FilesByBib files(transaction);
            restore(transaction);
            remarks << files.follow() << racedata::returnPlaces(transaction)
                    << racedata::givePointsOfSprints(transaction, *race_, setup::sprintScale(race_->installation()));
        });
    } else {
        masters_->store(restore);
    }
    remarks.removeAll({});
    return remarks.join(u'\n');
}

std::vector<int> RiderTable::idsWithSurname(const QString& beginning) const
{
    if (masters_)
        return masters_->idsWithSurname(beginning, name_);
    return beginning.trimmed().isEmpty()
        ? std::vector<int>()
        : racedata::SurnameIndex::read(race_->database(), name_).beginningWith(beginning);
}

}
