#include "timetrial/ui/exchange/remote_menu.h"

#include "common/race/linked_race.h"
#include "common/texts.h"
#include "common/ui/link_dialog.h"
#include "common/ui/take_over.h"
#include "common/values/loss.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/machine/errands.h"
#include "timetrial/exchange/other_race.h"
#include "timetrial/exchange/point_times.h"
#include "timetrial/teams/team_rows.h"
#include "timetrial/texts.h"
#include "timetrial/timing/recalculated_times.h"
#include "timetrial/ui/exchange/exchange_times.h"

namespace timetrial {

using platform::Command;

namespace {

const QString linkFile = "zuzazivCRI.dat";

/// The link, and the work that reads from there beside the window.
struct Remote {
    Desk& desk;
    QString carpetaEnllac;
    platform::Errands errands;

    bool isLinked() const { return !carpetaEnllac.isEmpty(); }

    template <class Read, class Use>
    void fetch(Read read, Use use)
    {
        platform::Window& window = desk.window;
        window.report(text::linkReading.with(carpetaEnllac));
        errands.run(
            std::move(read),
            [&window, use = std::move(use)](const auto& result) { window.attempt([&] { use(result); }); },
            [&window](const QString& failure) { window.say(failure); });
    }
};

/// After riders or times have come in from elsewhere.
void showAgain(Desk& desk)
{
    if (desk.trial.isOfTeams())
        preparaTaulaEquips(desk.trial.race());
    desk.trial.refresh();
    reopen(desk);
}

void openLink(const std::shared_ptr<Remote>& remote)
{
    Desk& desk = remote->desk;
    const common::Race& race = desk.trial.race();
    const auto choose = [weak = std::weak_ptr(remote), &desk, &race](QWidget*, const QString& folder) {
        common::storeLinkedFolder(race, linkFile, folder);
        if (const auto linked = weak.lock())
            linked->carpetaEnllac = folder;
        common::reportLink(desk.window, folder);
        desk.window.commands().refresh();
        return true;
    };
    platform::Window::open(new common::LinkDialog(race.installation().folders(),
        {"Frame19", "Drive5", "Command37", {"R", "E", "F"}, "Command38(0)", "Command38(2)", "Command38(1)"},
        {text::seleccioniAmbQuinaCursaVolConectarse, remote->carpetaEnllac, race.installation().folders().programa,
            true, choose, &race},
        &desk.window));
}

/// Both computers must keep the same hour: the clock runs from the hour of its start.
void sincronitzaRavod(Remote& remote)
{
    Desk& desk = remote.desk;
    if (!desk.keys.confirms(text::clockFollowsOther, text::synchroniseClock))
        return;
    const QString own = desk.trial.clockFile();
    remote.fetch(
        [folder = remote.carpetaEnllac, name = platform::nameOf(own)] {
            common::bytesThere(folder, name);
            const auto start = common::ClockStart::read(platform::joined(folder, name));
            if (!start)
                throw platform::Failure(text::clockThereIsStopped);
            return *start;
        },
        [&desk, own](const common::ClockStart& start) {
            if (own != desk.trial.clockFile())
                throw platform::Failure(text::otherRunMeanwhile);
            desk.timekeeper.clock().follow(start);
            desk.display();
            desk.window.report(text::clockIsSynchronised);
        });
}

void importEntries(Remote& remote)
{
    Desk& desk = remote.desk;
    if (!desk.keys.confirms(text::compteContinuaPassaraTotesDades, text::importacioDeDades))
        return;
    using Copy = std::shared_ptr<const common::TemporaryCopy>;
    common::takeOver(
        remote, [folder = remote.carpetaEnllac] { return common::TemporaryCopy::ofDatabase(folder); },
        [&desk](const Copy& copy) { return replacedByImport(desk.trial, copy->path()); },
        [&desk](const QStringList& replaced) {
            return desk.keys.confirms(text::entriesHereGo, text::importacioDeDades,
                text::entriesHereGo + "\n\n" + common::firstOf(replaced).join(u'\n'), platform::confirmsLoss);
        },
        [&desk](const Copy& copy) {
            const ImportedEntries imported = importRegistrations(desk.trial, copy->path());
            showAgain(desk);
            // Riders who have arrived may have started at another time.
            desk.window.report(text::registrationsImported.with(imported.changed),
                imported.remarks + QStringList(recalculaTemps(desk.trial)));
        });
}

void takeRace(Remote& remote)
{
    Desk& desk = remote.desk;
    common::Race& race = desk.trial.race();
    common::demandOtherFolder(race, remote.carpetaEnllac);
    const auto mayGo = [&desk](const platform::Text& question, const QString& shown) {
        return desk.keys.confirms(question, text::importacioArxiuPasIntermig, shown, platform::confirmsLoss);
    };
    // The usual words tell only of a point's file; all entries and times go.
    if (!mayGo(text::otherRaceReplacesThis,
            QString("%1\n\n%2\n\n%3").arg(text::takeRaceThere, text::otherRaceReplacesThis, text::compareClocksFirst)))
        return;
    using Copy = std::shared_ptr<common::RaceCopy>;
    common::takeOver(
        remote,
        [folder = remote.carpetaEnllac, here = race.folder(), names = filesOfTiming(desk.trial)] {
            return common::RaceCopy::read(folder, here, names);
        },
        [&desk](const Copy& copy) {
            if (desk.timekeeper.hasWaiting())
                desk.timekeeper.give(); // or the list would go before the riders have them
            return timesOnlyHere(desk.trial, *copy);
        },
        [mayGo](const QStringList& times) { return mayGo(text::timesOnlyHereGo, wordsOnTimesGoing(times)); },
        [&desk, &race](const Copy& copy) {
            copy->putInPlace(race);
            showAgain(desk);
            desk.window.report(text::raceWasTaken);
        });
}

}

Command remoteMenu(Desk& desk)
{
    const std::shared_ptr<Remote> remote(new Remote{desk, common::linkedFolder(desk.trial.race(), linkFile), {}});
    const auto linked = [remote](const char* name, const platform::Text& caption, void (*work)(Remote&)) {
        return Command(name, caption, [remote, work] { work(*remote); }).when([remote] { return remote->isLinked(); });
    };
    return Command::menu("menuRemot", text::ordinadorRemot,
        {
            Command("Command15(2)", text::seleccioniAmbQuinaCursaVolConectarse, [remote] { openLink(remote); }),
            linked("Command36", text::synchroniseClock, sincronitzaRavod).shownWhen([&desk] {
                return !desk.trial.track();
            }),
            Command::separator(),
            linked("Command40(1)", text::importEntriesThere, importEntries),
            linked("Command40(0)", text::takeRaceThere, takeRace),
            Command::separator(),
            Command("Command33", text::enviarRebreDadesDelsPassosIntermitjos, [&desk] { openTimesExchange(desk); }),
        });
}

}
