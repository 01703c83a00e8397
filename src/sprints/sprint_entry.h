#pragma once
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
    explicit SprintEntry(PointsRace& race);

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
    bool hasBibsForNext() const { return !next_.isEmpty(); }
    /// Another computer has stored this sprint while it was typed here.
    bool isTaken() const;
    /// All sprints are stored, as is what stands here.
    bool isOver() const;
    /// Whoever begins the next sprint has only left out the Enter that stores this one.
    bool isStoredByNext() const;

    // What is typed
    void type(size_t place, const QString& bib) { bibs_[place] = bib; }
    /// Enter at this place; returns what there is to say then.
    Remark enter(size_t place);
    void typeForNext(const QString& figures);
    /// Enter behind the last place. True when it has only ended a bib there, and nothing is to be stored.
    bool endBibForNext();

    /// What was typed and not stored goes. Those who wait are put into the sprint, unless it is stored.
    void show(int number, QStringList waiting = {});
    /// The bibs of a sprint that is taken go along to the next one that is free.
    void leaveFor(int number);
    /// After the race has changed. True when another sprint is shown, or this one as it is stored now.
    bool follow(bool hasOpened);
    /// Goes on to the next sprint, with the bibs that wait for it. Names points as `PointsRace::storeSprint` does.
    QStringList store();
    /// Why that failed stays to be read while the next sprint is typed.
    void keepFailure(const QString& reason) { notStored_ = reason; }

private:
    Sprint typed() const;
    /// Up to the last one that is typed.
    QStringList bibs() const;
    QStringList bibsForNext() const;
    /// What the race holds of this sprint.
    const std::optional<Sprint>& stored() const;

    PointsRace& race_;
    int number_ = 1;
    std::array<QString, scoringPlaces> bibs_;
    std::array<QString, scoringPlaces> shown_; ///< before anything was typed
    std::optional<Sprint> storedWhenShown_;
    /// The Enter that should have stored the sprint fell on this empty place: those typed from here on may belong to
    /// the next one.
    std::optional<size_t> missed_;
    QStringList next_; ///< bibs behind this sprint
    QStringList bibsBeforeNext_; ///< at the places when the first of them was typed
    bool isTypingNext_ = false; ///< the last of them still lacks its Enter
    QString notStored_; ///< why this sprint was not, when the next one was begun
};

}
