#include "results/season_teams.h"

#include "platform/files/file_set.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/tables/csv.h"
#include "platform/text/numbers.h"
#include "racedata/clubs/same_club.h"

#include <QHash>

#include <algorithm>
#include <vector>

namespace results {

using platform::joined;

namespace {

struct RaceOfSeason {
    QString file;
    QString title;
    QStringList lines; ///< as the race has written them
    QHash<QString, QString> points; ///< by `keyOf` the team, as the file has them
    bool knowsEntries = false;
    QHash<QString, int> entries; ///< by the same
};

/// "Equips_04-19-26_" and ".txt" stand around it.
QString titleIn(const QString& file)
{
    return file.mid(16).chopped(4);
}

/// Races write a blank for a comma in a club's name, lists of entries the comma.
QString keyOf(const QString& club)
{
    return racedata::clubKey(QString(club).replace(u',', u' '));
}

RaceOfSeason readRace(const QString& folder, const QString& file)
{
    RaceOfSeason race;
    race.file = file;
    race.title = titleIn(file);
    race.lines = platform::linesIn(joined(folder, file));
    for (const QString& line : race.lines) {
        const QString team = platform::csvFields(line).value(1);
        if (!team.isEmpty())
            race.points[keyOf(team)] = line.mid(line.lastIndexOf(u',') + 1).trimmed();
    }
    const auto entries = platform::readLines(joined(folder, "Inscrits_" + file));
    race.knowsEntries = entries.has_value();
    for (const QString& line : entries.value_or(QStringList())) {
        const qsizetype comma = line.lastIndexOf(u',');
        race.entries[keyOf(line.left(comma))] = int(platform::leadingNumber(QStringView(line).mid(comma + 1)));
    }
    return race;
}

std::vector<RaceOfSeason> readRaces(const QString& folder)
{
    std::vector<RaceOfSeason> races;
    for (const QString& file : platform::fileNames(folder, "Equips*.txt"))
        if (file.startsWith("Equips") && file.size() > 20)
            races.push_back(readRace(folder, file));
    return races;
}

/// In the order in which they first appear, and as they are written there.
QStringList teamsOf(const std::vector<RaceOfSeason>& races)
{
    QStringList teams;
    QHash<QString, bool> known;
    for (const RaceOfSeason& race : races)
        for (const QString& line : race.lines) {
            const QString team = platform::csvFields(line).value(1);
            if (!team.isEmpty() && !std::exchange(known[keyOf(team)], true))
                teams.append(team);
        }
    return teams;
}

QString rowOf(const QString& team, const std::vector<RaceOfSeason>& races, const SeasonRules& rules)
{
    const QString key = keyOf(team);
    QString row = QString(team).replace(u',', u' ').left(25).leftJustified(25);
    double total = 0;
    for (const RaceOfSeason& race : races) {
        QString value = "000";
        if (const auto scored = race.points.find(key); scored != race.points.end()) {
            value = *scored;
            total += platform::leadingNumber(value);
        } else if (race.knowsEntries && race.entries.value(key) < rules.minimInscrits) {
            value = u'-' + QString::number(rules.descompte);
            total -= rules.descompte;
        }
        row += u',' + value;
    }
    return row + ", - ," + platform::decimalText(total);
}

}

SeasonTeams classificacioEquipsVaries(const QString& folder, const SeasonRules& rules)
{
    const std::vector<RaceOfSeason> races = readRaces(folder);
    const QStringList teams = teamsOf(races);
    SeasonTeams made{int(races.size()), int(teams.size()), joined(folder, "Clas Equips2.txt"), {}};
    for (const RaceOfSeason& race : races)
        if (std::ranges::all_of(race.points, [](const QString& won) { return platform::leadingNumber(won) == 0; }))
            made.withoutPoints << race.title;
    const QString gathered = joined(folder, "xEquips Cursa.txt"), listed = joined(folder, "Clas Equips.txt");
    platform::FileSet files;
    if (races.empty()) {
        for (const QString& old : {gathered, listed, made.file})
            files.remove(old);
        files.putInPlace();
        return made;
    }

    QStringList all, table = {","};
    for (const RaceOfSeason& race : races) {
        all << race.file << race.lines << "";
        table.first() += QString(race.title).replace(u',', u' ') + u',';
    }
    for (const QString& team : teams)
        table.append(rowOf(team, races, rules));
    files.add(gathered, all << "Equip");
    files.add(listed, teams);
    files.add(made.file, table);
    files.putInPlace();
    return made;
}

}
