#include "mtb/ui/capture/capture_menu.h"

#include "capture/texts.h"
#include "mtb/texts.h"
#include "mtb/ui/capture/chip_capture.h"
#include "platform/ui/windows/window.h"
#include "screens/texts.h"

#include <QBoxLayout>
#include <QGroupBox>
#include <QPushButton>

namespace mtb {

using capture::CourseLine;
using capture::System;
using platform::as;
using platform::Command;
using platform::indexed;
using platform::Label;
using platform::named;
using State = ChipCapture::State;

namespace {

QString wordsFor(State state)
{
    switch (state) {
    case State::manual:
        return text::manualCapture;
    case State::notConnected:
        return text::captureNotConnected;
    case State::finish:
        return text::capturaArribades;
    case State::start:
        return text::capturaSortides;
    case State::paused:
        return text::capturePaused;
    }
    return {};
}

/// The one button leads from each state to the next.
QString nextStep(State state)
{
    const bool isTaking = state == State::finish || state == State::start;
    return (isTaking ? text::pausa : state == State::paused ? text::resumeCapture : text::conectar).trimmed();
}

}

Command captureMenu(ChipCapture& capture)
{
    const auto source = [&capture](System system, const platform::Text& caption) {
        return Command(indexed("opp0", int(system)), caption, [&capture, system] {
            capture.chooseSystem(system);
        }).ticked([&capture, system] {
              return capture.system() == system;
          }).when([&capture] { return !capture.isConnected(); });
    };
    std::vector<Command> entries = {source(System::keyboard, text::captureDorsalsManualment)};
    for (const capture::TimingSystem& system : capture::timingSystems())
        entries.push_back(source(system.system, system.caption));

    const auto hasSystem = [&capture] { return capture.system() != System::keyboard; };
    const auto isConnected = [&capture] { return capture.isConnected(); };
    const auto check = [&](int index, const platform::Text& caption, CourseLine line) {
        return Command(indexed("Command38", index), caption, [&capture, line] {
            capture.openCheck(line);
        }).when(hasSystem);
    };
    entries.insert(entries.end(),
        {
            Command::separator(),
            Command("Command32(0)", text::connectCapture, [&capture] { capture.openPanel(); })
                .when(hasSystem)
                .when(std::not_fn(isConnected)),
            Command("Command32(1)", text::desconectarAdquisicioDeDades, [&capture] { capture.stop(); })
                .when(isConnected),
            Command::separator(),
            check(0, text::llistatsCursa, CourseLine::finish),
            check(1, text::llistatsSortida, CourseLine::start),
        });
    return Command::menu("captura", text::captura, entries);
}

QGroupBox* captureSheet(platform::Window& console, ChipCapture& capture)
{
    auto* sheet = new QGroupBox(text::captura);
    auto* lamp = as("lamp", named(new Label, "Shape1"));
    auto* words = named(new Label, "Label62");
    const auto goOn = [&capture] {
        if (!capture.isConnected())
            return capture.openPanel();
        capture.setPaused(capture.state() != State::paused);
    };
    auto* button = console.commands().button(Command("Command45", text::conectar, goOn)
                                                 .captioned([&capture] { return nextStep(capture.state()); })
                                                 .shownWhen([&capture] { return capture.state() != State::manual; }));
    auto* row = new QHBoxLayout(sheet);
    row->setContentsMargins(8, 4, 8, 4);
    row->addWidget(lamp);
    row->addWidget(words);
    row->addWidget(button);
    words->setWordWrap(true);
    // The sheets beside it stay where they are when a capture begins.
    for (const State state : {State::notConnected, State::finish, State::start, State::paused}) {
        for (const QString& word : wordsFor(state).split(u' '))
            words->setMinimumWidth(std::max(words->minimumWidth(), words->fontMetrics().horizontalAdvance(word)));
        button->setText(nextStep(state));
        button->setMinimumWidth(std::max(button->minimumWidth(), button->sizeHint().width()));
    }

    const auto display = [=, &capture, &console] {
        const State state = capture.state();
        const bool isTaking = state == State::finish || state == State::start;
        words->setText(wordsFor(state));
        platform::setState(lamp, "wrong", capture.hasProblem());
        platform::setState(lamp, "waiting", !capture.hasProblem() && (state == State::paused || capture.isSettling()));
        platform::setState(lamp, "on", !capture.hasProblem() && isTaking && !capture.isSettling());
        console.commands().refresh();
    };
    platform::on(&capture, &ChipCapture::changed, sheet, display);
    display();
    return sheet;
}

}
