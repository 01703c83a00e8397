#pragma once
#include "challenge/lists/marked_classification.h"
#include "challenge/lists/ranked_list.h"
#include "common/race/registre_cursa.h"
#include "common/values/category_set.h"

/// The general of a series, and the lists that are ranked as it is: groups of categories, categories, marked riders.
namespace challenge {

/// In an event whose categories ride several distances, as `numCursa` tells them. Further ones have numbers alone.
enum class Course { any, longer, shorter };

/// The course whose general is the general of the series.
Course mainCourse(const common::RegistreCursa& divided);
/// Each has lists and prizes of its own.
std::vector<Course> coursesOf(const common::RegistreCursa& divided);

/// Whose points make the general: a series that gives none by the general or by groups has only those by categories or
/// by laps.
Strand strandOfGeneral(const common::RegistreChallenge& settings);
/// Of the races that count.
double pointsIn(const RiderStanding& rider, Strand strand);
/// What breaks ties: the counters of his places, and the place in the last race.
const QString& placesIn(const RiderStanding& rider, Strand strand);
int lastPlaceIn(const RiderStanding& rider, Strand strand);

struct Selection {
    common::CategorySet categories = {}; ///< empty: all
    Strand strand = Strand::general; ///< whose points count; a series by time has only its times
    Course course = Course::any;
    bool provisional = false; ///< the last race is still being ridden
    int bornFrom = 0; ///< the first year of birth; 0: all

    bool isFor(const QString& category) const { return categories.isEmpty() || categories.contains(category); }
    bool operator==(const Selection&) const = default;
};

/// He has not left. While the last race is still being ridden, those who have only not finished that one stay.
bool isStillIn(const RiderStanding& rider, const Standings& standings, bool provisional);
/// He has the cup mark, or the series asks for none.
bool isOfTheCup(const RiderStanding& rider, const common::RegistreChallenge& settings);
/// He rides in competition, or the series also lists those who ride for fun.
bool isInScope(const RiderStanding& rider, const common::RegistreChallenge& settings);

/// By time, or by the points of the selection's strand.
RiderList seleccionaClassificats(const Standings& standings, const Selection& selection);

/// All riders of a course together.
RiderList classificacioGeneral(const Standings& standings, Course course);

/// With or without points; nobody while the classification is not held.
RiderList classificaMarcats(const Standings& standings, const MarkedClassification& marked);

/// Each rider among those of his own category and course, category after category.
RiderList classificacioPerCategoria(const Standings& standings, const common::RegistreCursa& divided);

/// Riders who share both surnames with another, by name, with their stored places: one person entered twice?
RiderList cognomsDuplicats(const Standings& standings);

/// By time the order that the settings hold, or the usual one; by points that of the strand.
SortKeys<RiderStanding> rankingKeys(const common::RegistreChallenge& settings, Strand strand);
SortKeys<RiderStanding> generalKeys(const common::RegistreChallenge& settings);

}
