#pragma once
#include "platform/tables/workbook.h"

namespace tools {

/// How one mode of the hand-off file turns its source into a workbook. Columns are named as a
/// spreadsheet does: "A:B F I:O".
struct WorkbookMode {
    enum class Head {
        own, ///< `headings` stand above the source's lines
        ofSource, ///< its first line, or in a challenge's file each that begins with "Retirat"
        laps, ///< the source's title, then `headings` and one for each lap
        none,
    };
    enum class Saving {
        asked, ///< under the name that the operator confirms
        askedWithCopy, ///< and then as comma-separated text too
        askedAsText, ///< only as comma-separated text
        unasked, ///< under `fixedName` in the copies folder, else under the name ordered; asked where that one exists
    };

    const char* keyword;
    const char* sheet = "Hoja1";
    Head head = Head::ofSource;
    const char* headings = ""; ///< with commas between them
    platform::HeadingLook look = {};
    bool splitsAtTabs = false;
    const char* kept = ""; ///< of the source's columns, if not all; the lists below count those that stay
    const char* texts = ""; ///< where figures are no numbers: licences, telephones, categories
    const char* durations = "";
    const char* centred = "";
    const char* left = "";
    const char* prominent = "";
    Saving saving = Saving::asked;
    const char* fixedName = nullptr;
};

/// By the exact keyword; a Failure when there is no such mode.
const WorkbookMode& despatxarMode(const QString& keyword);

}
