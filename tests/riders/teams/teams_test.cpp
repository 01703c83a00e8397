#include "racedata/clubs/clubs.h"
#include "racedata/clubs/saved_teams.h"
#include "racedata/clubs/team_table.h"
#include "riders/entry/club_search.h"
#include "riders/teams/team_listings.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "riders/exchange/keyed_files.h"
#include "support/office.h"

namespace racedata {

namespace {

using common::Change;
using platform::Transaction;

class Teams : public test::Office {
protected:
    static std::vector<Team> teamsOf(common::Race& race)
    {
        return readRows<Team>(race.database(), "equips", allColumns<Team>(), "ORDER BY club");
    }

    static QStringList told(const std::vector<Team>& teams)
    {
        QStringList all;
        for (const Team& team : teams)
            all.append(QString("%1 %2 %3").arg(team.dorsal).arg(team.club).arg(team.numeroCorredors));
        return all;
    }
};

}

TEST_F(Teams, TheTableFollowsTheRiders)
{
    const auto race = this->race(7);
    race->store(Change::riders, [&](Transaction& transaction) {
        gravaEquips(transaction, *race);
        EXPECT_EQ(told(teamsOf(*race)),
            QStringList({"1 C.C. Montclar 1", "2 C.C. Vallverd 2", "3 P.C. Sant Martí 1", "4 U.C. Riudecols 2",
                "5 U.E. Serrallonga 1"}));
        canviaClub(transaction, "master", "P.C. Sant Martí", "C.C. Montclar");
        canviaClub(transaction, "master", "u.c. riudecols", "À l'Abast");
        canviaClub(transaction, "master", "", "Nobody");
        gravaEquips(transaction, *race);
        EXPECT_EQ(told(teamsOf(*race)),
            QStringList({"1 C.C. Montclar 2", "2 C.C. Vallverd 2", "5 U.E. Serrallonga 1", "6 À l´Abast 2"}));
        transaction.run("DELETE FROM master");
        gravaEquips(transaction, *race);
        EXPECT_TRUE(teamsOf(*race).empty()) << "clubs without riders must not be ranked";
    });
}

TEST_F(Teams, AClubHasOneRowHoweverItsRidersWriteIt)
{
    const auto race = this->race(4);
    const QStringList clubs = {"Sant Marcel·lí", "SANT MARCEL·LÍ", "Sant Marcelli", "sant marcellí"};
    race->store(Change::riders, [&](Transaction& transaction) {
        for (int i = 0; i < 4; ++i)
            posaCamp(transaction, "master", "club", clubs[i], Condition::rider(i + 1));
        gravaEquips(transaction, *race);
        EXPECT_EQ(posaPublicitat(transaction, "master", "SANT MARCELLI", {}, "Forn"), 4);
    });
    EXPECT_EQ(told(teamsOf(*race)), QStringList("1 Sant Marcel·lí 4"));
}

TEST_F(Teams, OlderFilesOfDirectorsSayNullForNothing)
{
    const auto race = this->race(1);
    platform::writeLines(race->file("Directors.txt"), {"C.C. Vallverd", "Null", "Nulo", "Puig", "600"});
    race->store(Change::riders, [&](Transaction& transaction) { gravaEquips(transaction, *race); });
    const Team team = teamsOf(*race).at(0);
    EXPECT_EQ(QStringList({team.llicencia, team.nomDirector, team.cognomDirector}), QStringList({"", "", "Puig"}));
}

TEST_F(Teams, DirectorsAndResultsOutliveTheirTable)
{
    const auto race = this->race(5);
    race->store(Change::riders, [&](Transaction& transaction) {
        gravaEquips(transaction, *race);
        posaCamp(transaction, "equips", "cognomDirector", "Puig, fill", Condition::equal("club", "C.C. Vallverd"));
        posaCamp(transaction, "equips", "mobilDirector", "600", Condition::equal("club", "U.E. Serrallonga"));
        posaCamp(transaction, "equips", "puntsChallenge", 12, Condition::equal("club", "U.E. Serrallonga"));
        desaDirectors(transaction, race->file("Directors.txt"));
        canviaClub(transaction, "master", "C.C. Montclar", "A new one");
        gravaEquips(transaction, *race);
    });
    const auto teams = teamsOf(*race);
    ASSERT_EQ(teams.size(), 5);
    EXPECT_EQ(teams[1].cognomDirector, "Puig, fill");
    EXPECT_EQ(teams[1].publicitat, "Taller Vallverd");
    EXPECT_EQ(teams[1].nomDirector, "");
    EXPECT_EQ(teams[4].mobilDirector, "600");
    EXPECT_EQ(teams[4].puntsChallenge, 12) << "the series counts what the race has given";
}

TEST_F(Teams, AClubRegisteredAfterTheClassificationHasItsRidersWhereNoTeamsAreRanked)
{
    const struct {
        const char* what;
        int senseClasEquips, prolog;
        QStringList teams;
    } cases[] = {
        {"ranked", 0, 0, {"2 A new one 0", "1 C.C. Vallverd 1"}},
        {"not ranked", 1, 0, {"2 A new one 1", "1 C.C. Vallverd 1"}},
        {"a prologue counts those with which its series begins", 1, 1, {"2 A new one 0", "1 C.C. Vallverd 1"}},
    };
    for (const auto& c : cases) {
        const auto race = this->race(2);
        race->changeRecord([&](common::RegistreCursa& record) {
            record.senseClasEquips = c.senseClasEquips;
            record.prolog = c.prolog;
        });
        race->store(Change::riders, [&](Transaction& transaction) {
            canviaClub(transaction, "master", "U.C. Riudecols", "");
            gravaEquips(transaction, *race);
            posaCamp(transaction, "master", "clasificacio", 1, Condition::rider(1));
            posaCamp(transaction, "master", "club", "A new one", Condition::rider(2));
            gravaEquips(transaction, *race);
        });
        EXPECT_EQ(told(teamsOf(*race)), c.teams) << c.what;
    }
}

TEST_F(Teams, ListsCountTheRidersInCompetition)
{
    const auto race = this->race(7);
    for (const auto& [licences, teams] : {std::pair("P", QStringList({"2 C.C. Vallverd 1", "4 U.C. Riudecols 2"})),
             std::pair("F",
                 QStringList({"1 C.C. Montclar 1", "2 C.C. Vallverd 2", "3 P.C. Sant Martí 1", "4 U.C. Riudecols 2",
                     "5 U.E. Serrallonga 1"}))}) {
        race->changeRecord([&](common::RegistreCursa& record) { record.tipusLlicencies = licences; });
        race->store(Change::riders, [&](Transaction& transaction) {
            posaCamp(transaction, "master", "competicion", "P", {"dorsal IN (1,3,4,5)", {}});
            gravaEquips(transaction, *race);
        });
        EXPECT_EQ(told(equipsInscrits(*race)), teams) << licences;
    }
}

TEST_F(Teams, ARenamedClubKeepsWhatTheRaceKnowsOfIt)
{
    const std::shared_ptr<common::Race> race = this->race(5);
    const riders::RiderTable table(race);
    const QStringList teamTimes = {" 1 ", "C.C. Vallverd", " 1 ", " 7 ", " 3 ", "00:03:00", "", "", " 0 ", " 0 "};
    platform::writeLines(race->file("ravodEquips.dat"), teamTimes);
    platform::writeLines(race->file("puntsAdEquips.pts"), {"\"C.C. Vallverd\"", " 5 "});
    platform::writeLines(race->file("Directors.txt"), {"C.C. Vallverd", "", "Pere", "Puig", "600"});
    race->changeRecord([](common::RegistreCursa& record) { record.tipusCompeticio = "VOLTES"; });
    race->store(Change::riders, [&](Transaction& transaction) { gravaEquips(transaction, *race); });
    const QString laterStage = platform::joined(platform::folderOf(race->folder()), "28-12-31 Reina");
    platform::makeFolder(laterStage);
    platform::copyFile(race->database().path(), platform::joined(laterStage, "cursa.mdb"));
    platform::copyFile(race->file("Directors.txt"), platform::joined(laterStage, "Directors.txt"));
    const auto rename = [&](const QString& from, const QString& to) {
        race->store(Change::riders, [&](Transaction& transaction) { canviaClub(transaction, table, from, to); });
        race->store(Change::riders, [&](Transaction& transaction) { gravaEquips(transaction, *race); });
        QString found;
        for (const Team& team : teamsOf(*race))
            if (!team.cognomDirector.isEmpty())
                found += QString("%1 %2 %3").arg(team.club, team.cognomDirector).arg(team.puntsAdicionals);
        return found;
    };
    EXPECT_EQ(rename("C.C. Vallverd", "Penya Nova"), "Penya Nova Puig 5");
    EXPECT_EQ(platform::readLines(race->file("ravodEquips.dat"))->value(1), "Penya Nova");
    EXPECT_EQ(platform::readLines(platform::joined(laterStage, "Directors.txt"))->value(0), "Penya Nova");
    EXPECT_EQ(platform::Database(platform::joined(laterStage, "cursa.mdb"))
                  .number("SELECT count(*) FROM equips WHERE club IN (SELECT club FROM master) AND club='Penya Nova'"),
        1);
    EXPECT_EQ(rename("Penya Nova", "C.C. Vallverd"), "C.C. Vallverd Puig 5");
    EXPECT_EQ(platform::readLines(race->file("ravodEquips.dat")), teamTimes);
    EXPECT_EQ(rename("C.C. Montclar", "C.C. Vallverd"), "C.C. Vallverd Puig 5") << "the club that it joins has its own";
}

TEST_F(Teams, AdditionalPointsFindClubsWhoseNamesHoldCommasAndQuotes)
{
    const auto race = this->race(2);
    const QString comma = "Penya, Grup", quotes = "C.C. \"Unió\"";
    race->store(Change::riders, [&](Transaction& transaction) {
        posaCamp(transaction, "master", "club", comma, Condition::rider(1));
        posaCamp(transaction, "master", "club", quotes, Condition::rider(2));
    });
    const QStringList files[] = {
        {comma, " 5 ", quotes, " 3 "}, // as older programs have written it
        {"\"Penya, Grup\"", " 5 ", "\"C.C. \"\"Unió\"\"\"", " 3 "},
    };
    for (const QStringList& lines : files) {
        platform::writeLines(race->file("puntsAdEquips.pts"), lines);
        race->store(Change::riders, [&](Transaction& transaction) { gravaEquips(transaction, *race); });
        for (const Team& team : teamsOf(*race))
            EXPECT_EQ(team.puntsAdicionals, team.club == comma ? 5 : 3) << lines.join(u' ').toStdString();
    }
}

TEST_F(Teams, AClubIsTheSameInCapitalsAndBeyondWhatIsStoredOfItsName)
{
    const auto race = this->race(2);
    const QString longName = "Club Ciclista Peñalmena de Dalt";
    platform::writeLines(race->file("Directors.txt"), {"Club Ciclista Peñalmena d", "", "Pere", "Puig", "600"});
    race->store(Change::riders, [&](Transaction& transaction) {
        posaCamp(transaction, "master", "club", "C.C. PEÑALMENA", Condition::rider(1));
        posaCamp(transaction, "master", "club", "CLUB CICLISTA PEÑALMENA D", Condition::rider(2));
        EXPECT_EQ(canviaClub(transaction, "master", "c.c. peñalmena", longName.toUpper()), 1);
        EXPECT_EQ(posaPublicitat(transaction, "master", longName, {}, "Forn"), 2);
        gravaEquips(transaction, *race);
    });
    EXPECT_EQ(ridersOf(*race)[0].club, ridersOf(*race)[1].club);
    ASSERT_EQ(teamsOf(*race).size(), 1);
    EXPECT_EQ(teamsOf(*race)[0].cognomDirector, "Puig");
}

TEST_F(Teams, ListingsKeepTheirColumns)
{
    const auto race = this->race(0);
    const auto titles = common::PrintTitles::read(installation().folders().catala);
    std::vector<Team> teams(2);
    teams[0].club = "C.C. Vallverd";
    teams[0].publicitat = "Taller";
    teams[0].numeroCorredors = 9;
    teams[0].nomDirector = "Joan";
    teams[0].cognomDirector = "Puig";
    teams[0].mobilDirector = "600";
    teams[1].club = "U.C. Riudecols";
    teams[1].numeroCorredors = 100;
    const riders::TeamListings listings
        = riders::teamListings(teams, race->record(), titles, platform::Language::spanish);
    EXPECT_EQ(listings.equips[1], " Cursa               : Cursa de prova");
    EXPECT_EQ(listings.equips[6], QString(" C.C. Vallverd - Taller").leftJustified(53) + "  9   Inscrits");
    EXPECT_EQ(listings.equips[7], QString(" U.C. Riudecols - ").leftJustified(53) + " 100   Inscrits");
    EXPECT_EQ(listings.mobils[6],
        QString(" C.C. Vallverd - Taller").leftJustified(53) + ": " + QString("Puig,Joan").leftJustified(30)
            + " , 600");
    EXPECT_EQ(listings.equips.last(), " Número de Equipos : 2");

    riders::llistatsInscripcioEquips(*race, teams);
    const QString list
        = platform::joined(installation().folders().cursa, "Inscrits_Equips_04-19-26_Cursa de prova.txt");
    EXPECT_EQ(platform::readLines(list), QStringList({"C.C. Vallverd ,  9", "U.C. Riudecols , 100"}));

    riders::desaEquipsCopa(installation(), teams);
    const QString cup = platform::joined(installation().folders().masters, "equips copa tarvenca.txt");
    EXPECT_EQ(platform::readItems(cup), QStringList({"C.C. Vallverd", "Taller", "U.C. Riudecols", ""}));
}

TEST_F(Teams, EachRiderOfASharedBibGetsHisOwnClubBack)
{
    const auto race = this->race(4);
    const QString path = race->file("clubs.txt");
    race->store(Change::riders, [&](Transaction& transaction) {
        posaCamp(transaction, "master", "dorsal", 0, {"id<4", {}});
        posaCamp(transaction, "master", "club", "Vallverd, S.L.", Condition::rider(2));
        const auto before = ridersOf(*race);
        desaPerDorsal(transaction, "master", TeamText::club, path);
        posaCamp(transaction, "master", "club", "ESP");
        EXPECT_EQ(posaPerDorsal(transaction, "master", TeamText::club, path), 4);
        EXPECT_EQ(ridersOf(*race), before);
    });
}

TEST_F(Teams, SponsorsComeBackForTheClubsOfTheList)
{
    const auto race = this->race(10);
    const QString path = race->file("prova.pbl");
    const common::CategorySet elite({"ELITE"});
    race->store(Change::riders, [&](Transaction& transaction) {
        posaCamp(transaction, "master", "categoria", "ELITE", {"id IN (2,6)", {}});
        posaCamp(transaction, "master", "publicitat", "", {"id IN (1,4)", {}});
        posaCamp(transaction, "master", "club", "NO CLUB", Condition::rider(2)); // has his sponsor to himself
        desaClubsCategories(transaction, "master", elite, path);
        EXPECT_EQ(platform::readLines(path)->first(), "4");
        posaCamp(transaction, "master", "publicitat", "");
        posaCamp(transaction, "master", "publicitat", "Forn", Condition::rider(4));
    });
    const auto& format = riders::imports::sponsorsOfClubs;
    const riders::ImportTarget target{"master", {.kind = {}, .categories = elite}};
    EXPECT_EQ(runImport(race->database().path(), format, format.read(path), target).taken, 4);
    race->store(Change::riders, [&](Transaction& transaction) {
        EXPECT_EQ(posaClubIMarca(transaction, "master", "Taller Vallverd", {}), 2);
        EXPECT_EQ(posaClubIMarca(transaction, "master", "Forn", {}), 1);
        EXPECT_EQ(posaClubIMarca(transaction, "master", "", {}), 0);
    });
    EXPECT_EQ(ridersOf(*race)[0].club, "Taller Vallverd");
    EXPECT_EQ(ridersOf(*race)[0].fecha, "*");
}

}
