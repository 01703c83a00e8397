#pragma once
#include <QApplication>
#include <QTimer>

#include <algorithm>
#include <chrono>

namespace common {

/// An open dialog would lose its keys to a question, and what it is about.
template <class Work>
void afterDialogs(QObject& window, Work work)
{
    if (!QApplication::activeModalWidget())
        return work();
    QTimer::singleShot(std::chrono::milliseconds(200), &window, [&window, work] { afterDialogs(window, work); });
}

/// What another computer has takes the place of what is here. `mayGo` asks before anything goes that is `onlyHere`.
/// After the yes all is read again, as both computers have gone on meanwhile; what was `agreed` then is asked no more.
/// `link.fetch(read, use)` reads beside its window.
template <class Link, class Read, class OnlyHere, class MayGo, class Take>
void takeOver(
    Link& link, Read read, OnlyHere onlyHere, MayGo mayGo, Take take, const decltype(onlyHere(read()))& agreed = {})
{
    link.fetch(read, [=, &link](const auto& there) {
        const auto readAgain = [=, &link](const auto& going) { takeOver(link, read, onlyHere, mayGo, take, going); };
        if (QApplication::activeModalWidget())
            return afterDialogs(link.desk.window, [=] { readAgain(agreed); });
        const auto going = onlyHere(there);
        const auto isAgreed = [&](const auto& name) { return std::ranges::count(agreed, name) > 0; };
        if (std::ranges::all_of(going, isAgreed))
            take(there);
        else if (mayGo(going))
            readAgain(going);
    });
}

}
