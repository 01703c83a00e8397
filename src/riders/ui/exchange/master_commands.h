#pragma once
#include "riders/exchange/master_comparison.h"
#include "riders/ui/list/list_desk.h"

/// What passes between the list and the masters.
namespace riders {

/// The principal master, which the list shows, takes the riders of another one.
void mergeMaster(const ListDesk& desk, const QString& source);
/// A master by kind of race takes the selected riders of the principal one; with one row or none selected, the new ones
/// of the categories in view.
void passToMaster(const ListDesk& desk, const QString& target);
/// The race's master takes those whom it lacks.
void keepNewRiders(const ListDesk& desk);
void markFederated(const ListDesk& desk);

/// `master` is its name, where it is not the usual one.
void compareWithMaster(const ListDesk& desk, MasterComparison::Of what, const QString& master = {});
/// The current rider beside his namesake in the master.
void compareLicence(const ListDesk& desk);

}
