#pragma once
#include "mtb/ui/console/desk.h"

namespace mtb {

/// Before results go out: of each doubtful pass the official is asked once. False when he would rather look at one: it
/// is shown to him, and the next one when he refuses again.
bool agreesToDoubts(Desk& desk);
/// The same for the races of the event that were left with doubts for another one. It shows the race that it asks
/// about, which stays in sight when he would rather look at it.
bool agreesToDoubtsElsewhere(Desk& desk);

}
