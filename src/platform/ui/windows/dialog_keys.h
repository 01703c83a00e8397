#pragma once

class QKeyEvent;
class QWidget;

namespace platform {

/// For the whole program. What is typed while windows open and close waits, in its order, until the window in front has
/// the keys and whoever asked has gone on with the answer. Left to itself, Qt drops such keys, or gives them to a box
/// that is about to be emptied.
void keepTypedKeys();

/// Before a dialog is shown: until the desktop has given it the keys they still go to its opener, which is locked.
void takeKeysFromTheStart(QWidget& dialog);

/// Whether nothing else has been pressed while this key was down. Of the accent before its letter windows hear nothing.
bool wasPressedAlone(const QKeyEvent& release);

}
