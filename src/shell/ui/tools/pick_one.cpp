#include "shell/ui/tools/pick_one.h"

#include "platform/failure.h"
#include "platform/ui/windows/tick_window.h"
#include "shell/texts.h"

namespace shell {

void pickOne(QWidget* opener, const QString& title, const QString& question, const QStringList& names,
    const platform::Reply<QString>& picked, const QString& current)
{
    std::vector<platform::TickGrid::Line> lines;
    for (const QString& name : names)
        lines.push_back({{name}, name == current});
    auto* grid = new platform::TickGrid("Dir2", platform::TickGrid::Ticks::one, {{title, 0, Qt::AlignLeft}});
    auto* window = new platform::TickWindow("Frame6", opener, grid);
    window->setTitle(title);
    window->ask(question);
    grid->show(std::move(lines));
    window->accepted = [=] { picked(names[grid->ticked().front()]); };
    platform::Window::open(window);
}

QStringList seriesIn(const Place& list)
{
    QStringList names;
    for (const Entry& entry : entriesOf(list))
        names.append(entry.name);
    if (names.isEmpty())
        throw platform::Failure(text::noSeriesYet.with(list.folder));
    return names;
}

}
