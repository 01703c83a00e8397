#pragma once
#include "common/office/installation.h"
#include "common/race/registre_cursa.h"

#include <vector>

namespace shell {

/// The lists of races, in the order of their tabs.
enum class List { curses, challenges, challengesPista, pista, voltes };

/// What the lists have of their own.
struct ListRules {
    List list;
    QString common::Folders::*folder;
    platform::Text tip;
    platform::Text newEntry; ///< the button that makes one
    bool ofSeries; ///< challenges or stage races, which hold the races
};
const std::vector<ListRules>& raceLists();

/// What the operator sees: one of the lists, or the races of one challenge or stage race in it.
struct Place {
    List list = List::curses;
    QString folder; ///< its sub-folders are what is listed
    bool ofSeries = false;
    /// Track challenges have no list of their own yet: with their tab chosen, the meetings in
    /// the list of track meetings belong to one.
    bool ofTrackChallenge = false;

    static Place of(const common::Installation& installation, List list);
    /// Inside the challenge or stage race of this name.
    Place inside(const QString& series) const;

    bool isInSeries() const;
    /// What a race made here is part of.
    common::Competition competition(const common::Installation& installation) const;
    /// The name of the list's folder, which the record holds too.
    QString nomCarpetaLlista() const;
};

/// One line of the list.
struct Entry {
    QString name; ///< of the folder
    QString mark; ///< the date or number that it begins with
    QString title;

    bool operator==(const Entry&) const = default;
};
std::vector<Entry> entriesOf(const Place& place);

/// The number that a new or known race has in its place, from 1.
int positionOf(const QString& name, const Place& place);

}
