#include "timetrial/ui/start/start_times_command.h"

#include "common/stored_names.h"
#include "platform/files/paths.h"
#include "timetrial/start/given_starts.h"
#include "timetrial/start/start_times_file.h"
#include "timetrial/texts.h"

namespace timetrial {

using namespace std::chrono_literals;

namespace {

/// Whoever is typing keeps the focus.
void follow(Desk& desk, StartTimesFile& file)
{
    const auto applied = file.apply(desk.trial);
    if (!applied)
        return;
    desk.display();
    QStringList problems = {applied->remark};
    if (!applied->leftOut.isEmpty())
        problems.prepend(text::startTimesLeftOut.with(applied->leftOut.join(", ")));
    problems.removeAll(QString());
    if (problems.isEmpty())
        desk.window.report(text::startTimesTaken.with(applied->count));
    else
        desk.window.say(problems.join(u'\n'));
}

}

platform::Command startTimesCommand(Desk& desk)
{
    const auto file = std::make_shared<std::optional<StartTimesFile>>();
    const auto choose = [&desk, file] {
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
        StartTimesFile chosen(*path);
        follow(desk, chosen);
        if (!*file)
            desk.window.every(100s, [&desk, file] { follow(desk, **file); });
        *file = std::move(chosen);
    };
    return platform::Command("Command47", text::startTimesFromFile, choose).when([file] {
        return !*file || !(*file)->hasGivenStarts();
    });
}

}
