#pragma once
#include "platform/machine/clock.h"
#include "sprints/bibs_behind.h"
#include "sprints/points_race.h"

namespace sprints {

/// The first four of a sprint while they are typed, without the boxes.
///
/// Officials type without looking up. So a refused bib keeps its place, and the next one is typed behind it. Who is
/// typed behind the last place waits for the next sprint until this one is in order and stored; behind the last sprint
/// bibs are only named.
class SprintEntry {
public:
    /// Begins with the first sprint.
    SprintEntry(PointsRace& race, const platform::Clock& clock);

    // What is seen
    int number() const { return number_; }
    /// The sprint behind those that have been entered.
    int highestNumber() const;
    const QString& bib(size_t place) const { return bibs_[place]; }
    /// No later one scores.
    bool isLast(size_t place) const;
    std::optional<size_t> lastTyped() const;

    /// What to say, and the place that it is about.
    struct Remark {
        QString text;
        std::optional<size_t> place;
    };
    /// Without a place when the sprint can be stored.
    Remark remark() const;

    bool isStored() const { return stored().has_value(); }
    /// The places hold something else than the sprint that is stored or was proposed.
    bool hasUnstoredBibs() const { return bibs_ != shown_; }
    /// Behind the last place.
    bool hasBibsForNext() const { return !bibsForNext().isEmpty(); }
    /// Another computer has stored this sprint while it was typed or corrected here.
    bool isTaken() const;
    /// What is typed over the stored sprint is more than a correction of it: perhaps it is the next one.
    bool replacesStored() const;
    /// "Sprint 1 is stored: 1º 5, 2º 6. Replace it with 1º 9, 2º 10?"
    QString questionToReplace() const;
    /// The sprints that have been entered, or begun here, and that a race with so many would not have.
    std::vector<int> lostWith(int count) const;
    /// All sprints are stored, as is what stands here.
    bool isOver() const;
    /// The bibs behind the last sprint when it is.
    QStringList leftOver() const { return isOver() ? bibsForNext() : QStringList(); }
    /// Whoever begins the next sprint has only left out the Enter that stores this one.
    bool nextFigureStoresIt() const;

    // What is typed
    void type(size_t place, const QString& bib);
    /// Enter at this place; returns what there is to say then.
    Remark enter(size_t place);
    void typeForNext(const QString& figures);
    /// Enter behind the last place. True when it has only ended a bib there, and nothing is to be stored.
    bool endBibForNext();

    /// What was typed and not stored goes. Those who wait are put into the sprint, unless it is stored.
    void show(int number, QStringList waiting = {});
    /// The bibs of a sprint that is taken go along to the next one that is free; a correction of a stored one does not.
    void leaveFor(int number);
    /// The stored sprint stays, and the bibs that were typed over it go to the next one that is free.
    void keepStored();
    /// From what is typed here to the sprint that another computer has stored of it, which `follow` then leaves or
    /// `isTaken` tells. False when there is none.
    bool goToStored();
    /// From a stored sprint to the one that is to be typed now. False when there is none, or something to store here.
    bool goToFree();
    /// After the race has changed. True when another sprint is shown, or this one as it is stored now.
    bool follow(bool hasOpened);
    /// The number of sprints. What is typed stays if its sprint does. Names points as `PointsRace` does.
    QStringList setCount(int count);
    /// Given once: an empty place in front of others, or the first one of a sprint without anybody. Such a sprint is
    /// stored only when the official insists.
    std::optional<size_t> placeToAskFor();
    /// Goes on to the next sprint, or with bibs that wait to the one that is free. Names points as
    /// `PointsRace::storeSprint` does.
    QStringList store();
    /// Why that failed stays to be read while the next sprint is typed.
    void keepFailure(const QString& reason) { toRead_ = reason; }
    void forgetWhatWasToRead();

private:
    Sprint typed() const;
    /// Up to the last one that is typed.
    QStringList bibs() const;
    /// What was typed here, unless it corrects a stored sprint, and for the next one.
    QStringList bibsOfNoSprint() const;
    QStringList bibsForNext() const;
    /// The same with their Enters.
    QStringList waiting() const { return behind_.forNext(bibs()); }
    /// Takes as many as the sprint has places.
    void typeWaiting(QStringList& waiting);
    /// Another sprint can still be typed behind this one.
    bool hasNext() const;
    /// An empty place that somebody comes back to is no oversight any more.
    void lookAt(size_t place);
    QString takenElsewhere() const;
    /// `last` becomes the last place with a fault.
    void addFaults(QStringList& said, std::optional<size_t>& last) const;
    QStringList remarksOnOtherSprints() const;
    /// Typed for the next sprint, too, and counted in this one only.
    QStringList repeated() const;
    /// What the race holds of this sprint.
    const std::optional<Sprint>& stored() const;

    PointsRace& race_;
    const platform::Clock& clock_;
    std::chrono::milliseconds lastStoredElsewhere_{}; ///< when it was heard that another computer had stored a sprint

    // Of the sprint in work: `show` begins them anew
    int number_ = 1;
    std::array<QString, scoringPlaces> bibs_;
    std::array<QString, scoringPlaces> shown_; ///< before anything was typed
    std::optional<Sprint> storedWhenShown_;
    /// Others have just stored sprints from there on, and whoever has not looked up types them here, too.
    int firstToType_ = 1;
    /// The Enter that should have stored the sprint fell on this empty place: those typed from here on may belong to
    /// the next one.
    std::optional<size_t> emptyAtEnter_;
    BibsBehind behind_;
    bool hasAskedForBibs_ = false;
    QString toRead_; ///< stays while this sprint is typed
    /// Counted only in the sprint that was stored before this one.
    struct {
        int number = 0;
        QStringList bibs;
    } repeatedBefore_;
};

}
