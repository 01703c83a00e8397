#pragma once
#include "challenge/standings/standings.h"
#include "platform/text/text.h"

#include <map>

/// What riders and clubs have won in several races and series: the running totals in `premios.mdb`.
namespace challenge {

/// The prizes of Rider are those of races; a series' own stand beside them.
struct PrizeWinner : racedata::Rider {
    double premiGeneralCH = 0;
    double premiCategoriaCH = 0;
    double premiCategoria2CH = 0;
    double premiMuntayaCH = 0;
    double premiMetesVolantsCH = 0;
    double premiInterVoltaCH = 0;
    double premiEsprintEspecialCH = 0;
    double premiClasEspecialCH = 0;
    double premiClas1CH = 0;
    double premiClas2CH = 0;
    double premiRegularitatCH = 0;
};

struct PrizeTeam {
    int id = 0;
    QString club;
    QString publicitat;
    double premiClub = 0;
    double premiClubCH = 0;
    double dietas = 0;
};

/// A column of money with its title on paper.
template <class Winner>
struct PrizeColumn {
    double Winner::*prize;
    platform::Text title;
};
const std::vector<PrizeColumn<PrizeWinner>>& prizeColumns();
const std::vector<PrizeColumn<PrizeTeam>>& teamPrizeColumns();
double totalOf(const PrizeWinner& winner);
double totalOf(const PrizeTeam& team);

class PrizeTotals {
public:
    static PrizeTotals read(const platform::Database& database);

    /// The prizes of a race. Who is there already gets his newest name, category and club; the bib stays.
    void acumulaPremisCorredors(const std::vector<racedata::Rider>& riders);
    void acumulaPremisEquips(const std::vector<racedata::Team>& teams);
    /// The series' own prizes, without those of its races.
    void acumulaPremisChallenge(const std::vector<RiderStanding>& riders);
    void acumulaPremisEquipsChallenge(const std::vector<TeamStanding>& teams);

    void store(platform::Transaction& transaction) const;

    const std::vector<PrizeWinner>& winners() const { return winners_; }
    const std::vector<PrizeTeam>& teams() const { return teams_; }

private:
    /// Which of the winners each of them is. Who is entered otherwise than before, as without his second surname, keeps
    /// his entry.
    template <class Riders>
    std::vector<size_t> entriesOf(const Riders& riders);
    PrizeTeam& entryOf(const racedata::Team& team);

    std::vector<PrizeWinner> winners_;
    std::vector<PrizeTeam> teams_;
    std::map<QString, size_t> teamsByKey_;
};

}

namespace racedata {

template <>
const std::vector<ColumnOf<challenge::PrizeWinner>>& columnsOf<challenge::PrizeWinner>();
template <>
const std::vector<ColumnOf<challenge::PrizeTeam>>& columnsOf<challenge::PrizeTeam>();

}
