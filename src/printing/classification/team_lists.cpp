#include "printing/classification/team_lists.h"

#include "capture/texts.h"
#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"
#include "printing/columns.h"
#include "printing/kind_rules.h"
#include "printing/race/rider_columns.h"
#include "printing/report_lines.h"
#include "printing/texts.h"
#include "racedata/clubs/same_club.h"
#include "racedata/ranking/points.h"

namespace printing {

namespace {

using racedata::clubKey;
using racedata::Rider;
using racedata::sameClub;
using racedata::Team;

struct TeamBlock {
    QString club;
    QString sponsor;
    QString abbreviation;
    double prize = 0;
    double allowance = 0;
    std::vector<const Rider*> riders;
};

std::vector<TeamBlock> blocksOf(const RidersByTeam& race)
{
    std::vector<TeamBlock> blocks;
    std::map<QString, size_t> known;
    for (const Rider& rider : race.riders) {
        const auto [block, isNew] = known.emplace(clubKey(rider.club), blocks.size());
        if (isNew) {
            const auto team = std::find_if(
                race.teams.begin(), race.teams.end(), [&](const Team& t) { return sameClub(t.club, rider.club); });
            const bool found = team != race.teams.end();
            blocks.push_back({rider.club, rider.publicitat, rider.abrClub, found ? team->premiClub : 0,
                found ? team->dietas : 0, {}});
        }
        blocks[block->second].riders.push_back(&rider);
    }
    return blocks;
}

bool isStageRace(const RidersByTeam& race)
{
    return race.record.isStageRace();
}

bool isRelay(const RidersByTeam& race)
{
    return rules::oneRowForATeam.holdsFor(race.kind);
}

QString nameOf(const Rider& rider)
{
    return fittedLeft(rider.cognom1.trimmed() + u',' + rider.nom, 20);
}

QString bibOf(const Rider& rider)
{
    return QString::number(rider.dorsal).rightJustified(4);
}

QString categoryAndNation(const Rider& rider)
{
    return u' ' + fittedLeft(rider.categoria, 5) + " (" + fittedLeft(rider.nacio, 3) + u')';
}

// ---- Prizes

enum class List { race, series, club };

/// A special classification is ticked, a marked one has a star before its name.
bool isHeld(const QString& mark)
{
    return mark == "S" || mark.startsWith(u'*');
}

bool hasStages(const RidersByTeam& race)
{
    return race.challenge.isByTime() || race.challenge.tipus == "vuelta";
}

/// Amounts in "dietas.prm": places, euros, places, euros.
bool paysAllowance(const RidersByTeam& race, int number)
{
    const auto lines = platform::readItems(platform::joined(race.folder, files::allowances)).value_or(QStringList());
    return platform::leadingNumber(lines.value(number * 2 - 1)) > 0;
}

struct PrizeColumn {
    const char* title;
    double Rider::*prize;
    bool (*inRace)(const RidersByTeam&);
    bool (*inSeries)(const RidersByTeam&);
};

bool never(const RidersByTeam&)
{
    return false;
}

template <int Number>
bool allowance(const RidersByTeam& race)
{
    return paysAllowance(race, Number);
}

template <auto Mark>
bool inRecord(const RidersByTeam& race)
{
    return isHeld(race.record.*Mark);
}

template <auto Mark>
bool inChallenge(const RidersByTeam& race)
{
    return isHeld(race.challenge.*Mark);
}

using R = common::RegistreCursa;
using C = common::RegistreChallenge;

/// Behind the general and the category prize, which are always printed.
const PrizeColumn prizeColumns[] = {
    {"  Reg.", &Rider::premiRegularitat, never, inChallenge<&C::marcaRegularitat>},
    {"  Mont", &Rider::premiMuntaya, inRecord<&R::clasMuntanya>, inChallenge<&C::marcaMuntanya>},
    {"  M.V.", &Rider::premiMetesVolants, inRecord<&R::clasMetesVolants>, inChallenge<&C::marcaMetesVolants>},
    {"  E.S.", &Rider::premiEsprintEspecial, inRecord<&R::clasSprintsEspecials>, inChallenge<&C::marcaEsprints>},
    {"  I.V.", &Rider::premiInterVolta, inRecord<&R::clasInterVolta>, inChallenge<&C::marcaInterVolta>},
    {" Cl.Es", &Rider::premiClasEspecial, inRecord<&R::clasEspecial>, inChallenge<&C::marcaEspecial>},
    {" Clas1", &Rider::premiClas1, inRecord<&R::nomClas1>, inChallenge<&C::nomPrimer1>},
    {" Clas2", &Rider::premiClas2, inRecord<&R::nomClas2>, inChallenge<&C::nomPrimer2>},
    {" Clas3", &Rider::premiClas3, inRecord<&R::nomClas3>, never},
    {" Clas4", &Rider::premiClas4, inRecord<&R::nomClas4>, never},
    {" Dieta", &Rider::premiDieta, allowance<1>, allowance<1>},
    {" Dieta", &Rider::premiDieta2, allowance<2>, allowance<2>},
};

std::vector<const PrizeColumn*> shownColumns(const RidersByTeam& race, List list)
{
    std::vector<const PrizeColumn*> shown;
    for (const PrizeColumn& column : prizeColumns)
        if ((list == List::series ? column.inSeries : column.inRace)(race))
            shown.push_back(&column);
    return shown;
}

/// One list while it is written.
class PrizeList {
public:
    PrizeList(const RidersByTeam& race, List list)
        : race_(race)
        , list_(list)
        , columns_(shownColumns(race, list))
    {
    }

    /// Its total, cents included.
    double addTeam(const TeamBlock& team)
    {
        const QString prizes = money(team.prize).rightJustified(7) + " + " + money(team.allowance).rightJustified(7);
        if (list_ == List::club)
            lines << "";
        else
            lines << posaGuions(1, 85) << "" << team.club.trimmed() + " / " + team.sponsor + "    -----    " + prizes;
        lines << titles();
        if (list_ == List::club)
            lines << rule();
        double total = team.prize + team.allowance;
        printed += total;
        for (const Rider* rider : team.riders) {
            lines << row(*rider);
            total += racedata::totalWon(*rider);
            if (list_ == List::series)
                total += rider->premiRegularitat + wonInStages(*rider);
        }
        lines << "";
        if (list_ == List::club)
            lines << " Premio por equipos : " + prizes;
        lines << u' ' + text::totalPremisRepartitsEquipCursa.in(race_.language) + " : " + twoDecimals(total) + " €"
              << "";
        return total;
    }

    void end()
    {
        if (list_ == List::club)
            lines << rule() << "";
        if (printed > 0)
            lines << "" << posaGuions(0, 89) << u' ' + race_.titles[Title::totalPrizes] + " : " + figure(printed) + " €"
                  << posaGuions(0, 89);
    }

    QStringList lines;
    double printed = 0; ///< of the amounts that stand in the list

private:
    QString titles() const
    {
        const int width = int(whoIs({}).size());
        QString titles = list_ == List::club ? fittedLeft("clas  Dor.    Nombre               Categ", width)
                                             : QString(width, u'=');
        titles += list_ == List::series ? "  General Categ." : "  General  Categ";
        if (list_ == List::series && hasStages(race_))
            titles += "  Etapas";
        for (const PrizeColumn* column : columns_)
            titles += column->title;
        return list_ == List::club ? titles + "     Total" : titles;
    }

    double wonInStages(const Rider& rider) const
    {
        const auto stages = race_.stagePrizes.find(rider.id);
        return !hasStages(race_) || stages == race_.stagePrizes.end() ? 0 : stages->second;
    }

    QString rule() const { return posaGuions(0, 55 + 6 * int(columns_.size()) + 11); }

    /// As wide for everybody.
    QString whoIs(const Rider& rider) const
    {
        const QString bib = isRelay(race_) ? fittedLeft(bibOf(rider) + rider.copa, 9)
            : list_ == List::club
            ? fittedLeft(QString::number(rider.clasificacio).rightJustified(3) + blanks(3) + bibOf(rider), 14)
            : fittedLeft(bibOf(rider), 8);
        const bool withNation = list_ != List::club || isStageRace(race_);
        return bib + nameOf(rider) + (withNation ? categoryAndNation(rider) : u' ' + fittedLeft(rider.categoria, 5));
    }

    QString row(const Rider& rider)
    {
        ReportLine line;
        const QString who = whoIs(rider);
        line.addWords(0, int(who.size()), who);
        double won = 0;
        const auto add = [&](int before, int width, double euros) {
            line.addFigures(before, width, euros == 0 ? "----" : oneDecimal(euros));
            won += euros;
        };
        add(2, 7, rider.premiGeneral);
        add(2, 5, rider.premiCategoria);
        if (list_ == List::series && hasStages(race_))
            add(2, 6, wonInStages(rider));
        for (const PrizeColumn* column : columns_)
            add(1, 5, rider.*column->prize);
        printed += won;
        return list_ == List::club ? line.text() + "  =  " + oneDecimal(won).rightJustified(5) + " €" : line.text();
    }

    const RidersByTeam& race_;
    List list_;
    std::vector<const PrizeColumn*> columns_;
};

// ---- Entries

/// "Name,Surname" of each club's director; five lines for each in the race's folder.
std::map<QString, QString> directors(const RidersByTeam& race)
{
    const auto lines = platform::linesIn(platform::joined(race.folder, files::directors));
    const auto isMissing = [](const QString& name) { return name.isEmpty() || name == "Null" || name == "Nulo"; };
    std::map<QString, QString> names;
    for (qsizetype at = 0; at + 4 < lines.size(); at += 5)
        if (!isMissing(lines[at + 2]))
            names.emplace(
                clubKey(lines[at]), lines[at + 2] + u',' + (isMissing(lines[at + 3]) ? QString() : lines[at + 3]));
    return names;
}

}

QStringList escriureLlistatPremis(const RidersByTeam& race, PrizesOf what)
{
    PrizeList list(race, what == PrizesOf::race ? List::race : List::series);
    const QString& title = what == PrizesOf::race ? race.record.titolCursa : race.challenge.nomChallenge;
    list.lines = {u' ' + race.titles[Title::prizesByTeam], "", u' ' + title, "", ""};
    for (const TeamBlock& team : blocksOf(race))
        list.addTeam(team);
    list.end();
    return list.lines;
}

ClubPrizes premisDelClub(const RidersByTeam& race, const QString& club)
{
    const auto& record = race.record;
    PrizeList list(race, List::club);
    list.lines = {text::cursa.in(race.language) + " : " + record.titolCursa, "",
        text::data.in(race.language) + " :  " + record.dataCursa + blanks(4) + text::llocDeCelebracio.in(race.language)
            + " : " + record.llocCelebracio};
    if (!race.challenge.nomChallenge.isEmpty())
        list.lines << text::trofeu.in(race.language) + " :  " + race.challenge.nomChallenge;

    const auto blocks = blocksOf(race);
    const auto team
        = std::find_if(blocks.begin(), blocks.end(), [&](const TeamBlock& t) { return sameClub(t.club, club); });
    if (team == blocks.end())
        return {list.lines
                + QStringList{"", posaGuions(0, 66), text::equipNoParticipaALaCursa.in(race.language),
                    posaGuions(0, 66), ""},
            0};
    const double euros = list.addTeam(*team);
    list.end();
    return {list.lines, euros};
}

QStringList inscripcioEquips(const RidersByTeam& race)
{
    const auto names = directors(race);
    QStringList lines;
    for (const TeamBlock& team : blocksOf(race)) {
        lines << "" << team.sponsor;
        if (!rules::withoutDirectorInPrizes.holdsFor(race.kind)) {
            const auto director = names.find(clubKey(team.club));
            lines << race.titles[Title::sportsDirector] + " : "
                    + (director == names.end() ? QString() : director->second);
        }
        lines << QString(40, u'=');
        for (const Rider* rider : team.riders) {
            const QString bib = bibOf(*rider) + (isRelay(race) ? fittedLeft(rider->copa, 1) : QString()) + blanks(4);
            const bool hasLeft = isStageRace(race) && rider->retirat == racedata::Status::withdrawn;
            lines << bib + (hasLeft ? posaGuions(0, 31) : nameOf(*rider) + categoryAndNation(*rider));
        }
    }
    return lines;
}

QStringList inscripcioEquipsAmbDirector(const RidersByTeam& race)
{
    const QString title = isStageRace(race) ? race.challenge.nameWithoutNumber() : race.record.titolCursa;
    const QString date = isStageRace(race) ? race.challenge.copiaCursa5 : race.record.dataCursa;
    QStringList lines = {blanks(10) + title, "", blanks(10) + race.titles[Title::dateHeld] + " : " + date, ""};
    if (!isRelay(race))
        lines << blanks(10) + race.titles[Title::teamEntriesWithDirector] << "";

    const auto names = directors(race);
    for (const TeamBlock& team : blocksOf(race)) {
        lines << "";
        if (isRelay(race)) {
            lines << blanks(11) + team.sponsor << posaGuions(11, 53);
            for (const Rider* rider : team.riders)
                lines << blanks(11) + bibOf(*rider) + fittedLeft(rider->copa, 1) + blanks(3)
                        + fittedLeft(rider->llicencia, 12) + blanks(2) + nameOf(*rider) + blanks(8) + rider->categoria;
            continue;
        }
        lines << blanks(12) + team.abbreviation + blanks(8) + team.sponsor << blanks(10) + QString(53, u'=')
              << posaColumnes(10,
                     {{race.titles[Title::wideBibColumn], 23}, {race.titles[Title::nameColumn], 46},
                         {race.titles[Title::licenceColumn]}})
              << posaGuions(10, 53);
        for (const Rider* rider : team.riders)
            lines << blanks(11) + bibOf(*rider) + blanks(8) + nameOf(*rider) + blanks(3)
                    + fittedLeft(rider->llicencia, 12) + blanks(3) + rider->nacio;
        const auto director = names.find(clubKey(team.club));
        lines << blanks(10) + race.titles[Title::sportsDirector] + " :   "
                + (director == names.end() ? QString() : director->second);
    }
    return lines;
}

}
