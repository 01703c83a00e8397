#include "racedata/laps/lap_races.h"

#include "common/values/times.h"

#include <algorithm>

namespace racedata {

namespace {

std::vector<int> missing(const std::vector<int>& wanted, const std::vector<int>& there)
{
    std::vector<int> result;
    for (const int dorsal : wanted)
        if (std::find(there.begin(), there.end(), dorsal) == there.end())
            result.push_back(dorsal);
    return result;
}

}

RaceOfGroups categoriesCursa(const common::RegistreCursa& record, const QString& combination, int race)
{
    RaceOfGroups result;
    bool first = true;
    for (int group = 1; group <= int(record.grups.size()); ++group) {
        if (combination.mid(group - 1, 1) != QString::number(race))
            continue;
        const common::Grup& grup = record.grup(group);
        result.categories = result.categories.with(common::CategorySet::parse(grup.categories));
        if (first)
            result.voltes = grup.voltes;
        first = false;
    }
    return result;
}

void posaVoltesCategoria(
    platform::Transaction& transaction, const QString& table, const QString& categoria, const GroupStart& start)
{
    QString sql = "UPDATE " + platform::quotedName(table) + " SET nVoltes=?, ncursa=?";
    platform::Values values = {start.voltes, QString::number(start.grup)};
    if (start.minuts) {
        // Stored with a single digit of hours.
        const common::RaceTime offset(qRound64(*start.minuts * 60) * 1000);
        sql += ", difTemps=?";
        values.push_back(offset.text().mid(offset.text().startsWith(u'0') ? 1 : 0));
    }
    sql += " WHERE categoria=?";
    values.push_back(categoria);
    if (start.numCursa) {
        sql += " AND numCursa=?";
        values.push_back(*start.numCursa);
    }
    transaction.run(sql, values);
}

ArrivalsCompared comparaDorsalsBTT(const std::vector<int>& here, const std::vector<int>& there)
{
    return {here == there, missing(there, here), missing(here, there)};
}

}
