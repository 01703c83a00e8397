#include "results/run/classified_finish.h"

#include "common/series/series_record.h"
#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/entries/rider_counts.h"
#include "racedata/entries/same_club.h"
#include "racedata/ranking/special.h"
#include "results/reports/team_scores.h"
#include "results/run/classification_run.h"

#include <QCryptographicHash>

#include <algorithm>
#include <set>
#include <tuple>

namespace results {

using racedata::Rider;
using racedata::Team;

namespace {

constexpr auto checksumName = "arribadaClassificada.dat";

/// What a series by points says of who scores in its races, and what the places give there.
void addScoring(QCryptographicHash& checksum, const common::Race& race, const common::RegistreChallenge& series)
{
    QStringList settings = {series.repartiment, series.totsCorredors, series.perGeneral, series.perGrups,
        series.perCategories, series.perVoltes};
    for (const int choice : {series.puntsPerCategoria, series.puntuenInscrits})
        settings.append(QString::number(choice));
    // Lists of several races rank those over the same distance together.
    if (const auto races = racedata::racesToClassify(race); races.size() > 1)
        for (const racedata::EventRace& each : races) {
            const common::Grup& ridden = race.record().grupOfRace(each.number);
            settings << QString::number(ridden.km) << QString::number(ridden.voltes);
        }
    checksum.addData(settings.join(u';').toUtf8());

    const RaceScoring scoring = RaceScoring::of(race);
    QStringList names = {scoring.riderScale + ".pts", scoring.teamScale + ".pts"};
    if (series.puntsPerCategoria == 1)
        for (const setup::CategoryEntry& group : scoring.groupScales)
            names.append(group.title + ".pts");
    if (series.scoresByGroups())
        names.append(files::groupSelection);
    if (series.scoresByCategories())
        names.append(files::categorySelection);
    for (const QString& name : names)
        checksum.addData(platform::readBytes(platform::joined(race.folderAround(), name)).value_or(QByteArray()));
}

QStringList passesWon(const Rider& rider)
{
    QStringList won;
    for (const racedata::PassColumns& columns : racedata::passColumns)
        if (rider.*columns.punts > 0)
            won << columns.code << QString::number(rider.*columns.punts) << rider.*columns.llocs
                << rider.*columns.ultimPas;
    return won;
}

QStringList finishOf(const Rider& rider)
{
    return {racedata::letterOf(rider.retirat), QString::number(rider.clasificacio), QString::number(rider.puntometro),
        QString::number(rider.voltes), rider.tempsTotal, QString::number(rider.centesimesTotals), rider.bonifTemps,
        QString::number(rider.puntsRegularitat), QString::number(rider.puntsAdicionals)};
}

SeriesShare classifiedToday(const common::Race& race)
{
    return ClassificationRun(race).forSeries(race.database());
}

/// Of what a classification gives `today`, so that bibs, arrival numbers and settings count only as far as they move
/// somebody. Entries and withdrawals that are handed on do not.
QString checksumOfFinish(const common::Race& race, const std::vector<Rider>& today)
{
    const auto races = racedata::racesToClassify(race);
    const common::RegistreChallenge series = common::readSeriesRecord(race.folderAround());
    const bool isScored = isScoredByOperator(race);
    QCryptographicHash checksum(QCryptographicHash::Sha1);
    for (const Rider& rider : today) {
        QStringList result = passesWon(rider);
        if (racedata::hasCrossedTheLine(rider.retirat)) {
            result += finishOf(rider);
            const auto own = std::ranges::find_if(races, [&](const auto& each) { return each.has(rider); });
            result.append(QString::number(own - races.begin()));
            // A stage gives no points, and learns every later change of its riders' entries.
            if (!race.record().isStageRace())
                result << rider.categoria << rider.copa;
            if (isScored && series.totsCorredors != "S")
                result << rider.competicion;
        }
        if (!result.isEmpty())
            checksum.addData((QString::number(rider.id) + u';' + result.join(u';') + u'/').toUtf8());
    }
    if (isScored)
        addScoring(checksum, race, series);
    return QString::fromLatin1(checksum.result().toHex());
}

/// Riders have none while only others are shown, or laps are timed again, and a power cut can leave it at that.
bool isAPlaceMissing(const common::Race& race, const std::vector<Rider>& today)
{
    std::set<int> placed;
    race.database().each("SELECT id FROM master WHERE clasificacio>0", {},
        [&](const platform::Row& row) { placed.insert(row.number(0)); });
    return std::ranges::any_of(
        today, [&](const Rider& rider) { return rider.clasificacio > 0 && !placed.contains(rider.id); });
}

using TeamResult = std::tuple<QString, int, double, double, int, QString, int>;

/// What a series adds up, by club. Rows without a result come and go with the riders.
std::set<TeamResult> resultsOf(const std::vector<Team>& teams)
{
    std::set<TeamResult> results;
    for (const Team& team : teams)
        for (const TeamColumns& columns : {firstTeamColumns, secondTeamColumns})
            if (team.*columns.clasificacio > 0 || team.*columns.puntsChallenge != 0)
                results.emplace(racedata::clubKey(team.club), team.*columns.clasificacio, team.*columns.puntsChallenge,
                    team.*columns.puntometro, team.*columns.numeroClas, team.*columns.temps, team.*columns.centesimes);
    return results;
}

}

void noteClassifiedFinish(const common::Race& race)
{
    if (!race.record().isInSeries())
        return;
    const QString file = race.file(checksumName);
    if (racedata::anybodyHasArrived(race))
        platform::writeLines(
            file, {checksumOfFinish(race, classifiedToday(race).riders), QString::number(race.record().numEtapa)});
    else
        platform::removeFile(file);
}

bool wasClassified(const QString& raceFolder)
{
    return platform::exists(platform::joined(raceFolder, checksumName));
}

int numberWhenClassified(const QString& raceFolder)
{
    const auto kept = platform::readLines(platform::joined(raceFolder, checksumName));
    return kept ? kept->value(1).toInt() : 0;
}

bool hasChangedSinceClassified(const common::Race& race)
{
    const auto kept = platform::readLines(race.file(checksumName));
    if (!kept)
        return false;
    const auto [riders, teams] = classifiedToday(race);
    return kept->value(0) != checksumOfFinish(race, riders) || isAPlaceMissing(race, riders)
        || resultsOf(teams) != resultsOf(racedata::readRows<Team>(race.database(), tables::teams));
}

}
