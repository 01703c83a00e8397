#include "sprints/sprint_entry.h"

#include "platform/text/numbers.h"
#include "racedata/rider.h"
#include "sprints/texts.h"

namespace sprints {

namespace {

/// Two officials type a sprint one soon after the other. The next one is minutes away.
constexpr std::chrono::seconds longestBehind(90);

/// Typed by two officials, of whom one may have misread a bib or taken two in the wrong order. A single one of several
/// places tells nothing: the same rider often wins twice.
bool areOneSprint(const Sprint& one, const Sprint& other)
{
    if (one == other)
        return true;
    int same = 0;
    for (size_t place = 0; place < one.size(); ++place)
        same += one[place] != 0 && one[place] == other[place];
    return same >= 3 || (same == 2 && std::ranges::is_permutation(one, other));
}

/// A slip that is put right, or bibs that had been left out.
bool isCorrection(const Sprint& before, const Sprint& after)
{
    auto inOrder = after.begin();
    for (const int dorsal : before)
        if (dorsal != 0)
            inOrder = std::find(inOrder, after.end(), dorsal);
    return inOrder != after.end() || areOneSprint(before, after);
}

/// "1º 5, 2º 6, 4º 8"
QString placesOf(const Sprint& sprint)
{
    QStringList places;
    for (int place = 1; const int dorsal : sprint) {
        if (dorsal != 0)
            places.append(QString("%1º %2").arg(place).arg(dorsal));
        ++place;
    }
    return places.isEmpty() ? QStringLiteral("—") : places.join(", ");
}

}

SprintEntry::SprintEntry(PointsRace& race, const platform::Clock& clock)
    : race_(race)
    , clock_(clock)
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

QStringList SprintEntry::bibsOfNoSprint() const
{
    return (storedWhenShown_ ? QStringList() : bibs()) + waiting();
}

QStringList SprintEntry::bibsForNext() const
{
    QStringList bibs = waiting();
    bibs.removeAll(BibsBehind::storingEnter);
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

bool SprintEntry::nextFigureStoresIt() const
{
    return !remark().place && !isOver() && !behind_.isBegun() && !emptyAtEnter_;
}

bool SprintEntry::hasNext() const
{
    return std::max(number_, race_.sprints().esprintsEntrats) < race_.sprints().numEsprints();
}

QString SprintEntry::takenElsewhere() const
{
    const platform::Text& what = storedWhenShown_ ? text::sprintCorrectedElsewhere : text::sprintStoredElsewhere;
    return what.with(number_, placesOf(*stored()));
}

bool SprintEntry::replacesStored() const
{
    const Sprint before = stored().value_or(Sprint{});
    return before != Sprint{} && typed() != Sprint{} && !isCorrection(before, typed());
}

QString SprintEntry::questionToReplace() const
{
    return text::replaceSprint.with(number_, placesOf(*stored()), placesOf(typed()));
}

std::vector<int> SprintEntry::lostWith(int count) const
{
    const auto& sprints = race_.sprints().esprints;
    const bool isBegun = hasUnstoredBibs() || hasBibsForNext();
    const auto isEntered = [](const std::optional<Sprint>& sprint) { return sprint && *sprint != Sprint{}; };
    std::vector<int> lost;
    for (int number = count + 1; number <= int(sprints.size()); ++number)
        if (isEntered(sprints[size_t(number - 1)]) || (isBegun && number == number_))
            lost.push_back(number);
    return lost;
}

QStringList SprintEntry::repeated() const
{
    return hasNext() ? behind_.repeated(bibs()) : QStringList();
}

SprintEntry::Remark SprintEntry::remark() const
{
    std::optional<size_t> last;
    QStringList said;
    if (isTaken()) {
        last = 0;
        said.append(takenElsewhere());
        if (!storedWhenShown_)
            said.append(text::arrowsTakeBibsOn);
    } else if (!toRead_.isEmpty()) {
        said.append(toRead_);
    }
    if (emptyAtEnter_ && hasBibsForNext()) {
        last = emptyAtEnter_;
        said.append(text::placeWasEmpty.with(int(*emptyAtEnter_) + 1));
    }
    addFaults(said, last);
    said.removeDuplicates();
    said += remarksOnOtherSprints();
    if (const QStringList here = repeated(); !last && !here.isEmpty())
        said.append(text::countedOnce.with(number_, here.join(", ")));
    return {said.join(u'\n'), last};
}

/// Those who are not in the race come first, in one line. Of a bib that stands twice, the later one is the slip.
void SprintEntry::addFaults(QStringList& said, std::optional<size_t>& last) const
{
    const Sprint sprint = typed();
    QStringList strangers;
    for (size_t place = 0; place < sprint.size(); ++place) {
        const bool isZero = sprint[place] == 0 && !bibs_[place].isEmpty();
        const platform::Text* fault = isZero ? &text::notInPointsRace : race_.faultOf(number_, sprint, place);
        if (!fault)
            continue;
        last = place;
        fault == &text::notInPointsRace ? strangers.append(QString::number(sprint[place]))
                                        : said.append(fault->with(sprint[place]));
    }
    if (!strangers.isEmpty())
        said.prepend(text::notInPointsRace.with(strangers.join(", ")));
}

/// Who waits for the next one, and who was counted only in the one before.
QStringList SprintEntry::remarksOnOtherSprints() const
{
    QStringList said;
    if (const QStringList next = bibsForNext(); !next.isEmpty())
        said.append((hasNext() ? text::typedForNextSprint : text::typedForNoSprint).with(next.join(", ")));
    QStringList before = repeatedBefore_.bibs;
    before.removeIf([bibs = bibs()](const QString& bib) { return bibs.contains(bib); });
    if (!before.isEmpty())
        said.append(text::countedOnce.with(repeatedBefore_.number, before.join(", ")));
    return said;
}

void SprintEntry::type(size_t place, const QString& bib)
{
    behind_.dropBegun();
    bibs_[place] = bib;
    lookAt(place);
}

void SprintEntry::lookAt(size_t place)
{
    if (hasBibsForNext() && emptyAtEnter_ == place)
        emptyAtEnter_.reset();
}

/// An Enter too many does no harm. But it may be the last one of a sprint in which a bib was left out.
SprintEntry::Remark SprintEntry::enter(size_t place)
{
    behind_.dropBegun();
    const bool isLeftEmpty = bibs_[place].isEmpty() && typed() != Sprint{};
    if (!hasBibsForNext() && isLeftEmpty)
        emptyAtEnter_ = place;
    else
        lookAt(place);
    const Remark remark = this->remark();
    return isLeftEmpty && !remark.place ? Remark{text::placeIsEmpty.with(int(place) + 1), place} : remark;
}

void SprintEntry::typeForNext(const QString& figures)
{
    behind_.type(figures, bibs(), emptyAtEnter_);
}

bool SprintEntry::endBibForNext()
{
    if (behind_.end())
        return isStored() && !hasUnstoredBibs();
    if (remark().place) // then this one is not stored, and it was the Enter of the next
        behind_.endSprint();
    return false;
}

void SprintEntry::show(int number, QStringList waiting)
{
    number_ = std::min(number, highestNumber());
    storedWhenShown_ = stored();
    firstToType_ = highestNumber();
    std::ranges::transform(race_.proposed(number_), shown_.begin(), platform::numberOrNothing);
    bibs_ = shown_;
    emptyAtEnter_.reset();
    hasAskedForBibs_ = false;
    toRead_.clear();
    repeatedBefore_ = {};

    if (!isStored())
        typeWaiting(waiting);
    behind_ = BibsBehind(std::move(waiting), bibs(), emptyAtEnter_);
}

void SprintEntry::typeWaiting(QStringList& waiting)
{
    for (size_t place = 0; !waiting.isEmpty();) {
        const QString typed = waiting.takeFirst();
        if (typed == BibsBehind::storingEnter) {
            emptyAtEnter_ = place;
            continue;
        }
        bibs_[place] = typed.left(racedata::longestBib);
        if (isLast(place++))
            break;
    }
    if (!waiting.isEmpty() && waiting.front() == BibsBehind::storingEnter) {
        waiting.removeFirst();
        emptyAtEnter_.reset();
    }
}

void SprintEntry::leaveFor(int number)
{
    if (!isTaken())
        return show(number);
    const QString lost = storedWhenShown_ ? takenElsewhere() : QString();
    const QStringList bibs = bibsOfNoSprint();
    show(bibs.isEmpty() ? number : highestNumber(), bibs);
    toRead_ = lost;
}

void SprintEntry::keepStored()
{
    const int kept = number_;
    show(highestNumber(), bibs() + QStringList(BibsBehind::storingEnter) + waiting());
    if (!isStored())
        toRead_ = text::sprintIsKept.with(kept, number_);
}

bool SprintEntry::goToStored()
{
    if (clock_.steady() - lastStoredElsewhere_ > longestBehind)
        return false;
    for (int number = firstToType_; number < number_; ++number) {
        const std::optional<Sprint>& stored = race_.sprints().esprints[size_t(number - 1)];
        if (!stored || !areOneSprint(*stored, typed()))
            continue;
        number_ = number;
        storedWhenShown_.reset();
        return true;
    }
    return false;
}

bool SprintEntry::goToFree()
{
    const Sprints& sprints = race_.sprints();
    if (!isStored() || hasUnstoredBibs() || hasBibsForNext() || sprints.esprintsEntrats == sprints.numEsprints())
        return false;
    show(highestNumber());
    return true;
}

bool SprintEntry::follow(bool hasOpened)
{
    const bool isGone = number_ > highestNumber() || (storedWhenShown_ && !isStored());
    const bool isOutdated = stored() != storedWhenShown_ && (!hasUnstoredBibs() || stored() == typed());
    if (!hasOpened && !isGone && !isOutdated)
        return false;
    if (isGone) { // another computer has set the number of sprints anew
        show(highestNumber(), bibsOfNoSprint());
        toRead_ = text::sprintsChangedElsewhere;
        return true;
    }
    const bool isStoredElsewhere = isOutdated && isStored() && !storedWhenShown_;
    const QString toRead = isStoredElsewhere ? takenElsewhere() : QString();
    // Whoever takes over later types new sprints, even if the same riders win them again.
    const bool isFirst = clock_.steady() - lastStoredElsewhere_ > longestBehind;
    const int firstToType = hasUnstoredBibs() ? number_ + 1 : isFirst ? number_ : firstToType_;
    show(storedWhenShown_ ? number_ : highestNumber(), isStored() ? waiting() : QStringList());
    toRead_ = toRead;
    if (isStoredElsewhere) {
        firstToType_ = firstToType;
        lastStoredElsewhere_ = clock_.steady();
    }
    return true;
}

void SprintEntry::forgetWhatWasToRead()
{
    toRead_.clear();
    repeatedBefore_ = {};
}

QStringList SprintEntry::setCount(int count)
{
    const bool isLost = number_ > count;
    const QStringList replaced = race_.setNumEsprints(count);
    if (isLost)
        show(highestNumber());
    return replaced;
}

std::optional<size_t> SprintEntry::placeToAskFor()
{
    const QStringList bibs = this->bibs();
    const qsizetype empty = bibs.isEmpty() ? 0 : bibs.indexOf(QString());
    if (empty < 0 || stored() == typed() || std::exchange(hasAskedForBibs_, true))
        return {};
    if (!bibs.isEmpty())
        emptyAtEnter_ = size_t(empty);
    return size_t(empty);
}

QStringList SprintEntry::store()
{
    const int number = number_; // the windows look at the race again while it is stored
    const QStringList next = waiting();
    const QStringList repeated = this->repeated();
    const QStringList replaced = race_.storeSprint(number, typed());
    show(next.isEmpty() ? number + 1 : highestNumber(), next);
    repeatedBefore_ = {number, repeated};
    return replaced;
}

}
