#include "racedata/track/event_kinds.h"

#include "racedata/texts.h"

#include <cstring>

namespace racedata {

namespace {

using R = common::RegistreCursa;
using Name = Discipline::Name;
using enum Criterion;
using P = ResultPart;

// clang-format off
// Each with its order; what makes a tie; what is shown, typed, printed and corrected.
const Discipline sprint{Name::sprint,
    {higherMarks, lessTime, earlierArrival, lowerBib}, {higherMarks, lessTime, earlierArrival},
    {P::time, P::arrival}, {P::time}, {P::time}, {P::time, P::arrival}};
const Discipline timed{Name::timed,
    {lessTime, earlierArrival, earlierStart, lowerBib}, {fewerLaps, lessTime, earlierArrival},
    {P::time}, {P::time}, {P::time}, {P::time, P::laps, P::arrival}};
const Discipline pursuit{Name::pursuit,
    {higherMarks, lessTime, earlierArrival, earlierStart, lowerBib}, {higherMarks, fewerLaps, lessTime, earlierArrival},
    {P::time}, {P::time}, {P::time}, {P::time, P::laps, P::arrival}};
const Discipline pointsRace{Name::points,
    {}, {},
    {P::laps, P::points, P::sprintsWon, P::arrival}, {P::laps, P::points}, {P::laps, P::points}, {P::laps, P::points}};
const Discipline madison{Name::madison,
    pointsRace.order, pointsRace.ties,
    pointsRace.shown, pointsRace.typed, pointsRace.printed, pointsRace.corrected};
const Discipline elimination{Name::elimination,
    {laterOut, lowerBib}, {laterOut, lowerBib},
    {P::arrival}, {}, {}, {P::laps, P::points}};
const Discipline keirin{Name::keirin,
    {higherMarks, earlierArrival, earlierStart}, {higherMarks, earlierArrival},
    {P::marks, P::arrival}, {P::time, P::laps, P::points}, {}, {P::time}};
const Discipline scratch{Name::scratch,
    {fewerLaps, lessTime, earlierArrival, lowerBib}, {fewerLaps, lessTime, earlierArrival},
    {P::laps, P::time, P::arrival}, {P::time, P::laps}, {P::laps, P::time}, {P::time, P::laps, P::arrival}};
const Discipline unknown{Name::unknown,
    {lessTime, earlierArrival, lowerBib}, {lessTime, earlierArrival},
    {P::laps, P::time, P::arrival}, {P::time, P::laps, P::points}, {}, {P::time}};
// clang-format on

}

const std::array<TrackEventKind, 13>& trackEventKinds()
{
    static const std::array<TrackEventKind, 13> all = {{
        {text::velocitat, "Velocidad_", &R::provesVelocitat, sprint, "200 mts"},
        {text::mts200, "Mts_200_", &R::proves200m, timed, "200 mts"},
        {text::mts500, "Mts500_", &R::proves500m, timed, "500 mts", 500},
        {text::kilometre, "Kilometre_", &R::provesKilometre, timed, "Kilometro", 1000},
        {text::voltaLlancada, "VueltaLanzada_", &R::provesVoltaLlancada, timed, "Vuelta Lanzada"},
        {text::persecucioIndividual, "Persecucion_Individual_", &R::provesPersecucioIndividual, pursuit},
        {text::persecucioOlimpica, "Persecucion_Olimpica_", &R::provesPersecucioOlimpica, pursuit, "", 200, false},
        {text::puntuacio, "Puntuacion_", &R::provesPuntuacio, pointsRace},
        {text::eliminacio, "Eliminacion_", &R::provesEliminacio, elimination},
        {text::madison, "Madison_", &R::provesMadison, madison},
        {text::keirin, "Keirin_", &R::provesKeirin, keirin},
        {text::velocitatOlimpica, "Velocidad_Olimpica_", &R::provesVelocitatOlimpica, sprint, "200 mts", 200, false},
        {text::scratch, "Scratch_", &R::provesScratch, scratch},
    }};
    return all;
}

const TrackEventKind& kindOfEvent(const QString& clau)
{
    static const TrackEventKind none{{0, u"", u""}, "", nullptr, unknown};
    const TrackEventKind* found = &none;
    for (const TrackEventKind& kind : trackEventKinds())
        if (clau.startsWith(QLatin1String(kind.prefix)) && std::strlen(kind.prefix) > std::strlen(found->prefix))
            found = &kind;
    return *found;
}

bool seedsSprints(const QString& clau)
{
    return kindOfEvent(clau).nombre == &R::proves200m;
}

}
