#include "challenge/reports/jerseys.h"

#include "common/values/names.h"
#include "printing/columns.h"

#include <set>

namespace challenge {

Jersey Jersey::parse(const QString& stored)
{
    return {stored.left(1).toInt(), stored.mid(1)};
}

void Jerseys::handOut(const Jersey& jersey, const QString& label, const std::vector<Candidate>& candidates)
{
    const int rank = jersey.rank > 0 ? jersey.rank : byRank_.empty() ? 1 : byRank_.rbegin()->first + 1;
    const auto isFree = [&](const Candidate& candidate) {
        return std::none_of(byRank_.begin(), byRank_.upper_bound(rank),
            [&](const auto& higher) { return higher.second.dorsal == candidate.dorsal; });
    };
    const auto wearer = std::ranges::find_if(candidates, isFree);
    if (wearer == candidates.end())
        return;
    printing::ReportLine line;
    line.addWords(2, 25, label);
    line.addWords(0, 35, jersey.name);
    line.addFigures(1, 4, QString::number(wearer->dorsal));
    line.addWords(2, 22, wearer->name);
    byRank_.emplace(rank, Wearer{wearer->dorsal, line.text()});
}

void Jerseys::handOut(const Jersey& jersey, const QString& label, const RiderList& list)
{
    std::vector<Candidate> candidates;
    for (size_t row = 0; row < list.size() && row <= byRank_.size(); ++row)
        candidates.push_back({list[row]->dorsal, common::printedName(*list[row].entry)});
    handOut(jersey, label, candidates);
}

void Jerseys::setLeadingTeam(const QString& jersey, const QString& label, const QString& club)
{
    if (jersey.trimmed().isEmpty())
        return;
    printing::ReportLine line;
    line.addWords(2, 25, label);
    line.addWords(0, 36, jersey);
    line.addWords(6, 0, club);
    teamLine_ = line.text();
}

QStringList Jerseys::lines(int most) const
{
    QStringList lines;
    std::set<int> ranks;
    for (const auto& [rank, wearer] : byRank_) {
        ranks.insert(rank);
        if (int(ranks.size()) <= most)
            lines << wearer.line;
    }
    if (!teamLine_.isEmpty())
        lines << teamLine_;
    return lines;
}

}
