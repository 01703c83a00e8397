#include "sprints/sprint_entry.h"

#include "platform/text/numbers.h"
#include "racedata/entries/registration.h"
#include "sprints/texts.h"

namespace sprints {

SprintEntry::SprintEntry(PointsRace& race)
    : race_(race)
{
    show(1);
}

int SprintEntry::highestNumber() const
{
    const Sprints& sprints = race_.sprints();
    return std::max(1, std::min(sprints.esprintsEntrats + 1, sprints.numEsprints()));
}

bool SprintEntry::isLast(size_t place) const
{
    return place + 1 == bibs_.size() || place + 1 == race_.scoring().scale.points.size();
}

std::optional<size_t> SprintEntry::lastTyped() const
{
    const qsizetype count = bibs().size();
    return count == 0 ? std::nullopt : std::optional(size_t(count - 1));
}

Sprint SprintEntry::typed() const
{
    Sprint sprint{};
    std::ranges::transform(bibs_, sprint.begin(), [](const QString& bib) { return bib.toInt(); });
    return sprint;
}

QStringList SprintEntry::bibs() const
{
    QStringList bibs(bibs_.begin(), bibs_.end());
    while (!bibs.isEmpty() && bibs.last().isEmpty())
        bibs.removeLast();
    return bibs;
}

const std::optional<Sprint>& SprintEntry::stored() const
{
    static const std::optional<Sprint> none;
    const auto& sprints = race_.sprints().esprints;
    return number_ <= int(sprints.size()) ? sprints[size_t(number_ - 1)] : none;
}

bool SprintEntry::isTaken() const
{
    return isStored() && stored() != storedWhenShown_ && stored() != typed() && hasUnstoredBibs();
}

bool SprintEntry::isOver() const
{
    const Sprints& sprints = race_.sprints();
    return isStored() && !hasUnstoredBibs() && sprints.esprintsEntrats == sprints.numEsprints();
}

bool SprintEntry::isStoredByNext() const
{
    return !remark().place && !isOver() && !isTypingNext_ && !missed_;
}

/// Behind a bib too many the others were typed a place late. Those that have moved up into this sprint wait no longer,
/// nor does a single one that was typed again at once and then took the place of a refused one.
QStringList SprintEntry::bibsForNext() const
{
    const QStringList now = bibs();
    if (next_.size() == 1 && now.contains(next_.front()) && !bibsBeforeNext_.contains(next_.front()))
        return {};
    const qsizetype moved = bibsBeforeNext_.isEmpty() ? 0 : now.size() - 1 - now.lastIndexOf(bibsBeforeNext_.last());
    const bool haveMoved
        = moved > 0 && moved < now.size() && moved <= next_.size() && now.last(moved) == next_.first(moved);
    return haveMoved ? next_.mid(moved) : next_;
}

SprintEntry::Remark SprintEntry::remark() const
{
    const Sprint sprint = typed();
    std::optional<size_t> last; // of a bib that stands twice, the later one is the slip
    QStringList strangers, said;
    if (!notStored_.isEmpty())
        said.append(notStored_);
    if (isTaken()) {
        last = 0;
        said.append(text::sprintStoredElsewhere.with(number_, race_.sprints().texts()[number_ - 1].remove(u' ')));
    }
    if (missed_ && hasBibsForNext()) {
        last = missed_;
        said.append(text::placeWasEmpty.with(int(*missed_) + 1));
    }
    for (size_t place = 0; place < sprint.size(); ++place) {
        const bool isZero = sprint[place] == 0 && !bibs_[place].isEmpty();
        const QString fault = isZero ? text::notInPointsRace.with(0) : race_.faultOf(sprint, place);
        if (fault.isEmpty())
            continue;
        last = place;
        const bool isStranger = race_.rowOf(sprint[place]) < 0;
        isStranger ? strangers.append(QString::number(sprint[place])) : said.append(fault);
    }
    if (!strangers.isEmpty())
        said.prepend(text::notInPointsRace.with(strangers.join(", ")));
    said.removeDuplicates();

    if (const QStringList next = bibsForNext(); !next.isEmpty()) {
        const bool isWaiting = (!isStored() || isTaken()) && number_ < race_.sprints().numEsprints();
        said.append((isWaiting ? text::typedForNextSprint : text::typedForNoSprint).with(next.join(", ")));
    }
    return {said.join(u'\n'), last};
}

/// An Enter too many does no harm. But it may be the last one of a sprint in which a bib was left out.
SprintEntry::Remark SprintEntry::enter(size_t place)
{
    if (missed_ == place && hasBibsForNext()) {
        missed_.reset(); // he has looked at it
    } else if (bibs_[place].isEmpty() && typed() != Sprint{}) {
        missed_ = place;
        if (!remark().place)
            return {text::placeIsEmpty.with(int(place) + 1), place};
    }
    return remark();
}

void SprintEntry::typeForNext(const QString& figures)
{
    if (next_.isEmpty())
        bibsBeforeNext_ = bibs();
    if (!std::exchange(isTypingNext_, true))
        next_.append(QString());
    next_.last() += figures;
}

bool SprintEntry::endBibForNext()
{
    return std::exchange(isTypingNext_, false) && isStored() && !hasUnstoredBibs();
}

void SprintEntry::show(int number, QStringList waiting)
{
    number_ = std::min(number, highestNumber());
    storedWhenShown_ = stored();
    std::ranges::transform(race_.proposed(number_), shown_.begin(), platform::numberOrNothing);
    bibs_ = shown_;
    missed_.reset();
    isTypingNext_ = false;
    notStored_.clear();

    for (size_t place = 0; !isStored() && !waiting.isEmpty(); ++place) {
        bibs_[place] = waiting.takeFirst().left(racedata::longestBib);
        if (isLast(place))
            break;
    }
    next_ = std::move(waiting);
    bibsBeforeNext_ = bibs();
}

void SprintEntry::leaveFor(int number)
{
    const QStringList bibs = isTaken() ? this->bibs() + bibsForNext() : QStringList();
    show(bibs.isEmpty() ? number : highestNumber(), bibs);
}

bool SprintEntry::follow(bool hasOpened)
{
    const bool isGone = number_ > highestNumber();
    const bool isOutdated = stored() != storedWhenShown_ && !hasUnstoredBibs();
    if (!hasOpened && !isGone && !isOutdated)
        return false;
    show(storedWhenShown_ ? number_ : highestNumber(), isStored() ? bibsForNext() : QStringList());
    return true;
}

QStringList SprintEntry::store()
{
    const int number = number_; // the windows look at the race again while it is stored
    const QStringList next = bibsForNext();
    const QStringList replaced = race_.storeSprint(number, typed());
    show(number + 1, next);
    return replaced;
}

}
