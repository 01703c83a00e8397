#pragma once
#include "mtb/race/lap_race.h"

/// How many laps the public still sees. In an event of two or three races the big clock also tells them for the groups
/// of the race in work, from the second race on, in places that are always the same.
namespace mtb {

struct ScreenGroup {
    QString title;
    QStringList categories;
    int laps = 0;
};
constexpr int screenGroups = 7;

/// By place; nothing where the race in work has no group.
std::array<std::optional<ScreenGroup>, screenGroups> carregaGrupsPantalla(const TimedRace& timed);

/// In how many laps somebody of the group has passed on the leader's lap. The youngest women count when they are lapped
/// too.
int comptaVoltes(const ScreenGroup& group, const LapBook& book);

/// Those of the whole race. The lap in work counts until its first rider has passed.
int voltesPerFer(const LapRace& race);

}
