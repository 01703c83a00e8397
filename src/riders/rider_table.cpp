#include "riders/rider_table.h"

#include "common/series/series_record.h"
#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "racedata/backups.h"
#include "racedata/entries/lost_laps.h"
#include "racedata/entries/registration.h"
#include "riders/texts.h"

namespace riders {

using racedata::Masters;

QString titleOfMaster(const QString& nom)
{
    for (const auto& master : racedata::masterTables())
        if (master.nom == nom)
            return master.title.trimmed();
    return text::masterChallenge.trimmed();
}

RiderTable::RiderTable(std::shared_ptr<common::Race> race, OtherStages others)
    : race_(std::move(race))
    , otherStages_(others)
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

int RiderTable::season() const
{
    if (race_)
        return race_->record().season();
    common::RegistreCursa next;
    next.categoriaCursa = common::readSeriesRecord(platform::folderOf(database().path())).categoriaChallenge;
    return next.season();
}

racedata::Rider RiderTable::stored(int id) const
{
    const auto rider = racedata::findRider(database(), name_, id);
    if (!rider)
        throw platform::Failure(text::riderIsGone);
    return *rider;
}

void RiderTable::backUp(platform::Transaction& transaction) const
{
    if (!race_ || !racedata::isEmptied(transaction))
        racedata::copiaSeguretatTaula(transaction, name_, racedata::automaticBackup);
}

void RiderTable::enter(platform::Transaction& transaction, racedata::Rider& rider) const
{
    racedata::afegeixCorredor(transaction, name_, rider);
    if (race_)
        racedata::loseLapsOfMost(transaction, *race_, rider);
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
