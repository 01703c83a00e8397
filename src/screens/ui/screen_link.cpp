#include "screens/ui/screen_link.h"

#include "common/race/race_folder.h"
#include "platform/failure.h"
#include "platform/texts.h"
#include "platform/ui/windows/placement.h"
#include "screens/texts.h"
#include "screens/ui/display/open_display_screen.h"

#include <QTimer>

namespace screens {

namespace {

/// The database that stays as it was is that of the screens. The officials would think of the race's, and enter the
/// finish again.
QString withoutDoubtAboutRace(const QString& failure)
{
    return QString(failure).remove(u' ' + text::databaseStays);
}

}

ScreenLink::ScreenLink(platform::Window& window, std::function<HandOff()> handOff)
    : window_(window)
    , keys_(window)
    , handOff_(std::move(handOff))
{
    platform::on(
        &feed_, &Feed::written, &window, [this](Extent extent, const QString& failure, const QStringList& remarks) {
            written(extent, failure, remarks);
        });
}

ScreenLink::~ScreenLink()
{
    feed_.disconnect();
    feed_.finish();
}

std::optional<ScreenLink::Where> ScreenLink::askWhere()
{
    using enum platform::Answer;
    const platform::Answer answer = keys_.ask({.text = text::activarPantalla,
        .answers = {first, second, cancel},
        .preset = first,
        .captions = {text::pantallaActual, text::pantallaRemota}});
    if (answer == cancel)
        return {};
    return answer == first ? Where::here : Where::elsewhere;
}

ScreenLink::Where ScreenLink::askWhetherHere()
{
    using enum platform::Answer;
    const platform::Answer answer = keys_.ask({.text = text::volsActivarLaPantallaAquestOrdinador,
        .title = text::activarTraspasDeDades,
        .answers = {ok, cancel}});
    return answer == ok ? Where::here : Where::elsewhere;
}

void ScreenLink::open(Where where, const QString& event)
{
    const HandOff race = handOff_();
    installation_ = race.installation;
    feed_.send(race, Extent::opening);
    isOpen_ = isAutomatic_ = true;
    opensHere_ = where == Where::here;
    event_ = event;
}

void ScreenLink::goOnIfShown(common::Race& race)
{
    race_ = &race;
    try {
        const auto shown = common::recordIn(race.installation().folders().transferencia);
        isOpen_ = isAutomatic_ = shown && shown->camiCursa == race.folder();
    } catch (const platform::Failure&) {
        // The race goes on without them.
    }
    if (isOpen_ && race.isShownHere)
        platform::whenInFront(window_, [this] { platform::guarded(&window_, [this] { open(Where::here); }); });
}

void ScreenLink::noteScreen(bool isHere)
{
    if (race_)
        race_->isShownHere = isHere;
}

void ScreenLink::close()
{
    isOpen_ = opensHere_ = false;
    if (!screen_)
        return;
    screen_->disconnect(this);
    screen_->close();
}

bool ScreenLink::bringToFront()
{
    if (!screen_ || !screen_->isVisible())
        return false;
    screen_->bringToFront();
    return true;
}

void ScreenLink::goOnTo(const QString& event)
{
    if (!isOpen_ || event == std::exchange(event_, event))
        return;
    nameShownEvent(event);
    update();
}

void ScreenLink::update()
{
    feed_.send(handOff_());
}

void ScreenLink::resultEntered()
{
    if (isAutomatic_)
        QTimer::singleShot(0, this, [this] { platform::guarded(&window_, [this] { update(); }); });
}

void ScreenLink::written(Extent extent, const QString& failure, const QStringList& remarks)
{
    const bool isAskedFor = !isAutomatic_ || extent == Extent::opening;
    const bool isSaidAlready = isAutomatic_ && failure == std::exchange(lastFailure_, failure);
    if (!failure.isEmpty()) {
        isOpen_ &= extent != Extent::opening;
        if (!isSaidAlready)
            window_.say(text::transferFailed.with(withoutDoubtAboutRace(failure)));
    } else if (isAskedFor && !remarks.isEmpty()) {
        window_.say(remarks.join(u' '));
    } else if (isAskedFor && !window_.complains()) {
        window_.report(text::resultsTransferred);
    }
    if (failure.isEmpty() && extent == Extent::opening && std::exchange(opensHere_, false)) {
        screen_ = openDisplayScreen(*installation_, &window_, event_, isPublished_);
        noteScreen(true);
        connect(screen_, &QObject::destroyed, this, [this] {
            screen_.clear();
            noteScreen(false);
            if (closed_)
                closed_();
        });
    }
    window_.commands().refresh();
}

}
