#include "challenge/sheets/rider_sheet.h"

#include "challenge/computation/rider_totals.h"
#include "challenge/paper/figures.h"
#include "challenge/texts.h"
#include "printing/columns.h"
#include "printing/report_lines.h"
#include "results/texts.h"

namespace challenge {

using common::Title;
using printing::blanks;
using printing::oneDecimal;
using printing::ReportLine;

namespace {

QString twoDigits(qint64 number)
{
    return QString::number(number).rightJustified(2, u'0');
}

class RiderSheet {
public:
    RiderSheet(const StandingsPaper& paper, const RiderStanding& rider, Strand strand)
        : paper_(paper)
        , titles_(paper.titles)
        , rider_(rider)
        , strand_(strand)
    {
    }

    QStringList heading() const
    {
        QStringList lines = {u' ' + paper_.settings().nomChallenge, "",
            u' ' + titles_[Title::rider] + "  " + QString::number(rider_.dorsal) + " - " + rider_.nom + " , "
                + rider_.cognom1 + "  " + rider_.cognom2,
            u' ' + titles_[Title::category] + " : " + rider_.categoria + "  -  " + titles_[Title::team] + " : "
                + rider_.publicitat,
            "",
            u' ' + titles_[Title::racesHeld] + " : " + QString::number(paper_.races()) + "  "
                + titles_[Title::afterRaceNumber]};
        if (const int percent = paper_.record.xifraRepte1; percent > 0)
            lines << QStringList{"", text::shaEstarInscritComMinim.in(paper_.language),
                QString::number(racesNeeded(percent, paper_.races())), text::tascor.in(paper_.language),
                text::perClassificarse.in(paper_.language)}
                         .join(u' ');
        return lines << "";
    }

    QStringList times() const
    {
        QStringList lines
            = {blanks(55) + titles_[Title::seriesTimeColumns], blanks(52) + "============  ====== ===== ===== ====="};
        for (size_t race = 0; race < rider_.results.size(); ++race) {
            const RiderResult& result = rider_.results[race];
            ReportLine line;
            line.addWords(1, 50, paper_.standings.races[race].name);
            line.addFigures(1, 12, result.time.text() + u'-' + fraction(result.thousandths));
            line.addFigures(2, 5, oneDecimal(result.placeValue));
            line.addFigures(4, 2, pointsText(result.regularity).rightJustified(2, u'0'));
            line.addFigures(4, 2, twoDigits(result.bonus.seconds()));
            line.addFigures(4, 2, twoDigits(result.penalty.seconds()));
            lines << line.text();
        }
        return lines << ""
                     << "" << total(Title::time, rider_.tempsTotal)
                     << total(Title::hundredths, fraction(rider_.centesimesTotals))
                     << total(Title::sumOfPlaces, oneDecimal(rider_.puntometre));
    }

    QStringList points() const
    {
        QStringList lines = {blanks(58) + titles_[Title::pointsAndPlaceColumns], blanks(58) + "======  ======="};
        for (size_t race = 0; race < rider_.results.size(); ++race)
            lines << lineOf(race);
        const QString sum = pointsText(pointsIn(rider_, strand_));
        return lines << blanks(58) + "======" << blanks(58) + sum.rightJustified(5) << bestResults() << ""
                     << total(ofCategory() ? Title::pointsInCategory : Title::points, sum) << tieBreak();
    }

    QStringList places(int place) const
    {
        const int last = lastPlace(lastPlaceIn(rider_, strand_));
        return {total(Title::placeInLastRace, QString::number(last)), "",
            total(Title::placeInGeneral, QString::number(place))};
    }

private:
    bool ofCategory() const { return strand_ == Strand::category; }

    static QString label(const QString& words) { return u' ' + printing::fittedLeft(words, 31) + ": "; }
    QString total(Title title, const QString& value) const { return label(titles_[title]) + value.rightJustified(8); }

    QString lineOf(size_t race) const
    {
        const RiderResult& result = rider_.results[race];
        ReportLine line;
        line.addWords(1, 55, paper_.standings.races[race].name);
        if (result.outcome == Outcome::classified) {
            line.addFigures(3, 4, pointsText(result.in(strand_).points));
            line.addFigures(5, 4, QString::number(result.in(strand_).place));
        } else {
            const Title why = result.outcome == Outcome::absent ? Title::notEntered
                : result.outcome == Outcome::outsideLimit       ? Title::outsideLimit
                                                                : Title::notClassified;
            line.addWords(ofCategory() ? 3 : 2, ofCategory() ? 15 : 16, titles_[why]);
        }
        const bool classified = result.outcome == Outcome::classified;
        if (!ofCategory())
            line.addWords(classified ? 4 : 2, 1, QString::number(result.numCursa));
        line.addWords(ofCategory() && classified ? 7 : 5, 0, rider_.copa);
        return line.text();
    }

    /// Those that count stand before "--".
    QStringList bestResults() const
    {
        const int counted = paper_.record.racesThatCount(paper_.races());
        QString results;
        int number = 0;
        for (const double points : ordenaMillorsResultats(rider_, paper_.standings.races, strand_))
            results += u' ' + pointsText(points).rightJustified(4, u'0') + (++number == counted ? " -- " : " ");
        return {u' ' + titles_[Title::bestResults] + " : " + QString::number(counted) + "  " + titles_[Title::bestOf]
                + "  " + QString::number(paper_.races()) + "  " + titles_[Title::bestOfRaces],
            results};
    }

    QString tieBreak() const
    {
        const int compared = std::max(paper_.settings().bestPlaces(), 1);
        QString line = label(titles_[Title::bestPlaces] + "  " + QString::number(compared).rightJustified(3) + "  "
            + titles_[Title::places]);
        for (int place = 1; place <= compared; ++place)
            line += twoDigits(rider_.timesPlaced(place, strand_)) + u' ';
        return line;
    }

    const StandingsPaper& paper_;
    const common::PrintTitles& titles_;
    const RiderStanding& rider_;
    Strand strand_;
};

}

QStringList escriuDadesPersonals(const StandingsPaper& paper, const Placed<RiderStanding>& rider, Strand strand)
{
    const RiderSheet sheet(paper, *rider.entry, strand);
    return sheet.heading() + (paper.isByTime() ? sheet.times() : sheet.points()) + sheet.places(rider.place);
}

}
