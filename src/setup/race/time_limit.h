#pragma once
#include "common/race/race.h"

#include <optional>
#include <vector>

/// The time limit of a race: how many percent longer than the winner a rider may take. It is kept beside the record, in
/// "ForaControl.dat" of the race's folder: that of the event, and below it those that its races have of their own.
namespace setup {

/// What races of this kind usually have; nothing where nobody can come too late.
std::optional<double> foraControlUsual(const common::RaceKind& kind);

class TimeLimits {
public:
    /// What was stored, else what such races usually have.
    static TimeLimits of(const common::Race& event);

    /// 0 is the whole event. Nothing where nobody can come too late.
    std::optional<double> ofRace(int number) const;
    /// The races of the event.
    bool haveDifferentOnes() const;
    /// For the whole event it holds in all its races.
    void set(int number, double percent);
    /// For the races of the event that have none of their own: what was typed, else what such races usually have.
    void setForOthers(std::optional<double> typed, const common::RaceKind& kind);
    void store(const common::Race& event) const;

private:
    /// By the races' numbers. Where there is none, that of the event holds.
    std::vector<std::optional<double>> percents_ = {std::nullopt};
    bool isUsual_ = true; ///< that of the event, which nobody has typed
};

/// That of the whole event.
std::optional<double> llegeixForaControl(const common::Race& race);
/// What was typed for it, maybe before its kind had no limit any more: it holds in any other one.
std::optional<double> waitingForaControl(const common::Race& race);
/// The path of the file when it is there and holds no limit; else empty.
QString damagedTimeLimit(const common::Race& race);
/// Without `percent` the usual one holds, which changes with the kind of race. Races of the event that have one of
/// their own keep it.
void desaForaControl(const common::Race& race, std::optional<double> percent);
/// Whoever came too late has arrived like the others, once the race is of a kind where nobody can.
void endForaControl(common::Race& race);

}
