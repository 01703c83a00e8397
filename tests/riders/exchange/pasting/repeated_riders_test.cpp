#include "riders/exchange/exchange_fixture.h"
#include "riders/texts.h"

namespace riders {

TEST_F(Exchange, RidersWhoArePastedAgainAreCounted)
{
    const ImportLines rows = linesOf("Cognoms\tNom\tDNI-lletra\nMas Puig\tPau\t12345678Z\nRoca\tOna\t\n", u'\t');
    const auto again = [&] { return imports::pastedAgain(race_->database().path(), rows, {"master"}); };
    EXPECT_EQ(again(), 0);
    EXPECT_TRUE(runImport(race_->database().path(), imports::pastedRows, rows, {"master"}).remarks.empty());
    EXPECT_EQ(again(), 2);
    const ImportReport twice = runImport(race_->database().path(), imports::pastedRows, rows, {"master"});
    ASSERT_EQ(twice.remarks.size(), 2u);
    EXPECT_EQ(twice.remarks[1].why, text::lineIsListedTwice) << "Ona has no number";

    ImportLines more = linesOf("Cognoms\tNom\tDNI-lletra\nMas Puig\tPau\t12345678Z\nRoca\tOna\t\nRoca\tJan\t\n", u'\t');
    const ImportReport added = runImport(race_->database().path(), imports::pastedNewcomers, more, {"master"});
    EXPECT_EQ(added.taken, 1) << "the brother";
    ASSERT_EQ(added.leftOut.size(), 2u);
    EXPECT_EQ(added.leftOut[0].why, text::lineIsEntered);
}

TEST_F(Exchange, NewcomersAreNotTakenForWhoeverIsListedNorEnteredTwice)
{
    addHolders("master",
        {{.nom = "Nil", .cognom1 = "Roca", .categoria = "ELITE", .llicencia = "CT5001", .DNI = "30000010R"},
            {.nom = "Joan", .cognom1 = "Roca", .categoria = "ELITE", .llicencia = "CT5002", .DNI = "30000011W"},
            {.nom = "Joan", .cognom1 = "Roca", .categoria = "ELITE", .llicencia = "CT5003", .DNI = "30000012A"}});
    const struct {
        const char* what;
        QString listed;
        const char* sinceThen;
        QString rows;
        int newcomers;
    } cases[] = {
        {"a sister with her mother's number", "Ona\tMas Puig\t30000007H", "", "Mar\tMas Puig\t30000007H", 1},
        {"a twin", "Ona\tMas Puig\t30000007H\t2015", "", "Mar\tMas Puig\t30000007H\t2015", 1},
        {"no number", "Ona\tMas\t00000000T", "", "Pau\tRoca\t00000000T\nJan\tVila\t0", 2},
        {"father and son", "Pau\tMas\t\t1975", "", "Pau\tMas\t\t2009\nPau\tMas\t\t1975", 1},
        {"a number was put right", "Pau\tMas\t30000007H", "DNI='30000008'", "Pau\tMas\t30000007H", 0},
        {"his number, but not his licence of the master", "Nil\tRoca\t30000010R", "DNI='30000008'",
            "Nil\tRoca\t30000010R", 0},
        {"his number, but not his birth date", "Pau\tMas\t30000007H\t5/4/1990", "DNI='30000008',llicencia='CT5004'",
            "Pau\tMas\t30000007H\t5/4/1990", 0},
        {"his surname was put right", "Jan\tFont\t\t1/2/1999", "cognom1='Fonts'", "Jan\tFont\t\t1/2/1999", 0},
        {"his twin has their mother's number, too", "Jan\tFont\t30000007H\t1/2/2015", "cognom1='Fonts'",
            "Pau\tFont\t30000007H\t1/2/2015\nJan\tFont\t30000007H\t1/2/2015", 1},
        {"a twin, one letter apart", "Leo\tFont\t\t1/2/2015", "", "Teo\tFont\t\t1/2/2015", 1},
        {"his number was put right, and his UCI-ID typed", "Pau\tMas\t30000007H",
            "DNI='30000008',llicencia='10012345678'", "Pau\tMas\t30000007H", 0},
        {"a namesake of his age", "Pau\tMas\t30000007H\t5/4/1990", "", "Pau\tMas\t30000009C\t6/4/1990", 1},
        {"a namesake of whom the sheet has only the year", "Pau\tMas\t30000007H\t1990", "", "Pau\tMas\t30000009C\t1990",
            1},
        {"a namesake with a licence of his own", "Joan\tRoca\t30000011W", "", "Joan\tRoca\t30000012A", 1},
        {"a longer name than is stored", "Maria Immaculada Concepció\tMas", "", "Maria Immaculada Concepció\tMas", 0},
        {"twice in the sheet", "Pau\tMas", "", "Ona\tMas\nOna\tMas", 1},
        {"a short form", "Mª Carme\tMas\t30000007H\t1990", "", "Maria Carme\tMas\t30000007H\t1990", 0},
        {"another one, with his bib", "Josep\tMas\t30000007H\t1990\t7", "", "Pep\tMas\t30000007H\t1990\t7", 0},
        {"exchanged columns", "Josep\tMas\t30000007H\t1990", "", "Mas\tJosep\t30000007H\t1990", 0},
    };
    const QString headings = "Nom\tCognoms\tDNI\tData\tDorsal\n";
    for (const auto& [what, listed, sinceThen, rows, newcomers] : cases) {
        run("DELETE FROM master");
        takeText(imports::pastedRows, (headings + listed).toUtf8());
        if (*sinceThen)
            run(QString("UPDATE master SET ") + sinceThen);
        EXPECT_EQ(takeText(imports::pastedNewcomers, (headings + rows).toUtf8()).taken, newcomers) << what;
    }
}

TEST_F(Exchange, NamesakesAreNoRepeatedRows)
{
    const struct {
        const char* rows;
        int newcomers;
    } sheets[] = {
        {"Nom\tCognoms\tCategoria\tClub\nJoan\tGil\tCADET\tVic\nJoan\tGil\tJUNIO\tOlot\nJoan\tGil\tCADET\tRipoll\n"
         "Joan\tGil\tCADET\tVic\n",
            3},
        {"Nom\tEscola\nJoan\tVic\nJoan\tVic\n", 2},
        {"Nom\tCognoms\tDNI\tDistància\nJoan\tGil\t30000007H\t500 m\nJoan\tGil\t30000007H\t1 km\n", 2},
    };
    for (const auto& [rows, newcomers] : sheets) {
        run("DELETE FROM master");
        EXPECT_EQ(takeText(imports::pastedNewcomers, rows).taken, newcomers) << rows;
    }
}

TEST_F(Exchange, WhoeverIsPastedIntoTwoRacesOfAnEventIsInEachOnce)
{
    run("DELETE FROM master");
    const ImportLines rows = linesOf("Nom\tCognoms\nPau\tMas\n", u'\t');
    for (const int race : {1, 2, 2}) {
        ImportTarget target{"master"};
        target.numCursa = race;
        runImport(race_->database().path(), imports::pastedNewcomers, rows, target);
    }
    EXPECT_EQ(shown("nom,numCursa"), "Pau|1; Pau|2");
    const auto againIn = [&](int race) {
        ImportTarget target{"master"};
        target.numCursa = race;
        return imports::pastedAgain(race_->database().path(), rows, target);
    };
    EXPECT_EQ(againIn(2), 1);
    EXPECT_EQ(againIn(3), 0);

    run("DELETE FROM master");
    const QString inRace1 = "Pau\tMas\t5/4/1990\t1\n", inRace2 = "Pau\tMas\t5/4/1990\t2\n";
    for (const QString& sheet : {inRace1, inRace2 + inRace1})
        runImport(race_->database().path(), imports::pastedNewcomers,
            linesOf("Nom\tCognoms\tData\tnumCursa\n" + sheet, u'\t'), {"master"});
    EXPECT_EQ(shown("nom,numCursa"), "Pau|1; Pau|2");

    EntryOffer offer;
    offer.races = {"1 - 70 Kms", "2 - 45 Kms"};
    EXPECT_TRUE(imports::lostByPasting(rows, offer).contains(text::pastedWithoutRace)) << "with the whole list in view";
    EXPECT_FALSE(imports::lostByPasting(rows, offer, 2).contains(text::pastedWithoutRace));
}

}
