#pragma once
#include "common/race/race.h"

/// The same race on another computer: its folder is reached through a drive of this one. The computers share nothing
/// but files, and the drive may be slow, or gone at any moment: whatever reads it runs beside the windows.
namespace common {

/// The folder that a link file of this race names: the whole first line. Empty for no link.
QString linkedFolder(const Race& race, const QString& linkFile);
void storeLinkedFolder(const Race& race, const QString& linkFile, const QString& folder);

/// A Failure when the folder is this race's own: taking that over would destroy it.
void demandOtherFolder(const Race& race, const QString& folder);
/// A Failure unless the folder answers, for work beside the windows.
void demandReachable(const QString& folder);
/// A file there; a Failure when it is missing, as after a drive has dropped out.
QByteArray bytesThere(const QString& folder, const QString& name);

/// A file that is removed with the last who holds it.
class TemporaryCopy {
public:
    /// Of the database there, as it is at this moment, also while that computer writes.
    static std::shared_ptr<const TemporaryCopy> ofDatabase(const QString& folder);
    ~TemporaryCopy();
    TemporaryCopy(const TemporaryCopy&) = delete;
    TemporaryCopy& operator=(const TemporaryCopy&) = delete;

    const QString& path() const { return path_; }

private:
    explicit TemporaryCopy(QString path)
        : path_(std::move(path))
    {
    }
    QString path_;
};

/// Files of a race there on their way into the race here. All are read and lie safe beside the race's folder before
/// the first one is replaced.
class RaceCopy {
public:
    /// For work beside the windows. The database must be there; of the others those that are.
    static std::shared_ptr<RaceCopy> read(const QString& from, const QString& raceFolder, const QStringList& names);
    /// All files there, but not those whose names are `kept`. Files here that are missing there stay, except for those
    /// that are `replaced`.
    static std::shared_ptr<RaceCopy> readWhole(
        const QString& from, const QString& raceFolder, const QStringList& kept, const QStringList& replaced);
    ~RaceCopy();
    RaceCopy(const RaceCopy&) = delete;
    RaceCopy& operator=(const RaceCopy&) = delete;

    /// Where the files lie until then.
    const QString& folder() const { return aside_; }
    /// All files or, after a Failure, none. A name that was asked for and is missing there goes here too.
    void putInPlace(Race& race);

private:
    explicit RaceCopy(const QString& raceFolder);
    void take(const QString& from, const QString& name);

    QString aside_;
    QStringList taken_;
    QStringList missing_;
};

}
