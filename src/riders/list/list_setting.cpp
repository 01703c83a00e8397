#include "riders/list/list_setting.h"

#include "common/series/series_record.h"
#include "platform/files/paths.h"

namespace riders {

namespace {

/// The name behind the mark; nothing for a classification that is not held.
QString marked(const QString& name)
{
    return name.startsWith(u'*') ? name.mid(1).trimmed() : QString();
}

}

ListSetting ListSetting::of(const common::Race& race, const racedata::MasterChoice& master)
{
    const common::Folders& folders = race.installation().folders();
    ListSetting setting;
    setting.mode = race.isTrackMeeting() ? Mode::track : Mode::race;
    setting.kind = race.kind();
    setting.record = race.record();
    const QString list = race.folderAround();
    setting.isOneDay = list.compare(folders.cursa, Qt::CaseInsensitive) == 0
        || list.compare(folders.pista, Qt::CaseInsensitive) == 0;
    if (setting.record.isInSeries())
        setting.series = common::readSeriesRecord(race.folderAround());
    setting.master = master.nom;
    setting.table = master.table;
    return setting;
}

ListSetting ListSetting::ofMaster(const racedata::MasterChoice& master)
{
    ListSetting setting;
    setting.mode = Mode::master;
    setting.master = master.nom;
    setting.table = master.table;
    if (setting.hasSeriesMaster())
        setting.series = common::readSeriesRecord(platform::folderOf(master.path));
    return setting;
}

QDate ListSetting::day() const
{
    return record.day();
}

std::array<QString, 4> ListSetting::clas() const
{
    if (!isRace())
        return {marked(series.nomPrimer1), marked(series.nomPrimer2), {}, {}};
    return {marked(record.nomClas1), marked(record.nomClas2), marked(record.nomClas3), marked(record.nomClas4)};
}

QString ListSetting::clasOf(When when) const
{
    return when >= When::clas1 ? clas()[size_t(when) - size_t(When::clas1)] : QString();
}

bool holds(When when, const ListSetting& setting)
{
    const bool master = !setting.isRace();
    // The master of a series has the same table in a database of its own, beside no other master.
    const bool usualTable = setting.table.compare(racedata::principalMaster, Qt::CaseInsensitive) == 0;
    const bool general = usualTable && !setting.hasSeriesMaster();
    const bool teamMarks = setting.record.puntuenMarcats == 1;
    switch (when) {
    case When::always:
        return true;
    case When::race:
        return !master;
    case When::master:
        return master;
    case When::masterPrincipal:
        return master && general;
    case When::masterOther:
        return master && !general;
    case When::masterWithSanctions:
        return master && usualTable;
    case When::raceOrSeriesMaster:
        return !master || setting.hasSeriesMaster();
    case When::masterWithBackups:
        return master && !setting.table.startsWith("Master_");
    case When::masterWithCategories:
        return master && !setting.table.startsWith("Master_") && !setting.hasSeriesMaster();
    case When::series:
        return setting.record.isInSeries();
    case When::masterOrSeries:
        return master || setting.record.isInSeries();
    case When::masterOrNotOneDay:
        return master || !setting.isOneDay;
    case When::cupMarks:
        return master || !common::rules::isRelay.holdsFor(setting.kind);
    case When::cups:
        return holds(When::cupMarks, setting)
            && (master || setting.mode == ListSetting::Mode::track || setting.record.isChallenge());
    case When::repeatedCategories:
        return setting.record.repeatsCategories();
    case When::dayLicences:
        return setting.record.takesDayLicences();
    case When::teamMarks:
        return teamMarks;
    case When::teamMarksOrMaster:
        return teamMarks || master;
    case When::teamMarksOfSeries:
        return setting.record.isInSeries() && setting.series.nomesMarcats == 1
            && (setting.record.isChallenge() || setting.record.numEtapa > 1);
    case When::clas1:
    case When::clas2:
    case When::clas3:
    case When::clas4:
        return !setting.clasOf(when).isEmpty();
    }
    return false;
}

}
