#pragma once
#include "riders/changes/list_changes.h"
#include "riders/entry/rider_entry.h"
#include "riders/ui/entry/form_entrada_dades.h"
#include "riders/ui/entry/pick_club.h"
#include "riders/ui/list/list_desk.h"

/// What the rider list does with riders one by one. Each command asks, stores, and shows the list anew.
namespace riders {

/// The registration form; `closed` runs when the list shows what was done there, and gets 0 when nobody was stored.
FormEntradaDades& corredorNou(const ListDesk& desk, EntryRequest request, const std::function<void(int rider)>& closed);
/// With another `DNI` in its box, if any is given.
void editaCorredor(const ListDesk& desk, int rider, const QString& DNI = {});

/// Those who are selected, else the current one.
void deleteRiders(const ListDesk& desk);
void askForBib(const ListDesk& desk, int rider);
/// `ask` is called again after a bib that was refused; with nothing the rider keeps the one he has. Gives what the
/// operator should look at.
QString askForBib(const ListDesk& desk, int rider, Leg leg,
    const std::function<QString(const platform::TextQuestion& question)>& ask);
void cambiaXip(const ListDesk& desk, int rider);
enum class Whom { rider, wholeCategory };
void canviaCategoria(const ListDesk& desk, int rider, Whom whom);
void askForSanction(const ListDesk& desk, int rider);

/// Lists the clubs or sponsors that hold the text, to change one.
void changeClubs(const ListDesk& desk, ClubChange change, const QString& text);
/// Asks for that text first.
void askForClub(const ListDesk& desk, ClubChange change, const QString& proposed);

}
