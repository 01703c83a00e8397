#pragma once
#include "challenge/reports/jerseys.h"

#include <QStringList>

#include <array>
#include <span>

namespace challenge {

/// The reports that one run writes.
enum class Report {
    general,
    reduced,
    ties,
    generalUci,
    reducedUci,
    tiesUci,
    teams,
    secondTeams,
    podiums,
    specials,
    official,
    prizes,
    summary,
    spreadsheet,
    byPlace, ///< in two columns
    byBib,
};
inline constexpr size_t reportCount = size_t(Report::byBib) + 1;

/// Each holds all classifications of the series, in its own layout.
inline constexpr std::array generalReports
    = {Report::general, Report::reduced, Report::ties, Report::generalUci, Report::reducedUci, Report::tiesUci};

/// In the print folder.
QString fileOf(Report report);

/// The reports of a series while they are written, with what one classification leaves for those behind it.
class LotInformesChallenge {
public:
    QStringList& operator[](Report report) { return lines_[size_t(report)]; }
    const QStringList& operator[](Report report) const { return lines_[size_t(report)]; }
    void add(std::span<const Report> reports, const QStringList& lines);

    Jerseys jerseys;
    double totalPremis = 0; ///< of all prizes listed so far

private:
    std::array<QStringList, reportCount> lines_;
};

}
