#pragma once
#include "challenge/paper/standings_paper.h"

#include <map>

namespace challenge {

/// As the settings hold it: a digit for its rank among the jerseys, and its name.
struct Jersey {
    int rank = 0; ///< 1 to 9; 0 for the next one behind those that are handed out
    QString name;

    static Jersey parse(const QString& stored);
};

/// Who wears which jersey. A rider wears one: that of a lower rank goes to the next of its classification.
class Jerseys {
public:
    using Candidate = StandingsPaper::Finisher;

    /// To the first candidate who wears none yet of this rank or a higher one, so the jerseys are handed out in the
    /// order of their ranks. Several may have the same.
    void handOut(const Jersey& jersey, const QString& label, const std::vector<Candidate>& candidates);
    void handOut(const Jersey& jersey, const QString& label, const RiderList& list);
    void setLeadingTeam(const QString& jersey, const QString& label, const QString& club);

    /// The jerseys of the first `most` ranks that somebody wears, and that of the teams.
    QStringList lines(int most) const;

private:
    struct Wearer {
        int dorsal;
        QString line;
    };
    std::multimap<int, Wearer> byRank_;
    QString teamLine_;
};

}
