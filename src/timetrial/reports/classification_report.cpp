#include "timetrial/reports/classification_report.h"

#include "capture/texts.h"
#include "common/values/names.h"
#include "printing/print_language.h"
#include "printing/race/listing_columns.h"
#include "printing/race/rider_columns.h"
#include "printing/report_lines.h"
#include "racedata/event_race.h"
#include "timetrial/kind_rules.h"
#include "timetrial/texts.h"

#include <algorithm>

namespace timetrial {

using common::Title;
using printing::fittedLeft;
using printing::posaColumnes;
using printing::posaGuions;

namespace {

/// How the race wants club and sponsor printed.
struct ClubColumn {
    Title title;
    int width;
    int ridersWidth; ///< of the line up to the times
    int blanksBeforeTimes;
    int timesRule;
    int timesRuleOfMountainRun;
    int generalRule;
};

constexpr ClubColumn clubColumns[] = {
    {Title::sponsorColumn, 25, 67, 0, 28, 28, 43},
    {Title::clubAndSponsorColumn, 50, 82, 10, 32, 38, 53},
    {Title::abbreviationAndSponsorColumn, 29, 71, 0, 22, 28, 43},
};

/// Of one race.
class Report {
public:
    Report(const Trial& trial, const Classification& ranked, const common::PrintTitles& titles, const Splits& splits)
        : trial_(trial)
        , record_(trial.race().record())
        , ranked_(ranked)
        , titles_(titles)
        , splits_(splits)
        , club_(clubColumns[size_t(record_.printedTeam())])
        , isMountainRun_(!trial.isDownhill() && rules::isMountainRun.holdsFor(trial.race().kind()))
        , hasBonuses_(trial.totalRule().withBonuses && ranked.at.point == 0 && ranked.general == trial.isDownhill())
    {
    }

    QStringList lines() const
    {
        QStringList lines = heading() + (splits_.empty() ? columnTitles() : splitTitles());
        for (const Classified& row : ranked_.rows)
            lines.append(placeOf(row) + whoIs(row) + timesOf(row) + gapAndBonusesOf(row));
        return lines << ""
                     << "  ";
    }

private:
    RaceTime leader() const { return ranked_.rows.front().time; }

    QString title() const
    {
        const int race = ranked_.ofSet ? 0 : ranked_.rows.front().race;
        const platform::Language language = printing::languageOfSheets(trial_.race());
        return u' ' + ranked_.title
            + (race > 0 ? " - " + racedata::nameOfRace(record_, trial_.race().kind(), race, language) : QString());
    }

    /// 0 for teams where the races have other lengths: their riders may be in any of them.
    double kilometres() const
    {
        const auto kmOf = [this](int race) { return racedata::kmOfRace(record_, trial_.race().kind(), race); };
        const double km = kmOf(ranked_.rows.front().race);
        const auto isOther = [&](const racedata::EventRace& race) { return kmOf(race.number) != km; };
        return trial_.isOfTeams() && std::ranges::any_of(racedata::racesToClassify(trial_.race()), isOther) ? 0 : km;
    }

    QStringList heading() const
    {
        if (const auto& event = trial_.track()) {
            if (event->distance().isEmpty())
                return {""};
            return {u' ' + titles_[Title::classificationInCapitals] + " : " + event->title + " (" + event->distance()
                    + ") ",
                ""};
        }
        QStringList lines = {title(), "", u' ' + fittedLeft(record_.titolCursa, 66), ""};
        const double km = kilometres();
        const double speed = leader().cutTo(1000).speedOver(km);
        if (ranked_.at.point == 0 && speed > 0)
            lines += {posaColumnes(1,
                          {{titles_[Title::distance], 16}, {":", 18}, {printing::signedNumber(km), 26},
                              {titles_[Title::km], 30}, {"-", 32}, {titles_[Title::average], 43}, {":", 45},
                              {printing::signedNumber(speed), 53}, {titles_[Title::kmPerHour]}}),
                ""};
        return lines;
    }

    QStringList columnTitles() const
    {
        if (trial_.isOfTeams())
            return {posaColumnes(2,
                        {{titles_[Title::orderColumn], 8}, {titles_[Title::clubAndSponsorColumn], 41},
                            {titles_[Title::time], 58}, {titles_[Title::gapOfRuns]}}),
                posaGuions(2, 67)};

        std::vector<printing::ReportColumn> columns
            = {{titles_[Title::placeColumn], 9}, {titles_[Title::bibColumn], 13}, {titles_[Title::nameColumn], 34}};
        const QString category = titles_[Title::categoryColumn];
        if (trial_.isDownhill()) {
            columns.back().stop = 35;
            columns.insert(columns.end(), {{"Cls", 39}, {category, 46}});
        } else if (isMountainRun_) {
            columns.insert(columns.end(), {{category, 41}, {"Nac.", 46}, {"Año", 52}});
        } else {
            columns.push_back({category, 41});
        }
        columns.push_back({titles_[club_.title]});

        const int width = club_.ridersWidth + (isMountainRun_ ? 11 : 0);
        const int timesRule = ranked_.general ? club_.generalRule
            : isMountainRun_                  ? club_.timesRuleOfMountainRun
                                              : club_.timesRule;
        return {posaColumnes(1, columns).leftJustified(width) + QString(club_.blanksBeforeTimes, u' ') + timeTitles(),
            posaGuions(1, width + (trial_.isDownhill() ? 5 : 0) + timesRule)};
    }

    QString timeTitles() const
    {
        const QString gap = titles_[Title::gapOfRuns];
        if (ranked_.general)
            return posaColumnes(6,
                {{titles_[Title::firstRunColumn], 17}, {titles_[Title::secondRunColumn], 28},
                    {titles_[Title::totalOfRuns], 40}, {gap}});
        if (trial_.track())
            return ("  " + titles_[Title::time]).left(13).leftJustified(14);
        return posaColumnes(trial_.isDownhill() ? 7 : 2, {{titles_[Title::time], 19}, {gap}});
    }

    QStringList splitTitles() const
    {
        const int further = int(splits_.size()) - 1;
        const platform::Language language = printing::languageOfSheets(trial_.race());
        return {posaColumnes(2,
                    {{titles_[Title::orderColumn], 8}, {"Dor.", 13}, {text::nom.in(language), 34}, {"Catg.", 41},
                        {titles_[Title::sponsorColumn], 67}, {text::splitTimesColumn.in(language), 82 + 16 * further},
                        {titles_[Title::finalTimeColumn]}}),
            posaGuions(2, 80) + posaGuions(0, 14 * further + 13)};
    }

    QString placeOf(const Classified& row) const
    {
        const QString late = row.isLate ? titles_[Title::outsideLimitMark] : QString();
        return QString::number(row.place).rightJustified(4) + late.rightJustified(3) + (row.tied ? u'*' : u' ');
    }

    QString clubOf(const Starter& starter) const
    {
        const QString before = record_.byPrintedTeam<QString>({}, starter.club + u'/', starter.abrClub + u'-');
        return fittedLeft(before + starter.publicitat, club_.width);
    }

    QString birthYearOf(const Starter& starter) const
    {
        printing::ClassifiedRace race;
        race.record.dataCursa = record_.dataCursa;
        racedata::Rider rider;
        rider.codiUCI = starter.codiUCI;
        return printing::show::birthYear({race, rider, rider, 1, {}});
    }

    QString whoIs(const Classified& row) const
    {
        const Starter& starter = *row.starter;
        if (trial_.isOfTeams())
            return fittedLeft(starter.name(), 30);
        QString text
            = QString::number(starter.dorsal).rightJustified(4) + u' ' + fittedLeft(common::printedName(starter), 20);
        if (trial_.isDownhill())
            text += u' ' + QString::number(row.inCategory).rightJustified(4);
        text += u' ' + starter.categoria.rightJustified(5) + "  ";
        if (isMountainRun_)
            text += fittedLeft(starter.nacio, 3) + "  " + birthYearOf(starter) + "  ";
        return text + clubOf(starter);
    }

    /// "00:21:07-045"; a downhill leaves the hours out.
    QString printed(RaceTime time) const
    {
        const QString text = time.text() + u'-' + time.textWithThousandths().right(3);
        return trial_.isDownhill() ? text.right(9) : text;
    }

    QString timesOf(const Classified& row) const
    {
        QString text;
        if (ranked_.general) {
            for (const auto run : {row.starter->time({1}), row.starter->time({2})})
                text += "  " + (run ? printed(*run) : "--:--:---");
            return text + "  " + printed(row.time);
        }
        if (ranked_.at.point > 0)
            return u' ' + row.time.textWithThousandths();
        for (const int point : splits_) {
            const auto split = row.starter->time({0, point});
            text += u' ' + (split ? split->textWithThousandths() : "__:__:__:___") + " -";
        }
        return text + (splits_.empty() ? "   " : " ") + printed(row.time);
    }

    /// 0 where no gaps are printed.
    int gapWidth() const
    {
        if (trial_.isDownhill())
            return 12;
        return splits_.empty() && !trial_.track() ? 16 : 0;
    }

    /// In whole seconds, but in a downhill.
    QString gapOf(const Classified& row) const
    {
        if (trial_.isDownhill())
            return row.time == leader() ? QString() : " a " + (row.time - leader()).textWithThousandths().right(9);
        if (&row == &ranked_.rows.front() || gapWidth() == 0)
            return {};
        const auto gap = racedata::Gap::between(leader().text(), row.time.text());
        if (gap.text.isEmpty() && row.time != leader())
            return {};
        return " a " + gap.text.rightJustified(8) + u' ' + gap.unit;
    }

    /// What the printed time has of bonus and penalty stands behind all gaps.
    QString gapAndBonusesOf(const Classified& row) const
    {
        const QString bonuses = printing::bonusAndPenalty(row.starter->bonifTemps, row.starter->penalTemps);
        if (!hasBonuses_ || bonuses.isEmpty())
            return gapOf(row);
        return gapOf(row).leftJustified(gapWidth()) + u' ' + bonuses;
    }

    const Trial& trial_;
    const common::RegistreCursa& record_;
    const Classification& ranked_;
    const common::PrintTitles& titles_;
    const Splits& splits_;
    const ClubColumn& club_;
    bool isMountainRun_;
    bool hasBonuses_; ///< and penalties in its times: in a downhill the total has them, a single run does not
};

}

Splits pointsWithTimes(const Trial& trial)
{
    const auto counts = racedata::comptaPasosIntermedis(trial.starters());
    Splits points;
    for (int point = 1; point <= racedata::intermediatePoints; ++point)
        if (counts[size_t(point - 1)] > 0)
            points.push_back(point);
    return points;
}

QStringList escriureClassificacioCRI(
    const Trial& trial, const Classification& classification, const common::PrintTitles& titles, const Splits& splits)
{
    const std::vector<Classified>& rows = classification.rows;
    QStringList lines;
    racedata::eachGroup(
        rows.size(), [&](size_t a, size_t b) { return rows[a].race == rows[b].race; },
        [&](size_t first, size_t last) {
            Classification ofRace = classification;
            ofRace.rows.assign(rows.begin() + std::ptrdiff_t(first), rows.begin() + std::ptrdiff_t(last) + 1);
            lines += Report(trial, ofRace, titles, splits).lines();
        });
    return lines;
}

}
