#pragma once
#include "common/office/installation.h"

namespace tools {

/// The whole run of the spreadsheet program, which has no window: reads the hand-off, asks where
/// to save, writes the workbook and opens it. False when the operator cancelled and nothing was made.
bool frmExcel(const common::Folders& folders);

/// Ends the program once it is known whether the computer has a program for the workbook.
void quitAfterOpening(bool hasOpened);

}
