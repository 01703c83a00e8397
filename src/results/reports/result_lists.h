#pragma once
#include "platform/text/text.h"
#include "printing/classification/classified_race.h"

/// The lists that the classification window shows of a race, as one table.
namespace results {

enum class ResultKind { general, special, retired, teams, secondTeams };

struct ResultList {
    const char* button; ///< its object name
    ResultKind kind;
    platform::Text caption;
    platform::Text tip;
    platform::Text title; ///< above the list
    racedata::Special special = racedata::Special::regularitat;
};
const std::vector<ResultList>& resultLists();

/// Whether the race holds this classification.
bool isHeld(const ResultList& list, const printing::ClassifiedRace& race);

/// Who stands in the list of riders, in its order and with its places.
std::vector<racedata::Rider> ridersOf(const ResultList& list, const printing::ClassifiedRace& race);

/// "Classificació general Clàssica dels Ports"; of several races also which one.
QString titleOf(
    const ResultList& list, const printing::ClassifiedRace& race, platform::Language language = platform::language());

/// "Populars"; empty while everybody is ranked.
QString nameOfThoseChosen(const common::RegistreCursa& record, platform::Language language);

/// What the card of a rider tells beyond his row.
struct RiderFigures {
    std::optional<double> speed; ///< km/h
    QString lapTime; ///< on a circuit
    double prizes = 0;
};
RiderFigures figuresOf(const racedata::Rider& rider, const printing::ClassifiedRace& race);

}
