#include "riders/teams/team_listings.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "printing/print_language.h"
#include "printing/report_set.h"
#include "riders/texts.h"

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

}

TeamListings teamListings(const std::vector<racedata::Team>& teams, const common::RegistreCursa& record,
    const common::PrintTitles& titles, platform::Language language)
{
    using common::Title;
    const auto begun = [&](Title title) {
        return QStringList{"", heading(titles[Title::raceInTeamLists], record.titolCursa),
            heading(titles[Title::raceDate], record.dataCursa), "", u' ' + titles[title], ""};
    };
    TeamListings listings{begun(Title::ridersPerTeam), begun(Title::sportsDirectors), begun(Title::directorsPhones)};
    for (const racedata::Team& team : teams) {
        listings.equips.append(nameOf(team) + u' ' + countOf(team) + "   " + titles[Title::entered]);
        listings.directors.append(nameOf(team) + ": " + directorOf(team) + " , " + team.llicencia);
        listings.mobils.append(nameOf(team) + ": " + directorOf(team) + " , " + team.mobilDirector);
    }
    listings.equips << "" << u' ' + text::numeroEquips.in(language).trimmed() + " : " + QString::number(teams.size());
    return listings;
}

printing::ReportText inscritsEquips(
    const QString& folderAround, const common::RegistreCursa& record, const std::vector<racedata::Team>& teams)
{
    const QString name = "Inscrits_Equips_" + printing::monthFirst(record.dataCursa) + u'_'
        + platform::asFileName(record.titolCursa) + ".txt";
    QStringList clubs;
    for (const racedata::Team& team : teams)
        clubs.append(team.club + " , " + countOf(team));
    return {platform::joined(folderAround, name), clubs};
}

void llistatsInscripcioEquips(const common::Race& race, const std::vector<racedata::Team>& teams)
{
    using platform::joined;
    const common::RegistreCursa& record = race.record();
    const TeamListings listings
        = teamListings(teams, record, printing::carregaIdiomaImpresio(race), printing::languageOfSheets(race));
    const QString& reports = race.installation().folders().impresio;
    platform::writeLines(joined(reports, teamCountsFile), listings.equips);
    platform::writeLines(joined(reports, directorsFile), listings.directors);
    platform::writeLines(joined(reports, phonesFile), listings.mobils);
    const printing::ReportText counts = inscritsEquips(race.folderAround(), record, teams);
    platform::writeLines(counts.path, counts.lines);
}

void desaEquipsCopa(const common::Installation& installation, const std::vector<racedata::Team>& teams)
{
    QStringList lines;
    for (const racedata::Team& team : teams)
        lines.append(platform::quotedItem(team.club) + u',' + platform::quotedItem(team.publicitat));
    platform::writeLines(platform::joined(installation.folders().masters, "equips copa tarvenca.txt"), lines);
}

}
