#pragma once

class QWidget;

namespace platform {

/// Before a dialog is shown. Until the desktop has given it the keys they still go to its opener, which is locked, and
/// Qt would drop them: of a bib that is typed on, a figure would be missing.
void takeKeysFromTheStart(QWidget& dialog);

/// For the whole program. What was typed before the desktop has noticed that a dialog closed is still sent to that one,
/// and Qt would drop it; it goes to the window that gets the keys back.
void handOnKeysOfClosedWindows();

}
