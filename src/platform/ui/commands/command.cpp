#include "platform/ui/commands/command.h"

#include <algorithm>

namespace platform {

namespace {

template <class Value>
Command with(Command command, Value Command::*member, Value value)
{
    command.*member = std::move(value);
    return command;
}

}

Command::Command(QString objectName, const QString& words, Work work)
    : name(std::move(objectName))
    , caption(words.trimmed())
    , run(std::move(work))
{
}

Command Command::menu(QString objectName, const QString& words, std::vector<Command> entries)
{
    Command menu(std::move(objectName), words);
    menu.isMenu = true;
    menu.entries = std::move(entries);
    return menu;
}

Command Command::when(Condition holds) const
{
    if (onWhen)
        holds = [before = onWhen, also = std::move(holds)] { return before() && also(); };
    return with(*this, &Command::onWhen, std::move(holds));
}

Command Command::shownWhen(Condition holds) const
{
    return with(*this, &Command::showsWhen, std::move(holds));
}

Command Command::ticked(Condition holds) const
{
    return with(*this, &Command::tickedWhen, std::move(holds));
}

Command Command::captioned(std::function<QString()> words) const
{
    return with(*this, &Command::captionNow, std::move(words));
}

Command Command::withTip(const QString& words) const
{
    return with(*this, &Command::tip, words.trimmed());
}

Command Command::withPicture(const QString& file) const
{
    return with(*this, &Command::picture, file);
}

Command Command::withShortcut(const QKeySequence& keys) const
{
    return with(*this, &Command::shortcut, keys);
}

bool Command::isOn() const
{
    if (!isShown() || (onWhen && !onWhen()))
        return false;
    return isMenu ? std::any_of(entries.begin(), entries.end(), std::mem_fn(&Command::isOn)) : bool(run);
}

QString indexed(const QString& name, int index)
{
    return index < 0 ? name : QString("%1(%2)").arg(name).arg(index);
}

}
