#include "racedata/track/event_kinds.h"

#include "setup/texts.h"

#include <cstring>

namespace racedata {

namespace {

using R = common::RegistreCursa;
using Name = Discipline::Name;
using enum Criterion;
using enum ResultPart;

// clang-format off
// Each with its order; what makes a tie; what is shown, typed and printed.
const Discipline sprint{Name::sprint,
    {higherMarks, lessTime, earlierArrival, lowerBib}, {higherMarks, lessTime, earlierArrival},
    {ResultPart::time, arrival}, {ResultPart::time}, {ResultPart::time}};
const Discipline timed{Name::timed,
    {lessTime, earlierArrival, earlierStart, lowerBib}, {fewerLaps, lessTime, earlierArrival},
    {ResultPart::time}, {ResultPart::time}, {ResultPart::time}};
const Discipline pursuit{Name::pursuit,
    {higherMarks, lessTime, earlierArrival, earlierStart, lowerBib}, {higherMarks, fewerLaps, lessTime, earlierArrival},
    {ResultPart::time}, {ResultPart::time}, {ResultPart::time}};
const Discipline pointsRace{Name::points,
    {fewerLaps, morePoints, moreFirsts, moreSeconds, moreThirds, earlierArrival, lowerBib},
    {fewerLaps, morePoints, moreFirsts, moreSeconds, earlierArrival},
    {laps, points, sprintsWon, arrival}, {laps, points}, {laps, points}};
const Discipline madison{Name::madison,
    pointsRace.order, pointsRace.ties,
    pointsRace.shown, pointsRace.typed, pointsRace.printed};
const Discipline elimination{Name::elimination,
    {laterOut, lowerBib}, {laterOut, lowerBib},
    {arrival}, {}, {}};
const Discipline keirin{Name::keirin,
    {higherMarks, earlierArrival, earlierStart}, {higherMarks, earlierArrival},
    {marks, arrival}, {ResultPart::time, laps, points}, {}};
const Discipline scratch{Name::scratch,
    {fewerLaps, lessTime, earlierArrival, lowerBib}, {fewerLaps, lessTime, earlierArrival},
    {laps, ResultPart::time, arrival}, {ResultPart::time, laps}, {ResultPart::time}};
const Discipline unknown{Name::unknown,
    {lessTime, earlierArrival, lowerBib}, {lessTime, earlierArrival},
    {laps, ResultPart::time, arrival}, {ResultPart::time, laps, points}, {}};
// clang-format on

}

const std::array<TrackEventKind, 13>& trackEventKinds()
{
    static const std::array<TrackEventKind, 13> all = {{
        {text::velocitat, "Velocidad_", &R::provesVelocitat, sprint, "200 mts"},
        {text::mts200, "Mts_200_", &R::proves200m, timed, "200 mts"},
        {text::mts500, "Mts500_", &R::proves500m, timed, "500 mts"},
        {text::kilometre, "Kilometre_", &R::provesKilometre, timed, "Kilometro"},
        {text::voltaLlancada, "VueltaLanzada_", &R::provesVoltaLlancada, timed, "Vuelta Lanzada"},
        {text::persecucioIndividual, "Persecucion_Individual_", &R::provesPersecucioIndividual, pursuit},
        {text::persecucioOlimpica, "Persecucion_Olimpica_", &R::provesPersecucioOlimpica, pursuit, "", false},
        {text::puntuacio, "Puntuacion_", &R::provesPuntuacio, pointsRace},
        {text::eliminacio, "Eliminacion_", &R::provesEliminacio, elimination},
        {text::madison, "Madison_", &R::provesMadison, madison},
        {text::keirin, "Keirin_", &R::provesKeirin, keirin},
        {text::velocitatOlimpica, "Velocidad_Olimpica_", &R::provesVelocitatOlimpica, sprint, "200 mts", false},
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
