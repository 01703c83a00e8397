#include "riders/exchange/licence_holders.h"

#include "racedata/entries/paired_riders.h"
#include "racedata/entries/same_person.h"
#include "racedata/entries/tidied.h"
#include "riders/exchange/identity_numbers.h"

#include <algorithm>

namespace riders::imports {

using racedata::Condition;
using racedata::Rider;

namespace {

/// "Marc" is no misspelt "Mar" then.
bool areOfOtherSex(const Rider& holder, const Rider& row)
{
    return !row.sexe.isEmpty() && racedata::isWoman(holder) != racedata::isWoman(row);
}

/// "Leo" is no misspelt "Teo" then.
bool haveOtherUciIds(const Rider& holder, const Rider& row)
{
    return racedata::isUciId(holder.llicencia) && racedata::isUciId(row.llicencia) && holder.llicencia != row.llicencia;
}

/// With one number: relatives have other names, or at least other ages.
bool areOnePerson(const Rider& holder, const Rider& row)
{
    const QString itsName = racedata::fullNameKey(holder), name = racedata::fullNameKey(row);
    const bool mayBeMisspelt = !areOfOtherSex(holder, row) && !haveOtherUciIds(holder, row);
    return !racedata::areOfOtherAges(racedata::KnownRider(holder), racedata::KnownRider(row))
        && (itsName == name || (mayBeMisspelt && racedata::canBeOneName(itsName, name)));
}

}

LicenceHolders::LicenceHolders(const std::vector<racedata::MasterChoice>& masters)
{
    for (const racedata::MasterChoice& master : masters) {
        platform::Database database(master.path, platform::Database::Mode::readOnly);
        auto riders = rowsByIdentity(database, master.table);
        masters_.push_back({std::move(database), master.table, std::move(riders)});
    }
}

std::vector<Rider> LicenceHolders::withNumber(const QString& written, const common::CategorySet& categories) const
{
    const QString number = racedata::withoutGroups(written);
    for (const auto& [database, table, riders] : masters_) {
        const Condition theirs = Condition::riders(riders.of(number)) && Condition::categories(categories)
            && Condition{"llicencia<>''", {}};
        auto holders = racedata::readRows<Rider>(
            database, table, racedata::entryColumns(), theirs.where() + " ORDER BY id", theirs.values);
        if (const auto holder = racedata::buscaCorredorInscripcio(database, table, number, categories)) {
            const auto place = std::ranges::find(holders, holder->id, &Rider::id);
            if (place == holders.end()) // it is his bib or licence
                return {*holder};
            std::rotate(holders.begin(), place, place + 1);
        }
        std::vector<Rider> people;
        for (const Rider& holder : holders)
            if (std::ranges::none_of(people, [&](const Rider& each) { return areOnePerson(each, holder); }))
                people.push_back(holder);
        if (!people.empty())
            return people;
    }
    return {};
}

std::optional<Rider> LicenceHolders::namedIn(const Rider& row) const
{
    const QString name = racedata::fullNameKey(row);
    std::optional<Rider> alike;
    for (const auto& [database, table, riders] : masters_)
        for (const Condition& who : {Condition::riders(riders.of(row.DNI)),
                 Condition::equal("llicencia", racedata::withoutGroups(row.llicencia))})
            for (Rider& holder : racedata::readRows<Rider>(
                     database, table, racedata::entryColumns(), who.where() + " ORDER BY id", who.values)) {
                if (!areOnePerson(holder, row))
                    continue;
                if (racedata::fullNameKey(holder) == name)
                    return std::move(holder);
                if (!alike)
                    alike = std::move(holder);
            }
    return alike;
}

std::optional<Rider> LicenceHolders::complete(Rider& row) const
{
    const auto holder = namedIn(row);
    if (!holder)
        return {};
    racedata::fillIn(row.codiUCI, holder->codiUCI);
    racedata::fillIn(row.sexe, racedata::isWomens(holder->categoria) ? "F" : holder->sexe);
    const bool isNamedSo = racedata::fullNameKey(*holder) == racedata::fullNameKey(row); // and no brother's
    if (isNamedSo && racedata::repeatsIdentity(row.llicencia, row) && racedata::isOwnNumber(holder->llicencia))
        row.llicencia = holder->llicencia; // the sheet had none
    return holder;
}

bool LicenceHolders::isRowOf(const Rider& holder, const Rider& row) const
{
    const auto named = namedIn(row);
    return named ? areOnePerson(*named, holder)
                 : !racedata::areParentAndChild(racedata::KnownRider(holder), racedata::KnownRider(row));
}

}
