#pragma once
#include "racedata/bibs/bib_rules.h"
#include "racedata/conditions.h"

/// Bibs in bulk: files that carry them from race to race, and numbering a list anew.
namespace racedata {

/// A line "bib,identity number" for each rider who has a bib, in this order.
void desaDorsalsDNI(const std::vector<Rider>& riders, const QString& path);
/// A line "mark,identity number,club,sponsor" for each rider marked for the teams; a name
/// with a comma stands in quotes.
void desaMarquesEquips(const std::vector<Rider>& riders, const QString& path);

enum class Numbering {
    consecutive, ///< each the next number
    onlyWithout, ///< those without a bib get the next number that nobody carries
    none, ///< no bib
};
/// Numbers the riders with these ids, in this order; returns the bib that would come next.
/// `rules` say among whom a bib must be unique. A Failure when the bibs do not reach.
int numeraDorsals(platform::Transaction& transaction, const QString& table, const std::vector<int>& ids,
    Numbering numbering, int first, const EntryRules& rules);

/// Whoever has a category that no race has is not listed, and so not numbered with the others. Where
/// he wears one of these bibs beside a rider who races, he loses it. How many did.
int alliberaDorsals(
    platform::Transaction& transaction, const QString& table, const EntryRules& rules, const Condition& bibs = {});

}
