#include "mtb/ui/link/link_desk.h"

#include "common/ui/link_dialog.h"
#include "mtb/texts.h"
#include "platform/text/listed.h"
#include "timetrial/texts.h"

namespace mtb {

namespace {

LapsThere lapsOf(const OtherComputer& other, int laps)
{
    LapsThere there{{}, other.clockStart()};
    for (int lap = 1; lap <= laps; ++lap)
        there.laps.push_back(other.lap(lap));
    return there;
}

LapPasses joined(const std::vector<LapPasses>& laps)
{
    LapPasses all;
    for (const LapPasses& lap : laps)
        all.insert(all.end(), lap.begin(), lap.end());
    return all;
}

template <class Entry>
std::vector<int> bibsOf(const std::vector<Entry>& entries, int Entry::*dorsal = &Entry::dorsal)
{
    std::vector<int> bibs;
    for (const Entry& entry : entries)
        bibs.push_back(entry.*dorsal);
    return bibs;
}

}

LinkDesk::LinkDesk(Desk& console)
    : desk(console)
    , links_(Links::carregaConnexions(*console.event))
    , point_(console, links_)
{
}

QString LinkDesk::waitingForOther()
{
    return text::waitingForOtherComputer;
}

void LinkDesk::demandRace(int number) const
{
    if (desk.race.timed().number() != number)
        throw platform::Failure(text::otherRaceMeanwhile);
}

void LinkDesk::setLink(int target, const QString& folder)
{
    links_.set(*desk.event, target, folder);
    point_.stopTransferOf(target);
    Q_EMIT linksChanged();
    desk.window.commands().refresh();
    common::reportLink(desk.window, folder);
    if (folder.isEmpty() || target == Links::msdos)
        return;
    errands_.run([other = OtherComputer(folder, desk.race.timed())] { return other.clockStart(); },
        [this](const std::optional<common::ClockStart>& there) { sayClockDifference(desk, there); },
        [this](const QString& failure) { desk.window.say(failure); });
}

OtherComputer LinkDesk::secondComputer() const
{
    if (!isLinked())
        throw platform::Failure(text::noLinkedRace);
    return {links_.carpetaRemota, desk.race.timed()};
}

// ---- What the tab shows

void LinkDesk::showPasses()
{
    const OtherComputer other = secondComputer();
    Q_EMIT wanted(Shown::passes);
    const int lap = desk.race.voltaVista();
    const auto say = [this](const QString& failure) { desk.window.say(failure); };
    desk.window.report(waitingForOther());
    errands_.run([other, lap] { return other.lap(lap); },
        [this, lap](const LapPasses& passes) {
            desk.window.takeBack(waitingForOther()); // and nothing else, as it is also read unasked
            Q_EMIT passesRead(lap, passes);
        },
        say);
}

void LinkDesk::compare()
{
    const OtherComputer other = secondComputer();
    comparedHere_.reset();
    comparison_ = {}; // nothing of another lap is inserted meanwhile
    Q_EMIT wanted(Shown::comparison);
    const int lap = desk.race.voltaVista();
    const bool single = desk.race.options().singleEntry;
    const int laps = single ? desk.race.timed().laps : std::max(lap, desk.race.voltaActual());
    const auto show = [this, lap, single](const LapsThere& there) {
        desk.race.catchUp();
        const LapPasses& here = desk.race.book().lap(lap);
        // Where one list holds the whole race here, the laps there follow each other.
        comparison_ = comparaPassos(here, single ? joined(there.laps) : there.lap(lap));
        comparedHere_ = bibsOf(here, &DadesPas::Dorsal);
        comparedThere_ = there;
        if (single)
            comparison_.onlyHere = comparison_.onlyThere = {};
        selectedThere = {};
        Q_EMIT compared();
    };
    const auto fail = [this](const QString& failure) {
        comparison_ = {};
        selectedThere = {};
        Q_EMIT comparisonFailed(failure);
    };
    // What the window says stays, as passes are also compared unasked.
    errands_.run([other, laps] { return lapsOf(other, laps); },
        [show, fail](const LapsThere& there) {
            try {
                show(there);
            } catch (const platform::Failure& failure) {
                fail(failure.message());
            }
        },
        fail);
}

void LinkDesk::insertMissing()
{
    const std::vector<int> guessed = mtb::insertMissing(desk.race, desk.race.voltaVista(), comparedThere_);
    desk.classify();
    if (!guessed.empty())
        desk.window.say(text::insertedByGuess.with(platform::listed(guessed)));
}

bool LinkDesk::isComparisonOutdated() const
{
    if (!comparedHere_)
        return false;
    const std::vector<int> here = bibsOf(desk.race.book().lap(desk.race.voltaVista()), &DadesPas::Dorsal);
    const auto hasCome = [&](const OneSidedPass& missing) { return std::ranges::count(here, missing.dorsal) > 0; };
    return std::ranges::mismatch(*comparedHere_, here).in1 != comparedHere_->end()
        || std::ranges::any_of(comparison_.onlyThere, hasCome);
}

void LinkDesk::compareClassifications()
{
    const OtherComputer other = secondComputer();
    Q_EMIT wanted(Shown::classifications);
    fetch([other] { return other.riders(); },
        [this](const std::vector<Rider>& riders) {
            desk.classify();
            Placing there(desk.race, desk.classification.filters(), riders);
            Classifications both{bibsOf(desk.classification.standingsOf({}).riders), bibsOf(there.list({}).riders), {}};
            both.compared = comparaDorsalsBTT(both.here, both.there);
            Q_EMIT classificationsCompared(both);
        });
}

void LinkDesk::correctThere(const std::function<void(const OtherComputer&)>& correct)
{
    fetch([other = secondComputer(), correct] { correct(other); }, [this] { compare(); });
}

// ---- The lap that is sent

void LinkDesk::sendLapInWork()
{
    if (!sendsLaps_ || !isLinked())
        return;
    if (std::exchange(isSending_, true)) {
        sendsAgain_ = true;
        return;
    }
    struct Sent {
        int lap;
        QString file;
        LapPasses passes;
        LapPasses before;
    };
    std::vector<Sent> laps;
    for (const int lap : {desk.race.voltaActual(), desk.race.voltaActual() - 1}) {
        const QString file = desk.race.timed().files.calculaFitxerVolta(lap);
        const LapPasses& passes = desk.race.book().lap(lap);
        // Of the lap before what was typed behind the last Esc.
        if (laps.empty() || (sent.contains(file) && sent[file] != passes))
            laps.push_back({lap, file, passes, sent[file]});
    }
    const auto done = [this](const QString& failure) {
        isSending_ = false;
        if (!failure.isEmpty())
            desk.window.say(text::lapNotSent.with(failure));
        if (std::exchange(sendsAgain_, false))
            sendLapInWork();
    };
    sending_.run(
        [other = secondComputer(), laps] {
            for (const Sent& each : laps)
                other.updateLap(each.lap, each.passes, each.before);
        },
        [this, done, laps] {
            for (const Sent& each : laps)
                sent[each.file] = each.passes;
            done({});
        },
        done);
}

}
