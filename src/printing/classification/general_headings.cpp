#include "printing/classification/general_headings.h"

#include "printing/kind_rules.h"
#include "printing/race/sections.h"
#include "racedata/event_race.h"

namespace printing {

namespace {

const common::Grup& group(const ClassifiedRace& race)
{
    return race.record.grupOfRace(race.race);
}

/// Where the parts of a line with distance and average speed end.
struct DistanceStops {
    int label, colon, distance, unit, dash, speedLabel, speedColon, speed;
};

QString distanceText(
    const ClassifiedRace& race, double km, double speed, const DistanceStops& stops, Title speedTitle = Title::average)
{
    return posaColumnes(1,
        {{printed(race, Title::distance), stops.label}, {":", stops.colon}, {signedNumber(km), stops.distance},
            {race.titles[Title::km], stops.unit}, {"-", stops.dash}, {printed(race, speedTitle), stops.speedLabel},
            {":", stops.speedColon}, {signedNumber(speed), stops.speed}, {race.titles[Title::kmPerHour]}});
}

/// "  7,5": the tenths are cut, not rounded. The record holds 18.4 as 18.3999996.
QString distance(double km)
{
    const int tenths = int(km * 10 + 1e-3);
    return QString::number(tenths / 10).rightJustified(3) + u',' + QString::number(tenths % 10);
}

struct Counts {
    int entered, classified, outsideLimit;
};

Counts countsOf(const ClassifiedRace& race)
{
    return {race.record.inscrits, race.record.classificats, race.record.foraControl};
}

Counts countsOfLicensed(const ClassifiedRace& race)
{
    using racedata::Status;
    const auto forTheDay = [](const std::vector<racedata::Rider>& riders, Status status) {
        return int(std::ranges::count_if(
            riders, [&](const racedata::Rider& rider) { return rider.retirat == status && !hasLicence(rider); }));
    };
    const std::vector<racedata::Rider> ranked = everyRiderOf(race, race.riders);
    const int classified = forTheDay(ranked, Status::arrived);
    const int outsideLimit = forTheDay(ranked, Status::outsideLimit);
    const int withdrawn
        = forTheDay(race.notClassified, Status::withdrawn) + forTheDay(race.notClassified, Status::notArrived);
    const Counts all = countsOf(race);
    return {all.entered - classified - outsideLimit - withdrawn, all.classified - classified,
        all.outsideLimit - outsideLimit};
}

}

QStringList raceHeading(const ClassifiedRace& race)
{
    const auto& record = race.record;
    if (inBasque(race))
        return {field(race, Title::classificationOfRace, 27, record.titolCursa), "",
            field(race, Title::venue, 27, record.llocCelebracio), field(race, Title::date, 27, record.dataCursa),
            field(race, Title::raceClass, 27, record.claseProva)};
    return {"", field(race, Title::classificationOfRace, 16, record.titolCursa), "",
        field(race, Title::venue, 22, record.llocCelebracio), field(race, Title::date, 22, record.dataCursa),
        field(race, Title::raceClass, 22, record.claseProva)};
}

QStringList countedEventLines(const ClassifiedRace& race)
{
    constexpr int width = 90;
    QStringList lines;
    for (const QString& events : race.countedEvents)
        lines += folded(u' ' + events, width);
    return lines;
}

QStringList distanceLine(const ClassifiedRace& race)
{
    if (group(race).km == 0 || rules::withoutDistance.holdsFor(race.kind))
        return {};
    return {distanceText(race, group(race).km, group(race).mitjana,
        inBasque(race) ? DistanceStops{27, 32, 40, 44, 46, 62, 64, 72}
                       : DistanceStops{22, 24, 32, 36, 38, 49, 51, 59})};
}

QString distanceAndSpeed(const ClassifiedRace& race, double km, double speed)
{
    return distanceText(race, km, speed,
        inBasque(race) ? DistanceStops{22, 24, 30, 34, 36, 50, 52, 60} : DistanceStops{16, 18, 26, 30, 32, 43, 45, 53});
}

bool hasLicence(const racedata::Rider& rider)
{
    return !rider.codiUCI.startsWith("DIA");
}

QStringList officialCounts(const ClassifiedRace& race, Counted counted)
{
    const auto [entered, classified, outsideLimit] = counted == Counted::all ? countsOf(race) : countsOfLicensed(race);
    const auto threeFields = [&](const std::array<std::pair<Title, QString>, 3>& fields) {
        return posaColumnes(1,
            {{race.titles[fields[0].first], 22}, {":", 24}, {fields[0].second, 37}, {race.titles[fields[1].first], 51},
                {":", 53}, {fields[1].second, 66}, {race.titles[fields[2].first], 86}, {":", 88}, {fields[2].second}});
    };
    const auto count = [](int number) { return QString::number(number).rightJustified(4); };
    return {
        threeFields({{{Title::outsideLimit, count(outsideLimit)},
            {Title::withdrawn, count(entered - classified - outsideLimit)}, {Title::entered, signedNumber(entered)}}}),
        threeFields({{{Title::finishers, count(classified)}, {Title::distanceInReport, distance(group(race).km)},
            {Title::averageSpeed, signedNumber(group(race).mitjana)}}}),
    };
}

int classifiedWithLicence(const ClassifiedRace& race)
{
    return countsOfLicensed(race).classified;
}

QStringList officialEvent(const ClassifiedRace& race)
{
    const auto& record = race.record;
    const auto& title = race.titles;
    return {u' ' + title[Title::event] + " : " + record.titolCursa, "",
        posaColumnes(1,
            {{title[Title::date], 22}, {":", 24}, {record.dataCursa, 37}, {title[Title::classInReport], 51}, {":", 53},
                {record.codiClase, 66}, {title[Title::federation], 86}, {":", 88}, {record.federacio}}),
        posaColumnes(1,
            {{title[Title::organiser], 22}, {":", 24}, {record.entitatOrganitzadora, 66}, {title[Title::number], 86},
                {":", 88}, {record.llicenciaClub}})};
}

QStringList officialHeading(const ClassifiedRace& race)
{
    return QStringList{"", QString(47, u' ') + race.titles[Title::officialReport], ""} + officialEvent(race)
        + officialCounts(race, Counted::withLicence) + countedEventLines(race)
        + QStringList{"", QString(49, u' ') + race.titles[Title::classificationInCapitals], ""};
}

QStringList federationHeading(const ClassifiedRace& race)
{
    const auto& record = race.record;
    const QString margin(6, u' ');
    const auto labelled = [&](Title title, const QString& value) {
        return fittedLeft(margin + race.titles[title], 25) + " : " + value;
    };
    return {" ", margin + race.titles[Title::raceResults], " ", labelled(Title::raceName, record.titolCursa),
        labelled(Title::raceType, record.modalitat), labelled(Title::category, record.categoriaCursa),
        labelled(Title::venue, record.llocCelebracio), labelled(Title::date, record.dataCursa), " ",
        margin + race.titles[Title::generalClassification], " "};
}

QStringList podiumHeading(const ClassifiedRace& race)
{
    return QStringList{u' ' + race.record.titolCursa, "",
               inBasque(race) ? distanceAndSpeed(race, group(race).km, group(race).mitjana)
                              : distanceText(race, group(race).km, group(race).mitjana,
                                  {12, 14, 23, 27, 29, 38, 40, 50}, Title::averageOnPodium),
               field(race, Title::date, 16, race.record.dataCursa)}
    + countedEventLines(race) + QStringList{""};
}

QStringList descentHeading(const ClassifiedRace& race)
{
    return {titled(race, Title::classificationOfRace, race.record.titolCursa), "",
        titled(race, Title::date, race.record.dataCursa), ""};
}

QStringList summaryHeading(const ClassifiedRace& race)
{
    QStringList lines = {""};
    const bool areUnderOneTitle = rules::summaryOfEachRace.holdsFor(race.kind);
    if (race.race > 0 && !areUnderOneTitle) // behind a long title the box would cut it off
        lines.prepend(u' ' + racedata::nameOfRace(race.record, race.kind, race.race, race.language));
    if (race.race <= 1 || !areUnderOneTitle)
        lines.prepend(u' ' + race.record.titolCursa.trimmed());
    return lines
        + QStringList{field(race, Title::date, 16, race.record.dataCursa),
            distanceAndSpeed(race, group(race).km, group(race).mitjana), ""};
}

}
