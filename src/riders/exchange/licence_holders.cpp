#include "riders/exchange/licence_holders.h"

#include "racedata/entries/paired_riders.h"
#include "riders/exchange/identity_numbers.h"

namespace riders::imports {

using racedata::Condition;
using racedata::Rider;

LicenceHolders::LicenceHolders(const std::vector<racedata::MasterChoice>& masters)
{
    for (const racedata::MasterChoice& master : masters) {
        platform::Database database(master.path, platform::Database::Mode::readOnly);
        auto riders = rowsByIdentity(database, master.table);
        masters_.push_back({std::move(database), master.table, std::move(riders)});
    }
}

std::optional<Rider> LicenceHolders::withNumber(const QString& number, const common::CategorySet& categories) const
{
    for (const auto& [database, table, riders] : masters_) {
        if (auto holder = racedata::buscaCorredorInscripcio(database, table, number, categories))
            return holder;
        const Condition others = Condition::riders(riders.of(number)) && Condition::categories(categories);
        if (auto holder = racedata::findRider(database, table, others && Condition{"llicencia<>''", {}}))
            return holder;
    }
    return {};
}

std::optional<Rider> LicenceHolders::namedIn(const Rider& row) const
{
    const QString name = racedata::fullNameKey(row);
    for (const auto& [database, table, riders] : masters_)
        for (const Condition& who :
            {Condition::riders(riders.of(row.DNI)), Condition::equal("llicencia", row.llicencia)})
            for (Rider& holder : racedata::readRows<Rider>(
                     database, table, racedata::entryColumns(), who.where() + " ORDER BY id", who.values))
                if (racedata::canBeOneName(racedata::fullNameKey(holder), name))
                    return std::move(holder);
    return {};
}

}
