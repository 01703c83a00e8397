#include "timetrial/ui/start/start_times_command.h"

#include "common/stored_names.h"
#include "platform/files/paths.h"
#include "timetrial/start/given_starts.h"
#include "timetrial/start/start_times_file.h"
#include "timetrial/texts.h"

namespace timetrial {

using namespace std::chrono_literals;

namespace {

/// A property of the race, which outlives the window and knows nothing of such files. Whoever registers a late rider
/// comes back to it.
constexpr auto followedFile = "startTimesFile";
using Followed = std::shared_ptr<StartTimesFile>;

Followed followedIn(const common::Race& race)
{
    return race.property(followedFile).value<Followed>();
}

QStringList problemsOf(const StartTimesFile::Applied& applied)
{
    QStringList problems = {applied.remark};
    if (!applied.leftOut.isEmpty())
        problems.prepend(text::startTimesLeftOut.with(applied.leftOut.join(", ")));
    problems.removeAll(QString());
    return problems;
}

/// Whoever is typing keeps the focus.
void follow(Desk& desk, StartTimesFile& file)
{
    const auto applied = file.apply(desk.trial);
    if (!applied)
        return;
    if (applied->isOfAnotherRun) {
        desk.trial.race().setProperty(followedFile, {});
        return desk.window.say(text::startTimesOfAnotherRun.with(text::startTimesFromFile));
    }
    desk.display();
    const QStringList problems = problemsOf(*applied);
    if (problems.isEmpty())
        desk.window.report(text::startTimesTaken.with(applied->count));
    else
        desk.window.say(problems.join(u'\n'));
}

}

platform::Command startTimesCommand(Desk& desk)
{
    const auto isChosen = std::make_shared<bool>(false); // in this window
    const auto choose = [&desk, isChosen] {
        const QString lack = whatStartsLack(desk.trial);
        if (desk.trial.startList().empty() && !lack.isEmpty())
            return desk.window.say(lack);
        const auto path = platform::askForFile(&desk.window,
            {.text = text::startTimesQuestion,
                .folder = desk.trial.race().installation().folders().copies,
                .filter = "Text (*.txt)",
                .name = files::startTimes});
        if (!path)
            return;
        const auto chosen = std::make_shared<StartTimesFile>(*path, desk.trial);
        const auto applied = chosen->apply(desk.trial).value_or(StartTimesFile::Applied());
        desk.trial.race().setProperty(followedFile, QVariant::fromValue(chosen));
        noteFollowed(desk.trial, platform::nameOf(*path));
        desk.display();
        desk.window.report(text::startTimesFollowed.with(applied.count), problemsOf(applied));
        *isChosen = true;
    };
    desk.window.keepSaying([&desk] {
        const QString before = followedIn(desk.trial.race()) ? QString() : followedBefore(desk.trial);
        return before.isEmpty() ? QString() : text::startTimesNotFollowed.with(before, text::startTimesFromFile);
    });
    desk.window.every(100s, [&desk] {
        if (const Followed file = followedIn(desk.trial.race()))
            follow(desk, *file);
    });
    return platform::Command("Command47", text::startTimesFromFile, choose).when([&desk, isChosen] {
        const Followed file = followedIn(desk.trial.race());
        return !*isChosen || !file || !file->hasGivenStarts(desk.trial);
    });
}

}
