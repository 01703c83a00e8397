#include "shell/race_folders.h"

#include "common/office/print_folder.h"
#include "common/series/registre_challenge.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "setup/race/new_race.h"
#include "setup/ties/race_rules.h"
#include "shell/race_creation.h"
#include "shell/texts.h"
#include "support/office.h"

namespace shell {

using platform::joined;

class FoldersTest : public test::Office {
protected:
    Place races() const { return Place::of(installation(), List::curses); }
    Place challenges() const { return Place::of(installation(), List::challenges); }
    QString create(const Place& place, const QString& title, QDate day = {2024, 5, 12})
    {
        return platform::nameOf(createRace(installation(), place, title, day));
    }
    QString nameOfChallenge(const QString& folder) const
    {
        return common::RegistreChallenge::read(*platform::readBytes(joined(folder, "Datos de la Challenge.txt")))
            .nomChallenge;
    }
};

TEST_F(FoldersTest, AChosenRaceIsWhatItsFolderSays)
{
    const QString name = create(races(), "Trofeu");
    platform::move(joined(races().folder, name), joined(races().folder, "24-06-01 Gran Trofeu"));
    const auto race = chooseRace(installation(), races(), "24-06-01 Gran Trofeu");
    EXPECT_EQ(race->record().titolCursa, "Gran Trofeu");
    EXPECT_EQ(race->record().dataCursa, "01/06/24");
    EXPECT_EQ(common::Race(installation(), race->folder()).record().titolCursa, "Gran Trofeu");

    announceRace(*race);
    const auto lines = platform::readLines(joined(installation().folders().programa, "xipsAMB\\DadesCursa.txt"));
    EXPECT_EQ(
        lines, QStringList({"C:\\Brunvel\\Pruebas\\24-06-01 Gran Trofeu", QString("Gran Trofeu").leftJustified(66)}));
}

TEST_F(FoldersTest, ARaceOfASeriesHasTheNumberOfItsDay)
{
    const Place challenge = challenges().inside(platform::nameOf(createSeries(installation(), challenges(), "Copa")));
    const QString second = create(challenge, "Segona", {2024, 5, 12});
    create(challenge, "Primera", {2024, 5, 5});
    EXPECT_EQ(chooseRace(installation(), challenge, second)->record().numEtapa, 2);

    // Races of the same day follow their titles.
    const QString road = create(challenge, "Tercera", {2024, 5, 19});
    const auto trial = chooseRace(installation(), challenge, create(challenge, "Crono", {2024, 5, 19}));
    EXPECT_EQ(trial->record().numEtapa, 3);
    EXPECT_EQ(chooseRace(installation(), challenge, road)->record().numEtapa, 4);
    renameRace(*trial, "Ultima");
    EXPECT_EQ(trial->record().numEtapa, 4);
    EXPECT_EQ(chooseRace(installation(), challenge, road)->record().numEtapa, 3);
}

TEST_F(FoldersTest, ARaceThatJoinsAChallengeRanksItsTeamsByTheGroupsThere)
{
    using enum common::TeamRule;
    const struct {
        common::TeamRule there, own, afterwards;
    } cases[] = {
        {groupsByPoints, timesOfThree, groupsByPoints},
        {placesOfThree, groupsByPoints, placesOfThree}, // the groups are left behind
        {placesOfThree, timesOfThree, timesOfThree},
    };
    const auto createWith = [&](const Place& place, const QString& title, common::TeamRule rule, int day) {
        const QString name = create(place, title, {2024, 5, day});
        const auto race = chooseRace(installation(), place, name);
        setup::valorsCursaNova(*race, test::unexpected);
        auto rules = setup::RaceRules::read(*race, test::unexpected);
        rules.teamRule = rule;
        rules.store(*race);
        setup::treuMarcaCursaNova(race->folder());
        return name;
    };
    for (int day = 1; const auto& c : cases) {
        const QString title = QString("Copa %1").arg(++day);
        const Place cup = challenges().inside(platform::nameOf(createSeries(installation(), challenges(), title)));
        createWith(cup, "Prova", c.there, 20);
        const QString name = createWith(races(), "Trofeu", c.own, day);
        platform::move(joined(races().folder, name), joined(cup.folder, name));
        EXPECT_EQ(common::TeamRule(chooseRace(installation(), cup, name)->record().modeEquips), c.afterwards) << day;
    }
}

TEST_F(FoldersTest, WhatCannotBeReadIsNotChosenAndStaysAsItIs)
{
    const QString cut = joined(races().folder, create(races(), "Tallada")) + "\\volta.dat";
    platform::writeBytes(cut, platform::readBytes(cut)->left(5000));
    platform::makeFolder(joined(races().folder, "24-05-13 Buida"));
    const Place inside = challenges().inside("001 Copa");
    const QString inSeries = create(inside, "Prova");
    for (const auto& [place, name] :
        {std::pair(races(), QString("24-05-12 Tallada")), {races(), "24-05-13 Buida"}, {inside, inSeries}}) {
        SCOPED_TRACE(name.toStdString());
        EXPECT_THROW(chooseRace(installation(), place, name), platform::Failure);
    }
    EXPECT_EQ(platform::readBytes(cut)->size(), 5000);
    EXPECT_EQ(platform::fileNames(joined(races().folder, "24-05-13 Buida")), QStringList());
    EXPECT_EQ(platform::fileNames(inside.folder), QStringList());
}

TEST_F(FoldersTest, FolderAndRecordGetTheNewTitleTogetherOrNotAtAll)
{
    create(races(), "Hivern");
    const auto race = chooseRace(installation(), races(), create(races(), "Trofeu"));
    const common::PrintFolder reports(installation());
    reports.markAsOf(race->folder());
    const QString live = joined(installation().folders().programa, "cursaWEB.txt");
    platform::writeLines(live, {race->folder()});
    renameRace(*race, "Trofeu d'Hivern");
    EXPECT_EQ(race->folder(), joined(races().folder, "24-05-12 Trofeu d'Hivern"));
    EXPECT_EQ(race->record().titolCursa, "Trofeu d'Hivern");
    EXPECT_FALSE(reports.isOf(race->folder())) << "they bear the old title";
    EXPECT_EQ(platform::linesIn(live), QStringList(race->folder()));

    for (const char* const title : {"Hivern", "a\\b", "a:b", ""}) {
        SCOPED_TRACE(title);
        EXPECT_THROW(renameRace(*race, title), platform::Failure);
        EXPECT_EQ(race->record().titolCursa, "Trofeu d'Hivern");
        EXPECT_TRUE(platform::exists(race->file("volta.dat")));
    }
    EXPECT_EQ(platform::folderNames(races().folder).size(), 2);
}

TEST_F(FoldersTest, OnlyARaceOfTheListIsDeleted)
{
    const QString name = create(races(), "Trofeu");
    platform::makeFolder(joined(races().folder, "Fotos"));
    EXPECT_THROW(deleteRace(installation(), races(), races().folder), platform::Failure);
    EXPECT_THROW(deleteRace(installation(), races(), joined(races().folder, "Fotos")), platform::Failure);
    const common::PrintFolder reports(installation());
    reports.markAsOf(joined(races().folder, name));
    const QStringList ofTeams = {"Equips_05-12-24_Trofeu.txt", "Inscrits_Equips_05-12-24_Trofeu.txt"};
    for (const QString& file : ofTeams + QStringList("Equips_05-13-24_Trofeu.txt"))
        platform::writeLines(joined(races().folder, file), {"1,Vic,10"});
    deleteRace(installation(), races(), joined(races().folder, name));
    EXPECT_EQ(platform::fileNames(races().folder, "*Equips*"), QStringList("Equips_05-13-24_Trofeu.txt"));
    EXPECT_EQ(platform::folderNames(races().folder), QStringList("Fotos"));
    EXPECT_FALSE(reports.isOf(joined(races().folder, create(races(), "Trofeu")))) << "the reports are the old race's";
}

/// A stage race whose riders are bibs with `retirat`, `etapaRet` and `IRM`.
class StageFoldersTest : public FoldersTest {
protected:
    void SetUp() override
    {
        FoldersTest::SetUp();
        const Place tours = Place::of(installation(), List::voltes);
        tour_ = tours.inside(platform::nameOf(createSeries(installation(), tours, "Volta")));
    }
    QString createOn(int day) { return create(tour_, "Etapa", {2024, 5, day}); }
    void enter(const QString& stage, const QString& riders)
    {
        chooseRace(installation(), tour_, stage)->store({}, [&](platform::Transaction& transaction) {
            insert(transaction, riders);
        });
    }
    void enterStandings(const QString& riders)
    {
        platform::Database standings(joined(tour_.folder, "challenges.mdb"));
        platform::Transaction transaction(standings);
        insert(transaction, riders);
        transaction.commit();
    }
    std::vector<int> withdrawnIn(const QString& stage)
    {
        return chooseRace(installation(), tour_, stage)
            ->database()
            .read("SELECT dorsal FROM master WHERE retirat='R' ORDER BY dorsal", {},
                [](const platform::Row& row) { return row.number(0); });
    }
    void remove(const QString& stage) { deleteRace(installation(), tour_, joined(tour_.folder, stage)); }

    Place tour_;

private:
    static void insert(platform::Transaction& transaction, const QString& riders)
    {
        transaction.run("INSERT INTO master (dorsal,retirat,etapaRet,IRM) VALUES " + riders);
    }
};

TEST_F(StageFoldersTest, WhoLeftAStageStartsInTheNextOnceItIsDeleted)
{
    const QString first = createOn(5), second = createOn(6), third = createOn(7), last = createOn(8);
    enter(first, "(1,'',0,''), (2,'R',1,'')");
    enter(second, "(1,'',0,''), (2,'R',1,'')");
    enter(third, "(1,'',0,''), (2,'R',1,''), (3,'R',3,'')");
    enter(last, "(1,'A',0,''), (2,'R',1,''), (3,'R',3,''), (4,'R',3,'DNS'), (5,'R',4,'')");
    enterStandings("(1,'',0,''), (2,'R',1,''), (3,'R',3,'')");
    remove(third);
    EXPECT_EQ(withdrawnIn(last), std::vector({2, 4, 5})) << "one left before, and two by the jury's hand";
    remove(last);
    const QString anew = createOn(7);
    EXPECT_EQ(withdrawnIn(anew), std::vector({2}));

    remove(first);
    EXPECT_EQ(withdrawnIn(anew), std::vector({2})) << "the second was ridden without him";
    platform::removeFile(joined(tour_.folder, "challenges.mdb"));
    try {
        remove(second);
        FAIL();
    } catch (const platform::Failure& failure) {
        EXPECT_TRUE(failure.message().startsWith(text::stageIsDeletedAlone.with(QString()))) << "it is gone";
    }
    EXPECT_EQ(withdrawnIn(anew), std::vector<int>()) << "nobody has ridden yet";
}

TEST_F(StageFoldersTest, OnceAllRiddenStagesAreDeletedEverybodyStartsInNewOnesToo)
{
    const QString first = createOn(5), second = createOn(6);
    createOn(7);
    enter(first, "(1,'',0,''), (2,'R',1,''), (3,'',0,'')");
    enter(second, "(1,'',0,''), (2,'R',1,''), (3,'R',2,'')");
    enterStandings("(1,'',0,''), (2,'R',1,''), (3,'R',2,''), (4,'R',0,'')");
    remove(first);
    remove(second);
    EXPECT_EQ(withdrawnIn(createOn(8)), std::vector<int>());
}

TEST_F(StageFoldersTest, AStageThatNobodyHasRiddenTakesNoWithdrawalAway)
{
    enter(createOn(5), "(1,'',0,''), (2,'R',1,'')");
    enterStandings("(1,'',0,''), (2,'R',0,'')"); // no general has said yet where he left
    const QString second = createOn(6), third = createOn(8);
    enter(third, "(3,'R',3,'')");
    remove(second);
    remove(createOn(7)); // put in between by mistake
    EXPECT_EQ(withdrawnIn(third), std::vector({2, 3}));
}

TEST_F(FoldersTest, RacesKnowTheNewFolderOfTheirSeries)
{
    for (const char* const name : {"A", "B", "C"})
        createSeries(installation(), challenges(), name);
    platform::makeFolder(joined(challenges().folder, "Fotos"));
    const QString race = create(challenges().inside("003 C"), "Prova");
    const auto toldTo = [&](const QString& series) {
        return platform::readLines(joined(joined(joined(challenges().folder, series), race), "directCopa.txt"));
    };
    platform::writeLines(
        joined(challenges().folder, "003 C\\" + race + "\\directCopa.txt"), {"C:\\Brunvel\\Challenges\\003 C"});

    deleteSeries(installation(), challenges(), joined(challenges().folder, "002 B"));
    EXPECT_EQ(platform::folderNames(challenges().folder), QStringList({"000 A", "001 C", "Fotos"}));
    EXPECT_EQ(toldTo("001 C"), QStringList("C:\\Brunvel\\Challenges\\001 C"));

    const QString renamed = renameSeries(installation(), joined(challenges().folder, "001 C"), "Copa d'Or");
    EXPECT_EQ(renamed, "C:\\Brunvel\\Challenges\\001 Copa d´Or");
    EXPECT_EQ(nameOfChallenge(renamed), "Copa d´Or");
    EXPECT_EQ(toldTo("001 Copa d´Or"), QStringList(renamed));
    EXPECT_THROW(renameSeries(installation(), renamed, "x/y"), platform::Failure);
    EXPECT_THROW(renameSeries(installation(), joined(challenges().folder, "Fotos"), "Copa"), platform::Failure);
    EXPECT_EQ(platform::folderNames(challenges().folder), QStringList({"000 A", "001 Copa d´Or", "Fotos"}));
}

TEST_F(FoldersTest, ReportsStayOnlyForTheRaceTheyAreOf)
{
    const QString report = joined(installation().folders().impresio, "Clasificacion-General.txt");
    platform::writeLines(report, {"1 Vidal"});
    const common::PrintFolder reports(installation());
    reports.markAsOf("C:\\Brunvel\\Pruebas\\24-05-12 Copa, 2a prova");
    reports.clearUnlessOf("C:\\Brunvel\\Pruebas\\24-05-12 Copa, 2a prova");
    EXPECT_TRUE(platform::exists(report));
    reports.clearUnlessOf("C:\\Brunvel\\Pruebas\\24-05-12 Copa");
    EXPECT_FALSE(platform::exists(report));
}

}
