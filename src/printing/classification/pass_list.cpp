#include "printing/classification/classification_blocks.h"

#include "printing/race/sections.h"
#include "racedata/ranking/passes.h"

#include <algorithm>

namespace printing {

namespace {

constexpr auto words = Fit::words;
constexpr auto figures = Fit::figures;

QString heading(const ClassifiedRace& race, racedata::Special kind)
{
    static const std::map<racedata::Special, Title> titles = {{racedata::Special::muntanya, Title::mountainPasses},
        {racedata::Special::metesVolants, Title::intermediateSprints},
        {racedata::Special::esprintsEspecials, Title::specialSprints},
        {racedata::Special::interVolta, Title::interLapPasses}, {racedata::Special::especial, Title::specialPasses}};
    const QString title = u' ' + race.titles[titles.at(kind)];
    return kind == racedata::Special::especial ? title + u' ' + race.record.nomClasEspecial.toUpper() : title;
}

/// One place of a pass. A bib that nobody has is printed without a name, a place that nobody took without a bib.
struct PlaceRow {
    const PassResult::Place& place;
    const racedata::Rider& rider;
};

QString bib(const PlaceRow& row)
{
    return row.place.dorsal > 0 ? QString::number(row.place.dorsal) : QString();
}

QString uciCode(const PlaceRow& row)
{
    return row.rider.codiUCI;
}

QString name(const PlaceRow& row)
{
    return row.rider.cognom1 + u' ' + row.rider.nom;
}

QString sponsor(const PlaceRow& row)
{
    return row.rider.publicitat;
}

QString points(const PlaceRow& row)
{
    return QString::number(row.place.points);
}

QString pointsWord(const PlaceRow&)
{
    return "pts";
}

QString status(const PlaceRow& row)
{
    switch (row.rider.retirat) {
    case racedata::Status::withdrawn:
        return "Ret.";
    case racedata::Status::notArrived:
        return "No Clas.";
    case racedata::Status::outsideLimit:
        return "FC";
    default:
        return {};
    }
}

const Columns<PlaceRow> won = {{1, 3, figures, points}, {1, 3, words, pointsWord}, {2, 0, words, status}};
const Columns<PlaceRow> shortRow
    = Columns<PlaceRow>{{5, 4, figures, bib}, {2, 20, words, name}, {5, 17, words, sponsor}} + won;
const Columns<PlaceRow> licenceRow
    = Columns<PlaceRow>{{5, 4, figures, bib}, {4, 11, words, uciCode}, {2, 20, words, name}, {2, 17, words, sponsor}}
    + won;

/// Races of an event may have passes of their own on the same road.
QStringList passList(const ClassifiedRace& race, bool withLicences)
{
    std::vector<PassResult> passes = race.passes;
    std::erase_if(
        passes, [&](const PassResult& pass) { return race.race > 0 && pass.race > 0 && pass.race != race.race; });
    std::map<int, const racedata::Rider*> riders; // by id
    for (const racedata::Rider& rider : race.atPasses)
        riders[rider.id] = &rider;

    QStringList lines;
    for (const racedata::PassColumns& columns : racedata::passColumns) {
        if (std::ranges::count(passes, columns.kind, &PassResult::kind) == 0)
            continue;
        if (columns.kind != racedata::Special::muntanya)
            lines << "";
        lines << heading(race, columns.kind) << posaGuions(1, withLicences ? 80 : 71) << "";
        for (const PassResult& pass : passes) {
            if (pass.kind != columns.kind)
                continue;
            lines << QString(5, u' ') + pass.title << (withLicences ? posaGuions(1, 80) : posaGuions(5, 67));
            for (const PassResult::Place& place : pass.places) {
                static const racedata::Rider nobody;
                const auto found = riders.find(place.rider);
                const PlaceRow row = {place, found == riders.end() ? nobody : *found->second};
                lines << rowOf(withLicences ? licenceRow : shortRow, row);
            }
            lines << "";
        }
    }
    return lines;
}

}

void escriurePassos(LotInformes& lot, const ClassifiedRace& race)
{
    const QStringList lines = passList(race, false);
    lot.add(Report::passos, lines);
    if (race.record.isStageRace()) {
        lot.add({Report::general, Report::generalReduida}, lines);
        lot.add({Report::uci, Report::uciReduida}, passList(race, true));
    }
}

}
