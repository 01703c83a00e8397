#include "mtb/reports/classification_report.h"

#include "mtb/kind_rules.h"
#include "platform/text/numbers.h"
#include "printing/race/rider_columns.h"
#include "racedata/ranking/ranking.h"

#include <span>

namespace mtb {

using common::RaceTime;
using printing::fittedLeft;
using printing::posaColumnes;
using printing::posaGuions;

namespace {

/// What stands behind the rider.
enum class Result { time, points, lapsAndTime };

/// The measures that follow from what a race prints of club and sponsor.
struct Layout {
    Title club;
    Title clubBesideCategoryPlace;
    int clubWidth;
    int titlesWidth; ///< of the titles up to the club's, without the place in the category
    std::array<std::array<int, 3>, 3> stops; ///< by Result: margin and stops of its titles
    std::array<int, 3> rule; ///< dashes, by Result
    std::array<int, 3> ruleWithCategoryPlace;
    int podiumRule;
};

// clang-format off
constexpr Layout layouts[] = {
    {Title::sponsorColumn, Title::sponsorColumn, 25, 54,
        {{{12, 24}, {12, 17}, {10, 16, 29}}}, {88, 79, 91}, {93, 79, 102}, 74},
    {Title::clubAndSponsorColumn, Title::sponsorColumn, 40, 66,
        {{{14, 27}, {14, 20}, {13, 17, 30}}}, {106, 89, 106}, {112, 94, 112}, 83},
    {Title::abbreviationAndSponsorColumn, Title::abbreviationAndSponsorColumn, 29, 66,
        {{{3, 16}, {3, 9}, {2, 6, 19}}}, {95, 78, 95}, {101, 78, 101}, 79},
};
// clang-format on

class Table {
public:
    Table(const LapPaper& paper, const Standings& standings, bool categoryPlaces = false)
        : paper_(paper)
        , titles_(paper.titles)
        , timed_(paper.race.timed())
        , riders_(standings.riders)
        , ridden_(riddenLaps(paper.race))
        , categoryPlaces_(categoryPlaces)
        , layout_(layouts[size_t(paper.record().printedTeam())])
    {
    }

    QStringList lines(int firstPlace = 1) const
    {
        QStringList lines = QStringList{QString()} + (timed_.isRelay() ? relayTitles() : columnTitles());
        for (size_t row = size_t(firstPlace - 1); row < riders_.size(); ++row)
            if (!paper_.leavesOut(riders_[row]))
                lines << who(riders_[row]) + resultOf(riders_[row], row == 0);
        return lines << QString();
    }

    QStringList podium(int places) const
    {
        QStringList lines = {posaGuions(1, layout_.podiumRule)};
        for (const Rider& rider : std::span(riders_).first(std::min(size_t(places), riders_.size())))
            if (!paper_.leavesOut(rider) && rider.clasificacio <= places) // the first ones may still be on their way
                lines << who(rider) + "- " + (rider.tempsTotal == common::noTime ? noLapTime : rider.tempsTotal)
                        + (isLapped(rider) ? " - " + titles_[Title::lappedOnPodium] : QString());
        return lines << QString();
    }

private:
    bool isFinal() const { return paper_.race.lapOfRace() >= timed_.laps; }
    bool hasPassPoints() const { return paper_.record().passosIntermedis > 0; }

    /// Else they are legs, or points on the course.
    bool arePassesLaps() const { return !hasPassPoints() && !rules::lapsAreLegs.holdsFor(timed_.kind); }

    /// Whoever lacks only the lap that the leader has just ended may still be on it, unless he was behind before.
    bool isLapped(const Rider& rider) const
    {
        const RiddenLaps ridden = ridden_.value(rider.dorsal);
        const bool wasBehind = !ridden.empty() && ridden.back().lap > int(ridden.size());
        const bool mayBeOnIt = rider.retirat != racedata::Status::arrived && !wasBehind;
        return arePassesLaps() && rider.voltes > (mayBeOnIt ? 1 : 0);
    }

    Result result() const
    {
        if (rules::withSprintsEntry.holdsFor(timed_.kind))
            return Result::points;
        return timed_.laps <= 1 || hasPassPoints() ? Result::time : Result::lapsAndTime;
    }

    QStringList relayTitles() const
    {
        const QString team = posaColumnes(1,
            {{titles_[Title::placeColumn], 7}, {titles_[Title::bibColumn], 12},
                {titles_[Title::clubAndSponsorColumn]}});
        return {fittedLeft(team, 38) + lapsAndTimeTitles({1, 5, 18}), posaGuions(1, 66)};
    }

    QString lapsAndTimeTitles(const std::array<int, 3>& stops) const
    {
        return posaColumnes(stops[0],
            {{titles_[Title::lapsBehind], stops[1]}, {titles_[Title::time], stops[2]}, {titles_[Title::gapColumn]}});
    }

    QString resultTitles() const
    {
        const auto& stops = layout_.stops[size_t(result())];
        if (result() == Result::lapsAndTime)
            return lapsAndTimeTitles(stops);
        const auto [first, second] = result() == Result::time ? std::pair(Title::time, Title::gapColumn)
                                                              : std::pair(Title::lapsColumn, Title::pointsOfPointsRace);
        return posaColumnes(stops[0], {{titles_[first], stops[1]}, {titles_[second]}});
    }

    QStringList columnTitles() const
    {
        const QString place = titles_[Title::placeColumn];
        const QString name = titles_[Title::nameColumn];
        const QString category = titles_[Title::categoryColumn];
        const printing::ReportColumn bib{titles_[Title::bibColumn], 11};
        const QString rider = categoryPlaces_
            ? posaColumnes(1,
                {{place, 7}, bib, {name, 34}, {place + u'-', 38}, {category, 46},
                    {titles_[layout_.clubBesideCategoryPlace]}})
            : posaColumnes(1, {{place, 7}, bib, {name, 32}, {category, 40}, {titles_[layout_.club]}});
        const auto& rules = categoryPlaces_ ? layout_.ruleWithCategoryPlace : layout_.rule;
        return {fittedLeft(rider, layout_.titlesWidth + (categoryPlaces_ ? 6 : 0)) + resultTitles(),
            posaGuions(1, rules[size_t(result())])};
    }

    QString who(const Rider& rider) const
    {
        const QString place = rider.tempsTotal.trimmed().isEmpty()
            ? " "
            : rightIn(4, rider.clasificacio) + (rider.exequo == u'*' ? " *" : "  ");
        const QString line = place + rightIn(4, rider.dorsal);
        if (timed_.isRelay())
            return line + "  " + fittedLeft(rider.publicitat, 26);
        const QString beforeSponsor
            = paper_.record().byPrintedTeam<QString>({}, rider.club.trimmed() + u'/', rider.abrClub.trimmed() + u'/');
        return line + u' ' + nameCell(rider) + u' ' + (categoryPlaces_ ? rightIn(4, rider.ClasCat) + "  " : QString())
            + printing::fittedRight(rider.categoria, 5) + u' ' + fittedLeft(rider.competicion, 1) + u' '
            + fittedLeft(beforeSponsor + rider.publicitat.trimmed(), layout_.clubWidth);
    }

    /// At the end a lapped rider gets the time that all his laps would have taken him, unless they are legs.
    std::optional<RaceTime> timeOf(const Rider& rider) const
    {
        const auto time = RaceTime::stored(rider.tempsTotal);
        const int due = timed_.lapsDue(rider);
        if (time && rider.voltes > 0 && rider.voltes < due && isFinal() && arePassesLaps()) {
            const RaceTime ridden = RaceTime::storedOrZero(rider.temps);
            return *time + ridden.scaled(due, due - rider.voltes) - ridden; // penalty and bonuses are not stretched
        }
        return time;
    }

    QString gapOf(const Rider& rider) const
    {
        const auto gap
            = racedata::Gap::between(common::storedText(timeOf(riders_.front())), common::storedText(timeOf(rider)));
        if (gap.unit.isEmpty())
            return {};
        const auto figures = gap.text.size();
        const Title unit = figures == 0 ? Title::sameTime
            : figures <= 2              ? Title::seconds
            : figures <= 5              ? Title::minutes
                                        : Title::hours;
        return " a " + gap.text.rightJustified(8) + u' ' + titles_[unit];
    }

    QString resultOf(const Rider& rider, bool isFirst) const
    {
        if (rider.tempsTotal.trimmed().isEmpty())
            return {};
        const QString laps = QString::number(rider.voltes).rightJustified(2, u'0');
        if (result() == Result::points)
            return "   " + laps + "   " + rightIn(3, rider.puntos);

        const auto time = timeOf(rider);
        QString line = (result() == Result::time ? QString() : u' ' + laps) + "  " + (time ? time->text() : noLapTime);
        if (time && rider.voltes <= 0 && rules::alwaysWithThousandths.holdsFor(timed_.kind))
            line += u'-' + QString::number(rider.centesimesTotals).rightJustified(3, u'0');
        if (!isFinal() && isLapped(rider))
            return line + u' ' + titles_[Title::lapped];
        const bool isComparable = isFinal() || rider.voltes <= 0 || rider.voltes == riders_.front().voltes;
        return isFirst || !isComparable ? line : line + gapOf(rider);
    }

    const LapPaper& paper_;
    const common::PrintTitles& titles_;
    const TimedRace& timed_;
    const std::vector<Rider>& riders_;
    const LapsByBib ridden_;
    bool categoryPlaces_;
    const Layout& layout_;
};

QString labelled(const LapPaper& paper, Title label)
{
    return fittedLeft(u' ' + paper.titles[label], 12);
}

/// None without a speed.
QStringList distanceLine(const LapPaper& paper, const QString& km, double speed)
{
    return speed > 0 ? QStringList{labelled(paper, Title::distance) + paper.distanceAndSpeed(km, speed)}
                     : QStringList();
}

QStringList headingOf(const LapPaper& paper, const Standings& standings, const QString& typedKm)
{
    const auto speedOver = [&](double km) { return averageSpeed(paper.race.timed(), standings.riders.front(), km); };
    QStringList lines = {u' ' + standings.title, {}, labelled(paper, Title::date) + " : " + paper.record().dataCursa};
    if (!typedKm.isEmpty()) {
        lines.first() += " -- " + typedKm + "  " + paper.titles[Title::km];
        return lines + distanceLine(paper, typedKm, speedOver(platform::parseDecimal(typedKm).value_or(0)));
    }
    // The general classification has a speed only where all ride the same distance.
    if (standings.velocitatMitjana == 0 && standings.view.isRanking() && paper.record().grup(2).km == 0) {
        const double km = kmOf(paper.race.timed(), standings.riders.front());
        return lines + distanceLine(paper, printing::figure(km), speedOver(km));
    }
    return lines + distanceLine(paper, printing::figure(standings.kmClassificacio), standings.velocitatMitjana);
}

}

QStringList escriureClassificacioBTT(
    const LapPaper& paper, const Standings& standings, const ClassificationRequest& request)
{
    if (request.firstPlace > int(standings.riders.size()))
        return {};
    const QStringList heading = request.firstPlace == 1 ? headingOf(paper, standings, request.typedKm) : QStringList();
    return heading + Table(paper, standings, request.categoryPlaces).lines(request.firstPlace)
        + QStringList{u' ' + standings.textClassificats};
}

QStringList classificationBlock(const LapPaper& paper, const Standings& standings, const QString& heading)
{
    return QStringList{u' ' + heading, posaGuions(1, int(heading.size()))}
    + distanceLine(paper, printing::figure(standings.kmClassificacio), standings.velocitatMitjana)
        + Table(paper, standings).lines();
}

QStringList podiumBlock(const LapPaper& paper, const Standings& standings, const QString& heading, int places)
{
    return QStringList{u' ' + heading} + Table(paper, standings).podium(places);
}

}
