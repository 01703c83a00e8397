#include "track/ui/results/hand_over.h"

#include "racedata/track/round_files.h"
#include "sprints/texts.h"
#include "sprints/ui/form_sprints.h"
#include "timetrial/ui/form_ravod.h"
#include "tools/texts.h"
#include "track/texts.h"
#include "track/ui/results/result_dialogs.h"
#include "track/ui/tournament/form_velocidad.h"

namespace track {

using platform::Command;
using platform::Window;

std::vector<Command> HandOver::commands()
{
    using enum Discipline::Name;
    const struct {
        const char* name;
        platform::Text caption;
        std::vector<Discipline::Name> serves;
        void (HandOver::*open)();
    } ways[] = {
        {"Command3", text::qualifyingTimes, {sprint}, &HandOver::qualify},
        {"Command9", text::timeTheEvent, {timed}, &HandOver::openTimeTrial},
        {"Command10", text::ordreDeSortida, {keirin, pursuit}, &HandOver::openTimeTrial},
        {"Command7", text::rideTheRounds, {sprint}, &HandOver::openTournament},
        {"Command11", text::rideTheRounds, {keirin}, &HandOver::openTournament},
        {"Command13", text::rideTheRounds, {pursuit}, &HandOver::openTournament},
        {"Command8", text::sprints, {points, madison}, &HandOver::openPointsRace},
    };
    std::vector<Command> all;
    for (const auto& way : ways)
        all.push_back(Command(way.name, way.caption, [this, open = way.open] {
            (this->*open)();
        }).shownWhen([this, kinds = way.serves] {
            return std::find(kinds.begin(), kinds.end(), meeting().discipline().name) != kinds.end();
        }));
    return all;
}

void HandOver::qualify()
{
    askForQualifying(&window_, meeting(),
        {&window_, [this](const QString& flyingEvent) {
             window_.attempt([&] { flyingEvent.isEmpty() ? openTimeTrial() : takeOver(flyingEvent); });
         }});
}

void HandOver::takeOver(const QString& flyingEvent)
{
    const QString question = text::replaceSprintField.with(meeting().event().clau, flyingEvent);
    if (book_.losesField(flyingEvent) && !platform::confirmsLoss(&window_, text::replaceSprintField, {}, question))
        return;
    book_.copiaResultats(flyingEvent);
    openTimeTrial();
}

void HandOver::openTimeTrial()
{
    const timetrial::TimedEvent event{meeting().event().clau, meeting().event().titol};
    const auto closed = [this, leadsToRounds = event.hasOnlyStartOrder()](const common::NextJob&) {
        // The rounds are not opened from within the destructor of the window before them.
        QMetaObject::invokeMethod(
            &window_,
            [this, leadsToRounds] {
                back_(Back::toClassification);
                if (leadsToRounds)
                    window_.attempt([this] { openTournament(); });
                else if (meeting().discipline() == Discipline::Name::sprint && !window_.complains())
                    window_.report(text::roundsAreRiddenFromEntry.with(text::entryOfResults, text::rideTheRounds));
            },
            Qt::QueuedConnection);
    };
    Window::open(new timetrial::FormRavod(meeting().sharedRace(), {&window_, closed}, &window_, event));
}

void HandOver::openTournament()
{
    const TrackEvent& event = meeting().event();
    const auto where = [folder = meeting().race().folder(), key = event.clau] {
        return racedata::bibsInRiddenRounds(folder, key).empty() ? Back::toEntry : Back::toClassification;
    };
    Window::open(new FormVelocidad(meeting().sharedRace(), event.clau, event.titol, thenBack(where), &window_));
}

void HandOver::openPointsRace()
{
    const sprints::TrackRace event{meeting().event().clau, meeting().event().titol, book_.rules().points};
    Window::open(
        new sprints::FormSprints(meeting().sharedRace(), event, thenBack([] { return Back::toEntry; }), &window_));
}

platform::Reply<> HandOver::thenBack(const std::function<Back()>& where)
{
    return {&window_, [this, where] {
                QMetaObject::invokeMethod(
                    &window_, [this, where] { back_(where()); }, Qt::QueuedConnection);
            }};
}

}
