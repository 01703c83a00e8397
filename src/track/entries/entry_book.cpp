#include "track/entries/entry_book.h"

#include "common/stored_names.h"
#include "common/values/names.h"
#include "platform/failure.h"
#include "racedata/entries/paired_riders.h"
#include "racedata/track/event_entries.h"
#include "riders/texts.h"
#include "track/texts.h"

#include <QSet>

#include <algorithm>

namespace track {

void sortEntries(Entrants& entrants, EntryBook::Order order)
{
    using enum EntryBook::Order;
    const auto keyOf = [order](const Entrant& each) {
        const QString first = order == category ? each.categoria : order == sponsor ? each.publicitat : QString();
        return std::tuple(order == dorsal ? each.dorsal : 0, common::nameKey(first), common::nameKey(each.cognom1),
            common::nameKey(each.cognom2), common::nameKey(each.nom));
    };
    std::vector<std::pair<decltype(keyOf({})), size_t>> keys;
    for (const Entrant& entrant : entrants)
        keys.emplace_back(keyOf(entrant), keys.size());
    std::sort(keys.begin(), keys.end());
    Entrants sorted;
    for (const auto& [key, row] : keys)
        sorted.push_back(std::move(entrants[row]));
    entrants = std::move(sorted);
}

void EntryBook::read()
{
    // Nothing of another event stays on show when this one cannot be read.
    entered_.clear();
    others_.clear();
    const platform::Database& database = meeting_.race().database();
    entered_ = racedata::readEntrants(database, meeting_.event().clau);
    sortEntries(entered_, order_);

    static const auto columns = racedata::columnsNamed<Standing>({"DNI", "dorsal", "nom", "cognom1", "cognom2"});
    registered_ = racedata::readRows<Standing>(database, tables::riders, columns, "ORDER BY dorsal,id");
    const auto keyOf = [](const auto& rider) { return rider.DNI.toUpper() + u'\t' + racedata::fullNameKey(rider); };
    QSet<QString> identities;
    for (const Entrant& entrant : entered_)
        identities.insert(keyOf(entrant));
    std::copy_if(registered_.begin(), registered_.end(), std::back_inserter(others_),
        [&](const Standing& rider) { return !identities.contains(keyOf(rider)); });
}

void EntryBook::sortBy(Order order)
{
    order_ = order;
    sortEntries(entered_, order);
}

QString EntryBook::registeredAs(int dorsal) const
{
    // Of several riders with one bib, the first who is not entered yet.
    for (const Standings* riders : {&others_, &registered_})
        for (const Standing& rider : *riders)
            if (rider.dorsal == dorsal)
                return rider.DNI;
    throw platform::Failure(text::corredorNoEstaInscritInscripcioGeneral);
}

QStringList EntryBook::alsoRegisteredAs(int dorsal, const QString& DNI) const
{
    QStringList names;
    for (const Standing& rider : others_)
        if (rider.dorsal == dorsal && rider.DNI != DNI && !isMadison())
            names.append(common::shownName(rider));
    return names;
}

std::optional<int> EntryBook::enter(const QString& DNI, int dorsal, bool ownBibs)
{
    const std::optional<int> waitingPartner = isMadison() ? lowestSingleBib() : std::nullopt;
    int given = 0;
    store([&](platform::Transaction& transaction) {
        const QString fault = racedata::faultOfIdentity(transaction, DNI);
        if (fault.isEmpty() && racedata::buscaCorredorProva(transaction, meeting_.event().clau, DNI))
            throw platform::Failure(text::corredorJaEstaInscritProva);
        given = racedata::insereixCorredorProva(transaction, meeting_.race(), meeting_.event().clau, DNI, dorsal);
    });
    if (!ownBibs && isMadison())
        return waitingPartner.value_or(given);
    return ownBibs || given != dorsal ? std::optional(given) : std::nullopt;
}

QString EntryBook::remove(const QString& DNI)
{
    QString remark;
    store([&](platform::Transaction& transaction) {
        remark = racedata::esborraCorredorProva(transaction, meeting_.event().clau, DNI);
    });
    return remark;
}

const Entrant* EntryBook::holderOf(int dorsal, const QString& butFor) const
{
    const auto holder = std::find_if(entered_.begin(), entered_.end(),
        [&](const Entrant& each) { return each.dorsal == dorsal && each.DNI != butFor; });
    return dorsal == 0 || isMadison() || holder == entered_.end() ? nullptr : &*holder;
}

std::optional<int> EntryBook::freeBibFrom(int dorsal) const
{
    return racedata::freeEventBib(meeting_.race().database(), meeting_.event().clau, dorsal);
}

QString EntryBook::changeBib(const QString& DNI, int dorsal)
{
    QString remark;
    store([&](platform::Transaction& transaction) {
        if (!racedata::buscaCorredorProva(transaction, meeting_.event().clau, DNI))
            throw platform::Failure(text::riderIsGone);
        remark = racedata::canviaDorsalProva(transaction, meeting_.event().clau, DNI, dorsal);
    });
    return remark;
}

std::vector<EntryBook::Unpaired> EntryBook::close()
{
    QStringList madisons = meeting_.keys();
    madisons.removeIf([](const QString& key) { return racedata::disciplineOf(key) != Discipline::Name::madison; });
    std::vector<Unpaired> unpaired;
    if (madisons.isEmpty())
        return unpaired;
    store([&](platform::Transaction& transaction) {
        for (const QString& madison : madisons)
            racedata::changeEvent(transaction, madison, [&](Entrants& entrants) {
                racedata::formaParelles(entrants);
                if (const auto bibs = racedata::unpairedBibs(entrants); !bibs.empty())
                    unpaired.push_back({madison, bibs});
            });
    });
    return unpaired;
}

void EntryBook::store(const std::function<void(platform::Transaction&)>& work)
{
    meeting_.race().store(common::Change::riders, work);
    read();
}

std::optional<int> EntryBook::lowestSingleBib() const
{
    for (const int dorsal : racedata::unpairedBibs(entered_))
        if (std::count_if(entered_.begin(), entered_.end(), [&](const Entrant& e) { return e.dorsal == dorsal; }) == 1)
            return dorsal;
    return {};
}

}
