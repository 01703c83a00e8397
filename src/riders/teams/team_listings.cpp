#include "riders/teams/team_listings.h"

#include "platform/files.h"
#include "platform/paths.h"
#include "racedata/texts.h"

namespace riders {

namespace {

/// " Cursa              : Clàssica dels Ports"
QString heading(const QString& title, const QString& value)
{
    constexpr int width = 20;
    return (u' ' + title).leftJustified(width, u' ', true) + " : " + value;
}

QString nameOf(const racedata::Team& team)
{
    constexpr int width = 53;
    return (u' ' + team.club + " - " + team.publicitat).leftJustified(width, u' ', true);
}

QString countOf(const racedata::Team& team)
{
    return QString::number(team.numeroCorredors).rightJustified(2);
}

QString directorOf(const racedata::Team& team)
{
    constexpr int width = 30;
    return (team.cognomDirector + u',' + team.nomDirector).leftJustified(width, u' ', true);
}

/// "25/04/10" as "04-25-10"
QString forFileName(const QString& date)
{
    return date.mid(3, 2) + u'-' + date.left(2) + u'-' + date.mid(6, 2);
}

}

TeamListings teamListings(
    const std::vector<racedata::Team>& teams, const common::RegistreCursa& record, const common::PrintTitles& titles)
{
    enum { dateLabel = 60, entered = 80, directors = 166, telephones = 167, counts = 169, raceLabel = 171 };
    const auto begun = [&](int title) {
        return QStringList{"", heading(titles[raceLabel], record.titolCursa),
            heading(titles[dateLabel], record.dataCursa), "", u' ' + titles[title], ""};
    };
    TeamListings listings{begun(counts), begun(directors), begun(telephones)};
    for (const racedata::Team& team : teams) {
        listings.equips.append(nameOf(team) + u' ' + countOf(team) + "   " + titles[entered]);
        listings.directors.append(nameOf(team) + ": " + directorOf(team) + " , " + team.llicencia);
        listings.mobils.append(nameOf(team) + ": " + directorOf(team) + " , " + team.mobilDirector);
    }
    listings.equips << "" << u' ' + text::numeroEquips.trimmed() + " : " + QString::number(teams.size());
    return listings;
}

void llistatsInscripcioEquips(
    const common::Race& race, const std::vector<racedata::Team>& teams, const common::PrintTitles& titles)
{
    using platform::joined;
    const common::RegistreCursa& record = race.record();
    const TeamListings listings = teamListings(teams, record, titles);
    const QString& reports = race.installation().folders().impresio;
    platform::writeLines(joined(reports, teamCountsFile), listings.equips);
    platform::writeLines(joined(reports, directorsFile), listings.directors);
    platform::writeLines(joined(reports, phonesFile), listings.mobils);

    QStringList clubs;
    for (const racedata::Team& team : teams)
        clubs.append(team.club + " , " + countOf(team));
    platform::writeLines(joined(platform::folderOf(race.folder()),
                             "Inscrits_Equips_" + forFileName(record.dataCursa) + u'_' + record.titolCursa + ".txt"),
        clubs);
}

void desaEquipsCopa(const common::Installation& installation, const std::vector<racedata::Team>& teams)
{
    QStringList lines;
    for (const racedata::Team& team : teams)
        lines.append(platform::quotedItem(team.club) + u',' + platform::quotedItem(team.publicitat));
    platform::writeLines(platform::joined(installation.folders().masters, "equips copa tarvenca.txt"), lines);
}

}
