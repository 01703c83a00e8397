#include "mtb/classification/classification.h"

#include "common/stored_names.h"
#include "mtb/classification/lap_results.h"
#include "mtb/kind_rules.h"
#include "mtb/passes/pass_copies.h"
#include "mtb/texts.h"
#include "platform/attempted.h"
#include "platform/failure.h"
#include "platform/text/numbers.h"

namespace mtb {

using platform::attempted;
using racedata::Status;

namespace {

std::vector<Rider> withResults(const LapRace& race, const LapsByBib& byBib)
{
    return withResults(race.race().installation().sport(), race.soFar(), byBib);
}

Rider placedIn(const std::vector<Rider>& ranked, const Rider& rider)
{
    const auto placed = std::ranges::find(ranked, rider.id, &Rider::id);
    return placed == ranked.end() ? rider : *placed;
}

void writeRenewable(const LapRace& race, const QString& name, const QStringList& lines)
{
    // Most classifications leave these files as they are, and the keys wait while one is replaced.
    const QString path = race.race().file(name);
    if (const QByteArray bytes = platform::bytesOf(lines); platform::readBytes(path) != bytes)
        platform::writeRenewable(path, bytes);
}

/// What a pass tells of its rider.
struct Marks {
    int Voltes = 0;
    int ClasCat = 0;
};
using MarksById = QHash<int, Marks>;

/// The laps whose passes do not tell yet how many laps their riders were behind. Those of the lap in work tell it as
/// the classification does, with the place in the category: `ofRiders` has both.
std::vector<ChangedLap> lapsToMark(const LapRace& race, const MarksById& ofRiders, const LapsByBib& byBib)
{
    const int inWork = race.voltaActual();
    std::map<int, LapPasses> changed;
    const auto mark = [&](int list, const DadesPas& pass, const Marks& marks) {
        if ((pass.Voltes == marks.Voltes && pass.ClasCat == marks.ClasCat) || pass.kind() != DadesPas::Kind::rider)
            return;
        DadesPas& marked = changed.try_emplace(list, race.book().lap(list)).first->second[size_t(pass.Posicio - 1)];
        marked.Voltes = marks.Voltes;
        marked.ClasCat = marks.ClasCat;
    };
    for (const DadesPas& pass : race.book().lap(inWork))
        if (const Rider* rider = race.field().buscaCorredor(pass.Dorsal, inWork)) // of a relay who rides now
            mark(inWork, pass, ofRiders[rider->id]);
    for (const auto& [dorsal, ridden] : byBib.asKeyValueRange()) {
        const Rider* rider = race.field().buscaCorredor(dorsal, inWork);
        int laps = 0;
        for (const RiddenLap& lap : ridden) {
            ++laps;
            // The race was in that lap when he came, whatever list the pass stands in.
            if (rider && lap.list < inWork)
                mark(lap.list, *lap.pass,
                    {std::max(0, std::min(lap.lap, race.timed().lapsDue(*rider)) - laps), lap.pass->ClasCat});
        }
    }
    std::vector<ChangedLap> laps;
    for (auto& [list, passes] : changed)
        laps.push_back({list, std::move(passes)});
    return laps;
}

void posaLlocsPassos(LapRace& race, const MarksById& ofRiders)
{
    race.changePasses([&](LapBook& book) {
        book.readAgain(); // another computer may have put laps right since the riders were ranked
        book.rewrite(lapsToMark(race, ofRiders, riddenLaps(race)));
    });
}

/// A line for each rider who has more passes than he can have ridden laps: bib, laps due, laps behind.
QStringList negativeLaps(const LapRace& race)
{
    using platform::numberLine;
    const bool severalInOneList = race.options().singleEntry && race.timed().laps > 1;
    QHash<int, int> passes;
    if (severalInOneList)
        for (const DadesPas& pass : race.book().lap(1))
            passes[pass.Dorsal] += pass.counts();
    QStringList lines;
    for (const Rider& rider : race.field().riders()) {
        const int behind = severalInOneList ? race.timed().lapsDue(rider) - passes.value(rider.dorsal) : rider.voltes;
        if (behind < 0 && rider.retirat != Status::withdrawn)
            lines.append(numberLine(rider.dorsal) + numberLine(rider.nVoltes) + numberLine(behind));
    }
    return lines;
}

/// Screens watch this file: there is a new classification, of the finish, and of which lap. Behind that stand the ids
/// of those whose places stay free.
void tellScreens(const LapRace& race, const std::vector<int>& expected)
{
    using platform::numberLine;
    const QString point = rules::isDownhill.holdsFor(race.timed().kind) ? QString() : numberLine(0);
    QStringList lines = {numberLine(1), point, numberLine(race.voltaVista())};
    for (const int id : expected)
        lines.append(numberLine(id));
    writeRenewable(race, files::screenState, lines);
}

}

Classification::Classification(LapRace& race)
    : race_(race)
{
    connect(&race, &LapRace::raceChosen, this, &Classification::beginRace);
    connect(&race, &LapRace::settingsChanged, this, [this] {
        if (std::max(view_.group, filters_.grupClassificacio) > int(race_.timed().setup.groups.size()))
            beginRace();
    });
    beginRace();
}

void Classification::beginRace()
{
    const TimedRace& timed = race_.timed();
    view_ = {};
    standings_ = {};
    failure_.clear();
    finishing_.clear();
    expected_.clear();
    triathletes_ = {};
    filters_.grupClassificacio = timed.repeatedCategories && !timed.groups.empty() ? timed.groups.front() : 0;
    Q_EMIT changed();
}

Filters Classification::filtersFor(const View& view) const
{
    Filters filters = filters_;
    if (view.kind == View::Kind::group && race_.timed().repeatedCategories)
        filters.grupClassificacio = view.group;
    return filters;
}

void Classification::setView(const View& view)
{
    view_ = view;
    filters_ = filtersFor(view);
}

QStringList Classification::faClasificacio(Copies copies)
{
    return classify(copies, race_.clock().reading());
}

QStringList Classification::endRace()
{
    if (!race_.timed().isSplit())
        return classify(Copies::ofTheLap, {});
    QStringList complaints;
    attempted(complaints, [&] { tellScreens(race_, {}); });
    return complaints;
}

QStringList Classification::classify(Copies copies, std::optional<common::RaceTime> now)
{
    MarksById marks;
    bool areMarked = false;
    try {
        race_.catchUp();
        const LapsByBib byBib = riddenLaps(race_, now);
        Placing placing(race_, filters_, withResults(race_, byBib), byBib, now);
        QStringList finishing = race_.options().categoryPlaces ? placing.posaLlocsCategories() : QStringList();
        for (const Rider& rider : placing.riders())
            marks[rider.id] = {rider.voltes, rider.ClasCat};
        areMarked = !race_.options().categoryPlaces || lapsToMark(race_, marks, byBib).empty();
        Standings standings = placing.list({});
        if (view_.kind != View::Kind::general)
            standings = placing.list(view_);
        std::vector<int> expected;
        std::ranges::transform(placing.expected(), std::back_inserter(expected), &Rider::id);
        TriathletesHome triathletes = TriathletesHome::of(race_, byBib, triathletes_);
        race_.storeResults(std::move(placing.riders()));
        standings_ = std::move(standings);
        finishing_ = std::move(finishing);
        expected_ = std::move(expected);
        triathletes_ = std::move(triathletes);
        failure_.clear();
    } catch (const platform::Failure& failure) {
        failure_ = text::lapClassificationFailed.with(failure.message());
        throw platform::Failure(failure_);
    }
    Q_EMIT changed();
    Q_EMIT classified(copies);

    QStringList complaints;
    if (!areMarked)
        attempted(complaints, [&] { posaLlocsPassos(race_, marks); });
    attempted(complaints, [&] { writeRenewable(race_, "voltes negatives.dat", negativeLaps(race_)); });
    attempted(complaints, [&] { tellScreens(race_, expected_); });
    if (copies == Copies::ofTheLap) {
        attempted(complaints, [&] { copiaSeguretatVolta(race_, "Clas"); });
        attempted(complaints, [&] { escriuVoltaText(race_); });
    }
    return complaints;
}

bool Classification::isOutdated() const
{
    if (!failure_.isEmpty())
        return true;
    if (expected_.empty() && !rules::lapsAreLegs.holdsFor(race_.timed().kind))
        return false;
    const auto now = race_.clock().reading();
    const LapsByBib byBib = riddenLaps(race_, now);
    return keepsPlacesInVain(byBib, now) || TriathletesHome::of(race_, byBib, triathletes_) != triathletes_;
}

bool Classification::keepsPlacesInVain(const LapsByBib& byBib, std::optional<common::RaceTime> now) const
{
    if (expected_.empty() || !now)
        return false;
    const auto expected = ridersExpected(race_.field().riders(), byBib, *now);
    return std::ranges::any_of(expected_, [&](int id) {
        const Rider* rider = race_.field().withId(id);
        return rider && rider->arribada == 0 && std::ranges::count(expected, id, &Rider::id) == 0;
    });
}

Standings Classification::standingsOf(const View& view) const
{
    const LapsByBib byBib = riddenLaps(race_);
    Placing placing(race_, filtersFor(view), withResults(race_, byBib), byBib, race_.clock().reading());
    if (race_.options().categoryPlaces)
        placing.posaLlocsCategories();
    if (!view.isRanking())
        placing.list({}); // its riders show their places in the race
    return placing.list(view);
}

std::vector<Rider> Classification::groupByGroup() const
{
    std::vector<Rider> riders;
    for (const int group : race_.timed().groups)
        std::ranges::move(standingsOf({View::Kind::group, group}).riders, std::back_inserter(riders));
    return riders;
}

Rider Classification::inGeneral(const Rider& rider) const
{
    return placedIn(standingsOf({}).riders, rider);
}

Rider Classification::asOnPaper(const Rider& rider) const
{
    return race_.timed().areGroupsApart() ? placedIn(groupByGroup(), rider) : inGeneral(rider);
}

std::set<int> Classification::mayLackTaking() const
{
    std::set<int> lacking = TriathletesHome::of(race_, riddenLaps(race_, std::nullopt), {}).lackingTaking;
    lacking.insert(triathletes_.lackingTaking.begin(), triathletes_.lackingTaking.end());
    for (const Rider& rider : withResults(race_, riddenLaps(race_)))
        if (rider.voltesG > 0 && rider.arribada == 0 && rider.retirat != Status::withdrawn)
            lacking.insert(rider.dorsal);
    return lacking;
}

void Classification::listAgain()
{
    race_.catchUp();
    standings_ = standingsOf(view_);
    Q_EMIT changed();
}

void Classification::actualitzaMasterPas()
{
    race_.catchUp();
    std::vector<Rider> riders = withResults(race_, riddenLaps(race_));
    for (size_t i = 0; i < riders.size(); ++i) {
        const Rider& before = race_.field().riders()[i];
        riders[i].clasificacio = before.clasificacio;
        riders[i].ClasCat = before.ClasCat;
        riders[i].exequo = before.exequo;
    }
    race_.storeResults(std::move(riders));
}

}
