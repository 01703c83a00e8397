#pragma once
#include "common/office/installation.h"
#include "common/series/registre_challenge.h"
#include "platform/tables/database.h"

#include <functional>

namespace common {

class Race;

/// One opened challenge or stage race: its folder, its record, its database, and the folders of its races. It serves
/// one thread; work in the background opens its own.
class Series {
public:
    /// Throws a Failure when the record is damaged or the database cannot be opened.
    Series(const Installation& installation, const QString& folder);
    /// The one in whose folder the race lies.
    static Series of(const Race& race);

    const Installation& installation() const { return installation_; }
    const QString& folder() const { return folder_; }
    /// A file in the series' folder.
    QString file(const QString& name) const;

    const RegistreChallenge& record() const { return record_; }
    /// Reads it afresh, lets `change` set what it is about, and replaces the file.
    void changeRecord(const std::function<void(RegistreChallenge&)>& change);

    platform::Database& database() { return database_.connected(); }
    const platform::Database& database() const { return database_.connected(); }

    /// The names of the races' folders in alphabetical order, which is that of their dates: race 1 first. A folder
    /// that holds nothing of a race is passed over.
    QStringList raceNames() const;
    /// Races count from 1. A Failure when there is no such race.
    QString raceFolder(int number) const;
    /// 0 for a folder that is none of its races.
    int numberOf(const QString& raceFolder) const;
    /// Its races are track meetings.
    bool isOnTrack() const { return isAmong(installation_.folders().challengePista); }
    bool isStageRace() const { return isAmong(installation_.folders().volta); }

private:
    bool isAmong(const QString& list) const;

    const Installation& installation_;
    QString folder_;
    RegistreChallenge record_;
    mutable platform::Database database_;
};

}
