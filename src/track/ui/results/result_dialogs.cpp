#include "track/ui/results/result_dialogs.h"

#include "common/texts.h"
#include "platform/texts.h"
#include "platform/ui/boxes/choice_box.h"
#include "racedata/track/points_rules.h"
#include "track/texts.h"

#include <QButtonGroup>
#include <QGridLayout>

namespace track {

using platform::Command;
using platform::named;
using platform::Window;
using racedata::PointsRules;

namespace {

Window* dialog(const QString& name, const QString& title, const QString& detail, QWidget* opener)
{
    auto* window = new Window(name, opener);
    window->setTitle(title, detail);
    return window;
}

void addCancel(Window* window)
{
    window->addButton(Command("cancel", text::cancel, [window] { window->close(); }));
}

/// Below what the sheet holds already.
template <class Control>
Control* added(QGridLayout* sheet, Control* control)
{
    sheet->addWidget(control, sheet->rowCount(), 0);
    return control;
}

/// A dialog's answer may open another window, so it is given when the dialog has gone.
template <class Work>
void closeAndThen(Window* window, Work work)
{
    QObject::connect(window, &QObject::destroyed, window->parentWidget(), work, Qt::QueuedConnection);
    window->close();
}

}

void askForPointsRules(QWidget* opener, const EventRules& proposed, platform::Reply<PointsRules> chosen)
{
    const PointsRules& rules = proposed.points;
    Window* window = dialog("Frame2", text::pointsTieBreaks, racedata::kindOfEvent(proposed.event.clau).nom, opener);

    QGridLayout* laps = Window::sheet(window->body(), text::decidedByPoints);
    auto* lapsFirst = added(laps, named(new platform::RadioButton(text::lapsComeFirst), "Option2", 0));
    auto* lapPoints = added(laps, named(new platform::RadioButton(text::lapsAreWorthPoints), "Option2", 1));
    (rules.codiVoltes == PointsRules::Laps::areWorthPoints ? lapPoints : lapsFirst)->setChecked(true);

    QGridLayout* ties = Window::sheet(window->body(), text::pointsTieBreaks);
    auto* firsts = added(ties, named(new platform::CheckBox(text::byFirstPlaces), "Check2", 0));
    auto* seconds = added(ties, named(new platform::CheckBox(text::byFirstAndSecondPlaces), "Check2", 1));
    added(ties, new platform::Label(text::byLastSprint));
    firsts->setChecked(rules.codiDesempat == PointsRules::TieBreak::firstPlaces);
    seconds->setChecked(rules.codiDesempat == PointsRules::TieBreak::firstAndSecondPlaces);

    const auto goOn = [=] {
        using enum PointsRules::TieBreak;
        const PointsRules ticked{
            lapsFirst->isChecked() ? PointsRules::Laps::comeFirst : PointsRules::Laps::areWorthPoints,
            seconds->isChecked()      ? firstAndSecondPlaces
                : firsts->isChecked() ? firstPlaces
                                      : lastSprint};
        closeAndThen(window, [=] { chosen(ticked); });
    };
    addCancel(window);
    window->addButton(Command("Command12", text::sortida.caption(), goOn), Window::Role::main);
    Window::open(window);
}

void askForGroup(QWidget* opener, const Group& proposed, platform::Reply<const Group*> chosen)
{
    Window* window = dialog("Frame6", text::clasificacioGeneralDeLaReunio, {}, opener);
    auto* options = new QButtonGroup(window);
    const auto offer = [&](QGridLayout* sheet, const Tally& tally, int index) {
        auto* option = added(sheet, named(new platform::RadioButton(tally.option), "Option3", index));
        options->addButton(platform::withTip(tally.tip, option), index);
    };
    QGridLayout* single = Window::sheet(window->body(), text::byGroups);
    for (const Group& group : groups())
        offer(single, group, int(group.index) + 1);
    offer(Window::sheet(window->body(), text::sumOfGroups), generalTotal(), 0);
    options->button(int(proposed.index) + 1)->setChecked(true);

    addCancel(window);
    const auto goOn = [=] {
        const Group* group = options->checkedId() == 0 ? nullptr : &groups()[size_t(options->checkedId() - 1)];
        closeAndThen(window, [=] { chosen(group); });
    };
    window->addButton(Command("Command16", text::continuar, goOn), Window::Role::main);
    Window::open(window);
}

void askForQualifying(QWidget* opener, const Meeting& meeting, platform::Reply<QString> chosen)
{
    QStringList flying = meeting.keys();
    flying.removeIf([](const QString& key) { return !racedata::seedsSprints(key); });
    Window* window
        = dialog("Frame9", meeting.event().titol, racedata::kindOfEvent(meeting.event().clau).distance, opener);

    QGridLayout* sheet = Window::sheet(window->body(), text::qualifyingTimes);
    added(sheet, named(new platform::RadioButton(text::newFlyingSeries), "Option4", 0))->setChecked(true);
    auto* takesOver = added(sheet, named(new platform::RadioButton(text::takeOverFlyingSeries), "Option4", 1));
    added(sheet, new platform::Label(flying.isEmpty() ? text::noFlyingEvent : text::chooseFlyingSeries));
    auto* series = added(sheet, new platform::ChoiceBox("Combo3", flying));
    series->setCurrentIndex(0);
    takesOver->setEnabled(!flying.isEmpty());
    series->setEnabled(!flying.isEmpty());

    addCancel(window);
    const auto goOn = [=] {
        closeAndThen(window, [chosen, event = takesOver->isChecked() ? series->text() : QString()] { chosen(event); });
    };
    window->addButton(Command("Command19", text::continuar, goOn), Window::Role::main);
    Window::open(window);
}

void showScoringEvents(QWidget* opener, const Meeting& meeting, const Group& group)
{
    constexpr int rowsOfColumn = 17;
    Window* window = dialog("Frame10", text::scoringEvents, group.word(), opener);
    QGridLayout* sheet = Window::sheet(window->body(), group.option);
    sheet->setVerticalSpacing(4);
    for (int index = 0; const TrackEvent& event : meeting.events()) {
        auto* tick = named(new platform::CheckBox(event.titol), "Check44", index);
        tick->setChecked(group.scoresIn(event));
        // To be looked at.
        tick->setAttribute(Qt::WA_TransparentForMouseEvents);
        tick->setFocusPolicy(Qt::NoFocus);
        sheet->addWidget(tick, index % rowsOfColumn, index / rowsOfColumn);
        ++index;
    }
    window->body()->addWidget(platform::as("caption", new platform::Label(text::scoringEventsAreSet)));
    window->addButton(Command("leave", text::sortida.caption(), [window] { window->close(); }), Window::Role::main);
    Window::open(window);
}

}
