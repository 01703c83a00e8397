#include "racedata/masters/passed_riders.h"

#include "common/stored_names.h"
#include "common/values/names.h"
#include "racedata/entries/identities.h"

namespace racedata {

namespace {

QString codeKey(const QString& code)
{
    return code.trimmed().toUpper();
}

QString licenceOf(const Rider& rider)
{
    return isMakeshift(rider.llicencia) ? QString() : codeKey(rider.llicencia);
}

/// Who was entered in a hurry is "Corredor, Desconocido".
bool isNamed(const Rider& rider)
{
    return !rider.cognom1.trimmed().isEmpty() && rider.nom != u"Desconocido";
}

QString fullNameKey(const Rider& rider)
{
    return common::nameKey((rider.cognom1 + u' ' + rider.cognom2 + u' ' + rider.nom).simplified());
}

/// Empty where only his name is known.
QString yearOfBirth(const Rider& rider)
{
    constexpr int nation = 3, year = 4;
    const bool hasBirth = isMakeshift(rider.codiUCI) && rider.codiUCI.front().isLetter();
    return hasBirth ? rider.codiUCI.mid(nation, year) : QString();
}

void note(QMultiHash<QString, int>& ids, const QString& key, int id)
{
    if (!key.isEmpty())
        ids.insert(key, id);
}

}

QString identityOf(const Rider& rider)
{
    return isMakeshift(rider.DNI) && isNamed(rider) ? QString() : codeKey(rider.DNI);
}

QString personKey(const Rider& rider)
{
    if (const QString identity = identityOf(rider); !identity.isEmpty())
        return identity;
    if (const QString licence = licenceOf(rider); !licence.isEmpty())
        return "L\t" + licence;
    return fullNameKey(rider) + u'\t' + yearOfBirth(rider);
}

std::optional<Rider> findSamePerson(
    const platform::Database& database, const QString& table, Field key, const Rider& rider)
{
    const QString& number = key == Field::DNI ? rider.DNI : rider.llicencia;
    const auto found = findRider(database, table, key, number);
    return found && isMakeshift(number) && fullNameKey(*found) != fullNameKey(rider) ? std::nullopt : found;
}

KnownRiders::KnownRiders(const platform::Database& database, const QString& table)
{
    const auto columns = columnsNamed<Rider>({"DNI", "llicencia", "codiUCI", "nom", "cognom1", "cognom2"});
    Rider rider;
    database.each(selectStatement(table, columns), {}, [&](const platform::Row& row) {
        takeRow(row, columns, rider);
        add(rider);
    });
}

QList<int> KnownRiders::rowsOf(const Rider& rider) const
{
    if (const QString identity = identityOf(rider); !identity.isEmpty())
        return byIdentity_.values(identity);
    const auto id = findWithoutIdentity(rider);
    return id ? QList<int>{*id} : QList<int>();
}

std::optional<int> KnownRiders::findWithoutIdentity(const Rider& rider) const
{
    if (const auto id = byLicence_.constFind(licenceOf(rider)); id != byLicence_.cend())
        return *id;
    const QString born = yearOfBirth(rider);
    for (const int id : byName_.values(fullNameKey(rider)))
        if (const QString year = births_.value(id); born.isEmpty() || year.isEmpty() || born == year)
            return id;
    return {};
}

void KnownRiders::add(const Rider& rider)
{
    note(byIdentity_, identityOf(rider), rider.id);
    note(byLicence_, licenceOf(rider), rider.id);
    note(byName_, fullNameKey(rider), rider.id);
    births_.insert(rider.id, yearOfBirth(rider));
}

namespace {

/// Those of a master whose identity numbers were not known when they came in.
class Unnumbered {
public:
    Unnumbered(platform::Transaction& transaction, const QString& table)
        : transaction_(transaction)
        , table_(table)
    {
        for (const Rider& rider : readRows<Rider>(transaction, table, columns()))
            if (identityOf(rider).isEmpty()) {
                known_.add(rider);
                riders_.insert(rider.id, rider);
            }
    }

    /// One of them is this rider, and has his numbers from now on.
    bool takeNumbersOf(const Rider& rider)
    {
        const auto id = identityOf(rider).isEmpty() ? std::nullopt : known_.findWithoutIdentity(rider);
        if (!id || !riders_.contains(*id))
            return false;
        const Rider before = riders_.take(*id);
        Rider after = before;
        after.DNI = rider.DNI;
        if (licenceOf(before).isEmpty())
            after.llicencia = rider.llicencia;
        changeRow(transaction_, table_, before, after, columns());
        return true;
    }

private:
    static Columns<Rider> columns()
    {
        return columnsNamed<Rider>({"DNI", "llicencia", "codiUCI", "nom", "cognom1", "cognom2"});
    }

    platform::Transaction& transaction_;
    const QString& table_;
    KnownRiders known_;
    QHash<int, Rider> riders_;
};

}

Merged passaInscripcioAMaster(const platform::Database& race, const QString& masters, const QString& table,
    DorsalsDelMaster bibs, const Reached& reached)
{
    platform::Database database(masters);
    platform::Transaction transaction(database);
    const auto columns = columnsNamed<Rider>({"copa", "dorsal", "nom", "cognom1", "cognom2", "categoria", "llicencia",
        "DNI", "codiUCI", "abrClub", "club", "publicitat", "nacio", "nTransponder", "federado", "competicion",
        "federacio", "eMail", "mobil", "caducitat", "sexe"});
    KnownRiders known(transaction, table);
    Unnumbered unnumbered(transaction, table);
    Merged merged;
    auto riders = readRows<Rider>(race, tables::riders, columns, "ORDER BY id");
    for (qint64 done = 0; Rider & rider : riders) {
        if (reached && !reached(done++, qint64(riders.size())))
            return {};
        if (!known.rowsOf(rider).isEmpty())
            continue;
        if (unnumbered.takeNumbersOf(rider)) {
            ++merged.updated;
            known.add(rider);
            continue;
        }
        if (bibs == DorsalsDelMaster::cap || (bibs == DorsalsDelMaster::marcats && rider.copa != u"*"))
            rider.dorsal = 0;
        addRow(transaction, table, rider, columns);
        known.add(rider);
        ++merged.added;
    }
    if (reached && !reached(1, 1))
        return {};
    transaction.commit();
    return merged;
}

}
