#include "mtb/reports/lap_listings.h"

#include "common/stored_names.h"
#include "mtb/classification/lap_results.h"
#include "mtb/race/rider_changes.h"
#include "mtb/reports/pass_order.h"
#include "mtb/texts.h"
#include "platform/files/files.h"
#include "printing/race/rider_columns.h"
#include "racedata/bibs/shared_bibs.h"
#include "racedata/texts.h"
#include "results/texts.h"
#include "results/unlisted_categories.h"

#include <array>
#include <set>

namespace mtb {

using printing::Listing;
using printing::ReportLook;
using namespace printing::formats;

namespace {

const QString totalsFile = "Total-BTT.txt";

/// A listing that grows to the right takes smaller type.
struct Step {
    int upTo;
    ReportLook look;
};
constexpr int anyNumber = std::numeric_limits<int>::max();

// clang-format off
const std::vector<Step> byPasses = {
    {935,       {{9, 61}, 9}},
    {1045,      {{8, 61}, 8}},
    {1210,      {{7, 61}, 7}},
    {1430,      {{6, 61}, 6}},
    {1705,      {{5, 61}, 5}},
    {anyNumber, {{4, 61}, 4}},
};
const std::vector<Step> oneListByLaps = {
    {2,         {{10, 61}, 9.75, Formateix1_8}},
    {3,         {{9, 69},  9.75, Formateix1_8}},
    {4,         {{9, 69},  8.75, Formateix1_7}},
    {9,         {{7, 85},  7.75, Formateix1_6}},
    {anyNumber, {{7, 85}}},
};
const std::vector<Step> allListsByLaps = {
    {2,         {{10, 61}, 9.75, Formateix1_9}},
    {4,         {{9, 69},  8.75, Formateix1_8}},
    {9,         {{7, 85},  7.75, Formateix1_7}},
    {anyNumber, {{7, 85}}},
};
// clang-format on

ReportLook lookFor(int count, const std::vector<Step>& steps)
{
    return std::ranges::find_if(steps, [count](const Step& step) { return count <= step.upTo; })->look;
}

/// Club and sponsor together need smaller type.
ReportLook lookOfClassification(const common::RegistreCursa& record, double size)
{
    return record.printedTeam() == common::PrintedTeam::clubAndSponsor ? ReportLook{{size - 1, 61}, 8}
                                                                       : ReportLook{{size, 61}};
}

std::optional<setup::CategorySelection> secondSelection(const LapRace& race)
{
    return setup::readSelection(race.race().file("seleccion categorias33.txt"));
}

setup::CategorySelection entriesOf(const LapRace& race, LapListings::Selection selection)
{
    std::optional<setup::CategorySelection> entries;
    if (selection == LapListings::Selection::second)
        entries = secondSelection(race);
    if (!entries)
        entries = setup::readSelection(race.race().file(files::categorySelection));
    if (!entries || entries->empty())
        return setup::eachCategoryAlone(race.timed().categories);
    std::erase_if(*entries, [&](const setup::CategoryEntry& entry) {
        return std::ranges::none_of(
            entry.categories.codes(), [&](const QString& code) { return race.timed().categories.contains(code); });
    });
    return *entries;
}

/// Groups that are ranked together may start apart: the winner is known once each of them has its own. Whoever is on
/// his last lap stands in no list yet.
bool isWon(const Standings& standings, const LapRace& race, const Filters& filters)
{
    const TimedRace& timed = race.timed();
    std::vector<Rider> riding = standings.riders;
    if (const auto now = race.clock().reading())
        std::ranges::copy_if(ridersExpected(race.field().riders(), riddenLaps(race, now), *now),
            std::back_inserter(riding),
            [&](const Rider& rider) { return standings.view.isFor(rider, timed) && filters.admit(rider); });
    std::set<int> groups, won;
    for (const Rider& rider : riding) {
        groups.insert(timed.groupOf(rider));
        if (rider.retirat == racedata::Status::arrived)
            won.insert(timed.groupOf(rider));
    }
    return won == groups;
}

}

LapListings::LapListings(const LapRace& race, const Classification& classification)
    : race_(race)
    , classification_(classification)
    , subject_(printing::ReportSubject::of(race.race()))
    , paper_{race, subject_.titles, classification.filters().withoutDayRiders}
{
}

Listing LapListings::listing(
    const QString& name, const QString& file, const QStringList& lines, const ReportLook& look) const
{
    const QString race
        = race_.timed().isSplit() ? u' ' + said(text::lapRaceInBrackets).arg(race_.timed().number()) : "";
    return {subject_, name.simplified() + race, file, lines, look};
}

Listing LapListings::passesOf(int lap) const
{
    return listing(said(text::passosVolta) + u' ' + QString::number(lap), "pasos.txt", llistatVolta(paper_, lap),
        lookFor(int(race_.book().lap(lap).size()), byPasses));
}

Listing LapListings::withdrawn() const
{
    return listing(said(text::corredorsRetirats), files::withdrawn, withdrawnBibs(race_), {});
}

/// In the language of the print titles, which is not always that of the windows.
Standings LapListings::listShown() const
{
    View view = classification_.view();
    view.language = subject_.language;
    return classification_.standingsOf(view);
}

Listing LapListings::lapTimesShown() const
{
    const Standings shown = listShown();
    return listing(said(text::tempsPerVolta) + " - " + withGroup(shown.title), "tiempos.txt",
        lapTimesOf(shown, LapTimes::ofEachLap), lookFor(race_.timed().laps, oneListByLaps));
}

Listing LapListings::classificationShown(const ClassificationRequest& request) const
{
    const Standings shown = listShown();
    return listing(withGroup(shown.title), "categorias-BTT.txt", escriureClassificacioBTT(paper_, shown, request),
        lookOfClassification(paper_.record(), 9));
}

Listing LapListings::podiums(Selection selection, int places) const
{
    const ReportLook look{{10, 61}};
    if (race_.timed().isRelay())
        return listing(said(text::podiums), totalsFile, relayTimes(LapTimes::ofEachLap), look);
    const QString podium = u' ' + paper_.titles[Title::podium];
    const auto block = [&](const Standings& standings, const QString& heading) {
        return podiumBlock(paper_, standings, heading, places);
    };
    const QStringList subtitle = race_.timed().repeatedCategories ? nameOfRace(podium) : QStringList{podium};
    return listing(withSelection(said(nameOfPodium(places)), selection), "podiums-BTT.txt",
        escriuClassificacionsGrups(selection, subtitle, block), look);
}

Listing LapListings::classifications(Selection selection) const
{
    const auto block = [this](const Standings& standings, const QString& heading) {
        return classificationBlock(paper_, standings, heading);
    };
    return listing(withSelection(said(text::classificacioTotesLesCategories), selection), totalsFile,
        race_.timed().isRelay() ? relayTimes(LapTimes::ofEachLap)
                                : escriuClassificacionsGrups(selection, dateOrRace(), block),
        lookOfClassification(paper_.record(), 10));
}

Listing LapListings::lapTimes(Selection selection, LapTimes mode) const
{
    const auto block = [&](const Standings& standings, const QString& heading) {
        return lapTimesBlock(paper_, standings, heading, mode);
    };
    return listing(withSelection(said(mode == LapTimes::ofEachLap ? text::classificacioTotesCategoriesTempsVolta
                                                                  : text::classificacioTotesCategoriesTemps),
                       selection),
        "Total-tiempos-BTT.txt",
        race_.timed().isRelay() ? relayTimes(mode) : escriuClassificacionsGrups(selection, dateOrRace(), block),
        lookFor(race_.timed().laps, allListsByLaps));
}

View LapListings::listed(Selection selection) const
{
    if (race_.timed().isRelay())
        return {};
    View listed{View::Kind::categories};
    for (const setup::CategoryEntry& entry : entriesOf(race_, selection))
        listed.categories = listed.categories.with(entry.categories);
    return listed;
}

QString LapListings::remarkOnUnlisted(Selection selection, platform::Language language) const
{
    if (race_.timed().isRelay())
        return {};
    const common::CategorySet listed = this->listed(selection).categories;
    QStringList unlisted;
    for (const Rider& rider :
        classification_.standingsOf({View::Kind::categories, 0, {}, race_.timed().categories}).riders)
        if (!listed.contains(rider.categoria))
            unlisted.append(rider.categoria);
    const common::Race& event = race_.race();
    return results::remarkOnUnlisted(
        unlisted, setup::categorySelection(event), event.record(), event.folderAround(), language);
}

/// The entries that have riders; no lines when none has.
QStringList LapListings::escriuClassificacionsGrups(
    Selection selection, const QStringList& subtitle, const Block& block) const
{
    QStringList lines = QStringList{u' ' + paper_.record().titolCursa, QString()} + subtitle + QStringList{QString()};
    bool hasRiders = false;
    for (const setup::CategoryEntry& entry : entriesOf(race_, selection)) {
        const Standings standings
            = classification_.standingsOf({View::Kind::categories, 0, entry.title, entry.categories});
        if (standings.riders.empty())
            continue;
        hasRiders = true;
        lines += block(standings,
            paper_.titles[Title::classification] + " : " + entry.title
                + groupsTogether(race_.timed(), standings.riders, subject_.language)
                + (isWon(standings, race_, classification_.filters()) ? QString() : "  " + said(text::provisional)));
    }
    return hasRiders ? lines : QStringList();
}

QStringList LapListings::lapTimesOf(const Standings& standings, LapTimes mode) const
{
    if (race_.timed().isRelay() && !standings.riders.empty()) {
        QList<int> ids;
        for (const Rider& rider : race_.field().riders())
            ids.append(rider.id);
        const auto riders = racedata::Condition::riders(ids);
        race_.race().store(common::Change::places, [&](platform::Transaction& transaction) {
            racedata::esborraNoms(transaction, tables::riders, riders);
            racedata::posaNomsDorsal(transaction, tables::riders, legTimes(paper_, standings, mode), riders);
        });
    }
    return llistatTempsVoltesBTT(paper_, standings, mode);
}

QStringList LapListings::relayTimes(LapTimes mode) const
{
    return lapTimesOf(
        classification_.standingsOf({View::Kind::categories, 0, "Team - Relay", race_.timed().categories}), mode);
}

/// Where categories are repeated, each group has lists of its own, and a PDF must not replace that of another group.
QString LapListings::withGroup(const QString& name) const
{
    const int group = classification_.filters().grupClassificacio;
    return group > 0 ? name.trimmed() + " - " + said(text::lapGroupNumber).arg(group) : name;
}

/// The same for the lists of the second selection of categories, where the race has one.
QString LapListings::withSelection(const QString& name, Selection selection) const
{
    const bool isSecond = selection == Selection::second && secondSelection(race_);
    return withGroup(name) + (isSecond ? " - " + said(text::secondSelection) : QString());
}

/// Where categories are repeated, each group is a race for the reader. Only the first three have a name.
QStringList LapListings::nameOfRace(const QString& before) const
{
    static const std::array names = {text::firstRaceOnPaper, text::secondRaceOnPaper, text::thirdRaceOnPaper};
    const TimedRace& timed = race_.timed();
    const int group = classification_.filters().grupClassificacio;
    const int number = group > 0 ? group : timed.number();
    if (number < 1 || number > int(names.size()))
        return {};
    const QString name = names[size_t(number - 1)].in(subject_.language);
    const double km = group > 0 ? timed.setup.group(group).km : kmOfRace(timed);
    return {QString("%1 %2 - %3 Kms").arg(before, name, printing::figure(km))};
}

QStringList LapListings::dateOrRace() const
{
    const QString date = u' ' + paper_.titles[Title::date] + "  : " + paper_.record().dataCursa;
    const bool isNamed = race_.timed().repeatedCategories || race_.timed().number() > 1;
    const QStringList named = isNamed ? nameOfRace(date) : QStringList();
    return named.isEmpty() ? QStringList{date} : named;
}

const platform::Text& nameOfPodium(int places)
{
    static const std::array names = {text::podiDeTresCorredors, text::podiDeCuatreCorredors, text::podiDeCincCorredors};
    return names.at(size_t(places - 3));
}

void publishRelayTimes(const LapRace& race, const Classification& classification)
{
    const Listing times = LapListings(race, classification).lapTimesShown();
    platform::writeRenewable(
        printing::pathOf(times, race.race().installation().folders()), platform::bytesOf(times.lines));
}

}
