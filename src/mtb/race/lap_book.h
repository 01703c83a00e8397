#pragma once
#include "racedata/laps/lap_files.h"

#include <map>

namespace mtb {

using racedata::DadesPas;
using racedata::LapPasses;

/// Where a pass stands; both count from 1.
struct Place {
    int lap = 0;
    int number = 0;

    auto operator<=>(const Place&) const = default;
};

/// A lap as it is to be.
struct ChangedLap {
    int lap;
    LapPasses passes;
};

/// The passes of one race, lap by lap, and the lap in work. Every change is on the disk before it is here; after a
/// Failure nothing has changed.
class LapBook {
public:
    /// Finishes what a power cut has left half written.
    explicit LapBook(racedata::LapFiles files);

    int voltaActual() const { return voltaActual_; }
    /// Empty for a lap that nobody has ridden.
    const LapPasses& lap(int number) const;
    /// Nobody has passed yet.
    bool isEmpty() const;
    /// Nothing for a place that the lap has not.
    const DadesPas* at(Place place) const;

    /// Takes up what somebody else has written into the files; true when there was anything. While their drive is away,
    /// what was read of them stays.
    bool readAgain();
    /// Only that lap: before a pass is added, so that two computers give no place twice.
    bool readAgain(int lap);

    /// At the end of the lap; the place is given to the pass.
    Place append(int lap, DadesPas pass);
    /// From now on those that are appended are only here, until they are written together. Meanwhile nobody else may
    /// add any, nor see these.
    void gather();
    /// After a Failure none of them is here any more.
    void storeGathered();
    /// All of them or none, through a power cut too. The places are numbered anew.
    void rewrite(std::vector<ChangedLap> laps) { rewrite(std::move(laps), voltaActual_); }
    /// The same, and that lap is in work then.
    void rewrite(std::vector<ChangedLap> laps, int inWork);
    /// What that would make of the book. Nothing is stored.
    LapBook rewritten(const std::vector<ChangedLap>& laps, int inWork) const;

    void setLapInWork(int lap);
    /// Its passes go, and the lap before it is in work again.
    void deleteLapInWork();

private:
    struct Change;
    Change changeOf(int lap, const QByteArray& bytes) const;
    QString pathOf(int lap) const;
    void store(const std::vector<Change>& changes);
    void finishChangeUnderWay();
    void writeGathered();
    bool isInReach() const;

    struct Lap {
        QByteArray bytes;
        LapPasses passes;
    };
    bool take(int lap, const QByteArray& bytes);

    racedata::LapFiles files_;
    int voltaActual_ = 1;
    std::map<int, Lap> laps_;
    bool isGathering_ = false;
    std::map<int, Lap> gathered_; ///< the laps that have got any, as they were before
    bool mayBeHalfWritten_ = true; ///< by a power cut, until the first look
};

}
