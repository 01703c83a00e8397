#include "track/meeting/meeting.h"

#include "platform/failure.h"
#include "track/texts.h"

#include <algorithm>

namespace track {

Meeting::Meeting(std::shared_ptr<common::Race> race)
    : race_(std::move(race))
    , events_(racedata::TrackEvents::read(race_->folder()).proves)
{
    // They get their tables when the race's settings are stored.
    const auto hasTable = [this](const TrackEvent& event) { return race_->database().hasTable(event.clau); };
    if (std::ranges::none_of(events_, hasTable))
        throw platform::Failure(text::meetingHasNoEvents);
    provaActual_ = int(std::max<qsizetype>(0, keys().indexOf(race_->provaActual)));
}

QStringList Meeting::keys() const
{
    QStringList keys;
    for (const TrackEvent& each : events_)
        keys.append(each.clau);
    return keys;
}

bool Meeting::readAgain()
{
    std::vector<TrackEvent> now = racedata::TrackEvents::read(race_->folder()).proves;
    const auto inWork = std::ranges::find(now, event().clau, &TrackEvent::clau);
    if (now == events_ || inWork == now.end())
        return false;
    provaActual_ = int(inWork - now.begin());
    events_ = std::move(now);
    return true;
}

void Meeting::choose(int index)
{
    provaActual_ = index;
    race_->provaActual = event().clau;
}

void Meeting::rename(const QString& titol)
{
    if (titol == event().titol)
        return;
    racedata::renameEvent(race_->folder(), event().clau, titol);
    events_[size_t(provaActual_)].titol = titol;
}

}
