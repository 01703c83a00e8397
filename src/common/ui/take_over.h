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
/// After the yes all is read again, as both computers have gone on meanwhile. `fetch(read, use)` reads beside the
/// window; `agreed` is empty at first.
template <class Fetch, class Read, class OnlyHere, class MayGo, class Take, class Names>
void takeOver(QObject& window, Fetch fetch, Read read, OnlyHere onlyHere, MayGo mayGo, Take take, Names agreed)
{
    const auto readAgain
        = [=, &window](const Names& going) { takeOver(window, fetch, read, onlyHere, mayGo, take, going); };
    fetch(read, [=, &window](const auto& there) {
        if (QApplication::activeModalWidget())
            return afterDialogs(window, [=] { readAgain(agreed); });
        const Names going = onlyHere(there);
        const auto isAgreed = [&](const auto& name) { return std::ranges::count(agreed, name) > 0; };
        if (std::ranges::all_of(going, isAgreed))
            take(there);
        else if (mayGo(going))
            readAgain(going);
    });
}

}
