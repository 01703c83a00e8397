#pragma once
#include "printing/race/lot_informes.h"
#include "printing/race/rider_columns.h"

/// A classification is described by what it adds to each report; one function writes it all.
namespace printing {

inline constexpr int everybody = std::numeric_limits<int>::max();

struct Section {
    std::vector<Report> reports; ///< which get the same lines
    QStringList heading = {};
    RiderText row = {}; ///< none for a section without riders
    int most = everybody; ///< riders from the top
    QStringList closing = {};
    bool (*lists)(const RiderRow&) = nullptr; ///< whom; none for all
};

void write(LotInformes& lot, const std::vector<RiderRow>& riders, const std::vector<Section>& sections);

/// The same riders as a table of the web page; `kind` tells whose points it shows in place of times.
void writeTable(LotInformes& lot, const ClassifiedRace& race, const std::vector<RiderRow>& riders, const QString& title,
    std::optional<racedata::Special> kind = {});

RiderText inColumns(RiderColumns columns);

/// The titles over the columns; in Basque reports a line in Spanish may stand above them.
QString liniaTitolsColumnes(const ClassifiedRace& race, const RiderColumns& columns);
QString spanishTitles(const ClassifiedRace& race, const RiderColumns& columns);

/// A line of the stage summary, which has a border at its right.
QString boxed(const QString& line);

/// " Clasificación : JUNIORS"
QString titled(const ClassifiedRace& race, Title title, const QString& name);

/// " 1er classificat                   : ", before the bib and name of one of the first three.
QString winnerLabel(const ClassifiedRace& race, int number, const QString& what);

/// " Data                : 19/04/26", the colon behind the stop.
QString field(const ClassifiedRace& race, Title title, int stop, const QString& value);

}
