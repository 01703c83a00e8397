#include "sprints/points_race.h"

#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/tables/former_files.h"
#include "platform/text/numbers.h"
#include "printing/classification/sprint_list.h"
#include "racedata/bibs/kept_places.h"
#include "racedata/ranking/classification.h"
#include "racedata/ranking/resets.h"
#include "racedata/track/event_kinds.h"
#include "setup/scales/special_scales.h"
#include "setup/ties/tie_breaks.h"
#include "sprints/kind_rules.h"
#include "sprints/texts.h"

#include <QHash>

#include <set>

namespace sprints {

using platform::Transaction;
using racedata::Condition;
using racedata::Rider;
using racedata::Status;

namespace {

const QStringList resultNames = {"clasificacio", "exequo", "puntometro", "puntos", "Pllocs", "Sllocs", "Tllocs"};
const QStringList lapNames = {"voltes"}; ///< behind
const QStringList entryNames = {"dorsal", "DNI", "retirat", "arribada", "voltes", "voltesP", "voltesG", "noms"};
const QStringList typedNames = {"puntsAdicionals"}; ///< on the road they are those for a series
const QStringList personNames = {"cognom1", "cognom2", "nom", "categoria", "club", "abrClub", "publicitat"};

bool hasWithdrawn(const Rider& rider)
{
    return rider.retirat == Status::withdrawn;
}

/// The rows of a track event hold results only; who the riders are stands in the registration list.
void addPersons(std::vector<Rider>& riders, const platform::Database& database)
{
    static const auto columns = racedata::columnsNamed<Rider>(personNames + QStringList{"DNI"});
    const auto persons = racedata::readRows<Rider>(database, tables::riders, columns);
    QHash<QString, const Rider*> byIdentity;
    for (const Rider& person : persons)
        byIdentity.insert(person.DNI, &person);
    for (Rider& rider : riders)
        if (const Rider* person = byIdentity.value(rider.DNI))
            for (const auto* column : columns)
                std::visit([&](auto member) { rider.*member = person->*member; }, column->member);
}

void addLaps(Transaction& transaction, const QString& table, const QString& column, int by, const Condition& riders)
{
    transaction.run(QString("UPDATE %1 SET %2=MAX(0,IFNULL(%2,0)+%3)").arg(platform::quotedName(table), column).arg(by)
            + riders.where(),
        riders.values);
}

}

PointsRace::PointsRace(std::shared_ptr<common::Race> race, Contest contest)
    : race_(std::move(race))
    , contest_(std::move(contest))
{
    readRules();
    readAgain();
}

bool PointsRace::isMadison() const
{
    return trackRace() && racedata::disciplineOf(table()) == racedata::Discipline::Name::madison;
}

bool PointsRace::scoresPoints() const
{
    return trackRace() || rules::byPoints.holdsFor(racedata::kindOfRace(*race_, eventRace()->number).type);
}

bool PointsRace::isRankedByTime() const
{
    return !scoresPoints() && std::ranges::any_of(ranked_, racedata::isRanked);
}

bool PointsRace::hasFixedTieBreak() const
{
    return rules::withFixedTieBreak.holdsFor(race_->kind().category);
}

QString PointsRace::table() const
{
    return trackRace() ? trackRace()->table : tables::riders;
}

const racedata::EventRace* PointsRace::eventRace() const
{
    const auto* onLaps = std::get_if<RaceByLaps>(&contest_);
    return onLaps ? onLaps : std::get_if<racedata::EventRace>(&contest_);
}

std::optional<int> PointsRace::raceOfEvent() const
{
    const auto* onRoad = std::get_if<racedata::EventRace>(&contest_);
    return onRoad ? std::optional(onRoad->number) : std::nullopt;
}

QString PointsRace::path() const
{
    return race_->file(eventRace() ? sprintFileOf(eventRace()->number) : sprintFileOf(table()));
}

Condition PointsRace::field() const
{
    return eventRace() ? eventRace()->condition() : Condition();
}

Condition PointsRace::inRace(int dorsal) const
{
    return field() && Condition{"dorsal=? AND IFNULL(retirat,'')<>?", {dorsal, letterOf(Status::withdrawn)}};
}

void PointsRace::readRules()
{
    scoring_.scale = setup::sprintScale(race_->installation());
    scoring_.tiedPoints = racedata::tiedPoints(race_->record());
    scoring_.isOnRoad = !trackRace();
    if (const TrackRace* event = trackRace()) {
        scoring_.rules = event->rules;
    } else if (hasFixedTieBreak()) {
        scoring_.rules.codiDesempat = PointsRules::TieBreak::firstAndSecondPlaces;
    } else {
        const auto stored = setup::TieBreaks::read(setup::tieBreakFile(race_->folder()));
        const int option = stored ? stored->opcioGeneral : 1;
        scoring_.rules.codiDesempat = PointsRules::TieBreak(option == 2 || option == 3 ? option : 1);
    }
}

PointsRace::Riders PointsRace::readRiders() const
{
    const auto columns
        = racedata::columnsNamed<Rider>(resultNames + entryNames + (trackRace() ? typedNames : personNames));
    return racedata::readRows<Rider>(race_->database(), table(), columns, field().where(), field().values);
}

void PointsRace::readAgain()
{
    if (auto* onRoad = std::get_if<racedata::EventRace>(&contest_))
        *onRoad = onRoad->asDividedNow(*race_);
    sprints_ = llegeixEsprints(path());
    Riders riders = readRiders();
    if (trackRace())
        addPersons(riders, race_->database());
    std::set<int> out;
    for (const Rider& rider : riders)
        if (hasWithdrawn(rider))
            out.insert(rider.dorsal);
    std::erase_if(riders, hasWithdrawn);
    // One row of a Madison pair is always withdrawn; the other one rides for both.
    for (const Rider& rider : riders)
        out.erase(rider.dorsal);
    withdrawn_.assign(out.begin(), out.end());
    ranked_ = faClasificacio(std::move(riders), sprints_, scoring_);
}

QString PointsRace::pointsByBib(const Rider& rider) const
{
    return QString("%1: %2").arg(rider.dorsal).arg(rider.puntos - scoring_.rules.pointsOfLapsOf(rider));
}

QStringList PointsRace::typedPoints() const
{
    QStringList typed;
    if (trackRace() && !sprints_.haveScorers())
        for (const Rider& rider : ranked_)
            if (rider.puntsAdicionals != 0)
                typed << pointsByBib(rider);
    return typed;
}

QStringList PointsRace::outdatedPoints() const
{
    QStringList outdated;
    if (!trackRace())
        return outdated;
    for (const Rider& rider : readRiders()) {
        const auto now = std::ranges::find(ranked_, rider.id, &Rider::id);
        if (now != ranked_.end() && rider.puntos != now->puntos)
            outdated << pointsByBib(rider);
    }
    return outdated;
}

int PointsRace::rowOf(int dorsal) const
{
    const auto found
        = std::find_if(ranked_.begin(), ranked_.end(), [&](const Rider& rider) { return rider.dorsal == dorsal; });
    return dorsal == 0 || found == ranked_.end() ? -1 : int(found - ranked_.begin());
}

Sprint PointsRace::proposed(int number) const
{
    if (number < 1 || number > sprints_.numEsprints())
        return {};
    if (const auto& stored = sprints_.esprints[size_t(number - 1)])
        return *stored;
    Sprint leaders{};
    if (number == 1) {
        const QStringList lines = platform::linesIn(race_->file(lapLeadersFile));
        for (size_t place = 0; place < leaders.size(); ++place)
            leaders[place] = platform::parseWhole(lines.value(qsizetype(place))).value_or(0);
    }
    return leaders;
}

const platform::Text* PointsRace::faultOf(int number, const Sprint& sprint, size_t place) const
{
    const int dorsal = sprint[place];
    if (dorsal == 0)
        return nullptr;
    const bool isSet = number <= int(sprints_.esprints.size());
    const Sprint stored = isSet ? sprints_.esprints[size_t(number - 1)].value_or(Sprint{}) : Sprint{};
    if (rowOf(dorsal) < 0 && !std::ranges::count(stored, dorsal))
        return std::ranges::count(withdrawn_, dorsal) ? &text::placeOfWithdrawn : &text::notInPointsRace;
    return std::ranges::count(sprint, dorsal) > 1 ? &text::twiceInSprint : nullptr;
}

void PointsRace::demandInRace(int dorsal) const
{
    if (rowOf(dorsal) < 0)
        throw platform::Failure(text::notInPointsRace.with(dorsal));
}

void PointsRace::storeRanking(Transaction& transaction, const Sprints& sprints) const
{
    const auto results = racedata::columnsNamed<Rider>(resultNames + (countsLaps() ? lapNames : QStringList()));
    const Riders before = readRiders();
    QHash<int, const Rider*> byId;
    Riders riding;
    for (const Rider& rider : before) {
        byId.insert(rider.id, &rider);
        if (!hasWithdrawn(rider)) {
            riding.push_back(rider);
            continue;
        }
        Rider out = rider;
        out.clasificacio = 0;
        out.exequo.clear();
        if (!trackRace())
            out.puntos = out.Pllocs = out.Sllocs = out.Tllocs = 0;
        racedata::changeRow(transaction, table(), rider, out, results);
    }
    for (const Rider& rider : faClasificacio(std::move(riding), sprints, scoring_))
        racedata::changeRow(transaction, table(), *byId[rider.id], rider, results);
}

/// Points that were typed into the results stay with those whom the change of the sprints does not concern. The first
/// sprint concerns everybody: until then all points of the race were typed.
QStringList PointsRace::replaceTyped(Transaction& transaction, const Sprints& before, const Sprints& after) const
{
    const Riders riders = readRiders();
    const bool concernsAll = before.haveScorers() != after.haveScorers();
    QHash<int, Rider> ridersBefore;
    for (const Rider& rider : faClasificacio(riders, before, scoring_))
        ridersBefore.insert(rider.id, rider);
    QStringList replaced;
    for (const Rider& rider : faClasificacio(riders, after, scoring_)) {
        const Rider& was = ridersBefore[rider.id];
        if (rider.puntsAdicionals == 0 || (!concernsAll && rider.puntos == was.puntos))
            continue;
        racedata::posaCamp(transaction, table(), typedNames.first(), 0, Condition::rider(rider.id));
        replaced << pointsByBib(was);
    }
    return replaced;
}

QStringList PointsRace::store(
    const std::function<void(Transaction&)>& change, const std::function<void(Sprints&)>& changeSprints)
{
    QStringList replaced;
    race_->store(common::Change::finishes | common::Change::places, [&](Transaction& transaction) {
        if (change)
            change(transaction);
        Sprints sprints = llegeixEsprints(path());
        const Sprints before = sprints;
        if (changeSprints)
            changeSprints(sprints);
        if (trackRace())
            replaced = replaceTyped(transaction, before, sprints);
        storeRanking(transaction, sprints);
        if (changeSprints) {
            platform::changeTogether(transaction, {platform::nameOf(path())});
            gravaEsprints(path(), sprints);
        }
    });
    readAgain();
    return replaced;
}

void PointsRace::classify()
{
    readRules();
    if (trackRace() || sprints_.numEsprints() > 0)
        store({});
    else
        readAgain();
}

QStringList PointsRace::setNumEsprints(int count)
{
    readRules();
    const auto forgetLeavers
        = [&](Transaction& transaction) { racedata::forgetPlaces(transaction, platform::nameOf(path()), count); };
    return store(forgetLeavers, [&](Sprints& sprints) {
        if (sprints.esprints != sprints_.esprints)
            throw platform::Failure(text::sprintsChangedElsewhere);
        sprints.esprints.resize(size_t(count));
        sprints.esprintsEntrats = std::min(sprints.esprintsEntrats, count);
    });
}

QStringList PointsRace::setUltimDoble(bool isDouble)
{
    return store({}, [isDouble](Sprints& sprints) { sprints.ultimDoble = isDouble; });
}

QStringList PointsRace::storeSprint(int number, const Sprint& sprint)
{
    for (size_t place = 0; place < sprint.size(); ++place)
        if (const platform::Text* fault = faultOf(number, sprint, place))
            throw platform::Failure(fault->with(sprint[place]));
    const size_t index = size_t(number - 1);
    return store({}, [&](Sprints& sprints) {
        if (sprints.numEsprints() < number || sprints.esprints[index] != sprints_.esprints.at(index))
            throw platform::Failure(text::sprintsChangedElsewhere);
        sprints.esprints[index] = sprint;
        sprints.esprintsEntrats = std::max(sprints.esprintsEntrats, number);
    });
}

void PointsRace::changeLaps(int dorsal, int Rider::*laps, int by)
{
    demandInRace(dorsal);
    store([&](Transaction& transaction) {
        addLaps(transaction, table(), laps == &Rider::voltesG ? "voltesG" : "voltesP", by, inRace(dorsal));
    });
}

void PointsRace::gainLap(const std::vector<int>& dorsals)
{
    for (const int dorsal : dorsals)
        demandInRace(dorsal);
    store([&](Transaction& transaction) {
        for (const Rider& rider : readRiders()) // who has withdrawn may come back
            if (std::count(dorsals.begin(), dorsals.end(), rider.dorsal) == 0)
                addLaps(transaction, table(), "voltesP", 1, Condition::rider(rider.id));
    });
}

void PointsRace::loseLap(const std::vector<int>& dorsals)
{
    store([&](Transaction& transaction) {
        for (const int dorsal : dorsals)
            addLaps(transaction, table(), "voltesP", 1, inRace(dorsal));
    });
}

void PointsRace::withdraw(int dorsal)
{
    demandInRace(dorsal);
    store([&](Transaction& transaction) {
        const Condition rider = inRace(dorsal);
        if (trackRace()) {
            racedata::reinicia(transaction, table(), {"exequoArr", "arribada", "temps", "centesimes"}, rider);
        } else {
            racedata::esborraCorredor(transaction, table(), rider);
            racedata::posaCamp(transaction, table(), "etapaRet", race_->record().numEtapa, rider);
        }
        racedata::posaCamp(transaction, table(), "retirat", letterOf(Status::withdrawn), rider);
    });
}

void PointsRace::reinstate(int dorsal)
{
    store([&](Transaction& transaction) {
        Riders carrying = readRiders();
        std::erase_if(carrying, [&](const Rider& rider) { return rider.dorsal != dorsal || !hasWithdrawn(rider); });
        // A pair comes back with the row that bears both names.
        const auto isPartner = [](const Rider& rider) { return rider.noms.isEmpty(); };
        if (isMadison() && !std::all_of(carrying.begin(), carrying.end(), isPartner))
            std::erase_if(carrying, isPartner);
        for (const Rider& rider : carrying)
            racedata::posaCamp(
                transaction, table(), "retirat", letterOf(Status::notArrived), Condition::rider(rider.id));
    });
}

printing::Listing PointsRace::listing(Listed what) const
{
    static const struct {
        const char* file;
        platform::Text title;
    } listings[] = {{"Entrada-Esprints.txt", text::sprintListingTitle},
        {"Clasificacion-Esprints.txt", text::sprintsOnlyListingTitle},
        {"Entrada-EEsprints.txt", text::sprintListingTitle}};

    const auto subject = printing::ReportSubject::of(*race_);
    printing::ClassifiedRace classified;
    classified.record = race_->record();
    classified.kind = race_->kind();
    classified.titles = subject.titles;
    classified.riders = ranked_;
    const printing::SprintList list{
        sprints_.texts(), what != Listed::classificationOnly, what != Listed::sprintsOnly, isMadison()};
    const auto& chosen = listings[int(what)];
    QString name = chosen.title.in(subject.language);
    if (const TrackRace* event = trackRace())
        name += " - " + event->title;
    else if (eventRace()->number > 0 && racedata::racesOf(classified.record, classified.kind) > 1)
        name += " - " + racedata::nameOfRace(classified.record, classified.kind, eventRace()->number, subject.language);
    return {subject, name, chosen.file, printing::escriureClassificacioEsprints(classified, list)};
}

}
