#pragma once
#include "printing/classified_race.h"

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

/// Where a report lies, and how long.
struct ReportFile {
    QString path;
    /// The file stays when other races of the event are classified again.
    bool numbered = false;
    /// It stays with its race when another race's reports take the place of these.
    bool ofTheRace = false;
    /// Holds lines of all races of the event, each race's together.
    bool gathers = false;
};
ReportFile fileOf(Report report, const ClassifiedRace& race, const common::Folders& folders);

}
