#pragma once
#include "common/values/times.h"
#include "racedata/rows.h"

#include <map>
#include <span>

namespace racedata {

inline constexpr int intermediatePoints = 4;

/// Where a time is taken.
struct TimingPoint {
    int serie = 0; ///< 0 in a race of one run, else the run 1 or 2
    int point = 0; ///< 0 the finish, 1 to 4 on the way

    auto operator<=>(const TimingPoint&) const = default;
};

/// When the chip of a starter was read at a point, in the order in which the reads came.
struct ChipReads {
    std::vector<common::RaceTime> times;
    size_t decided = 0; ///< the first ones: an official has spoken on his arrival since, and they count no more

    std::span<const common::RaceTime> counting() const { return std::span(times).subspan(decided); }
    bool operator==(const ChipReads&) const = default;
};

/// What a starter had at a point before a time was keyed for him there, perhaps by mistake.
struct FormerArrival {
    std::optional<common::RaceTime> arrival = {};
    size_t decided = 0; ///< of the reads of his chip
    bool hasWithdrawn = false;
    std::optional<common::RaceTime> entered = {}; ///< a result without any arrival, as typed or imported

    bool operator==(const FormerArrival&) const = default;
};

/// Who starts alone against the clock: a rider, a team, or a rider in an event of the track. Members are named as the
/// columns, which their three tables have in common; see Rider.
struct Starter {
    int id = 0;
    int dorsal = 0;
    QString nom;
    QString cognom1;
    QString cognom2;
    QString categoria;
    QString club;
    QString abrClub;
    QString publicitat;
    QString nacio;
    QString codiUCI;
    QString DNI;
    QString llicencia;
    int numCursa = 0;

    Status retirat = Status::notArrived;
    int orden = 0;
    QString tempsSortida;
    QString sortit1;
    QString tempsArribada;
    QString temps;
    int centesimes = 0;
    int orden2 = 0;
    QString tempsSortida2;
    QString sortit2;
    QString tempsArribada2;
    QString temps2;
    int centesimes2 = 0;
    QString tempsTotal;
    int centesimesTotals = 0;
    QString bonifTemps; ///< of a rider; never stored from here
    QString penalTemps; ///< the same
    QString tempsInter1, tempsInter2, tempsInter3, tempsInter4;
    QString totalInter1, totalInter2, totalInter3, totalInter4;
    int arribada = 0;

    int clasificacio = 0;
    int ClasCat = 0;
    QString exequo;
    double puntometro = 0;

    /// A file of the time trial holds them and the next ones, no column.
    std::map<TimingPoint, ChipReads> chipReads;
    std::map<TimingPoint, std::vector<FormerArrival>> formerArrivals; ///< the last one behind
    bool hasRead(TimingPoint at, common::RaceTime time) const;

    bool operator==(const Starter&) const = default;

    /// "VIDAL, Oriol"; of a team its sponsor, or its club without one.
    QString name() const;

    /// 0 outside the start list.
    int order(int serie) const { return serie == 2 ? orden2 : orden; }
    void setOrder(int serie, int order) { (serie == 2 ? orden2 : orden) = order; }

    std::optional<common::RaceTime> start(int serie) const;
    void setStart(int serie, std::optional<common::RaceTime> start);
    /// A chronometer has seen him leave.
    bool hasStarted(int serie) const { return (serie == 2 ? sortit2 : sortit1) == u"S"; }
    void markStarted(int serie, bool started = true) { (serie == 2 ? sortit2 : sortit1) = started ? "S" : ""; }

    /// What the clock read when he passed.
    std::optional<common::RaceTime> arrival(TimingPoint at) const;
    /// By an official's word, which holds over what his chip has told so far.
    void setArrival(TimingPoint at, std::optional<common::RaceTime> arrival);
    /// From his start to there.
    std::optional<common::RaceTime> time(TimingPoint at) const;
    void setTime(TimingPoint at, std::optional<common::RaceTime> time);
    /// The time that counts.
    std::optional<common::RaceTime> total() const;
    void setTotal(std::optional<common::RaceTime> total);
    bool hasResult() const { return arribada > 0 || total(); }
};
using Starters = std::vector<Starter>;

template <>
const std::vector<ColumnOf<Starter>>& columnsOf<Starter>();

/// Of the registration list, the teams, or an event of the track, whose riders are named by the registration list.
Starters readStarters(const platform::Database& database, const QString& table);
/// What differs in orders, times and places; both hold the same rows in the same order.
void storeStarters(
    platform::Transaction& transaction, const QString& table, const Starters& before, const Starters& after);

/// Those who have an order in this run, by it.
std::vector<Starter*> startListOf(Starters& starters, int serie);
std::vector<const Starter*> startListOf(const Starters& starters, int serie);

}
