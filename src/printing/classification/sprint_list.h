#pragma once
#include "printing/classification/classified_race.h"

namespace printing {

/// A race of sprints by points: the first four of each sprint, the classification, or both.
struct SprintList {
    QStringList sprints; ///< "  12-   7-   3-  21" for each
    bool withSprints = true;
    bool withClassification = true;
    bool madison = false; ///< pairs ride under one name
};

/// The riders of the race in their order; no lines without riders.
QStringList escriureClassificacioEsprints(const ClassifiedRace& race, const SprintList& list);

}
