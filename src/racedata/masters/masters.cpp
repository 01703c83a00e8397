#include "racedata/masters/masters.h"

#include "common/stored_names.h"
#include "common/values/names.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/texts.h"

#include <QRegularExpression>

#include <algorithm>

namespace racedata {

using platform::Database;

namespace {

QString mastersFile(const common::Installation& installation)
{
    return platform::joined(installation.folders().masters, files::mastersDatabase);
}

/// Settings and windows call it by the name of its table, in both languages.
MasterTable byKindOfRace(const char16_t* table)
{
    const platform::Text name{0, table, table};
    return {name, name, name};
}

}

const std::vector<MasterTable>& masterTables()
{
    static const std::vector<MasterTable> tables = {
        {principalMaster, "Master_Principal", text::masterPrincipal},
        {"MasterTORV", "Master T.O.R.V.", text::masterTorv},
        {"MasterTarvenca", "Master Tarvenca", text::masterFederacioTarvenca},
        {"MasterBalear", "Master Balear", text::masterFederacioBalear},
        {"MasterMadrileña", "Master Madrileña", text::masterFederacioMadrilenya},
        {"MasterVasco", "Master Vasco", text::masterFederacioVasca},
        byKindOfRace(u"Master_BTT"),
        byKindOfRace(u"Master_Elites"),
        byKindOfRace(u"Master_Juniors"),
        byKindOfRace(u"Master_Cadetes"),
        byKindOfRace(u"Master_Feminas"),
        byKindOfRace(u"Master_M30_Seniors"),
        byKindOfRace(u"Master_Veteranos"),
        byKindOfRace(u"Master_Infantiles"),
        byKindOfRace(u"Master_CicloCros"),
        byKindOfRace(u"Master_Descenso"),
        {"masterGenerico", "Master Generico", text::masterOfAnotherFederation},
    };
    return tables;
}

MasterChoice masterNamed(const common::Installation& installation, const QString& nom)
{
    const auto& tables = masterTables();
    const auto named = std::find_if(tables.begin(), tables.end(), [&](const MasterTable& master) {
        return master.nom.compare(nom, Qt::CaseInsensitive) == 0 || master.table.compare(nom, Qt::CaseInsensitive) == 0;
    });
    const MasterTable& master = named == tables.end() ? tables.front() : *named;
    return {master.nom, mastersFile(installation), master.table};
}

MasterChoice masterOfSeries(const QString& folder)
{
    return {nameOfSeriesMaster, platform::joined(folder, files::seriesDatabase), principalMaster};
}

MasterChoice masterNamed(const common::Race& race, const QString& nom)
{
    const bool isOfSeries = race.record().isInSeries() && nom.compare(nameOfSeriesMaster, Qt::CaseInsensitive) == 0;
    return isOfSeries ? masterOfSeries(race.folderAround()) : masterNamed(race.installation(), nom);
}

MasterChoice masterOf(const common::Race& race)
{
    const QString chosen
        = platform::Items(platform::readItems(race.file(files::activeMaster)).value_or(QStringList())).text(0);
    if (!chosen.isEmpty())
        return masterNamed(race, chosen);
    return masterNamed(race, race.record().numEtapa == 1 ? masterTables().front().nom : nameOfSeriesMaster);
}

SurnameIndex SurnameIndex::read(const Database& database, const QString& table)
{
    SurnameIndex index;
    index.entries_
        = database.read("SELECT id,cognom1||char(9)||cognom2||char(9)||nom FROM " + platform::quotedName(table), {},
            [](const platform::Row& row) {
                const QString key = common::nameKey(row.text(1));
                return Entry{common::beginningOf(key), key, row.number(0)};
            });
    std::sort(index.entries_.begin(), index.entries_.end(), [](const Entry& a, const Entry& b) {
        return a.beginning != b.beginning ? a.beginning < b.beginning : std::tie(a.key, a.id) < std::tie(b.key, b.id);
    });
    return index;
}

std::vector<int> SurnameIndex::beginningWith(const QString& surname) const
{
    const QString sought = common::searchKey(surname.trimmed());
    // "MUNOZ" and "MUÑOZ" stand apart, but both among those who begin with "MUN", and "GIL.LABERT" and "GIL·LABERT"
    // among those with "GIL".
    static const QRegularExpression upToOtherWriting("^[^ln]*[ln]?");
    const QString beginning = upToOtherWriting.match(sought).captured();
    std::vector<int> ids;
    auto entry = std::lower_bound(entries_.begin(), entries_.end(), beginning,
        [](const Entry& one, const QString& key) { return one.key < key; });
    for (; entry != entries_.end() && entry->key.startsWith(beginning); ++entry)
        if (common::searchKey(entry->key).startsWith(sought))
            ids.push_back(entry->id);
    return ids;
}

Masters::Masters(const common::Installation& installation)
    : Masters(mastersFile(installation))
{
}

Masters::Masters(const QString& path)
    : reading_(path)
{
}

std::optional<Rider> Masters::find(Field key, const QString& text, const QString& table) const
{
    return findRider(database(), table, key, text);
}

std::vector<int> Masters::idsWithSurname(const QString& beginning, const QString& table) const
{
    return beginning.trimmed().isEmpty() ? std::vector<int>() : surnames(table).beginningWith(beginning);
}

void Masters::prepareSurnames(const QString& table)
{
    const int version = database().foreignVersion();
    if (const auto known = surnames_.find(table); known != surnames_.end() && known->second.version == version)
        return;
    const auto reading = std::make_shared<std::packaged_task<SurnameIndex()>>(
        [path = path(), table] { return SurnameIndex::read(Database(path), table); });
    surnames_[table] = {version, reading->get_future()};
    worker_.run([reading] { (*reading)(); }, [](const QString&) {}); // whoever asks for the surnames hears what fails
}

void Masters::refreshSurnames()
{
    try {
        for (const auto& [table, old] : surnames_)
            prepareSurnames(table);
    } catch (const platform::Failure&) {
        // What was stored must not look failed; the next search reads them, or says why it cannot.
    }
}

const SurnameIndex& Masters::surnames(const QString& table) const
{
    const int version = database().foreignVersion();
    auto known = surnames_.find(table);
    if (known == surnames_.end() || known->second.version != version) {
        std::promise<SurnameIndex> read;
        read.set_value(SurnameIndex::read(database(), table));
        known = surnames_.insert_or_assign(table, Surnames{version, read.get_future()}).first;
    }
    try {
        return known->second.index.get();
    } catch (const platform::Failure&) {
        surnames_.erase(known); // the file may have been busy: the next search tries again
        throw;
    }
}

}
