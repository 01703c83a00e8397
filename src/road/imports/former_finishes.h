#pragma once
#include "road/arrivals/arrival_book.h"
#include "road/imports/finish_files.h"

#include <set>

/// A file that is entered again may be a corrected one, or hold a part of the finish: what it means for those who have
/// arrived before.
namespace road {

/// Who has arrived in the races of a file, and does not stand in it.
struct BesidesTheFile {
    std::set<int> races; ///< those of the file: an event may have one for each
    std::set<int> dorsals;
    bool areMost = false; ///< it holds a part of the finish, such as the first ones by the photo
    int last = 0; ///< of those who get in front of somebody when the file is entered again; 0 where nobody does

    BesidesTheFile(const ArrivalBook& book, const std::vector<TakenFinish>& taken);
};

/// Names whom the file has given another result than he had `before`, or another place among the others. That may have
/// been a decision, such as a relegation, that no timing knows of.
void nameOtherFinishes(const ArrivalBook& book, const racedata::Arrivals::Rows& before,
    const std::vector<TakenFinish>& taken, riders::ImportReport& report);

}
