#include "printing/race/informes.h"

#include "common/race/race_folder.h"
#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "printing/classification/classification_blocks.h"
#include "printing/kind_rules.h"
#include "printing/official/acta.h"
#include "printing/race/two_columns.h"
#include "printing/race/web_page.h"

namespace printing {

namespace {

void escriureLlistatDelDia(LotInformes& lot, const ClassifiedRace& race)
{
    lot.add(Report::dosColumnes,
        QStringList{u' ' + race.record.titolCursa, "", u' ' + race.titles[Title::generalClassification], ""}
            + titlesOfTwoColumns(race) + llistatDosColumnes(race, race.riders));
}

void escriureCategories(LotInformes& lot, const ClassifiedRace& race)
{
    const int most = rules::wholeCategoriesInTheListOfTheDay.holdsFor(race.kind) ? everybody : 4;
    for (const Classification& group : race.byCategory) {
        escriureClassificacioCategoria(lot, race, group);
        lot.add(Report::dosColumnes,
            QStringList{u' ' + race.titles[Title::categoryInTwoColumns] + " : " + group.title, ""}
                + titlesOfTwoColumns(race) + llistatDosColumnes(race, group.riders, most));
    }
}

void endOfficialReport(LotInformes& lot)
{
    lot.replace(Report::acta, withoutEmptyPage(lot.lines(Report::acta)));
}

/// The second line of the last pair: a file to send, a picture for the page.
QString pictureOfThePage(const common::Folders& folders)
{
    const auto lines = platform::readLines(platform::joined(mailFolder(folders), files::mailSettings));
    return lines && lines->size() >= 2 ? lines->at(lines->size() / 2 * 2 - 1).trimmed() : QString();
}

/// Pages of other races. They lie apart from the reports, and stay when another race is chosen.
QStringList formerPages(const QString& owner, const common::Folders& folders)
{
    constexpr int mostRaces = 9;
    const WrittenReports written = WrittenReports::read(folders);
    QStringList former;
    for (int race = 0; race <= mostRaces; ++race)
        if (const QString page = webPage(race, folders); !written.has(owner, race, page))
            former.append(page);
    return former;
}

/// Holds the name of the teams' file that the race has left.
QString noteOfTeamFile(const ClassifiedRace& race)
{
    return platform::joined(race.folder, files::noteOfTeamFile);
}

/// The teams' file is named by date and title, "Equips_04-19-26_Title.txt". One that the race left before it got
/// another date or title would count as a race of its own.
QStringList formerTeamFiles(const ClassifiedRace& race, const common::Folders& folders)
{
    const QString path = fileOf(Report::puntsEquips, race, folders).path;
    const QString folder = platform::folderOf(path);
    const auto dateOf = [](const QString& name) { return name.mid(7, 8); };
    const auto titleOf = [](const QString& name) { return name.mid(16).chopped(4); };
    const auto isOfSomeRace = [&](const QString& name) {
        const QDate day = QDate::fromString(dateOf(name).insert(6, "20"), "MM-dd-yyyy");
        return platform::exists(platform::joined(folder, common::raceFolderName(day, titleOf(name))));
    };
    const QString own = platform::nameOf(path);
    const QString noted = platform::linesIn(noteOfTeamFile(race)).value(0);
    QStringList former;
    for (const QString& name : platform::fileNames(folder, "Equips_?\?-?\?-?\?_*.txt")) {
        const bool wasOwn = race.record.isOneDay()
            || ((name == noted || dateOf(name) == dateOf(own) || titleOf(name) == titleOf(own)) && !isOfSomeRace(name));
        if (wasOwn && name.compare(own, Qt::CaseInsensitive) != 0)
            former.append(platform::joined(folder, name));
    }
    return former;
}

/// What a series and the season's teams read of an event stands with its first race, whichever was looked at last. The
/// table of its teams holds the same.
bool isOfFirstRace(Report report)
{
    return report == Report::primers || report == Report::puntsEquips;
}

/// With what stands around the classifications.
QStringList completed(Report report, const LotInformes& lot, const ClassifiedRace& race, const common::Folders& folders)
{
    const QStringList& lines = lot.lines(report);
    if (report == Report::generalCursa)
        return lot.lines(Report::general);
    if (report == Report::uciCursa)
        return lot.lines(Report::uci);
    if (report == Report::resumCursa && rules::summaryOfEachRace.holdsFor(race.kind))
        return lot.lines(Report::resum);
    if (report == Report::pagina && !lines.isEmpty())
        return pageHeading(pageTitle(race)) + pageBody(pictureOfThePage(folders)) + lines + pageEnd();
    if (report == Report::acta && !lines.isEmpty())
        if (const auto remarks = platform::readLines(platform::joined(race.folder, files::officialRemarks)))
            return lines + QStringList{"", ""} + *remarks;
    return lines;
}

}

LotInformes informesDe(const ClassifiedRace& race)
{
    LotInformes lot;
    escriureClassificacioGeneral(lot, race);
    if (race.riders.empty() || rules::onlyGeneralClassification.holdsFor(race.kind)) {
        endOfficialReport(lot);
        return lot;
    }

    escriureDietes(lot, race);
    if (race.record.llistarRetirats)
        escriureNoClassificats(lot, race);
    if (rules::withCup.holdsFor(race.kind))
        lot.add(Report::premis,
            {"", u' ' + race.titles[Title::prizesSoFar] + money(lot.totalPremis).rightJustified(10), ""});
    escriureLlistatDelDia(lot, race);
    escriureCategories(lot, race);
    escriureClassificacioEquips(lot, race);
    escriurePassos(lot, race);
    for (const PointsClassification& group : race.byPoints)
        escriureClassificacioPunts(lot, race, group);
    for (const Classification& group : race.marked)
        escriureClassificacioCategoria(lot, race, group);

    endOfficialReport(lot);
    if (lot.totalPremis > 0) {
        const QString total = u' ' + race.titles[Title::totalPrizes] + " : " + figure(lot.totalPremis) + " €";
        lot.add(Report::premis, {"", total});
        lot.add(Report::acta, {total});
    }
    escriureClassificacioCopa(lot, race);
    escriureClassificacioEquipsEtapa(lot, race);
    escriureClassificacioEquips2(lot, race);
    return lot;
}

QStringList escriureInformes(const std::vector<ClassifiedRace>& races, const common::Folders& folders)
{
    if (races.empty())
        return {};
    ReportSet set(folders, "classification", races.front().folder);
    for (const QString& page : formerPages(races.front().folder, folders))
        set.add(ReportFile{page}, {}, races.front().race);
    // The list of prizes is then that of many races, and grows with each that is added.
    const bool isShared = !platform::linesIn(racesSharingPrizes(folders)).isEmpty();
    for (const ClassifiedRace& race : races) {
        const LotInformes lot = informesDe(race);
        for (int i = 0; i <= int(Report::pagina); ++i) {
            const auto report = Report(i);
            const bool isOfOthers
                = (report == Report::llistatPremis && isShared) || (isOfFirstRace(report) && race.race > 1);
            if (!isOfOthers)
                set.add(fileOf(report, race, folders), completed(report, lot, race, folders), race.race);
        }
        for (const ReportText& text : race.texts)
            set.add(ReportFile{text.path}, text.lines, race.race);
        // An export that is made on demand would still show the former results.
        set.add(files::uciResults, {}, race.race);
    }
    for (const QString& path : formerTeamFiles(races.back(), folders))
        set.add(ReportFile{path}, {}, races.back().race);
    if (!races.back().record.isOneDay())
        set.add(ReportFile{noteOfTeamFile(races.back())},
            {platform::nameOf(fileOf(Report::puntsEquips, races.back(), folders).path)}, races.back().race);
    return set.putInPlace();
}

}
