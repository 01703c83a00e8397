#pragma once
#include "racedata/rider.h"

/// The registration list of the first stage hands its riders to the other stages when it is left. It notes how these
/// know them: whoever has another name or bib by then, typed on whichever computer, is found there by the former one.
namespace racedata {

/// What is noted: who they are, their bibs, and what only one list may know of them.
const Columns<Rider>& handedColumns();

/// Begins the note with the riders as they are now, or adds those whom it lacks.
void keepHandedEntries(platform::Transaction& list);
/// These riders, with their ids in the list, are known elsewhere as they are here.
void noteHandedEntries(platform::Transaction& list, const std::vector<Rider>& riders);
/// The rider has a new row in the list.
void moveHandedEntry(platform::Transaction& list, int from, int to);
/// The list is no longer that of the first stage.
void forgetHandedEntries(platform::Transaction& list);

/// The stages, named by their folders, cannot take what is noted next. They know the riders as before, until they get
/// the whole list.
void keepNoteOfMissed(platform::Transaction& list, const QStringList& stages);
void forgetNoteOfMissed(platform::Transaction& list, const QStringList& stages);

/// The riders of the list as the other stages know them, or as one does that has missed something. Nobody where there
/// is no note.
std::vector<Rider> ridersHandedOn(const platform::Database& list, const QString& stage = {});

}
