#pragma once
#include "common/race/race.h"
#include "platform/text/text.h"

#include <array>

/// Which settings a race has: the set-up window shows these and no others.
namespace setup {

/// All that decides what is offered.
struct Occasion {
    common::Sport sport = common::Sport::cycling;
    common::Competition competition = common::Competition::oneDay;
    bool reunioPista = false; ///< a track meeting
    common::RaceKind kind;

    static Occasion of(const common::Race& race);
};

/// How the way of a race is told.
enum class Distances {
    none, ///< riders drop out one by one, or the events of a meeting have their own
    total, ///< kilometres from start to finish
    laps, ///< laps, kilometres of each, total
    twoLegs,
    threeLegs,
    lapGroups, ///< laps and kilometres by groups of categories, in a window of their own
    severalRaces, ///< those of a schools meeting, in a window of their own
};

/// Which of the three boxes it has there: those of laps, kilometres of a lap and total, or those of the legs. None
/// where the laps or races of the event have theirs in a window of their own.
std::array<bool, 3> boxesOf(Distances distances);

enum class Choice { hidden, fixed, open };

struct Offer {
    Choice categoria = Choice::open;
    Choice modalitat = Choice::open;
    Choice escenari = Choice::open; ///< from start to finish or on a circuit

    Distances distancies = Distances::laps;
    bool corredorsPerSortida = false;
    bool foraControl = true;
    bool passosIntermedis = false;
    bool presesDeTemps = false; ///< how often the time is taken in a triathlon
    bool llargadaPista = false; ///< with the events of a track meeting

    bool clasPerPassos = true; ///< mountain, sprints and the like
    int clasExtres = 4; ///< further classifications, for which riders are marked
    bool premis = true;
    bool desempats = true;

    bool proleg = false;
    bool opcionsEtapa = false; ///< bonuses, and sector points for the regularity
    bool prioritatPuntuacio = false;
    bool llistarRetirats = true;
    bool llicencies = true;
    bool master = true;

    static Offer to(const Occasion& occasion);
};

/// The race category that a new race gets.
common::RaceCategory defaultCategory(common::Sport sport);

/// What a choice brings with it, whatever was chosen before: a downhill race is a time trial,
/// an elimination race runs on a circuit.
common::RaceKind settled(common::RaceKind kind, common::Sport sport);

/// Whether its settings divide it into lap groups or several races.
bool isDivided(const common::RaceKind& kind);

/// Caption of the command that opens the window of laps or races.
platform::Text circuitCaption(common::RaceCategory category);

}
