#include "results/shown_results.h"

#include "platform/failure.h"
#include "platform/text/numbers.h"
#include "printing/classification/classification_blocks.h"
#include "racedata/event_race.h"
#include "racedata/ranking/marked_classification.h"
#include "racedata/ranking/passes.h"
#include "racedata/ranking/team_results.h"
#include "results/texts.h"
#include "setup/texts.h"
#include "tools/texts.h"

namespace results {

namespace {

/// A heading alone, or not even that, would not say why.
bool isWithoutTeams(const ReportEntry& entry, const printing::ClassifiedRace& race, const QStringList& lines)
{
    if (entry.source == ReportSource::teamBreakdown) // it also has those that are not ranked
        return std::ranges::none_of(race.riders, racedata::hasTeam)
            && std::ranges::none_of(race.notClassified, racedata::hasTeam);
    const bool isOfTeams = (entry.report == printing::Report::equips && !lines.isEmpty())
        || entry.report == printing::Report::equips2; // which is written only where it has teams
    return isOfTeams && !printing::hasTeamsToList(race, entry.report);
}

bool isOfPasses(const ReportEntry& entry)
{
    return entry.report == printing::Report::passos || entry.report == printing::Report::especials;
}

bool hasPasses(const common::RegistreCursa& record)
{
    return std::ranges::any_of(racedata::passFields, [&](const racedata::PassFields& fields) {
        return racedata::isHeld(record, fields.kind) && !racedata::passesOf(record, fields.kind).empty();
    });
}

}

ShownResults::ShownResults(
    const common::Race& event, std::shared_ptr<const EventResults> results, int number, const ResultList& list)
    : event_(event)
    , results_(std::move(results))
    , race_(*results_->race(number))
    , list_(&list)
{
    const auto& lists = resultLists();
    const auto held = std::find_if(lists.begin(), lists.end(), [this](const auto& one) { return isHeld(one, race_); });
    show(isHeld(list, race_) ? list : held == lists.end() ? lists.front() : *held);
}

void ShownResults::show(const ResultList& list)
{
    list_ = &list;
    if (list.kind != ResultKind::retired)
        selection_ = {};
    marks_ = 0;
    riders_ = ridersOf(list, race_);
    if (!selection_.categories.isEmpty())
        std::erase_if(
            riders_, [this](const racedata::Rider& rider) { return !selection_.categories.contains(rider.categoria); });
}

QStringList ShownResults::show(const setup::CategoryEntry& selection)
{
    setup::CategoryEntry shown = selection;
    QStringList elsewhere;
    for (const setup::CategoryEntry& part : dividedByRaces({selection}))
        if (const int race = raceOf(part.categories); race == race_.race)
            shown = part;
        else
            elsewhere.append(
                part.categories.codes().join(", ") + " (" + racedata::nameOfRace(race_.record, race_.kind, race) + ')');
    rank(shown.categories, marks_);
    selection_ = shown;
    return elsewhere;
}

void ShownResults::showMarked(int marks)
{
    QStringList categories = selection_.categories.codes();
    if (categories.isEmpty() && marks > 0)
        for (const racedata::Rider& rider : race_.riders)
            categories.append(rider.categoria);
    if (categories.isEmpty())
        return show(resultLists().front());
    rank(common::CategorySet(categories), marks);
}

void ShownResults::rank(const common::CategorySet& categories, int marks)
{
    const auto races = racesOfTheDay(event_);
    const auto day
        = std::find_if(races.begin(), races.end(), [this](const auto& one) { return one.number == race_.race; });
    if (day == races.end())
        throw platform::Failure(text::resultsAreOld);
    riders_ = classificaConjunt(event_.database(), *day, race_.titles, categories, marks);
    list_ = &resultLists().front();
    marks_ = marks;
}

const std::vector<racedata::Team>& ShownResults::teams() const
{
    return list_->kind == ResultKind::secondTeams ? race_.secondTeams : race_.teams;
}

setup::CategorySelection ShownResults::dividedByRaces(const setup::CategorySelection& selection) const
{
    if (race_.record.repeatsCategories())
        return selection;
    setup::CategorySelection races;
    for (const printing::ClassifiedRace& race : results_->races())
        races.push_back({racedata::nameOfRace(race.record, race.kind, race.race), race.categories});
    return setup::dividedByRaces(selection, races);
}

int ShownResults::raceWith(const std::function<bool(const printing::ClassifiedRace&)>& has) const
{
    const auto other = std::ranges::find_if(results_->races(), has);
    return has(race_) || other == results_->races().end() ? race_.race : other->race;
}

int ShownResults::raceOf(const common::CategorySet& categories) const
{
    return raceWith([&](const printing::ClassifiedRace& race) {
        return std::ranges::any_of(
            categories.codes(), [&](const QString& code) { return race.categories.contains(code); });
    });
}

int ShownResults::raceOf(int dorsal) const
{
    return raceWith([dorsal](const printing::ClassifiedRace& race) {
        return std::ranges::count(race.riders, dorsal, &racedata::Rider::dorsal) > 0
            || std::ranges::count(race.notClassified, dorsal, &racedata::Rider::dorsal) > 0;
    });
}

/// "Joves - Comarca"
QString ShownResults::selectionName() const
{
    QStringList names;
    if (!selection_.categories.isEmpty())
        names << selection_.title;
    if (marks_ > 0)
        names << racedata::markedClassifications[size_t(marks_ - 1)].name(race_.record);
    return names.join(" - ");
}

QString ShownResults::title(platform::Language language) const
{
    const QString title = titleOf(*list_, race_, language);
    return isWhole() ? title : title + " - " + selectionName();
}

double ShownResults::km() const
{
    return race_.record.grupOfRace(race_.race).km;
}

QStringList ShownResults::figures() const
{
    const common::RegistreCursa& record = race_.record;
    const auto figure = [](const platform::Text& caption, double value, const QString& unit = {}) {
        return (caption.caption() + "  " + platform::decimalText(value, u',') + u' ' + unit.trimmed()).trimmed();
    };
    return {figure(text::inscrits, record.inscrits), figure(text::classificats, record.classificats),
        figure(text::retirats, record.retirats), figure(text::foraDeControl, record.foraControl),
        figure(text::distancia, km(), text::kms),
        figure(text::promig, record.grupOfRace(race_.race).mitjana, text::kmsH)};
}

bool ShownResults::asksForDistance(const ReportEntry& entry) const
{
    return entry.isOfScreen() && list_->kind == ResultKind::general && !riders_.empty() && !race_.isTrackMeeting;
}

printing::Listing ShownResults::listing(const ReportEntry& entry, double km) const
{
    return {printing::ReportSubject::of(event_), nameOf(entry, race_, title(race_.language)),
        pathOf(entry, race_, event_.installation().folders()), linesOf(entry, km), entry.look(race_)};
}

QStringList ShownResults::linesOf(const ReportEntry& entry, double km) const
{
    const common::Folders& folders = event_.installation().folders();
    switch (entry.source) {
    case ReportSource::file:
    case ReportSource::teamBreakdown: {
        const auto written = printing::WrittenReports::read(folders);
        const auto has = [&](const QString& path) { return written.has(race_.folder, race_.race, path); };
        const QString path = pathOf(entry, race_, folders);
        const QStringList lines = written.lines(race_.folder, race_.race, path);
        if (isWithoutTeams(entry, race_, lines))
            throw platform::Failure(text::noTeamToList);
        if (lines.isEmpty() && !race_.riders.empty()) {
            // Every run writes the general classification.
            const QString general = fileOf(printing::Report::general, race_, folders).path;
            const bool isGone = has(path) || !has(general);
            if (isGone && written.isOfOtherRace(race_.folder, race_.race, general))
                throw platform::Failure(text::reportsAreOfOtherRace.with(text::classifyAgain));
            if (!isGone && isOfPasses(entry) && hasPasses(race_.record))
                throw platform::Failure(text::nobodyAtPasses.with(text::classificacionsEspecials));
            throw platform::Failure(
                (isGone ? text::reportIsGone : text::raceHasNoSuchReport).with(entry.caption.caption()));
        }
        return lines;
    }
    case ReportSource::onScreen:
    case ReportSource::onScreenUci:
        return linesOnScreen(km, entry.source == ReportSource::onScreenUci);
    case ReportSource::prizesByTeam:
        return prizesByTeam(results_->races(), event_.database());
    default:
        return joinedReport(entry.source, results_->races(), folders);
    }
}

QStringList ShownResults::linesOnScreen(double km, bool withLicences) const
{
    if (list_->kind != ResultKind::general)
        return reportOf(*list_, race_, riders_);
    printing::Classification shown;
    shown.title = selectionName();
    shown.riders = riders_;
    shown.categories = selection_.categories;
    return printing::informeCategoria(race_, shown, {km, withLicences});
}

}
