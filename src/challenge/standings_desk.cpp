#include "challenge/standings_desk.h"

#include "challenge/reports/exports.h"
#include "challenge/reports/report_run.h"
#include "challenge/reports/special_reports.h"
#include "challenge/reports/team_reports.h"
#include "challenge/sheets/rider_sheet.h"
#include "challenge/sheets/team_sheets.h"
#include "challenge/standings/classified_races.h"
#include "challenge/standings/stored_standings.h"
#include "challenge/start_orders/start_orders.h"
#include "challenge/texts.h"
#include "challenge/update/later_stages.h"
#include "common/office/print_folder.h"
#include "common/race/race_folder.h"
#include "common/stored_names.h"
#include "common/values/names.h"
#include "platform/failure.h"
#include "platform/files/file_set.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"
#include "printing/race/informes.h"
#include "printing/texts.h"
#include "racedata/event_race.h"
#include "results/run/classification_run.h"
#include "results/texts.h"
#include "riders/texts.h"
#include "setup/texts.h"
#include "setup/ties/team_groups.h"

namespace challenge {

using platform::joined;
using printing::Listing;

namespace {

Standings computedStandings(const common::Series& series)
{
    Standings standings = readStandings(series);
    if (standings.races.empty())
        throw platform::Failure(text::standingsMustBeMade);
    return standings;
}

/// The official is told why there is no sheet of teams.
void demandTeams(const Standings& standings, TeamTable table)
{
    if (classificaEquips(standings, table).empty())
        throw platform::Failure(text::noTeamToList);
}

QString fileOfScreen(Report layout)
{
    return fileOf(layout).replace("Challenge-", "Challenge-Pantalla-");
}

QString titleOf(Special kind, const common::RegistreCursa& race, platform::Language language)
{
    static const platform::Text titles[] = {text::classificacioGeneralRegularitat, text::classificacioGeneralMuntanya,
        text::classificacioGeneralMetesVolants, text::classificacioGeneralEsprintsEspecials,
        text::classificacioGeneralInterVolta, text::classificacioGeneral};
    const QString title = titles[size_t(kind)].in(language).simplified();
    return kind == Special::especial ? title + " : " + race.nomClasEspecial.simplified() : title;
}

}

StandingsDesk::StandingsDesk(const common::Race& race)
    : folders_(race.installation().folders())
    , series_(common::Series::of(race))
    , version_(series_.database().foreignVersion())
    , standings_(computedStandings(series_))
    , race_(race.installation(), series_.raceFolder(int(standings_.races.size())))
    , paper_(StandingsPaper::read(series_, standings_, {.provisional = standings_.lackTheLastFinish()}))
    , entries_(listEntries(standings_.settings, paper_.divided.record, paper_.selections))
{
    const common::PrintFolder printFolder(race.installation());
    if (printFolder.areReportsUnderWay()) {
        classificaGeneral(series_, standings_, paper_.options).putInPlace();
        ordresSortida(series_, standings_).putInPlace();
        printFolder.markReportsMade();
    }
    if (entries_.empty() || paper_.options.provisional)
        showGeneral();
    else
        showFirstList();
}

bool StandingsDesk::areOld()
{
    const int version = series_.database().foreignVersionUnlessLocked().value_or(version_);
    if (version != version_) {
        areOld_ = readStandings(series_) != standings_; // riders are entered there too
        version_ = version;
    }
    return areOld_;
}

QString StandingsDesk::title(platform::Language language) const
{
    if (view_.teams)
        return (view_.teams == TeamTable::second ? "2ª.- " : "") + text::classificacioPorEquips.in(language).trimmed();
    switch (view_.kind) {
    case StandingsView::Kind::special:
        return titleOf(view_.special, paper_.record, language);
    case StandingsView::Kind::duplicates:
        return text::generalPrimerISegonCognomsDuplicats.in(language).simplified();
    case StandingsView::Kind::entry:
        break;
    }
    return text::classificacio.in(language).trimmed() + u' ' + view_.entry.captionIn(language);
}

void StandingsDesk::showEntry(ListEntry entry)
{
    if (entry.isGeneral() && paper_.options.race > 0)
        entry = paper_.general();
    view_ = {.entry = entry, .title = entry.caption()};
    for (const ListEntry& list : paper_.listsOf(entry))
        std::ranges::copy(ridersOf(list), std::back_inserter(view_.riders));
}

void StandingsDesk::showGeneral()
{
    if (hasGeneral())
        showEntry(paper_.general());
    else
        showFirstList();
}

void StandingsDesk::showFirstList()
{
    const auto suits = [this](const ListEntry& entry) {
        return ridersOf(entry).empty() ? 0 : isOfChosenRace(entry) ? 2 : 1;
    };
    showEntry(*std::ranges::max_element(entries_, {}, suits));
}

bool StandingsDesk::hasGeneral() const
{
    return paper_.isByTime() || entries_.empty() || std::ranges::any_of(entries_, &ListEntry::isGeneral);
}

bool StandingsDesk::isOfChosenRace(const ListEntry& entry) const
{
    const Selection race = paper_.general().selection;
    const RiderList riders = ridersOf(entry);
    return !riders.empty()
        && std::ranges::all_of(riders, [&](const auto& rider) { return race.isFor(rider->categoria); });
}

RiderList StandingsDesk::ridersOf(const ListEntry& list) const
{
    Selection selection = list.selection;
    selection.provisional = paper_.options.provisional && paper_.isByTime() && list.isGeneral();
    return seleccionaClassificats(standings_, selection);
}

void StandingsDesk::showSpecial(Special kind)
{
    view_ = {.kind = StandingsView::Kind::special,
        .entry = paper_.general(),
        .special = kind,
        .title = titleOf(kind, paper_.record, platform::language()),
        .riders = classificaEspecial(standings_, kind, paper_.options.provisional)};
}

void StandingsDesk::showDuplicates()
{
    view_ = {.kind = StandingsView::Kind::duplicates,
        .entry = paper_.general(),
        .title = QString(text::generalPrimerISegonCognomsDuplicats).simplified(),
        .riders = cognomsDuplicats(standings_)};
}

void StandingsDesk::chooseRace(int number)
{
    const common::PrintFolder printFolder(race_.installation());
    // Whoever opens the standings next sees the whole event, and prints what he sees.
    printFolder.markReportsUnderWay();
    classificaGeneral(series_, standings_, {paper_.options.provisional, number}).putInPlace();
    if (number == 0)
        printFolder.markReportsMade();
    paper_.options.race = number;
    if (view_.kind == StandingsView::Kind::entry && !view_.entry.isGeneral() && isOfChosenRace(view_.entry))
        showEntry(view_.entry);
    else
        showGeneral();
}

QStringList StandingsDesk::written(Report report) const
{
    const auto reports = printing::WrittenReports::read(folders_);
    const auto pathOf = [&](Report which) { return joined(folders_.impresio, fileOf(which)); };
    // Every run writes the general. Another report that it left out has nobody to list.
    if (!reports.has(series_.folder(), 0, pathOf(Report::general)))
        throw platform::Failure(text::standingsMustBeMade);
    const QStringList lines = reports.lines(series_.folder(), 0, pathOf(report));
    if (lines.isEmpty() && report != Report::specials)
        throw platform::Failure(text::standingsMustBeMade);
    if (const auto table = teamTableOf(report))
        demandTeams(standings_, *table);
    return lines;
}

/// The list on show is written in all four layouts, so that none of their files holds an older one.
QStringList StandingsDesk::onScreen(Report wanted) const
{
    if (view_.teams)
        demandTeams(standings_, *view_.teams);
    else if (view_.riders.empty())
        return {};
    std::vector<PrintedList> lists;
    const auto add = [&](const QString& title, const RiderList& riders) {
        const Strand strand = view_.entry.selection.strand;
        if (!riders.empty())
            lists.push_back({title, rowsOf(paper_, riders, strand), strand});
    };
    if (view_.kind == StandingsView::Kind::entry)
        for (const ListEntry& list : paper_.listsOf(view_.entry))
            add(list.titleIn(paper_.language), ridersOf(list));
    else if (view_.kind == StandingsView::Kind::duplicates)
        add(title(paper_.language), view_.riders);
    const auto blockIn = [&](Report layout) {
        if (view_.teams)
            return teamBlock(paper_, *view_.teams);
        if (view_.kind == StandingsView::Kind::special)
            return specialBlock(layout, paper_, view_.special, title(paper_.language), view_.riders);
        QStringList block;
        for (const PrintedList& list : lists)
            block << listBlock(layout, paper_, list);
        return block;
    };
    platform::FileSet set;
    for (const Report layout : {Report::general, Report::ties, Report::generalUci, Report::tiesUci})
        set.add(joined(folders_.impresio, fileOfScreen(layout)), blockIn(layout));
    set.putInPlace();
    return blockIn(wanted);
}

Listing StandingsDesk::listing(const QString& name, const QString& file, QStringList lines) const
{
    printing::ReportSubject subject = printing::ReportSubject::of(race_);
    subject.title = standings_.settings.nomChallenge;
    subject.fileName += " - " + text::general.in(subject.language); // the race has lists of the same names
    return {subject, name, file, std::move(lines)};
}

QString StandingsDesk::nameOf(const ReportEntry& entry) const
{
    const QString caption = entry.caption(standings_.settings, paper_.language);
    if (entry.source == ReportEntry::Source::onScreen) // "Classificació ELITS (en pantalla per punts)"
        return title(paper_.language) + " (" + caption.section(u' ', 1) + ')';
    // The race that is looked at narrows a general alone, where series and report have one.
    const bool hasAllRaces = !entry.hasGeneral() || std::ranges::none_of(entries_, &ListEntry::isGeneral)
        || (entry.report == Report::official && paper_.hasSeveralGenerals());
    if (paper_.options.race == 0 || hasAllRaces)
        return caption;
    return caption + " - "
        + racedata::nameOfRace(paper_.divided.record, paper_.divided.kind, paper_.options.race, paper_.language);
}

Listing StandingsDesk::report(const ReportEntry& entry) const
{
    Listing result = listing(nameOf(entry), fileOf(entry.report), {});
    result.look = entry.lookFor(paper_);
    switch (entry.source) {
    case ReportEntry::Source::written:
        result.lines = written(entry.report);
        break;
    case ReportEntry::Source::onScreen:
        result.file = fileOfScreen(entry.report);
        result.lines = onScreen(entry.report);
        break;
    case ReportEntry::Source::pressSummary:
        result.file = "Resum.txt";
        result.lines = ajuntaResums(summaryOfRace(), written(entry.report));
        break;
    case ReportEntry::Source::prizesByTeam:
        result.file = "Premis_Totals.txt";
        result.lines = prizesByTeam(paper_, series_);
        break;
    }
    return result;
}

/// It is made anew while the reports of another race lie in the print folder.
QStringList StandingsDesk::summaryOfRace() const
{
    if (common::PrintFolder(race_.installation()).isOf(race_.folder()))
        return platform::linesIn(printing::fileOf(printing::Report::resum, {}, folders_).path);
    if (!common::wasClassified(race_.folder()))
        return {};
    QStringList lines;
    for (const printing::ClassifiedRace& race : results::ClassificationRun(race_).racesNow(race_.database()))
        lines += printing::informesDe(race).lines(printing::Report::resum);
    return lines;
}

/// Sheets and diplomas tell of the general, also when he was picked from the mountain's list. Where there is none, they
/// tell of the first list that has him.
Placed<RiderStanding> StandingsDesk::classified(Placed<RiderStanding> rider) const
{
    if (view_.kind == StandingsView::Kind::entry)
        return rider;
    if (!hasGeneral())
        for (const ListEntry& entry : entries_)
            for (const auto& placed : ridersOf(entry))
                if (placed.row == rider.row)
                    return placed;
    rider.place = rider->clasificacio;
    return rider;
}

Listing StandingsDesk::riderSheet(const Placed<RiderStanding>& rider) const
{
    return listing(QString::number(rider->dorsal) + " - " + common::printedName(*rider.entry),
        race_.file("dadesPersonals.txt"),
        escriuDadesPersonals(paper_, classified(rider), view_.entry.selection.strand));
}

/// With the time of each race and their sum.
results::DiplomaTexts StandingsDesk::diplomaOf(const Placed<RiderStanding>& placed) const
{
    RiderStanding rider = *placed.entry;
    rider.clasificacio = classified(placed).place;
    results::DiplomaTexts texts = results::DiplomaTexts::of(rider, rider.tempsTotal);
    common::RaceTime sum;
    for (const RiderResult& result : rider.results) {
        texts.raceTimes.append(result.time.text());
        sum += result.time;
    }
    if (!rider.results.empty())
        texts.time = sum.text();
    return texts;
}

Listing StandingsDesk::scorersOf(const QString& club, const QString& heading) const
{
    if (const QStringList moved = movedSinceClassified(series_); !moved.isEmpty())
        throw platform::Failure(text::racesMovedInSeries.with(moved.join(", ")));
    const auto scorers = TeamScorers::read(
        series_.folder(), paper_.races(), view_.teams.value_or(TeamTable::first), setup::teamGroupsFile(race_));
    return listing(text::estadisticaEquips.in(paper_.language).trimmed() + " - " + club, "Equipos.txt",
        estadisticaEquip(scorers, club, heading, paper_));
}

Listing StandingsDesk::teamSheet(const TeamStanding& team) const
{
    if (keepsScorers(paper_.record))
        return scorersOf(team.club, team.club + " - " + team.publicitat);
    return listing(text::estadisticaEquips.in(paper_.language).trimmed() + " - " + team.club,
        race_.file("dadesPersonalsEquips.txt"), escriuDadesPersonalsEquip(paper_, team));
}

Listing StandingsDesk::clubSheet(const QString& club) const
{
    return scorersOf(club, club);
}

QStringList StandingsDesk::exportedLines(Export what) const
{
    const auto rows = rowsOf(paper_, view_.riders, view_.entry.selection.strand);
    const auto special = view_.kind == StandingsView::Kind::special ? std::optional(view_.special) : std::nullopt;
    switch (what) {
    case Export::startOrder:
        return exportaOrdreSortidaChallenge(rows, special);
    case Export::uciResults:
        return exportaChallengeUCI(rows, special);
    case Export::identities:
        return exportaOrdreSortida(paper_);
    case Export::allFields:
        break;
    }
    written(Report::spreadsheet);
    return classificaGeneral(paper_)[Report::spreadsheet]; // the file lacks the letters that its code lacks
}

common::WorkbookOrder StandingsDesk::exported(Export what) const
{
    const QString listed = view_.kind == StandingsView::Kind::entry ? view_.entry.caption() : view_.title;
    const struct {
        QString source;
        QString pattern;
        QString target;
        QString ending;
        QString mode;
    } workbooks[] = {
        {fileOf(Report::spreadsheet), "Plantilla_clasificacion_Challenge.xls", "Classificacio Challenge tots els camps",
            ".XLSX", "Clasificacion"},
        {"Clasificacion_Challenge_Orden_Sortida.txt", files::uciPattern,
            "Classificacio Challenge Ordre de Sortida - " + listed, ".XLSX", "EXCELClas_Orden_UCI"},
        {"Clasificacion_Challenge_Format_UCI.txt", files::uciPattern, "Classificacio Challenge format UCI - " + listed,
            ".XLSX", "EXCELClas_Format_UCI"},
        {"Orden Challenge.txt", files::startOrderPattern, "Ordre sortida - " + standings_.settings.nomChallenge, ".csv",
            "EXCELOrdre"},
    };
    const QStringList lines = exportedLines(what);
    if (lines.isEmpty())
        throw platform::Failure(text::nothingToList);
    const auto& workbook = workbooks[size_t(what)];
    common::WorkbookOrder order{.source = joined(folders_.impresio, workbook.source),
        .second = joined(folders_.masters, workbook.pattern),
        .target = joined(folders_.copies,
            platform::asFileName(workbook.target + " - " + paper_.record.llocCelebracio) + workbook.ending),
        .rows = what == Export::allFields ? QString::number(view_.riders.size()) : QString(),
        .mode = workbook.mode,
        .distance = platform::decimalText(paper_.record.grup(1).km, u',')};
    order.writeSource(lines);
    return order;
}

QStringList StandingsDesk::handOnRiders() const
{
    return traspassaInscritsEtapes(series_, standings_);
}

}
