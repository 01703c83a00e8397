#pragma once
#include "common/office/installation.h"

namespace tools {

/// For the questions of this program: the one that has ordered the workbook fills the screen, and its user clicks on.
void stayInFront();

/// The whole run of the spreadsheet program, which has no window: reads the hand-off, asks where
/// to save, writes the workbook and opens it. False when the operator cancelled and nothing was made.
bool frmExcel(const common::Folders& folders);

/// Ends the program once it is known whether the computer has a program for the workbook.
void quitAfterOpening(bool hasOpened);

}
