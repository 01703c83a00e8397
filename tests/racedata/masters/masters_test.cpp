#include "racedata/masters/masters.h"

#include "platform/failure.h"
#include "platform/files/files.h"
#include "racedata/entries/registration.h"
#include "racedata/masters/licence_lines.h"
#include "racedata/masters/merging.h"
#include "racedata/texts.h"
#include "support/killed.h"
#include "support/office.h"

namespace racedata {

namespace {

class MastersTest : public test::Office {
protected:
    static void add(Masters& masters, const QStringList& surnames, const QString& table = principalMaster)
    {
        masters.store([&](platform::Transaction& transaction) {
            for (const QString& surname : surnames) {
                Rider rider;
                rider.cognom1 = surname;
                rider.categoria = surname.startsWith('M') ? "JUNIO" : "ELITE";
                afegeixCorredor(transaction, table, rider);
            }
        });
    }

    static QStringList found(const Masters& masters, const QString& beginning)
    {
        QStringList surnames;
        for (const int id : masters.idsWithSurname(beginning))
            surnames.append(findRider(masters.database(), principalMaster, id)->cognom1);
        return surnames;
    }
};

}

TEST_F(MastersTest, SurnamesAreFoundByTheirBeginningAsTyped)
{
    Masters masters(installation());
    add(masters,
        {"MUÑOZ", "Güell i Mañà", "MUNTANER", "O'Brien", "MUR", "%", "';--", "Gual", "Gil·labert", "Gil-Llop"});
    masters.prepareSurnames();
    const struct {
        const char* typed;
        QStringList found;
    } cases[] = {
        {"gu", {"Gual", "Güell i Mañà"}},
        {"GÜELL I MANYA", {}},
        {"güell i maña", {"Güell i Mañà"}},
        {"mu", {"MUNTANER", "MUÑOZ", "MUR"}},
        {"mun", {"MUNTANER", "MUÑOZ"}},
        {"muñ", {"MUNTANER", "MUÑOZ"}},
        {"munoz", {"MUÑOZ"}},
        {"guell i mana", {"Güell i Mañà"}},
        {"gil.labert", {"Gil·labert"}},
        {"Gil-lab", {"Gil·labert"}},
        {"gil-", {"Gil-Llop", "Gil·labert"}},
        {"O'B", {"O´Brien"}},
        {"%", {"%"}},
        {"_", {}},
        {"';--", {"´;--"}},
        {"", {}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.typed);
        EXPECT_EQ(found(masters, c.typed), c.found);
    }
}

TEST_F(MastersTest, ANewHolderIsFoundAtOnce)
{
    Masters masters(installation());
    Masters other(installation());
    add(masters, {"SERRA"}, "MasterVasco");
    EXPECT_EQ(masters.idsWithSurname("se", "MasterVasco").size(), 1);
    add(masters, {"SEGURA"}, "MasterVasco");
    EXPECT_EQ(masters.idsWithSurname("se", "MasterVasco").size(), 2);
    add(other, {"SELLARÉS"}, "MasterVasco");
    EXPECT_EQ(masters.idsWithSurname("se", "MasterVasco").size(), 3);
    EXPECT_TRUE(masters.idsWithSurname("se").empty()) << "that is another table";
}

TEST_F(MastersTest, HoldersAreFoundAgainOnceTheirDriveIsBack)
{
    Masters masters(installation());
    add(masters, {"SERRA"});
    EXPECT_EQ(found(masters, "se"), QStringList("SERRA"));
    test::unplugDriveOf(masters.path());
    EXPECT_EQ(found(masters, "se"), QStringList("SERRA"));
}

TEST_F(MastersTest, AHolderTakesTheIdentityNumberThatHisFederationHasChanged)
{
    std::vector<Rider> holders = test::someRiders(5);
    for (Rider& holder : holders)
        holder.copiaDNI = holder.DNI;
    Masters masters(installation());
    const auto store = [&](const QString& table) {
        masters.store([&](platform::Transaction& transaction) {
            for (Rider& holder : holders)
                afegeixCorredor(transaction, table, holder);
        });
    };
    holders[1].DNI = "40009999X"; // put right by hand
    store(principalMaster);
    holders[0].DNI = "48000012R";
    holders[1].DNI = "48000013W";
    holders[2].DNI = holders[4].DNI; // a brother's
    holders[3].DNI = "48000014A";
    holders[3].cognom1 = holders[3].cognom2 = "Altre"; // the licence is somebody else's now
    holders.pop_back();
    store("MasterTORV");

    fusionaMasters(masters.path(), {"MasterTORV", principalMaster});

    QStringList numbers;
    for (const Rider& holder :
        readRows<Rider>(masters.database(), principalMaster, columnsNamed<Rider>({"DNI"}), "ORDER BY id"))
        numbers.append(holder.DNI);
    EXPECT_EQ(numbers.first(5), QStringList({"48000012R", "40009999X", "40000003", "40000004", "40000005"}));
}

TEST_F(MastersTest, WhatAFederationDoesNotTellOfAHolderStaysAsItIsKnown)
{
    Rider known;
    known.nom = "Pau";
    known.cognom1 = "Sol";
    known.cognom2 = "Riu";
    known.categoria = "CLTUR";
    known.competicion = "P";
    known.DNI = known.copiaDNI = "40000002S";
    known.llicencia = "10011111111";
    known.codiUCI = "AND20010204";
    known.nacio = "AND";
    const Rider other = test::someRiders(1).front();
    Masters masters(installation());
    masters.store([&](platform::Transaction& transaction) {
        for (Rider rider : {other, known})
            afegeixCorredor(transaction, principalMaster, rider);
    });
    const struct {
        const char* table;
        const LicenceForm& form;
        const char* line;
    } lists[] = {
        {"MasterMadrileña", formaMadrid, "M,,,12,Pau,Sol,Riu,21,AND,20010204,40000002S,C.C. Madrid,,"},
        {"MasterBalear", formaBalear, "C,,A,12,Pau,Sol,Riu,CLTUR,10011111111,40000002S,C.C. Balear,,,"},
        {"MasterTarvenca", formaTarvenca, "1;;;;Pau;Sol;Riu;;20;;10011111111;;C.C. Tarvenca;;;;;;;0"},
    };
    for (const auto& list : lists) {
        SCOPED_TRACE(list.table);
        const QString line = list.line;
        const Rider holder = LicenceLine(line, list.form).licence({2027, 0}).rider;
        masters.store([&](platform::Transaction& transaction) {
            Rider stored = holder;
            afegeixCorredor(transaction, list.table, stored);
        });
        fusionaMasters(masters.path(), {list.table, principalMaster});
        const Rider now = findRider(masters.database(), principalMaster, 2).value();
        EXPECT_EQ(now.club, holder.club);
        EXPECT_EQ(QStringList({now.DNI, now.llicencia, now.codiUCI, now.nacio, now.competicion}),
            QStringList({known.DNI, known.llicencia, known.codiUCI, known.nacio, known.competicion}));
        const Rider neighbour = findRider(masters.database(), principalMaster, 1).value();
        EXPECT_EQ(QStringList({neighbour.DNI, neighbour.llicencia, neighbour.codiUCI}),
            QStringList({other.DNI, other.llicencia, other.codiUCI}));
    }
}

TEST_F(MastersTest, WhoStandsInTheFederationsListWithTwoClubsIsNamed)
{
    std::vector<Rider> holders = test::someRiders(2);
    holders.insert(holders.end(), {holders[0], holders[1]}); // a second licence
    holders[3].club = "C.C. Nou";
    Masters masters(installation());
    masters.store([&](platform::Transaction& transaction) {
        for (Rider& holder : holders)
            afegeixCorredor(transaction, "MasterTORV", holder);
    });
    const QString named = common::shownName(holders[3]) + " (C.C. Nou)";
    for (const char* who : {"new there", "known there"})
        EXPECT_EQ(fusionaMasters(masters.path(), {"MasterTORV", principalMaster}).avisos,
            QStringList(text::heldByTwoClubs.with(named)))
            << who;
}

TEST_F(MastersTest, ARaceTakesItsRidersFromTheMasterOfItsKind)
{
    const auto race = this->race(0);
    EXPECT_EQ(masterOf(*race).nom, "Master_Principal");
    EXPECT_EQ(Masters(masterOf(*race).path).path(), Masters(installation()).path());

    race->changeRecord([](common::RegistreCursa& record) {
        record.tipusCompeticio = "VOLTES";
        record.numEtapa = 2;
    });
    EXPECT_EQ(masterOf(*race).nom, "Master_Challenge");
    EXPECT_TRUE(masterOf(*race).path.endsWith("Pruebas\\challenges.mdb"));

    platform::writeLines(race->file("seleccionMaster.txt"), {"Master_Juniors"});
    EXPECT_EQ(masterOf(*race).table, "Master_Juniors");

    platform::writeLines(race->file("seleccionMaster.txt"), {"Master_Challenge"});
    race->changeRecord([](common::RegistreCursa& record) { record.setCompetition(common::Competition::oneDay); });
    EXPECT_EQ(masterOf(*race).nom, "Master_Principal") << "it has left its series";
    EXPECT_EQ(masterOf(*race).path, masterNamed(installation(), {}).path);
}

TEST_F(MastersTest, EveryMasterHoldsWholeRidersAndFindsThemWithoutReadingAll)
{
    const Masters masters(installation());
    const platform::Database& database = masters.database();
    EXPECT_EQ(database.columns(principalMaster).size(), 50)
        << "Masters that exist would lack a new column: they have neither a version nor steps yet.";
    for (const MasterTable& master : masterTables()) {
        SCOPED_TRACE(master.table.toStdString());
        EXPECT_EQ(database.columns(master.table), database.columns(principalMaster));
        for (const QString key : {"dorsal", "llicencia", "DNI", "codiUCI", "nTransponder"})
            database.each(
                "EXPLAIN QUERY PLAN SELECT nom FROM " + platform::quotedName(master.table) + " WHERE " + key + "='1'",
                {}, [](const platform::Row& row) { EXPECT_TRUE(row.text("detail").contains("INDEX")); });
    }
}

}
