#pragma once
#include "printing/classification/classified_race.h"
#include "printing/report_set.h"

#include <map>

namespace printing {

/// The files that one classification writes.
enum class Report {
    general,
    generalReduida,
    uci,
    uciReduida,
    generalCursa, ///< the general classifications once more, kept for each race of an event
    uciCursa,
    premis,
    llistatPremis,
    acta,
    actaCursa,
    podiums,
    fax,
    resum,
    resumCursa, ///< once more, kept for each race of an event
    descensos,
    dosColumnes,
    categories,
    especials,
    passos,
    equips,
    equipsEtapa,
    equips2,
    copaElits,
    copaJuniors,
    copaFemines,
    copaFeminesJuniors,
    excel,
    federacioGeneral,
    federacioCategories,
    formatUci,
    primers,
    puntsEquips,
    dadesCursa,
    pagina,
};

/// The lines of all reports of one race, before anything is written. What one classification
/// adds follows what the others have added.
class LotInformes {
public:
    void add(Report report, const QStringList& lines) { lines_[report] += lines; }
    void add(std::initializer_list<Report> reports, const QStringList& lines);
    void replace(Report report, const QStringList& lines) { lines_[report] = lines; }
    const QStringList& lines(Report report) const;

    /// Prizes listed so far.
    double totalPremis = 0;

private:
    std::map<Report, QStringList> lines_;
};

/// The titles of the races whose prizes are being shared out together; empty or missing when none are.
QString racesSharingPrizes(const common::Folders& folders);

ReportFile fileOf(Report report, const ClassifiedRace& race, const common::Folders& folders);

/// The web page of an event's race, or of the only one, whose number is 0.
QString webPage(int race, const common::Folders& folders);

}
