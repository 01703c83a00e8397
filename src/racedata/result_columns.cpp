#include "racedata/result_columns.h"

#include <algorithm>
#include <vector>

namespace racedata {

namespace {

struct ResultColumn {
    const char* name;
    std::vector<ResultOf> parts;
};

const std::vector<ResultColumn>& table()
{
    using enum ResultOf;
    static const std::vector<ResultColumn> columns = {
        {"retirat", {arrival, laps}},
        {"etapaRet", {arrival, laps}},
        {"IRM", {}},
        {"arribada", {arrival, laps}},
        {"exequoArr", {arrival}},
        {"orden2", {}},
        {"tempsArribada", {laps}},
        {"temps", {arrival, laps}},
        {"centesimes", {arrival, laps}},
        {"tempsTotal", {arrival, laps}},
        {"centesimesTotals", {arrival, laps}},
        {"tempsTotals", {laps}},
        {"voltes", {arrival, laps}},
        {"voltesG", {laps}},
        {"voltesP", {laps}},
        {"clasificacio", {arrival, laps}},
        {"ClasCat", {arrival, laps}},
        {"exequo", {arrival, laps}},
        {"puntometro", {arrival, laps}},
        {"diferencia", {laps}},
        {"Unitats", {laps}},
        {"puntos", {arrival}},
        {"Pllocs", {arrival}},
        {"Sllocs", {arrival}},
        {"Tllocs", {arrival}},
        {"bonifTemps", {arrival, bonuses}},
        {"penalTemps", {arrival, bonuses}},
        {"bonifManual", {bonuses}},
        {"bonifMeta", {bonuses}},
        {"bonifMV", {bonuses}},
        {"bonifMont", {bonuses}},
        {"bonifES", {bonuses}},
        {"tempsInter1", {splits}},
        {"tempsInter2", {splits}},
        {"tempsInter3", {splits}},
        {"tempsInter4", {splits}},
        {"totalInter1", {splits}},
        {"totalInter2", {splits}},
        {"totalInter3", {splits}},
        {"totalInter4", {splits}},
        {"tempsArribada2", {secondRun}},
        {"temps2", {secondRun}},
        {"centesimes2", {secondRun}},
    };
    return columns;
}

template <class Belongs>
QStringList namesOf(Belongs belongs)
{
    QStringList names;
    for (const ResultColumn& column : table())
        if (belongs(column))
            names.append(column.name);
    return names;
}

}

QStringList resultColumns(ResultOf part)
{
    return namesOf([part](const ResultColumn& column) { return std::ranges::count(column.parts, part) > 0; });
}

QStringList resultColumns()
{
    return namesOf([](const ResultColumn&) { return true; });
}

}
