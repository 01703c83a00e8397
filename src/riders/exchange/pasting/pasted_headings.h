#pragma once
#include "riders/exchange/rider_lines.h"

/// What the headings above pasted rows mean. Federations, clubs, online registrations and our own lists each write
/// others.
namespace riders::imports {

struct PastedHeadings {
    /// They are the first of the lines. Where one can mean two things, the cells below it tell.
    explicit PastedHeadings(const ImportLines& lines);

    Form form;
    /// Fields that hold something else than their column of the form, from 1; 0 where there is none.
    int surnames = 0; ///< both
    int wholeName = 0;
    int birth = 0; ///< a date or year, without the nation
};

/// Those that the operator reads before he pastes.
QString toldHeadings();

}
